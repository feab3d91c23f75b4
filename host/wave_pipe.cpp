/*
 * Reads the start of a WAVE file from a pipe, chunk by chunk, up to the first sample. `Find`
 * checks the signature, then takes the head and the contents of each chunk through `Read`, and has
 * `ReadFormat` interpret the format. `Read` also collects everything in `bytes`, because the pipe
 * won't bring it again.
 */
#include "host/wave_pipe.h"

#include <cstring>
#include <string_view>

namespace {

/// What a chunk has there; 0 behind its end.
template <class Number>
Number NumberAt(std::span<const std::byte> chunk, std::size_t position) {
    Number number{};
    // A field that a short chunk lacks counts as 0, so `ReadFormat` needs no length checks of its
    // own.
    if (position + sizeof number <= chunk.size())
        std::memcpy(&number, chunk.data() + position, sizeof number);
    return number;
}

bool HasName(std::span<const std::byte> chunk, std::string_view name) {
    return chunk.size() >= name.size() && std::memcmp(chunk.data(), name.data(), name.size()) == 0;
}

} // namespace

// The answer points into `bytes`, so the next call may invalidate it when the vector grows. It is
// shorter than `count` when the pipe delivers less.
VoWavePipe::Chunk VoWavePipe::Read(VoSystemFile& pipe, std::size_t count) {
    const std::size_t start = bytes.size();
    bytes.resize(start + count);
    std::size_t got = 0;
    pipe.Read(std::span(bytes).subspan(start), got);
    bytes.resize(start + got);
    return std::span(bytes).subspan(start);
}

void VoWavePipe::ReadFormat(Chunk chunk) {
    constexpr int kInteger = 1, kFloat = 3, kExtensible = 0xFFFE;
    constexpr Samples kIntegers[] = {Samples::kNone, Samples::kUnsigned8, Samples::kInteger16,
                                     Samples::kInteger24, Samples::kInteger32};
    int tag = NumberAt<std::uint16_t>(chunk, 0);
    // The extensible format has the real tag in the first two bytes of its subformat, at offset
    // 24.
    if (tag == kExtensible)
        tag = NumberAt<std::uint16_t>(chunk, 24);
    channels = NumberAt<std::uint16_t>(chunk, 2);
    sampleRate = NumberAt<std::int32_t>(chunk, 4);
    frameSize_ = NumberAt<std::uint16_t>(chunk, 12);
    // Bytes per sample: a frame of 6 bytes with two channels gives 3, which selects `kInteger24`.
    // Without channels, or with a frame that they don't divide evenly, it is 0 and ends as
    // `kNone`.
    const int size = channels > 0 && frameSize_ % channels == 0 ? frameSize_ / channels : 0;
    samples = tag == kInteger && size <= 4 ? kIntegers[size]
              : tag == kFloat && size == 4 ? Samples::kFloat32
              : tag == kFloat && size == 8 ? Samples::kFloat64
                                           : Samples::kNone;
}

bool VoWavePipe::Find(VoSystemFile& pipe) {
    constexpr std::uint32_t kLongestChunk = 1 << 24;
    constexpr std::uint32_t kUnknown = 0x7FFFF000; // and above: what recorders claim that can't know it yet
    const Chunk file = Read(pipe, 12);
    const bool isLong = HasName(file, "RF64");
    if ((!isLong && !HasName(file, "RIFF")) || file.size() < 12 || !HasName(file.subspan(8), "WAVE"))
        return false;
    std::int64_t longSize = 0;
    for (;;) {
        const Chunk head = Read(pipe, 8);
        const auto length = NumberAt<std::uint32_t>(head, 4);
        // Determined now, because reading the contents may move the bytes that `head` refers to.
        const bool isFormat = HasName(head, "fmt "), isSizes = HasName(head, "ds64");
        if (HasName(head, "data")) {
            // An RF64 has its real length in the "ds64" chunk, which comes earlier. A length of 0
            // leaves `frames` empty, so the sound goes on to the end.
            const std::int64_t size = isLong ? longSize : length < kUnknown ? length : 0;
            // Known samples imply a frame size above 0, so the division below has a valid divisor.
            if (size > 0 && samples != Samples::kNone)
                frames = size / frameSize_;
            return samples != Samples::kNone;
        }
        if (head.size() < 8 || length > kLongestChunk)
            return false;
        // Chunks are padded to an even length: one of 5 bytes takes 6 in the pipe.
        const Chunk chunk = Read(pipe, length + (length & 1));
        if (isFormat)
            ReadFormat(chunk);
        if (isSizes)
            longSize = NumberAt<std::int64_t>(chunk, 8);
    }
}
