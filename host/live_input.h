#pragma once

#include "host/messages.h"

#include <atomic>
#include <functional>
#include <optional>
#include <string>
#include <thread>

/// Live recordings end by Ctrl-C, which ends the program that sends them as well as the one that gets them. As long as this
/// is there, it ends not this program, but the sound that a pipe brings. A later one ends what hangs all the same, and whoever
/// can't wait for that a third one. Nor does the sound wait for what the user is told meanwhile.
class VoLiveInput {
public:
    /// For a file that is no pipe nothing changes. `keep` saves what it can before a later signal ends the program. It runs in a
    /// thread of its own: all others may wait for a disk.
    VoLiveInput(const std::string& path, std::function<void()> keep);
    ~VoLiveInput();
    VoLiveInput(const VoLiveInput&) = delete;
    VoLiveInput& operator=(const VoLiveInput&) = delete;

    /// A named pipe is open now. Until then its sender may never come, and any signal ends the program.
    static void Begin();

    bool IsPipe() const { return isPipe_; }
    /// From now on nothing ends the program: all that is left is to save what came.
    void Secure();
    /// Whether one has ended the sound.
    static bool HasSignal();
    /// Ends the program by the signal that has ended the sound, if there was one: a script with a Ctrl-C in the middle of its
    /// work ends, too.
    static void HandOnSignal();

    /// Whether nobody waits any more for what a pipe may still bring. That is a little after the signal: the other program
    /// sends the last that it has, and may be busy with it.
    static bool IsOver();

private:
    void KeepAtLaterSignal(const std::function<void()>& keep);
    /// Returns only to the first one who asks: the other thread ends the program.
    void Decide();

    bool isPipe_ = false;
    bool isSecured_ = false;
    std::atomic<bool> isDecided_ = false;
    std::optional<VoMessageThread> messages_;
    std::thread keeper_;
};
