#pragma once

/// `VO_VECTORIZED` compiles a function twice: once for all processors, and once for processors with AVX2,
/// which process eight floats at once. The version for the current processor is selected when the program or
/// library is loaded. Both versions give identical results.
///
///     VO_VECTORIZED void VoGain::Process(float* samples, int count) {
///         const float gain = gain_;
///         for (int i = 0; i < count; ++i)
///             samples[i] *= gain;
///     }
///
/// The compiler can vectorize a loop if no iteration depends on the previous one, if members are copied to
/// local variables, and if the called functions are small and inline. Write `VO_VECTORIZED` at the
/// definition. It doesn't work for templates and virtual functions, but these can call a vectorized function.
///
/// In these cases, only the version for all processors is compiled:
/// - in builds with `-D VO_NARROW=ON`, which measure the speed on old processors
/// - with clang, because version 14 can't call such functions from other files
/// - with the thread sanitizer, because the version is selected before the sanitizer is initialized
#if defined(__x86_64__) && !defined(__clang__) && !defined(__SANITIZE_THREAD__) && !defined(VO_NARROW)
#define VO_VECTORIZED __attribute__((target_clones("avx2", "default")))
#else
#define VO_VECTORIZED
#endif

// These macros are for code with explicit vector types. Write the code as a `VO_ALWAYS_INLINE` template whose
// parameter is the vector length. Call it from two functions: one for all processors, and one with `VO_AVX2`,
// which may only be called if `VoHasAVX2()` returns true.
#define VO_ALWAYS_INLINE __attribute__((always_inline))
#if defined(__x86_64__) && !defined(VO_NARROW)
#define VO_AVX2 [[gnu::target("avx2")]]
inline bool VoHasAVX2() {
    return __builtin_cpu_supports("avx2");
}
#else
#define VO_AVX2
inline bool VoHasAVX2() {
    return false;
}
#endif
