/*
 * Puts its own versions of the allocation functions and `open` in front of the system's, and lets
 * scoped objects observe or disturb them. Constructors set thread-local variables, the replaced
 * functions consult them, and destructors reset them. An object must therefore be destroyed on the
 * thread that created it, and objects of one class must not overlap there, because the first
 * destructor ends the effect for both. The used memory is the only total across threads, so it is
 * atomic.
 */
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

// Plain types with constant initial values need no constructor at run time. One that allocates
// would enter `malloc` again from within it.
thread_local bool isCounting = false;
thread_local long allocations = 0;
thread_local long openedFiles = 0;
thread_local long remainingBlocks = -1; ///< negative if there is no limit
thread_local bool failsOnlyOnce = false;
thread_local const std::function<void()>* fileOpenAction = nullptr;
std::atomic<long> usedMemory = 0;

/// Counts an allocation. Returns false if the allocation must fail.
[[maybe_unused]] bool CountAllocation() {
    allocations += isCounting;
    // With a limit of 2, two calls succeed and lower the number to 0, and the third fails. After
    // that it stays at 0, or becomes -1 if only one failure is wanted.
    if (remainingBlocks == 0) {
        remainingBlocks = failsOnlyOnce ? -1 : 0;
        return false;
    }
    if (remainingBlocks > 0)
        --remainingBlocks;
    return true;
}

/// Adds the size of a new block to the used memory and returns the block.
[[maybe_unused]] void* AddToUsedMemory(void* block) {
    // The usable size can exceed the requested one, but `free` subtracts the same measure. It is 0
    // for null, so a failed allocation adds nothing.
    usedMemory += static_cast<long>(malloc_usable_size(block));
    return block;
}

} // namespace

VoAllocationLimit::VoAllocationLimit(long blocks, bool isTemporary) {
    remainingBlocks = blocks;
    failsOnlyOnce = isTemporary;
}
VoAllocationLimit::~VoAllocationLimit() {
    remainingBlocks = -1;
}

VoFileOpenHook::VoFileOpenHook(std::function<void()> action) : action_(std::move(action)) {
    fileOpenAction = &action_;
}
VoFileOpenHook::~VoFileOpenHook() {
    fileOpenAction = nullptr;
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

// These functions replace those of the C library in the whole process, including the loaded plug-in library.
#define VO_INTERPOSED extern "C" __attribute__((visibility("default")))

extern "C" {
// The allocator of glibc under its internal names. Calling `malloc` from its replacement would
// never end.
void* __libc_malloc(std::size_t);
void* __libc_calloc(std::size_t, std::size_t);
void* __libc_realloc(void*, std::size_t);
void __libc_free(void*);
}

VO_INTERPOSED void* malloc(std::size_t size) {
    return CountAllocation() ? AddToUsedMemory(__libc_malloc(size)) : nullptr;
}
VO_INTERPOSED void* calloc(std::size_t count, std::size_t size) {
    return CountAllocation() ? AddToUsedMemory(__libc_calloc(count, size)) : nullptr;
}
VO_INTERPOSED void* realloc(void* block, std::size_t size) {
    if (!CountAllocation())
        return nullptr;
    // Must be read before the call, which may free the old block.
    const auto oldSize = static_cast<long>(malloc_usable_size(block));
    void* const next = __libc_realloc(block, size);
    // With a size of 0, glibc frees the block and returns null, so null alone doesn't prove a
    // failure.
    if (next || size == 0) // if `realloc` fails, the old block still exists
        usedMemory -= oldSize;
    return AddToUsedMemory(next);
}
VO_INTERPOSED void free(void* block) {
    allocations += isCounting && block;
    usedMemory -= static_cast<long>(malloc_usable_size(block));
    __libc_free(block);
}
VO_INTERPOSED int open(const char* path, int flags, ...) {
    openedFiles += isCounting;
    // Runs before the file is opened, so the action can still change what will be found there.
    if (fileOpenAction)
        (*fileOpenAction)();
    va_list arguments;
    va_start(arguments, flags);
    const int mode = va_arg(arguments, int);
    va_end(arguments);
    // Asks the kernel directly, because `open` is this very function. AT_FDCWD resolves relative
    // paths against the current directory, as usual.
    return static_cast<int>(syscall(SYS_openat, AT_FDCWD, path, flags, mode));
}

#endif
