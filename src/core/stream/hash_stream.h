#pragma once

#include "core/stream/stream.h"

/// Base class of streams that compute a digest of the written bytes. Subclasses process fixed-size blocks.
class VoHashStream : public VoStream {
public:
    /// Throws "Cryptographic hash stream has not been initialized." if the block size is 0.
    void Write(std::span<const std::byte> bytes) final;
    /// Throws, except for `Seek(0, VoSeekOrigin::kCurrent)`, because the digest must include all bytes in
    /// their order.
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) final {
        SeekByReading(offset, origin);
    }

    /// Discards all bytes written so far, and starts a new message.
    virtual void Reset() { bufferedSize_ = 0; }
    /// Fills up an incomplete block with zeros and processes it. Does nothing if no block is incomplete.
    void FlushBlock();
    virtual void WriteDigest(VoStream& target) = 0;
    virtual int GetDigestSize() const = 0;

protected:
    explicit VoHashStream(std::size_t blockSize) : block_(blockSize) {}
    virtual void DigestBlock(std::span<const std::byte> block) = 0;
    /// Returns the number of bytes in the incomplete last block.
    std::size_t GetBufferedSize() const { return bufferedSize_; }

private:
    VoByteBuffer block_;
    std::size_t bufferedSize_ = 0;
};
