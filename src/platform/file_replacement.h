#pragma once

#include "platform/file.h"

#include <filesystem>
#include <string>

/// Safe file replacement: a new version of a file is written aside and takes the place of the old one, for the same
/// people, only when it is complete. Whatever fails before or during `Commit`, the old file stays as it was and nothing
/// half-written is left behind.
///
/// What a link points to is replaced or made, not the link. A device or a pipe is written directly. Where the
/// folder lets nobody replace its files, and where others would lose their rights to a shared one, the complete new version
/// is written over the old one, and stays beside it as long as that takes.
class VoFileReplacement {
public:
    VoFileReplacement() = default;
    VoFileReplacement(const VoFileReplacement&) = delete;
    VoFileReplacement& operator=(const VoFileReplacement&) = delete;
    ~VoFileReplacement() { Discard(); }

    /// Answers the new file. It isn't open when none can be made or the old one is write-protected; `errno` says why.
    VoSystemFile Begin(const std::string& path);
    /// Closes the new file and puts it in its place. One that is easily made again needn't wait for the disk: should
    /// the power fail within seconds, neither version may be there.
    bool Commit(VoSystemFile& file, bool waitsForDisk = true);
    /// From now on the new version stays, whatever comes, if the system allows it, and nobody else replaces it until it is
    /// complete. Till then it bears a free name beside an old file that holds something, "take 2.wav" for "take.wav"; and for
    /// good, where another file has come to stand there meanwhile.
    void Keep(const VoSystemFile& file);
    bool IsKept() const { return isKept_ && !temporary_.empty(); }
    void Discard();
    /// The name that the new version bears until then; empty when it has none, so that nothing is left of it however
    /// the program ends.
    std::string GetTemporaryPath() const;

private:
    /// The first of "take.wav", "take 2.wav" and so on that nothing of worth bears.
    std::string FindFreeName() const;
    /// Gives the new version that name, whatever else bears it.
    bool Rename(const VoSystemFile& file, const std::string& name);
    /// Copies the new version to where it can't be moved.
    bool WriteOver(VoSystemFile& file);

    VoSystemFile folder_;        ///< where both versions stand, even when it is moved meanwhile
    std::filesystem::path path_; ///< of that folder, as it was at the beginning
    std::string name_;           ///< of the file in that folder; empty while nothing is to be replaced
    std::string temporary_;      ///< name of the new version, when it has one already
    bool keepsAccess_ = false;   ///< the new version is there for the same people
    bool isKept_ = false;        ///< the new version is never deleted
    std::int64_t old_ = 0;       ///< when the file was written that a kept version may replace; 0 for none
};
