// needs: kissfft-float fftw3f
// The real transform beside two well-known libraries, FFTW with a measured plan.
#include "audio/dsp/real_fft.h"

#include <benchmark/benchmark.h>
#include <fftw3.h>
#include <kiss_fftr.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

namespace {

std::vector<float> MakeSignal(int size) {
    std::vector<float> signal(static_cast<std::size_t>(size));
    for (int i = 0; i < size; ++i)
        signal[i] = std::sin(0.1f * static_cast<float>(i % 997) * static_cast<float>(i % 89));
    return signal;
}

/// Works in place, so each run starts with a copy of the signal, as its users do.
template <void (*kTransform)(int, float*)>
void RunOurs(benchmark::State& state) {
    const int size = static_cast<int>(state.range(0));
    const std::vector<float> signal = MakeSignal(size);
    std::vector<float> data(signal.size());
    for (auto _ : state) {
        std::copy(signal.begin(), signal.end(), data.begin());
        kTransform(size, data.data());
        benchmark::ClobberMemory();
    }
}

void RunKiss(benchmark::State& state) {
    const int size = static_cast<int>(state.range(0));
    const std::vector<float> signal = MakeSignal(size);
    std::vector<kiss_fft_cpx> spectrum(signal.size() / 2 + 1);
    const std::unique_ptr<kiss_fftr_state, void (*)(void*)> plan(kiss_fftr_alloc(size, 0, nullptr, nullptr),
                                                                 [](void* block) { kiss_fft_free(block); });
    for (auto _ : state) {
        kiss_fftr(plan.get(), signal.data(), spectrum.data());
        benchmark::ClobberMemory();
    }
}

void RunFFTW(benchmark::State& state) {
    const int size = static_cast<int>(state.range(0));
    const std::unique_ptr<float, void (*)(void*)> data(fftwf_alloc_real(size), fftwf_free);
    const std::unique_ptr<fftwf_complex, void (*)(void*)> spectrum(fftwf_alloc_complex(size / 2 + 1),
                                                                   fftwf_free);
    const std::unique_ptr<fftwf_plan_s, void (*)(fftwf_plan)> plan(
        fftwf_plan_dft_r2c_1d(size, data.get(), spectrum.get(), FFTW_MEASURE), fftwf_destroy_plan);
    std::ranges::copy(MakeSignal(size), data.get()); // measuring overwrites the arrays
    for (auto _ : state) {
        fftwf_execute(plan.get());
        benchmark::ClobberMemory();
    }
}

BENCHMARK(RunOurs<VoRealFFTForward>)->Name("Forward")->RangeMultiplier(2)->Range(256, 16384);
BENCHMARK(RunOurs<VoRealFFTInverse>)->Name("Inverse")->RangeMultiplier(2)->Range(256, 16384);
BENCHMARK(RunKiss)->Name("KissFFT")->RangeMultiplier(2)->Range(256, 16384);
BENCHMARK(RunFFTW)->Name("FFTW")->RangeMultiplier(2)->Range(256, 16384);

} // namespace
