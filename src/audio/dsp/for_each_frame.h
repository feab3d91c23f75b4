#pragma once

// Without this the compiler must suppose that a store changes what the next frames read, since an output may
// be an input, and such calls would run one sample at a time.
#ifdef __clang__
#define VO_FRAMES_ARE_INDEPENDENT _Pragma("clang loop vectorize(assume_safety)")
#pragma clang diagnostic ignored "-Wpass-failed" // a build with sanitizers can't follow it
#else
#define VO_FRAMES_ARE_INDEPENDENT _Pragma("GCC ivdep")
#endif

/// Calls `frame` for every index below `count`, several at a time. An output may be the very array of an
/// input: `frame` reads all inputs of its frame before it writes.
template <class Frame>
inline void VoForEachFrame(int count, Frame frame) {
    VO_FRAMES_ARE_INDEPENDENT
    for (int i = 0; i < count; ++i)
        frame(i);
}
