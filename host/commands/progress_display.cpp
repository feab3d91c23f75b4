#include "host/commands/progress_display.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <poll.h>
#include <string>
#include <sys/stat.h>
#include <unistd.h>

namespace {

/// Returns a text such as "1 h 20 min", "3 min 5 s" or "12 s". Rounds up.
std::string FormatDuration(double seconds) {
    const long wholeSeconds = std::lround(std::ceil(std::max(seconds, 0.0)));
    const auto formatTwoUnits = [](long large, const char* largeUnit, long small, const char* smallUnit) {
        return std::to_string(large) + largeUnit + std::to_string(small) + smallUnit;
    };
    return wholeSeconds >= 3600 ? formatTwoUnits(wholeSeconds / 3600, " h ", wholeSeconds / 60 % 60, " min")
           : wholeSeconds >= 60 ? formatTwoUnits(wholeSeconds / 60, " min ", wholeSeconds % 60, " s")
                                : std::to_string(wholeSeconds) + " s";
}

/// Returns whether standard error is a terminal and standard output isn't a pipe. If several programs are
/// connected by pipes, only the last one shows its progress.
bool ShouldShowProgress() {
    struct stat output {};
    const bool isPiped = ::fstat(STDOUT_FILENO, &output) == 0 && S_ISFIFO(output.st_mode);
    return ::isatty(STDERR_FILENO) != 0 && !isPiped;
}

/// Returns false in two cases:
/// - The program runs in the background, and the user may be typing another command.
/// - The user has stopped the terminal with Ctrl-S. Writing would then block the program, which may be
///   recording.
bool CanWriteToTerminal() {
    pollfd terminal{STDERR_FILENO, POLLOUT, 0};
    const pid_t foregroundGroup = ::tcgetpgrp(STDERR_FILENO); // -1 without a controlling terminal ("su -c")
    return (foregroundGroup == -1 || foregroundGroup == ::getpgrp()) && ::poll(&terminal, 1, 0) > 0;
}

} // namespace

VoProgressDisplay::VoProgressDisplay(std::optional<std::int64_t> totalFrames, int sampleRate)
    : totalFrames_(totalFrames), sampleRate_(sampleRate), isEnabled_(ShouldShowProgress()) {}

VoProgressDisplay::~VoProgressDisplay() {
    if (hasPrinted_ && CanWriteToTerminal())
        std::fputs("\r\033[K", stderr);
}

void VoProgressDisplay::AddCompletedFrames(std::int64_t frames) {
    completedFrames_ += frames;
    const auto now = Clock::now();
    if (!isEnabled_ || now < nextUpdate_ || !CanWriteToTerminal())
        return;
    nextUpdate_ = now + std::chrono::milliseconds(200);
    hasPrinted_ = true;
    const double elapsedSeconds = std::chrono::duration<double>(now - start_).count();
    if (totalFrames_ && completedFrames_ > 0) {
        const double fraction =
            std::min(1.0, static_cast<double>(completedFrames_) / static_cast<double>(*totalFrames_));
        std::fprintf(stderr, "\r%3.0f %%, %s left\033[K", std::floor(100.0 * fraction),
                     FormatDuration(elapsedSeconds / fraction - elapsedSeconds).c_str());
    } else {
        std::fprintf(stderr, "\r%s of sound so far\033[K",
                     FormatDuration(static_cast<double>(completedFrames_) / sampleRate_).c_str());
    }
}
