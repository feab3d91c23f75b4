#include "core/clipboard/clipboard.h"

#include "core/clipboard/memory_clipboard.h"
#include "core/error/exception.h"
#include "core/module/host_interface.h"

#include <algorithm>
#include <string>

namespace {

VoHostClipboard& GetClipboard() {
    static VoMemoryClipboard memoryClipboard;
    VoWindowsConfiguration* const windows = VoGetWindowsConfiguration();
    VoHostClipboard* const hostClipboard = windows ? windows->GetClipboard() : nullptr;
    return hostClipboard ? *hostClipboard : memoryClipboard;
}

void Write(std::uint32_t format, std::span<const std::byte> bytes) {
    if (!GetClipboard().Write(format, bytes))
        VoThrow(VoTranslate("Error accessing clipboard. "));
}

VoByteBuffer Read(std::uint32_t format) {
    VoByteBuffer bytes;
    if (!GetClipboard().Read(format, bytes))
        VoThrow(VoTranslate("No data present in clipboard. "));
    return bytes;
}

} // namespace

std::uint32_t VoRegisterClipboardFormat(const VoString& name) {
    return GetClipboard().RegisterFormat(name);
}

VoByteBuffer VoEncodeClipboardText(const VoString& text) {
    const std::u16string units = text.ToWide();
    const auto bytes = std::as_bytes(std::span(units.c_str(), units.size() + 1));
    return {bytes.begin(), bytes.end()};
}

VoString VoDecodeClipboardText(std::span<const std::byte> bytes) {
    std::u16string units(bytes.size() / sizeof(char16_t), u'\0');
    std::copy_n(bytes.begin(), units.size() * sizeof(char16_t),
                std::as_writable_bytes(std::span(units)).begin());
    return VoString::FromWide(units.substr(0, units.find(u'\0')));
}

void VoClipboard::SetText(const VoString& text) {
    Write(kVoClipboardText, VoEncodeClipboardText(text));
}

VoString VoClipboard::GetText() {
    return VoDecodeClipboardText(Read(kVoClipboardText));
}

void VoClipboard::SetData(const VoMemoryStream& stream, std::uint32_t format) {
    if (!stream.GetBytes().empty())
        Write(format, stream.GetBytes());
}

void VoClipboard::GetData(std::uint32_t format, VoMemoryStream& stream) {
    stream.AttachBlock(Read(format));
}
