// needs: lilv-0
#include "free_effect.h"
#include "host/demonstration/demonstration_sounds.h"
#include "plugins/plugin_table.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <cstring>
#include <filesystem>
#include <unistd.h>

// Measures the speed of every plug-in at 48 kHz in stereo. Effects have their initial settings. Instruments
// play one voice, which is started again when it ends. A plain copy of the block and free effects of the same
// kind are measured for comparison.

namespace {

constexpr int kRate = 48000;

/// Our effects, each with a similar effect of Calf Studio Gear.
constexpr std::pair<const char*, const char*> kFreeEffects[] = {
    {"Tremolo", "Pulsator"},         {"Delay", "VintageDelay"},
    {"Equalizer", "Equalizer5Band"}, {"BandPass", "Filter"},
    {"Autopan", "Pulsator"},         {"Phaser", "Phaser"},
    {"WaveShaper", "Saturator"},     {"RingModulator", "RingModulator"},
    {"Compressor", "Compressor"},    {"Limiter", "Limiter"},
};

// Stereo sound and the array of pointers to it that plug-ins expect. The pointers refer to this
// object's own vectors, so pass a block by its `channels` and don't copy it.
struct Block {
    explicit Block(int frames) : left(static_cast<std::size_t>(frames)), right(left) {
        // At 48 kHz the left channel has tones of about 382 and 5348 Hz, and the right one 458 and
        // 5348 Hz. The channels differ, and the sum stays within 0.4.
        for (int i = 0; i < frames; ++i) {
            left[i] = 0.3f * std::sin(i * 0.05f) + 0.1f * std::sin(i * 0.7f);
            right[i] = 0.3f * std::sin(i * 0.06f) + 0.1f * std::sin(i * 0.7f);
        }
        channels[0] = left.data();
        channels[1] = right.data();
    }
    std::vector<float> left, right;
    float* channels[2];
};

void ReportSpeed(benchmark::State& state, int frames) {
    state.counters["times_real_time"] = benchmark::Counter(
        static_cast<double>(state.iterations()) * frames / kRate, benchmark::Counter::kIsRate);
}

void Copy(benchmark::State& state) {
    const int frames = static_cast<int>(state.range(0));
    Block input(frames), output(frames);
    for (auto _ : state) {
        for (int i = 0; i < 2; ++i)
            std::memcpy(output.channels[i], input.channels[i],
                        sizeof(float) * static_cast<std::size_t>(frames));
        // Makes the compiler assume that memory is read here, so it can't drop the copies as
        // useless.
        benchmark::ClobberMemory();
    }
    ReportSpeed(state, frames);
}

void Process(benchmark::State& state, VoPluginEntryFunction entry) {
    const int frames = static_cast<int>(state.range(0));
    VoHostPlugin effect(entry);
    effect.Call(kVoSetEffectFormat, 2, kRate);
    Block input(frames), output(frames);
    // The output goes to a block of its own, so the input is the same in each pass.
    for (auto _ : state)
        effect.Call(kVoProcess, input.channels, output.channels, frames);
    ReportSpeed(state, frames);
}

void ProcessFreeEffect(benchmark::State& state, const char* name) {
    const int frames = static_cast<int>(state.range(0));
    FreeEffect effect(std::string("http://calf.sourceforge.net/plugins/") + name, frames, kRate);
    // After this error the loop below doesn't run its body, so `Process` isn't called without an
    // instance.
    if (!effect.IsAvailable())
        state.SkipWithError("needs calf-plugins");
    for (auto _ : state)
        effect.Process();
    ReportSpeed(state, frames);
}

// Renders one voice in blocks. `stream` is the state of the loop: null means that no voice is
// playing and that the next pass has to start one. The start is therefore part of the measured
// time.
void Play(benchmark::State& state, const VoPluginDescriptor& descriptor, VoPluginEntryFunction entry) {
    const int frames = static_cast<int>(state.range(0));
    VoHostPlugin instrument(entry);
    VoXMLItem settings = VoGetDemonstrationSettings(descriptor, instrument);
    instrument.Call(kVoLoadSettings, &settings);
    instrument.Call(kVoSetVoiceFormat, 2, kRate);
    Block output(frames);
    void* stream = nullptr;
    // The request holds the address of `stream`, so one request serves for all starts, and each
    // new voice arrives in the same variable.
    const VoStreamRequest request{0, {}, {1.0, 1.0}, 1.0, 1.0, &stream};
    for (auto _ : state) {
        // An error doesn't leave the loop by itself, hence the `break`.
        if (!stream && instrument.Call(kVoStartVoice, &request) != 0) {
            state.SkipWithError("nothing to play");
            break;
        }
        // The result 1 means that the voice has ended. The next pass starts another if ending it
        // has set `stream` back to null.
        if (instrument.Call(kVoRenderVoice, output.channels, frames, &stream) == 1)
            instrument.Call(kVoEndVoice, &stream);
    }
    // The measurement usually stops in the middle of a voice, which is ended here.
    instrument.Call(kVoEndVoice, &stream);
    ReportSpeed(state, frames);
}

} // namespace

int main(int count, char** arguments) {
    benchmark::Initialize(&count, arguments);
    // The process number in the name keeps two simultaneous runs from sharing, and deleting, one
    // folder.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("plugins_bench." + std::to_string(getpid()));
    VoCreateInstrumentSounds(VoString::FromUTF8(folder.string()));
    // Must live until the benchmarks have run, because the entry functions registered below belong
    // to it.
    VoHostLibrary library(VO_LIBRARY_PATH);
    benchmark::RegisterBenchmark("Copy", Copy)->Arg(64)->Arg(512);
    for (const VoPluginDescriptor& descriptor : kVoPlugins) {
        const VoPluginEntryFunction entry =
            library.FindEntryFunction(descriptor.GetEntryFunctionName().ToUTF8());
        const auto registered =
            descriptor.isInstrument
                ? benchmark::RegisterBenchmark(descriptor.shortName, Play, descriptor, entry)
                : benchmark::RegisterBenchmark(descriptor.shortName, Process, entry);
        registered->Arg(64)->Arg(512);
        // Registered right after our own effect, so that both results stand together. Two of ours
        // may share a counterpart: "Tremolo" and "Autopan" both use "Pulsator". The comparison has
        // to be made by text, since equal literals may have different addresses.
        for (const auto& [ours, theirs] : kFreeEffects)
            if (std::strcmp(ours, descriptor.shortName) == 0)
                benchmark::RegisterBenchmark((std::string(ours) + ", free").c_str(), ProcessFreeEffect,
                                             theirs)
                    ->Arg(512);
    }
    // The functions registered above run here, so the folder of sounds may not be removed earlier.
    benchmark::RunSpecifiedBenchmarks();
    std::filesystem::remove_all(folder);
}
