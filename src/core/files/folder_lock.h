#pragma once

#include "core/text/string.h"
#include "platform/file.h"

/// Makes others wait, in this process and in all others, who want to lock the same folder while this lives. Whoever
/// reads a file there, changes it and replaces it loses nothing that others write at the same time.
class VoFolderLock {
public:
    /// Long enough for a few others on a slow disk; a program that hangs must not stop all of them for good.
    static constexpr std::chrono::seconds kPatience{20};

    /// Raises when others keep the folder for longer: whoever wrote now might undo what they write.
    explicit VoFolderLock(const VoString& folder, std::chrono::milliseconds patience = kPatience);

private:
    VoSystemFile folder_;
};
