#include "platform/file_replacement.h"

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace {

/// Calls `make` with one short name after the other until one is free; answers it, or nothing when the system
/// refuses.
template <class Make>
std::string MakeUnusedName(Make&& make) {
    static std::atomic<unsigned> counter;
    for (;;) {
        std::string name = ".vo" + std::to_string(::getpid()) + "-" + std::to_string(counter++);
        if (make(name.c_str()))
            return name;
        if (errno != EEXIST)
            return {};
    }
}

/// A file without a name vanishes by itself, even when the process is killed. It needs /proc to get its name
/// in the end.
std::string PathOfDescriptor(const VoSystemFile& file) {
    return "/proc/self/fd/" + std::to_string(file.GetDescriptor());
}

void CopyPermissions(const struct stat& from, const VoSystemFile& to) {
    [[maybe_unused]] const int owner = ::fchown(to.GetDescriptor(), from.st_uid, from.st_gid);
    [[maybe_unused]] const int mode = ::fchmod(to.GetDescriptor(), from.st_mode & 07777);
}

} // namespace

VoSystemFile VoFileReplacement::Begin(const std::string& path) {
    Discard();
    std::filesystem::path target = path;
    struct stat old {};
    const bool replaces = ::stat(path.c_str(), &old) == 0;
    if (replaces) {
        if (::faccessat(AT_FDCWD, path.c_str(), W_OK, AT_EACCESS) != 0)
            return {};
        if (!S_ISREG(old.st_mode)) {
            VoSystemFile device;
            device.Open(path, true);
            return device;
        }
        std::error_code error;
        target = std::filesystem::canonical(path, error);
        if (error)
            return {};
    }
    const std::string name = target.filename();
    const std::string parent = target.has_parent_path() ? target.parent_path().string() : ".";
    VoSystemFile folder(::open(parent.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
    if (name.empty() || !folder.IsOpen())
        return {};

    std::string temporary;
    constexpr mode_t kMode = 0666; // less the user's mask
    VoSystemFile file(::openat(folder.GetDescriptor(), ".", O_TMPFILE | O_RDWR | O_CLOEXEC, kMode));
    if (!file.IsOpen() || ::access(PathOfDescriptor(file).c_str(), F_OK) != 0) {
        temporary = MakeUnusedName([&](const char* unused) {
            file = VoSystemFile(
                ::openat(folder.GetDescriptor(), unused, O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, kMode));
            return file.IsOpen();
        });
        if (temporary.empty())
            return {};
    }
    if (replaces)
        CopyPermissions(old, file);
    folder_ = std::move(folder);
    name_ = name;
    temporary_ = temporary;
    return file;
}

bool VoFileReplacement::Commit(VoSystemFile& file) {
    if (name_.empty())
        return file.Close();
    const int folder = folder_.GetDescriptor();
    // Without this a power failure could leave the new name with none of the new bytes.
    bool complete = ::fsync(file.GetDescriptor()) == 0;
    if (complete && temporary_.empty()) {
        temporary_ = MakeUnusedName([&](const char* unused) {
            return ::linkat(AT_FDCWD, PathOfDescriptor(file).c_str(), folder, unused, AT_SYMLINK_FOLLOW) == 0;
        });
        complete = !temporary_.empty();
    }
    complete = file.Close() && complete && ::renameat(folder, temporary_.c_str(), folder, name_.c_str()) == 0;
    if (complete)
        temporary_.clear();
    Discard();
    return complete;
}

void VoFileReplacement::Discard() {
    if (!temporary_.empty())
        ::unlinkat(folder_.GetDescriptor(), temporary_.c_str(), 0);
    temporary_.clear();
    name_.clear();
    folder_.Close();
}
