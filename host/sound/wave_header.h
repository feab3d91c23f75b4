#pragma once

#include "host/sound/sound_stream.h"

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

/// The header of a WAVE file. It is read without seeking, so that the file may be a pipe.
class VoWaveHeader {
public:
    enum class SampleFormat {
        kNone,
        kUnsigned8,
        kInteger16,
        kInteger24,
        kInteger32,
        kFloat32,
        kFloat64,
        kCount
    };

    /// Reads the header, and leaves `file` at the first sample. Returns false if the file isn't a WAVE file,
    /// or if its samples are compressed.
    bool ReadToFirstSample(VoSoundStream& file);

    SampleFormat sampleFormat = SampleFormat::kNone;
    int channels = 0;
    int sampleRate = 0;
    int frameSize = 0; ///< bytes
    /// The size of all samples in bytes, or nothing if the sound continues to the end of the file.
    std::optional<std::int64_t> soundSize;
    bool declaresNoSound = false;     ///< whether the declared size of the samples is 0
    bool isMPEGAudio = false;         ///< whether the samples are compressed as MPEG audio
    std::vector<std::byte> readBytes; ///< all bytes read so far, because a pipe can't be read again

private:
    using Chunk = std::span<const std::byte>;

    Chunk ReadBytes(VoSoundStream& file, std::size_t count);
    void ParseFormatChunk(Chunk chunk);
};
