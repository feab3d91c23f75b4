#pragma once

#include "host/input_file.h"
#include "platform/file_replacement.h"

#include <cstddef>
#include <span>
#include <string>

/// A file that the host writes, such as a sound or a picture. The data is written to a temporary file, which
/// replaces an existing file only when it is complete. If an error or Ctrl-C ends the program earlier, the
/// temporary file is deleted.
///
/// The path "-" stands for the standard output. Like pipes and devices, it is written directly.
///
/// Live sound, for example from a recorder, can't be recorded again. Its file is therefore visible from the
/// first bytes, and is kept even if it is never completed. If `path` already exists, the new file has a name
/// such as "take 2.wav" until it is complete. If an error ends the recording earlier, a warning contains this
/// name.
class VoOutputFile {
public:
    /// Opens the file. Throws if it can't be written.
    explicit VoOutputFile(const std::string& path, bool isLiveSound = false);
    ~VoOutputFile();
    VoOutputFile(const VoOutputFile&) = delete;
    VoOutputFile& operator=(const VoOutputFile&) = delete;

    void Write(std::span<const std::byte> bytes);
    /// Returns whether `RewriteHeader` is possible. For example, it isn't possible in a pipe.
    bool CanRewriteHeader() const;
    /// Overwrites the first bytes of the data, for example to store the final length. Does nothing if
    /// `CanRewriteHeader` returns false.
    void RewriteHeader(std::span<const std::byte> bytes);
    void Close();

private:
    std::string path_;
    bool isLiveSound_;
    VoFileReplacement replacement_;
    VoSystemFile file_;
    std::int64_t headerOffset_ = 0;
};

/// Throws an exception with the reason if a file can't be written. Changes no files. Also throws in these
/// cases:
/// - The file exists and contains data of another kind, which would be lost.
/// - The extension of the file name belongs to another format.
void VoValidateOutputFile(const std::string& path, VoFileKind kind);
