#include "core/clipboard/memory_clipboard.h"

bool VoMemoryClipboard::Write(std::uint32_t format, std::span<const std::byte> bytes) {
    bytes_.assign(bytes.begin(), bytes.end());
    format_ = format;
    return true;
}

bool VoMemoryClipboard::Read(std::uint32_t format, VoByteBuffer& bytes) {
    if (format != format_)
        return false;
    bytes.assign(bytes_.begin(), bytes_.end());
    return true;
}
