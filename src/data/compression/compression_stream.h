#pragma once

#include "core/stream/stream.h"

#include <array>
#include <memory>

enum class VoPacking { kPack, kUnpack };

/// Packs what is written to it into another stream, or unpacks what that stream holds. That stream must
/// outlive its use here. A packing stream is complete only after `Finish`.
template <class Codec>
class VoCompressionStream final : public VoStream {
public:
    VoCompressionStream();
    /// Levels go from 1 to 100, the smallest result.
    VoCompressionStream(VoStream& target, VoPacking packing, int level = 100);
    ~VoCompressionStream() override;

    void Open(VoStream& target, VoPacking packing, int level = 100);
    /// Writes what is still held back.
    void Finish();
    /// Raises when the stream packs and wasn't finished.
    void Close();

    void Write(std::span<const std::byte> bytes) override;
    /// Raises "Source compressed stream has invalid content." also for one that was cut short.
    std::size_t Read(std::span<std::byte> buffer) override;
    /// Only forward, while unpacking.
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override {
        SeekByReading(offset, origin);
    }
    /// Counts unpacked bytes.
    std::int64_t GetPosition() override { return position_; }
    void Flush() override;
    bool IsEndOfStream() override { return isAtEnd_; }
    bool IsOpen() override { return codec_ != nullptr; }

private:
    /// Raises while there is none.
    Codec& GetCodec();
    /// Packs as much as the buffer takes; answers whether the packed stream is complete.
    bool WriteBlock(Codec& codec, bool isFinishing);

    VoStream* target_ = nullptr;
    std::unique_ptr<Codec> codec_; ///< null while closed and after `Finish`
    std::int64_t position_ = 0;
    bool isAtEnd_ = false;
    std::array<std::byte, 4096> buffer_; ///< packed bytes on their way
};

struct VoZLibCodec;
struct VoBZIPCodec;
using VoZLibStream = VoCompressionStream<VoZLibCodec>;
using VoBZIPStream = VoCompressionStream<VoBZIPCodec>;
