#pragma once

#include "core/stream/stream.h"

/// A stream that stores its bytes in memory. It grows when bytes are written past its end.
class VoMemoryStream final : public VoStream {
public:
    VoMemoryStream() = default;
    explicit VoMemoryStream(VoByteBuffer block) : block_(std::move(block)) {}

    void Write(std::span<const std::byte> bytes) override;
    std::size_t Read(std::span<std::byte> buffer) override;
    /// Reads a line like other streams, but a NUL doesn't end the line.
    VoLineResult ReadLine(std::span<char> buffer) override;
    /// Changes the position. Positions outside the stream are clamped.
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override;
    std::int64_t GetPosition() override { return static_cast<std::int64_t>(position_); }
    void Flush() override {}
    bool IsEndOfStream() override { return position_ >= GetBytes().size(); }
    std::int64_t GetSize() override { return static_cast<std::int64_t>(GetBytes().size()); }

    void Clear();
    /// Uses existing bytes without copying them, so they must stay valid. The first write copies them.
    void AttachExternal(std::span<const std::byte> bytes);
    void AttachBlock(VoByteBuffer block);
    /// Returns a copy of all bytes.
    VoByteBuffer GetBlock() const;
    /// Returns all bytes. The result is valid until the next change.
    std::span<const std::byte> GetBytes() const { return external_.data() ? external_ : block_; }

private:
    VoByteBuffer block_;
    std::span<const std::byte> external_; ///< used instead of `block_` if it isn't null
    std::size_t position_ = 0;
};
