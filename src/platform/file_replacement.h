#pragma once

#include "platform/file.h"

#include <string>

/// Safe file replacement: a new version of a file is written aside and takes the place of the old one, with
/// its permissions, only when it is complete. Whatever fails before or during `Commit`, the old file stays as
/// it was and nothing half-written is left behind.
///
/// What a link points to is replaced, not the link. A device or a pipe is written directly.
class VoFileReplacement {
public:
    VoFileReplacement() = default;
    VoFileReplacement(const VoFileReplacement&) = delete;
    VoFileReplacement& operator=(const VoFileReplacement&) = delete;
    ~VoFileReplacement() { Discard(); }

    /// Answers the new file. It isn't open when none can be made or the old one is write-protected.
    VoSystemFile Begin(const std::string& path);
    /// Closes the new file and puts it in its place.
    bool Commit(VoSystemFile& file);
    void Discard();

private:
    VoSystemFile folder_;   ///< where both versions stand, even when it is moved meanwhile
    std::string name_;      ///< of the file in that folder; empty while nothing is to be replaced
    std::string temporary_; ///< name of the new version, when it has one already
};
