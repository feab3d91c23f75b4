#pragma once

#include <compare>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <system_error>

/// Functions of the operating system for files and folders. Paths are UTF-8. If a path is a link, the
/// functions use its target, except when they delete or rename a file.

std::string VoGetWorkingFolder();
/// Returns the value of an environment variable, or an empty string if it isn't set.
std::string VoGetEnvironment(const char* name);
/// Returns the user's home folder, or an empty string if it is unknown.
std::string VoGetHomeFolder();

/// Returns the reason why a file or folder can't be read, or no error if it can.
std::error_code VoTestReadAccess(const std::string& path);
/// Returns true if a file or folder certainly doesn't exist. Returns false if the disk reports an error. So
/// use this function, not `VoSystemPathExists`, before you replace a missing file by a new one.
bool VoIsMissing(const std::string& path);
bool VoSystemPathExists(const std::string& path);
bool VoIsFolder(const std::string& path);
bool VoIsSymbolicLink(const std::string& path);
/// Returns whether a network disk is mounted at `path`. Doesn't access the disk, because a program that
/// accesses a disk that doesn't respond can wait forever. Also returns true for local file systems without a
/// device of their own, such as Btrfs and tmpfs.
bool VoIsNetworkDisk(const std::string& path);

/// Identifies a file or folder. Different paths to the same file have the same identity.
struct VoFileIdentity {
    std::uint64_t device;
    std::uint64_t inode;

    friend auto operator<=>(const VoFileIdentity&, const VoFileIdentity&) = default;
};
std::optional<VoFileIdentity> VoGetFileIdentity(const std::string& path);
/// Identifies a version of a file. Each write to the file and each replacement of the file creates a new
/// version. Two versions look the same only if they have the same size and were created within one tick of
/// the file system's clock.
struct VoFileVersion {
    VoFileIdentity identity;
    std::int64_t size;
    std::int64_t changeTime; ///< in nanoseconds; programs can't set it, unlike the time of the last write

    friend auto operator<=>(const VoFileVersion&, const VoFileVersion&) = default;
};
/// Returns a version whose members are 0 if the file doesn't exist.
VoFileVersion VoGetFileVersion(const std::string& path);
/// Returns a number that identifies the disk volume of a path, also after a restart of the computer. Returns
/// 0 if the volume has no number.
std::uint64_t VoGetVolumeNumber(const std::string& path);

/// Lists the files and folders in a folder, in the order of the file system. Skips pipes, sockets and
/// devices, because a program that opens them could wait forever.
///
/// A link to the root folder of a network disk counts as a folder, so the disk isn't accessed. Other links
/// must be followed, because they may lead to files. So a link to a subfolder of a network disk that doesn't
/// respond still blocks the program.
class VoFolderListing {
public:
    std::error_code Open(const std::string& path);
    /// Reads the next name. Returns false if there are no more names.
    bool Next(std::string& name, bool& isFolder);

private:
    std::filesystem::directory_iterator next_;
};

/// Creates a folder. Succeeds if it already exists.
std::error_code VoMakeFolder(const std::string& path);
/// Moves or renames a file or folder. Fails if `to` already exists, unless both paths are equal.
std::error_code VoMoveFile(const std::string& from, const std::string& to);
std::error_code VoRemoveFile(const std::string& path);
std::error_code VoRemoveEmptyFolder(const std::string& path);

/// Deletes a file, or a folder with its content. Deletes links, but not their targets. Refuses to delete the
/// root folder. After a failure, `path` is the path of the file or folder that couldn't be deleted.
std::error_code VoRemoveTree(std::string& path);
