#include "host/sound/voc_stream.h"

#include <algorithm>
#include <array>

namespace {

constexpr std::int64_t kFirstBlock = 26, kHeaderSize = 4;
constexpr std::uint8_t kMoreSamples = 2, kSamples = 9; // of any width

} // namespace

VoVOCStream::VoVOCStream(std::unique_ptr<VoStream> file)
    : file_(std::move(file)), fileSize_(file_->GetSize()), size_(fileSize_),
      firstEnd_(FindEnd(kFirstBlock, kSamples).value_or(fileSize_)) {
    std::int64_t end = firstEnd_;
    int count = 0;
    for (auto next = FindEnd(end, kMoreSamples); next; next = FindEnd(end, kMoreSamples)) {
        end = *next;
        ++count;
    }
    // Some programs write too small a size, so that one of the samples behind it may look like a header.
    if (count > 1 || end == fileSize_ - 1)
        size_ -= count * kHeaderSize;
    else
        firstEnd_ = fileSize_;
    blockEnd_ = firstEnd_;
}

/// Of a block of that type which begins there.
std::optional<std::int64_t> VoVOCStream::FindEnd(std::int64_t place, std::uint8_t type) {
    std::array<std::uint8_t, kHeaderSize> header{};
    file_->Seek(place);
    file_->ReadUpTo(std::as_writable_bytes(std::span(header)));
    const int size = header[1] | header[2] << 8 | header[3] << 16;
    return header[0] == type && size > 0 ? std::optional(place + kHeaderSize + size) : std::nullopt;
}

std::size_t VoVOCStream::Read(std::span<std::byte> buffer) {
    Seek(position_);
    const auto rest = static_cast<std::size_t>(std::min(blockEnd_, fileSize_) - skipped_ - position_);
    const std::size_t count = file_->Read(buffer.first(std::min(buffer.size(), rest)));
    position_ += static_cast<std::int64_t>(count);
    return count;
}

void VoVOCStream::Seek(std::int64_t offset, VoSeekOrigin origin) {
    const std::int64_t position = VoSeekWithin(size_, position_, offset, origin);
    if (position < position_) {
        blockEnd_ = firstEnd_;
        skipped_ = 0;
    }
    while (blockEnd_ < fileSize_ && blockEnd_ - skipped_ <= position) {
        const auto next = FindEnd(blockEnd_, kMoreSamples);
        skipped_ += next ? kHeaderSize : 0;
        blockEnd_ = next.value_or(fileSize_);
    }
    position_ = position;
    file_->Seek(position_ + skipped_);
}
