#pragma once

#include "core/stream/stream.h"
#include "host/sound/sound_source.h"

#include <algorithm>
#include <limits>
#include <span>
#include <vector>

/// Recorders that can't know a length yet claim one from here to 2 GB, or as much below 4 GB.
inline constexpr std::int64_t kVoOpenLength = 0x7FFFE000;
constexpr bool VoIsOpenLength(std::int64_t bytes) {
    constexpr std::int64_t kHalf = std::int64_t{1} << 31; // of what four bytes hold
    return bytes <= 2 * kHalf && (bytes - 1) % kHalf >= kVoOpenLength;
}

/// What the header of a sound file says of its length, and what libsndfile would misunderstand in it. Recorders write the
/// length last, so that it is missing where they were ended before.
struct VoSoundHeader {
    static constexpr std::int64_t kNowhere = std::numeric_limits<std::int64_t>::max();

    std::int64_t end = kNowhere; ///< of the file in bytes, when it says so
    bool lacksEnd = false;       ///< it doesn't, though it should

    std::int64_t mendedPlace = 0;         ///< where libsndfile would misunderstand it
    std::vector<std::byte> mendedBytes{}; ///< what it should read there; empty when there is nothing to mend

    /// What the length means for a file that has so many bytes. Some don't count the first ones as others do.
    VoSoundSource::State GetState(std::int64_t fileSize) const {
        return lacksEnd                                ? VoSoundSource::State::kUnfinished
               : end != kNowhere && end > fileSize + 8 ? VoSoundSource::State::kCut
                                                       : VoSoundSource::State::kWhole;
    }
    /// How long libsndfile should take a file of that size for.
    std::int64_t Limit(std::int64_t fileSize) const {
        return mendedBytes.empty() ? fileSize : std::min(fileSize, end);
    }
    /// Mends what was read from `position` on.
    void Mend(std::int64_t position, std::span<std::byte> bytes) const;
};

/// Reads it from the start of a file.
VoSoundHeader VoReadSoundHeader(VoStream& file);
