#pragma once

#include "core/text/string.h"
#include "host/output_file.h"
#include "host/sound/sound.h"

#include <cstddef>
#include <optional>
#include <string>

/// Writes 32-bit float WAVE, every sample as it is, a part at a time. "-" is the standard output.
///
/// An old file is replaced only by the complete new one: whatever ends the program before, it stays as it was. From
/// 4 GB on the file is an RF64, as readers of such long ones know it.
class VoWaveWriter {
public:
    /// Whoever reads a pipe learns the length from its start, so say it when it is known. Raises when nothing can be
    /// written there. `isLive` as for `VoOutputFile`.
    VoWaveWriter(const std::string& path, int channels, int sampleRate,
                 std::optional<std::int64_t> frames = {}, bool isLive = false);
    /// What stays without being complete says how long it is.
    ~VoWaveWriter();
    VoWaveWriter(const VoWaveWriter&) = delete;
    VoWaveWriter& operator=(const VoWaveWriter&) = delete;

    void Write(const VoSound& part);
    /// Puts the complete file in its place, as `VoOutputFile` does.
    void Close();

private:
    std::vector<std::byte> MakeHeader(std::optional<std::int64_t> frames) const;

    int channels_;
    int sampleRate_;
    VoOutputFile file_;
    std::vector<std::byte> header_; ///< until it is written
    std::int64_t frames_ = 0;
    std::vector<float> interleaved_;
};

void VoWriteWaveFile(const std::string& path, const VoSound& sound);
