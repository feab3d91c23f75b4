// Measures how long it takes to render the waveform of a stereo recording of 10 minutes: for the first time,
// when the peaks of the recording are computed, and then at different zoom levels.
#include "gui/editors/waveform.h"

#include <benchmark/benchmark.h>

#include <cmath>

namespace {

constexpr int kFrames = 10 * 60 * 44100;

const VoSampleBuffer& GetSound() {
    static const VoSampleBuffer sound = [] {
        VoSampleBuffer buffer;
        buffer.Allocate(2, kFrames);
        for (int channel = 0; channel < 2; ++channel)
            for (int i = 0; i < kFrames; ++i)
                buffer[channel][i] = static_cast<float>((i * (7919 + channel) % 2001 - 1000) * 5e-4);
        return buffer;
    }();
    return sound;
}

void Render(const VoWaveformPeaks& peaks, double first, double last, double height) {
    VoBitmap bitmap(1000, 300, true);
    bitmap.Fill(VoColor(0x00ffffff));
    VoRenderWaveform(GetSound(), peaks,
                     {.firstFrame = static_cast<int>(first * kFrames),
                      .lastFrame = static_cast<int>(last * kFrames),
                      .minAmplitude = -height,
                      .maxAmplitude = height},
                     bitmap);
    benchmark::DoNotOptimize(bitmap);
}

void Appear(benchmark::State& state) {
    GetSound();
    for (auto _ : state)
        Render(VoWaveformPeaks(GetSound()), 0, 1, 1);
}
BENCHMARK(Appear)->Unit(benchmark::kMillisecond);

/// Renders a part of the waveform. The argument is the zoom level: each level halves the visible range of
/// both axes.
void Zoom(benchmark::State& state) {
    const VoWaveformPeaks peaks(GetSound());
    const double extent = std::exp2(-static_cast<double>(state.range(0)));
    for (auto _ : state)
        Render(peaks, 0.3, 0.3 + extent / 2, extent);
}
BENCHMARK(Zoom)->Arg(0)->Arg(4)->Arg(8)->Arg(13)->Arg(14)->Arg(16)->Arg(20)->Arg(26)->Unit(
    benchmark::kMillisecond);

} // namespace
