#pragma once

#include "core/stream/stream.h"

#include <array>
#include <memory>

enum class VoCompressionMode { kCompress, kDecompress };

/// A stream that compresses written bytes into another stream, or decompresses the bytes of another stream.
/// The other stream must exist as long as this stream is open. Compressed data is complete only after
/// `Finish`.
template <class Codec>
class VoCompressionStream final : public VoStream {
public:
    VoCompressionStream();
    /// `level` is 1 to 100, where 100 gives the smallest result. With levels up to 10, zlib doesn't compress
    /// and bzip2 throws.
    VoCompressionStream(VoStream& target, VoCompressionMode mode, int level = 100);
    ~VoCompressionStream() override;

    void Open(VoStream& target, VoCompressionMode mode, int level = 100);
    /// Writes the rest of the compressed data and ends the compression.
    void Finish();
    /// Closes the stream. Throws if it compresses data and `Finish` wasn't called.
    void Close();

    void Write(std::span<const std::byte> bytes) override;
    /// Throws "Source compressed stream has invalid content." if the data is damaged or truncated.
    std::size_t Read(std::span<std::byte> buffer) override;
    /// Skips bytes by reading them. Works only forward, and only when decompressing.
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override {
        SeekByReading(offset, origin);
    }
    /// Returns the number of uncompressed bytes that were read or written.
    std::int64_t GetPosition() override { return position_; }
    void Flush() override;
    bool IsEndOfStream() override { return isAtEnd_; }
    bool IsOpen() override { return codec_ != nullptr; }

private:
    /// Throws if the stream isn't open.
    Codec& GetCodec();
    /// Compresses input until the buffer is full or the input is used up, and writes the result. Returns true
    /// if the compressed data is complete.
    bool WriteCompressedBytes(Codec& codec, bool isFinishing);

    VoStream* target_ = nullptr;
    std::unique_ptr<Codec> codec_; ///< null before `Open`, and after `Close` or `Finish`
    std::int64_t position_ = 0;
    bool isAtEnd_ = false;
    std::array<std::byte, 4096> buffer_; ///< compressed bytes that were read or will be written
};

struct VoZLibCodec;
struct VoBZIPCodec;
using VoZLibStream = VoCompressionStream<VoZLibCodec>;
using VoBZIPStream = VoCompressionStream<VoBZIPCodec>;
