#pragma once

#include "audio/dsp/channels.h"

/// So many frames at most are worked on at once where arrays on the stack hold what lies between two steps.
constexpr int kVoPartFrames = 256;

/// Calls `process` with one such part of the block after the other.
template <class Process>
void VoForEachPart(const VoChannels& input, VoChannels output, Process process) {
    for (int done = 0; done < input.GetLength(); done += kVoPartFrames)
        process(input.GetPart(done, kVoPartFrames), output.GetPart(done, kVoPartFrames));
}
