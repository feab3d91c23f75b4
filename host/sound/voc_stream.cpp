#include "host/sound/voc_stream.h"

#include <algorithm>
#include <array>

namespace {

constexpr std::int64_t kFirstBlockOffset = 26, kHeaderSize = 4;
constexpr std::uint8_t kContinuationBlock = 2, kSampleBlock = 9; // block types

} // namespace

VoVOCStream::VoVOCStream(std::unique_ptr<VoStream> file)
    : file_(std::move(file)), fileSize_(file_->GetSize()), size_(fileSize_),
      firstBlockEnd_(FindBlockEnd(kFirstBlockOffset, kSampleBlock).value_or(fileSize_)) {
    std::int64_t end = firstBlockEnd_;
    int continuationCount = 0;
    for (auto nextEnd = FindBlockEnd(end, kContinuationBlock); nextEnd;
         nextEnd = FindBlockEnd(end, kContinuationBlock)) {
        end = *nextEnd;
        ++continuationCount;
    }
    // Some programs declare a size that is too small for the first block. The samples after the declared end
    // may then look like the header of another block. Therefore, a single further block is only accepted if
    // it ends directly before the end mark, which is the last byte of the file. Several blocks in a row are
    // hardly a coincidence.
    if (continuationCount > 1 || end == fileSize_ - 1)
        size_ -= continuationCount * kHeaderSize;
    else
        firstBlockEnd_ = fileSize_;
    blockEnd_ = firstBlockEnd_;
}

/// Returns the end of the block at `offset`, or nothing if no block of this type begins there.
std::optional<std::int64_t> VoVOCStream::FindBlockEnd(std::int64_t offset, std::uint8_t type) {
    std::array<std::uint8_t, kHeaderSize> header{};
    file_->Seek(offset);
    file_->ReadUntilFull(std::as_writable_bytes(std::span(header)));
    const int size = header[1] | header[2] << 8 | header[3] << 16;
    return header[0] == type && size > 0 ? std::optional(offset + kHeaderSize + size) : std::nullopt;
}

std::size_t VoVOCStream::Read(std::span<std::byte> buffer) {
    Seek(position_);
    const auto remainingBlockBytes =
        static_cast<std::size_t>(std::min(blockEnd_, fileSize_) - skippedHeaderBytes_ - position_);
    const std::size_t count = file_->Read(buffer.first(std::min(buffer.size(), remainingBlockBytes)));
    position_ += static_cast<std::int64_t>(count);
    return count;
}

void VoVOCStream::Seek(std::int64_t offset, VoSeekOrigin origin) {
    const std::int64_t position = VoComputeSeekPosition(size_, position_, offset, origin);
    if (position < position_) {
        blockEnd_ = firstBlockEnd_;
        skippedHeaderBytes_ = 0;
    }
    while (blockEnd_ < fileSize_ && blockEnd_ - skippedHeaderBytes_ <= position) {
        const auto nextEnd = FindBlockEnd(blockEnd_, kContinuationBlock);
        skippedHeaderBytes_ += nextEnd ? kHeaderSize : 0;
        blockEnd_ = nextEnd.value_or(fileSize_);
    }
    position_ = position;
    file_->Seek(position_ + skippedHeaderBytes_);
}
