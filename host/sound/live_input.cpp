#include "host/sound/live_input.h"

#include "host/end_signals.h"

#include <atomic>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <poll.h>
#include <unistd.h>

namespace {

using Clock = std::chrono::steady_clock;

std::atomic<int> lastSignal = 0;
std::atomic<Clock::time_point> lastTime;
std::atomic<bool> hasSender = false; ///< else a named pipe may wait for one for ever
std::atomic<bool> isStopped = false; ///< a second later no more is read, whatever the sender does

extern "C" void EndSound(int signal) {
    constexpr std::chrono::seconds kMashing(2);
    const Clock::time_point now = Clock::now();
    const bool isFurther = lastSignal != 0;
    if (isFurther && now - lastTime.load() < kMashing)
        return;
    if (isStopped || !hasSender)
        VoEndBySignal(signal);
    lastTime = now;
    isStopped = isFurther || signal == SIGTERM; // which may come to this program alone
    lastSignal = signal;
}

/// Whether a pipe has something to read, if only its end.
bool WaitForMore(const VoSystemFile& pipe) {
    constexpr int kPause = 100;                    // ms: a signal may reach another thread
    constexpr std::chrono::seconds kLastMoment(1); // for a sender that got the signal, too
    pollfd input{pipe.GetDescriptor(), POLLIN, 0};
    while (!isStopped || Clock::now() - lastTime.load() < kLastMoment)
        if (::poll(&input, 1, kPause) > 0)
            return true;
    return false;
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

bool VoReadLiveSound(const VoSystemFile& pipe, std::span<std::byte> buffer, std::size_t& count) {
    hasSender = true;
    count = 0;
    while (count < buffer.size() && WaitForMore(pipe)) {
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
