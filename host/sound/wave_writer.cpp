#include "host/sound/wave_writer.h"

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
        for (std::size_t i = 0; i < sizeof(Number); ++i)
            bytes_.push_back(static_cast<std::byte>(value >> 8 * i));
        return *this;
    }
    std::vector<std::byte> Take() { return std::move(bytes_); }

private:
    std::vector<std::byte> bytes_;
};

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
    const bool isLong = size + kHeaders >= kUnknownSize;
    const auto shorten = [&](std::uint64_t value) { return isLong || !frames ? kUnknownSize : value; };

    Header header;
    header.Text(isLong ? "RF64" : "RIFF").Add<std::uint32_t>(shorten(kHeaders + size)).Text("WAVE");
    header.Text(isLong ? "ds64" : "JUNK").Add<std::uint32_t>(kLongSizes);
    for (const std::uint64_t value : {kHeaders + size, size, count})
        header.Add<std::uint64_t>(isLong ? value : 0);
    header.Add<std::uint32_t>(0);
    header.Text("fmt ").Add<std::uint32_t>(kFormat);
    header.Add<std::uint16_t>(kFloatSamples).Add<std::uint16_t>(channels);
    header.Add<std::uint32_t>(rate).Add<std::uint32_t>(rate * frameSize);
    header.Add<std::uint16_t>(frameSize).Add<std::uint16_t>(8 * sizeof(float)).Add<std::uint16_t>(0);
    header.Text("fact").Add<std::uint32_t>(kFrameCount).Add<std::uint32_t>(shorten(count));
    header.Text("data").Add<std::uint32_t>(shorten(size));
    return header.Take();
}

VoWaveWriter::VoWaveWriter(const std::string& path, int channels, int sampleRate,
                           std::optional<std::int64_t> frames, bool isLive)
    : channels_(channels), sampleRate_(sampleRate), file_(path, isLive),
      header_(MakeHeader(file_.CanRewrite() ? std::nullopt : frames)) {} // a file learns it in the end

VoWaveWriter::~VoWaveWriter() {
    try {
        if (frames_ > 0)
            file_.Rewrite(MakeHeader(frames_));
    } catch (const VoException&) {
        // The disk is why it isn't complete.
    }
}

void VoWaveWriter::Write(const VoSound& part) {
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
    frames_ += part.GetLength();
}

void VoWaveWriter::Close() {
    file_.Write(header_);
    file_.Rewrite(MakeHeader(frames_)); // until then a file leaves its length open
    file_.Close();
}

void VoWriteWaveFile(const std::string& path, const VoSound& sound) {
    VoCheckOutput(path, VoFileKind::kSound);
    VoWaveWriter file(path, sound.GetChannelCount(), sound.sampleRate, sound.GetLength());
    file.Write(sound);
    file.Close();
}
