// needs: kissfft-float fftw3f
// Compares the speed of our FFT with that of FFTW and KissFFT. FFTW chooses its fastest algorithm before the
// measurement.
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

/// Measures our FFT. It works in place, so each run starts with a copy of the signal, as in real use.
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

/// Measures FFTW. The signal is written after the plan has been created, because planning overwrites the
/// arrays.
void RunFFTW(benchmark::State& state) {
    const int size = static_cast<int>(state.range(0));
    const std::unique_ptr<float, void (*)(void*)> data(fftwf_alloc_real(size), fftwf_free);
    const std::unique_ptr<fftwf_complex, void (*)(void*)> spectrum(fftwf_alloc_complex(size / 2 + 1),
                                                                   fftwf_free);
    const std::unique_ptr<fftwf_plan_s, void (*)(fftwf_plan)> plan(
        fftwf_plan_dft_r2c_1d(size, data.get(), spectrum.get(), FFTW_MEASURE), fftwf_destroy_plan);
    std::ranges::copy(MakeSignal(size), data.get());
    for (auto _ : state) {
        fftwf_execute(plan.get());
        benchmark::ClobberMemory();
    }
}

void RunFFTWInverse(benchmark::State& state) {
    const int size = static_cast<int>(state.range(0));
    const std::unique_ptr<float, void (*)(void*)> data(fftwf_alloc_real(size), fftwf_free);
    const std::unique_ptr<fftwf_complex, void (*)(void*)> spectrum(fftwf_alloc_complex(size / 2 + 1),
                                                                   fftwf_free);
    const std::unique_ptr<fftwf_plan_s, void (*)(fftwf_plan)> plan(
        fftwf_plan_dft_c2r_1d(size, spectrum.get(), data.get(), FFTW_MEASURE), fftwf_destroy_plan);
    const std::vector<float> signal = MakeSignal(size);
    for (auto _ : state) {
        std::copy(signal.begin(), signal.end(), &spectrum.get()[0][0]);
        fftwf_execute(plan.get());
        benchmark::ClobberMemory();
    }
}

// Registers the benchmarks by size, so that all measurements for the same size run directly after each other.
[[maybe_unused]] const bool kRegistered = [] {
    for (int size = 256; size <= 16384; size *= 2) {
        benchmark::RegisterBenchmark("Forward", RunOurs<VoRealFFTForward>)->Arg(size);
        benchmark::RegisterBenchmark("FFTW", RunFFTW)->Arg(size);
        benchmark::RegisterBenchmark("KissFFT", RunKiss)->Arg(size);
        benchmark::RegisterBenchmark("Inverse", RunOurs<VoRealFFTInverse>)->Arg(size);
        benchmark::RegisterBenchmark("FFTWInverse", RunFFTWInverse)->Arg(size);
    }
    return true;
}();

} // namespace
