#include "core/clipboard/memory_clipboard.h"

#include <algorithm>

std::uint32_t VoMemoryClipboard::RegisterFormat(const VoString& name) {
    const auto known = std::find(names_.begin(), names_.end(), name.ToUTF8());
    const auto index = static_cast<std::uint32_t>(known - names_.begin());
    if (known == names_.end())
        names_.push_back(name.ToUTF8());
    return kFirstFormat + index;
}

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
