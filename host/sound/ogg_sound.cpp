/*
 * Splits an Ogg file into pieces and plays them as one sound. OpenNext walks from page to page to
 * find where a piece ends, then opens a decoder for that range. Read takes samples from the
 * current piece and opens the next one when no more come. Pieces in the format of the first need
 * only ReadPiece, while ReadOther converts the rate and channels of others, with frames from
 * TakeFrame.
 */
#include "host/sound/ogg_sound.h"

#include "audio/dsp/cubic.h"

#include <algorithm>
#include <numeric>
#include <optional>
#include <string_view>

namespace {

// The offsets count from the start of the file. The end is calculated from the header, so it can
// lie behind the end of a cut file.
struct Page {
    std::int64_t start, end;
    bool isFirst, isLast; ///< of a stream
};

/// The first page from there on.
std::optional<Page> FindPage(VoStream& file, std::int64_t from) {
    constexpr std::size_t kHeader = 27, kLongestHeader = kHeader + 255;
    std::array<char, 4096> bytes;
    for (;;) {
        file.Seek(from);
        const std::string_view text(bytes.data(), file.ReadUpTo(std::as_writable_bytes(std::span(bytes))));
        const std::size_t place = text.find("OggS");
        if (place == text.npos && text.size() < bytes.size())
            return {};
        if (place == text.npos) {
            // Steps back three bytes to find a signature that is split between two blocks: a full
            // block of 4096 bytes advances by 4093.
            from += static_cast<std::int64_t>(text.size()) - 3;
            continue;
        }
        from += static_cast<std::int64_t>(place);
        // The header may continue behind this block, so it is read again with the signature at 0.
        // After a short block, nothing more would come.
        if (place > 0 && place + kLongestHeader > text.size() && text.size() == bytes.size())
            continue;
        const std::string_view page = text.substr(place);
        if (page.size() < kHeader)
            return {};
        const auto at = [&](std::size_t i) { return static_cast<std::uint8_t>(page[i]); };
        // Byte 26 is the number of size entries, whose sum is the size of the content. With the
        // entries 255 and 45, the page takes 27 + 2 + 300 = 329 bytes.
        const std::string_view sizes = page.substr(kHeader, at(26));
        const std::int64_t size =
            std::accumulate(sizes.begin(), sizes.end(), std::int64_t{0}, [](std::int64_t sum, char part) {
                return sum + static_cast<std::uint8_t>(part);
            });
        return Page{from, from + static_cast<std::int64_t>(kHeader + sizes.size()) + size, (at(5) & 2) != 0,
                    (at(5) & 4) != 0};
    }
}

std::optional<Page> FindNextPage(VoStream& file, const Page& page) {
    const auto next = FindPage(file, page.end);
    // The rest of one that was cut may be missing.
    return next && next->start == page.end ? next : FindPage(file, page.start + 1);
}

/// Vorbis and Opus put the centre between left and right, and the deep one last.
std::span<const int> GetOrder(VoStream& piece, int channels) {
    static constexpr int kThree[] = {0, 2, 1}, kFive[] = {0, 2, 1, 3, 4}, kSix[] = {0, 2, 1, 5, 3, 4},
                         kSeven[] = {0, 2, 1, 6, 5, 3, 4}, kEight[] = {0, 2, 1, 7, 5, 6, 3, 4};
    // The index is the number of channels. Each order lists the decoded channel for each place in
    // the output: of six channels, place 3 gets channel 5.
    static constexpr std::span<const int> kOrders[] = {{}, {}, {}, kThree, {}, kFive, kSix, kSeven, kEight};
    std::array<char, 47> start{};
    const std::int64_t position = piece.GetPosition();
    piece.Seek(0);
    piece.ReadUpTo(std::as_writable_bytes(std::span(start)));
    piece.Seek(position);
    // A FLAC has them in order, and an Opus may have channels that are no loudspeakers.
    const std::string_view kind(start.data() + 28, 8);
    const bool isSurround = kind.starts_with("\1vorbis") || (kind == "OpusHead" && start[46] == 1);
    return isSurround && channels < std::ssize(kOrders) ? kOrders[channels] : std::span<const int>();
}

} // namespace

VoOggSound::VoOggSound(VoStream& file) : file_(file) {
    if (!OpenNext())
        return;
    format_ = piece_->sound.GetFormat();
    if (next_ < 0)
        length_ = piece_->sound.GetLength();
    claimedLength_ = length_.value_or(0);
}

bool VoOggSound::OpenNext() {
    while (next_ >= 0) {
        auto page = FindPage(file_, next_);
        if (!page)
            break;
        const std::int64_t start = page->start;
        Page last = *page;
        // Several streams can begin side by side, so a first page starts another piece only after
        // a page that isn't a first one.
        for (bool hasSound = false; page && !(page->isFirst && hasSound); page = FindNextPage(file_, last)) {
            last = *page;
            hasSound = hasSound || !last.isFirst;
        }
        next_ = page ? page->start : -1;
        if (state_ == State::kWhole && (!last.isLast || last.end > file_.GetSize()))
            state_ = State::kBroken;
        file_.Seek(start);
        auto piece = std::make_unique<Piece>(file_, (page ? next_ : file_.GetSize()) - start);
        if (const int channels = piece->sound.GetFormat().channels; channels > 0) {
            piece->order = GetOrder(piece->stream, channels);
            piece_ = std::move(piece);
            around_.assign(static_cast<std::size_t>(format_.channels), {});
            // Makes ReadOther take three frames before its first output. The first frame then is
            // the second of the four in around_, where a way_ of 0 reads.
            way_ = 3;
            silence_ = 0;
            return true;
        }
        state_ = State::kWithGaps;
    }
    return false;
}

std::int64_t VoOggSound::Read(float* samples, std::int64_t frames) {
    std::int64_t count = 0;
    do {
        const bool isLikeFirst = piece_->sound.GetFormat() == format_;
        count = isLikeFirst ? ReadPiece(samples, frames) : ReadOther(samples, frames);
        if (piece_->sound.GetState() == State::kDamaged)
            state_ = State::kDamaged;
    } while (count == 0 && state_ != State::kDamaged && OpenNext());
    return count;
}

std::int64_t VoOggSound::ReadPiece(float* samples, std::int64_t frames) {
    const std::int64_t count = piece_->sound.Read(samples, frames);
    const std::span<const int> order = piece_->order;
    // The samples are reordered in place, so each frame is copied before it is overwritten.
    std::array<float, 8> frame;
    for (std::int64_t i = 0; i < count && !order.empty(); ++i)
        for (std::copy_n(samples, order.size(), frame.begin()); const int place : order)
            *samples++ = frame[static_cast<std::size_t>(place)];
    return count;
}

/// Reads between the frames, as sounds are played at another pitch.
std::int64_t VoOggSound::ReadOther(float* samples, std::int64_t frames) {
    // Frames of the piece per frame of output: 0.5 from 22050 to 44100 Hz.
    const double step = static_cast<double>(piece_->sound.GetFormat().sampleRate) / format_.sampleRate;
    for (std::int64_t count = 0; count < frames; ++count, way_ += step) {
        for (; way_ >= 1; --way_)
            if (!TakeFrame())
                return count;
        VoPlaces place;
        place.Set(0, 1, way_);
        for (const auto& channel : around_)
            place.Read(channel.data(), samples++, 1);
    }
    return frames;
}

bool VoOggSound::TakeFrame() {
    // Two silent frames move the last real one from the fourth place in around_ to the second, so
    // that it is still played. The third attempt ends the piece.
    constexpr int kBehind = 2; // of the last frame
    frame_.assign(static_cast<std::size_t>(piece_->sound.GetFormat().channels), 0.0F);
    if (ReadPiece(frame_.data(), 1) == 0 && ++silence_ > kBehind)
        return false;
    const float mean =
        std::accumulate(frame_.begin(), frame_.end(), 0.0F) / static_cast<float>(frame_.size());
    for (std::size_t i = 0; i < around_.size(); ++i) {
        std::shift_left(around_[i].begin(), around_[i].end(), 1);
        // A single output channel gets the mean, and a mono piece fills every channel. Otherwise
        // surplus channels are dropped and absent ones stay silent.
        around_[i].back() = around_.size() == 1  ? mean
                            : i < frame_.size()  ? frame_[i]
                            : frame_.size() == 1 ? frame_[0]
                                                 : 0.0F;
    }
    return true;
}
