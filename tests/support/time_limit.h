#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <thread>

/// Ends the program, and says what it waited for, when this scope takes too long: who stands before a lock that
/// nobody gives back can't be called away from it. Make it before the threads that the scope waits for.
class TimeLimit {
public:
    explicit TimeLimit(const char* waitsFor)
        : watcher_([this, waitsFor](const std::stop_token& scopeEnds) {
              constexpr std::chrono::minutes kLongest(2); // the machine may be busy
              std::unique_lock guard(mutex_);
              do
                  changed_.wait_for(guard, scopeEnds, kLongest, [] { return false; });
              while (isRenewed_.exchange(false) && !scopeEnds.stop_requested());
              if (scopeEnds.stop_requested())
                  return;
              std::fprintf(stderr, "Waited in vain for %s.\n", waitsFor);
              std::abort();
          }) {}

    /// Something has come that was waited for. More will.
    void Renew() { isRenewed_ = true; }

private:
    std::atomic<bool> isRenewed_ = false;
    std::mutex mutex_;
    std::condition_variable_any changed_;
    std::jthread watcher_;
};
