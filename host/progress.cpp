/*
 * Shows on one terminal line how far a job has come: percent and time left if the total is known,
 * otherwise the length of sound so far. `Add` counts frames and rewrites the line, and the
 * destructor erases it.
 */
#include "host/progress.h"

#include "host/messages.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <sys/stat.h>
#include <unistd.h>

namespace {

/// "1 h 20 min", "3 min 5 s", "12 s".
std::string DescribeTime(double seconds) {
    const long whole = std::lround(std::ceil(std::max(seconds, 0.0)));
    const auto join = [](long more, const char* unit, long less, const char* smallUnit) {
        return std::to_string(more) + unit + std::to_string(less) + smallUnit;
    };
    // 4830 s become "1 h 20 min": 4830 / 60 is 80 minutes, and 80 % 60 leaves 20.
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

} // namespace

VoProgress::VoProgress(std::optional<std::int64_t> all, int sampleRate)
    : all_(all), sampleRate_(sampleRate), isSeen_(IsSeen()) {}

VoProgress::~VoProgress() {
    if (isOpen_)
        VoTell("\r\033[K");
}

void VoProgress::Add(std::int64_t frames) {
    // Counts even when nothing is shown, so that the next line is right.
    done_ += frames;
    const auto now = Clock::now();
    if (!isSeen_ || now < next_ || !VoIsAllTold())
        return;
    next_ = now + std::chrono::milliseconds(200);
    isOpen_ = true;
    const double passed = std::chrono::duration<double>(now - start_).count();
    if (all_ && done_ > 0) {
        const double share = std::min(1.0, static_cast<double>(done_) / static_cast<double>(*all_));
        // Rounds down, so that 100 % appears only when all frames are done.
        const std::string percent = std::to_string(std::lround(std::floor(100.0 * share)));
        // Assumes a steady speed: a quarter done after 10 s gives 10 / 0.25 - 10 = 30 s. The final
        // escape sequence erases the rest of a longer earlier line.
        VoTell("\r" + std::string(3 - percent.size(), ' ') + percent + " %, " +
               DescribeTime(passed / share - passed) + " left\033[K");
    } else {
        VoTell("\r" + DescribeTime(static_cast<double>(done_) / sampleRate_) + " of sound\033[K");
    }
}
