#pragma once

#include "core/stream/stream.h"

#include <array>

/// Reads another stream in pieces of a page, for whoever takes a few bytes at a time and goes back and forth. A read may
/// bring less than asked. The size is that at the beginning.
class VoBufferedStream final : public VoStream {
public:
    explicit VoBufferedStream(VoStream& source)
        : source_(source), size_(source.GetSize()), position_(source.GetPosition()) {}

    std::size_t Read(std::span<std::byte> buffer) override;
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override {
        position_ = VoSeekWithin(size_, position_, offset, origin);
    }
    std::int64_t GetPosition() override { return position_; }
    bool IsEndOfStream() override { return position_ >= size_; }
    std::int64_t GetSize() override { return size_; }

private:
    std::size_t ReadSource(std::span<std::byte> buffer);

    VoStream& source_;
    const std::int64_t size_;
    std::int64_t position_;
    std::array<std::byte, 4096> piece_;
    std::int64_t pieceStart_ = 0;
    std::size_t pieceSize_ = 0;
};
