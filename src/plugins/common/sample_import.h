#pragma once

#include "core/text/string.h"

#include <cstddef>
#include <optional>

/// The sound files that a project needs. The command `kVoImportSample` adds the file of an instrument. The
/// host reads the members directly, so their positions in memory must not change.
struct VoImportedFileList {
    static constexpr std::int32_t kCapacity = 256;

    bool IsFull() const { return count < 0 || count >= kCapacity; }
    void Add(const VoString& path) { paths[count++] = path; }

    VoString paths[kCapacity];
    std::int32_t count = 0;
};
static_assert(offsetof(VoImportedFileList, count) == 4096);

/// Returns the path of a folder relative to the sample folder. Returns nothing if the folder is elsewhere.
std::optional<VoString> VoGetPathInSampleFolder(const VoString& folder);

/// Copies a sound file to the sample folder, and returns the path of the copy. Replaces an existing copy.
/// Throws an exception if copying fails, or if the copy would be outside the sample folder.
VoString VoCopyToSampleFolder(const VoString& source, const VoString& subPath, const VoString& fileName);

/// Returns the subfolder of the sample folder to which samples from the user's custom folder are copied.
/// `subPath` is the folder of the samples inside the custom folder. The result doesn't depend on the custom
/// folder itself. So after the user has selected another custom folder, a new copy may replace an older one
/// with the same `subPath` and name.
VoString VoGetImportedSubPath(const VoString& subPath);
