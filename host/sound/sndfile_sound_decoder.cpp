/*
 * Decodes a sound stream with libsndfile, which gets its bytes through callbacks into `Seek` and
 * `ReadBytes`. Both work on `position_`, which is kept apart from the stream's own position. The
 * constructor opens the file and works out format, state and lengths; a file that can't be opened
 * leaves the format at 0 channels. `Read` returns interleaved frames, and leaves planar files to
 * `ReadPlanar`. After libsndfile returns, `ThrowIfReadingFailed` passes on what the stream threw.
 */
#include "host/sound/sndfile_sound_decoder.h"

#include <algorithm>
#include <vector>

VoSndfileSoundDecoder::VoSndfileSoundDecoder(VoStream& stream, const SF_INFO& rawFormat)
    : stream_(stream), header_(rawFormat.format == 0 ? VoReadSoundHeader(stream) : VoSoundHeader()),
      readableSize_(header_.GetReadableSize(stream.GetSize())) {
    static constexpr auto kToDecoder = [](void* self) -> VoSndfileSoundDecoder& {
        return *static_cast<VoSndfileSoundDecoder*>(self);
    };
    SF_VIRTUAL_IO callbacks{};
    callbacks.get_filelen = [](void* self) { return kToDecoder(self).readableSize_; };
    callbacks.tell = [](void* self) { return kToDecoder(self).position_; };
    callbacks.seek = [](sf_count_t offset, int whence, void* self) {
        // `VoSeekOrigin` has the same values as SEEK_SET, SEEK_CUR and SEEK_END.
        return kToDecoder(self).Seek(offset, static_cast<VoSeekOrigin>(whence));
    };
    callbacks.read = [](void* bytes, sf_count_t count, void* self) {
        return kToDecoder(self).ReadBytes({static_cast<std::byte*>(bytes), static_cast<std::size_t>(count)});
    };
    SF_INFO info = rawFormat;
    // The callbacks may run during this call, so `header_`, `readableSize_` and `position_` must
    // be initialized before. libsndfile keeps `this`, so the object must not move.
    sndfile_.reset(sf_open_virtual(&callbacks, SFM_READ, &info, this));
    ThrowIfReadingFailed();
    isRecognized_ = sndfile_ || sf_error(nullptr) != SF_ERR_UNRECOGNISED_FORMAT;
    if (!sndfile_)
        return;
    format_ = {info.channels, info.samplerate};
    state_ = header_.GetState(stream.GetSize());
    if (info.frames != SF_COUNT_MAX) {
        length_ = info.frames;
        declaredLength_ = info.frames;
        // libsndfile returns only the available length. Estimates the declared length from the declared file
        // size.
        if (state_ == State::kTruncated) {
            constexpr double kMaxLength = 1e15;
            const double framesPerByte =
                static_cast<double>(info.frames) / static_cast<double>(stream.GetSize());
            // Without the limit, a huge declared size could exceed the range of the integer, and
            // the conversion would be undefined.
            declaredLength_ = static_cast<std::int64_t>(
                std::min(kMaxLength, framesPerByte * static_cast<double>(header_.declaredFileSize)));
        }
    }
    if ((info.format & SF_FORMAT_TYPEMASK) == SF_FORMAT_SVX && info.channels == 2) {
        const int frameSize = (info.format & SF_FORMAT_SUBMASK) == SF_FORMAT_PCM_16 ? 4 : 2;
        const std::int64_t missingBytes =
            state_ == State::kTruncated ? header_.declaredFileSize - stream.GetSize() : 0;
        // The right channel starts where the complete file has it, so missing frames count too:
        // 100 available frames and 801 missing bytes at 4 bytes per frame give 100 + 201 = 301.
        planarChannelLength_ = info.frames + (missingBytes + frameSize - 1) / frameSize;
        // At most all available samples can belong to the left channel, and there are two per
        // frame. The right channel is silent where it is missing.
        length_ = std::min(planarChannelLength_, 2 * info.frames);
    }
}

sf_count_t VoSndfileSoundDecoder::Seek(sf_count_t offset, VoSeekOrigin origin) {
    const sf_count_t start = origin == VoSeekOrigin::kStart     ? 0
                             : origin == VoSeekOrigin::kCurrent ? position_
                                                                : readableSize_;
    if (start + offset < 0)
        return -1;
    return position_ = start + offset;
}

sf_count_t VoSndfileSoundDecoder::ReadBytes(std::span<std::byte> bytes) {
    try {
        if (position_ != stream_.GetPosition())
            stream_.Seek(position_);
        const auto readBytes = bytes.first(position_ < readableSize_ ? stream_.ReadUntilFull(bytes) : 0);
        // Needs the offset of the first byte, so `position_` may advance only afterwards.
        header_.ApplyPatch(position_, readBytes);
        position_ += std::ssize(readBytes);
        return std::ssize(readBytes);
    } catch (...) { // exceptions must not pass through libsndfile
        streamException_ = std::current_exception();
        return 0;
    }
}

void VoSndfileSoundDecoder::ThrowIfReadingFailed() const {
    if (streamException_)
        std::rethrow_exception(streamException_);
}

/// Reads a stereo file in IFF format. It stores the whole left channel first, and then the right one.
/// libsndfile ignores this and returns the samples as if they were interleaved.
std::int64_t VoSndfileSoundDecoder::ReadPlanar(float* samples, std::int64_t frames) {
    frames = std::min(frames, *length_ - planarPosition_);
    // The two extra samples cover an odd start: 4 frames from sample 101 need samples 100 to 105,
    // which are three whole libsndfile frames.
    std::vector<float> buffer(static_cast<std::size_t>(frames + 2));
    for (const int channel : {0, 1}) {
        const std::int64_t firstSample = channel * planarChannelLength_ + planarPosition_;
        // Clears the left channel's samples, too, so that a failed seek or a short read gives
        // silence.
        std::ranges::fill(buffer, 0.0F);
        if (sf_seek(sndfile_.get(), firstSample / 2, SEEK_SET) >= 0)
            sf_readf_float(sndfile_.get(), buffer.data(), std::ssize(buffer) / 2);
        for (std::int64_t i = 0; i < frames; ++i)
            samples[2 * i + channel] = buffer[static_cast<std::size_t>(firstSample % 2 + i)];
    }
    ThrowIfReadingFailed();
    planarPosition_ += frames;
    return frames;
}

std::int64_t VoSndfileSoundDecoder::Read(float* samples, std::int64_t frames) {
    if (planarChannelLength_ > 0)
        return ReadPlanar(samples, frames);
    const sf_count_t count = sf_readf_float(sndfile_.get(), samples, frames);
    // Comes before the check for damage, so that a failure of the stream isn't reported as a
    // damaged file.
    ThrowIfReadingFailed();
    if (sf_error(sndfile_.get()) != SF_ERR_NO_ERROR)
        state_ = State::kDamaged;
    return count;
}
