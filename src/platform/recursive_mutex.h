#pragma once

#include <pthread.h>

/// A re-entrant mutex. While a thread waits for it, the thread that holds it runs with at least the same
/// priority. Otherwise, other programs could interrupt that thread for several milliseconds, while the audio
/// thread is waiting.
///
/// There is no destructor, because Linux keeps no data outside the mutex. So it can also be used by objects
/// that are never destroyed.
class VoRecursiveMutex {
public:
    VoRecursiveMutex();
    VoRecursiveMutex(const VoRecursiveMutex&) = delete;
    VoRecursiveMutex& operator=(const VoRecursiveMutex&) = delete;

    void Lock() { pthread_mutex_lock(&mutex_); }
    /// Returns false at once if another thread holds the mutex.
    bool TryLock() { return pthread_mutex_trylock(&mutex_) == 0; }
    void Unlock() { pthread_mutex_unlock(&mutex_); }

private:
    pthread_mutex_t mutex_;
};
