#include "host/sound/mpeg_sound_decoder.h"

#include "audio/files/sample_limits.h"
#include "core/error/exception.h"
#include "host/sound/sound_header.h"

#include <algorithm>
#include <memory>
#include <mpg123.h>

bool VoHasMPEGFrames(VoStream& stream) {
    constexpr std::size_t kMaxSearchedBytes = 1 << 16;
    constexpr int kFlags = MPG123_QUIET | MPG123_IGNORE_INFOFRAME, kCertainFrameCount = 8, kMinFrameSize = 24;
    const std::int64_t start = stream.GetPosition();
    std::vector<unsigned char> bytes(kMaxSearchedBytes);
    bytes.resize(stream.ReadUntilFull(std::as_writable_bytes(std::span(bytes))));
    stream.Seek(start);
    const std::unique_ptr<mpg123_handle, void (*)(mpg123_handle*)> decoder(mpg123_new(nullptr, nullptr),
                                                                           mpg123_delete);
    if (!decoder || mpg123_param(decoder.get(), MPG123_ADD_FLAGS, kFlags, 0) != MPG123_OK ||
        mpg123_param(decoder.get(), MPG123_RESYNC_LIMIT, -1, 0) != MPG123_OK ||
        mpg123_open_feed(decoder.get()) != MPG123_OK ||
        mpg123_feed(decoder.get(), bytes.data(), bytes.size()) != MPG123_OK)
        return false;
    mpg123_frameinfo previousFrame{};
    std::int64_t runStart = 0, runEnd = 0; // the range of consecutive frames
    for (int runLength = 1;; ++runLength) {
        const int result = mpg123_framebyframe_next(decoder.get());
        if (result != MPG123_OK && result != MPG123_NEW_FORMAT)
            return false;
        mpg123_frameinfo frame{};
        mpg123_info(decoder.get(), &frame);
        const std::int64_t offset = mpg123_framepos(decoder.get());
        // libmpg123 accepts the first frame only if another one follows. Frames without a bit rate are an
        // exception: they need further checks.
        if (offset == 0 && frame.bitrate > 0)
            return true;
        // Quiet samples can look like frames without a bit rate that belong to layer 1 or are very short.
        // Encoders don't produce such frames, so they are rejected.
        const bool isImplausible =
            frame.bitrate == 0 && (frame.layer == 1 || frame.framesize < kMinFrameSize);
        if (isImplausible || offset != runEnd || frame.layer != previousFrame.layer ||
            frame.rate != previousFrame.rate) {
            runStart = offset;
            runLength = isImplausible ? 0 : 1;
        }
        previousFrame = frame;
        runEnd = offset + frame.framesize;
        const bool fillsOneThird = runLength > 1 && runEnd - runStart > std::ssize(bytes) / 3;
        if (runLength == kCertainFrameCount || fillsOneThird)
            return true;
    }
}

VoMPEGSoundDecoder::VoMPEGSoundDecoder(VoStream& stream) {
    constexpr auto kSampleFormat = VoMPEGDecoder::SampleFormat::kFloat;
    const std::int64_t start = stream.GetPosition();
    try {
        // Measures the length, because the declared length may be an estimate, or may include only the first
        // of several sounds.
        VoMPEGDecoder probe(stream, kSampleFormat);
        length_ = probe.MeasureLength();
        // If the audio is embedded in a WAVE file, the header of that file shows whether the end is missing.
        state_ = probe.HasGaps() ? State::kHasGaps
                 : probe.IsTruncated() && probe.GetDeclaredLength() == 0
                     ? State::kEndsAbruptly
                     : VoReadSoundHeader(stream).GetState(stream.GetSize());
        stream.Seek(start);
        decoder_.emplace(stream, kSampleFormat);
    } catch (const VoException& failure) {
        if (failure.GetCode() != kVoBadData)
            throw;
        return;
    }
    format_ = {decoder_->GetChannelCount(), decoder_->GetSampleRate()};
    declaredLength_ = std::max(decoder_->GetDeclaredLength(), length_.value_or(0));
}

std::int64_t VoMPEGSoundDecoder::Read(float* samples, std::int64_t frames) {
    if (decodedBytes_.empty())
        decodedBytes_ = decoder_->Decode();
    const std::size_t frameSize = sizeof(float) * static_cast<std::size_t>(format_.channels),
                      byteCount =
                          std::min(static_cast<std::size_t>(frames) * frameSize, decodedBytes_.size());
    std::ranges::copy(decodedBytes_.first(byteCount), reinterpret_cast<std::byte*>(samples));
    decodedBytes_ = decodedBytes_.subspan(byteCount);
    constexpr float kMaxLevel = 4; // damaged frames can produce levels of a thousand times full scale
    for (float& sample : std::span(samples, byteCount / sizeof(float)))
        sample = VoSanitizeSample(sample, kMaxLevel);
    return static_cast<std::int64_t>(byteCount / frameSize);
}
