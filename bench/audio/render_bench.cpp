// needs: fluidsynth
// Measures how fast 1,000 stereo voices render a block at 48 kHz. "load" is the fraction of a processor core
// that they need. For comparison, also measures a free sampler, whose voices are mono and always resampled
// with four-point interpolation.
#include "audio/envelope/envelope_computer.h"
#include "audio/samples/render.h"

#include <benchmark/benchmark.h>
#include <fluidsynth.h>

#include <memory>

namespace {

// One group of benchmarks mixes 1,000 voices into one output block per iteration. They read from
// places spread over a single generated sound, with or without resampling and an envelope. The
// other benchmark holds organ notes in FluidSynth and renders blocks of the same length. Both pass
// their number of voices to ReportLoad, which scales the result to kVoices so that the figures can
// be compared.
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
    // The points are given as fractions of the sound. The factor is its length of 480,000 frames,
    // so x = 0.1 stands for frame 48,000.
    data.ScaleX(10 * kSampleRate);
    return VoEnvelopeComputer(data);
}

void ReportLoad(benchmark::State& state, int voices) {
    // The inverted rate is the measured time divided by the playing time of the rendered blocks. A
    // block lasts 256 / 48,000 s = 5.33 ms, so 0.533 ms per iteration for 1,000 voices gives a
    // load of 0.1. With 500 voices the divisor is halved, which doubles the load.
    state.counters["load"] = benchmark::Counter(static_cast<double>(kBlock) / kSampleRate * voices / kVoices *
                                                    static_cast<double>(state.iterations()),
                                                benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}

void PlayVoices(benchmark::State& state, double step, bool enveloped) {
    const VoSampleBuffer sound = MakeSound();
    const VoEnvelopeComputer envelope = MakeEnvelope();
    VoSampleBuffer output;
    output.SetFormat(2, kSampleRate, kBlock, true);
    double start = 0;
    for (auto _ : state) {
        // A voice reads at most about 271 frames per block (256 * 1.059), fewer than the distance
        // of 400, so the voices of one block share no samples.
        for (int voice = 0; voice < kVoices; ++voice)
            VoMixSampleToChannels(output, sound, start + voice * 400, step, 0.5F, 0,
                                  enveloped ? &envelope : nullptr);
        // Advances like a playing voice and starts again after about one second. The last voice
        // then ends near frame 448,000, before the end of the sound at 480,000.
        start = start < kSampleRate ? start + kBlock * step : 0;
        benchmark::ClobberMemory();
    }
    ReportLoad(state, kVoices);
}

void PlayFreeSampler(benchmark::State& state) {
    // The settings are declared before the synthesizer, so they are deleted after it. FluidSynth
    // needs them as long as the synthesizer exists.
    const std::unique_ptr<fluid_settings_t, void (*)(fluid_settings_t*)> settings(new_fluid_settings(),
                                                                                  delete_fluid_settings);
    fluid_settings_setnum(settings.get(), "synth.sample-rate", kSampleRate);
    fluid_settings_setint(settings.get(), "synth.polyphony", kVoices);
    fluid_settings_setint(settings.get(), "synth.reverb.active", 0);
    fluid_settings_setint(settings.get(), "synth.chorus.active", 0);
    const std::unique_ptr<fluid_synth_t, void (*)(fluid_synth_t*)> sampler(new_fluid_synth(settings.get()),
                                                                           delete_fluid_synth);
    fluid_synth_sfload(sampler.get(), "/usr/share/sounds/sf2/TimGM6mb.sf2", 1);
    fluid_synth_set_interp_method(sampler.get(), -1, FLUID_INTERP_4THORDER);
    // The organ plays until the note is released. The drum channel is left out, because drums have no pitch.
    constexpr int kOrgan = 19, kDrums = 9;
    // At most 66 keys * 15 channels = 990 notes are started. The limit leaves room for a note with
    // two voices: 998 active voices become 1,000, which is the polyphony.
    for (int key = 32; key < 98; ++key)
        for (int channel = 0; channel < 16; ++channel)
            if (channel != kDrums && fluid_synth_get_active_voice_count(sampler.get()) < kVoices - 1) {
                fluid_synth_program_change(sampler.get(), channel, kOrgan);
                fluid_synth_noteon(sampler.get(), channel, key, 100);
            }
    float left[kBlock], right[kBlock];
    for (auto _ : state)
        fluid_synth_write_float(sampler.get(), kBlock, left, 0, 1, right, 0, 1);
    // The number of voices depends on the sound font and can fall while notes are rendered, so it
    // is counted and not assumed.
    const int voices = fluid_synth_get_active_voice_count(sampler.get());
    if (voices == 0)
        state.SkipWithError("needs timgm6mb-soundfont");
    ReportLoad(state, voices);
}

BENCHMARK_CAPTURE(PlayVoices, AsItIs, 1.0, false);
BENCHMARK_CAPTURE(PlayVoices, AsItIsWithEnvelope, 1.0, true);
BENCHMARK_CAPTURE(PlayVoices, Resampled, 1.059, false);
BENCHMARK_CAPTURE(PlayVoices, ResampledWithEnvelope, 1.059, true);
BENCHMARK(PlayFreeSampler);

} // namespace
