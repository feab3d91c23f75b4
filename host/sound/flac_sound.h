#pragma once

#include "core/stream/stream.h"
#include "host/sound/sound_source.h"

#include <FLAC/stream_decoder.h>
#include <exception>
#include <memory>
#include <vector>

/// Decodes a FLAC as far as it goes, and tells one that was cut from one that is damaged.
class VoFLACSound final : public VoSoundSource {
public:
    explicit VoFLACSound(VoStream& stream);
    VoFLACSound(const VoFLACSound&) = delete;
    VoFLACSound& operator=(const VoFLACSound&) = delete;

    std::int64_t Read(float* samples, std::int64_t frames) override;

private:
    void Describe(const FLAC__StreamMetadata& data);
    FLAC__StreamDecoderReadStatus Feed(FLAC__byte* bytes, std::size_t& count);
    FLAC__StreamDecoderWriteStatus Take(const FLAC__Frame& block, const FLAC__int32* const* channels);
    void ThrowFailure() const;
    bool IsFollowed();

    VoStream& stream_;
    std::exception_ptr failure_; ///< of the stream
    std::unique_ptr<FLAC__StreamDecoder, void (*)(FLAC__StreamDecoder*)> decoder_;
    std::vector<float> block_;  ///< frame after frame
    FLAC__uint64 blockEnd_ = 0; ///< where it ends in the stream
    std::size_t given_ = 0;     ///< samples of it
    bool isLost_ = false; ///< something can't be decoded: it is behind the sound, unless more sound follows
};
