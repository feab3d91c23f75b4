#include "host/sound/live_input.h"

#include "host/termination_signals.h"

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
std::atomic<Clock::time_point> lastSignalTime;
std::atomic<bool> hasSender = false;       ///< whether another program has opened the pipe for writing
std::atomic<bool> isStopRequested = false; ///< whether reading must end soon, even if the sender continues

enum class SoundStart { kNone, kBeforeSignal, kAfterSignal };

// Only the thread that reads the pipe uses these variables.
SoundStart soundStart = SoundStart::kNone; ///< when the first data arrived
Clock::duration countedTime{};             ///< how much of the time limit has been used
Clock::time_point lastPollEnd;

/// Returns how long the sender may continue after a stop request:
/// - 30 seconds if it hasn't sent any data yet, because it may have to decode hours of sound first.
/// - One second if its first data arrived before the first termination signal, such as Ctrl-C. The sender may
///   have received the signal, too, and then only sends the rest.
/// - Without limit if its first data arrived after this signal. Such a sender collects a whole recording
///   until the signal, then sends it, and ends by itself.
Clock::duration GetTimeLimit() {
    switch (soundStart) {
    case SoundStart::kNone:
        return std::chrono::seconds(30);
    case SoundStart::kBeforeSignal:
        return std::chrono::seconds(1);
    case SoundStart::kAfterSignal:
        break;
    }
    return Clock::duration::max();
}

extern "C" void OnTerminationSignal(int signal) {
    constexpr std::chrono::seconds kRepeatInterval(2);
    const Clock::time_point now = Clock::now();
    // Ignores repeated signals, but accepts "kill" directly after Ctrl-C.
    if (now - lastSignalTime.load() < kRepeatInterval && (isStopRequested || signal == SIGINT))
        return;
    if (isStopRequested || !hasSender)
        VoTerminateBySignal(signal);
    lastSignalTime = now;
    // The first Ctrl-C also reaches the sender, which then ends by itself. Other signals may not reach it.
    isStopRequested = lastSignal != 0 || signal != SIGINT;
    lastSignal = signal;
}

/// Waits until data arrives or the sender closes the pipe. Returns false if the sound has ended: because the
/// time limit after a stop request is over, or because no data arrives although the sound may be complete.
bool WaitForInput(const VoSystemFile& pipe, bool mayHaveEnded) {
    // The time in milliseconds after which `isStopRequested` is checked again. A signal doesn't interrupt
    // `poll` if another thread receives it.
    constexpr int kPollInterval = 100;
    constexpr int kEndTimeout = 500; // ms
    const int timeout = mayHaveEnded ? kEndTimeout : kPollInterval;
    // The maximum time between two calls of `poll` that is added to `countedTime`. A slow disk can delay the
    // next call, and this delay must not use up the sender's time limit.
    constexpr std::chrono::milliseconds kMaxCountedDelay(2);
    pollfd pollRequest{pipe.GetDescriptor(), POLLIN, 0};
    while (countedTime < GetTimeLimit()) {
        const Clock::time_point pollStart = Clock::now();
        const bool hasInput = ::poll(&pollRequest, 1, timeout) > 0;
        const Clock::duration timeSinceLastPoll = pollStart - std::exchange(lastPollEnd, Clock::now());
        // Counts at most the timeout, because `poll` takes longer if the program was stopped with Ctrl-Z.
        if (isStopRequested)
            countedTime +=
                std::min<Clock::duration>(lastPollEnd - pollStart, std::chrono::milliseconds(timeout)) +
                std::min<Clock::duration>(timeSinceLastPoll, kMaxCountedDelay);
        if (hasInput && soundStart == SoundStart::kNone) {
            soundStart = lastSignal == 0 ? SoundStart::kBeforeSignal : SoundStart::kAfterSignal;
            countedTime = {}; // the new time limit begins now
        }
        if (hasInput || mayHaveEnded)
            return hasInput;
    }
    // The time limit is over. If the sender has closed the pipe, the data that is still in it is read, too.
    return ::poll(&pollRequest, 1, 0) > 0 && (pollRequest.revents & POLLHUP) != 0;
}

} // namespace

bool VoBeginLiveInputIfPipe(const std::string& path) {
    std::error_code error;
    if (!std::filesystem::is_other(path == "-" ? "/dev/stdin" : path, error))
        return false;
    // Enlarges the pipe at standard input, because recorders drop samples if it gets full while this program
    // still starts.
    constexpr int kMaxPipeSize = 1 << 20; // bytes
    ::fcntl(STDIN_FILENO, F_SETPIPE_SZ, kMaxPipeSize);
    hasSender = path == "-";
    VoSetTerminationSignalHandler(OnTerminationSignal);
    return true;
}

bool VoReadLiveInput(const VoSystemFile& pipe, std::span<std::byte> buffer, std::size_t& readBytes,
                     bool mayHaveEnded) {
    hasSender = true;
    readBytes = 0;
    while (readBytes < buffer.size() && WaitForInput(pipe, mayHaveEnded)) {
        const ssize_t result =
            ::read(pipe.GetDescriptor(), buffer.data() + readBytes, buffer.size() - readBytes);
        if (result == 0)
            return true;
        if (result > 0)
            readBytes += static_cast<std::size_t>(result);
        else if (errno != EINTR)
            return false;
    }
    return true;
}

void VoTerminateByReceivedSignal() {
    if (lastSignal != 0)
        VoTerminateBySignal(lastSignal);
}
