#include "plugins/effects/tremolo/tremolo.h"

void VoTremolo::Process(const VoChannels& input, VoChannels output, const VoSignalGenerator& shape,
                        double depth) {
    for (int channel = 0; channel < input.GetChannelCount(); ++channel)
        for (int i = 0; i < input.GetLength(); ++i) {
            const double wave = shape.ValueAtPhase(phase.GetAfter(i) + channel * phaseDifference);
            output[channel][i] = static_cast<float>(input[channel][i] * (1.0 - wave * depth));
        }
    phase.Advance(input.GetLength());
}
