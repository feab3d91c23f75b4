/*
 * Evaluates the curve for a whole array of positions per channel, then restores the sign of each
 * sample and mixes it with the unprocessed sound.
 */
#include "plugins/effects/wave_shaper/wave_shaper.h"

#include "audio/dsp/for_each_block.h"
#include "audio/dsp/for_each_frame.h"

#include <cmath>

void VoWaveShaper::Process(const VoChannels& input, VoChannels output, double depth) const {
    VoForEachBlock(input, output, [&](const VoChannels& in, VoChannels out) {
        double roots[kVoMaxBlockFrames];
        for (int channel = 0; channel < in.GetChannelCount(); ++channel) {
            const float* const from = in[channel];
            float* const to = out[channel];
            for (int i = 0; i < in.GetLength(); ++i)
                roots[i] = std::sqrt(std::abs(double{from[i]}));
            curve_.ConvertPositionsToValues(roots, in.GetLength());
            VoForEachFrame(in.GetLength(), [&, from, to](int i) {
                // Example: for the sample -0.25, the root is 0.5. If the curve returns 0.8, the
                // shaped sample is -0.64, and a depth of 0.5 gives -0.445.
                const double sample = from[i];
                const double shaped = roots[i] * roots[i];
                to[i] =
                    static_cast<float>((sample < 0.0 ? -shaped : shaped) * depth + sample * (1.0 - depth));
            });
        }
    });
}
