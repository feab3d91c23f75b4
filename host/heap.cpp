/*
 * Allocates with the C functions and counts the live blocks, atomically because several threads
 * may allocate at once.
 */
#include "host/heap.h"

#include <atomic>
#include <cstdlib>

namespace {

std::atomic<long> liveBlockCount = 0;

void* Allocate(std::size_t size) {
    void* const block = std::malloc(size);
    if (block)
        ++liveBlockCount;
    return block;
}

void Free(void* block) {
    --liveBlockCount;
    std::free(block);
}

void* Reallocate(void* block, std::size_t size) {
    if (!block)
        return Allocate(size);
    // A resized block is still one block, so the count stays, even if `realloc` fails and keeps
    // the old one.
    if (size > 0)
        return std::realloc(block, size);
    Free(block);
    return nullptr;
}

constexpr VoHostMemoryTable kMemoryTable{Allocate, Free, Reallocate, [] {}, [] {}};

} // namespace

const VoHostMemoryTable& VoHostHeap::GetMemoryTable() {
    return kMemoryTable;
}
long VoHostHeap::GetLiveBlockCount() {
    return liveBlockCount;
}
