#pragma once

#ifdef __SSE2__
#include <emmintrin.h>
#endif

/// The samples of two channels side by side. Most work takes no longer for both than for one.
using VoSamplePair = double __attribute__((vector_size(16)));

inline VoSamplePair VoLoadPair(const float* left, const float* right);
/// A sample and the one after it.
inline VoSamplePair VoLoadNeighbours(const float* samples);
/// Where both are the same place, the right sample stays.
inline void VoStorePair(VoSamplePair samples, float* left, float* right);
/// What storing and loading would leave of the samples.
inline VoSamplePair VoRoundPair(VoSamplePair samples);

#ifdef __SSE2__

// With the code below, g++ makes filters take an eighth longer on these processors.

VoSamplePair VoLoadPair(const float* left, const float* right) {
    return _mm_cvtps_pd(_mm_unpacklo_ps(_mm_load_ss(left), _mm_load_ss(right)));
}

VoSamplePair VoLoadNeighbours(const float* samples) {
    return _mm_cvtps_pd(_mm_castsi128_ps(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(samples))));
}

void VoStorePair(VoSamplePair samples, float* left, float* right) {
    const __m128 rounded = _mm_cvtpd_ps(samples);
    _mm_store_ss(left, rounded);
    _mm_store_ss(right, _mm_shuffle_ps(rounded, rounded, 1));
}

VoSamplePair VoRoundPair(VoSamplePair samples) {
    return _mm_cvtps_pd(_mm_cvtpd_ps(samples));
}

#else

using VoFloatPair = float __attribute__((vector_size(8)));

VoSamplePair VoLoadPair(const float* left, const float* right) {
    return VoSamplePair{*left, *right};
}

VoSamplePair VoLoadNeighbours(const float* samples) {
    return VoSamplePair{samples[0], samples[1]};
}

void VoStorePair(VoSamplePair samples, float* left, float* right) {
    const auto rounded = __builtin_convertvector(samples, VoFloatPair);
    *left = rounded[0];
    *right = rounded[1];
}

// Written out by element, g++ 12 leaves the rounding out.
VoSamplePair VoRoundPair(VoSamplePair samples) {
    return __builtin_convertvector(__builtin_convertvector(samples, VoFloatPair), VoSamplePair);
}

#endif
