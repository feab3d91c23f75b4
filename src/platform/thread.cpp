/*
 * Wraps Linux calls that act on a single thread: its kernel ID, signal mask and niceness.
 */
#include "platform/thread.h"

#include <csignal>
#include <initializer_list>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

int VoGetSystemThreadID() {
    return static_cast<int>(syscall(SYS_gettid));
}

void VoBlockProcessSignals() {
    sigset_t signals;
    sigfillset(&signals);
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGTRAP, SIGSYS, SIGPROF})
        sigdelset(&signals, signal);
    // SIG_BLOCK only adds to the mask, so signals that were already blocked stay blocked.
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
}

bool VoSetSystemThreadNiceness(int thread, int niceness) {
    return setpriority(PRIO_PROCESS, static_cast<id_t>(thread), niceness) == 0;
}
