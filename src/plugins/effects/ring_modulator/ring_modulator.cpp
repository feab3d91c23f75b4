#include "plugins/effects/ring_modulator/ring_modulator.h"

#include "audio/dsp/for_each_frame.h"
#include "audio/dsp/parts.h"
#include "audio/dsp/two_pole.h"

namespace {

void Multiply(float* sound, const double* waves, double depth, int frames) {
    VoForEachFrame(frames, [=](int i) {
        sound[i] = static_cast<float>((sound[i] + kVoInaudible) * (waves[i] * depth + 1.0 - depth));
    });
}

} // namespace

void VoRingModulator::Process(const VoChannels& input, VoChannels output, bool isSum) {
    input.CopyTo(0, input.GetLength(), output, 0);
    Oscillator &first = oscillators[0], &second = oscillators[1];
    isSum = isSum && first.isOn && second.isOn;
    VoForEachPart(output, output, [&](const VoChannels&, VoChannels sound) {
        const int frames = sound.GetLength();
        double waves[kVoPartFrames], others[kVoPartFrames];
        for (int channel = 0; channel < sound.GetChannelCount(); ++channel) {
            if (first.isOn)
                first.Read(channel, waves, frames);
            if (second.isOn)
                second.Read(channel, others, frames);
            if (isSum) {
                for (int i = 0; i < frames; ++i)
                    waves[i] += others[i];
                Multiply(sound[channel], waves, (first.depth + second.depth) / 2.0, frames);
                continue;
            }
            if (first.isOn)
                Multiply(sound[channel], waves, first.depth, frames);
            if (second.isOn)
                Multiply(sound[channel], others, second.depth, frames);
        }
        for (Oscillator* oscillator : {&first, &second})
            if (oscillator->isOn)
                oscillator->phase.Advance(frames);
    });
}
