#pragma once

#include "host/sound/sound_header.h"

#include <exception>
#include <memory>
#include <sndfile.h>

/// A decoder for all formats that libsndfile supports.
class VoSndfileSoundDecoder final : public VoSoundDecoder {
public:
    /// `rawFormat` describes the samples if `stream` has no header.
    explicit VoSndfileSoundDecoder(VoStream& stream, const SF_INFO& rawFormat = {});
    VoSndfileSoundDecoder(const VoSndfileSoundDecoder&) = delete;
    VoSndfileSoundDecoder& operator=(const VoSndfileSoundDecoder&) = delete;

    /// Returns whether libsndfile recognized the file type. Decoding may still be impossible, for example
    /// because `stream` contains only the start of a file.
    bool IsRecognized() const { return isRecognized_; }

    std::int64_t Read(float* samples, std::int64_t frames) override;

private:
    sf_count_t Seek(sf_count_t offset, VoSeekOrigin origin);
    sf_count_t ReadBytes(std::span<std::byte> bytes);
    void ThrowIfReadingFailed() const;
    std::int64_t ReadPlanar(float* samples, std::int64_t frames);

    VoStream& stream_;
    const VoSoundHeader header_;
    const sf_count_t readableSize_;
    sf_count_t position_ = 0; ///< may be past the end of the stream
    std::exception_ptr streamException_;
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> sndfile_{nullptr, sf_close};
    bool isRecognized_ = false;

    // These members are used for planar files, which store one channel after the other.
    std::int64_t planarChannelLength_ = 0; ///< frames; 0 if the file isn't planar
    std::int64_t planarPosition_ = 0;      ///< the next frame to read
};
