// Compares the vector functions with a plain copy of the same block. No function can be faster than the copy.
#include "audio/dsp/vector_ops.h"

#include <benchmark/benchmark.h>

#include <cstring>
#include <vector>

namespace {

/// The arrays for one block: two outputs, two inputs and an envelope.
struct Block {
    // `memory` is declared before `stride` and therefore initialized first, so its size must be
    // calculated from `frames` and not from `stride`.
    explicit Block(int frames)
        : memory(static_cast<std::size_t>(frames + kGap) * 5, 0.5f), stride(frames + kGap) {}
    // Indexes 0 and 1 are the outputs, 2 and 3 the inputs, and 4 the envelope. For 64 frames the
    // stride is 80, so the envelope starts at element 320 of 400. The index is not checked.
    float* operator[](int array) { return memory.data() + static_cast<std::ptrdiff_t>(array) * stride; }

    static constexpr int kGap = 16; // prevents conflicts between the arrays in the processor's cache
    std::vector<float> memory;
    int stride;
};

// The callable is captured by value, because the benchmark runs long after this function has
// returned. Each lambda gets its own instance of the template, so the measuring loop calls it
// directly.
template <class Call>
void Register(const char* name, Call call) {
    benchmark::RegisterBenchmark(name,
                                 [call](benchmark::State& state) {
                                     const int frames = static_cast<int>(state.range(0));
                                     // The block is created once per run, outside the loop.
                                     // Outputs therefore keep their values from one iteration to
                                     // the next.
                                     Block block(frames);
                                     for (auto _ : state) {
                                         call(block, frames);
                                         benchmark::ClobberMemory();
                                     }
                                     // Counting frames as items gives a speed per frame, which can
                                     // be compared between the three block sizes.
                                     state.SetItemsProcessed(state.iterations() * frames);
                                 })
        ->Arg(64)
        ->Arg(512)
        ->Arg(4096);
}

// The initializer runs before main, so the benchmarks are known when the library starts them.
[[maybe_unused]] const bool kRegistered = [] {
    Register("Copy",
             [](Block& b, int n) { std::memcpy(b[0], b[2], static_cast<std::size_t>(n) * sizeof(float)); });
    Register("Scale", [](Block& b, int n) { VoVectorScale(b[0], b[2], n, 0.9f); });
    Register("ScaleAdd", [](Block& b, int n) { VoVectorScaleAdd(b[0], b[2], n, 0.9f); });
    // The factor must stay 1, because the function works on its own result. With 0.9, the values
    // would shrink from 0.5 to denormal numbers after about 820 iterations, and these can be much
    // slower to calculate with.
    Register("ScaleInPlace", [](Block& b, int n) { VoVectorScaleInPlace(b[0], n, 1.0f); });
    Register("ScaleToTwo", [](Block& b, int n) { VoVectorScaleToTwo(b[0], b[1], b[2], n, 0.9f); });
    Register("ScaleAddToTwo", [](Block& b, int n) { VoVectorScaleAddToTwo(b[0], b[1], b[2], n, 0.9f); });
    Register("Multiply", [](Block& b, int n) { VoVectorMultiply(b[0], b[2], b[3], n); });
    Register("ScaleByEnvelope", [](Block& b, int n) { VoVectorScaleByEnvelope(b[0], b[2], b[4], n, 0.9f); });
    Register("ScaleByEnvelopeAdd",
             [](Block& b, int n) { VoVectorScaleByEnvelopeAdd(b[0], b[2], b[4], n, 0.9f); });
    Register("ScaleByEnvelopeToTwo",
             [](Block& b, int n) { VoVectorScaleByEnvelopeToTwo(b[0], b[1], b[2], b[4], n, 0.9f); });
    Register("ScaleByEnvelopeAddToTwo",
             [](Block& b, int n) { VoVectorScaleByEnvelopeAddToTwo(b[0], b[1], b[2], b[4], n, 0.9f); });
    Register("PanStereo", [](Block& b, int n) { VoVectorPanStereo(b[0], b[1], b[2], b[3], n, 0.9f, 0.3f); });
    Register("PanStereoAdd",
             [](Block& b, int n) { VoVectorPanStereoAdd(b[0], b[1], b[2], b[3], n, 0.9f, 0.3f); });
    Register("PanStereoByEnvelope", [](Block& b, int n) {
        VoVectorPanStereoByEnvelope(b[0], b[1], b[2], b[3], b[4], n, 0.9f, 0.3f);
    });
    Register("PanStereoByEnvelopeAdd", [](Block& b, int n) {
        VoVectorPanStereoByEnvelopeAdd(b[0], b[1], b[2], b[3], b[4], n, 0.9f, 0.3f);
    });
    Register("CrossFade", [](Block& b, int n) { VoVectorCrossFade(b[0], b[2], 0.4f, b[3], 0.6f, n); });
    Register("Fade", [](Block& b, int n) { VoVectorLinearCrossFade(b[0], b[2], b[3], n); });
    // This function and those below return their result instead of writing it to the block.
    // Without DoNotOptimize, the compiler could drop the unused result together with the
    // calculation.
    Register("Sum", [](Block& b, int n) { benchmark::DoNotOptimize(VoVectorSum(b[2], n)); });
    Register("SumOfSquares",
             [](Block& b, int n) { benchmark::DoNotOptimize(VoVectorSumOfSquares(b[2], n)); });
    Register("Peak", [](Block& b, int n) { benchmark::DoNotOptimize(VoVectorPeak(b[2], n)); });
    Register("Maximum", [](Block& b, int n) { benchmark::DoNotOptimize(VoVectorMaximum(b[2], n)); });
    return true;
}();

} // namespace
