#pragma once

#include <optional>
#include <string>

/// Raises, in words for the user, why a file can't be read; returns when nothing speaks against it.
void VoCheckInput(const std::string& path);

/// What people keep in files.
enum class VoFileKind { kSound, kSettings, kPicture, kCount };
/// Judged by its first bytes; nothing for an empty file, a pipe or none. What nobody knows may be a sound.
std::optional<VoFileKind> VoFindFileKind(const std::string& path);
/// The first bytes of a file, 64 at most; none of a pipe.
std::string VoReadFileStart(const std::string& path);
