#include "support/allocation_counter.h"

#include <atomic>
#include <cstdarg>
#include <cstddef>
#include <fcntl.h>
#include <malloc.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <utility>

namespace {

thread_local bool isCounting = false;
thread_local long allocations = 0;
thread_local long openedFiles = 0;
thread_local long blocksLeft = -1; ///< negative without a limit
thread_local bool isLimitPassing = false;
thread_local const std::function<void()>* openingAction = nullptr;
std::atomic<long> usedMemory = 0;

/// Notes a request for a block; answers whether there is one.
[[maybe_unused]] bool TakeBlock() {
    allocations += isCounting;
    if (blocksLeft == 0) {
        blocksLeft = isLimitPassing ? -1 : 0;
        return false;
    }
    if (blocksLeft > 0)
        --blocksLeft;
    return true;
}

/// Notes what the heap has given; answers the same.
[[maybe_unused]] void* Add(void* block) {
    usedMemory += static_cast<long>(malloc_usable_size(block));
    return block;
}

} // namespace

VoAllocationLimit::VoAllocationLimit(long blocks, bool isPassing) {
    blocksLeft = blocks;
    isLimitPassing = isPassing;
}
VoAllocationLimit::~VoAllocationLimit() {
    blocksLeft = -1;
}

VoOpeningFile::VoOpeningFile(std::function<void()> action) : action_(std::move(action)) {
    openingAction = &action_;
}
VoOpeningFile::~VoOpeningFile() {
    openingAction = nullptr;
}

VoAllocationCounter::VoAllocationCounter() {
    allocations = openedFiles = 0;
    isCounting = true;
}
VoAllocationCounter::~VoAllocationCounter() {
    isCounting = false;
}
long VoAllocationCounter::GetAllocations() const {
    return allocations;
}
long VoAllocationCounter::GetOpenedFiles() const {
    return openedFiles;
}

long VoGetUsedMemory() {
    return usedMemory;
}

#ifndef VO_SANITIZED

// These take the place of the C library's in the whole process, the loaded plug-in library included.
#define VO_INTERPOSED extern "C" __attribute__((visibility("default")))

extern "C" {
void* __libc_malloc(std::size_t);
void* __libc_calloc(std::size_t, std::size_t);
void* __libc_realloc(void*, std::size_t);
void __libc_free(void*);
}

VO_INTERPOSED void* malloc(std::size_t size) {
    return TakeBlock() ? Add(__libc_malloc(size)) : nullptr;
}
VO_INTERPOSED void* calloc(std::size_t count, std::size_t size) {
    return TakeBlock() ? Add(__libc_calloc(count, size)) : nullptr;
}
VO_INTERPOSED void* realloc(void* block, std::size_t size) {
    if (!TakeBlock())
        return nullptr;
    const auto former = static_cast<long>(malloc_usable_size(block));
    void* const next = __libc_realloc(block, size);
    if (next || size == 0) // else the block stays as it was
        usedMemory -= former;
    return Add(next);
}
VO_INTERPOSED void free(void* block) {
    allocations += isCounting && block;
    usedMemory -= static_cast<long>(malloc_usable_size(block));
    __libc_free(block);
}
VO_INTERPOSED int open(const char* path, int flags, ...) {
    openedFiles += isCounting;
    if (openingAction)
        (*openingAction)();
    va_list arguments;
    va_start(arguments, flags);
    const int mode = va_arg(arguments, int);
    va_end(arguments);
    return static_cast<int>(syscall(SYS_openat, AT_FDCWD, path, flags, mode));
}

#endif
