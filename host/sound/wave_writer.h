#pragma once

#include "core/text/string.h"
#include "host/output_file.h"
#include "host/sound/sound.h"

#include <cstddef>
#include <optional>
#include <string>

/// Writes a WAVE file with 32-bit floating-point samples. The path "-" stands for the standard output.
///
/// An existing file is replaced only when the new one is complete. If the program ends earlier, the existing
/// file stays unchanged. Files of 4 GB and more get the format RF64, which has 64-bit sizes.
class VoWaveWriter {
public:
    /// Opens the file. Throws an exception if it can't be written. `frames` is the length of the sound, if
    /// known. Only pipes need it, because their header can't be changed later. If `isLive` is true, the file
    /// is kept even if an error ends the recording, because live sound can't be recorded again.
    VoWaveWriter(const std::string& path, int channels, int sampleRate,
                 std::optional<std::int64_t> frames = {}, bool isLive = false);
    /// If `Close` wasn't called, writes the current length into the header, because the file of a live
    /// recording is kept even if it is incomplete.
    ~VoWaveWriter();
    VoWaveWriter(const VoWaveWriter&) = delete;
    VoWaveWriter& operator=(const VoWaveWriter&) = delete;

    void Write(const VoSound& sound);
    /// Completes the header, and replaces an existing file with the new one.
    void Close();

private:
    std::vector<std::byte> CreateHeader(std::optional<std::int64_t> frames) const;

    int channels_;
    int sampleRate_;
    VoOutputFile file_;
    std::vector<std::byte> pendingHeader_; ///< the header, until it is written with the first samples
    std::int64_t writtenFrames_ = 0;
    std::vector<float> interleaved_;
};

void VoWriteWaveFile(const std::string& path, const VoSound& sound);
