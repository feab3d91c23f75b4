#include "host/sound/mpeg_sound.h"

#include "audio/files/limits.h"
#include "core/error/exception.h"
#include "host/sound/sound_header.h"

#include <algorithm>
#include <memory>
#include <mpg123.h>

bool VoHasMPEGFrames(VoStream& stream) {
    constexpr std::size_t kReach = 1 << 16;
    constexpr int kFlags = MPG123_QUIET | MPG123_IGNORE_INFOFRAME, kSureRow = 8, kShortestFrame = 24;
    const std::int64_t start = stream.GetPosition();
    std::vector<unsigned char> bytes(kReach);
    bytes.resize(stream.ReadUpTo(std::as_writable_bytes(std::span(bytes))));
    stream.Seek(start);
    const std::unique_ptr<mpg123_handle, void (*)(mpg123_handle*)> decoder(mpg123_new(nullptr, nullptr),
                                                                           mpg123_delete);
    if (!decoder || mpg123_param(decoder.get(), MPG123_ADD_FLAGS, kFlags, 0) != MPG123_OK ||
        mpg123_param(decoder.get(), MPG123_RESYNC_LIMIT, -1, 0) != MPG123_OK ||
        mpg123_open_feed(decoder.get()) != MPG123_OK ||
        mpg123_feed(decoder.get(), bytes.data(), bytes.size()) != MPG123_OK)
        return false;
    mpg123_frameinfo last{};
    std::int64_t begin = 0, end = 0; // of a row of frames
    for (int row = 1;; ++row) {
        const int result = mpg123_framebyframe_next(decoder.get());
        if (result != MPG123_OK && result != MPG123_NEW_FORMAT)
            return false;
        mpg123_frameinfo frame{};
        mpg123_info(decoder.get(), &frame);
        const std::int64_t place = mpg123_framepos(decoder.get());
        // The decoder begins only with a frame that another one follows, though anywhere where it has no bit rate.
        if (place == 0 && frame.bitrate > 0)
            return true;
        // Nobody makes layer 1 without a bit rate, nor such short frames, but quiet samples look like that.
        const bool isNoise = frame.bitrate == 0 && (frame.layer == 1 || frame.framesize < kShortestFrame);
        if (isNoise || place != end || frame.layer != last.layer || frame.rate != last.rate) {
            begin = place;
            row = isNoise ? 0 : 1;
        }
        last = frame;
        end = place + frame.framesize;
        const bool isMost = row > 1 && end - begin > std::ssize(bytes) / 3;
        if (row == kSureRow || isMost)
            return true;
    }
}

VoMPEGSound::VoMPEGSound(VoStream& stream) {
    constexpr auto kSamples = VoMPEGDecoder::Samples::kFloat;
    const std::int64_t start = stream.GetPosition();
    try {
        // What it says of its length is a guess, or that of the first of many.
        VoMPEGDecoder scout(stream, kSamples);
        length_ = scout.Measure();
        // Only a WAVE file says more than its first frame.
        state_ = scout.HasGaps() ? State::kWithGaps
                 : scout.IsCut() && scout.GetClaimedLength() == 0
                     ? State::kBroken
                     : VoReadSoundHeader(stream).GetState(stream.GetSize());
        stream.Seek(start);
        decoder_.emplace(stream, kSamples);
    } catch (const VoException& failure) {
        if (failure.GetCode() != kVoBadData)
            throw;
        return;
    }
    format_ = {decoder_->GetChannelCount(), decoder_->GetSampleRate()};
    claimedLength_ = std::max(decoder_->GetClaimedLength(), length_.value_or(0));
}

std::int64_t VoMPEGSound::Read(float* samples, std::int64_t frames) {
    if (rest_.empty())
        rest_ = decoder_->Decode();
    const std::size_t frameSize = sizeof(float) * static_cast<std::size_t>(format_.channels),
                      size = std::min(static_cast<std::size_t>(frames) * frameSize, rest_.size());
    std::ranges::copy(rest_.first(size), reinterpret_cast<std::byte*>(samples));
    rest_ = rest_.subspan(size);
    constexpr float kLoudest = 4; // what damaged frames give may be a thousand times louder
    for (float& sample : std::span(samples, size / sizeof(float)))
        sample = VoLimitSample(sample, kLoudest);
    return static_cast<std::int64_t>(size / frameSize);
}
