/*
 * Wraps POSIX calls and `std::filesystem` so that callers get failures as error codes, empty
 * values or false. Where a system call sets `errno`, `ToErrorCode` turns it into the result, so no
 * other call may come between the two. The device and inode from `stat` serve both as the
 * existence test and as the guard that keeps `VoRemoveTree` away from the root folder. Only
 * `VoFolderListing` keeps state between calls: `Open` sets its iterator, and each `Next` moves it
 * on.
 */
#include "platform/file_system.h"

#include "platform/file.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <pwd.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>
#include <vector>

namespace fs = std::filesystem;

namespace {

std::error_code ToErrorCode(int status) {
    return status == 0 ? std::error_code() : std::error_code(errno, std::generic_category());
}

} // namespace

std::string VoGetWorkingFolder() {
    std::error_code error;
    return fs::current_path(error).string();
}

std::string VoGetEnvironment(const char* name) {
    const char* const value = std::getenv(name);
    return value ? value : "";
}

std::string VoGetHomeFolder() {
    // A relative or empty `HOME` is ignored, and the user database decides.
    if (std::string home = VoGetEnvironment("HOME"); home.starts_with('/'))
        return home;
    std::vector<char> buffer(16384);
    passwd record{};
    passwd* found = nullptr;
    ::getpwuid_r(::getuid(), &record, buffer.data(), buffer.size(), &found);
    // `found` stays null if there is no entry or the lookup fails. `pw_dir` points into `buffer`,
    // so it must be copied into the result before the function ends.
    return found && found->pw_dir ? found->pw_dir : "";
}

std::error_code VoTestReadAccess(const std::string& path) {
    // Without `O_NONBLOCK`, opening a pipe would wait for a writer. `O_NOCTTY` keeps a terminal
    // from becoming the controlling one of this process.
    const VoSystemFile file(::open(path.c_str(), O_RDONLY | O_NONBLOCK | O_NOCTTY | O_CLOEXEC));
    // Reads a byte, because disks may report errors only then. Folders, pipes and devices can be opened, but
    // not read in this way.
    char byte;
    // An empty file gives 0 bytes, which counts as readable.
    const bool isReadable = file.IsOpen() && (::pread(file.GetDescriptor(), &byte, 1, 0) >= 0 ||
                                              errno == EISDIR || errno == ESPIPE);
    return ToErrorCode(isReadable ? 0 : -1);
}

bool VoIsMissing(const std::string& path) {
    struct stat status {};
    // `ENOTDIR` means that a parent in the path is a file, as in "take.wav/x", so nothing can
    // exist there. A link without a target counts as missing, too.
    return ::stat(path.c_str(), &status) != 0 && (errno == ENOENT || errno == ENOTDIR);
}

bool VoSystemPathExists(const std::string& path) {
    return VoGetFileIdentity(path).has_value();
}

bool VoIsFolder(const std::string& path) {
    std::error_code error;
    return fs::is_directory(path, error);
}

bool VoIsSymbolicLink(const std::string& path) {
    std::error_code error;
    return fs::is_symlink(path, error);
}

bool VoIsNetworkDisk(const std::string& path) {
    struct statx status {};
    // The mask 0 requests no fields, and `AT_STATX_DONT_SYNC` accepts cached data, so that no
    // server has to answer.
    return ::statx(AT_FDCWD, path.c_str(), AT_NO_AUTOMOUNT | AT_STATX_DONT_SYNC, 0, &status) == 0 &&
           (status.stx_attributes & STATX_ATTR_MOUNT_ROOT) != 0 &&
           status.stx_dev_major == 0; // there is no local device
}

std::optional<VoFileIdentity> VoGetFileIdentity(const std::string& path) {
    struct stat status {};
    if (::stat(path.c_str(), &status) != 0)
        return {};
    return VoFileIdentity{status.st_dev, status.st_ino};
}

VoFileVersion VoGetFileVersion(const std::string& path) {
    struct stat status {};
    if (::stat(path.c_str(), &status) != 0)
        return {};
    return {{status.st_dev, status.st_ino},
            status.st_size,
            status.st_ctim.tv_sec * 1'000'000'000 + status.st_ctim.tv_nsec};
}

std::uint64_t VoGetVolumeNumber(const std::string& path) {
    struct statvfs status {};
    return ::statvfs(path.c_str(), &status) == 0 ? status.f_fsid : 0;
}

std::error_code VoFolderListing::Open(const std::string& path) {
    std::error_code error;
    // On failure this becomes the end iterator, so `Next` returns false at once.
    next_ = fs::directory_iterator(path, error);
    return error;
}

bool VoFolderListing::Next(std::string& name, bool& isFolder) {
    std::error_code error;
    for (; next_ != fs::directory_iterator(); next_.increment(error)) {
        // Check this first, because the other functions would access the disk.
        const bool isNetworkDisk = next_->is_symlink(error) && VoIsNetworkDisk(next_->path());
        // The order matters: for a link to a network disk, `is_directory` would follow the link
        // and could block.
        isFolder = isNetworkDisk || next_->is_directory(error);
        if (!isFolder && next_->is_other(error))
            continue;
        name = next_->path().filename().string();
        // Advances only after the name is copied, because the entry belongs to the iterator. An
        // error here ends the listing.
        next_.increment(error);
        return true;
    }
    return false;
}

std::error_code VoMakeFolder(const std::string& path) {
    // The error is saved before `VoIsFolder` can change `errno`. If a file has this name, the
    // folder test fails and the saved `EEXIST` is returned.
    const std::error_code error = ToErrorCode(::mkdir(path.c_str(), 0777));
    return VoIsFolder(path) ? std::error_code() : error;
}

std::error_code VoMoveFile(const std::string& from, const std::string& to) {
    // With equal paths, `RENAME_NOREPLACE` would report that the target exists.
    if (from == to && VoSystemPathExists(from))
        return {};
    const std::error_code error =
        ToErrorCode(::renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE));
    // Success also returns here. Moving a folder into itself gives the same error code, but then
    // `rename` below reports it again.
    if (error != std::errc::invalid_argument)
        return error;
    // The file system doesn't support `RENAME_NOREPLACE`. So check first whether a file exists, although
    // another program could still create one between the check and `rename`.
    struct stat status {};
    // `lstat` also finds a link whose target is missing, which `rename` would replace.
    if (::lstat(to.c_str(), &status) == 0)
        return std::make_error_code(std::errc::file_exists);
    return ToErrorCode(::rename(from.c_str(), to.c_str()));
}

std::error_code VoRemoveFile(const std::string& path) {
    return ToErrorCode(::unlink(path.c_str()));
}

std::error_code VoRemoveEmptyFolder(const std::string& path) {
    return ToErrorCode(::rmdir(path.c_str()));
}

std::error_code VoRemoveTree(std::string& path) {
    // Remove the slashes at the end, otherwise the system would follow a link and delete its target.
    const fs::path tree = path.substr(0, path.find_last_not_of('/') + 1);
    std::error_code error;
    // A link to the root folder may be deleted, because only the link goes. For "/" itself, the
    // trimmed path is empty and is refused below.
    const bool isRoot = !fs::is_symlink(tree, error) && VoGetFileIdentity(tree) == VoGetFileIdentity("/");
    if (tree.empty() || isRoot || tree.filename() == "." || tree.filename() == "..")
        return std::make_error_code(std::errc::operation_not_permitted);
    // Uses the throwing overload, because the exception can name the entry that failed, while an
    // error code can't.
    try {
        return fs::remove_all(tree) > 0 ? std::error_code()
                                        : std::make_error_code(std::errc::no_such_file_or_directory);
    } catch (const fs::filesystem_error& failure) {
        path = failure.path2().empty() ? tree : failure.path2();
        return failure.code();
    }
}
