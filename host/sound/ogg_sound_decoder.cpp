/*
 * Splits an Ogg file into logical streams by scanning its page headers, and decodes them as a
 * single sound. `OpenNextStream` finds where a stream ends, opens a decoder on that byte range and
 * resets the conversion state. `Read` drains the current stream before it opens the next. A stream
 * in the first one's format only has its channels reordered; others pass frame by frame through
 * `neighborSamples_`, where `ReadResampled` interpolates them.
 */
#include "host/sound/ogg_sound_decoder.h"

#include "audio/dsp/cubic_interpolator.h"

#include <algorithm>
#include <numeric>
#include <optional>
#include <string_view>

namespace {

struct OggPage {
    std::int64_t start, end; ///< offsets in the file
    bool isFirstOfStream, isLastOfStream;
};

/// Returns the first page that starts at `searchStart` or after it.
std::optional<OggPage> FindPage(VoStream& file, std::int64_t searchStart) {
    constexpr std::size_t kPageHeaderSize = 27, kMaxHeaderSize = kPageHeaderSize + 255;
    std::array<char, 4096> bytes;
    for (;;) {
        file.Seek(searchStart);
        const std::string_view text(bytes.data(),
                                    file.ReadUntilFull(std::as_writable_bytes(std::span(bytes))));
        const std::size_t position = text.find("OggS");
        if (position == text.npos && text.size() < bytes.size())
            return {};
        if (position == text.npos) {
            // Searches the last three bytes again, because "OggS" may straddle two reads: 4096
            // bytes without a match advance the search by 4093.
            searchStart += static_cast<std::int64_t>(text.size()) - 3;
            continue;
        }
        searchStart += static_cast<std::int64_t>(position);
        // Reads again from the page's start if the buffer may cut off its header: at position
        // 3900, 3900 + 282 exceeds 4096. The page is then at position 0.
        if (position > 0 && position + kMaxHeaderSize > text.size() && text.size() == bytes.size())
            continue;
        const std::string_view page = text.substr(position);
        if (page.size() < kPageHeaderSize)
            return {};
        const auto getByte = [&](std::size_t i) { return static_cast<std::uint8_t>(page[i]); };
        const std::string_view segmentSizes = page.substr(kPageHeaderSize, getByte(26));
        // Segment sizes 255 and 10 give 265 bytes of data and a page of 27 + 2 + 265 = 294 bytes.
        // Without the cast, a signed `char` would count 255 as -1.
        const std::int64_t dataSize = std::accumulate(
            segmentSizes.begin(), segmentSizes.end(), std::int64_t{0},
            [](std::int64_t sum, char segmentSize) { return sum + static_cast<std::uint8_t>(segmentSize); });
        // `end` follows from the header alone and may lie past the end of the file, which
        // `OpenNextStream` checks.
        return OggPage{searchStart,
                       searchStart + static_cast<std::int64_t>(kPageHeaderSize + segmentSizes.size()) +
                           dataSize,
                       (getByte(5) & 2) != 0, (getByte(5) & 4) != 0};
    }
}

std::optional<OggPage> FindNextPage(VoStream& file, const OggPage& page) {
    const auto next = FindPage(file, page.end);
    // If no page follows directly, the end of this page is missing, and the next one starts before
    // `page.end`.
    return next && next->start == page.end ? next : FindPage(file, page.start + 1);
}

/// Returns for each channel, in the order of WAVE files, its index in the stream. Returns an empty list if
/// the order is the same. Vorbis and Opus store the center channel between left and right, and the
/// low-frequency channel last.
std::span<const int> GetChannelOrder(VoStream& stream, int channels) {
    static constexpr int kThreeChannels[] = {0, 2, 1}, kFiveChannels[] = {0, 2, 1, 3, 4},
                         kSixChannels[] = {0, 2, 1, 5, 3, 4}, kSevenChannels[] = {0, 2, 1, 6, 5, 3, 4},
                         kEightChannels[] = {0, 2, 1, 7, 5, 6, 3, 4};
    static constexpr std::span<const int> kOrders[] = {
        {}, {}, {}, kThreeChannels, {}, kFiveChannels, kSixChannels, kSevenChannels, kEightChannels};
    std::array<char, 47> start{};
    const std::int64_t position = stream.GetPosition();
    stream.Seek(0);
    stream.ReadUntilFull(std::as_writable_bytes(std::span(start)));
    stream.Seek(position);
    // FLAC uses the order of WAVE files. Opus assigns its channels to loudspeakers only if the mapping family
    // is 1.
    const std::string_view codec(start.data() + 28, 8);
    // The first packet starts at byte 28 if the page has one segment. The mapping family is at
    // offset 18 in it: 28 + 18 = 46.
    const bool isSurround = codec.starts_with("\1vorbis") || (codec == "OpusHead" && start[46] == 1);
    return isSurround && channels < std::ssize(kOrders) ? kOrders[channels] : std::span<const int>();
}

} // namespace

VoOggSoundDecoder::VoOggSoundDecoder(VoStream& file) : file_(file) {
    if (!OpenNextStream())
        return;
    format_ = currentStream_->decoder.GetFormat();
    if (nextStreamOffset_ < 0)
        length_ = currentStream_->decoder.GetLength();
    declaredLength_ = length_.value_or(0);
}

bool VoOggSoundDecoder::OpenNextStream() {
    while (nextStreamOffset_ >= 0) {
        auto page = FindPage(file_, nextStreamOffset_);
        if (!page)
            break;
        const std::int64_t start = page->start;
        OggPage lastPage = *page;
        // Ends at a first page that follows an ordinary one. First pages in direct succession stay
        // together, since multiplexed streams all begin before their data.
        for (bool hasSound = false; page && !(page->isFirstOfStream && hasSound);
             page = FindNextPage(file_, lastPage)) {
            lastPage = *page;
            hasSound = hasSound || !lastPage.isFirstOfStream;
        }
        nextStreamOffset_ = page ? page->start : -1;
        if (state_ == State::kComplete && (!lastPage.isLastOfStream || lastPage.end > file_.GetSize()))
            state_ = State::kEndsAbruptly;
        file_.Seek(start);
        auto stream =
            std::make_unique<LogicalStream>(file_, (page ? nextStreamOffset_ : file_.GetSize()) - start);
        if (const int channels = stream->decoder.GetFormat().channels; channels > 0) {
            stream->channelOrder = GetChannelOrder(stream->stream, channels);
            currentStream_ = std::move(stream);
            neighborSamples_.assign(static_cast<std::size_t>(format_.channels), {});
            // `ReadResampled` reads three frames to bring this to 0. The neighbors are then 0, f0,
            // f1, f2, and the first output lies exactly on f0.
            fraction_ = 3;
            framesPastEnd_ = 0;
            return true;
        }
        state_ = State::kHasGaps;
    }
    return false;
}

// `frames` must be positive, because a count of 0 means that the current stream has ended. Damage
// stops the search for further streams, but frames decoded before it are still returned.
std::int64_t VoOggSoundDecoder::Read(float* samples, std::int64_t frames) {
    std::int64_t count = 0;
    do {
        const bool hasFormatOfFirst = currentStream_->decoder.GetFormat() == format_;
        count = hasFormatOfFirst ? ReadCurrentStream(samples, frames) : ReadResampled(samples, frames);
        if (currentStream_->decoder.GetState() == State::kDamaged)
            state_ = State::kDamaged;
    } while (count == 0 && state_ != State::kDamaged && OpenNextStream());
    return count;
}

std::int64_t VoOggSoundDecoder::ReadCurrentStream(float* samples, std::int64_t frames) {
    const std::int64_t count = currentStream_->decoder.Read(samples, frames);
    const std::span<const int> order = currentStream_->channelOrder;
    // Holds a copy, because reordering in place would overwrite samples that are still needed. No
    // order has more than eight channels.
    std::array<float, 8> frame;
    for (std::int64_t i = 0; i < count && !order.empty(); ++i)
        for (std::copy_n(samples, order.size(), frame.begin()); const int sourceChannel : order)
            *samples++ = frame[static_cast<std::size_t>(sourceChannel)];
    return count;
}

/// Reads frames and converts them to the sample rate and the number of channels of the first stream.
std::int64_t VoOggSoundDecoder::ReadResampled(float* samples, std::int64_t frames) {
    const double step =
        static_cast<double>(currentStream_->decoder.GetFormat().sampleRate) / format_.sampleRate;
    // From 22050 to 44100 Hz, `step` is 0.5, and every second output frame needs a new input
    // frame. `fraction_` persists between calls, so that blocks join seamlessly.
    for (std::int64_t count = 0; count < frames; ++count, fraction_ += step) {
        for (; fraction_ >= 1; --fraction_)
            if (!ReadNextFrame())
                return count;
        VoCubicInterpolator interpolator;
        interpolator.SetPosition(0, 1, fraction_);
        for (const auto& channel : neighborSamples_)
            interpolator.Interpolate(channel.data(), samples++, 1);
    }
    return frames;
}

bool VoOggSoundDecoder::ReadNextFrame() {
    constexpr int kMaxFramesPastEnd = 2; // interpolation up to the last frame needs two more frames
    frame_.assign(static_cast<std::size_t>(currentStream_->decoder.GetFormat().channels), 0.0F);
    // `frame_` stays silent past the end. The third failed read ends the stream, and so does each
    // later one.
    if (ReadCurrentStream(frame_.data(), 1) == 0 && ++framesPastEnd_ > kMaxFramesPastEnd)
        return false;
    const float mean =
        std::accumulate(frame_.begin(), frame_.end(), 0.0F) / static_cast<float>(frame_.size());
    for (std::size_t i = 0; i < neighborSamples_.size(); ++i) {
        std::shift_left(neighborSamples_[i].begin(), neighborSamples_[i].end(), 1);
        // Stereo samples 0.2 and 0.6 become 0.4 in mono. A mono stream fills all channels.
        // Otherwise, channels are matched by index: surplus ones are dropped, missing ones silent.
        neighborSamples_[i].back() = neighborSamples_.size() == 1 ? mean
                                     : i < frame_.size()          ? frame_[i]
                                     : frame_.size() == 1         ? frame_[0]
                                                                  : 0.0F;
    }
    return true;
}
