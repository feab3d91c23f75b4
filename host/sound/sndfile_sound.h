#pragma once

#include "host/sound/sound_header.h"

#include <exception>
#include <memory>
#include <sndfile.h>

/// A sound that libsndfile reads out of a stream.
class VoSndfileSound final : public VoSoundSource {
public:
    /// `samples` describes those without a header.
    explicit VoSndfileSound(VoStream& stream, const SF_INFO& samples = {});
    VoSndfileSound(const VoSndfileSound&) = delete;
    VoSndfileSound& operator=(const VoSndfileSound&) = delete;

    /// Whether it begins like a sound, though too little of it may be there.
    bool IsKnown() const { return isKnown_; }

    std::int64_t Read(float* samples, std::int64_t frames) override;

private:
    sf_count_t Seek(sf_count_t offset, VoSeekOrigin origin);
    sf_count_t Feed(std::span<std::byte> bytes);
    void ThrowFailure() const;
    std::int64_t ReadChannels(float* samples, std::int64_t frames);

    VoStream& stream_;
    const VoSoundHeader header_;
    const sf_count_t end_;
    sf_count_t position_ = 0; ///< may lie behind the end
    std::exception_ptr failure_;
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> sound_{nullptr, sf_close};
    bool isKnown_ = false;
    std::int64_t channelLength_ = 0; ///< where one lies behind the other
    std::int64_t frame_ = 0;         ///< of such a sound
};
