#include "host/live_input.h"

#include "host/end_signals.h"
#include "host/output_file.h"

#include <atomic>
#include <chrono>
#include <csignal>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace {

using Clock = std::chrono::steady_clock;
constexpr Clock::time_point kNever = Clock::time_point::max();

std::atomic<Clock::time_point> soundEnd = kNever;
std::atomic<int> lastSignal = 0;

extern "C" void EndSoon(int signal) {
    constexpr std::chrono::seconds kPatience(2);
    lastSignal = signal;
    Clock::time_point known = kNever;
    if (!soundEnd.compare_exchange_strong(known, Clock::now() + kPatience) &&
        Clock::now() >= known + kPatience)
        VoEndBySignal(signal); // it should have ended by now
}

bool isSenderAwaited = false;
std::vector<int> ignoredSignals; ///< while the sound is saved

/// From now on there is nothing to lose: only a terminal that is held may keep the program waiting.
void EndAtOnce() {
    for (const int signal : ignoredSignals)
        std::signal(signal, VoEndBySignal);
}

} // namespace

VoLiveInput::VoLiveInput(const std::string& path) {
    struct stat status {};
    const int result = path == "-" ? ::fstat(STDIN_FILENO, &status) : ::stat(path.c_str(), &status);
    isPipe_ = result == 0 &&
              (S_ISFIFO(status.st_mode) || S_ISSOCK(status.st_mode) || S_ISCHR(status.st_mode)); // a terminal
    if (!isPipe_)
        return;
    isSenderAwaited = true;
    if (path == "-")
        Begin();
    messages_.emplace();
    constexpr int kLargestPipe = 1 << 20; // bytes, as most systems allow it
    // Recorders drop what has to wait, also before anybody reads.
    if (path == "-" && ::fcntl(STDIN_FILENO, F_GETPIPE_SZ) < kLargestPipe)
        ::fcntl(STDIN_FILENO, F_SETPIPE_SZ, kLargestPipe);
}

void VoLiveInput::Begin() {
    if (!std::exchange(isSenderAwaited, false))
        return;
    VoAnswerEndSignals(SIG_DFL, EndSoon);
    VoAnswerEndSignals(VoEndBySignal, EndSoon); // the file that gets the sound may be there already
}

VoLiveInput::~VoLiveInput() {
    if (!isSecured_) // it was ended before there was any sound
        HandOnSignal();
    VoAnswerEndSignals(EndSoon, VoEndBySignal); // or still
    isSenderAwaited = false;
    soundEnd = kNever;
    EndAtOnce();
}

void VoLiveInput::Secure() {
    if (!std::exchange(isSecured_, true))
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
