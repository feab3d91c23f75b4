#include "host/sound/flac_sound_decoder.h"

#include "host/sound/sound_header.h"

#include <algorithm>

VoFLACSoundDecoder::VoFLACSoundDecoder(VoStream& stream)
    : stream_(stream), decoder_(FLAC__stream_decoder_new(), FLAC__stream_decoder_delete) {
    using Decoder = const FLAC__StreamDecoder*;
    static constexpr auto kToDecoder = [](void* self) -> VoFLACSoundDecoder& {
        return *static_cast<VoFLACSoundDecoder*>(self);
    };
    const auto readCallback = [](Decoder, FLAC__byte* bytes, std::size_t* count, void* self) {
        return kToDecoder(self).ReadBytes(bytes, *count);
    };
    const auto tellCallback = [](Decoder, FLAC__uint64* position, void* self) {
        *position = static_cast<FLAC__uint64>(kToDecoder(self).stream_.GetPosition());
        return FLAC__STREAM_DECODER_TELL_STATUS_OK;
    };
    const auto writeCallback = [](Decoder, const FLAC__Frame* block, const FLAC__int32* const* channels,
                                  void* self) {
        return kToDecoder(self).StoreDecodedBlock(*block, channels);
    };
    const auto metadataCallback = [](Decoder, const FLAC__StreamMetadata* metadata, void* self) {
        kToDecoder(self).ReadMetadata(*metadata);
    };
    const auto errorCallback = [](Decoder, FLAC__StreamDecoderErrorStatus, void* self) {
        kToDecoder(self).hasDecodingError_ = true;
    };
    if (decoder_ && FLAC__stream_decoder_init_stream(
                        decoder_.get(), readCallback, nullptr, tellCallback, nullptr, nullptr, writeCallback,
                        metadataCallback, errorCallback, this) == FLAC__STREAM_DECODER_INIT_STATUS_OK)
        FLAC__stream_decoder_process_until_end_of_metadata(decoder_.get());
    ThrowIfReadingFailed();
    // Allocates memory for the largest block now. Allocating in a callback could throw an exception, which
    // must not pass through libFLAC.
    block_.reserve(std::size_t{FLAC__MAX_BLOCK_SIZE} * FLAC__MAX_CHANNELS);
}

void VoFLACSoundDecoder::ReadMetadata(const FLAC__StreamMetadata& metadata) {
    const FLAC__StreamMetadata_StreamInfo& info = metadata.data.stream_info;
    if (metadata.type != FLAC__METADATA_TYPE_STREAMINFO || info.sample_rate == 0)
        return;
    format_ = {static_cast<int>(info.channels), static_cast<int>(info.sample_rate)};
    declaredLength_ = static_cast<std::int64_t>(info.total_samples);
    // Ignores a length that is wrong because the FLAC file was converted from a live recording in WAVE
    // format. Recorders declare a placeholder size in the WAVE header, and the encoder computes the length
    // from this size. The samples of the recording may have had 1 to 4 bytes, so all these sizes are checked.
    for (const std::int64_t bytesPerSample : {1, 2, 3, 4})
        if (VoIsPlaceholderLength(declaredLength_ * format_.channels * bytesPerSample))
            declaredLength_ = 0;
    // A length of 0 usually means that the encoder wrote to a pipe and didn't know the length. The sound is
    // really empty only if the MD5 checksum of its samples is that of empty data.
    constexpr std::uint8_t kEmptyMD5Sum[] = {0xD4, 0x1D, 0x8C, 0xD9, 0x8F, 0x00, 0xB2, 0x04,
                                             0xE9, 0x80, 0x09, 0x98, 0xEC, 0xF8, 0x42, 0x7E};
    if (declaredLength_ > 0 || std::ranges::equal(info.md5sum, kEmptyMD5Sum))
        length_ = declaredLength_;
}

FLAC__StreamDecoderReadStatus VoFLACSoundDecoder::ReadBytes(FLAC__byte* bytes, std::size_t& count) {
    try {
        count = stream_.Read(std::as_writable_bytes(std::span(bytes, count)));
        return count > 0 ? FLAC__STREAM_DECODER_READ_STATUS_CONTINUE
                         : FLAC__STREAM_DECODER_READ_STATUS_END_OF_STREAM;
    } catch (...) {
        streamException_ = std::current_exception();
        return FLAC__STREAM_DECODER_READ_STATUS_ABORT;
    }
}

FLAC__StreamDecoderWriteStatus VoFLACSoundDecoder::StoreDecodedBlock(const FLAC__Frame& block,
                                                                     const FLAC__int32* const* channels) {
    const unsigned channelCount = block.header.channels;
    if (hasDecodingError_ || static_cast<int>(channelCount) != format_.channels) {
        state_ = State::kDamaged;
        return FLAC__STREAM_DECODER_WRITE_STATUS_ABORT;
    }
    const float scale = 1.0F / static_cast<float>(std::int64_t{1} << (block.header.bits_per_sample - 1));
    block_.resize(std::size_t{block.header.blocksize} * channelCount);
    float* sample = block_.data();
    for (unsigned frame = 0; frame < block.header.blocksize; ++frame)
        for (unsigned channel = 0; channel < channelCount; ++channel)
            *sample++ = static_cast<float>(channels[channel][frame]) * scale;
    consumedSamples_ = 0;
    FLAC__stream_decoder_get_decode_position(decoder_.get(), &blockEndOffset_);
    return FLAC__STREAM_DECODER_WRITE_STATUS_CONTINUE;
}

void VoFLACSoundDecoder::ThrowIfReadingFailed() const {
    if (streamException_)
        std::rethrow_exception(streamException_);
}

/// Returns whether the current block is followed by the start of another one, and not by a tag or by zeros.
bool VoFLACSoundDecoder::IsFollowedByBlock() {
    std::byte nextByte{};
    stream_.Seek(static_cast<std::int64_t>(blockEndOffset_));
    stream_.ReadUntilFull(std::span(&nextByte, 1));
    return nextByte == std::byte{0xFF};
}

std::int64_t VoFLACSoundDecoder::Read(float* samples, std::int64_t frames) {
    while (consumedSamples_ == block_.size() &&
           FLAC__stream_decoder_get_state(decoder_.get()) < FLAC__STREAM_DECODER_END_OF_STREAM)
        FLAC__stream_decoder_process_single(decoder_.get());
    ThrowIfReadingFailed();
    const std::size_t count =
        std::min(static_cast<std::size_t>(frames * format_.channels), block_.size() - consumedSamples_);
    if (count == 0 && state_ == State::kComplete && !length_ && IsFollowedByBlock())
        state_ = State::kUnfinishedHeader;
    std::copy_n(block_.data() + consumedSamples_, count, samples);
    consumedSamples_ += count;
    return static_cast<std::int64_t>(count) / format_.channels;
}
