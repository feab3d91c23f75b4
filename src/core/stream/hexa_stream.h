#pragma once

#include "core/stream/stream.h"

/// Bytes kept as text: every byte is two upper-case hexadecimal digits in the target. Sizes and positions
/// count bytes.
class VoHexaStream final : public VoStream {
public:
    explicit VoHexaStream(VoStream& target) : target_(target) {}

    void Write(std::span<const std::byte> bytes) override;
    /// Raises "Invalid character to be converted to a number." for anything but digits.
    std::size_t Read(std::span<std::byte> buffer) override;
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override;
    std::int64_t GetPosition() override { return target_.GetPosition() / 2; }
    void Flush() override { target_.Flush(); }
    bool IsEndOfStream() override { return target_.IsEndOfStream(); }
    std::int64_t GetSize() override { return target_.GetSize() / 2; }

private:
    VoStream& target_;
};
