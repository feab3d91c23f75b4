#pragma once

#include <optional>
#include <string>

/// Throws if a file can't be opened for reading. The message contains the reason.
void VoValidateInputFile(const std::string& path);

/// The kinds of files that the host reads and writes.
enum class VoFileKind { kSound, kSettings, kPicture, kCount };
/// Detects the kind of a file from its first bytes. Unknown data counts as sound, because there are many
/// sound formats. Returns nothing if the file is empty, missing or a pipe.
std::optional<VoFileKind> VoDetectFileKind(const std::string& path);
/// Returns the first bytes of a file, at most 64. Returns an empty string for a pipe, because its bytes can
/// only be read once.
std::string VoReadFirstBytes(const std::string& path);
