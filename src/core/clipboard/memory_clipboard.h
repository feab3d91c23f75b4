#pragma once

#include "core/clipboard/clipboard.h"
#include "core/clipboard/clipboard_formats.h"

/// A clipboard that no other program sees. It takes nothing from the host's heap, since it may outlive the
/// library's module.
class VoMemoryClipboard final : public VoHostClipboard {
public:
    std::uint32_t RegisterFormat(const VoString& name) override { return formats_.Register(name); }
    bool Write(std::uint32_t format, std::span<const std::byte> bytes) override;
    bool Read(std::uint32_t format, VoByteBuffer& bytes) override;

private:
    VoClipboardFormats formats_;
    std::uint32_t format_ = 0;
    std::vector<std::byte> bytes_;
};
