#pragma once

#include "core/stream/hash_stream.h"

#include <array>

/// Digests what is written to it by MD5. It tells damaged files from whole ones; it is no protection against
/// forgery.
class VoMD5Stream final : public VoHashStream {
public:
    VoMD5Stream() : VoHashStream(kBlockSize) {}

    void Reset() override;
    /// Ends the message and answers its digest. The next write begins a new message.
    std::array<std::byte, 16> Finish();
    /// As `Finish`.
    void WriteDigest(VoStream& target) override { target.Write(Finish()); }
    int GetDigestSize() const override { return 16; }

private:
    static constexpr std::size_t kBlockSize = 64;
    using State = std::array<std::uint32_t, 4>;
    static constexpr State kInitialState = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};

    void DigestBlock(std::span<const std::byte> block) override;

    State state_ = kInitialState;
    std::uint64_t blocks_ = 0; ///< of the message so far
};
