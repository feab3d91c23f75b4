/*
 * Finds MPEG audio in a stream and feeds it to mpg123 in blocks, one frame at a time. The
 * constructor locates the audio and reads the first frame, which fixes the output format. From
 * then on, both decoding and measuring go through ReadNextFrame, which feeds blocks until a frame
 * is complete and then compares its position with the end of the previous one. The most recent
 * input is kept as well, so that the bytes around a frame can tell sound from tags, gaps and stray
 * data. Measuring uses up the stream, so decoding afterwards needs a new decoder.
 */
#include "audio/files/mpeg_decoder.h"

#include "audio/files/program_stream.h"
#include "audio/files/riff_chunk_reader.h"
#include "core/error/exception.h"
#include "core/stream/size_stream.h"

#include <algorithm>
#include <array>
#include <mpg123.h>
#include <string_view>

namespace {

/// Throws an exception if the stream begins with AAC sound or an MP4 header. Such files are often named .mp3
/// by mistake. Their data also contains bytes that look like MPEG audio, and would be played as short noise.
void ThrowIfAAC(VoStream& stream) {
    const std::int64_t start = stream.GetPosition();
    // The zeros make a file with fewer than 8 bytes fail both tests.
    std::array<std::uint8_t, 8> bytes{};
    stream.ReadUntilFull(std::as_writable_bytes(std::span(bytes)));
    stream.Seek(start);
    // The mask keeps the sync bits and the two layer bits, which are 0 in AAC. FF F1 gives F0 and
    // is rejected, while the FF FB of an MP3 frame gives F2 and passes.
    const bool isAAC = bytes[0] == 0xFF && (bytes[1] & 0xF6) == 0xF0;
    if (isAAC || std::ranges::equal(std::span(bytes).subspan(4), std::string_view("ftyp")))
        VoThrowInvalidFile("Error initializing MPEG decoder.");
}

} // namespace

void VoMPEGDecoder::Deleter::operator()(mpg123_handle_struct* decoder) const {
    mpg123_delete(decoder);
}

VoMPEGDecoder::VoMPEGDecoder(VoStream& stream, SampleFormat sampleFormat)
    : stream_(stream), sampleFormat_(sampleFormat), decoder_(mpg123_new(nullptr, nullptr)) {
    FindAudioStart();
    const int flags = MPG123_QUIET | (sampleFormat == SampleFormat::kFloat ? MPG123_FORCE_FLOAT : 0);
    // Removes mpg123's limit for the search for the next frame, so that the decoder can skip large damaged
    // areas. `FeedDecoder` limits the search instead.
    if (!decoder_ || mpg123_param(decoder_.get(), MPG123_ADD_FLAGS, flags, 0) != MPG123_OK ||
        mpg123_param(decoder_.get(), MPG123_RESYNC_LIMIT, -1, 0) != MPG123_OK ||
        mpg123_open_feed(decoder_.get()) != MPG123_OK)
        VoThrowInvalidFile("Error initializing MPEG decoder.");
    // Only ReadFormat sets the channel count, so the loop ends at the first frame with a known
    // format. That frame isn't decoded here; isFramePending_ makes the first call of Decode
    // deliver it.
    while (channelCount_ == 0)
        if (!ReadNextFrame())
            VoThrowInvalidFile("Error initializing MPEG decoder.");
    // mpg123_length returns a negative error code if the length is unknown, which becomes 0 here.
    declaredLength_ = std::max<std::int64_t>(mpg123_length(decoder_.get()), 0);
}

void VoMPEGDecoder::FindAudioStart() {
    constexpr std::array<std::uint8_t, 4> kPackStart{0, 0, 1, 0xBA};
    const std::int64_t start = stream_.GetPosition();
    std::array<std::uint8_t, 12> header{};
    stream_.ReadUntilFull(std::as_writable_bytes(std::span(header)));
    const auto startsWith = [&](std::string_view text) {
        return std::equal(text.begin(), text.end(), header.begin());
    };
    if (startsWith("RIFF")) {
        // The 12 bytes just read are the RIFF file header, so the stream already stands where the
        // chunk reader must start.
        VoRIFFChunkReader chunks(stream_);
        do {
            if (!chunks.MoveToNextChunk())
                VoThrowInvalidFile("Invalid MPEG header in WAVe file.");
        } while (!chunks.IsAtChunk("data"));
        const std::int64_t size = chunks.GetChunkLength().value_or(0),
                           remaining = stream_.GetSize() - stream_.GetPosition();
        // A size of 0 means that the recording program was interrupted. The sound then extends to the end of
        // the file.
        payload_ = std::make_unique<VoSizeStream>(stream_, size > 0 ? size : remaining, false);
        return;
    }
    std::int64_t headerSize = 0;
    if (startsWith("INFO"))
        headerSize = 8 + (std::int64_t{header[4]} << 24 | header[5] << 16 | header[6] << 8 | header[7]);
    else if (startsWith("ID3"))
        headerSize = 10 + (std::int64_t{header[6]} << 21 | header[7] << 14 | header[8] << 7 | header[9]);
    stream_.Seek(start + headerSize);
    ThrowIfAAC(stream_);
    // This tests the first bytes of the stream, not those after a tag. At a match headerSize is 0,
    // so the stream is back at the pack that the extractor must read first.
    if (std::equal(kPackStart.begin(), kPackStart.end(), header.begin())) {
        payload_ = std::make_unique<VoProgramStreamAudio>(stream_);
        if (payload_->IsEndOfStream())
            VoThrowInvalidFile("MPEG stream header error.");
    }
}

bool VoMPEGDecoder::FeedDecoder() {
    constexpr std::size_t kMaxGapSize = 64 << 20; // bytes without sound, after which the search stops
    std::array<std::uint8_t, 16384> buffer;
    const std::size_t size =
        (payload_ ? *payload_ : stream_).ReadUntilFull(std::as_writable_bytes(std::span(buffer)));
    // ReadNextFrame resets the count at each frame, so the limit applies to one gap and not to the
    // whole file.
    if (size == 0 || (bytesSinceFrame_ += size) > kMaxGapSize)
        return false;
    // Keeps at most one block of old input before the new one is added. A header or tag that
    // straddles two blocks can thus still be examined.
    input_.erase(0, input_.size() - std::min(input_.size(), buffer.size()));
    input_.append(buffer.begin(), buffer.begin() + size);
    inputEnd_ += static_cast<std::int64_t>(size);
    // A long tag can fill more than the two kept blocks. Its beginning is therefore looked for
    // after each block and remembered until DetectGap uses it.
    isAfterTag_ = isAfterTag_ || IsTagAt(frameEnd_);
    if (mpg123_feed(decoder_.get(), buffer.data(), size) != MPG123_OK)
        VoThrowInvalidFile("Error decompressing MPEG stream.");
    return true;
}

std::string_view VoMPEGDecoder::GetInputAt(std::int64_t position) const {
    // Positions count from the first byte fed to the decoder, like those of mpg123. After blocks
    // of 16384, 16384 and 7232 bytes, inputEnd_ is 40000 and input_ holds the bytes from 16384 on.
    // Position 39000 then gives the last 1000 bytes, and position 10000 gives nothing.
    const std::int64_t size = inputEnd_ - position;
    return size >= 0 && size <= std::ssize(input_) ? std::string_view(input_).substr(input_.size() - size)
                                                   : std::string_view();
}

bool VoMPEGDecoder::IsTagAt(std::int64_t position) const {
    constexpr std::string_view kNames[] = {"TAG", "ID3", "APETAGEX", "LYRICSBEGIN"};
    const std::string_view input = GetInputAt(position);
    return std::ranges::any_of(kNames, [&](std::string_view name) { return input.starts_with(name); });
}

bool VoMPEGDecoder::IsFollowedByFrame() const {
    constexpr int kSampleRateMask = 0x0C;
    const std::string_view frame = GetInputAt(frameStart_), next = GetInputAt(frameEnd_);
    // The third byte also holds the bit rate and the padding bit, which may change from frame to
    // frame, so only its sample rate bits count. 90 and 92 (hexadecimal) match, 90 and 94 don't.
    return frame.size() > 2 && next.size() > 2 && frame.substr(0, 2) == next.substr(0, 2) &&
           (frame[2] & kSampleRateMask) == (next[2] & kSampleRateMask);
}

bool VoMPEGDecoder::ReadNextFrame() {
    int result = mpg123_framebyframe_next(decoder_.get());
    while (result == MPG123_NEED_MORE && FeedDecoder())
        result = mpg123_framebyframe_next(decoder_.get());
    if (result == MPG123_NEED_MORE)
        return false;
    // This result also means that a frame was read. The format must be stored before DetectGap,
    // which compares the frame's rate with it.
    if (result == MPG123_NEW_FORMAT)
        ReadFormat();
    else if (result != MPG123_OK)
        VoThrowInvalidFile(channelCount_ == 0 ? "Error initializing MPEG decoder."
                                              : "Error decompressing MPEG stream.");
    bytesSinceFrame_ = 0;
    DetectGap();
    return true;
}

void VoMPEGDecoder::ReadFormat() {
    int encoding = 0;
    mpg123_getformat(decoder_.get(), &sampleRate_, &channelCount_, &encoding);
    // Clears mpg123's list of permitted output formats, so that the one added next is its only
    // choice for later frames.
    mpg123_format_none(decoder_.get());
    if (mpg123_format(decoder_.get(), sampleRate_, channelCount_,
                      sampleFormat_ == SampleFormat::kFloat ? MPG123_ENC_FLOAT_32 : MPG123_ENC_SIGNED_16) !=
        MPG123_OK)
        VoThrowInvalidFile("Error decompressing MPEG stream.");
}

void VoMPEGDecoder::DetectGap() {
    mpg123_frameinfo frame{};
    mpg123_info(decoder_.get(), &frame);
    const std::int64_t expected = frameEnd_;
    // The stored flag is used up here, so that a tag excuses only the gap directly after it.
    const bool isTag = std::exchange(isAfterTag_, false) || IsTagAt(expected);
    frameStart_ = mpg123_framepos(decoder_.get());
    frameEnd_ = frameStart_ + frame.framesize;
    // Before the first frame, the expected position is 0, so data skipped at the start isn't a
    // gap.
    const bool isAfterGap = frameStart_ > expected && expected > 0;
    const bool isLast = GetInputAt(frameEnd_).size() < 3 || IsTagAt(frameEnd_);
    // If the last frame ended at 1000 and this one starts at 1300, it needs a matching header at
    // its own end to count as sound. Where fewer than 3 bytes or a tag follow, that can't be
    // checked, and the frame is accepted.
    isFalseFrame_ = isAfterGap && !isLast && !IsFollowedByFrame();
    hasGaps_ = hasGaps_ || (isAfterGap && !isFalseFrame_ && !isTag);
    isUniform_ = isUniform_ && !isFalseFrame_ && frame.rate == sampleRate_;
}

bool VoMPEGDecoder::IsTruncated() const {
    constexpr std::size_t kMaxPaddingSize = 1 << 16;
    // After the end, a matching header behind the last frame belongs to a frame that never became
    // complete. Otherwise the unused input decides: four blocks of 16384 bytes still pass as
    // padding, more don't, unless a tag explains them.
    return IsFollowedByFrame() || (bytesSinceFrame_ > kMaxPaddingSize && !isAfterTag_);
}

std::span<const std::byte> VoMPEGDecoder::Decode() {
    unsigned char* samples = nullptr;
    std::size_t size = 0;
    // Frames that give no samples, including false ones, are passed over, so an empty result can
    // only mean the end.
    while (size == 0 && (std::exchange(isFramePending_, false) || ReadNextFrame()))
        if (!isFalseFrame_ &&
            mpg123_framebyframe_decode(decoder_.get(), nullptr, &samples, &size) != MPG123_OK)
            VoThrowInvalidFile("Error decompressing MPEG stream.");
    return std::as_bytes(std::span(samples, size));
}

std::int64_t VoMPEGDecoder::EstimateLength() {
    while (ReadNextFrame()) {
    }
    // mpg123 also counts frames that are read but not decoded, so its position at the end serves
    // as the length.
    return mpg123_tell(decoder_.get());
}

std::optional<std::int64_t> VoMPEGDecoder::MeasureLength() {
    const std::int64_t length = EstimateLength();
    // Decode leaves out false frames and converts those with another rate, so in both cases the
    // count of samples would differ from what it delivers.
    return isUniform_ ? std::optional(length) : std::nullopt;
}
