/*
 * Writes a sound that is complete in memory as one float WAVE file. The length is checked before
 * the file is opened, so a sound that is too long leaves the disk alone. All sizes are known by
 * then, so the header goes out first with its final values, and the samples follow in interleaved
 * blocks.
 */
#include "host/wave_file.h"

#include "core/error/exception.h"
#include "core/stream/file_stream.h"

#include <algorithm>
#include <vector>

namespace {

constexpr std::uint32_t kFormatChunk = 16, kFrameCountChunk = 4;
// What the RIFF size counts besides the samples: "WAVE", three chunk heads of 8 bytes and the
// contents of two chunks, 48 bytes in all.
constexpr std::uint32_t kHeaders = 4 + 8 + kFormatChunk + 8 + kFrameCountChunk + 8;

} // namespace

void VoCheckWaveLength(int channels, double frames) {
    // Computed as a double, so a huge length can't wrap around and pass. Two channels take 8 bytes
    // a frame, which allows (4294967295 - 48) / 8 = 536870905 frames.
    if (frames * channels * sizeof(float) > 0xFFFFFFFFu - kHeaders)
        VoThrow("The sound is too long for a WAVE file.");
}

void VoWriteWaveFile(const VoString& path, const VoSound& sound) {
    constexpr std::uint16_t kFloatFormat = 3, kBits = 32;
    const int channels = sound.GetChannelCount();
    const int frames = sound.GetLength();
    const std::uint64_t bytes =
        sizeof(float) * static_cast<std::uint64_t>(channels) * static_cast<std::uint64_t>(frames);
    VoCheckWaveLength(channels, frames);

    VoFileStream file(path, VoOpenMode::kCreate);
    const auto write32 = [&](std::uint64_t number) { file.WriteNumber(static_cast<std::uint32_t>(number)); };
    const auto write16 = [&](int number) { file.WriteNumber(static_cast<std::uint16_t>(number)); };
    file.WriteString("RIFF");
    write32(kHeaders + bytes);
    file.WriteString("WAVEfmt ");
    write32(kFormatChunk);
    write16(kFloatFormat);
    write16(channels);
    write32(static_cast<std::uint64_t>(sound.sampleRate));
    write32(sizeof(float) * static_cast<std::uint64_t>(channels) *
            static_cast<std::uint64_t>(sound.sampleRate));
    write16(static_cast<int>(sizeof(float)) * channels);
    write16(kBits);
    file.WriteString("fact");
    write32(kFrameCountChunk);
    write32(static_cast<std::uint64_t>(frames));
    file.WriteString("data");
    write32(bytes);

    // Bounds the extra memory, however long the sound is.
    constexpr int kFramesAtOnce = 4096;
    std::vector<float> interleaved;
    for (int start = 0; start < frames; start += kFramesAtOnce) {
        const int count = std::min(kFramesAtOnce, frames - start);
        interleaved.clear();
        for (int frame = start; frame < start + count; ++frame)
            for (const std::vector<float>& channel : sound.channels)
                interleaved.push_back(channel[static_cast<std::size_t>(frame)]);
        file.Write(std::as_bytes(std::span(interleaved)));
    }
    file.Close();
}
