#pragma once

#include <functional>

/// Counts how often the calling thread allocates or frees memory and opens files, until the object is
/// destroyed. Counts nothing in builds with sanitizers, because they have their own heap.
class VoAllocationCounter {
public:
    VoAllocationCounter();
    ~VoAllocationCounter();
    VoAllocationCounter(const VoAllocationCounter&) = delete;
    VoAllocationCounter& operator=(const VoAllocationCounter&) = delete;

    long GetAllocations() const;
    long GetOpenedFiles() const;
};

/// Calls a function each time the calling thread opens a file, until the object is destroyed. Does nothing in
/// builds with sanitizers.
class VoFileOpenHook {
public:
    explicit VoFileOpenHook(std::function<void()> action);
    ~VoFileOpenHook();
    VoFileOpenHook(const VoFileOpenHook&) = delete;
    VoFileOpenHook& operator=(const VoFileOpenHook&) = delete;

private:
    const std::function<void()> action_;
};

/// Makes allocations of the calling thread fail after the next `blocks` allocations, until the object is
/// destroyed. A negative number means no limit. Has no effect in builds with sanitizers.
class VoAllocationLimit {
public:
    /// If `isTemporary` is true, only one allocation fails, and later allocations succeed again.
    explicit VoAllocationLimit(long blocks, bool isTemporary = false);
    ~VoAllocationLimit();
    VoAllocationLimit(const VoAllocationLimit&) = delete;
    VoAllocationLimit& operator=(const VoAllocationLimit&) = delete;
};

/// Returns the number of allocated bytes of all threads. Returns 0 in builds with sanitizers.
long VoGetUsedMemory();
