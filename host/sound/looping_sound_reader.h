#pragma once

#include "host/sound/sound_threads.h"

/// Reads a sound file in an endless loop. If another program replaces the file, continues with the new
/// version, whose format may differ. A thread reads two seconds ahead, so that a slow disk causes no
/// dropouts.
class VoLoopingSoundReader {
public:
    /// Opens the file. Throws an exception if it can't be read. Pipes aren't supported, because they can't be
    /// read from the start again.
    explicit VoLoopingSoundReader(const std::string& path);
    ~VoLoopingSoundReader() { queue_.Close(); }

    /// Reads the next half second, or less at the end of the file. Repeats the previous buffer while the file
    /// is missing or incomplete.
    void Read(VoSound& buffer) { queue_.Pop(buffer); }

private:
    VoSoundQueue queue_;
    std::jthread thread_;
};
