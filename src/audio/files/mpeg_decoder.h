#pragma once

#include "core/stream/stream.h"

#include <array>
#include <memory>
#include <optional>

struct mpg123_handle_struct;

/// Decodes MPEG audio a frame at a time, however it is packed: behind tags, in a RIFF file, in a program stream. What is
/// damaged is left out; what comes in another rate or number of channels is brought to those of the first frame.
class VoMPEGDecoder {
public:
    enum class Samples { k16Bit, kFloat };

    /// Finds the first frame from where the stream stands, which must be able to seek. Raises when there is none.
    VoMPEGDecoder(VoStream& stream, Samples samples);

    int GetChannelCount() const { return channelCount_; }
    int GetSampleRate() const { return static_cast<int>(sampleRate_); }
    /// In samples of a channel, as the sound itself says; 0 when it doesn't.
    std::int64_t GetClaimedLength() const { return claimedLength_; }

    /// The samples of the next frame, those of all channels side by side, until the next call. Empty at the end.
    std::span<const std::byte> Decode();
    /// Goes to the end without decoding, and answers how many samples each channel has; nothing where only decoding tells.
    std::optional<std::int64_t> Measure();
    /// Whether something that is neither sound nor a tag was left out between the frames.
    bool HasGaps() const { return hasGaps_; }

private:
    struct Delete {
        void operator()(mpg123_handle_struct* decoder) const;
    };

    void FindSound();
    /// Goes to the next frame; false at the end.
    bool Advance();
    bool Feed();
    void TakeFormat();
    void LookForGap();

    VoStream& stream_;
    std::unique_ptr<VoStream> packed_; ///< the sound in the stream, when there is more in it
    const Samples samples_;
    std::unique_ptr<mpg123_handle_struct, Delete> decoder_;
    long sampleRate_ = 0;
    int channelCount_ = 0;
    std::int64_t claimedLength_ = 0;

    static constexpr std::size_t kPiece = 16384;
    std::array<std::byte, 2 * kPiece> input_{};           ///< the last two pieces that were read
    std::int64_t inputStart_ = -std::int64_t{2 * kPiece}; ///< where they lie in the sound
    std::int64_t frameEnd_ = 0;                           ///< where the last frame ended
    std::size_t silentBytes_ = 0;                         ///< read since then
    bool isWaiting_ = true;                               ///< the frame where it stands is to be decoded
    /// That frame follows something that is neither sound nor a tag. It is noise itself, unless another one follows it, and
    /// lacks what the ones before it held for it: it is left out.
    bool isAlone_ = false;
    bool hasGaps_ = false;
    bool isEven_ = true; ///< no frame was alone, or of another rate
};
