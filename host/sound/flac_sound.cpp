/*
 * Turns a FLAC stream into interleaved float samples with libFLAC, which calls back into this
 * object. The constructor decodes only the metadata, which sets the format and perhaps the length.
 * After that, Read has the decoder run until Take has filled `block_`, and hands out that block
 * over one or more calls. Exceptions of the stream are kept in `failure_` while libFLAC is running
 * and are thrown again afterwards.
 */
#include "host/sound/flac_sound.h"

#include "host/sound/sound_header.h"

#include <algorithm>

VoFLACSound::VoFLACSound(VoStream& stream)
    : stream_(stream), decoder_(FLAC__stream_decoder_new(), FLAC__stream_decoder_delete) {
    using Decoder = const FLAC__StreamDecoder*;
    static constexpr auto kSelf = [](void* self) -> VoFLACSound& { return *static_cast<VoFLACSound*>(self); };
    const auto feed = [](Decoder, FLAC__byte* bytes, std::size_t* count, void* self) {
        return kSelf(self).Feed(bytes, *count);
    };
    // Without this callback, libFLAC couldn't tell the decode position that Take stores in
    // `blockEnd_`.
    const auto tell = [](Decoder, FLAC__uint64* position, void* self) {
        *position = static_cast<FLAC__uint64>(kSelf(self).stream_.GetPosition());
        return FLAC__STREAM_DECODER_TELL_STATUS_OK;
    };
    const auto take = [](Decoder, const FLAC__Frame* block, const FLAC__int32* const* channels, void* self) {
        return kSelf(self).Take(*block, channels);
    };
    const auto describe = [](Decoder, const FLAC__StreamMetadata* data, void* self) {
        kSelf(self).Describe(*data);
    };
    // An error alone doesn't make the sound damaged, as it may come from a tag at the end. Take
    // decides when another block follows.
    const auto fail = [](Decoder, FLAC__StreamDecoderErrorStatus, void* self) { kSelf(self).isLost_ = true; };
    if (decoder_ &&
        FLAC__stream_decoder_init_stream(decoder_.get(), feed, nullptr, tell, nullptr, nullptr, take,
                                         describe, fail, this) == FLAC__STREAM_DECODER_INIT_STATUS_OK)
        FLAC__stream_decoder_process_until_end_of_metadata(decoder_.get());
    ThrowFailure();
    // The resize in Take stays within this capacity of 65535 * 8 samples, so it doesn't allocate.
    block_.reserve(std::size_t{FLAC__MAX_BLOCK_SIZE} *
                   FLAC__MAX_CHANNELS); // no failure may cross the decoder
}

void VoFLACSound::Describe(const FLAC__StreamMetadata& data) {
    const FLAC__StreamMetadata_StreamInfo& info = data.data.stream_info;
    if (data.type != FLAC__METADATA_TYPE_STREAMINFO || info.sample_rate == 0)
        return;
    format_ = {static_cast<int>(info.channels), static_cast<int>(info.sample_rate)};
    // The samples are counted per channel. The product below is the size of the data in bytes:
    // 44100 samples in 2 channels of 2 bytes make 176400.
    claimedLength_ = static_cast<std::int64_t>(info.total_samples);
    // A recorder's WAVE may have become a FLAC on its way here, with other samples.
    for (const std::int64_t width : {1, 2, 3, 4})
        if (VoIsOpenLength(claimedLength_ * format_.channels * width))
            claimedLength_ = 0;
    // 0 is that of a pipe's, unless nothing has gone into the sum of all samples.
    constexpr std::uint8_t kSumOfNothing[] = {0xD4, 0x1D, 0x8C, 0xD9, 0x8F, 0x00, 0xB2, 0x04,
                                              0xE9, 0x80, 0x09, 0x98, 0xEC, 0xF8, 0x42, 0x7E};
    // Otherwise `length_` is left alone, and Read checks at the end whether the sound was cut.
    if (claimedLength_ > 0 || std::ranges::equal(info.md5sum, kSumOfNothing))
        length_ = claimedLength_;
}

// On entry `count` is the room in `bytes`, on return the number of bytes read. After an abort the
// decoder's state ends the loop in Read, and ThrowFailure reports the cause.
FLAC__StreamDecoderReadStatus VoFLACSound::Feed(FLAC__byte* bytes, std::size_t& count) {
    try {
        count = stream_.Read(std::as_writable_bytes(std::span(bytes, count)));
        return count > 0 ? FLAC__STREAM_DECODER_READ_STATUS_CONTINUE
                         : FLAC__STREAM_DECODER_READ_STATUS_END_OF_STREAM;
    } catch (...) {
        failure_ = std::current_exception();
        return FLAC__STREAM_DECODER_READ_STATUS_ABORT;
    }
}

FLAC__StreamDecoderWriteStatus VoFLACSound::Take(const FLAC__Frame& block,
                                                 const FLAC__int32* const* channels) {
    const unsigned count = block.header.channels;
    // A block after an error means that the error lies within the sound. A different channel count
    // wouldn't fit the interleaving that `format_` promises. The previous block is used up by
    // then, so Read returns 0.
    if (isLost_ || static_cast<int>(count) != format_.channels) {
        state_ = State::kDamaged;
        return FLAC__STREAM_DECODER_WRITE_STATUS_ABORT;
    }
    // With 16 bits the divisor is 32768, so -32768 becomes -1 and 32767 stays just below 1. The
    // shift is done in 64 bits because 32-bit samples need 1 << 31.
    const float scale = 1.0F / static_cast<float>(std::int64_t{1} << (block.header.bits_per_sample - 1));
    block_.resize(std::size_t{block.header.blocksize} * count);
    float* sample = block_.data();
    for (unsigned frame = 0; frame < block.header.blocksize; ++frame)
        for (unsigned channel = 0; channel < count; ++channel)
            *sample++ = static_cast<float>(channels[channel][frame]) * scale;
    given_ = 0;
    FLAC__stream_decoder_get_decode_position(decoder_.get(), &blockEnd_);
    return FLAC__STREAM_DECODER_WRITE_STATUS_CONTINUE;
}

void VoFLACSound::ThrowFailure() const {
    if (failure_)
        std::rethrow_exception(failure_);
}

/// Whether another block has begun there, and not a tag or zeros.
bool VoFLACSound::IsFollowed() {
    // At the end of the stream this stays 0, which counts as not followed. A FLAC block starts
    // with 0xFF, even one that was cut and never reached Take. The seek moves the stream away from
    // the decoder's place, so decoding must be over.
    std::byte next{};
    stream_.Seek(static_cast<std::int64_t>(blockEnd_));
    stream_.ReadUpTo(std::span(&next, 1));
    return next == std::byte{0xFF};
}

std::int64_t VoFLACSound::Read(float* samples, std::int64_t frames) {
    // One call may bring no block, for example after an error, so this repeats until Take resets
    // `given_`. The end of the stream and the failure states compare as not less, and end the
    // loop.
    while (given_ == block_.size() &&
           FLAC__stream_decoder_get_state(decoder_.get()) < FLAC__STREAM_DECODER_END_OF_STREAM)
        FLAC__stream_decoder_process_single(decoder_.get());
    ThrowFailure();
    // Counts samples, not frames. If 1000 stereo frames are wanted and 192 samples are left, the
    // result is 96 frames, and the next call decodes another block.
    const std::size_t count =
        std::min(static_cast<std::size_t>(frames * format_.channels), block_.size() - given_);
    if (count == 0 && state_ == State::kWhole && !length_ && IsFollowed())
        state_ = State::kUnfinished;
    std::copy_n(block_.data() + given_, count, samples);
    given_ += count;
    return static_cast<std::int64_t>(count) / format_.channels;
}
