#pragma once

#include "audio/dsp/channels.h"
#include "core/wide.h"

#include <algorithm>

/// So many frames at most are worked on at once where arrays on the stack hold what lies between two steps.
constexpr int kVoPartFrames = 256;

/// Calls `process` with the first frame of each such part of a block, and with how many it has.
template <class Process>
VO_INLINED inline void VoForEachPart(int frames, Process process) {
    for (int done = 0; done < frames; done += kVoPartFrames)
        process(done, std::min(frames - done, kVoPartFrames));
}

/// The same with the parts themselves.
template <class Process>
void VoForEachPart(const VoChannels& input, VoChannels output, Process process) {
    VoForEachPart(input.GetLength(), [&](int begin, int count) {
        process(input.GetPart(begin, count), output.GetPart(begin, count));
    });
}
