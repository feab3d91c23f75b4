#pragma once

#include "platform/file.h"

#include <chrono>

/// Makes others wait, in this process and in all others, who want to lock the same folder while this lives. Whoever
/// reads a file there, changes it and replaces it loses nothing that others write at the same time.
///
/// It waits no longer than its patience: a program that hangs must not stop all others. Where the system has no locks, there
/// is none.
class VoFolderLock {
public:
    explicit VoFolderLock(const std::string& folder,
                          std::chrono::milliseconds patience = std::chrono::seconds(1));

private:
    VoSystemFile folder_; ///< the lock goes when it is closed, even by the end of the process
};
