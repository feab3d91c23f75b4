/*
 * Loads a VAF file: it reads the header in one piece, validates it, and compares the size it
 * declares with the rest of the stream before allocating. The samples are then read channel by
 * channel into their final place and scaled there.
 */
#include "audio/files/audio_file.h"
#include "audio/files/sample_limits.h"
#include "core/error/exception.h"

#include <array>
#include <bit>
#include <cmath>
#include <cstring>

namespace {

/// The header of a VAF file. It is followed by the samples as 32-bit integers, one channel after the other.
struct VAFHeader {
    char magic[4];
    std::byte reserved[32];
    std::int32_t sampleRate;
    std::int32_t channelCount;
    std::int32_t frameCount;
    float peak; ///< level that the largest 32-bit integer represents
    std::byte reserved2[8];
};
// The header is read directly into the struct, so its layout must match the file without padding,
// and the processor must use the file's byte order.
static_assert(sizeof(VAFHeader) == 60 && std::endian::native == std::endian::little);

bool IsValid(const VAFHeader& header) {
    return std::memcmp(header.magic, "VAF1", 4) == 0 && header.sampleRate > 0 &&
           header.sampleRate <= kVoMaxSampleRate && header.channelCount > 0 &&
           header.channelCount <= kVoMaxChannels && header.frameCount > 0 && std::isfinite(header.peak);
}

} // namespace

VoSampleBuffer VoLoadVAF(VoStream& stream) {
    VAFHeader header;
    if (stream.ReadUntilFull(std::as_writable_bytes(std::span(&header, 1))) < sizeof header)
        VoThrowInvalidFile("No VAF header found.");
    if (!IsValid(header))
        VoThrowInvalidFile("Invalid VAF header.");
    // Calculates with 64 bits, since 2 channels of 1,000,000,000 frames already take 8,000,000,000
    // bytes.
    const std::int64_t size = std::int64_t{header.channelCount} * header.frameCount * 4;
    if (size > stream.GetSize() - stream.GetPosition())
        VoThrowInvalidFile("Could not load samples.");
    VoRequireFreeMemory(size);

    VoSampleBuffer sound;
    sound.SetFormat(header.channelCount, header.sampleRate, header.frameCount, false);
    sound.SetBitDepth(32);
    sound.SetPeak(header.peak);
    // With a peak of 0.5, the integer 2147483647 becomes 0.5 and 1073741824 becomes about 0.25.
    const double factor = header.peak * (1.0 / 2147483647);
    for (int channel = 0; channel < header.channelCount; ++channel) {
        const std::span samples(sound[channel], static_cast<std::size_t>(header.frameCount));
        // The float array first receives the raw integers, which are equally large. The loop below
        // reinterprets the bits of each one and overwrites it with its scaled value, so no second
        // buffer is needed.
        if (stream.ReadUntilFull(std::as_writable_bytes(samples)) < samples.size_bytes())
            VoThrowInvalidFile("Could not load samples.");
        for (float& sample : samples)
            sample = VoSanitizeSample(static_cast<float>(std::bit_cast<std::int32_t>(sample) * factor));
    }
    return sound;
}
