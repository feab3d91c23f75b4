#pragma once

#include "core/stream/stream.h"

/// A stream that stores its bytes as hexadecimal text in another stream. Each byte becomes two upper-case
/// digits. Sizes and positions are in bytes, not in digits.
class VoHexaStream final : public VoStream {
public:
    explicit VoHexaStream(VoStream& target) : target_(target) {}

    void Write(std::span<const std::byte> bytes) override;
    /// Throws "Invalid character to be converted to a number." if the text contains a character that isn't a
    /// hexadecimal digit.
    std::size_t Read(std::span<std::byte> buffer) override;
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override;
    std::int64_t GetPosition() override { return target_.GetPosition() / 2; }
    void Flush() override { target_.Flush(); }
    bool IsEndOfStream() override { return target_.IsEndOfStream(); }
    std::int64_t GetSize() override { return target_.GetSize() / 2; }

private:
    VoStream& target_;
};
