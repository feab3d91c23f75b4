/*
 * Polls for an exclusive `flock` on the folder, and goes on without it when the patience runs out.
 */
#include "platform/folder_lock.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <thread>

VoFolderLock::VoFolderLock(const std::string& folder, std::chrono::milliseconds patience)
    : folder_(::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
    using namespace std::chrono_literals;
    constexpr auto kPause = 2ms;
    for (auto waited = 0ms; waited < patience; waited += kPause) {
        // Only EWOULDBLOCK, a lock held elsewhere, is worth another try.
        if (::flock(folder_.GetDescriptor(), LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK)
            return;
        std::this_thread::sleep_for(kPause);
    }
}
