#include "host/end_signals.h"

#include <csignal>
#include <initializer_list>

void VoAnswerEndSignals(void (*from)(int), void (*to)(int)) {
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) {
        struct sigaction now {};
        ::sigaction(signal, nullptr, &now);
        if (now.sa_handler != from)
            continue;
        now.sa_handler = to;
        now.sa_flags = 0; // what waits for another program waits no more
        ::sigaction(signal, &now, nullptr);
    }
}
