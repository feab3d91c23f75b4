#pragma once

#include "platform/file.h"

#include <atomic>
#include <mutex>
#include <string>

/// Most kinds of sound are collected in a file before they can be read from a pipe. Nobody else sees it, and it is gone when
/// it is closed, unless it gets a name: for a sound that nobody can send again. Any thread may give it one.
class VoCollectedSound {
public:
    /// Answers the new file.
    VoSystemFile Begin();
    /// As libsndfile calls it; nobody may know it.
    void SetFormat(int format) { format_ = format; }
    bool IsEmpty() const;
    /// Forgets what is too short for more than a header: that isn't worth keeping. Answers whether it was.
    bool ForgetHeader();
    /// Gives the file a name in the folder for temporary files. Answers its path, or nothing when there is none.
    std::string Keep() const;

private:
    mutable std::mutex mutex_;
    VoSystemFile file_;
    std::atomic<int> format_ = 0;
};
