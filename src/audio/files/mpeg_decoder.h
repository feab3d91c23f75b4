#pragma once

#include "core/stream/stream.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>

struct mpg123_handle_struct;

/// A decoder for MPEG audio, which decodes one frame at a time. The audio may follow a tag with metadata, or
/// be embedded in a RIFF file or in an MPEG program stream.
///
/// Damaged data is skipped. If the sample rate or the number of channels changes, the sound is converted to
/// the format of the first frame.
class VoMPEGDecoder {
public:
    enum class SampleFormat { k16Bit, kFloat };

    /// Searches for the first frame, starting at the current position of `stream`. The stream must support
    /// seeking. Throws an exception if there is no frame.
    VoMPEGDecoder(VoStream& stream, SampleFormat sampleFormat);

    int GetChannelCount() const { return channelCount_; }
    int GetSampleRate() const { return static_cast<int>(sampleRate_); }
    /// Returns the number of samples per channel that the file declares, or 0 if it doesn't declare any.
    std::int64_t GetDeclaredLength() const { return declaredLength_; }

    /// Returns the interleaved samples of the next frame, which stay valid until the next call. Returns an
    /// empty span at the end.
    std::span<const std::byte> Decode();
    /// Reads to the end without decoding the sound. Returns the number of samples per channel, or nothing if
    /// only decoding can determine it.
    std::optional<std::int64_t> MeasureLength();
    /// Reads to the end without decoding the sound. Returns the number of samples per channel, which
    /// isn't exact if the file is damaged or if its sample rate changes.
    std::int64_t EstimateLength();
    /// Returns whether data between two frames was skipped because it is neither sound nor a tag.
    bool HasGaps() const { return hasGaps_; }
    /// Returns whether the file ends in the middle of a frame, or with a large area that was reserved for
    /// sound but never written. Call this function after reading to the end.
    bool IsTruncated() const;

private:
    struct Deleter {
        void operator()(mpg123_handle_struct* decoder) const;
    };

    void FindAudioStart();
    /// Reads the next frame without decoding it. Returns false at the end.
    bool ReadNextFrame();
    bool FeedDecoder();
    void ReadFormat();
    void DetectGap();
    /// Returns the input from `position` on, as far as it is in `input_`. Returns an empty text if `position`
    /// isn't in `input_`.
    std::string_view GetInputAt(std::int64_t position) const;
    /// Returns whether there is a tag at `position`. The decoder skips tags.
    bool IsTagAt(std::int64_t position) const;
    /// Returns whether another frame with the same format follows directly after the current one.
    bool IsFollowedByFrame() const;

    VoStream& stream_;
    std::unique_ptr<VoStream> payload_; ///< the embedded audio, if `stream_` also contains other data
    const SampleFormat sampleFormat_;
    std::unique_ptr<mpg123_handle_struct, Deleter> decoder_;
    long sampleRate_ = 0;
    int channelCount_ = 0;
    std::int64_t declaredLength_ = 0;

    std::string input_;         ///< the two blocks that were read most recently
    std::int64_t inputEnd_ = 0; ///< total number of bytes that were read
    std::int64_t frameStart_ = 0, frameEnd_ = 0;
    std::size_t bytesSinceFrame_ = 0;
    bool isAfterTag_ = false;    ///< whether the next frame follows a tag
    bool isFramePending_ = true; ///< whether the current frame hasn't been decoded yet
    bool isFalseFrame_ = false;  ///< whether the current frame is isolated, and therefore probably no sound
    bool hasGaps_ = false;
    bool isUniform_ = true; ///< whether all frames are valid and have the same sample rate
};
