#pragma once

/// Before a function: compiles its loops twice, the second time for processors that take eight floats at once
/// (AVX2). Which of the two runs is settled when the program starts or the library is loaded, and both give the
/// same to the last bit:
///
///     VO_WIDE void VoGain::Process(float* samples, int count) {
///         for (int i = 0; i < count; ++i)
///             samples[i] *= gain_;
///     }
///
/// The loop is wide when the compiler can widen it: nothing in it depends on the turn before, state is copied to
/// locals, and what it calls is small, inline and in sight. `VO_WIDE` stands at the definition, never before a
/// template or a virtual function, which rather call a function that has it.
///
/// Build with `-D VO_NARROW=ON` to measure what older processors get. So do clang, whose version 14 can't call such
/// functions from other files, and the thread sanitizer, which isn't ready when the choice is made.
#if defined(__x86_64__) && !defined(__clang__) && !defined(__SANITIZE_THREAD__) && !defined(VO_NARROW)
#define VO_WIDE __attribute__((target_clones("avx2", "default")))
#else
#define VO_WIDE
#endif

// Code that writes out its vectors itself is a template over their length, inlined as a whole into one function for
// every processor and another one behind VO_TAKES_EIGHTS, which may run where VoCanTakeEights() says so.
#define VO_INLINED __attribute__((always_inline))
#if defined(__x86_64__) && !defined(VO_NARROW)
#define VO_TAKES_EIGHTS [[gnu::target("avx2")]]
inline bool VoCanTakeEights() {
    return __builtin_cpu_supports("avx2");
}
#else
#define VO_TAKES_EIGHTS
inline bool VoCanTakeEights() {
    return false;
}
#endif
