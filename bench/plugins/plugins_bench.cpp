// needs: lilv-0
#include "free_effect.h"
#include "host/demonstration/demonstration_sounds.h"
#include "plugins/plugin_table.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <cstring>
#include <filesystem>
#include <unistd.h>

// Every plug-in at 48 kHz stereo, beside a plain copy of the same block and the free effect of its kind, where there
// is one: effects with their initial settings, instruments with one voice, which starts anew whenever it has ended.

namespace {

constexpr int kRate = 48000;

/// Effects of Calf Studio Gear.
constexpr std::pair<const char*, const char*> kFreeEffects[] = {
    {"Tremolo", "Pulsator"},         {"Delay", "VintageDelay"},
    {"Equalizer", "Equalizer5Band"}, {"BandPass", "Filter"},
    {"Autopan", "Pulsator"},         {"Phaser", "Phaser"},
    {"WaveShaper", "Saturator"},     {"RingModulator", "RingModulator"},
    {"Compressor", "Compressor"},    {"Limiter", "Limiter"},
};

struct Block {
    explicit Block(int frames) : left(static_cast<std::size_t>(frames)), right(left) {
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
        benchmark::ClobberMemory();
    }
    ReportSpeed(state, frames);
}

void Process(benchmark::State& state, VoPluginEntryFunction entry) {
    const int frames = static_cast<int>(state.range(0));
    VoHostPlugin effect(entry);
    effect.Call(kVoSetEffectFormat, 2, kRate);
    Block input(frames), output(frames);
    for (auto _ : state)
        effect.Call(kVoProcess, input.channels, output.channels, frames);
    ReportSpeed(state, frames);
}

void ProcessFree(benchmark::State& state, const char* name) {
    const int frames = static_cast<int>(state.range(0));
    FreeEffect effect(std::string("http://calf.sourceforge.net/plugins/") + name, frames, kRate);
    if (!effect.IsThere())
        state.SkipWithError("needs calf-plugins");
    for (auto _ : state)
        effect.Process();
    ReportSpeed(state, frames);
}

void Play(benchmark::State& state, const VoPluginListing& listing, VoPluginEntryFunction entry) {
    const int frames = static_cast<int>(state.range(0));
    VoHostPlugin instrument(entry);
    VoXMLItem settings = VoGetAudibleSettings(listing, instrument);
    instrument.Call(kVoLoadSettings, &settings);
    instrument.Call(kVoSetVoiceFormat, 2, kRate);
    Block output(frames);
    void* stream = nullptr;
    const VoStreamRequest request{0, {}, {1.0, 1.0}, 1.0, 1.0, &stream};
    for (auto _ : state) {
        if (!stream && instrument.Call(kVoStartVoice, &request) != 0) {
            state.SkipWithError("nothing to play");
            break;
        }
        if (instrument.Call(kVoRenderVoice, output.channels, frames, &stream) == 1)
            instrument.Call(kVoEndVoice, &stream);
    }
    instrument.Call(kVoEndVoice, &stream);
    ReportSpeed(state, frames);
}

} // namespace

int main(int count, char** arguments) {
    benchmark::Initialize(&count, arguments);
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("plugins_bench." + std::to_string(getpid()));
    VoPrepareSounds(VoString::FromUTF8(folder.string()));
    VoHostLibrary library(VO_LIBRARY_PATH);
    benchmark::RegisterBenchmark("Copy", Copy)->Arg(64)->Arg(512);
    for (const VoPluginListing& listing : kVoPlugins) {
        const VoPluginEntryFunction entry = library.FindEntry(listing.GetEntryFunction().ToUTF8());
        const auto registered = listing.isInstrument
                                    ? benchmark::RegisterBenchmark(listing.shortName, Play, listing, entry)
                                    : benchmark::RegisterBenchmark(listing.shortName, Process, entry);
        registered->Arg(64)->Arg(512);
        for (const auto& [ours, theirs] : kFreeEffects)
            if (std::strcmp(ours, listing.shortName) == 0)
                benchmark::RegisterBenchmark((std::string(ours) + ", free").c_str(), ProcessFree, theirs)
                    ->Arg(512);
    }
    benchmark::RunSpecifiedBenchmarks();
    std::filesystem::remove_all(folder);
}
