#include "core/clipboard/clipboard.h"

#include "core/error/exception.h"
#include "core/module/host_interface.h"

#include <algorithm>
#include <string>
#include <vector>

namespace {

/// Serves as long as the host has none. It takes nothing from the host's heap, since it outlives the module.
class OwnClipboard final : public VoHostClipboard {
public:
    std::uint32_t RegisterFormat(const VoString& name) override {
        const auto known = std::find(names_.begin(), names_.end(), name.ToUTF8());
        const auto index = static_cast<std::uint32_t>(known - names_.begin());
        if (known == names_.end())
            names_.push_back(name.ToUTF8());
        return kFirstFormat + index;
    }
    bool Write(std::uint32_t format, std::span<const std::byte> bytes) override {
        bytes_.assign(bytes.begin(), bytes.end());
        format_ = format;
        return true;
    }
    bool Read(std::uint32_t format, VoByteBuffer& bytes) override {
        if (format != format_)
            return false;
        bytes.assign(bytes_.begin(), bytes_.end());
        return true;
    }

private:
    static constexpr std::uint32_t kFirstFormat = 0xC000;

    std::vector<std::string> names_;
    std::uint32_t format_ = 0;
    std::vector<std::byte> bytes_;
};

VoHostClipboard& GetClipboard() {
    static OwnClipboard own;
    VoWindowsConfiguration* const windows = VoGetWindowsConfiguration();
    VoHostClipboard* const hosts = windows ? windows->GetClipboard() : nullptr;
    return hosts ? *hosts : own;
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

void VoClipboard::SetText(const VoString& text) {
    const std::u16string units = text.ToWide();
    Write(kVoClipboardText, std::as_bytes(std::span(units.c_str(), units.size() + 1)));
}

VoString VoClipboard::GetText() {
    const VoByteBuffer bytes = Read(kVoClipboardText);
    std::u16string units(bytes.size() / sizeof(char16_t), u'\0');
    std::copy_n(bytes.begin(), units.size() * sizeof(char16_t),
                std::as_writable_bytes(std::span(units)).begin());
    return VoString::FromWide(units.substr(0, units.find(u'\0')));
}

void VoClipboard::SetData(const VoMemoryStream& stream, std::uint32_t format) {
    if (!stream.GetBytes().empty())
        Write(format, stream.GetBytes());
}

void VoClipboard::GetData(std::uint32_t format, VoMemoryStream& stream) {
    stream.AttachBlock(Read(format));
}
