#include "host/formats/sound_stream.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/text/formatter.h"

#include <cerrno>
#include <limits>

VoSoundStream::VoSoundStream(VoSystemFile file, const VoString& name)
    : file_(std::move(file)), name_(name), start_(file_.Seek(0, SEEK_CUR)),
      size_(IsPipe() ? std::numeric_limits<std::int64_t>::max() : file_.GetSize() - start_) {}

std::size_t VoSoundStream::Read(std::span<std::byte> buffer) {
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
