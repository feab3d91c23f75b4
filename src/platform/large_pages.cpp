/*
 * Advises the kernel to use huge pages inside a block.
 */
#include "platform/large_pages.h"

#include <cstdint>
#include <sys/mman.h>

void VoUseLargePages(void* block, std::size_t size) {
    constexpr std::uintptr_t kPageSize = 2 << 20;
    const auto start = reinterpret_cast<std::uintptr_t>(block);
    // Rounds inwards to whole pages: 1 MiB to 5 MiB becomes 2 MiB to 4 MiB.
    const std::uintptr_t first = (start + kPageSize - 1) / kPageSize * kPageSize;
    const std::uintptr_t end = (start + size) / kPageSize * kPageSize;
    if (first < end)
        madvise(reinterpret_cast<void*>(first), end - first, MADV_HUGEPAGE);
}
