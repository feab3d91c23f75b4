#pragma once

#include "core/stream/stream.h"

/// A stream over bytes in memory. It grows as it is written.
class VoMemoryStream final : public VoStream {
public:
    VoMemoryStream() = default;
    explicit VoMemoryStream(VoByteBuffer block) : block_(std::move(block)) {}

    void Write(std::span<const std::byte> bytes) override;
    std::size_t Read(std::span<std::byte> buffer) override;
    /// A NUL is part of its line.
    VoLineResult ReadLine(std::span<char> buffer) override;
    /// Positions outside the data become its start or its end.
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override;
    std::int64_t GetPosition() override { return static_cast<std::int64_t>(position_); }
    void Flush() override {}
    bool IsEndOfStream() override { return position_ >= GetBytes().size(); }
    std::int64_t GetSize() override { return static_cast<std::int64_t>(GetBytes().size()); }

    void Clear();
    /// Reads foreign bytes in place, which must outlive their use here. The first write copies them.
    void AttachExternal(std::span<const std::byte> bytes);
    void AttachBlock(VoByteBuffer block);
    /// A copy of all the bytes.
    VoByteBuffer GetBlock() const;
    /// All the bytes, valid until the next change.
    std::span<const std::byte> GetBytes() const { return external_.data() ? external_ : block_; }

private:
    VoByteBuffer block_;
    std::span<const std::byte> external_; ///< in place of the block while it is set
    std::size_t position_ = 0;
};
