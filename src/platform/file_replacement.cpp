#include "platform/file_replacement.h"

#include "platform/file_access.h"
#include "platform/file_system.h"
#include "platform/nameless_file.h"

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <sys/mman.h>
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

/// Where a link leads to, its target needn't exist. Nothing when links go round in circles.
std::filesystem::path FollowLinks(std::filesystem::path path) {
    constexpr int kMostLinks = 40; // as many as the system follows
    std::error_code error;
    for (int i = 0; i < kMostLinks; ++i) {
        const std::filesystem::path next = std::filesystem::read_symlink(path, error);
        if (error)
            return path;
        path = path.parent_path() / next;
    }
    return {};
}

/// Makes an existing file the same as another one. There is room for it before the first byte changes.
bool CopyOver(VoSystemFile& source, VoSystemFile& target) {
    const std::int64_t oldSize = target.GetSize(), size = source.GetSize();
    if (size > oldSize)
        if (const int error = ::posix_fallocate(target.GetDescriptor(), oldSize, size - oldSize)) {
            target.SetSize(oldSize);
            errno = error;
            return false;
        }
    source.Seek(0, SEEK_SET);
    std::byte buffer[1 << 16];
    for (std::size_t count = 1; count > 0;)
        if (!source.Read(buffer, count) || !target.Write(std::span(buffer).first(count)))
            return false;
    return target.SetSize(size) && ::fsync(target.GetDescriptor()) == 0;
}

} // namespace

VoSystemFile VoFileReplacement::Begin(const std::string& path) {
    Discard();
    std::filesystem::path target = path;
    std::error_code error;
    struct stat old {};
    const bool replaces = ::stat(path.c_str(), &old) == 0;
    if (replaces) {
        if (::faccessat(AT_FDCWD, path.c_str(), W_OK, AT_EACCESS) != 0)
            return errno == ENOENT ? Begin(path) : VoSystemFile(); // it has just gone
        if (!S_ISREG(old.st_mode)) // a pipe that is opened for reading, too, wouldn't wait for its reader
            return VoSystemFile(::open(path.c_str(), O_WRONLY | O_CLOEXEC));
        if (std::filesystem::is_symlink(path, error))
            target = std::filesystem::canonical(path, error);
        if (error)
            return {};
    } else {
        target = FollowLinks(path);
    }
    const std::string name = target.filename(), parent = target.parent_path();
    VoSystemFile folder(::open(parent.empty() ? "." : parent.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
    if (name.empty() || !folder.IsOpen())
        return {};

    std::string temporary;
    bool isAside = true;
    const mode_t mode = replaces ? 0600 : 0666; // less the user's mask
    VoSystemFile file = VoMakeNamelessFile(folder, mode);
    if (!file.IsOpen()) {
        temporary = MakeUnusedName([&](const char* unused) {
            file = VoSystemFile(
                ::openat(folder.GetDescriptor(), unused, O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, mode));
            return file.IsOpen();
        });
        isAside = !temporary.empty();
        if (!isAside && replaces)
            file = VoSystemFile(::memfd_create("vo", MFD_CLOEXEC));
        if (!file.IsOpen())
            return {};
    }
    if (replaces && isAside)
        VoKeepAccess(path, old, file);
    folder_ = std::move(folder);
    path_ = parent;
    name_ = name;
    temporary_ = temporary;
    isAside_ = isAside;
    return file;
}

bool VoFileReplacement::Commit(VoSystemFile& file, bool waitsForDisk) {
    if (name_.empty())
        return file.Close();
    // Without this a power failure could leave the new name with none of the new bytes.
    // Network drives tell when they close a file whether it has arrived.
    const bool arrived = waitsForDisk                      ? ::fsync(file.GetDescriptor()) == 0
                         : isAside_ && !temporary_.empty() ? file.Close()
                                                           : true;
    if (!arrived || !((isAside_ && Exchange(file)) || WriteOver(file)))
        return false;
    file.Close();
    Discard();
    return true;
}

std::string VoFileReplacement::CommitBeside(VoSystemFile& file, const std::string& otherFolder,
                                            bool isLastTry) {
    const auto takeName = [&] {
        return VoTakeFreeName(name_, [&](const std::string& free) {
            if (temporary_.empty())
                return VoNameFile(file, folder_, free);
            const std::error_code error = VoMoveFile(GetTemporaryPath(), path_ / free);
            errno = error.value();
            return !error;
        });
    };
    std::string name = isAside_ ? takeName() : std::string();
    if (name.empty() && (isLastTry || !isAside_ || errno != ENOSPC)) {
        VoSystemFile folder(::open(otherFolder.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC)),
            copy = VoMakeNamelessFile(folder, 0600);
        if (!copy.IsOpen() || !CopyOver(file, copy))
            return {};
        const std::string wanted = name_;
        Discard();
        name_ = wanted;
        file = std::move(copy);
        folder_ = std::move(folder);
        path_ = otherFolder;
        isAside_ = true;
        name = takeName();
    }
    if (name.empty())
        return {};
    temporary_.clear();
    file.Close();
    Discard();
    return path_ / name;
}

bool VoFileReplacement::ReplacesSomething() const {
    struct stat old {};
    return !name_.empty() && ::fstatat(folder_.GetDescriptor(), name_.c_str(), &old, 0) == 0 &&
           old.st_size > 0;
}

bool VoFileReplacement::Exchange(const VoSystemFile& file) {
    const int folder = folder_.GetDescriptor();
    if (temporary_.empty())
        temporary_ = MakeUnusedName([&](const char* unused) { return VoNameFile(file, folder_, unused); });
    if (temporary_.empty() || ::renameat(folder, temporary_.c_str(), folder, name_.c_str()) != 0)
        return false;
    temporary_.clear();
    return true;
}

bool VoFileReplacement::WriteOver(VoSystemFile& file) {
    const int error = errno;
    if (!file.IsOpen())
        file = VoSystemFile(::openat(folder_.GetDescriptor(), temporary_.c_str(), O_RDONLY | O_CLOEXEC));
    VoSystemFile target(::openat(folder_.GetDescriptor(), name_.c_str(), O_WRONLY | O_CLOEXEC));
    if (file.IsOpen() && target.IsOpen())
        return CopyOver(file, target) && target.Close();
    if (isAside_) // else it failed only now
        errno = error;
    return false;
}

std::string VoFileReplacement::GetTemporaryPath() const {
    return temporary_.empty() ? std::filesystem::path() : path_ / temporary_;
}

void VoFileReplacement::Discard() {
    if (!temporary_.empty())
        ::unlinkat(folder_.GetDescriptor(), temporary_.c_str(), 0);
    temporary_.clear();
    name_.clear();
    folder_.Close();
}
