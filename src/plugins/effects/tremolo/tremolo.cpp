/*
 * Multiplies each sample by 1 minus the wave times the depth: a wave value of 0.5 at depth 0.4
 * gives a gain of 0.8.
 */
#include "plugins/effects/tremolo/tremolo.h"

#include "audio/dsp/for_each_block.h"
#include "audio/dsp/for_each_frame.h"

void VoTremolo::Process(const VoChannels& input, VoChannels output, const VoWavetable& wave, double depth) {
    VoForEachBlock(input, output, [&](const VoChannels& in, VoChannels out) {
        double waves[kVoMaxBlockFrames];
        for (int channel = 0; channel < in.GetChannelCount(); ++channel) {
            phase.RenderWave(wave, channel * phaseDifference, waves, in.GetLength());
            VoForEachFrame(in.GetLength(), [&waves, depth, from = in[channel], to = out[channel]](int i) {
                to[i] = static_cast<float>(from[i] * (1.0 - waves[i] * depth));
            });
        }
        // All channels render from the same start phase plus their offsets, so advance only after
        // the last one.
        phase.Advance(in.GetLength());
    });
}
