#include "host/sound/sound_stream.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/text/formatter.h"
#include "host/sound/live_input.h"

#include <algorithm>
#include <cerrno>
#include <string_view>

namespace {

/// Returns whether `start` begins with a chunk, a tag or another file. Loud samples can look like the four
/// letters of a chunk name. Therefore, a chunk must also have a plausible size.
bool StartsWithOtherData(std::string_view start) {
    constexpr std::string_view kSignatures[] = {"RIFF", "RF64", "FORM", "fLaC", "ID3", "TAG", "APETAG"};
    const bool isChunkSizeSmall = start[7] == 0; // less than 16 MB
    return std::ranges::any_of(kSignatures,
                               [&](std::string_view signature) { return start.starts_with(signature); }) ||
           (isChunkSizeSmall && std::ranges::all_of(start.substr(0, 4), [](char letter) {
                return letter >= ' ' && letter <= '~';
            }));
}

/// Returns whether `bytes`, which follow the declared end of a sound, are more samples of this sound.
bool ContinuesSound(std::span<const std::byte> bytes) {
    const std::string_view start(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return start.size() > 8 && !StartsWithOtherData(start) &&
           !StartsWithOtherData(start.substr(1)); // a padding byte follows a sound of odd size
}

} // namespace

VoSoundStream::VoSoundStream(VoSystemFile file, const VoString& displayName)
    : file_(std::move(file)), displayName_(displayName), startOffset_(file_.Seek(0, SEEK_CUR)),
      size_(IsPipe() ? kUnknownEnd : file_.GetSize() - startOffset_) {}

std::size_t VoSoundStream::Read(std::span<std::byte> buffer) {
    if (!file_.IsOpen())
        return 0;
    const std::int64_t remainingSoundBytes = soundEnd_ - position_;
    if (remainingSoundBytes > 0)
        buffer = buffer.first(
            static_cast<std::size_t>(std::min<std::int64_t>(std::ssize(buffer), remainingSoundBytes)));
    std::size_t count = 0;
    if (!(IsPipe() ? VoReadLiveInput(file_, buffer, count, remainingSoundBytes == 0)
                   : file_.Read(buffer, count)))
        VoThrow(VoFormat("\"{0}\" can't be read: {1}.", displayName_,
                         VoGetSystemErrorText({errno, std::generic_category()})),
                kVoCannotOpen);
    if (remainingSoundBytes == 0) {
        if (!ContinuesSound(buffer.first(count))) {
            file_.Close();
            return 0;
        }
        soundEnd_ = kUnknownEnd;
    } else if (IsPipe() && count < buffer.size()) {
        // Closes the pipe, because the sound has ended even if the sender continues to write. Later data
        // could begin in the middle of a frame and would be read as noise.
        file_.Close();
    }
    position_ += static_cast<std::int64_t>(count);
    return count;
}

void VoSoundStream::Seek(std::int64_t offset, VoSeekOrigin origin) {
    const std::int64_t position = VoComputeSeekPosition(size_, position_, offset, origin);
    if (!IsPipe())
        file_.Seek(startOffset_ + position, SEEK_SET);
    else if (position != position_)
        VoThrowStreamReadError();
    position_ = position;
}
