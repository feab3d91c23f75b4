#pragma once

#include "core/stream/stream.h"
#include "host/sound/sound_decoder.h"

#include <FLAC/stream_decoder.h>
#include <exception>
#include <memory>
#include <vector>

/// A decoder for FLAC files. It distinguishes files whose end is missing from files with damaged data.
class VoFLACSoundDecoder final : public VoSoundDecoder {
public:
    explicit VoFLACSoundDecoder(VoStream& stream);
    VoFLACSoundDecoder(const VoFLACSoundDecoder&) = delete;
    VoFLACSoundDecoder& operator=(const VoFLACSoundDecoder&) = delete;

    std::int64_t Read(float* samples, std::int64_t frames) override;

private:
    void ReadMetadata(const FLAC__StreamMetadata& metadata);
    FLAC__StreamDecoderReadStatus ReadBytes(FLAC__byte* bytes, std::size_t& count);
    FLAC__StreamDecoderWriteStatus StoreDecodedBlock(const FLAC__Frame& block,
                                                     const FLAC__int32* const* channels);
    void ThrowIfReadingFailed() const;
    bool IsFollowedByBlock();

    VoStream& stream_;
    std::exception_ptr streamException_; ///< thrown while reading `stream_`
    std::unique_ptr<FLAC__StreamDecoder, void (*)(FLAC__StreamDecoder*)> decoder_;
    std::vector<float> block_;        ///< the interleaved samples of the current FLAC block
    FLAC__uint64 blockEndOffset_ = 0; ///< position in `stream_` after the current block
    std::size_t consumedSamples_ = 0; ///< number of samples in `block_` that `Read` has returned
    /// Whether the decoder has found data that isn't FLAC. After the end of the sound this is normal, for
    /// example for a tag. If another block follows, the file is damaged.
    bool hasDecodingError_ = false;
};
