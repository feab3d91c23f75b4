#include "host/live_input.h"

#include "host/end_signals.h"
#include "host/output_file.h"

#include <atomic>
#include <chrono>
#include <csignal>
#include <fcntl.h>
#include <semaphore.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace {

using Clock = std::chrono::steady_clock;
constexpr Clock::time_point kNever = Clock::time_point::max();

std::atomic<Clock::time_point> soundEnd = kNever, keepingStart = kNever;
std::atomic<int> lastSignal = 0;
sem_t laterSignal;

extern "C" void EndSoon(int signal) {
    constexpr std::chrono::seconds kPatience(2);
    lastSignal = signal;
    const Clock::time_point now = Clock::now();
    Clock::time_point known = kNever;
    if (soundEnd.compare_exchange_strong(known, now + kPatience) || now < known + kPatience)
        return;
    known = kNever; // it should have ended by now
    if (keepingStart.compare_exchange_strong(known, now))
        ::sem_post(&laterSignal);
    else if (now >= known + kPatience)
        VoEndBySignal(signal);
}

bool isSenderAwaited = false;
std::vector<int> ignoredSignals; ///< while the sound is saved

/// From now on there is nothing to lose: only a terminal that is held may keep the program waiting.
void EndAtOnce() {
    for (const int signal : ignoredSignals)
        std::signal(signal, VoEndBySignal);
}

} // namespace

VoLiveInput::VoLiveInput(const std::string& path, std::function<void()> keep) {
    struct stat status {};
    const int result = path == "-" ? ::fstat(STDIN_FILENO, &status) : ::stat(path.c_str(), &status);
    isPipe_ = result == 0 &&
              (S_ISFIFO(status.st_mode) || S_ISSOCK(status.st_mode) || S_ISCHR(status.st_mode)); // a terminal
    if (!isPipe_)
        return;
    ::sem_init(&laterSignal, 0, 0);
    isSenderAwaited = true;
    if (path == "-")
        Begin();
    messages_.emplace();
    constexpr int kLargestPipe = 1 << 20; // bytes, as most systems allow it
    // Recorders drop what has to wait, also before anybody reads.
    if (path == "-" && ::fcntl(STDIN_FILENO, F_GETPIPE_SZ) < kLargestPipe)
        ::fcntl(STDIN_FILENO, F_SETPIPE_SZ, kLargestPipe);
    keeper_ = std::thread([this, keep = std::move(keep)] { KeepAtLaterSignal(keep); });
}

void VoLiveInput::Begin() {
    if (!std::exchange(isSenderAwaited, false))
        return;
    VoAnswerEndSignals(SIG_DFL, EndSoon);
    VoAnswerEndSignals(VoEndBySignal, EndSoon); // the file that gets the sound may be there already
}

VoLiveInput::~VoLiveInput() {
    if (!isSecured_) { // it was ended before there was any sound
        Decide();
        HandOnSignal();
    }
    VoAnswerEndSignals(EndSoon, VoEndBySignal); // or still
    if (keeper_.joinable()) {
        ::sem_post(&laterSignal);
        keeper_.join();
    }
    isSenderAwaited = false;
    soundEnd = keepingStart = kNever;
    EndAtOnce();
}

void VoLiveInput::KeepAtLaterSignal(const std::function<void()>& keep) {
    sigset_t signals; // others answer them
    ::sigfillset(&signals);
    ::pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    while (::sem_wait(&laterSignal) != 0)
        continue;
    if (isDecided_.exchange(true))
        return;
    keep();
    ::pthread_sigmask(SIG_UNBLOCK, &signals, nullptr);
    VoEndBySignal(lastSignal);
}

void VoLiveInput::Decide() {
    while (isDecided_.exchange(true))
        ::pause();
}

void VoLiveInput::Secure() {
    if (std::exchange(isSecured_, true))
        return;
    Decide();
    ignoredSignals = VoAnswerEndSignals(EndSoon, SIG_IGN);
}

bool VoLiveInput::HasSignal() {
    return lastSignal != 0;
}

void VoLiveInput::HandOnSignal() {
    if (lastSignal == 0)
        return;
    EndAtOnce();
    VoWaitUntilTold();
    VoEndBySignal(lastSignal);
}

bool VoLiveInput::IsOver() {
    return Clock::now() >= soundEnd.load();
}
