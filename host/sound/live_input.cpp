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
std::atomic<bool> isStopped = false; ///< no more is read, whatever the sender does

bool IsFurther(int signal) {
    constexpr std::chrono::seconds kMashing(2);
    const Clock::time_point now = Clock::now();
    if (lastSignal != 0 && now - lastTime.load() < kMashing)
        return false;
    lastTime = now;
    return lastSignal.exchange(signal) != 0;
}

extern "C" void EndSound(int signal) {
    if (IsFurther(signal) || signal == SIGTERM) // which may come to this program alone
        isStopped = true;
}

extern "C" void EndProgram(int signal) {
    if (IsFurther(signal))
        VoEndBySignal(signal);
}

/// Whether a pipe has something to read, if only its end.
bool WaitForMore(int pipe) {
    constexpr int kPause = 100, kPatience = 2000; // ms: another effect may be slow, and the machine busy
    for (int silence = 0; !isStopped; silence += lastSignal != 0 ? kPause : 0) {
        pollfd input{pipe, POLLIN, 0};
        if (::poll(&input, 1, kPause) > 0)
            return true;
        if (silence == kPatience)
            isStopped = true;
    }
    return false;
}

} // namespace

bool VoBeginLiveSound(const std::string& path) {
    std::error_code error;
    if (!std::filesystem::is_other(path == "-" ? "/dev/stdin" : path, error))
        return false;
    constexpr int kLargestPipe = 1 << 20; // bytes: recorders drop what has to wait until the library is there
    ::fcntl(STDIN_FILENO, F_SETPIPE_SZ, kLargestPipe);
    VoAnswerEndSignals(SIG_DFL, EndSound);
    return true;
}

bool VoReadSoundBytes(VoSystemFile& file, std::span<std::byte> buffer, std::size_t& count) {
    if (file.Seek(0, SEEK_CUR) >= 0) // no pipe
        return file.Read(buffer, count);
    count = 0;
    while (count < buffer.size() && WaitForMore(file.GetDescriptor())) {
        const ssize_t got = ::read(file.GetDescriptor(), buffer.data() + count, buffer.size() - count);
        if (got == 0)
            return true;
        if (got > 0)
            count += static_cast<std::size_t>(got);
        else if (errno != EINTR)
            return false;
    }
    return true;
}

void VoEndLiveSound() {
    VoAnswerEndSignals(EndSound, EndProgram);
}

void VoEndAsTheSoundDid() {
    if (lastSignal != 0)
        VoEndBySignal(lastSignal);
}
