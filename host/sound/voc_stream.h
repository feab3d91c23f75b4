#pragma once

#include "core/stream/stream.h"

#include <memory>
#include <optional>

/// A VOC file without the headers between the blocks of one sound, which libsndfile would play.
class VoVOCStream final : public VoStream {
public:
    explicit VoVOCStream(std::unique_ptr<VoStream> file);

    /// Gives no more than the rest of a block.
    std::size_t Read(std::span<std::byte> buffer) override;
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override;
    std::int64_t GetPosition() override { return position_; }
    std::int64_t GetSize() override { return size_; }

private:
    std::optional<std::int64_t> FindEnd(std::int64_t place, std::uint8_t type);

    std::unique_ptr<VoStream> file_;
    const std::int64_t fileSize_;
    std::int64_t size_, position_ = 0;
    std::int64_t firstEnd_, blockEnd_; ///< in the file
    std::int64_t skipped_ = 0;         ///< bytes of headers before the position
};
