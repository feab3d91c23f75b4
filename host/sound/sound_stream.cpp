#include "host/sound/sound_stream.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/text/formatter.h"
#include "host/sound/live_input.h"

#include <algorithm>
#include <cerrno>
#include <string_view>

namespace {

/// Whether these bytes, which follow a sound, are more of it: no chunk, tag or other file begins there, perhaps behind an odd
/// length.
bool IsSound(std::span<const std::byte> bytes) {
    const std::string_view start(reinterpret_cast<const char*>(bytes.data()),
                                 std::min<std::size_t>(bytes.size(), 5));
    const auto isLetter = [](char letter, int) { return letter >= ' ' && letter <= '~'; };
    return start.size() == 5 && std::search_n(start.begin(), start.end(), 4, 0, isLetter) == start.end() &&
           start.find("ID3") == std::string_view::npos;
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
    if (!(IsPipe() ? VoReadLiveSound(file_, buffer, count) : file_.Read(buffer, count)))
        VoThrow(VoFormat("\"{0}\" can't be read: {1}.", name_,
                         VoGetSystemErrorText({errno, std::generic_category()})),
                kVoCannotOpen);
    if (rest == 0) {
        if (!IsSound(buffer.first(count))) {
            file_.Close();
            return 0;
        }
        soundEnd_ = kNowhere;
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
