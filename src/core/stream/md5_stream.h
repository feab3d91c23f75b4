#pragma once

#include "core/stream/stream.h"

#include <array>

/// Digests what is written to it by MD5. It tells damaged files from whole ones; it is no protection against
/// forgery.
class VoMD5Stream final : public VoStream {
public:
    void Write(std::span<const std::byte> bytes) override;

    /// Ends the message and answers its digest. The next write begins a new message.
    std::array<std::byte, 16> Finish();

private:
    using State = std::array<std::uint32_t, 4>;
    static constexpr State kInitialState = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};

    void DigestBlock();

    State state_ = kInitialState;
    std::array<std::byte, 64> block_; ///< filled up to the length's remainder
    std::uint64_t length_ = 0;        ///< bytes of the message so far
};
