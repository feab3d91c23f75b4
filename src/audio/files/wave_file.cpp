/*
 * Loads a WAVE file from a stream into a sample buffer. The RIFF header is checked first, then the
 * chunks are walked in file order: the format chunk is kept until the data chunk arrives, which is
 * decoded with it and ends the search. Chunks after the data are therefore not read. Invalid
 * contents end in VoThrowInvalidFile, not in a partly filled buffer.
 */
#include "audio/files/audio_file.h"
#include "audio/files/pcm.h"
#include "audio/files/riff_chunk_reader.h"
#include "audio/files/sample_limits.h"
#include "core/error/exception.h"

#include <array>
#include <cstring>

namespace {

/// The first fields of a "fmt " chunk, which exist in every WAVE file.
struct FormatChunk {
    std::int16_t tag;
    std::int16_t channelCount;
    std::int32_t sampleRate;
    std::int32_t byteRate;
    std::int16_t frameSize;
    std::int16_t bitDepth;
};
// The chunk's bytes are read straight into the struct, so padding or a changed field would shift
// the values.
static_assert(sizeof(FormatChunk) == 16);

constexpr std::int16_t kIntegerSamples = 1;
constexpr std::int16_t kFloatSamples = 3;

void ReadFileHeader(VoStream& stream) {
    std::array<char, 12> header;
    if (stream.ReadUntilFull(std::as_writable_bytes(std::span(header))) < header.size())
        VoThrowInvalidFile("No WAVe header found.");
    if (std::memcmp(header.data(), "RIFF", 4) != 0)
        VoThrowInvalidFile("The stream is not a RIFF standard file.");
    if (std::memcmp(header.data() + 8, "WAVE", 4) != 0)
        VoThrowInvalidFile("Note a WAVe file.");
}

FormatChunk ReadFormat(VoStream& stream, const VoRIFFChunkReader& chunks) {
    FormatChunk format;
    // A missing length counts as 0 and is refused like a short chunk. A longer chunk is accepted,
    // but just its first 16 bytes are read here.
    if (chunks.GetChunkLength().value_or(0) < sizeof format ||
        stream.ReadUntilFull(std::as_writable_bytes(std::span(&format, 1))) < sizeof format)
        VoThrowInvalidFile("No format chunk found.");
    if (format.tag != kIntegerSamples && format.tag != kFloatSamples)
        VoThrowInvalidFile("Invalid WAVe file format tag contents.");
    if (format.sampleRate < 1 || format.sampleRate > kVoMaxSampleRate)
        VoThrowInvalidFile("Invalid sample rate.");
    return format;
}

VoSampleBuffer ReadData(VoStream& stream, const VoRIFFChunkReader& chunks, const FormatChunk& format) {
    if (!chunks.GetChunkLength())
        VoThrowInvalidFile("No data chunk length found.");
    // A length that turns negative in this conversion is refused below, as is 0.
    const auto length = static_cast<std::int32_t>(*chunks.GetChunkLength());
    if (length <= 0)
        VoThrowInvalidFile("Invalid data chunk length.");
    VoSampleBuffer sound =
        VoReadPCM(stream, length, {format.channelCount, format.bitDepth, format.tag == kFloatSamples},
                  "Could not load WAV samples.");
    sound.SetSampleRate(format.sampleRate);
    return sound;
}

} // namespace

VoSampleBuffer VoLoadWAVE(VoStream& stream) {
    ReadFileHeader(stream);
    std::optional<FormatChunk> format;
    VoRIFFChunkReader chunks(stream);
    // An unknown chunk needs a length, or the next chunk can't be found. A second format chunk
    // before the data replaces the first.
    while (chunks.MoveToNextChunk()) {
        if (chunks.IsAtChunk("fmt ")) {
            format = ReadFormat(stream, chunks);
        } else if (chunks.IsAtChunk("data")) {
            if (!format)
                VoThrowInvalidFile("No format chunk found.");
            return ReadData(stream, chunks, *format);
        } else if (!chunks.GetChunkLength()) {
            VoThrowInvalidFile("No unknown chunk length found.");
        }
    }
    VoThrowInvalidFile("No chunk identifier found.");
}
