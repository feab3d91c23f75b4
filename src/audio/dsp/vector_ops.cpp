/*
 * Does elementwise arithmetic on float arrays and reduces arrays to a sum or a maximum. The
 * elementwise functions hand a small lambda to `VoForEachFrame`, and element i of an output
 * depends only on element i of the inputs, which is why an output may be the same array as an
 * input. The reductions go through `Sum` and `FindMaximum`, which spread the samples over parallel
 * lanes and merge these at the end. Nothing is kept between calls, so a caller can split a signal
 * into blocks, but must advance the pointers itself.
 */
#include "audio/dsp/vector_ops.h"

#include "audio/dsp/for_each_frame.h"
#include "audio/dsp/pan.h"
#include "core/simd.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <numeric>

namespace {

/// Adds the results of `map` for all samples. Uses eight separate sums, so that the compiler can vectorize
/// the loop. The compiler isn't allowed to reorder the additions of a single sum.
template <class Map>
inline float Sum(const float* data, int count, Map map) {
    constexpr int kLanes = 8;
    double lanes[kLanes] = {};
    int i = 0;
    for (; i + kLanes <= count; i += kLanes)
        for (int lane = 0; lane < kLanes; ++lane)
            lanes[lane] += map(data[i + lane]);
    // Fewer than eight samples are left here, so `lane` stays within the array. With a count of
    // 11, samples 8, 9 and 10 go to lanes 0, 1 and 2.
    for (int lane = 0; i < count; ++i, ++lane)
        lanes[lane] += map(data[i]);
    // The initial value must be 0.0 and not 0, because `std::accumulate` adds in the type of that
    // value and an int would cut off the fractions.
    return static_cast<float>(std::accumulate(lanes, lanes + kLanes, 0.0));
}

using Floats = float __attribute__((vector_size(16)));
using Bits = std::int32_t __attribute__((vector_size(16)));

/// Returns the largest sample, or 0 if none is positive. `mask` is first applied to the bits of each sample,
/// for example to remove the sign. Comparisons with NaN are false, so NaNs are ignored.
inline float FindMaximum(const float* data, int count, std::int32_t mask) {
    Floats best[4] = {};
    // Captures by reference: each call moves `data` forward and lowers `count`, which is what ends
    // the loops below.
    const auto visit = [&](int lane, int samples) {
        // Starts from zeros, so that the unused lanes of a partial load can't exceed `best`, which
        // is never below 0.
        Floats next = {};
        std::memcpy(&next, data, static_cast<std::size_t>(samples) * sizeof(float));
        next = reinterpret_cast<Floats>(reinterpret_cast<Bits>(next) & mask);
        // The order of the operands matters: a NaN in `next` makes the comparison false and keeps
        // the old value. With the operands swapped, the NaN would be selected.
        best[lane] = next > best[lane] ? next : best[lane];
        data += samples;
        count -= samples;
    };
    while (count >= 16)
        for (int lane = 0; lane < 4; ++lane)
            visit(lane, 4);
    // The rest goes to the first vector alone. With a count of 22, one round of 16 is followed by
    // loads of 4 and 2 samples.
    while (count > 0)
        visit(0, std::min(count, 4));
    float result = 0;
    for (const Floats& lanes : best)
        for (int i = 0; i < 4; ++i)
            result = std::max(result, lanes[i]);
    return result;
}

} // namespace

VO_VECTORIZED void VoVectorScale(float* out, const float* in, int count, float gain) {
    VoForEachFrame(count, [=](int i) { out[i] = in[i] * gain; });
}

VO_VECTORIZED void VoVectorScaleAdd(float* out, const float* in, int count, float gain) {
    VoForEachFrame(count, [=](int i) { out[i] += in[i] * gain; });
}

void VoVectorScaleInPlace(float* data, int count, float gain) {
    VoVectorScale(data, data, count, gain);
}

VO_VECTORIZED void VoVectorScaleToTwo(float* out0, float* out1, const float* in, int count, float gain) {
    VoForEachFrame(count, [=](int i) { out0[i] = out1[i] = in[i] * gain; });
}

VO_VECTORIZED void VoVectorScaleAddToTwo(float* out0, float* out1, const float* in, int count, float gain) {
    VoForEachFrame(count, [=](int i) {
        // Computed before either output is written, because `out0` may be `in`. With a sample of 1
        // and a gain of 0.5, `out0` becomes 1.5, and reading `in` again would add 0.75 to `out1`
        // instead of 0.5.
        const float sample = in[i] * gain;
        out0[i] += sample;
        out1[i] += sample;
    });
}

VO_VECTORIZED void VoVectorMultiply(float* out, const float* a, const float* b, int count) {
    VoForEachFrame(count, [=](int i) { out[i] = a[i] * b[i]; });
}

VO_VECTORIZED void VoVectorScaleByEnvelope(float* out, const float* in, const float* envelope, int count,
                                           float gain) {
    VoForEachFrame(count, [=](int i) { out[i] = in[i] * envelope[i] * gain; });
}

VO_VECTORIZED void VoVectorScaleByEnvelopeAdd(float* out, const float* in, const float* envelope, int count,
                                              float gain) {
    VoForEachFrame(count, [=](int i) { out[i] += in[i] * envelope[i] * gain; });
}

VO_VECTORIZED void VoVectorScaleByEnvelopeToTwo(float* out0, float* out1, const float* in,
                                                const float* envelope, int count, float gain) {
    VoForEachFrame(count, [=](int i) { out0[i] = out1[i] = in[i] * envelope[i] * gain; });
}

VO_VECTORIZED void VoVectorScaleByEnvelopeAddToTwo(float* out0, float* out1, const float* in,
                                                   const float* envelope, int count, float gain) {
    VoForEachFrame(count, [=](int i) {
        const float sample = in[i] * envelope[i] * gain;
        out0[i] += sample;
        out1[i] += sample;
    });
}

VO_VECTORIZED void VoVectorPanStereo(float* out0, float* out1, const float* in0, const float* in1, int count,
                                     float gain, float pan) {
    // Built once per call, so gain and pan are constant within a block.
    const VoPanMatrix matrix(gain, pan);
    VoForEachFrame(count, [=](int i) {
        // Both inputs are read before the first output is written. If `out0` is `in0`, the second
        // output would otherwise be computed from a sample that is already panned.
        const float first = in0[i];
        const float second = in1[i];
        out0[i] = matrix.ComputeOutput0(first, second);
        out1[i] = matrix.ComputeOutput1(first, second);
    });
}

VO_VECTORIZED void VoVectorPanStereoAdd(float* out0, float* out1, const float* in0, const float* in1,
                                        int count, float gain, float pan) {
    const VoPanMatrix matrix(gain, pan);
    VoForEachFrame(count, [=](int i) {
        const float first = in0[i];
        const float second = in1[i];
        out0[i] += matrix.ComputeOutput0(first, second);
        out1[i] += matrix.ComputeOutput1(first, second);
    });
}

VO_VECTORIZED void VoVectorPanStereoByEnvelope(float* out0, float* out1, const float* in0, const float* in1,
                                               const float* envelope, int count, float gain, float pan) {
    const VoPanMatrix matrix(gain, pan);
    VoForEachFrame(count, [=](int i) {
        // One envelope shapes both channels before they are mixed, so it doesn't shift the balance
        // between them.
        const float first = in0[i] * envelope[i];
        const float second = in1[i] * envelope[i];
        out0[i] = matrix.ComputeOutput0(first, second);
        out1[i] = matrix.ComputeOutput1(first, second);
    });
}

VO_VECTORIZED void VoVectorPanStereoByEnvelopeAdd(float* out0, float* out1, const float* in0,
                                                  const float* in1, const float* envelope, int count,
                                                  float gain, float pan) {
    const VoPanMatrix matrix(gain, pan);
    VoForEachFrame(count, [=](int i) {
        const float first = in0[i] * envelope[i];
        const float second = in1[i] * envelope[i];
        out0[i] += matrix.ComputeOutput0(first, second);
        out1[i] += matrix.ComputeOutput1(first, second);
    });
}

// The two gains are independent and needn't add up to 1.
VO_VECTORIZED void VoVectorCrossFade(float* out, const float* a, float gainA, const float* b, float gainB,
                                     int count) {
    VoForEachFrame(count, [=](int i) { out[i] = a[i] * gainA + b[i] * gainB; });
}

VO_VECTORIZED void VoVectorLinearCrossFade(float* out, const float* from, const float* to, int count) {
    // Divides by `count`, not `count - 1`, so that consecutive fades don't repeat an end point.
    // With a count of 4, the positions are 0, 0.25, 0.5 and 0.75.
    const float step = 1 / static_cast<float>(count);
    VoForEachFrame(count, [=](int i) {
        const float position = static_cast<float>(i) * step;
        out[i] = to[i] * position + from[i] * (1 - position);
    });
}

VO_VECTORIZED float VoVectorSum(const float* data, int count) {
    return Sum(data, count, [](double sample) { return sample; });
}

VO_VECTORIZED float VoVectorSumOfSquares(const float* data, int count) {
    // The parameter is a double, so each sample is widened before it is squared, and the square of
    // a float fits without rounding.
    return Sum(data, count, [](double sample) { return sample * sample; });
}

float VoVectorPeak(const float* data, int count) {
    // Clears only the sign bit, so -0.75 is compared as 0.75.
    constexpr std::int32_t kAbsoluteValueMask = 0x7FFFFFFF;
    return FindMaximum(data, count, kAbsoluteValueMask);
}

float VoVectorMaximum(const float* data, int count) {
    // A mask of -1 has all bits set and leaves the samples as they are, so negative ones lose
    // against the initial 0.
    return FindMaximum(data, count, -1);
}
