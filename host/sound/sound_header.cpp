#include "host/sound/sound_header.h"

#include "audio/files/riff_chunk_reader.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace {

/// Reads numbers and names from the header of a file. Bytes after the end of the file are read as 0.
class HeaderReader {
public:
    explicit HeaderReader(VoStream& file) : file_(file) {}

    template <std::size_t width>
    std::int64_t ReadNumber(std::int64_t offset, std::endian byteOrder = std::endian::big) {
        std::array<std::uint8_t, width> bytes{};
        file_.Seek(offset);
        file_.ReadUntilFull(std::as_writable_bytes(std::span(bytes)));
        if (byteOrder == std::endian::little)
            std::ranges::reverse(bytes);
        std::uint64_t number = 0;
        for (const std::uint8_t byte : bytes)
            number = number << 8 | byte;
        return static_cast<std::int64_t>(number);
    }
    bool HasNameAt(std::int64_t offset, std::string_view name) {
        std::array<char, 4> bytes{};
        file_.Seek(offset);
        file_.ReadUntilFull(std::as_writable_bytes(std::span(bytes)));
        return std::string_view(bytes.data(), bytes.size()) == name;
    }

private:
    VoStream& file_;
};

VoSoundHeader ReadAUHeader(HeaderReader reader, std::int64_t fileSize, std::endian byteOrder) {
    constexpr std::int64_t kUntilEndOfFile = 0xFFFFFFFF, kMaxEnd = std::numeric_limits<std::int32_t>::max();
    const std::int64_t soundOffset = reader.ReadNumber<4>(4, byteOrder),
                       length = reader.ReadNumber<4>(8, byteOrder);
    if (length == kUntilEndOfFile || (length == 0 && soundOffset >= fileSize))
        return {};
    const bool isUnfinished =
        length == 0 || (VoIsPlaceholderLength(length) && soundOffset + length > fileSize);
    VoSoundHeader header{.declaredFileSize =
                             isUnfinished ? VoSoundHeader::kUnknownSize : soundOffset + length,
                         .isUnfinished = isUnfinished,
                         .patchOffset = 8};
    if (header.declaredFileSize > kMaxEnd)
        header.patchBytes.assign(4, std::byte{0xFF});
    return header;
}

VoSoundHeader ReadCAFHeader(HeaderReader reader, std::int64_t fileSize) {
    constexpr int kChunkHeaderSize = 12, kEditCountSize = 4, kMaxChunks = 100'000;
    std::int64_t chunkOffset = 8;
    for (int i = 0; i < kMaxChunks && chunkOffset + kChunkHeaderSize < fileSize &&
                    !reader.HasNameAt(chunkOffset, "data");
         ++i) {
        const std::int64_t length = reader.ReadNumber<8>(chunkOffset + 4);
        if (length < 0 || length > fileSize)
            return {};
        chunkOffset += kChunkHeaderSize + length;
    }
    const std::int64_t length = reader.ReadNumber<8>(chunkOffset + 4),
                       availableLength = fileSize - chunkOffset - kChunkHeaderSize;
    // Some programs declare an empty sound while they record. The length of the chunk is then 0, or 4 if it
    // includes the edit count, which precedes the samples.
    const bool isUnfinished = length == 0 || (length == kEditCountSize && availableLength > kEditCountSize);
    if (availableLength <= 0 || (!isUnfinished && length > 0 && length <= availableLength))
        return {};
    VoSoundHeader header{.isUnfinished = isUnfinished, .patchOffset = chunkOffset + 4};
    if (length > availableLength)
        header.declaredFileSize = chunkOffset + kChunkHeaderSize + length;
    for (int shift = 56; shift >= 0; shift -= 8)
        header.patchBytes.push_back(static_cast<std::byte>(availableLength >> shift));
    return header;
}

/// Reads the header of a Wave64 file. If its format tag is "extensible", libsndfile reads all samples as
/// integers. The correction replaces this tag with the actual format.
VoSoundHeader ReadWave64Header(HeaderReader reader, std::int64_t fileSize) {
    constexpr int kFormatChunkOffset = 40, kFormatTagOffset = 64, kSubformatOffset = 88, kExtensible = 0xFFFE;
    VoSoundHeader header;
    if (const std::int64_t declaredSize = reader.ReadNumber<8>(16, std::endian::little);
        declaredSize > fileSize)
        header.declaredFileSize = declaredSize;
    if (reader.HasNameAt(kFormatChunkOffset, "fmt ") &&
        reader.ReadNumber<2>(kFormatTagOffset, std::endian::little) == kExtensible) {
        header.patchOffset = kFormatTagOffset;
        for (const int offset : {kSubformatOffset, kSubformatOffset + 1})
            header.patchBytes.push_back(static_cast<std::byte>(reader.ReadNumber<1>(offset)));
    }
    return header;
}

/// Reads the header of a WAVE file with compressed samples. Some recorders declare an empty sound while they
/// record. The correction replaces its length with a placeholder, so that libsndfile reads to the end of the
/// file.
VoSoundHeader ReadWaveHeader(VoStream& file) {
    constexpr int kFirstChunkOffset = 12;
    VoSoundHeader header{.declaredFileSize = HeaderReader(file).ReadNumber<4>(4, std::endian::little) + 8};
    file.Seek(kFirstChunkOffset);
    VoRIFFChunkReader chunks(file);
    while (chunks.MoveToNextChunk() && !chunks.IsAtChunk("data")) {
    }
    // If the declared size of the file includes more chunks after this one, the sound is really empty.
    const std::int64_t soundOffset = file.GetPosition();
    if (chunks.IsAtChunk("data") && chunks.GetChunkLength() == 0U && header.declaredFileSize <= soundOffset)
        header = {.isUnfinished = true,
                  .patchOffset = soundOffset - 4,
                  .patchBytes = std::vector<std::byte>(4, std::byte{0xFF})};
    return header;
}

} // namespace

void VoSoundHeader::ApplyPatch(std::int64_t position, std::span<std::byte> bytes) const {
    for (std::size_t i = 0; i < patchBytes.size(); ++i) {
        const std::int64_t index = patchOffset + static_cast<std::int64_t>(i) - position;
        if (index >= 0 && index < std::ssize(bytes))
            bytes[static_cast<std::size_t>(index)] = patchBytes[i];
    }
}

VoSoundHeader VoReadSoundHeader(VoStream& file) {
    // Programs that write to a pipe declare at least this size, because they don't know the real one.
    constexpr std::int64_t kMinPlaceholderSize = 0x7F000000;
    constexpr int kChunkHeaderSize = 8;
    const std::int64_t fileSize = file.GetSize();
    HeaderReader reader(file);
    VoSoundHeader header;
    if (reader.HasNameAt(0, "FORM"))
        header.declaredFileSize = reader.ReadNumber<4>(4) + kChunkHeaderSize;
    else if (reader.HasNameAt(0, "RIFF"))
        header = ReadWaveHeader(file);
    else if (reader.HasNameAt(0, "riff"))
        header = ReadWave64Header(reader, fileSize);
    else if (reader.HasNameAt(0, ".snd"))
        return ReadAUHeader(reader, fileSize, std::endian::big);
    else if (reader.HasNameAt(0, "dns."))
        return ReadAUHeader(reader, fileSize, std::endian::little);
    else if (reader.HasNameAt(0, "caff"))
        return ReadCAFHeader(reader, fileSize);
    if (header.declaredFileSize != VoSoundHeader::kUnknownSize && header.declaredFileSize > fileSize &&
        header.declaredFileSize >= kMinPlaceholderSize) {
        header.declaredFileSize = VoSoundHeader::kUnknownSize;
        header.isUnfinished = true;
    }
    return header;
}
