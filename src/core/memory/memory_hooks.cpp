/*
 * Routes the library's allocations through a replaceable table of functions, which starts with the
 * C library's heap. The wrappers handle null blocks and zero sizes themselves and turn a null
 * result into an exception, so a host's functions may simply return null on failure.
 */
#include "core/memory/memory_hooks.h"

#include "core/error/exception.h"
#include "platform/free_memory.h"

#include <algorithm>
#include <cstdlib>

namespace {

void DoNothing() {}

// `constinit` makes the table ready before any constructor of a static object runs, so such
// constructors can already allocate.
constinit VoHostMemoryTable memoryTable{VoDefaultAllocate, VoDefaultFree, VoDefaultReallocate, DoNothing,
                                        DoNothing};

void* ThrowIfOutOfMemory(void* block, std::size_t size) {
    // Null for a size of 0 is a valid result, not a failure.
    if (!block && size > 0)
        VoThrow(VoTranslate("Out of memory."));
    return block;
}

} // namespace

void* VoDefaultAllocate(std::size_t size) {
    return ThrowIfOutOfMemory(std::malloc(size), size);
}

void VoDefaultFree(void* block) {
    if (!block)
        VoThrow("NULL cannot be released.");
    std::free(block);
}

void* VoDefaultReallocate(void* block, std::size_t size) {
    // What `realloc` does with a size of 0 depends on the C library, so this case is handled
    // separately.
    if (size == 0) {
        std::free(block);
        return nullptr;
    }
    return ThrowIfOutOfMemory(std::realloc(block, size), size);
}

const VoHostMemoryTable& VoGetMemoryTable() {
    return memoryTable;
}

void VoInstallMemoryTable(const VoHostMemoryTable& hostTable) {
    // The table is copied, so the caller's table needn't exist afterwards.
    memoryTable = hostTable;
}

void VoRequireFreeMemory(std::int64_t size) {
    if (!VoHasFreeMemory(size))
        VoThrow(VoTranslate("Out of memory."));
}

void* VoAllocateMemory(std::size_t size) {
    return ThrowIfOutOfMemory(memoryTable.allocate(size), size);
}

void VoFreeMemory(void* block) noexcept {
    // `VoDefaultFree` throws for null, which would end the program in this `noexcept` function.
    if (block)
        memoryTable.free(block);
}

void* VoReallocateMemory(void* block, std::size_t size) {
    if (size == 0) {
        VoFreeMemory(block);
        return nullptr;
    }
    if (!block)
        return VoAllocateMemory(size);
    return ThrowIfOutOfMemory(memoryTable.reallocate(block, size), size);
}

std::strong_ordering VoCompareBytes(std::span<const std::byte> a, std::span<const std::byte> b) {
    const auto order = a.size() <=> b.size();
    // The content matters only for equal sizes: the single byte 2 comes before the two bytes 1, 1.
    return order != 0 ? order
                      : std::lexicographical_compare_three_way(a.begin(), a.end(), b.begin(), b.end());
}
