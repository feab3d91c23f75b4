#pragma once

#include "core/memory/memory_hooks.h"

/// The host's heap, which counts what it gives and takes. The framework's copy in this program uses it from
/// the start, so that host and library may free each other's blocks.
class VoHostHeap {
public:
    static const VoHostMemoryTable& GetTable();
    /// Blocks that were given and not yet taken back.
    static long GetLiveBlocks();
};
