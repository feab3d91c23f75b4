/*
 * Sets up a recursive pthread mutex, with priority inheritance where that is wanted and possible.
 */
#include "platform/recursive_mutex.h"

VoRecursiveMutex::VoRecursiveMutex(bool raisesPriority) {
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    pthread_mutexattr_setprotocol(&attributes, raisesPriority ? PTHREAD_PRIO_INHERIT : PTHREAD_PRIO_NONE);
    if (pthread_mutex_init(&mutex_, &attributes) != 0) { // some kernels don't support priority inheritance
        // The attributes still contain the recursive type, so the second attempt differs only in
        // the protocol.
        pthread_mutexattr_setprotocol(&attributes, PTHREAD_PRIO_NONE);
        pthread_mutex_init(&mutex_, &attributes);
    }
    pthread_mutexattr_destroy(&attributes);
}
