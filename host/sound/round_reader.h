#pragma once

#include "host/sound/sound_threads.h"

/// Reads a sound file again and again, as it is by then: parts may come in another format. However long it is, the next two
/// seconds are there already: only a disk that stands still for longer is heard.
class VoRoundReader {
public:
    /// Raises what is wrong with the file. No pipe: it can't begin anew.
    explicit VoRoundReader(const std::string& path);
    ~VoRoundReader() { queue_.End(); }

    /// While the file is gone, or somebody writes it anew, the last part comes again.
    void Read(VoSound& part) { queue_.Take(part); }

private:
    VoSoundQueue queue_;
    std::jthread thread_;
};
