/*
 * Keeps one terminal line up to date while frames are counted. `Add` sums the frames and redraws
 * the line at most every 200 ms, starting a second after construction. The destructor erases the
 * line if one was drawn.
 */
#include "host/commands/progress.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <poll.h>
#include <string>
#include <sys/stat.h>
#include <unistd.h>

namespace {

/// "1 h 20 min", "3 min 5 s", "12 s".
std::string DescribeTime(double seconds) {
    // Rounds up, so 59.2 seconds become 60 and are shown as "1 min 0 s".
    const long whole = std::lround(std::ceil(std::max(seconds, 0.0)));
    const auto join = [](long more, const char* unit, long less, const char* smallUnit) {
        return std::to_string(more) + unit + std::to_string(less) + smallUnit;
    };
    // From an hour on, the seconds are dropped: 4800 gives "1 h 20 min".
    return whole >= 3600 ? join(whole / 3600, " h ", whole / 60 % 60, " min")
           : whole >= 60 ? join(whole / 60, " min ", whole % 60, " s")
                         : std::to_string(whole) + " s";
}

/// Of programs that hand sound on to each other only the last one shows something.
bool IsSeen() {
    struct stat output {};
    const bool isHandedOn = ::fstat(STDOUT_FILENO, &output) == 0 && S_ISFIFO(output.st_mode);
    return ::isatty(STDERR_FILENO) != 0 && !isHandedOn;
}

/// One that Ctrl-S holds does not, and a recorder won't wait for it.
bool TakesTerminalText() {
    pollfd terminal{STDERR_FILENO, POLLOUT, 0};
    // A timeout of 0 makes the call return at once instead of waiting for the terminal.
    return ::poll(&terminal, 1, 0) > 0;
}

} // namespace

VoProgress::VoProgress(std::optional<std::int64_t> all, int sampleRate)
    : all_(all), sampleRate_(sampleRate), isSeen_(IsSeen()) {}

VoProgress::~VoProgress() {
    if (isOpen_ && TakesTerminalText())
        std::fputs("\r\033[K", stderr);
}

void VoProgress::Add(std::int64_t frames) {
    done_ += frames;
    const auto now = Clock::now();
    if (!isSeen_ || now < next_ || !TakesTerminalText())
        return;
    next_ = now + std::chrono::milliseconds(200);
    isOpen_ = true;
    const double passed = std::chrono::duration<double>(now - start_).count();
    // Needs at least one finished frame, because the share is a divisor below. With a quarter done
    // after 10 seconds, 10 / 0.25 - 10 gives "30 s left".
    if (all_ && done_ > 0) {
        const double share = std::min(1.0, static_cast<double>(done_) / static_cast<double>(*all_));
        std::fprintf(stderr, "\r%3.0f %%, %s left\033[K", std::floor(100.0 * share),
                     DescribeTime(passed / share - passed).c_str());
    } else {
        std::fprintf(stderr, "\r%s of sound\033[K",
                     DescribeTime(static_cast<double>(done_) / sampleRate_).c_str());
    }
}
