#include "host/sound/sound_stream.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/text/formatter.h"
#include "host/sound/live_input.h"

#include <algorithm>
#include <cerrno>
#include <string_view>

namespace {

/// Whether a chunk, a tag or another file begins there. Letters alone don't say it: loud samples look like them.
bool BeginsSomethingElse(std::string_view start) {
    constexpr std::string_view kStarts[] = {"RIFF", "RF64", "FORM", "fLaC", "ID3", "TAG", "APETAG"};
    const bool isShort = start[7] == 0; // 16 MB at most
    return std::ranges::any_of(kStarts, [&](std::string_view other) { return start.starts_with(other); }) ||
           (isShort && std::ranges::all_of(start.substr(0, 4),
                                           [](char letter) { return letter >= ' ' && letter <= '~'; }));
}

/// Whether these bytes, which follow a sound, are more of it.
bool IsSound(std::span<const std::byte> bytes) {
    const std::string_view start(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return start.size() > 8 && !BeginsSomethingElse(start) &&
           !BeginsSomethingElse(start.substr(1)); // behind an odd length
}

} // namespace

VoSoundStream::VoSoundStream(VoSystemFile file, const VoString& name)
    : file_(std::move(file)), name_(name), start_(file_.Seek(0, SEEK_CUR)),
      size_(IsPipe() ? kNowhere : file_.GetSize() - start_) {}

std::size_t VoSoundStream::Read(std::span<std::byte> buffer) {
    if (!file_.IsOpen())
        return 0;
    const std::int64_t rest = soundEnd_ - position_;
    if (rest > 0)
        buffer = buffer.first(static_cast<std::size_t>(std::min<std::int64_t>(std::ssize(buffer), rest)));
    std::size_t count = 0;
    if (!(IsPipe() ? VoReadLiveSound(file_, buffer, count, rest == 0) : file_.Read(buffer, count)))
        VoThrow(VoFormat("\"{0}\" can't be read: {1}.", name_,
                         VoGetSystemErrorText({errno, std::generic_category()})),
                kVoCannotOpen);
    if (rest == 0) {
        if (!IsSound(buffer.first(count))) {
            file_.Close();
            return 0;
        }
        soundEnd_ = kNowhere;
    } else if (IsPipe() && count < buffer.size()) {
        file_.Close(); // more might come in the middle of a frame, from a sender that ends only now
    }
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
