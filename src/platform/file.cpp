/*
 * Wraps POSIX descriptors for files and for a folder that serves as a lock. Failures are reported
 * through return values, and the reading and writing loops hide partial transfers and interrupted
 * calls from the caller.
 */
#include "platform/file.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

bool VoSystemFile::Open(const std::string& path, bool writable) {
    VoSystemFile file(::open(path.c_str(), (writable ? O_RDWR : O_RDONLY) | O_CLOEXEC));
    struct stat status {};
    // A folder can be opened for reading, so it has to be rejected explicitly. Until all checks
    // pass, the descriptor belongs to the local object, and a failure leaves this object as it
    // was.
    if (!file.IsOpen() || ::fstat(file.descriptor_, &status) != 0 || S_ISDIR(status.st_mode))
        return false;
    *this = std::move(file);
    return true;
}

bool VoSystemFile::OpenRegularFile(const std::string& path) {
    // Without `O_NONBLOCK`, opening a pipe that has no writer would block before its type can be
    // checked.
    VoSystemFile file(::open(path.c_str(), O_RDONLY | O_NONBLOCK | O_NOCTTY | O_CLOEXEC));
    struct stat status {};
    if (!file.IsOpen() || ::fstat(file.descriptor_, &status) != 0 || !S_ISREG(status.st_mode))
        return false;
    *this = std::move(file);
    return true;
}

bool VoSystemFile::LockFolder(const std::string& path, std::chrono::milliseconds timeout) {
    constexpr std::chrono::milliseconds kRetryInterval(2);
    *this = VoSystemFile(::open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    const auto end = std::chrono::steady_clock::now() + timeout;
    // The lock is tried before the time is checked, so a timeout of 0 still makes one attempt.
    while (::flock(descriptor_, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
        if (std::chrono::steady_clock::now() >= end)
            return false;
        std::this_thread::sleep_for(kRetryInterval);
    }
    return true;
}

bool VoSystemFile::Close() {
    // The member is reset before the result is known, so a second call does nothing and returns
    // true.
    return !IsOpen() || ::close(std::exchange(descriptor_, -1)) == 0;
}

bool VoSystemFile::Write(std::span<const std::byte> bytes) {
    while (!bytes.empty()) {
        const ssize_t written = ::write(descriptor_, bytes.data(), bytes.size());
        if (written > 0)
            bytes = bytes.subspan(static_cast<std::size_t>(written));
        else if (written == 0 || errno != EINTR)
            return false;
    }
    return true;
}

// The end of the file isn't an error: with 30 bytes left and a buffer of 100, the result is true
// and `count` is 30. After an error, `count` still tells how many bytes arrived.
bool VoSystemFile::Read(std::span<std::byte> buffer, std::size_t& count) {
    count = 0;
    while (count < buffer.size()) {
        const ssize_t received = ::read(descriptor_, buffer.data() + count, buffer.size() - count);
        if (received == 0)
            return true;
        if (received < 0 && errno == EINTR)
            continue;
        if (received < 0)
            return false;
        count += static_cast<std::size_t>(received);
    }
    return true;
}

std::int64_t VoSystemFile::Seek(std::int64_t offset, int whence) {
    return ::lseek(descriptor_, offset, whence);
}

// Returns 0 on failure too, so callers can't tell an error from an empty file.
std::int64_t VoSystemFile::GetSize() const {
    struct stat status {};
    return ::fstat(descriptor_, &status) == 0 ? status.st_size : 0;
}

bool VoSystemFile::SetSize(std::int64_t size) {
    return ::ftruncate(descriptor_, size) == 0;
}
