#include "host/formats/mpeg_sound.h"

#include "audio/files/limits.h"
#include "core/error/exception.h"
#include "host/formats/sound_header.h"

#include <algorithm>
#include <sndfile.h>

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
    format_ = {SF_FORMAT_MPEG, decoder_->GetChannelCount(), decoder_->GetSampleRate()};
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
