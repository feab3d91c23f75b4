/*
 * Copies the input to the output and then pans the copy in place, block by block, with a new pan
 * matrix for each frame.
 */
#include "plugins/effects/autopan/autopan.h"

#include "audio/dsp/filter_coefficients.h"
#include "audio/dsp/for_each_block.h"
#include "audio/dsp/for_each_frame.h"
#include "audio/dsp/pan.h"

void VoAutopan::Process(const VoChannels& input, VoChannels output, const VoWavetable& wave, double depth) {
    input.CopyTo(0, input.GetLength(), output, 0);
    if (input.GetChannelCount() < 2)
        return;
    VoForEachBlock(output, output, [&](const VoChannels&, VoChannels out) {
        double waves[kVoMaxBlockFrames];
        phase.RenderWave(wave, 0.0, waves, out.GetLength());
        VoForEachFrame(out.GetLength(), [&waves, depth, first = out[0], second = out[1]](int i) {
            const VoPanMatrix pan(1.0f, static_cast<float>(waves[i] * depth));
            // Read both channels before writing either, because each output is computed from both
            // inputs.
            const float left = first[i] + kVoAntiDenormal;
            const float right = second[i] + kVoAntiDenormal;
            first[i] = pan.ComputeOutput0(left, right);
            second[i] = pan.ComputeOutput1(left, right);
        });
        // Advance only after rendering, so that the next block continues the wave where this one
        // ends.
        phase.Advance(out.GetLength());
    });
}
