#pragma once

#include "core/text/string.h"
#include "platform/file.h"

/// Locks a folder until the object is destroyed. In the meantime, other threads and programs can't lock the
/// same folder. Lock the folder while you read, change and replace a file in it. Otherwise changes that
/// another program makes at the same time could be lost.
class VoFolderLock {
public:
    /// This is long enough for several programs that write to a slow disk one after the other. Without a
    /// timeout, a program that hangs would block all other programs forever.
    static constexpr std::chrono::seconds kDefaultTimeout{20};

    /// Throws if another thread or program still holds the lock after the timeout.
    explicit VoFolderLock(const VoString& folder, std::chrono::milliseconds timeout = kDefaultTimeout);

private:
    VoSystemFile folder_;
};
