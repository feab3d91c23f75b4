#pragma once

#include "core/text/string.h"

#include <cstddef>
#include <optional>

/// The files that a project needs, as the host collects them. It reads the record in place.
struct VoImportRecord {
    static constexpr std::int32_t kRoom = 256;

    bool IsFull() const { return count < 0 || count >= kRoom; }
    void Add(const VoString& path) { paths[count++] = path; }

    VoString paths[kRoom];
    std::int32_t count = 0;
};
static_assert(offsetof(VoImportRecord, count) == 4096);

/// Where a folder lies in the Samples folder; nothing for a folder elsewhere.
std::optional<VoString> VoFindInSampleFolder(const VoString& folder);

/// Copies a sound file into the Samples folder and answers its path there. An older copy is replaced. Raises
/// when the file can't be copied, and when the names would lead it elsewhere.
VoString VoCopyToSampleFolder(const VoString& source, const VoString& subPath, const VoString& fileName);

/// Where samples of the user's own folder are copied to: a place for each disk and each folder on it.
VoString VoGetImportedSubPath(const VoString& subPath);
