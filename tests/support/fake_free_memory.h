#pragma once

#include "support/temporary_folder.h"

#include <sched.h>
#include <sys/mount.h>

/// Replaces the system's information about free memory for the thread that creates this object.
class FakeFreeMemory {
public:
    /// The arguments replace the content of /proc/meminfo and /proc/swaps. Only the root user can do this.
    FakeFreeMemory(const std::string& memory, const std::string& swaps) {
        isMounted_ = ::unshare(CLONE_NEWNS) == 0 &&
                     ::mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
                     Replace("swaps", swaps) && Replace("meminfo", memory);
    }
    FakeFreeMemory(const FakeFreeMemory&) = delete;
    FakeFreeMemory& operator=(const FakeFreeMemory&) = delete;
    ~FakeFreeMemory() {
        if (isMounted_)
            for (const char* const path : {"/proc/meminfo", "/proc/swaps"})
                ::umount(path);
    }
    bool IsMounted() const { return isMounted_; }

private:
    bool Replace(const std::string& name, const std::string& content) {
        WriteWholeFile(folder_ / name, content);
        return ::mount((folder_ / name).c_str(), ("/proc/" + name).c_str(), nullptr, MS_BIND, nullptr) == 0;
    }

    const VoTemporaryFolder folder_;
    bool isMounted_;
};
