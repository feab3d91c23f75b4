#include "platform/thread.h"

#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

int VoGetSystemThreadID() {
    return static_cast<int>(syscall(SYS_gettid));
}

bool VoSetSystemThreadNiceness(int thread, int niceness) {
    return setpriority(PRIO_PROCESS, static_cast<id_t>(thread), niceness) == 0;
}
