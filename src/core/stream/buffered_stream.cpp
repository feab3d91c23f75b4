/*
 * Serves small reads from a block cached from the source, while large reads that miss the cache go
 * directly into the caller's buffer.
 */
#include "core/stream/buffered_stream.h"

#include <algorithm>

std::size_t VoBufferedStream::ReadFromSource(std::span<std::byte> buffer) {
    // `Seek` moves only `position_`, so the source can be elsewhere until it is read.
    if (source_.GetPosition() != position_)
        source_.Seek(position_);
    return source_.Read(buffer);
}

std::size_t VoBufferedStream::Read(std::span<std::byte> buffer) {
    const auto isCached = [this] {
        return position_ >= cacheStart_ && position_ - cacheStart_ < static_cast<std::int64_t>(cachedBytes_);
    };
    std::size_t count = 0;
    if (!isCached() && buffer.size() >= cache_.size()) {
        count = ReadFromSource(buffer);
    } else {
        if (!isCached()) {
            cachedBytes_ = 0; // the cache stays empty if the next line throws
            cachedBytes_ = ReadFromSource(cache_);
            cacheStart_ = position_;
        }
        const auto cachedRest = std::span(cache_).first(cachedBytes_).subspan(position_ - cacheStart_);
        // With 4096 bytes cached from 0, a read of 100 bytes at position 4090 returns 6.
        count = std::min(buffer.size(), cachedRest.size());
        std::copy_n(cachedRest.begin(), count, buffer.begin());
    }
    position_ += static_cast<std::int64_t>(count);
    return count;
}
