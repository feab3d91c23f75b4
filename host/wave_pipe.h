#pragma once

#include "platform/file.h"

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

/// The start of a plain WAVE file that comes through a pipe, where nobody can go back: after `Find` the next byte of the
/// pipe is that of the first sample.
class VoWavePipe {
public:
    enum class Samples { kNone, kUnsigned8, kInteger16, kInteger24, kInteger32, kFloat32, kFloat64 };

    /// False when the pipe brings something else.
    bool Find(VoSystemFile& pipe);

    Samples samples = Samples::kNone;
    int channels = 0;
    int sampleRate = 0;
    std::optional<std::int64_t> frames; ///< nothing when the sound goes on to the end
    std::vector<std::byte> bytes;       ///< all that was read so far

private:
    using Chunk = std::span<const std::byte>;

    Chunk Read(VoSystemFile& pipe, std::size_t count);
    void ReadFormat(Chunk chunk);

    int frameSize_ = 0; ///< bytes
};
