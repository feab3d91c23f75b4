#pragma once

#ifdef __SSE2__
#include <emmintrin.h>
#endif

/// A SIMD vector with one sample from each of two channels. Most operations on it are as fast as on a single
/// sample.
using VoSamplePair = double __attribute__((vector_size(16)));

inline VoSamplePair VoLoadPair(const float* left, const float* right);
/// Loads two consecutive samples of a channel.
inline VoSamplePair VoLoadConsecutivePair(const float* samples);
/// Stores both samples. If the two addresses are the same, the right sample is stored there.
inline void VoStorePair(VoSamplePair samples, float* left, float* right);
/// Rounds both samples to the precision of 32-bit floats.
inline VoSamplePair VoRoundPairToFloat(VoSamplePair samples);

#ifdef __SSE2__

// These functions use SSE2 instructions, because g++ compiles the portable code below to slower code: filters
// would take an eighth longer.

VoSamplePair VoLoadPair(const float* left, const float* right) {
    return _mm_cvtps_pd(_mm_unpacklo_ps(_mm_load_ss(left), _mm_load_ss(right)));
}

VoSamplePair VoLoadConsecutivePair(const float* samples) {
    return _mm_cvtps_pd(_mm_castsi128_ps(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(samples))));
}

void VoStorePair(VoSamplePair samples, float* left, float* right) {
    const __m128 rounded = _mm_cvtpd_ps(samples);
    _mm_store_ss(left, rounded);
    _mm_store_ss(right, _mm_shuffle_ps(rounded, rounded, 1));
}

VoSamplePair VoRoundPairToFloat(VoSamplePair samples) {
    return _mm_cvtps_pd(_mm_cvtpd_ps(samples));
}

#else

using VoFloatPair = float __attribute__((vector_size(8)));

VoSamplePair VoLoadPair(const float* left, const float* right) {
    return VoSamplePair{*left, *right};
}

VoSamplePair VoLoadConsecutivePair(const float* samples) {
    return VoSamplePair{samples[0], samples[1]};
}

void VoStorePair(VoSamplePair samples, float* left, float* right) {
    const auto rounded = __builtin_convertvector(samples, VoFloatPair);
    *left = rounded[0];
    *right = rounded[1];
}

// Converts the whole vector at once. If each element were converted by itself, g++ 12 would leave out the
// rounding.
VoSamplePair VoRoundPairToFloat(VoSamplePair samples) {
    return __builtin_convertvector(__builtin_convertvector(samples, VoFloatPair), VoSamplePair);
}

#endif
