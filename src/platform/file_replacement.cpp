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

/// Returns a path that leads to an open file, even if the file has no name yet.
std::string GetDescriptorPath(const VoSystemFile& file) {
    return "/proc/self/fd/" + std::to_string(file.GetDescriptor());
}

/// Calls `tryCreate` with different short names until it creates a file. Returns the name of the file.
/// Returns an empty string if `tryCreate` fails although the name is free.
template <class TryCreate>
std::string CreateWithUnusedName(TryCreate&& tryCreate) {
    static std::atomic<unsigned> counter;
    for (;;) {
        std::string name = ".vo" + std::to_string(::getpid()) + "-" + std::to_string(counter++);
        if (tryCreate(name.c_str()))
            return name;
        if (errno != EEXIST)
            return {};
    }
}

/// Returns the target of a link, even if the target doesn't exist. Returns other paths unchanged. Returns an
/// empty path if the links form a loop.
std::filesystem::path FollowLinks(std::filesystem::path path) {
    constexpr int kMaxLinks = 40; // exclusive; Linux itself refuses more than 40 links
    std::error_code error;
    for (int i = 0; i < kMaxLinks; ++i) {
        const std::filesystem::path next = std::filesystem::read_symlink(path, error);
        if (error)
            return path;
        path = path.parent_path() / next;
    }
    return {};
}

/// Returns true if another program has called `KeepUnfinishedFile` for this file and is still writing it.
bool IsBeingWritten(const VoSystemFile& folder, const std::string& name) {
    const VoSystemFile file(
        ::openat(folder.GetDescriptor(), name.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    return file.IsOpen() && ::lockf(file.GetDescriptor(), F_TEST, 0) != 0 && errno == EACCES;
}

/// Returns the time of the last write to the file `name` in `folder`, in nanoseconds, or 0 if the file
/// doesn't exist. If `name` is empty, returns the time of `folder` itself, which may then be any open file.
std::int64_t GetWriteTime(const VoSystemFile& folder, const std::string& name) {
    struct stat status {};
    ::fstatat(folder.GetDescriptor(), name.c_str(), &status, AT_EMPTY_PATH);
    return status.st_mtim.tv_sec * 1'000'000'000 + status.st_mtim.tv_nsec;
}

/// Makes a file larger, so that later writes can't fail because the disk is full. Returns false if there
/// isn't enough space.
bool ReserveSpace(VoSystemFile& file, std::int64_t size) {
    const std::int64_t oldSize = file.GetSize();
    const int error = size > oldSize ? ::posix_fallocate(file.GetDescriptor(), oldSize, size - oldSize) : 0;
    if (error != 0)
        file.SetSize(oldSize);
    errno = error;
    return error == 0;
}

/// Replaces the content of `target` by the content of `source`, and waits until it is on the disk.
bool CopyContent(VoSystemFile& source, VoSystemFile& target) {
    source.Seek(0, SEEK_SET);
    std::byte buffer[1 << 16];
    for (std::size_t count = 1; count > 0;)
        if (!source.Read(buffer, count) || !target.Write(std::span(buffer).first(count)))
            return false;
    return target.SetSize(source.GetSize()) && ::fsync(target.GetDescriptor()) == 0;
}

/// Copies the owner, the group and the permissions of the old file to the new version. Returns false on
/// failure, for example because only the root user can change the owner. Then some users of the old file
/// might not have access to the new version.
bool CopyAccessRights(const std::string& path, const struct stat& oldStatus, const VoSystemFile& newVersion) {
    constexpr char kAccessListAttribute[] = "system.posix_acl_access"; // rights of single users and groups
    const int descriptor = newVersion.GetDescriptor();
    std::array<std::byte, 1 << 16> accessList; // the maximum size of an attribute
    const ssize_t size = ::getxattr(path.c_str(), kAccessListAttribute, accessList.data(), accessList.size());
    ::fremovexattr(descriptor, kAccessListAttribute); // new files may inherit an access list from the folder
    return ::fchown(descriptor, oldStatus.st_uid, oldStatus.st_gid) == 0 &&
           ::fchmod(descriptor, oldStatus.st_mode & 0777) == 0 &&
           (size <= 0 || ::fsetxattr(descriptor, kAccessListAttribute, accessList.data(),
                                     static_cast<std::size_t>(size), 0) == 0);
}

} // namespace

VoSystemFile VoFileReplacement::Begin(const std::string& path) {
    Discard();
    std::filesystem::path target = path;
    std::error_code error;
    struct stat oldStatus {};
    const bool replaces = ::stat(path.c_str(), &oldStatus) == 0;
    if (replaces) {
        if (::faccessat(AT_FDCWD, path.c_str(), W_OK, AT_EACCESS) != 0)
            return {};
        // Open pipes and devices only for writing, so that the system waits until another program reads from
        // the pipe.
        if (!S_ISREG(oldStatus.st_mode))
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

    std::string temporaryName;
    // If there is an old file, only this user can access the new version until `CopyAccessRights` sets the
    // final permissions. Otherwise use the default permissions of new files, from which the system removes
    // the bits of the user's umask.
    const mode_t mode = replaces ? 0600 : 0666;
    VoSystemFile file(::openat(folder.GetDescriptor(), ".", O_TMPFILE | O_RDWR | O_CLOEXEC, mode));
    if (!file.IsOpen() || ::access(GetDescriptorPath(file).c_str(), F_OK) != 0)
        temporaryName = CreateWithUnusedName([&](const char* unused) {
            file = VoSystemFile(
                ::openat(folder.GetDescriptor(), unused, O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, mode));
            return file.IsOpen();
        });
    if (!file.IsOpen())
        return {};
    hasSameAccess_ = !replaces || CopyAccessRights(path, oldStatus, file);
    folder_ = std::move(folder);
    folderPath_ = parent;
    name_ = name;
    temporaryName_ = temporaryName;
    return file;
}

bool VoFileReplacement::Commit(VoSystemFile& file, bool waitsForDisk) {
    if (name_.empty())
        return file.Close();
    // Wait until all data is on the disk before the new version replaces the old one. Otherwise a power
    // failure could leave an empty file. If the caller doesn't want to wait, at least close the file, because
    // network drives report failed writes when a file is closed. But don't close a file that has no name yet,
    // because this would delete it.
    const bool isWritten =
        waitsForDisk ? ::fsync(file.GetDescriptor()) == 0 : temporaryName_.empty() || file.Close();
    if (!isWritten)
        return false;
    if (keepsUnfinishedFile_ && GetWriteTime(folder_, temporaryName_) != GetWriteTime(file, ""))
        temporaryName_.clear(); // another program has deleted, moved or replaced the new version
    if (HasOldFileChanged() || IsBeingWritten(folder_, name_)) {
        // If the new version was deleted, it would be lost when it is closed. So copy it to a new file.
        if (keepsUnfinishedFile_ && temporaryName_.empty()) {
            name_ = temporaryName_ = FindUnusedName();
            keepsUnfinishedFile_ = OverwriteOldFile(file);
        }
        errno = EBUSY;
        return false;
    }
    if (!(hasSameAccess_ && RenameNewVersion(file, name_)) && !OverwriteOldFile(file))
        return false;
    if (temporaryName_ == name_) // the new version has its final name, so `Discard` must not delete it
        temporaryName_.clear();
    // Wait until the new name is on the disk, too. Otherwise the new version could be missing after a power
    // failure, or on a USB stick that the user removes at once. Most file systems write the name together
    // with the file, but FAT also needs `fsync` for the folder. Ignore errors of the folder, because some
    // folders can't be opened for reading, and some file systems don't support `fsync` for folders.
    if (waitsForDisk)
        ::fsync(VoSystemFile(::openat(folder_.GetDescriptor(), ".", O_RDONLY | O_CLOEXEC)).GetDescriptor());
    const bool isNameWritten = !waitsForDisk || ::fsync(file.GetDescriptor()) == 0;
    file.Close();
    keepsUnfinishedFile_ = false;
    Discard();
    return isNameWritten;
}

bool VoFileReplacement::HasOldFileChanged() const {
    if (!keepsUnfinishedFile_ || temporaryName_ == name_)
        return false;
    const std::int64_t writeTime = GetWriteTime(folder_, name_);
    return writeTime != 0 && writeTime != oldWriteTime_;
}

void VoFileReplacement::KeepUnfinishedFile(const VoSystemFile& file) {
    if (keepsUnfinishedFile_ || name_.empty())
        return;
    oldWriteTime_ = IsBeingWritten(folder_, name_) ? 0 : GetWriteTime(folder_, name_);
    ::lockf(file.GetDescriptor(), F_TLOCK, 0); // `IsBeingWritten` checks this lock in other programs
    keepsUnfinishedFile_ = RenameNewVersion(file, FindUnusedName());
}

std::string VoFileReplacement::FindUnusedName() const {
    const std::filesystem::path wantedName = name_;
    std::string name = name_;
    const auto isTaken = [&] {
        struct stat other {};
        return ::fstatat(folder_.GetDescriptor(), name.c_str(), &other, 0) == 0 &&
               (other.st_size > 0 || !hasSameAccess_);
    };
    for (int number = 2; isTaken(); ++number)
        name = wantedName.stem().string() + " " + std::to_string(number) + wantedName.extension().string();
    return name;
}

bool VoFileReplacement::RenameNewVersion(const VoSystemFile& file, const std::string& name) {
    const int folder = folder_.GetDescriptor();
    if (temporaryName_.empty() && !keepsUnfinishedFile_)
        temporaryName_ = CreateWithUnusedName([&](const char* unused) {
            return ::linkat(AT_FDCWD, GetDescriptorPath(file).c_str(), folder, unused, AT_SYMLINK_FOLLOW) ==
                   0;
        });
    if (temporaryName_.empty() || ::renameat(folder, temporaryName_.c_str(), folder, name.c_str()) != 0)
        return false; // for example because the new version was deleted
    temporaryName_ = name;
    return true;
}

bool VoFileReplacement::OverwriteOldFile(VoSystemFile& file) {
    if (!file.IsOpen())
        file = VoSystemFile(::openat(folder_.GetDescriptor(), temporaryName_.c_str(), O_RDONLY | O_CLOEXEC));
    VoSystemFile target(::openat(folder_.GetDescriptor(), name_.c_str(), O_WRONLY | O_CLOEXEC));
    // Use `O_CREAT` only if the file doesn't exist, because in folders like /tmp it fails for existing files
    // of other users.
    if (!target.IsOpen())
        target = VoSystemFile(
            ::openat(folder_.GetDescriptor(), name_.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0666));
    if (!file.IsOpen() || !target.IsOpen() || !ReserveSpace(target, file.GetSize()))
        return false;
    // Copying destroys the old version. So the new version must not be deleted if the copy fails.
    KeepUnfinishedFile(file);
    return CopyContent(file, target) && target.Close();
}

std::string VoFileReplacement::GetTemporaryPath() const {
    return temporaryName_.empty() ? std::filesystem::path() : folderPath_ / temporaryName_;
}

void VoFileReplacement::Discard() {
    if (!temporaryName_.empty() && !keepsUnfinishedFile_)
        ::unlinkat(folder_.GetDescriptor(), temporaryName_.c_str(), 0);
    keepsUnfinishedFile_ = false;
    temporaryName_.clear();
    name_.clear();
    folder_.Close();
}
