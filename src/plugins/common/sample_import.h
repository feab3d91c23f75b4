#pragma once

#include "core/text/string.h"

#include <cstddef>
#include <optional>

/// The sound files that a project needs. `kVoImportSample` adds them, and the host reads the list directly.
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

/// Returns the subfolder for copies of samples from the folder `subPath` of the custom folder. The result
/// depends on `subPath` and on the system disk, but not on the custom folder. So if two custom folders
/// contain the same path, the copy from one replaces the copy from the other.
VoString VoGetImportedSubPath(const VoString& subPath);
