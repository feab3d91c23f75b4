#pragma once

#include "platform/file.h"

#include <atomic>
#include <string>
#include <thread>

/// Sound that another program sends while it is made. Ctrl-C ends both programs, and is how live recordings end: as long
/// as this is there, it ends only the sound, for whoever reads that, and not this program. What the other one still sends
/// arrives, too, unless it goes on as if nothing had happened.
class VoLiveInput {
public:
    /// For a file that is no pipe nothing changes.
    explicit VoLiveInput(const std::string& path);
    ~VoLiveInput();
    VoLiveInput(const VoLiveInput&) = delete;
    VoLiveInput& operator=(const VoLiveInput&) = delete;

    /// Where to read it: that of a pipe is "-".
    const std::string& GetPath() const { return path_; }

private:
    void HandOn();

    std::string path_;
    VoSystemFile source_;
    VoSystemFile target_;
    std::atomic<bool> isOver_ = false;
    std::jthread thread_;
};
