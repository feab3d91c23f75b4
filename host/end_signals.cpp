#include "host/end_signals.h"

#include <filesystem>

namespace {

constexpr int kEndSignals[] = {SIGINT, SIGTERM, SIGHUP};

} // namespace

void VoAnswerEndSignals(void (*from)(int), void (*to)(int)) {
    for (const int signal : kEndSignals) {
        struct sigaction now {};
        ::sigaction(signal, nullptr, &now);
        if (now.sa_handler != from)
            continue;
        now.sa_handler = to;
        now.sa_flags = 0; // what waits for another program waits no more
        ::sigaction(signal, &now, nullptr);
    }
}

void VoEndBySignal(int signal) {
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

VoSignalPause::VoSignalPause(const std::string& path) {
    sigset_t signals;
    ::sigemptyset(&signals);
    std::error_code error;
    if (!std::filesystem::is_other(path, error))
        for (const int signal : kEndSignals)
            ::sigaddset(&signals, signal);
    ::pthread_sigmask(SIG_BLOCK, &signals, &before_);
}
