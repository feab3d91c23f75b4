#pragma once

#include "host/sound/sound_stream.h"

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

/// What a WAVE file says before its first sample. It is read forward only, as pipes come: after `Find` the next byte of the
/// file is that of the first sample.
class VoWaveStart {
public:
    enum class Samples { kNone, kUnsigned8, kInteger16, kInteger24, kInteger32, kFloat32, kFloat64, kCount };

    /// False when the file is something else, or its samples are packed.
    bool Find(VoSoundStream& file);

    Samples samples = Samples::kNone;
    int channels = 0;
    int sampleRate = 0;
    int frameSize = 0;                ///< bytes
    std::optional<std::int64_t> size; ///< of all samples in bytes; nothing when the sound goes on to the end
    bool isEmpty = false;             ///< it says that there is no sound
    bool isMPEG = false;              ///< the samples are packed as MPEG audio
    std::vector<std::byte> bytes;     ///< all that was read so far

private:
    using Chunk = std::span<const std::byte>;

    Chunk Read(VoSoundStream& file, std::size_t count);
    void ReadFormat(Chunk chunk);
};
