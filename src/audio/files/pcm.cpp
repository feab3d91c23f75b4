/*
 * Converts interleaved PCM samples to floats with one array per channel. VoReadPCM picks a
 * converter for the bit depth, checks the sizes against the stream and the memory, and only then
 * allocates and reads block by block. Each sample type supplies its size and a Read function, from
 * which Convert builds the loop. The sample rate isn't set here, so the caller must do that.
 */
#include "audio/files/pcm.h"

#include "audio/files/sample_limits.h"
#include "core/error/exception.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <vector>

namespace {

/// The number of frames that are read and converted at once. They fit into the processor's cache.
constexpr std::int64_t kBlockFrames = 16384;

// Copies the bytes because a sample can start at an address that isn't aligned for its type. They
// are taken in the processor's byte order.
template <class Number>
Number ReadAt(const std::byte* source) {
    Number number;
    std::memcpy(&number, source, sizeof number);
    return number;
}

struct Unsigned8 {
    static constexpr int kByteCount = 1;
    static float Read(const std::byte* source) {
        return static_cast<float>(std::to_integer<int>(*source) - 127) * (1.0F / 127);
    }
};
struct Signed16 {
    static constexpr int kByteCount = 2;
    static float Read(const std::byte* source) {
        return static_cast<float>(ReadAt<std::int16_t>(source)) * (1.0F / 32767);
    }
};
struct Signed24 {
    static constexpr int kByteCount = 3;
    static float Read(const std::byte* source) {
        // Only the highest byte carries the sign. FF FF FF gives -1 * 65536 + 65535 = -1.
        const int low = ReadAt<std::uint16_t>(source);
        return static_cast<float>(ReadAt<std::int8_t>(source + 2) * 65536 + low) * (1.0F / 8388607);
    }
};
struct Signed32 {
    static constexpr int kByteCount = 4;
    static float Read(const std::byte* source) {
        // Multiplies in double, which holds each 32-bit integer exactly, so that the value is
        // rounded to float only once.
        return static_cast<float>(ReadAt<std::int32_t>(source) * 4.656613150633165e-10);
    }
};
struct Float32 {
    static constexpr int kByteCount = 4;
    static float Read(const std::byte* source) { return VoSanitizeSample(ReadAt<float>(source)); }
};

// Handles one channel after the other, stepping over the samples of the others. In 16-bit stereo
// the stride is 4 bytes, so frame 3 of channel 1 is at byte 2 + 3 * 4 = 14. The offset is the
// number of frames that earlier blocks have filled.
template <class Sample>
void Convert(const std::byte* source, int frames, VoChannels target, int offset) {
    const std::ptrdiff_t stride = std::ptrdiff_t{Sample::kByteCount} * target.GetChannelCount();
    for (int channel = 0; channel < target.GetChannelCount(); ++channel) {
        const std::byte* const first = source + std::ptrdiff_t{Sample::kByteCount} * channel;
        float* const samples = target[channel] + offset;
        for (int i = 0; i < frames; ++i)
            samples[i] = Sample::Read(first + i * stride);
    }
}

using Converter = void (*)(const std::byte* source, int frames, VoChannels target, int offset);

Converter ChooseConverter(const VoPCMFormat& format) {
    switch (format.bitDepth) {
    case 8:
        return Convert<Unsigned8>;
    case 16:
        return Convert<Signed16>;
    case 24:
        return Convert<Signed24>;
    case 32:
        return format.isFloat ? Convert<Float32> : Convert<Signed32>;
    default:
        VoThrow("Invalid source bitrate.");
    }
}

} // namespace

VoSampleBuffer VoReadPCM(VoStream& stream, std::int64_t byteCount, const VoPCMFormat& format,
                         const VoString& shortFileMessage) {
    const Converter convert = ChooseConverter(format);
    if (format.channelCount < 1 || format.channelCount > kVoMaxChannels)
        VoThrowInvalidFile("Invalid number of channels.");
    // The checks above rule out a frame size of 0, by which the next line would divide. Stereo
    // with 24 bits has 6 bytes per frame, so 100 bytes give 16 frames.
    const std::int64_t frameSize = std::int64_t{format.channelCount} * (format.bitDepth / 8);
    const std::int64_t frames = byteCount / frameSize;
    // The buffer and the converters count frames as int, hence the first limit.
    if (frames > std::numeric_limits<int>::max() || byteCount > stream.GetSize() - stream.GetPosition())
        VoThrowInvalidFile(shortFileMessage);
    VoRequireFreeMemory(frames * format.channelCount * std::int64_t{sizeof(float)});

    VoSampleBuffer sound;
    sound.SetBitDepth(format.bitDepth);
    sound.Allocate(format.channelCount, static_cast<int>(frames));
    std::vector<std::byte> buffer(static_cast<std::size_t>(std::min(frames, kBlockFrames) * frameSize));
    // 40000 frames are read as 16384, 16384 and 7232.
    for (std::int64_t done = 0; done < frames; done += kBlockFrames) {
        const std::int64_t count = std::min(kBlockFrames, frames - done);
        const auto bytes = std::span(buffer).first(static_cast<std::size_t>(count * frameSize));
        if (stream.ReadUntilFull(bytes) < bytes.size())
            VoThrowInvalidFile(shortFileMessage);
        convert(bytes.data(), static_cast<int>(count), sound, static_cast<int>(done));
    }
    return sound;
}
