#pragma once

#include "core/memory/memory_hooks.h"

/// The memory allocator of the host. The host and the plug-in library both use it, so that each can free
/// memory that the other has allocated.
class VoHostHeap {
public:
    static const VoHostMemoryTable& GetMemoryTable();
    /// Returns the number of allocated blocks that haven't been freed yet.
    static long GetLiveBlockCount();
};
