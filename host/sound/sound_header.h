#pragma once

#include "core/stream/stream.h"
#include "host/sound/sound_decoder.h"

#include <algorithm>
#include <limits>
#include <span>
#include <vector>

/// The lowest placeholder for an unknown length, in bytes. While recorders don't know the length of a sound,
/// they declare one that is slightly below 2 GB or 4 GB.
inline constexpr std::int64_t kVoMinPlaceholderLength = 0x7FFFE000;
/// Returns whether a declared length in bytes is probably a placeholder.
constexpr bool VoIsPlaceholderLength(std::int64_t length) {
    constexpr std::int64_t kTwoGigabytes = std::int64_t{1} << 31;
    return length <= 2 * kTwoGigabytes && (length - 1) % kTwoGigabytes >= kVoMinPlaceholderLength;
}

/// The length that the header of a sound file declares, and a correction if libsndfile would misinterpret the
/// header. Recorders write the length last, so it is missing if they were terminated.
struct VoSoundHeader {
    static constexpr std::int64_t kUnknownSize = std::numeric_limits<std::int64_t>::max();

    std::int64_t declaredFileSize = kUnknownSize; ///< size of the file in bytes, if declared
    bool isUnfinished = false;                    ///< whether the header should declare the size, but doesn't

    std::int64_t patchOffset = 0;        ///< position of the incorrect bytes in the file
    std::vector<std::byte> patchBytes{}; ///< correct bytes; empty if no correction is needed

    /// Compares the declared size with the real one. A difference of 8 bytes is accepted, because programs
    /// disagree whether the size includes the first 8 bytes of the file.
    VoSoundDecoder::State GetState(std::int64_t fileSize) const {
        return isUnfinished ? VoSoundDecoder::State::kUnfinishedHeader
               : declaredFileSize != kUnknownSize && declaredFileSize > fileSize + 8
                   ? VoSoundDecoder::State::kTruncated
                   : VoSoundDecoder::State::kComplete;
    }
    /// Returns the file size to report to libsndfile. With a corrected header, libsndfile may read samples up
    /// to the end of the file, so this size excludes data that follows the sound.
    std::int64_t GetReadableSize(std::int64_t fileSize) const {
        return patchBytes.empty() ? fileSize : std::min(fileSize, declaredFileSize);
    }
    /// Corrects `bytes`, which were read from `position` in the file.
    void ApplyPatch(std::int64_t position, std::span<std::byte> bytes) const;
};

/// Reads the header at the start of `file`. If the file type is unknown, returns a header without a size and
/// without a correction.
VoSoundHeader VoReadSoundHeader(VoStream& file);
