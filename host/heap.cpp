#include "host/heap.h"

#include <atomic>
#include <cstdint>
#include <cstdlib>

namespace {

/// Stands before every block.
struct alignas(std::max_align_t) BlockHeader {
    std::uint64_t mark;
};
constexpr std::uint64_t kGiven = 0x486F737448656170;

std::atomic<long> liveBlocks = 0;
std::atomic<long> foreignBlocks = 0;

void* Allocate(std::size_t size) {
    auto* header = size <= SIZE_MAX - sizeof(BlockHeader)
                       ? static_cast<BlockHeader*>(std::malloc(sizeof(BlockHeader) + size))
                       : nullptr;
    if (!header)
        return nullptr;
    header->mark = kGiven;
    ++liveBlocks;
    return header + 1;
}

/// The header of a block that this heap gave, else null.
BlockHeader* Find(void* block) {
    auto* header = static_cast<BlockHeader*>(block) - 1;
    if (header->mark == kGiven)
        return header;
    ++foreignBlocks;
    return nullptr;
}

void Free(void* block) {
    BlockHeader* header = Find(block);
    if (!header)
        return;
    header->mark = 0;
    --liveBlocks;
    std::free(header);
}

void* Reallocate(void* block, std::size_t size) {
    if (!block)
        return Allocate(size);
    if (size == 0) {
        Free(block);
        return nullptr;
    }
    BlockHeader* header = Find(block);
    if (!header || size > SIZE_MAX - sizeof(BlockHeader))
        return nullptr;
    auto* moved = static_cast<BlockHeader*>(std::realloc(header, sizeof(BlockHeader) + size));
    return moved ? moved + 1 : nullptr;
}

constexpr VoHostMemoryTable kTable{Allocate, Free, Reallocate, [] {}, [] {}};

} // namespace

const VoHostMemoryTable& VoHostHeap::GetTable() {
    return kTable;
}
long VoHostHeap::GetLiveBlocks() {
    return liveBlocks;
}
long VoHostHeap::GetForeignBlocks() {
    return foreignBlocks;
}
