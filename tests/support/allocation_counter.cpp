#include "support/allocation_counter.h"

#include <cstdarg>
#include <cstddef>
#include <fcntl.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

thread_local bool isCounting = false;
thread_local long allocations = 0;
thread_local long openedFiles = 0;
thread_local long blocksLeft = -1; ///< negative without a limit
thread_local bool isLimitPassing = false;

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

} // namespace

VoAllocationLimit::VoAllocationLimit(long blocks, bool isPassing) {
    blocksLeft = blocks;
    isLimitPassing = isPassing;
}
VoAllocationLimit::~VoAllocationLimit() {
    blocksLeft = -1;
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
    return TakeBlock() ? __libc_malloc(size) : nullptr;
}
VO_INTERPOSED void* calloc(std::size_t count, std::size_t size) {
    return TakeBlock() ? __libc_calloc(count, size) : nullptr;
}
VO_INTERPOSED void* realloc(void* block, std::size_t size) {
    return TakeBlock() ? __libc_realloc(block, size) : nullptr;
}
VO_INTERPOSED void free(void* block) {
    allocations += isCounting && block;
    __libc_free(block);
}
VO_INTERPOSED int open(const char* path, int flags, ...) {
    openedFiles += isCounting;
    va_list arguments;
    va_start(arguments, flags);
    const int mode = va_arg(arguments, int);
    va_end(arguments);
    return static_cast<int>(syscall(SYS_openat, AT_FDCWD, path, flags, mode));
}

#endif
