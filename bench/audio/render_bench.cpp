// 1,000 stereo voices of 48 kHz sound, a block of each: "load" is the share of one core that they take.
#include "audio/envelope/envelope_computer.h"
#include "audio/samples/render.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kVoices = 1000;
constexpr int kSampleRate = 48000;
constexpr int kBlock = 256;

VoSampleBuffer MakeSound() {
    VoSampleBuffer sound;
    sound.SetFormat(2, kSampleRate, 10 * kSampleRate, false);
    for (int channel = 0; channel < 2; ++channel)
        for (int i = 0; i < sound.GetLength(); ++i)
            sound[channel][i] = static_cast<float>((i * 7919 + channel) % 2001) * 0.001F - 1;
    return sound;
}

VoEnvelopeComputer MakeEnvelope() {
    VoEnvelopeData data;
    data.points = {{.x = 0, .y = 1, .c = 0.5}, {.x = 0.1, .y = 0.5, .c = -0.5}, {.x = 1, .y = 0}};
    data.ScaleX(10 * kSampleRate);
    return VoEnvelopeComputer(data);
}

void PlayVoices(benchmark::State& state, double step, bool enveloped) {
    const VoSampleBuffer sound = MakeSound();
    const VoEnvelopeComputer envelope = MakeEnvelope();
    VoSampleBuffer output;
    output.SetFormat(2, kSampleRate, kBlock, true);
    double start = 0;
    for (auto _ : state) {
        for (int voice = 0; voice < kVoices; ++voice)
            VoMixSampleToChannels(output, sound, start + voice * 400, step, 0.5F, 0,
                                  enveloped ? &envelope : nullptr);
        start = start < kSampleRate ? start + kBlock * step : 0;
        benchmark::ClobberMemory();
    }
    state.counters["load"] = benchmark::Counter(static_cast<double>(kBlock) / kSampleRate *
                                                    static_cast<double>(state.iterations()),
                                                benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}

BENCHMARK_CAPTURE(PlayVoices, AsItIs, 1.0, false);
BENCHMARK_CAPTURE(PlayVoices, AsItIsWithEnvelope, 1.0, true);
BENCHMARK_CAPTURE(PlayVoices, Resampled, 1.059, false);
BENCHMARK_CAPTURE(PlayVoices, ResampledWithEnvelope, 1.059, true);

} // namespace
