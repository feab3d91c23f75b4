#include "host/sound/mpeg_sound_decoder.h"

#include "audio/files/sample_limits.h"
#include "core/error/exception.h"
#include "host/sound/sound_header.h"

#include <algorithm>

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
