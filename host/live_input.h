#pragma once

#include "host/messages.h"

#include <optional>
#include <string>

/// Live recordings end by Ctrl-C, which ends the program that sends them as well as the one that gets them. As long as this
/// is there, it ends not this program, but the sound that a pipe brings. A later one ends what hangs all the same. Nor does the
/// sound wait for what the user is told meanwhile.
class VoLiveInput {
public:
    /// For a file that is no pipe nothing changes.
    explicit VoLiveInput(const std::string& path);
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
    bool isPipe_ = false;
    bool isSecured_ = false;
    std::optional<VoMessageThread> messages_;
};
