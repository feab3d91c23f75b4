#pragma once

#include <cstdint>
#include <optional>

/// A sound file as one of those reads it who can.
class VoSoundSource {
public:
    virtual ~VoSoundSource() = default;

    struct Format {
        int channels = 0;
        int sampleRate = 0;
        bool operator==(const Format&) const = default;
    };
    /// Without channels when it is no sound that this source knows.
    const Format& GetFormat() const { return format_; }
    /// In frames; nothing where only the end will tell.
    std::optional<std::int64_t> GetLength() const { return length_; }
    /// In frames, as the file says; 0 when it doesn't.
    std::int64_t GetClaimedLength() const { return claimedLength_; }

    /// The next frames, some at least. None come at the end, and where it is damaged.
    virtual std::int64_t Read(float* samples, std::int64_t frames) = 0;

    enum class State {
        kWhole,
        kWithGaps,   ///< what can't be decoded was left out
        kBroken,     ///< it ends in the middle of something
        kCut,        ///< it ends before its header says
        kUnfinished, ///< its header doesn't say where it ends, though it should
        kDamaged,    ///< there is more, but nobody can read it
        kCount,
    };
    /// What is known of it so far.
    State GetState() const { return state_; }

protected:
    Format format_;
    std::optional<std::int64_t> length_;
    std::int64_t claimedLength_ = 0;
    State state_ = State::kWhole;
};
