/*
 * Writes float WAVE part by part, to a file or a pipe. The constructor prepares a header, the
 * first `Write` sends it along with its samples, and `Close` replaces it by one with the final
 * length. That works because every header has the same size, whether the sound is short, long or
 * of unknown length. `frames_` counts what has been written, and from it the methods that keep a
 * beginning tell what there is to save.
 */
#include "host/wave_writer.h"

#include "core/error/exception.h"

#include <algorithm>
#include <bit>
#include <string_view>
#include <utility>

namespace {

/// Builds the start of a file.
class Header {
public:
    Header& Text(std::string_view text) {
        for (const char letter : text)
            bytes_.push_back(static_cast<std::byte>(letter));
        return *this;
    }
    template <class Number>
    Header& Add(std::uint64_t value) {
        // Lowest byte first, as WAVE wants it: 0x1234 as a 16-bit number becomes 0x34, 0x12. Bytes
        // that `Number` has no room for are dropped.
        for (std::size_t i = 0; i < sizeof(Number); ++i)
            bytes_.push_back(static_cast<std::byte>(value >> 8 * i));
        return *this;
    }
    std::vector<std::byte> Take() { return std::move(bytes_); }

private:
    std::vector<std::byte> bytes_;
};

// In a RIFF this leaves the length open; in an RF64 it refers the reader to the "ds64" chunk.
constexpr std::uint64_t kUnknownSize = 0xFFFFFFFF;
constexpr std::uint64_t kLongSizes = 28, kFormat = 18, kFrameCount = 4;
/// Everything between the file's own size and the samples.
constexpr std::uint64_t kHeaders = 4 + 8 + kLongSizes + 8 + kFormat + 8 + kFrameCount + 8;

} // namespace

/// There is always room for long sizes, which only then mean something.
std::vector<std::byte> VoWaveWriter::MakeHeader(std::optional<std::int64_t> frames) const {
    constexpr int kFloatSamples = 3;
    const auto channels = static_cast<std::uint64_t>(channels_),
               rate = static_cast<std::uint64_t>(sampleRate_);
    const std::uint64_t frameSize = channels * sizeof(float);
    const auto count = static_cast<std::uint64_t>(frames.value_or(0));
    const std::uint64_t size = count * frameSize;
    // `kHeaders` is 86, so with 8 bytes a frame 536870901 frames still make a RIFF (4294967294
    // bytes), and one more makes an RF64.
    const bool isLong = size + kHeaders >= kUnknownSize;
    const auto shorten = [&](std::uint64_t value) { return isLong || !frames ? kUnknownSize : value; };

    Header header;
    header.Text(isLong ? "RF64" : "RIFF").Add<std::uint32_t>(shorten(kHeaders + size)).Text("WAVE");
    header.Text(isLong ? "ds64" : "JUNK").Add<std::uint32_t>(kLongSizes);
    for (const std::uint64_t value : {kHeaders + size, size, count})
        header.Add<std::uint64_t>(isLong ? value : 0);
    // The length of the table in "ds64", which stays empty. With the three 64-bit numbers it fills
    // the 28 bytes of `kLongSizes`.
    header.Add<std::uint32_t>(0);
    header.Text("fmt ").Add<std::uint32_t>(kFormat);
    header.Add<std::uint16_t>(kFloatSamples).Add<std::uint16_t>(channels);
    header.Add<std::uint32_t>(rate).Add<std::uint32_t>(rate * frameSize);
    // The last number is the size of the format's extension: none.
    header.Add<std::uint16_t>(frameSize).Add<std::uint16_t>(8 * sizeof(float)).Add<std::uint16_t>(0);
    header.Text("fact").Add<std::uint32_t>(kFrameCount).Add<std::uint32_t>(shorten(count));
    header.Text("data").Add<std::uint32_t>(shorten(size));
    return header.Take();
}

// The order of the members matters: `header_` is made with the channels and the rate, and after
// asking `file_`, so it must be declared behind them.
VoWaveWriter::VoWaveWriter(const std::string& path, int channels, int sampleRate,
                           std::optional<std::int64_t> frames)
    : channels_(channels), sampleRate_(sampleRate), file_(path),
      header_(MakeHeader(file_.CanRewrite() ? std::nullopt : frames)) {} // a file learns it in the end

void VoWaveWriter::Write(const VoSound& part) {
    // The samples go out as they lie in memory, but WAVE wants the lowest byte first.
    static_assert(std::endian::native == std::endian::little);
    interleaved_.resize(static_cast<std::size_t>(part.GetLength()) * part.channels.size());
    part.WriteFrames(interleaved_.data());
    const auto samples = std::as_bytes(std::span(interleaved_));
    if (header_.empty()) {
        file_.Write(samples);
    } else { // in one piece: there are readers of pipes that judge by the first one
        header_.resize(header_.size() + samples.size());
        std::ranges::copy(samples, header_.end() - samples.size());
        file_.Write(std::exchange(header_, {}));
    }
    // Counted only after writing, so a part whose writing raises isn't included.
    frames_ += part.GetLength();
}

void VoWaveWriter::WriteLength() {
    file_.Rewrite(MakeHeader(frames_));
}

void VoWaveWriter::Close(bool waitsForDisk) {
    // Still holds something only when there was no `Write` at all; the file then consists of a
    // header without samples.
    file_.Write(header_);
    WriteLength();
    file_.Close(waitsForDisk);
}

// Takes the number of whole frames from the count or the file's size, whichever says more, then
// tries in turn: a header with the length, the same after giving up some sound, and at last the
// header that is already there. With 8 bytes a frame, 8005 bytes behind the header make 1000
// frames, and the cut removes the other 5.
std::string VoWaveWriter::KeepBeginning() {
    const int frameSize = channels_ * static_cast<int>(sizeof(float));
    const std::int64_t headerSize = std::ssize(MakeHeader(frames_));
    // The disk may have taken some of the part that was the last.
    frames_ = std::max<std::int64_t>(frames_, (file_.GetSize() - headerSize) / frameSize);
    if (frames_ == 0 || !file_.CanRewrite())
        return {};
    const auto cut = [&] { file_.Cut(headerSize + frames_ * frameSize); };
    const auto keep = [&](bool tellsLength) -> std::string {
        try {
            if (tellsLength)
                file_.Rewrite(MakeHeader(frames_));
            cut();
            return file_.Keep(!tellsLength);
        } catch (const VoException&) {
            return {};
        }
    };
    if (std::string path = keep(true); !path.empty())
        return path;
    // Some disks never write over what is there: a full one has no room for a header until it gets some back.
    constexpr std::int64_t kMegabyte = 1 << 20;
    // Gives up a megabyte, but at most half of the sound: with 8 bytes a frame that is 131072
    // frames of a long one, and 500 of 1000.
    frames_ -= std::min<std::int64_t>(kMegabyte / frameSize, frames_ / 2);
    cut();
    std::string path = keep(true);
    return path.empty() ? keep(false) : path; // the first header leaves the length open
}

std::string VoWaveWriter::KeepBeginningAtOnce() {
    // Builds no header and cuts nothing, since another thread may be in the middle of `Write`; the
    // count is atomic for this reason.
    return frames_ > 0 && file_.CanRewrite() ? file_.KeepAtOnce() : "";
}

void VoWriteWaveFile(const std::string& path, const VoSound& sound) {
    VoCheckOutput(path, VoFileKind::kSound);
    // The length is passed at once, so that a pipe gets it in its header too.
    VoWaveWriter file(path, sound.GetChannelCount(), sound.sampleRate, sound.GetLength());
    file.Write(sound);
    file.Close();
}
