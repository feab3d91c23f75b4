#include "plugins/effects/wave_shaper/wave_shaper.h"

#include <cmath>

void VoWaveShaper::Process(const VoChannels& input, VoChannels output, double depth) const {
    for (int channel = 0; channel < input.GetChannelCount(); ++channel)
        for (int i = 0; i < input.GetLength(); ++i) {
            const double sample = input[channel][i];
            const double root = curve_.ValueAt(std::sqrt(std::abs(sample)));
            const double shaped = sample < 0.0 ? -root * root : root * root;
            output[channel][i] = static_cast<float>(shaped * depth + sample * (1.0 - depth));
        }
}
