#include "plugins/effects/ring_modulator/ring_modulator.h"

#include "audio/dsp/two_pole.h"

#include <algorithm>

void VoRingModulator::Process(const VoChannels& input, VoChannels output, const Oscillators& oscillators,
                              bool isSum) {
    const int frames = input.GetLength();
    const auto getWave = [&](std::size_t index, int channel) {
        return [&oscillator = oscillators[index], step = voices_[index].step,
                phase = voices_[index].phase.Get() + channel * oscillators[index].phaseDifference](int i) {
            return oscillator.shape->ValueAtPhase(phase + i * step);
        };
    };
    const auto multiply = [frames](float* sound, auto gain) {
        for (int i = 0; i < frames; ++i)
            sound[i] = static_cast<float>((sound[i] + kVoInaudible) * gain(i));
    };

    for (int channel = 0; channel < input.GetChannelCount(); ++channel) {
        float* sound = output[channel];
        if (input[channel] != sound)
            std::copy_n(input[channel], frames, sound);
        if (isSum && oscillators[0].isOn && oscillators[1].isOn) {
            const double depth = (oscillators[0].depth + oscillators[1].depth) / 2;
            multiply(sound, [&, first = getWave(0, channel), second = getWave(1, channel)](int i) {
                return depth * (first(i) + second(i)) + 1.0 - depth;
            });
            continue;
        }
        for (std::size_t index = 0; index < kOscillators; ++index)
            if (const double depth = oscillators[index].depth; oscillators[index].isOn)
                multiply(sound, [&, wave = getWave(index, channel)](int i) {
                    return wave(i) * depth + 1.0 - depth;
                });
    }
    for (std::size_t index = 0; index < kOscillators; ++index)
        if (oscillators[index].isOn)
            voices_[index].phase.Advance(frames * voices_[index].step);
}

void VoRingModulator::Skip(int frames) {
    for (Voice& voice : voices_)
        voice.phase.Advance(frames * voice.step);
}
