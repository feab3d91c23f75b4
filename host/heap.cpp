#include "host/heap.h"

#include <atomic>
#include <cstdlib>

namespace {

std::atomic<long> liveBlocks = 0;

void* Allocate(std::size_t size) {
    void* const block = std::malloc(size);
    if (block)
        ++liveBlocks;
    return block;
}

void Free(void* block) {
    --liveBlocks;
    std::free(block);
}

void* Reallocate(void* block, std::size_t size) {
    if (!block)
        return Allocate(size);
    if (size > 0)
        return std::realloc(block, size);
    Free(block);
    return nullptr;
}

constexpr VoHostMemoryTable kTable{Allocate, Free, Reallocate, [] {}, [] {}};

} // namespace

const VoHostMemoryTable& VoHostHeap::GetTable() {
    return kTable;
}
long VoHostHeap::GetLiveBlocks() {
    return liveBlocks;
}
