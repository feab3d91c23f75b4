#include "plugins/effects/vibrato/vibrato.h"

void VoVibrato::Process(const VoChannels& input, VoChannels output, const VoSignalGenerator& shape) {
    constexpr double kMiddle = 4 + kLargestSwing; // frames
    // With a negative difference the phases count down to that of a ninth channel.
    const int first = phaseDifference < 0.0 ? -kVoMaxChannels : 0;
    for (int channel = 0; channel < input.GetChannelCount(); ++channel)
        delay_.Process(channel, input[channel], output[channel], input.GetLength(), [&](int i) {
            const double place = phase.GetAfter(i) + (first + channel) * phaseDifference;
            return kMiddle - shape.ValueAtPhase(place) * swing;
        });
    phase.Advance(input.GetLength());
}
