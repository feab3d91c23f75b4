/*
 * Cuts the written bytes into blocks of a fixed size and passes each full one to the subclass's
 * `DigestBlock`.
 */
#include "core/stream/hash_stream.h"

#include "core/error/exception.h"

#include <algorithm>

void VoHashStream::Write(std::span<const std::byte> bytes) {
    if (block_.empty())
        VoThrow(VoTranslate("Cryptographic hash stream has not been initialized."));
    while (!bytes.empty()) {
        // With blocks of 64 bytes and 60 bytes buffered, a write of 10 adds 4, digests the block
        // and keeps 6.
        const auto part = bytes.first(std::min(bytes.size(), block_.size() - bufferedSize_));
        std::ranges::copy(part, block_.begin() + static_cast<std::ptrdiff_t>(bufferedSize_));
        bufferedSize_ += part.size();
        bytes = bytes.subspan(part.size());
        if (bufferedSize_ == block_.size()) {
            DigestBlock(block_);
            bufferedSize_ = 0;
        }
    }
}

void VoHashStream::FlushBlock() {
    if (bufferedSize_ != 0)
        WritePadding(static_cast<std::int64_t>(block_.size() - bufferedSize_));
}
