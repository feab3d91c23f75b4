#pragma once

#include <csignal>
#include <string>

/// Lets `to` answer Ctrl-C, "kill" and the end of the terminal wherever `from` did. What is ignored stays so.
void VoAnswerEndSignals(void (*from)(int), void (*to)(int));
/// Ends the program as if nobody had answered.
void VoEndBySignal(int signal);

/// Lets Ctrl-C wait for the moment in which a file is made that would be left behind. Not for a pipe, which may itself wait
/// for its reader.
class VoSignalPause {
public:
    explicit VoSignalPause(const std::string& path);
    ~VoSignalPause() { ::pthread_sigmask(SIG_SETMASK, &before_, nullptr); }
    VoSignalPause(const VoSignalPause&) = delete;
    VoSignalPause& operator=(const VoSignalPause&) = delete;

private:
    sigset_t before_{};
};
