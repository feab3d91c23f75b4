/*
 * Installs one handler for the signals that ask a program to end, and lets a handler finish by
 * ending the program with the same signal.
 */
#include "host/termination_signals.h"

#include <csignal>

namespace {

constexpr int kTerminationSignals[] = {SIGINT, SIGTERM, SIGHUP};

} // namespace

void VoSetTerminationSignalHandler(void (*handler)(int)) {
    for (const int signal : kTerminationSignals) {
        struct sigaction action {};
        ::sigaction(signal, nullptr, &action);
        // `nohup`, for example, starts a program with SIGHUP ignored, and that has to stay so.
        if (action.sa_handler != SIG_DFL)
            continue;
        action.sa_handler = handler;
        action.sa_flags = 0; // without SA_RESTART, a signal interrupts waiting system calls
        ::sigaction(signal, &action, nullptr);
    }
}

void VoTerminateBySignal(int signal) {
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}
