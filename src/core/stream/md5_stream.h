#pragma once

#include "core/stream/hash_stream.h"

#include <array>

/// A stream that computes the MD5 digest of the written bytes. The digest detects damaged files, but doesn't
/// protect against intentional changes.
class VoMD5Stream final : public VoHashStream {
public:
    VoMD5Stream() : VoHashStream(kBlockSize) {}

    void Reset() override;
    /// Completes the message and returns its digest. The next write begins a new message.
    std::array<std::byte, 16> Finish();
    /// Completes the message and writes its digest to `target`.
    void WriteDigest(VoStream& target) override { target.Write(Finish()); }
    int GetDigestSize() const override { return 16; }

private:
    static constexpr std::size_t kBlockSize = 64;
    using State = std::array<std::uint32_t, 4>;
    static constexpr State kInitialState = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};

    void DigestBlock(std::span<const std::byte> block) override;

    State state_ = kInitialState;
    std::uint64_t blocks_ = 0; ///< number of processed blocks of the current message
};
