#pragma once

#include "host/input_file.h"
#include "platform/file_replacement.h"

#include <cstddef>
#include <span>
#include <string>

/// A file that the user has named for something that takes a while to write. It takes its place only when it is
/// complete; of one that fails, or whose program is ended by Ctrl-C, nothing is left. "-" is the standard output,
/// which is written at once, as pipes and devices are.
///
/// Live sound can't be made again: its file is there from the first bytes on, beside an old one, and stays there if it never gets
/// complete. The user is told where.
class VoOutputFile {
public:
    /// Raises what hinders.
    explicit VoOutputFile(const std::string& path, bool isLive = false);
    ~VoOutputFile();
    VoOutputFile(const VoOutputFile&) = delete;
    VoOutputFile& operator=(const VoOutputFile&) = delete;

    void Write(std::span<const std::byte> bytes);
    /// Not where what was written is gone, as in a pipe.
    bool CanRewrite() const;
    /// Writes once more over the first bytes, where it can.
    void Rewrite(std::span<const std::byte> start);
    void Close();

private:
    std::string path_;
    bool isLive_;
    VoFileReplacement replacement_;
    VoSystemFile file_;
    std::int64_t start_ = 0;
};

/// Raises, in words for the user, why a file can't be written; returns when nothing speaks against it. Nothing is left
/// there. An old file is only replaced by one of its kind, and no name may end as those of other formats do, which would
/// mislead everybody who opens it.
void VoCheckOutput(const std::string& path, VoFileKind kind);
