#include "host/sound/sound_stream.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/text/formatter.h"
#include "host/sound/live_input.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <fcntl.h>
#include <poll.h>
#include <string_view>
#include <sys/ioctl.h>
#include <unistd.h>

VoSoundStream::VoSoundStream(VoSystemFile file, const VoString& name)
    : file_(std::move(file)), name_(name), start_(file_.Seek(0, SEEK_CUR)),
      size_(IsPipe() ? std::numeric_limits<std::int64_t>::max() : file_.GetSize() - start_) {}

/// Whether something follows that doesn't begin with the name of a chunk, a tag or another kind of file, perhaps behind an odd
/// length. Only looks at it, for other programs may read on there.
bool VoSoundStream::GoesOn() const {
    constexpr int kPatience = 500; // ms
    pollfd pipe{file_.GetDescriptor(), POLLIN, 0};
    int ends[2];
    if (::poll(&pipe, 1, kPatience) <= 0 || ::pipe2(ends, O_CLOEXEC) != 0)
        return false;
    VoSystemFile copy(ends[0]);
    const VoSystemFile copied(ends[1]);
    std::array<char, 5> next{};
    std::size_t count = 0;
    const auto isLetter = [](char letter, int) { return letter >= ' ' && letter <= '~'; };
    return ::tee(file_.GetDescriptor(), ends[1], next.size(), 0) == std::ssize(next) &&
           copy.Read(std::as_writable_bytes(std::span(next)), count) &&
           std::search_n(next.begin(), next.end(), 4, 0, isLetter) == next.end() &&
           std::string_view(next.data(), next.size()).find("ID3") == std::string_view::npos;
}

std::int64_t VoSoundStream::CountWaiting() const {
    int count = 0;
    ::ioctl(file_.GetDescriptor(), FIONREAD, &count);
    return count;
}

std::size_t VoSoundStream::Read(std::span<std::byte> buffer) {
    if (position_ == soundEnd_ && !isEndKnown_) {
        isEndKnown_ = !GoesOn();
        soundEnd_ += isEndKnown_ ? 0 : std::int64_t{1} << 32;
    }
    const auto most =
        static_cast<std::size_t>(std::min<std::int64_t>(std::ssize(buffer), soundEnd_ - position_));
    std::size_t count = 0;
    if (!VoReadSoundBytes(file_, buffer.first(most), count))
        VoThrow(VoFormat("\"{0}\" can't be read: {1}.", name_,
                         VoGetSystemErrorText({errno, std::generic_category()})),
                kVoCannotOpen);
    if (IsPipe() && count < buffer.size())
        VoEndLiveSound();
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
