#pragma once

#include "core/stream/stream.h"

#include <memory>

/// A stream that represents a part of another stream. The part begins at the current position of the other
/// stream and has a fixed size.
class VoSizeStream final : public VoStream {
public:
    VoSizeStream(VoStream& target, std::int64_t size, bool isSeekable);
    VoSizeStream(std::unique_ptr<VoStream> target, std::int64_t size, bool isSeekable);

    /// Writes the bytes that fit into the part. Throws if there are more bytes.
    void Write(std::span<const std::byte> bytes) override;
    std::size_t Read(std::span<std::byte> buffer) override;
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override;
    std::int64_t GetPosition() override { return position_; }
    void Flush() override { target_.Flush(); }
    bool IsEndOfStream() override { return position_ == size_; }
    std::int64_t GetSize() override { return size_; }

private:
    std::size_t ClampToRemainingSize(std::size_t count) const;

    std::unique_ptr<VoStream> ownedTarget_;
    VoStream& target_;
    bool isSeekable_;
    std::int64_t start_;
    std::int64_t position_ = 0; ///< relative to `start_`
    std::int64_t size_;
};
