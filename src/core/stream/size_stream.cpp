/*
 * Limits access to a fixed-size window of another stream, starting where that stream stands at
 * construction. Reads and writes happen at the target's current position, so other code must not
 * move the target in between. `position_` counts within the window and stays between 0 and
 * `size_`, which the clamping relies on.
 */
#include "core/stream/size_stream.h"

#include "core/error/exception.h"

#include <algorithm>

VoSizeStream::VoSizeStream(VoStream& target, std::int64_t size, bool isSeekable)
    : target_(target), isSeekable_(isSeekable), start_(target.GetPosition()),
      size_(std::max<std::int64_t>(size, 0)) {}

VoSizeStream::VoSizeStream(std::unique_ptr<VoStream> target, std::int64_t size, bool isSeekable)
    : VoSizeStream(*target, size, isSeekable) {
    // `target_` is already bound to the object, which keeps its address when the ownership moves.
    ownedTarget_ = std::move(target);
}

std::size_t VoSizeStream::ClampToRemainingSize(std::size_t count) const {
    return std::min(count, static_cast<std::size_t>(size_ - position_));
}

void VoSizeStream::Write(std::span<const std::byte> bytes) {
    const std::size_t fittingSize = ClampToRemainingSize(bytes.size());
    target_.Write(bytes.first(fittingSize));
    position_ += static_cast<std::int64_t>(fittingSize);
    // With 3 bytes left, a write of 5 stores 3 and then throws.
    if (fittingSize < bytes.size())
        VoThrow(VoTranslate("The stream cannot be written, because its size is out of range."), kVoBadData);
}

std::size_t VoSizeStream::Read(std::span<std::byte> buffer) {
    const std::size_t count = target_.Read(buffer.first(ClampToRemainingSize(buffer.size())));
    position_ += static_cast<std::int64_t>(count);
    return count;
}

void VoSizeStream::Seek(std::int64_t offset, VoSeekOrigin origin) {
    if (!isSeekable_)
        VoThrow(VoTranslate("Seeking operation is forbidden for the size-stream."), kVoBadData);
    const std::int64_t position = VoComputeSeekPosition(size_, position_, offset, origin);
    target_.Seek(start_ + position); // throws if the target can't seek backwards
    // Set last, so that a failed seek leaves the position unchanged.
    position_ = position;
}
