#pragma once

#include "core/stream/stream.h"
#include "host/formats/sound_source.h"

#include <algorithm>
#include <limits>
#include <span>
#include <vector>

/// What a sound file says of its own size. Recorders write that last, so that it is missing where they were ended before.
struct VoSoundSize {
    static constexpr std::int64_t kNowhere = std::numeric_limits<std::int64_t>::max();

    std::int64_t end = kNowhere; ///< of the file in bytes, when it says so
    bool isMissing = false;      ///< it doesn't, though it should

    std::int64_t place = 0;         ///< where libsndfile would misunderstand it
    std::vector<std::byte> right{}; ///< what it should read there; empty when there is nothing to mend

    /// What that means for a file that has so many bytes. Some don't count the first ones as others do.
    VoSoundSource::State GetState(std::int64_t fileSize) const {
        return isMissing                               ? VoSoundSource::State::kUnfinished
               : end != kNowhere && end > fileSize + 8 ? VoSoundSource::State::kCut
                                                       : VoSoundSource::State::kWhole;
    }
    /// How long libsndfile should take a file of that size for.
    std::int64_t Limit(std::int64_t fileSize) const {
        return right.empty() ? fileSize : std::min(fileSize, end);
    }
    /// Mends what was read from `position` on.
    void Mend(std::int64_t position, std::span<std::byte> bytes) const;
};

/// Reads it from the start of a file.
VoSoundSize VoReadSoundSize(VoStream& file);
