#include "host/sound/sound_header.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace {

/// Reads numbers out of a file's header; what lies behind the end is 0.
class NumberReader {
public:
    explicit NumberReader(VoStream& file) : file_(file) {}

    template <std::size_t width>
    std::int64_t GetNumber(std::int64_t place, std::endian order = std::endian::big) {
        std::array<std::uint8_t, width> bytes{};
        file_.Seek(place);
        file_.ReadUpTo(std::as_writable_bytes(std::span(bytes)));
        if (order == std::endian::little)
            std::ranges::reverse(bytes);
        std::uint64_t number = 0;
        for (const std::uint8_t byte : bytes)
            number = number << 8 | byte;
        return static_cast<std::int64_t>(number);
    }
    bool Has(std::int64_t place, std::string_view name) {
        std::array<char, 4> bytes{};
        file_.Seek(place);
        file_.ReadUpTo(std::as_writable_bytes(std::span(bytes)));
        return std::string_view(bytes.data(), bytes.size()) == name;
    }

private:
    VoStream& file_;
};

VoSoundHeader ReadAU(NumberReader numbers, std::int64_t fileSize, std::endian order) {
    constexpr std::int64_t kToTheEnd = 0xFFFFFFFF, kLongest = std::numeric_limits<std::int32_t>::max();
    const std::int64_t start = numbers.GetNumber<4>(4, order), length = numbers.GetNumber<4>(8, order);
    if (length == kToTheEnd || (length == 0 && start >= fileSize))
        return {};
    const bool isOpen = length == 0 || (VoIsOpenLength(length) && start + length > fileSize);
    VoSoundHeader header{
        .end = isOpen ? VoSoundHeader::kNowhere : start + length, .lacksEnd = isOpen, .mendedPlace = 8};
    if (header.end > kLongest)
        header.mendedBytes.assign(4, std::byte{0xFF});
    return header;
}

VoSoundHeader ReadCAF(NumberReader numbers, std::int64_t fileSize) {
    constexpr int kChunkHeader = 12, kEditCount = 4, kMostChunks = 100'000;
    std::int64_t chunk = 8;
    for (int i = 0; i < kMostChunks && chunk + kChunkHeader < fileSize && !numbers.Has(chunk, "data"); ++i) {
        const std::int64_t length = numbers.GetNumber<8>(chunk + 4);
        if (length < 0 || length > fileSize)
            return {};
        chunk += kChunkHeader + length;
    }
    const std::int64_t length = numbers.GetNumber<8>(chunk + 4), rest = fileSize - chunk - kChunkHeader;
    // Some recorders begin with a sound of no length, which still has its number of edits.
    const bool isOpen = length == 0 || (length == kEditCount && rest > kEditCount);
    if (rest <= 0 || (!isOpen && length > 0 && length <= rest))
        return {};
    VoSoundHeader header{.lacksEnd = isOpen, .mendedPlace = chunk + 4};
    if (length > rest)
        header.end = chunk + kChunkHeader + length;
    for (int shift = 56; shift >= 0; shift -= 8)
        header.mendedBytes.push_back(static_cast<std::byte>(rest >> shift));
    return header;
}

/// Where such a file describes its samples by an extension, libsndfile takes them for whole numbers.
VoSoundHeader ReadWave64(NumberReader numbers, std::int64_t fileSize) {
    constexpr int kFormat = 40, kTag = 64, kRealTag = 88, kExtended = 0xFFFE;
    VoSoundHeader header;
    if (const std::int64_t end = numbers.GetNumber<8>(16, std::endian::little); end > fileSize)
        header.end = end;
    if (numbers.Has(kFormat, "fmt ") && numbers.GetNumber<2>(kTag, std::endian::little) == kExtended) {
        header.mendedPlace = kTag;
        for (const int place : {kRealTag, kRealTag + 1})
            header.mendedBytes.push_back(static_cast<std::byte>(numbers.GetNumber<1>(place)));
    }
    return header;
}

} // namespace

void VoSoundHeader::Mend(std::int64_t position, std::span<std::byte> bytes) const {
    for (std::size_t i = 0; i < mendedBytes.size(); ++i) {
        const std::int64_t at = mendedPlace + static_cast<std::int64_t>(i) - position;
        if (at >= 0 && at < std::ssize(bytes))
            bytes[static_cast<std::size_t>(at)] = mendedBytes[i];
    }
}

VoSoundHeader VoReadSoundHeader(VoStream& file) {
    constexpr std::int64_t kUnknown = 0x7F000000; // and above: what programs claim that write to a pipe
    constexpr int kChunkHeader = 8;
    const std::int64_t fileSize = file.GetSize();
    NumberReader numbers(file);
    VoSoundHeader header;
    if (numbers.Has(0, "FORM"))
        header.end = numbers.GetNumber<4>(4) + kChunkHeader;
    else if (numbers.Has(0, "RIFF"))
        header.end = numbers.GetNumber<4>(4, std::endian::little) + kChunkHeader;
    else if (numbers.Has(0, "riff"))
        header = ReadWave64(numbers, fileSize);
    else if (numbers.Has(0, ".snd"))
        return ReadAU(numbers, fileSize, std::endian::big);
    else if (numbers.Has(0, "dns."))
        return ReadAU(numbers, fileSize, std::endian::little);
    else if (numbers.Has(0, "caff"))
        return ReadCAF(numbers, fileSize);
    if (header.end != VoSoundHeader::kNowhere && header.end > fileSize && header.end >= kUnknown) {
        header.end = VoSoundHeader::kNowhere;
        header.lacksEnd = true;
    }
    return header;
}
