#pragma once

#include <pthread.h>

/// A re-entrant mutex. There is no destructor, because Linux keeps no data outside the mutex. So global
/// objects can use the mutex until the program ends.
class VoRecursiveMutex {
public:
    /// If `raisesPriority` is true, the thread that holds the mutex gets the real-time priority of threads
    /// that wait for the mutex. Without this, other programs can interrupt the thread that holds the mutex
    /// for several milliseconds, while the audio thread is waiting.
    explicit VoRecursiveMutex(bool raisesPriority);
    VoRecursiveMutex(const VoRecursiveMutex&) = delete;
    VoRecursiveMutex& operator=(const VoRecursiveMutex&) = delete;

    void Lock() { pthread_mutex_lock(&mutex_); }
    /// Returns false at once if another thread holds the mutex.
    bool TryLock() { return pthread_mutex_trylock(&mutex_) == 0; }
    void Unlock() { pthread_mutex_unlock(&mutex_); }

private:
    pthread_mutex_t mutex_;
};
