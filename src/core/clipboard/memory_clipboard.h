#pragma once

#include "core/clipboard/clipboard.h"

#include <string>
#include <vector>

/// A clipboard that no other program sees. It takes nothing from the host's heap, since it may outlive the
/// library's module.
class VoMemoryClipboard final : public VoHostClipboard {
public:
    std::uint32_t RegisterFormat(const VoString& name) override;
    bool Write(std::uint32_t format, std::span<const std::byte> bytes) override;
    bool Read(std::uint32_t format, VoByteBuffer& bytes) override;

private:
    static constexpr std::uint32_t kFirstFormat = 0xC000;

    std::vector<std::string> names_;
    std::uint32_t format_ = 0;
    std::vector<std::byte> bytes_;
};
