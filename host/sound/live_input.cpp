#include "host/sound/live_input.h"

#include "host/end_signals.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <poll.h>
#include <unistd.h>
#include <utility>

namespace {

using Clock = std::chrono::steady_clock;

std::atomic<int> lastSignal = 0;
std::atomic<Clock::time_point> lastTime;
std::atomic<bool> hasSender = false; ///< else a named pipe may wait for one for ever
std::atomic<bool> isStopped = false; ///< a second later no more is read, whatever the sender does

// Only the thread that reads knows these.
bool hasBegun = false; ///< the sound
/// With a sender that may go on though the sound is stopped. Until it begins, it may have a whole night to decode.
Clock::duration patience = std::chrono::seconds(30);
Clock::time_point lastLook; ///< for more of it

extern "C" void EndSound(int signal) {
    constexpr std::chrono::seconds kMashing(2);
    const Clock::time_point now = Clock::now();
    if (now - lastTime.load() < kMashing && (isStopped || signal == SIGINT)) // but "kill" after Ctrl-C counts
        return;
    if (isStopped || !hasSender)
        VoEndBySignal(signal);
    lastTime = now;
    isStopped = lastSignal != 0 || signal != SIGINT; // others may come to this program alone
    lastSignal = signal;
}

/// Whether a pipe has something to read, if only its end.
bool WaitForMore(const VoSystemFile& pipe, bool mayBeOver) {
    constexpr int kPause = 100;                    // ms: a signal may reach another thread
    constexpr int kSilence = 500;                  // ms: behind a sound that may be over
    constexpr std::chrono::seconds kLastMoment(1); // for a sender that got the signal, too
    constexpr std::chrono::milliseconds kAway(2);  // counts at most: a disk may stand still
    pollfd input{pipe.GetDescriptor(), POLLIN, 0};
    while (patience.count() > 0) {
        const Clock::time_point start = Clock::now();
        const bool isThere = ::poll(&input, 1, mayBeOver ? kSilence : kPause) > 0;
        const Clock::duration away = start - std::exchange(lastLook, Clock::now());
        if (isStopped)
            patience -= lastLook - start + std::min<Clock::duration>(away, kAway);
        // What begins only behind a signal was collected until then: it comes whole, and ends.
        if (isThere && !std::exchange(hasBegun, true))
            patience = lastSignal == 0 ? kLastMoment : Clock::duration::max();
        if (isThere || mayBeOver)
            return isThere;
    }
    return ::poll(&input, 1, 0) > 0 && (input.revents & POLLHUP) != 0; // what a sender has left that is gone
}

} // namespace

bool VoBeginLiveSound(const std::string& path) {
    std::error_code error;
    if (!std::filesystem::is_other(path == "-" ? "/dev/stdin" : path, error))
        return false;
    constexpr int kLargestPipe = 1 << 20; // bytes: recorders drop what has to wait until the library is there
    ::fcntl(STDIN_FILENO, F_SETPIPE_SZ, kLargestPipe);
    hasSender = path == "-";
    VoAnswerEndSignals(EndSound);
    return true;
}

bool VoReadLiveSound(const VoSystemFile& pipe, std::span<std::byte> buffer, std::size_t& count,
                     bool mayBeOver) {
    hasSender = true;
    count = 0;
    while (count < buffer.size() && WaitForMore(pipe, mayBeOver)) {
        const ssize_t got = ::read(pipe.GetDescriptor(), buffer.data() + count, buffer.size() - count);
        if (got == 0)
            return true;
        if (got > 0)
            count += static_cast<std::size_t>(got);
        else if (errno != EINTR)
            return false;
    }
    return true;
}

void VoEndAsTheSoundDid() {
    if (lastSignal != 0)
        VoEndBySignal(lastSignal);
}
