#pragma once

#include "core/clipboard/numbered_clipboard.h"

/// A clipboard in memory. Other programs can't access it.
class VoMemoryClipboard final : public VoNumberedClipboard {
public:
    bool Write(std::uint32_t format, std::span<const std::byte> bytes) override;
    bool Read(std::uint32_t format, VoByteBuffer& bytes) override;

private:
    std::uint32_t format_ = 0;
    std::vector<std::byte> bytes_;
};
