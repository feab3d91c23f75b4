/*
 * Installs a handler for signals that still have their default action, and can end the program by
 * that action.
 */
#include "host/end_signals.h"

#include <csignal>

namespace {

constexpr int kEndSignals[] = {SIGINT, SIGTERM, SIGHUP};

} // namespace

void VoAnswerEndSignals(void (*handler)(int)) {
    for (const int signal : kEndSignals) {
        struct sigaction now {};
        ::sigaction(signal, nullptr, &now);
        if (now.sa_handler != SIG_DFL)
            continue;
        now.sa_handler = handler;
        now.sa_flags = 0; // what waits for another program waits no more
        ::sigaction(signal, &now, nullptr);
    }
}

void VoEndBySignal(int signal) {
    // With the handler still in place, `raise` would only invoke it again.
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}
