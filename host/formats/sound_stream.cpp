/*
 * Reads a sound from an open file or a pipe and counts positions from where the descriptor stood
 * at the start. A regular file can be sought freely, while a pipe has no known size and accepts
 * only a seek to where it already is. Once reading arrives at the supposed end of the sound, the
 * bytes that wait in the pipe are examined without being consumed, and they decide whether the
 * sound goes on or reading ends there.
 */
#include "host/formats/sound_stream.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/text/formatter.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <chrono>
#include <fcntl.h>
#include <poll.h>
#include <string_view>
#include <thread>
#include <unistd.h>

namespace {

/// Whether eight bytes are the start of a chunk, of tags or of another file, and not samples.
bool BeginsSomethingElse(const char* bytes) {
    constexpr std::string_view kStarts[] = {"RIFF", "RF64", "FORM", "fLaC", "ID3", "APETAG"};
    const std::string_view start(bytes, 8);
    // A chunk has a four-letter name and then a little-endian length, so the last of the eight
    // bytes is the highest of that length: 1000 is stored as E8 03 00 00.
    const bool isShort = start[7] == 0; // 16 MB at most
    return std::ranges::any_of(kStarts, [&](std::string_view other) { return start.starts_with(other); }) ||
           (isShort && std::ranges::all_of(start.substr(0, 4),
                                           [](char letter) { return letter >= ' ' && letter <= '~'; }));
}

} // namespace

VoSoundStream::VoSoundStream(VoSystemFile file, const VoString& name)
    : file_(std::move(file)), name_(name), start_(file_.Seek(0, SEEK_CUR)),
      size_(IsPipe() ? std::numeric_limits<std::int64_t>::max() : file_.GetSize() - start_) {}

/// Only looks at what comes next, for other programs may read on there.
bool VoSoundStream::GoesOn() const {
    using Clock = std::chrono::steady_clock;
    constexpr int kLeastSound = 4096; // bytes, as every pipe holds them; less is the rest of something else
    constexpr std::chrono::milliseconds kPatience(500), kPause(2);
    if (::fcntl(file_.GetDescriptor(), F_GETPIPE_SZ) < 0)
        return false; // nobody can look into a socket like that
    const auto end = Clock::now() + kPatience;
    for (;; std::this_thread::sleep_for(kPause)) {
        pollfd pipe{file_.GetDescriptor(), POLLIN, 0};
        ::poll(&pipe, 1, 0);
        // Determined before the bytes are counted: what a sender writes just before it hangs up is
        // still seen by the count below.
        const bool isLast = (pipe.revents & POLLHUP) != 0 || Clock::now() >= end;
        if (file_.CountWaiting() >= kLeastSound)
            break;
        if (isLast)
            return false;
    }
    int ends[2];
    if (::pipe2(ends, O_CLOEXEC) != 0)
        return false;
    VoSystemFile copy(ends[0]);
    const VoSystemFile copied(ends[1]);
    std::array<char, 9> next{};
    std::size_t count = 0;
    // `tee` copies the bytes and leaves the originals in the pipe. Nine are needed to test eight
    // at offset 0 and eight at offset 1.
    return ::tee(file_.GetDescriptor(), ends[1], next.size(), SPLICE_F_NONBLOCK) == std::ssize(next) &&
           copy.Read(std::as_writable_bytes(std::span(next)), count) && !BeginsSomethingElse(next.data()) &&
           !BeginsSomethingElse(next.data() + 1); // behind an odd length
}

std::size_t VoSoundStream::Read(std::span<std::byte> buffer) {
    if (position_ == soundEnd_ && !isEndKnown_) {
        isEndKnown_ = !GoesOn();
        // Moves the end on by 4 GiB, after which the pipe is examined again. Otherwise the end
        // stays, and the read below gets an empty buffer.
        soundEnd_ += isEndKnown_ ? 0 : std::int64_t{1} << 32;
    }
    buffer = buffer.first(
        static_cast<std::size_t>(std::min<std::int64_t>(std::ssize(buffer), soundEnd_ - position_)));
    std::size_t count = 0;
    if (!file_.Read(buffer, count))
        VoThrow(VoFormat("\"{0}\" can't be read: {1}.", name_,
                         VoGetSystemErrorText({errno, std::generic_category()})),
                kVoCannotOpen);
    position_ += static_cast<std::int64_t>(count);
    return count;
}

void VoSoundStream::Seek(std::int64_t offset, VoSeekOrigin origin) {
    const std::int64_t position = VoSeekWithin(size_, position_, offset, origin);
    if (!IsPipe())
        file_.Seek(start_ + position, SEEK_SET);
    else if (position != position_)
        VoThrowStreamReadError();
    position_ = position;
}
