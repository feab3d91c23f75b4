/*
 * Lets libsndfile decode a stream through callbacks that keep their own read position. The
 * constructor opens the sound, which may already call `Seek` and `Feed`, and derives format, state
 * and lengths. `Read` then delivers interleaved frames, by way of `ReadChannels` if one channel
 * lies behind the other. An exception from the stream is kept in `failure_` until libsndfile has
 * returned, and then `ThrowFailure` raises it.
 */
#include "host/sound/sndfile_sound.h"

#include <algorithm>
#include <vector>

VoSndfileSound::VoSndfileSound(VoStream& stream, const SF_INFO& samples)
    : stream_(stream), header_(samples.format == 0 ? VoReadSoundHeader(stream) : VoSoundHeader()),
      end_(header_.Limit(stream.GetSize())) {
    static constexpr auto kSelf = [](void* self) -> VoSndfileSound& {
        return *static_cast<VoSndfileSound*>(self);
    };
    SF_VIRTUAL_IO access{};
    access.get_filelen = [](void* self) { return kSelf(self).end_; };
    access.tell = [](void* self) { return kSelf(self).position_; };
    access.seek = [](sf_count_t offset, int whence, void* self) {
        return kSelf(self).Seek(offset, static_cast<VoSeekOrigin>(whence)); // numbered alike
    };
    access.read = [](void* bytes, sf_count_t count, void* self) {
        return kSelf(self).Feed({static_cast<std::byte*>(bytes), static_cast<std::size_t>(count)});
    };
    SF_INFO info = samples;
    // libsndfile keeps `this` for the callbacks, so the object must stay where it is.
    sound_.reset(sf_open_virtual(&access, SFM_READ, &info, this));
    ThrowFailure();
    isKnown_ = sound_ || sf_error(nullptr) != SF_ERR_UNRECOGNISED_FORMAT;
    if (!sound_)
        return;
    format_ = {info.channels, info.samplerate};
    state_ = header_.GetState(stream.GetSize());
    if (info.frames != SF_COUNT_MAX) {
        length_ = info.frames;
        claimedLength_ = info.frames;
        if (state_ == State::kCut) { // libsndfile only tells what is there
            constexpr double kLongest = 1e15;
            // 1000 frames in 4000 of 8000 bytes give 0.25 frames per byte, and so claim 2000
            // frames. The bound keeps the conversion to an integer in range.
            const double rate = static_cast<double>(info.frames) / static_cast<double>(stream.GetSize());
            claimedLength_ =
                static_cast<std::int64_t>(std::min(kLongest, rate * static_cast<double>(header_.end)));
        }
    }
    if ((info.format & SF_FORMAT_TYPEMASK) == SF_FORMAT_SVX && info.channels == 2) {
        const int frameSize = (info.format & SF_FORMAT_SUBMASK) == SF_FORMAT_PCM_16 ? 4 : 2;
        const std::int64_t missing = state_ == State::kCut ? header_.end - stream.GetSize() : 0;
        // libsndfile counts half of the samples as frames, which is one channel's length. What is
        // missing is rounded up: 10 bytes of 16-bit sound are (10 + 3) / 4 = 3 frames.
        channelLength_ = info.frames + (missing + frameSize - 1) / frameSize;
        // In a cut file the left channel may use all samples there are: with 100 frames there of
        // 300, 200 are played, the right side silent.
        length_ = std::min(channelLength_, 2 * info.frames);
    }
}

sf_count_t VoSndfileSound::Seek(sf_count_t offset, VoSeekOrigin origin) {
    const sf_count_t start = origin == VoSeekOrigin::kStart     ? 0
                             : origin == VoSeekOrigin::kCurrent ? position_
                                                                : end_;
    if (start + offset < 0)
        return -1;
    return position_ = start + offset;
}

sf_count_t VoSndfileSound::Feed(std::span<std::byte> bytes) {
    try {
        if (position_ != stream_.GetPosition())
            stream_.Seek(position_);
        const auto got = bytes.first(position_ < end_ ? stream_.ReadUpTo(bytes) : 0);
        header_.Mend(position_, got);
        position_ += std::ssize(got);
        return std::ssize(got);
    } catch (...) { // may not cross libsndfile
        failure_ = std::current_exception();
        return 0;
    }
}

void VoSndfileSound::ThrowFailure() const {
    if (failure_)
        std::rethrow_exception(failure_);
}

/// Of an IFF sound, where the right channel lies behind the left one, though libsndfile takes them frame by frame.
std::int64_t VoSndfileSound::ReadChannels(float* samples, std::int64_t frames) {
    frames = std::min(frames, *length_ - frame_);
    std::vector<float> part(static_cast<std::size_t>(frames + 2));
    for (const int channel : {0, 1}) {
        const std::int64_t start = channel * channelLength_ + frame_;
        std::ranges::fill(part, 0.0F);
        // A frame holds two samples, so sample 101 is the second one of frame 50. `start % 2`
        // skips the first.
        if (sf_seek(sound_.get(), start / 2, SEEK_SET) >= 0)
            sf_readf_float(sound_.get(), part.data(), std::ssize(part) / 2);
        for (std::int64_t i = 0; i < frames; ++i)
            samples[2 * i + channel] = part[static_cast<std::size_t>(start % 2 + i)];
    }
    ThrowFailure();
    frame_ += frames;
    return frames;
}

std::int64_t VoSndfileSound::Read(float* samples, std::int64_t frames) {
    if (channelLength_ > 0)
        return ReadChannels(samples, frames);
    const sf_count_t count = sf_readf_float(sound_.get(), samples, frames);
    // `failure_` is never cleared, so later reads raise it too.
    ThrowFailure();
    if (sf_error(sound_.get()) != SF_ERR_NO_ERROR)
        state_ = State::kDamaged;
    return count;
}
