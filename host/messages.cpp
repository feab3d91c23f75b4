/*
 * Writes messages to the standard error, either directly or, while a `VoMessageThread` exists,
 * through a queue that its thread empties. One mutex guards the queue and the flag, and one
 * condition variable announces both new text and written text.
 */
#include "host/messages.h"

#include <condition_variable>
#include <csignal>
#include <cstdio>
#include <mutex>

namespace {

std::mutex messageMutex;
std::condition_variable messagesChanged;
std::string messages; ///< that the thread has still to write
bool hasMessageThread = false;

void WriteMessages() {
    sigset_t signals; // others answer them, and one who reads no more is no reason to end
    ::sigfillset(&signals);
    ::pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    for (std::unique_lock guard(messageMutex);;) {
        // After the flag is cleared, the thread still writes what is queued before it ends.
        messagesChanged.wait(guard, [] { return !messages.empty() || !hasMessageThread; });
        if (messages.empty())
            return;
        // The text stays in the queue while it is written without the lock, so it doesn't count as
        // told too early. Others may append meanwhile, so just this front part is erased
        // afterwards.
        const std::string next = messages;
        guard.unlock();
        std::fputs(next.c_str(), stderr);
        guard.lock();
        messages.erase(0, next.size());
        messagesChanged.notify_all();
    }
}

} // namespace

void VoTell(const std::string& text) {
    constexpr std::size_t kMost = 1 << 20; // bytes, for what fails again and again
    std::unique_lock guard(messageMutex);
    if (!hasMessageThread) {
        guard.unlock();
        std::fputs(text.c_str(), stderr);
    } else if (messages.size() < kMost) {
        // One message may exceed the limit; later ones are dropped until there is room.
        messages += text;
        messagesChanged.notify_all();
    }
}

bool VoIsAllTold() {
    const std::scoped_lock guard(messageMutex);
    return messages.empty();
}

void VoWaitUntilTold() {
    std::unique_lock guard(messageMutex);
    messagesChanged.wait(guard, [] { return messages.empty(); });
}

VoMessageThread::VoMessageThread() {
    const std::scoped_lock guard(messageMutex);
    hasMessageThread = true;
    thread_ = std::thread(WriteMessages);
}

VoMessageThread::~VoMessageThread() {
    {
        const std::scoped_lock guard(messageMutex);
        hasMessageThread = false;
        messagesChanged.notify_all();
    }
    // The lock must be free here, because the thread needs it to finish.
    thread_.join();
}
