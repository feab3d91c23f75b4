#include "host/window/system_clipboard.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <memory>

namespace {

std::string GetMark(const std::string& format) {
    return "<!--" + format + "-->";
}

/// Empty where something else was copied last. SDL gives the text from before, though the other program has refused.
std::string ReadText() {
    bool isRefused = false;
    const SDL_EventFilter watch = [](void* refused, SDL_Event* event) {
        if (event->type == SDL_SYSWMEVENT && event->syswm.msg->msg.x11.event.type == SelectionNotify)
            *static_cast<bool*>(refused) = event->syswm.msg->msg.x11.event.xselection.property == None;
        return 0;
    };
    SDL_AddEventWatch(watch, &isRefused);
    const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
    SDL_DelEventWatch(watch, &isRefused);
    return text && !isRefused ? text.get() : "";
}

} // namespace

std::string VoMarkDocument(std::string_view document, const std::string& format) {
    return std::string(document) + GetMark(format) + "\n";
}

std::optional<std::string_view> VoFindDocument(std::string_view text, const std::string& format) {
    const std::string mark = GetMark(format);
    text = text.substr(0, text.find_last_not_of(" \t\r\n") + 1);
    if (!text.ends_with(mark))
        return std::nullopt;
    return text.substr(0, text.size() - mark.size());
}

bool VoHostSystemClipboard::Write(std::uint32_t format, std::span<const std::byte> bytes) {
    const std::string text =
        format == kVoClipboardText
            ? VoDecodeClipboardText(bytes).ToUTF8()
            : VoMarkDocument({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, GetName(format));
    return SDL_SetClipboardText(text.c_str()) == 0;
}

bool VoHostSystemClipboard::Read(std::uint32_t format, VoByteBuffer& bytes) {
    const std::string text = ReadText();
    if (text.empty())
        return false;
    if (format == kVoClipboardText) {
        bytes = VoEncodeClipboardText(VoString::FromUTF8(text));
        return true;
    }
    const auto document = VoFindDocument(text, GetName(format));
    if (!document)
        return false;
    const auto content = std::as_bytes(std::span(*document));
    bytes.assign(content.begin(), content.end());
    return true;
}
