#include "host/live_input.h"

#include "core/error/exception.h"
#include "host/end_signals.h"

#include <cerrno>
#include <chrono>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <poll.h>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

namespace {

std::atomic<bool> isAskedToEnd = false;

extern "C" void AskToEnd(int) {
    isAskedToEnd = true;
}

bool IsPipe(const VoSystemFile& file) {
    struct stat status {};
    return ::fstat(file.GetDescriptor(), &status) == 0 &&
           (S_ISFIFO(status.st_mode) || S_ISSOCK(status.st_mode));
}

} // namespace

VoLiveInput::VoLiveInput(const std::string& path) : path_(path) {
    std::error_code error;
    if (path == "-")
        source_ = VoSystemFile(::dup(STDIN_FILENO));
    else if (std::filesystem::is_fifo(path, error))
        source_.Open(path, false);
    int ends[2];
    if (!IsPipe(source_) || ::pipe2(ends, O_CLOEXEC) != 0)
        return;
    const VoSystemFile result(ends[0]);
    target_ = VoSystemFile(ends[1]);
    ::dup2(result.GetDescriptor(), STDIN_FILENO);
    path_ = "-";
    VoAnswerEndSignals(SIG_DFL, AskToEnd);
    thread_ = std::jthread([this] { HandOn(); });
}

VoLiveInput::~VoLiveInput() {
    if (!thread_.joinable())
        return;
    isOver_ = true;
    ::dup2(source_.GetDescriptor(), STDIN_FILENO); // nobody reads the other pipe any more
    thread_.join();
    VoAnswerEndSignals(AskToEnd, SIG_DFL);
}

void VoLiveInput::HandOn() {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::seconds kPatience(2);
    constexpr int kPause = 50; // ms
    sigset_t broken;
    ::sigemptyset(&broken);
    ::sigaddset(&broken, SIGPIPE);
    ::pthread_sigmask(SIG_BLOCK, &broken, nullptr);

    std::vector<std::byte> bytes(1 << 16);
    for (Clock::time_point end = Clock::time_point::max(); !isOver_ && Clock::now() < end;) {
        if (isAskedToEnd.exchange(false))
            end = std::min(end, Clock::now() + kPatience);
        pollfd source{source_.GetDescriptor(), POLLIN, 0};
        if (::poll(&source, 1, kPause) <= 0)
            continue;
        const ssize_t count = ::read(source_.GetDescriptor(), bytes.data(), bytes.size());
        if (count < 0 && (errno == EINTR || errno == EAGAIN))
            continue;
        if (count <= 0 || !target_.Write(std::span(bytes).first(static_cast<std::size_t>(count))))
            break;
    }
    target_.Close();
}
