#include "host/sound/wave_header.h"

#include "host/sound/sound_header.h"

#include <cstring>
#include <string_view>

namespace {

/// Returns the number at `position`, or 0 if the chunk is too short.
template <class Number>
Number ReadNumberAt(std::span<const std::byte> chunk, std::size_t position) {
    Number number{};
    if (position + sizeof number <= chunk.size())
        std::memcpy(&number, chunk.data() + position, sizeof number);
    return number;
}

bool HasName(std::span<const std::byte> chunk, std::string_view name) {
    return chunk.size() >= name.size() && std::memcmp(chunk.data(), name.data(), name.size()) == 0;
}

} // namespace

VoWaveHeader::Chunk VoWaveHeader::ReadBytes(VoSoundStream& file, std::size_t count) {
    const std::size_t start = readBytes.size();
    readBytes.resize(start + count);
    readBytes.resize(start + file.ReadUntilFull(std::span(readBytes).subspan(start)));
    return std::span(readBytes).subspan(start);
}

void VoWaveHeader::ParseFormatChunk(Chunk chunk) {
    constexpr int kInteger = 1, kFloat = 3, kMPEG = 0x50, kMPEGLayer3 = 0x55, kExtensible = 0xFFFE;
    constexpr SampleFormat kIntegerFormats[] = {SampleFormat::kNone, SampleFormat::kUnsigned8,
                                                SampleFormat::kInteger16, SampleFormat::kInteger24,
                                                SampleFormat::kInteger32};
    int formatTag = ReadNumberAt<std::uint16_t>(chunk, 0);
    if (formatTag == kExtensible)
        formatTag = ReadNumberAt<std::uint16_t>(chunk, 24);
    channels = ReadNumberAt<std::uint16_t>(chunk, 2);
    sampleRate = ReadNumberAt<std::int32_t>(chunk, 4);
    // Computes the frame size, because some programs declare a wrong one. The declared size is only used to
    // detect 24-bit samples that are stored in 32 bits.
    const int bitsPerSample = ReadNumberAt<std::uint16_t>(chunk, 14),
              declaredFrameSize = ReadNumberAt<std::uint16_t>(chunk, 12);
    const int bytesPerSample = channels == 0 ? 0
                               : bitsPerSample == 24 && declaredFrameSize == 4 * channels
                                   ? 4
                                   : (bitsPerSample + 7) / 8;
    frameSize = channels * bytesPerSample;
    sampleFormat = formatTag == kInteger && bytesPerSample <= 4 ? kIntegerFormats[bytesPerSample]
                   : formatTag == kFloat && bytesPerSample == 4 ? SampleFormat::kFloat32
                   : formatTag == kFloat && bytesPerSample == 8 ? SampleFormat::kFloat64
                                                                : SampleFormat::kNone;
    isMPEGAudio = formatTag == kMPEG || formatTag == kMPEGLayer3;
}

bool VoWaveHeader::ReadToFirstSample(VoSoundStream& file) {
    constexpr std::uint32_t kMaxChunkSize = 1 << 24;
    constexpr int kMaxChunks = 100'000;
    const Chunk header = ReadBytes(file, 12);
    const bool isRF64 = HasName(header, "RF64");
    if ((!isRF64 && !HasName(header, "RIFF")) || header.size() < 12 || !HasName(header.subspan(8), "WAVE"))
        return false;
    const std::int64_t declaredEnd = std::int64_t{ReadNumberAt<std::uint32_t>(header, 4)} + 8,
                       fileSize = file.IsPipe() ? 0 : file.GetSize();
    // Sizes in the header have 32 bits. If a sound is longer than 4 GB, some programs write the lowest 32
    // bits of its size.
    constexpr std::int64_t kFourGigabytes = std::int64_t{1} << 32;
    // A size that looks like a placeholder is real if the declared size of the file is correct.
    const auto isPlaceholder = [&](std::uint32_t length) {
        return VoIsPlaceholderLength(length) &&
               (file.IsPipe() || (fileSize - declaredEnd) % kFourGigabytes != 0);
    };
    std::int64_t rf64SoundSize = 0, frameCount = 0;
    for (int i = 0; i < kMaxChunks && readBytes.size() < 4 * kMaxChunkSize; ++i) {
        const Chunk chunkHeader = ReadBytes(file, 8);
        const auto length = ReadNumberAt<std::uint32_t>(chunkHeader, 4);
        const bool isFormatChunk = HasName(chunkHeader, "fmt "), isSizeChunk = HasName(chunkHeader, "ds64"),
                   isFrameCountChunk = HasName(chunkHeader, "fact");
        if (HasName(chunkHeader, "data") && chunkHeader.size() == 8) {
            std::int64_t declaredSize = isRF64 ? rf64SoundSize : length;
            if (const std::int64_t availableSize = fileSize - std::ssize(readBytes);
                !isRF64 && length > 0 && availableSize > declaredSize)
                declaredSize += (availableSize - declaredSize) / kFourGigabytes * kFourGigabytes;
            // If the size has overflowed, the number of frames in the "fact" chunk may still be correct.
            const std::int64_t sizeByFrameCount = frameCount * frameSize;
            if (!isRF64 && sizeByFrameCount > declaredSize &&
                (sizeByFrameCount - declaredSize) % kFourGigabytes == 0)
                declaredSize = sizeByFrameCount;
            declaresNoSound = declaredSize == 0;
            // Accepts a size of 0 only if the declared file size shows that other chunks follow. Otherwise,
            // the recorder may have been terminated before it could write the size.
            if (declaresNoSound
                    ? !isRF64 && declaredEnd < kVoMinPlaceholderLength && declaredEnd > std::ssize(readBytes)
                    : declaredSize > 0 && (isRF64 || !isPlaceholder(length)))
                soundSize = declaredSize;
            return sampleFormat != SampleFormat::kNone;
        }
        if (chunkHeader.size() < 8 || length > kMaxChunkSize)
            return false;
        const Chunk chunk = ReadBytes(file, length + (length & 1));
        if (isFormatChunk)
            ParseFormatChunk(chunk);
        if (isFrameCountChunk)
            frameCount = ReadNumberAt<std::uint32_t>(chunk, 0);
        if (isSizeChunk)
            rf64SoundSize = ReadNumberAt<std::int64_t>(chunk, 8);
    }
    return false;
}
