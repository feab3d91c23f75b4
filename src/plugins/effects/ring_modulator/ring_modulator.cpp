#include "plugins/effects/ring_modulator/ring_modulator.h"

#include "audio/dsp/two_pole.h"

namespace {

/// `getWave` gives the wave for a channel and a frame.
template <class GetWave>
void Multiply(VoChannels sound, double depth, GetWave getWave) {
    for (int channel = 0; channel < sound.GetChannelCount(); ++channel)
        for (int i = 0; i < sound.GetLength(); ++i)
            sound[channel][i] = static_cast<float>((sound[channel][i] + kVoInaudible) *
                                                   (getWave(channel, i) * depth + 1.0 - depth));
}

} // namespace

void VoRingModulator::Process(const VoChannels& input, VoChannels output, bool isSum) {
    input.CopyTo(0, input.GetLength(), output, 0);
    const Oscillator &first = oscillators[0], &second = oscillators[1];
    if (isSum && first.isOn && second.isOn)
        Multiply(output, (first.depth + second.depth) / 2.0, [&](int channel, int frame) {
            return first.GetWave(channel, frame) + second.GetWave(channel, frame);
        });
    else
        for (const Oscillator& oscillator : oscillators)
            if (oscillator.isOn)
                Multiply(output, oscillator.depth,
                         [&](int channel, int frame) { return oscillator.GetWave(channel, frame); });
    for (Oscillator& oscillator : oscillators)
        if (oscillator.isOn)
            oscillator.phase.Advance(input.GetLength());
}
