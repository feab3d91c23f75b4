#pragma once

#include "core/stream/stream.h"

#include <array>

/// A stream that reads another stream through a cache of 4096 bytes. Use it for code that reads a few bytes
/// at a time and seeks often. `Read` may return fewer bytes than requested, even before the end of the
/// stream. Later changes of the other stream's size have no effect.
class VoBufferedStream final : public VoStream {
public:
    explicit VoBufferedStream(VoStream& source)
        : source_(source), size_(source.GetSize()), position_(source.GetPosition()) {}

    std::size_t Read(std::span<std::byte> buffer) override;
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override {
        position_ = VoComputeSeekPosition(size_, position_, offset, origin);
    }
    std::int64_t GetPosition() override { return position_; }
    bool IsEndOfStream() override { return position_ >= size_; }
    std::int64_t GetSize() override { return size_; }

private:
    std::size_t ReadFromSource(std::span<std::byte> buffer);

    VoStream& source_;
    const std::int64_t size_;
    std::int64_t position_;
    std::array<std::byte, 4096> cache_;
    std::int64_t cacheStart_ = 0;
    std::size_t cachedBytes_ = 0;
};
