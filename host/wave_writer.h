#pragma once

#include "core/text/string.h"
#include "host/output_file.h"
#include "host/sound.h"

#include <atomic>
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
    /// written there.
    VoWaveWriter(const std::string& path, int channels, int sampleRate,
                 std::optional<std::int64_t> frames = {});

    void Write(const VoSound& part);
    /// Puts the file in its place, as `VoOutputFile` does.
    void Close(bool waitsForDisk = false);
    /// The same for a sound whose end is missing, also after a failure and after one of `Close`: what was written is kept
    /// as `VoOutputFile` keeps it. Answers its path, or nothing when there is nothing to be kept.
    std::string KeepBeginning();
    /// The same for a program that is ended, while another thread may still write, perhaps to a disk that stands still. The
    /// file says nothing of its length yet.
    std::string KeepBeginningAtOnce();
    void WriteLength();
    /// Whether there is an old file that holds something.
    bool ReplacesSomething() const { return file_.ReplacesSomething(); }
    /// Whether nobody knows what one would read of it.
    bool IsDoubtful() const { return file_.IsDoubtful(); }

private:
    std::vector<std::byte> MakeHeader(std::optional<std::int64_t> frames) const;

    int channels_;
    int sampleRate_;
    VoOutputFile file_;
    std::vector<std::byte> header_; ///< until it is written
    std::atomic<std::int64_t> frames_ = 0;
    std::vector<float> interleaved_;
};

void VoWriteWaveFile(const std::string& path, const VoSound& sound);
