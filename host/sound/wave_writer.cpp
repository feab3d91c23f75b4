#include "host/sound/wave_writer.h"

#include "core/error/exception.h"

#include <algorithm>
#include <bit>
#include <string_view>
#include <utility>

namespace {

class HeaderBuilder {
public:
    HeaderBuilder& AddText(std::string_view text) {
        for (const char letter : text)
            bytes_.push_back(static_cast<std::byte>(letter));
        return *this;
    }
    template <class Number>
    HeaderBuilder& AddNumber(std::uint64_t value) {
        for (std::size_t i = 0; i < sizeof(Number); ++i)
            bytes_.push_back(static_cast<std::byte>(value >> 8 * i));
        return *this;
    }
    std::vector<std::byte> TakeBytes() { return std::move(bytes_); }

private:
    std::vector<std::byte> bytes_;
};

constexpr std::uint64_t kUnknownSize = 0xFFFFFFFF;
constexpr std::uint64_t kSizeChunkSize = 28, kFormatChunkSize = 18, kFrameCountChunkSize = 4;
/// The number of bytes between the field for the file size and the first sample.
constexpr std::uint64_t kHeaderSize =
    4 + 8 + kSizeChunkSize + 8 + kFormatChunkSize + 8 + kFrameCountChunkSize + 8;

} // namespace

/// Returns the header for a sound with the given number of frames, or with unknown length. The header always
/// has the same size: it contains space for the 64-bit sizes of RF64, even if they aren't needed.
std::vector<std::byte> VoWaveWriter::CreateHeader(std::optional<std::int64_t> frames) const {
    constexpr int kFloatFormat = 3;
    const auto channels = static_cast<std::uint64_t>(channels_),
               rate = static_cast<std::uint64_t>(sampleRate_);
    const std::uint64_t frameSize = channels * sizeof(float);
    const auto count = static_cast<std::uint64_t>(frames.value_or(0));
    const std::uint64_t size = count * frameSize;
    const bool isRF64 = size + kHeaderSize >= kUnknownSize;
    const auto getSizeField = [&](std::uint64_t value) { return isRF64 || !frames ? kUnknownSize : value; };

    HeaderBuilder header;
    header.AddText(isRF64 ? "RF64" : "RIFF")
        .AddNumber<std::uint32_t>(getSizeField(kHeaderSize + size))
        .AddText("WAVE");
    header.AddText(isRF64 ? "ds64" : "JUNK").AddNumber<std::uint32_t>(kSizeChunkSize);
    for (const std::uint64_t value : {kHeaderSize + size, size, count})
        header.AddNumber<std::uint64_t>(isRF64 ? value : 0);
    header.AddNumber<std::uint32_t>(0);
    header.AddText("fmt ").AddNumber<std::uint32_t>(kFormatChunkSize);
    header.AddNumber<std::uint16_t>(kFloatFormat).AddNumber<std::uint16_t>(channels);
    header.AddNumber<std::uint32_t>(rate).AddNumber<std::uint32_t>(rate * frameSize);
    header.AddNumber<std::uint16_t>(frameSize)
        .AddNumber<std::uint16_t>(8 * sizeof(float))
        .AddNumber<std::uint16_t>(0);
    header.AddText("fact")
        .AddNumber<std::uint32_t>(kFrameCountChunkSize)
        .AddNumber<std::uint32_t>(getSizeField(count));
    header.AddText("data").AddNumber<std::uint32_t>(getSizeField(size));
    return header.TakeBytes();
}

// If the header can be rewritten later, it contains no length until then. Otherwise the length would be wrong
// if the program ended too early.
VoWaveWriter::VoWaveWriter(const std::string& path, int channels, int sampleRate,
                           std::optional<std::int64_t> frames, bool isLive)
    : channels_(channels), sampleRate_(sampleRate), file_(path, isLive),
      pendingHeader_(CreateHeader(file_.CanRewriteHeader() ? std::nullopt : frames)) {}

VoWaveWriter::~VoWaveWriter() {
    try {
        if (writtenFrames_ > 0)
            file_.RewriteHeader(CreateHeader(writtenFrames_));
    } catch (const VoException&) {
        // Ignores the error, because a destructor must not throw an exception. For example, writing fails
        // again if the disk is full.
    }
}

void VoWaveWriter::Write(const VoSound& sound) {
    static_assert(std::endian::native == std::endian::little);
    interleaved_.resize(static_cast<std::size_t>(sound.GetLength()) * sound.channels.size());
    sound.CopyToInterleaved(interleaved_.data());
    const auto samples = std::as_bytes(std::span(interleaved_));
    if (pendingHeader_.empty()) {
        file_.Write(samples);
    } else {
        // Writes the header and the first samples in one call, because some programs detect the file type
        // from the first bytes that they read from a pipe.
        pendingHeader_.resize(pendingHeader_.size() + samples.size());
        std::ranges::copy(samples, pendingHeader_.end() - samples.size());
        file_.Write(std::exchange(pendingHeader_, {}));
    }
    writtenFrames_ += sound.GetLength();
}

void VoWaveWriter::Close() {
    file_.Write(pendingHeader_);
    file_.RewriteHeader(CreateHeader(writtenFrames_)); // now with the length
    file_.Close();
}

void VoWriteWaveFile(const std::string& path, const VoSound& sound) {
    VoValidateOutputFile(path, VoFileKind::kSound);
    VoWaveWriter writer(path, sound.GetChannelCount(), sound.sampleRate, sound.GetLength());
    writer.Write(sound);
    writer.Close();
}
