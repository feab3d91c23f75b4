#pragma once

// Tells the compiler that the iterations of the loop are independent, so that it can vectorize the loop.
// Otherwise the compiler would assume that an output array overlaps the inputs.
#ifdef __clang__
#define VO_FRAMES_ARE_INDEPENDENT _Pragma("clang loop vectorize(assume_safety)")
// Prevents a warning in builds with sanitizers, which can't vectorize the loop.
#pragma clang diagnostic ignored "-Wpass-failed"
#else
#define VO_FRAMES_ARE_INDEPENDENT _Pragma("GCC ivdep")
#endif

/// Calls `processFrame` for every index from 0 to `count` (exclusive). The compiler may process several
/// indices at once. If an output is the same array as an input, `processFrame` must read all inputs before it
/// writes the output.
template <class Frame>
inline void VoForEachFrame(int count, Frame processFrame) {
    VO_FRAMES_ARE_INDEPENDENT
    for (int i = 0; i < count; ++i)
        processFrame(i);
}
