#pragma once

#include <emmintrin.h>

/// The samples of two channels side by side. Most work takes no longer for both than for one.
using VoSamplePair = double __attribute__((vector_size(16)));

inline VoSamplePair VoLoadPair(const float* left, const float* right) {
    return _mm_cvtps_pd(_mm_unpacklo_ps(_mm_load_ss(left), _mm_load_ss(right)));
}

/// A sample and the one after it.
inline VoSamplePair VoLoadNeighbours(const float* samples) {
    return _mm_cvtps_pd(_mm_castsi128_ps(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(samples))));
}

/// Where both are the same place, the right sample stays.
inline void VoStorePair(VoSamplePair samples, float* left, float* right) {
    const __m128 rounded = _mm_cvtpd_ps(samples);
    _mm_store_ss(left, rounded);
    _mm_store_ss(right, _mm_shuffle_ps(rounded, rounded, 1));
}

/// What storing and loading would leave of the samples.
inline VoSamplePair VoRoundPair(VoSamplePair samples) {
    return _mm_cvtps_pd(_mm_cvtpd_ps(samples));
}
