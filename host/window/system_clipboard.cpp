#include "host/window/system_clipboard.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <memory>

namespace {

std::string CreateFormatComment(const std::string& formatName) {
    return "<!--" + formatName + "-->";
}

/// Returns the text on the clipboard, or an empty string if the clipboard contains something else.
///
/// SDL doesn't notice if the clipboard contains something else, and returns the text that was copied before.
/// So this function also checks whether the program that owns the clipboard refuses to send a text.
std::string ReadClipboardText() {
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

std::string VoAppendFormatName(std::string_view document, const std::string& formatName) {
    return std::string(document) + CreateFormatComment(formatName) + "\n";
}

std::optional<std::string_view> VoRemoveFormatName(std::string_view text, const std::string& formatName) {
    const std::string comment = CreateFormatComment(formatName);
    text = text.substr(0, text.find_last_not_of(" \t\r\n") + 1);
    if (!text.ends_with(comment))
        return std::nullopt;
    return text.substr(0, text.size() - comment.size());
}

bool VoHostSystemClipboard::Write(std::uint32_t format, std::span<const std::byte> bytes) {
    const std::string text =
        format == kVoClipboardText
            ? VoDecodeClipboardText(bytes).ToUTF8()
            : VoAppendFormatName({reinterpret_cast<const char*>(bytes.data()), bytes.size()},
                                 GetName(format));
    return SDL_SetClipboardText(text.c_str()) == 0;
}

bool VoHostSystemClipboard::Read(std::uint32_t format, VoByteBuffer& bytes) {
    const std::string text = ReadClipboardText();
    if (text.empty())
        return false;
    if (format == kVoClipboardText) {
        bytes = VoEncodeClipboardText(VoString::FromUTF8(text));
        return true;
    }
    const auto document = VoRemoveFormatName(text, GetName(format));
    if (!document)
        return false;
    const auto content = std::as_bytes(std::span(*document));
    bytes.assign(content.begin(), content.end());
    return true;
}
