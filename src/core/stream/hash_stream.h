#pragma once

#include "core/stream/stream.h"

/// Digests what is written to it, block by block. A class says how large a block is and what one does.
class VoHashStream : public VoStream {
public:
    /// Raises "Cryptographic hash stream has not been initialized." without a block size.
    void Write(std::span<const std::byte> bytes) final;
    /// Hashes only go forward.
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) final {
        SeekByReading(offset, origin);
    }

    /// Forgets what was written.
    virtual void Reset() { used_ = 0; }
    /// Digests what is left as a block that ends in zeros.
    void FlushBlock();
    virtual void WriteDigest(VoStream& target) = 0;
    virtual int GetDigestSize() const = 0;

protected:
    explicit VoHashStream(std::size_t blockSize) : block_(blockSize) {}
    virtual void DigestBlock(std::span<const std::byte> block) = 0;
    /// Bytes that wait for the rest of their block.
    std::size_t GetUsed() const { return used_; }

private:
    VoByteBuffer block_;
    std::size_t used_ = 0;
};
