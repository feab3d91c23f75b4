#pragma once

#include <functional>

/// Counts what the calling thread asks of the heap and of the file system while it lives, wherever the
/// request comes from. Sanitizers have a heap of their own: there it counts nothing.
class VoAllocationCounter {
public:
    VoAllocationCounter();
    ~VoAllocationCounter();
    VoAllocationCounter(const VoAllocationCounter&) = delete;
    VoAllocationCounter& operator=(const VoAllocationCounter&) = delete;

    long GetAllocations() const;
    long GetOpenedFiles() const;
};

/// Does something while the calling thread opens a file, as long as it lives. With sanitizers it does nothing.
class VoOpeningFile {
public:
    explicit VoOpeningFile(std::function<void()> action);
    ~VoOpeningFile();
    VoOpeningFile(const VoOpeningFile&) = delete;
    VoOpeningFile& operator=(const VoOpeningFile&) = delete;

private:
    const std::function<void()> action_;
};

/// Gives the calling thread only so many more blocks while it lives, wherever the request comes from; any
/// number when it is negative. With sanitizers there is no limit.
class VoAllocationLimit {
public:
    /// `isPassing`: only one request fails, and memory is there again for the next.
    explicit VoAllocationLimit(long blocks, bool isPassing = false);
    ~VoAllocationLimit();
    VoAllocationLimit(const VoAllocationLimit&) = delete;
    VoAllocationLimit& operator=(const VoAllocationLimit&) = delete;
};

/// How many bytes of the heap all threads hold. With sanitizers it is always 0.
long VoGetUsedMemory();
