/*
 * Walks through the chunks of a WAVE file up to its first sample and works out the sample format
 * and the size of the sound. The format, "fact" and "ds64" chunks only count if they precede
 * "data", which ends the search. Everything read is appended to `bytes`, whose length therefore
 * also serves as the position in the stream.
 */
#include "host/sound/wave_start.h"

#include "host/sound/sound_header.h"

#include <cstring>
#include <string_view>

namespace {

/// What a chunk has there; 0 behind its end.
template <class Number>
Number NumberAt(std::span<const std::byte> chunk, std::size_t position) {
    Number number{};
    if (position + sizeof number <= chunk.size())
        std::memcpy(&number, chunk.data() + position, sizeof number);
    return number;
}

bool HasName(std::span<const std::byte> chunk, std::string_view name) {
    return chunk.size() >= name.size() && std::memcmp(chunk.data(), name.data(), name.size()) == 0;
}

} // namespace

VoWaveStart::Chunk VoWaveStart::Read(VoSoundStream& file, std::size_t count) {
    const std::size_t start = bytes.size();
    // Makes room for the full count, then cuts off what the file couldn't deliver, so the result
    // may be shorter. The next call may reallocate `bytes` and invalidate earlier spans.
    bytes.resize(start + count);
    bytes.resize(start + file.ReadUpTo(std::span(bytes).subspan(start)));
    return std::span(bytes).subspan(start);
}

void VoWaveStart::ReadFormat(Chunk chunk) {
    constexpr int kInteger = 1, kFloat = 3, kMPEG = 0x50, kMPEGLayer3 = 0x55, kExtensible = 0xFFFE;
    constexpr Samples kIntegers[] = {Samples::kNone, Samples::kUnsigned8, Samples::kInteger16,
                                     Samples::kInteger24, Samples::kInteger32};
    int tag = NumberAt<std::uint16_t>(chunk, 0);
    // The extensible format keeps the real tag at the start of its sub-format, at byte 24.
    if (tag == kExtensible)
        tag = NumberAt<std::uint16_t>(chunk, 24);
    channels = NumberAt<std::uint16_t>(chunk, 2);
    sampleRate = NumberAt<std::int32_t>(chunk, 4);
    // Some programs write a wrong size of frames, which nobody minds. Only 24 bits may have the room of 32.
    const int bits = NumberAt<std::uint16_t>(chunk, 14), room = NumberAt<std::uint16_t>(chunk, 12);
    // With 2 channels, 24 bits take 4 bytes if a frame has 8 bytes, otherwise 3; 12 bits are
    // rounded up to 2 bytes.
    const int width = channels == 0 ? 0 : bits == 24 && room == 4 * channels ? 4 : (bits + 7) / 8;
    frameSize = channels * width;
    samples = tag == kInteger && width <= 4 ? kIntegers[width]
              : tag == kFloat && width == 4 ? Samples::kFloat32
              : tag == kFloat && width == 8 ? Samples::kFloat64
                                            : Samples::kNone;
    isMPEG = tag == kMPEG || tag == kMPEGLayer3;
}

bool VoWaveStart::Find(VoSoundStream& file) {
    constexpr std::uint32_t kLongestChunk = 1 << 24;
    constexpr int kMostChunks = 100'000;
    const Chunk header = Read(file, 12);
    const bool isLong = HasName(header, "RF64");
    if ((!isLong && !HasName(header, "RIFF")) || header.size() < 12 || !HasName(header.subspan(8), "WAVE"))
        return false;
    // The declared size leaves out the first 8 bytes. A pipe's size of 0 keeps the size correction
    // below from applying.
    const std::int64_t end = std::int64_t{NumberAt<std::uint32_t>(header, 4)} + 8,
                       fileSize = file.IsPipe() ? 0 : file.GetSize();
    // Lengths have four bytes: of longer ones, some programs write what fits.
    constexpr std::int64_t kCarry = std::int64_t{1} << 32;
    // A file that is as long as it says is right.
    const auto isUnknown = [&](std::uint32_t length) {
        return VoIsOpenLength(length) && (file.IsPipe() || (fileSize - end) % kCarry != 0);
    };
    std::int64_t longSize = 0, frameCount = 0;
    for (int i = 0; i < kMostChunks && bytes.size() < 4 * kLongestChunk; ++i) {
        const Chunk head = Read(file, 8);
        const auto length = NumberAt<std::uint32_t>(head, 4);
        // Compares the names now, because reading the chunk's contents may invalidate `head`.
        const bool isFormat = HasName(head, "fmt "), isSizes = HasName(head, "ds64"),
                   isCount = HasName(head, "fact");
        if (HasName(head, "data") && head.size() == 8) {
            // Adds back lost multiples of 4 GB: if 1,000,000 bytes are declared and 4,296,000,000
            // remain, the result is 4,295,967,296.
            std::int64_t claimed = isLong ? longSize : length;
            if (const std::int64_t rest = fileSize - std::ssize(bytes);
                !isLong && length > 0 && rest > claimed)
                claimed += (rest - claimed) / kCarry * kCarry;
            // Others still say how many frames there are.
            const std::int64_t whole = frameCount * frameSize;
            // The frame count is only believed if it agrees in the lowest 32 bits: 1,073,741,924
            // frames of 4 bytes are 4,294,967,696 bytes, which matches a declared 400.
            if (!isLong && whole > claimed && (whole - claimed) % kCarry == 0)
                claimed = whole;
            isEmpty = claimed == 0;
            // Who has recorded nothing says so in both places.
            if (isEmpty ? !isLong && end < kVoOpenLength && end > std::ssize(bytes)
                        : claimed > 0 && (isLong || !isUnknown(length)))
                size = claimed;
            // Also false if no format chunk came before. The other fields stay filled, so `isMPEG`
            // can still be checked.
            return samples != Samples::kNone;
        }
        // Tested after "data", whose length may exceed this limit.
        if (head.size() < 8 || length > kLongestChunk)
            return false;
        // A padding byte follows a chunk of odd length: for 5 bytes, 6 are read.
        const Chunk chunk = Read(file, length + (length & 1));
        if (isFormat)
            ReadFormat(chunk);
        if (isCount)
            frameCount = NumberAt<std::uint32_t>(chunk, 0);
        if (isSizes)
            longSize = NumberAt<std::int64_t>(chunk, 8);
    }
    return false;
}
