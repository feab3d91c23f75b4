#include "audio/dsp/vector_ops.h"

#include "audio/dsp/for_each_frame.h"
#include "audio/dsp/pan.h"
#include "core/wide.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <numeric>

namespace {

/// Adds up in independent lanes, since the compiler may not reorder a sum itself.
template <class Map>
inline float Sum(const float* data, int count, Map map) {
    constexpr int kLanes = 8;
    double lanes[kLanes] = {};
    int i = 0;
    for (; i + kLanes <= count; i += kLanes)
        for (int lane = 0; lane < kLanes; ++lane)
            lanes[lane] += map(data[i + lane]);
    for (int lane = 0; i < count; ++i, ++lane)
        lanes[lane] += map(data[i]);
    return static_cast<float>(std::accumulate(lanes, lanes + kLanes, 0.0));
}

using Floats = float __attribute__((vector_size(16)));
using Bits = std::int32_t __attribute__((vector_size(16)));

/// The largest sample, its bits masked, but at least 0. The comparison is false for what is not a number.
inline float Largest(const float* data, int count, std::int32_t mask) {
    Floats best[4] = {};
    const auto visit = [&](int lane, int samples) {
        Floats next = {};
        std::memcpy(&next, data, static_cast<std::size_t>(samples) * sizeof(float));
        next = reinterpret_cast<Floats>(reinterpret_cast<Bits>(next) & mask);
        best[lane] = next > best[lane] ? next : best[lane];
        data += samples;
        count -= samples;
    };
    while (count >= 16)
        for (int lane = 0; lane < 4; ++lane)
            visit(lane, 4);
    while (count > 0)
        visit(0, std::min(count, 4));
    float result = 0;
    for (const Floats& lanes : best)
        for (int i = 0; i < 4; ++i)
            result = std::max(result, lanes[i]);
    return result;
}

} // namespace

VO_WIDE void VoVectorScale(float* out, const float* in, int count, float gain) {
    VoForEachFrame(count, [=](int i) { out[i] = in[i] * gain; });
}

VO_WIDE void VoVectorScaleAdd(float* out, const float* in, int count, float gain) {
    VoForEachFrame(count, [=](int i) { out[i] += in[i] * gain; });
}

void VoVectorScaleInPlace(float* data, int count, float gain) {
    VoVectorScale(data, data, count, gain);
}

VO_WIDE void VoVectorScaleToTwo(float* out0, float* out1, const float* in, int count, float gain) {
    VoForEachFrame(count, [=](int i) { out0[i] = out1[i] = in[i] * gain; });
}

VO_WIDE void VoVectorScaleAddToTwo(float* out0, float* out1, const float* in, int count, float gain) {
    VoForEachFrame(count, [=](int i) {
        const float sample = in[i] * gain;
        out0[i] += sample;
        out1[i] += sample;
    });
}

VO_WIDE void VoVectorMultiply(float* out, const float* a, const float* b, int count) {
    VoForEachFrame(count, [=](int i) { out[i] = a[i] * b[i]; });
}

VO_WIDE void VoVectorScaleByEnvelope(float* out, const float* in, const float* env, int count, float gain) {
    VoForEachFrame(count, [=](int i) { out[i] = in[i] * env[i] * gain; });
}

VO_WIDE void VoVectorScaleByEnvelopeAdd(float* out, const float* in, const float* env, int count,
                                        float gain) {
    VoForEachFrame(count, [=](int i) { out[i] += in[i] * env[i] * gain; });
}

VO_WIDE void VoVectorScaleByEnvelopeToTwo(float* out0, float* out1, const float* in, const float* env,
                                          int count, float gain) {
    VoForEachFrame(count, [=](int i) { out0[i] = out1[i] = in[i] * env[i] * gain; });
}

VO_WIDE void VoVectorScaleByEnvelopeAddToTwo(float* out0, float* out1, const float* in, const float* env,
                                             int count, float gain) {
    VoForEachFrame(count, [=](int i) {
        const float sample = in[i] * env[i] * gain;
        out0[i] += sample;
        out1[i] += sample;
    });
}

VO_WIDE void VoVectorPanStereo(float* out0, float* out1, const float* in0, const float* in1, int count,
                               float gain, float pan) {
    const VoPanMatrix matrix(gain, pan);
    VoForEachFrame(count, [=](int i) {
        const float first = in0[i];
        const float second = in1[i];
        out0[i] = matrix.Out0(first, second);
        out1[i] = matrix.Out1(first, second);
    });
}

VO_WIDE void VoVectorPanStereoAdd(float* out0, float* out1, const float* in0, const float* in1, int count,
                                  float gain, float pan) {
    const VoPanMatrix matrix(gain, pan);
    VoForEachFrame(count, [=](int i) {
        const float first = in0[i];
        const float second = in1[i];
        out0[i] += matrix.Out0(first, second);
        out1[i] += matrix.Out1(first, second);
    });
}

VO_WIDE void VoVectorPanStereoByEnvelope(float* out0, float* out1, const float* in0, const float* in1,
                                         const float* env, int count, float gain, float pan) {
    const VoPanMatrix matrix(gain, pan);
    VoForEachFrame(count, [=](int i) {
        const float first = in0[i] * env[i];
        const float second = in1[i] * env[i];
        out0[i] = matrix.Out0(first, second);
        out1[i] = matrix.Out1(first, second);
    });
}

VO_WIDE void VoVectorPanStereoByEnvelopeAdd(float* out0, float* out1, const float* in0, const float* in1,
                                            const float* env, int count, float gain, float pan) {
    const VoPanMatrix matrix(gain, pan);
    VoForEachFrame(count, [=](int i) {
        const float first = in0[i] * env[i];
        const float second = in1[i] * env[i];
        out0[i] += matrix.Out0(first, second);
        out1[i] += matrix.Out1(first, second);
    });
}

VO_WIDE void VoVectorCrossFade(float* out, const float* a, float gainA, const float* b, float gainB,
                               int count) {
    VoForEachFrame(count, [=](int i) { out[i] = a[i] * gainA + b[i] * gainB; });
}

VO_WIDE void VoVectorFade(float* out, const float* from, const float* to, int count) {
    const float step = 1 / static_cast<float>(count);
    VoForEachFrame(count, [=](int i) {
        const float position = static_cast<float>(i) * step;
        out[i] = to[i] * position + from[i] * (1 - position);
    });
}

VO_WIDE float VoVectorSum(const float* data, int count) {
    return Sum(data, count, [](double sample) { return sample; });
}

VO_WIDE float VoVectorSumOfSquares(const float* data, int count) {
    return Sum(data, count, [](double sample) { return sample * sample; });
}

float VoVectorPeak(const float* data, int count) {
    constexpr std::int32_t kAllButSign = 0x7FFFFFFF;
    return Largest(data, count, kAllButSign);
}

float VoVectorMaximum(const float* data, int count) {
    return Largest(data, count, -1);
}
