#pragma once

#include "audio/dsp/channels.h"
#include "core/simd.h"

#include <algorithm>

/// The largest number of frames that are processed at once. Longer blocks are divided, so that buffers for
/// intermediate results fit on the stack.
constexpr int kVoMaxBlockFrames = 256;

/// Divides `frames` frames into blocks of up to `kVoMaxBlockFrames` frames, and calls `process(begin, count)`
/// for each block.
template <class Process>
VO_ALWAYS_INLINE inline void VoForEachBlock(int frames, Process process) {
    for (int begin = 0; begin < frames; begin += kVoMaxBlockFrames)
        process(begin, std::min(frames - begin, kVoMaxBlockFrames));
}

/// Divides two blocks of the same length into smaller blocks, and calls `process(inputBlock, outputBlock)`
/// for each pair.
template <class Process>
void VoForEachBlock(const VoChannels& input, VoChannels output, Process process) {
    VoForEachBlock(input.GetLength(), [&](int begin, int count) {
        process(input.GetBlock(begin, count), output.GetBlock(begin, count));
    });
}
