/*
 * Moves one position through bytes that are either its own block or a view of external memory.
 * Reads use the view while there is one; the first non-empty write copies it into the block and
 * drops it. Attaching resets the position and seeking clamps it, so the position stays within the
 * bytes.
 */
#include "core/stream/memory_stream.h"

#include <algorithm>

void VoMemoryStream::Write(std::span<const std::byte> bytes) {
    if (bytes.empty())
        return;
    if (external_.data())
        block_ = GetBlock();
    external_ = {};
    // Overwrites from the position and appends the rest: with 10 bytes, position 8 and 5 new
    // bytes, 2 are replaced and 3 added.
    const std::size_t replaced = std::min(bytes.size(), block_.size() - position_);
    const auto start = block_.begin() + static_cast<std::ptrdiff_t>(position_);
    std::copy_n(bytes.begin(), replaced, start);
    block_.insert(block_.end(), bytes.begin() + static_cast<std::ptrdiff_t>(replaced), bytes.end());
    position_ += bytes.size();
}

std::size_t VoMemoryStream::Read(std::span<std::byte> buffer) {
    const auto rest = GetBytes().subspan(position_);
    const std::size_t count = std::min(buffer.size(), rest.size());
    std::copy_n(rest.begin(), count, buffer.begin());
    position_ += count;
    return count;
}

VoLineResult VoMemoryStream::ReadLine(std::span<char> buffer) {
    const bool hadData = !IsEndOfStream();
    const VoLineResult result = ReadLineInto(buffer, false);
    // If just a carriage return is left, no character is stored, yet a line was read.
    return result == VoLineResult::kNoMoreData && hadData ? VoLineResult::kComplete : result;
}

void VoMemoryStream::Seek(std::int64_t offset, VoSeekOrigin origin) {
    position_ = static_cast<std::size_t>(VoComputeSeekPosition(GetSize(), GetPosition(), offset, origin));
}

void VoMemoryStream::Clear() {
    AttachBlock({});
}

void VoMemoryStream::AttachExternal(std::span<const std::byte> bytes) {
    Clear();
    external_ = bytes;
}

void VoMemoryStream::AttachBlock(VoByteBuffer block) {
    block_ = std::move(block);
    external_ = {};
    position_ = 0;
}

VoByteBuffer VoMemoryStream::GetBlock() const {
    const auto bytes = GetBytes();
    return {bytes.begin(), bytes.end()};
}
