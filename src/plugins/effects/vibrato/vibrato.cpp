#include "plugins/effects/vibrato/vibrato.h"

#include "audio/dsp/parts.h"

void VoVibrato::Process(const VoChannels& input, VoChannels output, const VoSignalGenerator& shape) {
    constexpr double kMiddle = 4 + kLargestSwing; // frames
    // With a negative difference the phases count down to that of a ninth channel.
    const int first = phaseDifference < 0.0 ? -kVoMaxChannels : 0;
    VoForEachPart(input, output, [&](const VoChannels& in, VoChannels out) {
        double delays[kVoPartFrames];
        for (int channel = 0; channel < in.GetChannelCount(); ++channel) {
            phase.Read(shape, (first + channel) * phaseDifference, delays, in.GetLength());
            for (int i = 0; i < in.GetLength(); ++i)
                delays[i] = kMiddle - delays[i] * swing;
            delay_.Process(channel, in[channel], out[channel], in.GetLength(), delays);
        }
        phase.Advance(in.GetLength());
    });
}
