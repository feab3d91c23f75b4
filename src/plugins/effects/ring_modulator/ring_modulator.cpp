/*
 * Multiplies sound in place by the waves of up to two oscillators. Process first copies the input
 * to the output, so with both oscillators off the sound passes unchanged. Each block then renders
 * the waves for one channel after another, and the phases move on once all channels are done.
 */
#include "plugins/effects/ring_modulator/ring_modulator.h"

#include "audio/dsp/filter_coefficients.h"
#include "audio/dsp/for_each_block.h"
#include "audio/dsp/for_each_frame.h"

namespace {

// The gain goes from 1 at depth 0 to the pure wave at depth 1. With depth 0.5, a wave value of -1
// gives -0.5 + 1 - 0.5 = 0, and a value of 1 gives 1.
void Multiply(float* sound, const double* waves, double depth, int frames) {
    VoForEachFrame(frames, [=](int i) {
        sound[i] = static_cast<float>((sound[i] + kVoAntiDenormal) * (waves[i] * depth + 1.0 - depth));
    });
}

} // namespace

void VoRingModulator::Process(const VoChannels& input, VoChannels output, bool addsOscillators) {
    input.CopyTo(0, input.GetLength(), output, 0);
    Oscillator &first = oscillators[0], &second = oscillators[1];
    // The sum needs both waves. If an oscillator is off, its buffer is never filled and must not
    // be read.
    addsOscillators = addsOscillators && first.isOn && second.isOn;
    VoForEachBlock(output, output, [&](const VoChannels&, VoChannels sound) {
        const int frames = sound.GetLength();
        double firstWave[kVoMaxBlockFrames], secondWave[kVoMaxBlockFrames];
        for (int channel = 0; channel < sound.GetChannelCount(); ++channel) {
            if (first.isOn)
                first.ReadWave(channel, firstWave, frames);
            if (second.isOn)
                second.ReadWave(channel, secondWave, frames);
            if (addsOscillators) {
                for (int i = 0; i < frames; ++i)
                    firstWave[i] += secondWave[i];
                // The sum uses the mean of both depths and isn't halved, so the gain can exceed 1:
                // two wave values of 1 at full depth give 2. As firstWave now holds the sum, the
                // separate multiplications below must be skipped.
                Multiply(sound[channel], firstWave, (first.depth + second.depth) / 2.0, frames);
                continue;
            }
            if (first.isOn)
                Multiply(sound[channel], firstWave, first.depth, frames);
            if (second.isOn)
                Multiply(sound[channel], secondWave, second.depth, frames);
        }
        // Advance only after the last channel, because all channels of a block start from the same
        // phase plus their own offset.
        for (Oscillator* oscillator : {&first, &second})
            if (oscillator->isOn)
                oscillator->phase.Advance(frames);
    });
}
