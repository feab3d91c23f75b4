#pragma once

#include <cstdint>
#include <optional>

/// The base class of the decoders for sound files.
class VoSoundDecoder {
public:
    virtual ~VoSoundDecoder() = default;

    struct Format {
        int channels = 0;
        int sampleRate = 0;
        bool operator==(const Format&) const = default;
    };
    /// Returns the format of the sound. It has 0 channels if the decoder doesn't support the file.
    const Format& GetFormat() const { return format_; }
    /// Returns the number of frames, or nothing if it is unknown until the end has been read.
    std::optional<std::int64_t> GetLength() const { return length_; }
    /// Returns the number of frames that the file declares, or 0 if it doesn't declare any.
    std::int64_t GetDeclaredLength() const { return declaredLength_; }

    /// Reads at most `frames` interleaved frames and returns their number. Returns 0 only at the end of the
    /// sound, or if the rest is damaged.
    virtual std::int64_t Read(float* samples, std::int64_t frames) = 0;

    enum class State {
        kComplete,
        kHasGaps,          ///< damaged data was skipped
        kEndsAbruptly,     ///< the file ends in the middle of a block of data
        kTruncated,        ///< the file is shorter than its header declares
        kUnfinishedHeader, ///< the header should declare the length, but doesn't
        kDamaged,          ///< the rest of the file can't be decoded
        kCount,
    };
    /// Returns the state of the file as far as it is known. `Read` may detect further problems.
    State GetState() const { return state_; }

protected:
    Format format_;
    std::optional<std::int64_t> length_;
    std::int64_t declaredLength_ = 0;
    State state_ = State::kComplete;
};
