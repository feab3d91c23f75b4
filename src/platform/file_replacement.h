#pragma once

#include "platform/file.h"

#include <filesystem>
#include <string>

/// Replaces a file safely. The new version is written to a temporary file, which replaces the old file when
/// it is complete. If anything fails before that, the old file stays unchanged and the temporary file is
/// deleted. The new version has the same owner and permissions as the old one.
///
/// If the path is a link, its target is replaced. Devices and pipes are written directly.
///
/// Sometimes the old file can't be replaced, because the folder doesn't allow it or because other users would
/// lose access to the file. Then the content of the temporary file is copied into the old file. The temporary
/// file stays on disk until the copy is complete, so that a crash can't destroy both versions.
class VoFileReplacement {
public:
    VoFileReplacement() = default;
    VoFileReplacement(const VoFileReplacement&) = delete;
    VoFileReplacement& operator=(const VoFileReplacement&) = delete;
    ~VoFileReplacement() { Discard(); }

    /// Creates the new version and returns it. If the returned file isn't open, it couldn't be created or the
    /// old file is write-protected. Then `errno` contains the reason.
    VoSystemFile Begin(const std::string& path);
    /// Closes the new version and replaces the old one by it. If `waitsForDisk` is false, this is faster, but
    /// a power failure in the next few seconds can destroy both versions. So use false only for files that
    /// can easily be created again.
    ///
    /// Returns false on failure. Then `errno` contains the reason, and the old file is usually unchanged. But
    /// if the disk fails at the very end, the new version may already have replaced the old one.
    bool Commit(VoSystemFile& file, bool waitsForDisk = true);
    /// Keeps the new version on disk even if it is never completed, for example because the program crashes.
    /// Used for recordings, which can't be repeated. Other programs that use this class can't replace the
    /// file until it is complete. If the new version can't be kept, `KeepsUnfinishedFile` returns false.
    ///
    /// The new version gets a visible name at once. If "take.wav" already exists and isn't empty, this name
    /// is "take 2.wav", and `Commit` changes it to "take.wav". If another program has created or replaced
    /// "take.wav" in the meantime, `Commit` fails and the new version keeps the name "take 2.wav".
    void KeepUnfinishedFile(const VoSystemFile& file);
    bool KeepsUnfinishedFile() const { return keepsUnfinishedFile_ && !temporaryName_.empty(); }
    void Discard();
    /// Returns the path of the temporary file, so that a signal handler can delete it. Returns an empty
    /// string if the file has no name yet, because the system deletes such a file itself.
    std::string GetTemporaryPath() const;

private:
    /// Returns whether another program has created or changed the old file since the call of
    /// `KeepUnfinishedFile`. Then `Commit` must not replace the old file.
    bool HasOldFileChanged() const;
    /// Returns the first of the names "take.wav", "take 2.wav", "take 3.wav" and so on that isn't in use. An
    /// empty file that can be replaced doesn't count, because it contains no data that could be lost.
    std::string FindUnusedName() const;
    /// Gives the new version a name. Replaces an existing file of this name.
    bool RenameNewVersion(const VoSystemFile& file, const std::string& name);
    /// Copies the content of the new version into the old file. Used if the old file can't be replaced.
    bool OverwriteOldFile(VoSystemFile& file);

    VoSystemFile folder_;              ///< the open folder, which may be moved in the meantime
    std::filesystem::path folderPath_; ///< path of the folder when `Begin` was called
    std::string name_;                 ///< file name without the folder; empty if nothing is being replaced
    std::string temporaryName_;        ///< current name of the new version; empty if it has none yet
    bool hasSameAccess_ = false;       ///< the same users can access the old and the new version
    bool keepsUnfinishedFile_ = false; ///< `Discard` doesn't delete the new version
    /// The time of the last write to the old file when `KeepUnfinishedFile` was called, in nanoseconds. If
    /// the time has changed since then, `Commit` doesn't replace the old file. 0 if there was no old file, or
    /// if another program was writing it.
    std::int64_t oldWriteTime_ = 0;
};
