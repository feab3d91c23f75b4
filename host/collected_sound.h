#pragma once

#include "platform/file.h"

#include <string>

/// Most kinds of sound are collected in a file before they can be read from a pipe. Nobody else sees it, and it is gone when
/// it is closed, unless it gets a name: for a sound that nobody can send again.
class VoCollectedSound {
public:
    /// Answers the new file.
    VoSystemFile Begin();
    /// As libsndfile calls it; nobody may know it.
    void SetFormat(int format) { format_ = format; }
    bool IsEmpty() const { return !file_.IsOpen() || file_.GetSize() == 0; }
    /// There is nothing in it worth keeping.
    void Forget() { file_.Close(); }
    /// Gives the file a name in the folder for temporary files. Answers its path, or nothing when there is none.
    std::string Keep() const;

private:
    VoSystemFile file_;
    int format_ = 0;
};
