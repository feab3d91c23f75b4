#include "audio/library/plugin_table.h"
#include "host/library.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <cstring>

// Every effect with its initial settings at 48 kHz stereo, beside a plain copy of the same block.

namespace {

constexpr int kRate = 48000;

struct Block {
    explicit Block(int frames) : left(static_cast<std::size_t>(frames)), right(left) {
        for (int i = 0; i < frames; ++i) {
            left[static_cast<std::size_t>(i)] = 0.3f * std::sin(i * 0.05f) + 0.1f * std::sin(i * 0.7f);
            right[static_cast<std::size_t>(i)] = 0.3f * std::sin(i * 0.06f) + 0.1f * std::sin(i * 0.7f);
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
    effect.Call(100, 2, kRate);
    Block input(frames), output(frames);
    for (auto _ : state)
        effect.Call(101, input.channels, output.channels, frames);
    ReportSpeed(state, frames);
}

} // namespace

int main(int count, char** arguments) {
    benchmark::Initialize(&count, arguments);
    VoHostLibrary library(VO_LIBRARY_PATH);
    benchmark::RegisterBenchmark("Copy", Copy)->Arg(64)->Arg(512);
    for (const VoPluginListing& listing : kVoPlugins)
        if (const auto entry = library.FindEntry(listing.GetEntryFunction().ToUTF8());
            entry && !listing.isInstrument)
            benchmark::RegisterBenchmark(listing.shortName, Process, entry)->Arg(64)->Arg(512);
    benchmark::RunSpecifiedBenchmarks();
}
