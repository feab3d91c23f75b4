#include "platform/file_replacement.h"

#include <array>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

namespace {

/// Only /proc leads to a file without a name.
std::string PathOf(const VoSystemFile& file) {
    return "/proc/self/fd/" + std::to_string(file.GetDescriptor());
}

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

/// Whether another program is still writing the file that it keeps there.
bool IsGrowing(const VoSystemFile& folder, const std::string& name) {
    const VoSystemFile file(
        ::openat(folder.GetDescriptor(), name.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    return file.IsOpen() && ::lockf(file.GetDescriptor(), F_TEST, 0) != 0 && errno == EACCES;
}

/// When a file was written last, which tells it from all others; 0 where there is none. An open file answers to "".
std::int64_t TimeOf(const VoSystemFile& folder, const std::string& name) {
    struct stat file {};
    ::fstatat(folder.GetDescriptor(), name.c_str(), &file, AT_EMPTY_PATH);
    return file.st_mtim.tv_sec * 1'000'000'000 + file.st_mtim.tv_nsec;
}

/// Lets a file grow, if there is room for it.
bool MakeRoom(VoSystemFile& file, std::int64_t size) {
    const std::int64_t oldSize = file.GetSize();
    const int error = size > oldSize ? ::posix_fallocate(file.GetDescriptor(), oldSize, size - oldSize) : 0;
    if (error != 0)
        file.SetSize(oldSize);
    errno = error;
    return error == 0;
}

/// Makes an existing file the same as another one.
bool CopyOver(VoSystemFile& source, VoSystemFile& target) {
    source.Seek(0, SEEK_SET);
    std::byte buffer[1 << 16];
    for (std::size_t count = 1; count > 0;)
        if (!source.Read(buffer, count) || !target.Write(std::span(buffer).first(count)))
            return false;
    return target.SetSize(source.GetSize()) && ::fsync(target.GetDescriptor()) == 0;
}

/// Gives the new version of a file the same owner, group and permissions. False where others would lose a right by it: only
/// the root user gives files away.
bool KeepAccess(const std::string& path, const struct stat& old, const VoSystemFile& newVersion) {
    constexpr char kAccessList[] = "system.posix_acl_access"; // names further people
    const int file = newVersion.GetDescriptor();
    std::array<std::byte, 1 << 16> list; // as long as it may be
    const ssize_t size = ::getxattr(path.c_str(), kAccessList, list.data(), list.size());
    ::fremovexattr(file, kAccessList); // which some folders give to all new files
    return ::fchown(file, old.st_uid, old.st_gid) == 0 && ::fchmod(file, old.st_mode & 0777) == 0 &&
           (size <= 0 || ::fsetxattr(file, kAccessList, list.data(), static_cast<std::size_t>(size), 0) == 0);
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
            return {};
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
    const mode_t mode = replaces ? 0600 : 0666; // less the user's mask
    VoSystemFile file(::openat(folder.GetDescriptor(), ".", O_TMPFILE | O_RDWR | O_CLOEXEC, mode));
    if (!file.IsOpen() || ::access(PathOf(file).c_str(), F_OK) != 0)
        temporary = MakeUnusedName([&](const char* unused) {
            file = VoSystemFile(
                ::openat(folder.GetDescriptor(), unused, O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, mode));
            return file.IsOpen();
        });
    if (!file.IsOpen())
        return {};
    keepsAccess_ = !replaces || KeepAccess(path, old, file);
    folder_ = std::move(folder);
    path_ = parent;
    name_ = name;
    temporary_ = temporary;
    return file;
}

bool VoFileReplacement::Commit(VoSystemFile& file, bool waitsForDisk) {
    if (name_.empty())
        return file.Close();
    // Without this a power failure could leave the new name with none of the new bytes.
    // Network drives tell when they close a file whether it has arrived.
    const bool arrived =
        waitsForDisk ? ::fsync(file.GetDescriptor()) == 0 : temporary_.empty() || file.Close();
    if (!arrived)
        return false;
    if (isKept_ && TimeOf(folder_, temporary_) != TimeOf(file, ""))
        temporary_.clear(); // somebody has deleted it, or has moved another file there
    const std::int64_t there = TimeOf(folder_, name_);
    const bool isAnother = isKept_ && temporary_ != name_ && there != 0 && there != old_;
    if (isAnother || IsGrowing(folder_, name_)) {
        if (isKept_ && temporary_.empty()) { // it would be lost with its last name
            name_ = temporary_ = FindFreeName();
            isKept_ = WriteOver(file);
        }
        errno = EBUSY;
        return false;
    }
    if (!(keepsAccess_ && Rename(file, name_)) && !WriteOver(file))
        return false;
    if (temporary_ == name_) // which is no longer one
        temporary_.clear();
    file.Close();
    isKept_ = false;
    Discard();
    return true;
}

void VoFileReplacement::Keep(const VoSystemFile& file) {
    if (isKept_ || name_.empty())
        return;
    old_ = IsGrowing(folder_, name_) ? 0 : TimeOf(folder_, name_);
    ::lockf(file.GetDescriptor(), F_TLOCK, 0); // for `IsGrowing`
    isKept_ = Rename(file, FindFreeName());
}

std::string VoFileReplacement::FindFreeName() const {
    const std::filesystem::path wanted = name_;
    std::string name = name_;
    const auto isTaken = [&] {
        struct stat other {};
        return ::fstatat(folder_.GetDescriptor(), name.c_str(), &other, 0) == 0 &&
               (other.st_size > 0 || !keepsAccess_);
    };
    for (int number = 2; isTaken(); ++number)
        name = wanted.stem().string() + " " + std::to_string(number) + wanted.extension().string();
    return name;
}

bool VoFileReplacement::Rename(const VoSystemFile& file, const std::string& name) {
    const int folder = folder_.GetDescriptor();
    if (temporary_.empty() && !isKept_)
        temporary_ = MakeUnusedName([&](const char* unused) {
            return ::linkat(AT_FDCWD, PathOf(file).c_str(), folder, unused, AT_SYMLINK_FOLLOW) == 0;
        });
    if (temporary_.empty() || ::renameat(folder, temporary_.c_str(), folder, name.c_str()) != 0)
        return false; // also when somebody has deleted it
    temporary_ = name;
    return true;
}

bool VoFileReplacement::WriteOver(VoSystemFile& file) {
    if (!file.IsOpen())
        file = VoSystemFile(::openat(folder_.GetDescriptor(), temporary_.c_str(), O_RDONLY | O_CLOEXEC));
    VoSystemFile target(::openat(folder_.GetDescriptor(), name_.c_str(), O_WRONLY | O_CLOEXEC));
    if (!target.IsOpen()) // folders like /tmp refuse to "create" what another person has there
        target = VoSystemFile(
            ::openat(folder_.GetDescriptor(), name_.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0666));
    if (!file.IsOpen() || !target.IsOpen() || !MakeRoom(target, file.GetSize()))
        return false;
    Keep(file); // from now on the old one is lost, whatever comes
    return CopyOver(file, target) && target.Close();
}

std::string VoFileReplacement::GetTemporaryPath() const {
    return temporary_.empty() ? std::filesystem::path() : path_ / temporary_;
}

void VoFileReplacement::Discard() {
    if (!temporary_.empty() && !isKept_)
        ::unlinkat(folder_.GetDescriptor(), temporary_.c_str(), 0);
    isKept_ = false;
    temporary_.clear();
    name_.clear();
    folder_.Close();
}
