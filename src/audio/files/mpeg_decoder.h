#pragma once

#include "core/stream/stream.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>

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
    /// Whether the end is in the middle of a frame, or what is to follow was never filled in.
    bool IsCut() const;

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
    /// What lies there, as far as it was read and is still here.
    std::string_view GetInput(std::int64_t place) const;
    /// Whether a tag lies there, which the decoder passes over.
    bool IsTag(std::int64_t place) const;
    /// Whether another frame of the same kind begins where this one ends.
    bool IsFollowed() const;

    VoStream& stream_;
    std::unique_ptr<VoStream> packed_; ///< the sound in the stream, when there is more in it
    const Samples samples_;
    std::unique_ptr<mpg123_handle_struct, Delete> decoder_;
    long sampleRate_ = 0;
    int channelCount_ = 0;
    std::int64_t claimedLength_ = 0;

    std::string input_;         ///< the last two pieces that were read
    std::int64_t inputEnd_ = 0; ///< so many bytes were read
    std::int64_t frameStart_ = 0, frameEnd_ = 0;
    std::size_t silentBytes_ = 0; ///< read since that frame
    bool isBehindTag_ = false;    ///< what comes next
    bool isWaiting_ = true;       ///< it is to be decoded
    bool isNoise_ = false; ///< it stands alone where no frame is expected: something else that looks like one
    bool hasGaps_ = false;
    bool isEven_ = true; ///< no frame was noise, or of another rate
};
