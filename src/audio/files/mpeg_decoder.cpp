#include "audio/files/mpeg_decoder.h"

#include "audio/files/program_stream.h"
#include "audio/files/riff.h"
#include "core/error/exception.h"
#include "core/stream/size_stream.h"

#include <algorithm>
#include <array>
#include <mpg123.h>
#include <string_view>

void VoMPEGDecoder::Delete::operator()(mpg123_handle_struct* decoder) const {
    mpg123_delete(decoder);
}

VoMPEGDecoder::VoMPEGDecoder(VoStream& stream, Samples samples)
    : stream_(stream), samples_(samples), decoder_(mpg123_new(nullptr, nullptr)) {
    FindSound();
    const int flags = MPG123_QUIET | (samples == Samples::kFloat ? MPG123_FORCE_FLOAT : 0);
    // A damaged place costs no more than itself, however long it is.
    if (!decoder_ || mpg123_param(decoder_.get(), MPG123_ADD_FLAGS, flags, 0) != MPG123_OK ||
        mpg123_param(decoder_.get(), MPG123_RESYNC_LIMIT, -1, 0) != MPG123_OK ||
        mpg123_open_feed(decoder_.get()) != MPG123_OK)
        VoThrowInvalidFile("Error initializing MPEG decoder.");
    while (channelCount_ == 0)
        if (!Advance())
            VoThrowInvalidFile("Error initializing MPEG decoder.");
    claimedLength_ = std::max<std::int64_t>(mpg123_length(decoder_.get()), 0);
}

void VoMPEGDecoder::FindSound() {
    constexpr std::array<std::uint8_t, 4> kPackStart{0, 0, 1, 0xBA};
    const std::int64_t start = stream_.GetPosition();
    std::array<std::uint8_t, 12> header{};
    stream_.ReadUpTo(std::as_writable_bytes(std::span(header)));
    const auto startsWith = [&](std::string_view text) {
        return std::equal(text.begin(), text.end(), header.begin());
    };
    if (startsWith("RIFF")) {
        VoRIFFChunks chunk(stream_);
        do {
            if (!chunk.Next())
                VoThrowInvalidFile("Invalid MPEG header in WAVe file.");
        } while (!chunk.Is("data"));
        const std::int64_t size = chunk.GetLength().value_or(0),
                           rest = stream_.GetSize() - stream_.GetPosition();
        packed_ = std::make_unique<VoSizeStream>(stream_, size > 0 ? size : rest, false); // 0: never finished
        return;
    }
    std::int64_t skipped = 0;
    if (startsWith("INFO"))
        skipped = 8 + (std::int64_t{header[4]} << 24 | header[5] << 16 | header[6] << 8 | header[7]);
    else if (startsWith("ID3"))
        skipped = 10 + (std::int64_t{header[6]} << 21 | header[7] << 14 | header[8] << 7 | header[9]);
    stream_.Seek(start + skipped);
    if (std::equal(kPackStart.begin(), kPackStart.end(), header.begin())) {
        packed_ = std::make_unique<VoProgramStreamAudio>(stream_);
        if (packed_->IsEndOfStream())
            VoThrowInvalidFile("MPEG stream header error.");
    }
}

bool VoMPEGDecoder::Feed() {
    constexpr std::size_t kLongestGap = 64 << 20; ///< bytes without sound, behind which none is looked for
    std::array<std::uint8_t, 16384> piece;
    const std::size_t size =
        (packed_ ? *packed_ : stream_).ReadUpTo(std::as_writable_bytes(std::span(piece)));
    if (size == 0 || (silentBytes_ += size) > kLongestGap)
        return false;
    input_.erase(0, input_.size() - std::min(input_.size(), piece.size()));
    input_.append(piece.begin(), piece.begin() + size);
    inputEnd_ += static_cast<std::int64_t>(size);
    isBehindTag_ = isBehindTag_ || IsTag(frameEnd_);
    if (mpg123_feed(decoder_.get(), piece.data(), size) != MPG123_OK)
        VoThrowInvalidFile("Error decompressing MPEG stream.");
    return true;
}

std::string_view VoMPEGDecoder::GetInput(std::int64_t place) const {
    const std::int64_t size = inputEnd_ - place;
    return size >= 0 && size <= std::ssize(input_) ? std::string_view(input_).substr(input_.size() - size)
                                                   : std::string_view();
}

bool VoMPEGDecoder::IsTag(std::int64_t place) const {
    constexpr std::string_view kNames[] = {"TAG", "ID3", "APETAGEX", "LYRICSBEGIN"};
    const std::string_view input = GetInput(place);
    return std::ranges::any_of(kNames, [&](std::string_view name) { return input.starts_with(name); });
}

bool VoMPEGDecoder::IsFollowed() const {
    constexpr int kRate = 0x0C;
    const std::string_view frame = GetInput(frameStart_), next = GetInput(frameEnd_);
    return frame.size() > 2 && next.size() > 2 && frame.substr(0, 2) == next.substr(0, 2) &&
           (frame[2] & kRate) == (next[2] & kRate);
}

bool VoMPEGDecoder::Advance() {
    int result = mpg123_framebyframe_next(decoder_.get());
    while (result == MPG123_NEED_MORE && Feed())
        result = mpg123_framebyframe_next(decoder_.get());
    if (result == MPG123_NEED_MORE)
        return false;
    if (result == MPG123_NEW_FORMAT)
        TakeFormat();
    else if (result != MPG123_OK)
        VoThrowInvalidFile(channelCount_ == 0 ? "Error initializing MPEG decoder."
                                              : "Error decompressing MPEG stream.");
    silentBytes_ = 0;
    LookForGap();
    return true;
}

void VoMPEGDecoder::TakeFormat() {
    int encoding = 0;
    mpg123_getformat(decoder_.get(), &sampleRate_, &channelCount_, &encoding);
    mpg123_format_none(decoder_.get());
    if (mpg123_format(decoder_.get(), sampleRate_, channelCount_,
                      samples_ == Samples::kFloat ? MPG123_ENC_FLOAT_32 : MPG123_ENC_SIGNED_16) != MPG123_OK)
        VoThrowInvalidFile("Error decompressing MPEG stream.");
}

void VoMPEGDecoder::LookForGap() {
    mpg123_frameinfo frame{};
    mpg123_info(decoder_.get(), &frame);
    const std::int64_t expected = frameEnd_;
    const bool isTag = std::exchange(isBehindTag_, false) || IsTag(expected);
    frameStart_ = mpg123_framepos(decoder_.get());
    frameEnd_ = frameStart_ + frame.framesize;
    const bool isBehindGap = frameStart_ > expected && expected > 0;
    const bool isLast = GetInput(frameEnd_).size() < 3 || IsTag(frameEnd_);
    isNoise_ = isBehindGap && !isLast && !IsFollowed();
    hasGaps_ = hasGaps_ || (isBehindGap && !isNoise_ && !isTag);
    isEven_ = isEven_ && !isNoise_ && frame.rate == sampleRate_;
}

bool VoMPEGDecoder::IsCut() const {
    constexpr std::size_t kLongestPadding = 1 << 16;
    return IsFollowed() || (silentBytes_ > kLongestPadding && !isBehindTag_);
}

std::span<const std::byte> VoMPEGDecoder::Decode() {
    unsigned char* samples = nullptr;
    std::size_t size = 0;
    while (size == 0 && (std::exchange(isWaiting_, false) || Advance()))
        if (!isNoise_ && mpg123_framebyframe_decode(decoder_.get(), nullptr, &samples, &size) != MPG123_OK)
            VoThrowInvalidFile("Error decompressing MPEG stream.");
    return std::as_bytes(std::span(samples, size));
}

std::optional<std::int64_t> VoMPEGDecoder::Measure() {
    while (Advance()) {
    }
    return isEven_ ? std::optional<std::int64_t>(mpg123_tell(decoder_.get())) : std::nullopt;
}
