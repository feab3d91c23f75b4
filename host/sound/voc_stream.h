#pragma once

#include "core/stream/stream.h"

#include <memory>
#include <optional>

/// A stream that returns a VOC file without the headers between the blocks of its sound. libsndfile would
/// decode these headers as samples.
class VoVOCStream final : public VoStream {
public:
    explicit VoVOCStream(std::unique_ptr<VoStream> file);

    /// Reads at most to the end of the current block, even if `buffer` isn't full then.
    std::size_t Read(std::span<std::byte> buffer) override;
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override;
    std::int64_t GetPosition() override { return position_; }
    std::int64_t GetSize() override { return size_; }

private:
    std::optional<std::int64_t> FindBlockEnd(std::int64_t offset, std::uint8_t type);

    std::unique_ptr<VoStream> file_;
    const std::int64_t fileSize_;
    std::int64_t size_, position_ = 0;
    std::int64_t firstBlockEnd_, blockEnd_; ///< offsets in `file_`, including headers
    std::int64_t skippedHeaderBytes_ = 0;   ///< total size of the removed headers before `position_`
};
