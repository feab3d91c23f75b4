#pragma once

#include <compare>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <system_error>

/// What the operating system knows of files by their paths, in UTF-8. Links count as what they point to,
/// except where something is deleted or renamed.

std::string VoGetWorkingFolder();
/// The value of an environment variable, empty without one.
std::string VoGetEnvironment(const char* name);
/// The user's own folder, empty when nobody knows it.
std::string VoGetHomeFolder();

/// Why a file or folder can't be read; nothing where it can.
std::error_code VoTestReading(const std::string& path);
bool VoSystemPathExists(const std::string& path);
bool VoIsSystemFolder(const std::string& path);
bool VoIsSystemLink(const std::string& path);

/// Two paths with equal identities lead to the same file or folder.
struct VoFileIdentity {
    std::uint64_t device;
    std::uint64_t number;

    friend auto operator<=>(const VoFileIdentity&, const VoFileIdentity&) = default;
};
/// A missing file has none.
std::optional<VoFileIdentity> VoIdentifyFile(const std::string& path);
/// What a file was at some moment. Whoever writes to it or puts another in its place gives it a new version. Only the
/// second of two changes in a row, within one tick of the disk's clock, goes unseen if the size stays.
struct VoFileVersion {
    VoFileIdentity identity;
    std::int64_t size;
    std::int64_t changed; ///< when, in nanoseconds; unlike the time of writing, nobody sets it back

    friend auto operator<=>(const VoFileVersion&, const VoFileVersion&) = default;
};
/// All zeros for a missing file.
VoFileVersion VoGetFileVersion(const std::string& path);
/// The number of the volume that a path lies on, the same after a restart; 0 when it has none.
std::uint64_t VoGetVolumeNumber(const std::string& path);

/// The files and folders in a folder, in the system's order. Pipes, sockets and devices are none: whoever opens one
/// may wait for ever.
class VoFolderListing {
public:
    std::error_code Open(const std::string& path);
    /// Answers false after the last.
    bool Next(std::string& name, bool& isFolder);

private:
    std::filesystem::directory_iterator next_;
};

/// Succeeds also when the folder exists.
std::error_code VoMakeFolder(const std::string& path);
/// Never replaces what `to` names.
std::error_code VoMoveFile(const std::string& from, const std::string& to);
std::error_code VoUnlinkFile(const std::string& path);
std::error_code VoUnlinkFolder(const std::string& path);

/// Deletes a folder with everything in it, or a single file. Links go themselves; what they point to stays.
/// The root of the file system is refused. After a failure `path` names what couldn't go.
std::error_code VoUnlinkTree(std::string& path);
