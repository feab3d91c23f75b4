#include "data/xml/entities.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <string>

namespace {

const VoEntity* FindEntity(std::u16string_view reference) {
    for (const VoEntity& entity : kVoEntities) {
        const std::size_t length = entity.name.size();
        if (reference.size() > length && reference[length] == u';' &&
            std::equal(entity.name.begin(), entity.name.end(), reference.begin(),
                       [](char16_t name, char16_t c) { return name == VoToLower(c); }))
            return &entity;
    }
    return nullptr;
}

/// Puts the character that "&#246;" or "&#xF6;" stands for at `to` and moves both positions on. False when it is none.
bool DecodeNumber(std::u16string& text, std::size_t& from, std::size_t& to) {
    constexpr std::size_t kLongest = 12;
    std::string reference;
    for (const char16_t c : std::u16string_view(text).substr(from, kLongest))
        reference += c < 0x80 ? static_cast<char>(VoToLower(c)) : ' ';
    if (!reference.starts_with("&#"))
        return false;
    const bool isHexadecimal = reference.starts_with("&#x");
    std::uint32_t code = 0;
    const char* const last = reference.data() + reference.size();
    const char* const end =
        std::from_chars(reference.data() + (isHexadecimal ? 3 : 2), last, code, isHexadecimal ? 16 : 10).ptr;
    const bool isText = code > u' ' && code <= 0x10FFFF && (code < 0xD800 || code > 0xDFFF);
    if (end == last || *end != ';' || !isText)
        return false;
    from += static_cast<std::size_t>(end - reference.data()) + 1;
    if (code > 0xFFFF)
        text[to++] = static_cast<char16_t>(0xD800 + ((code - 0x10000) >> 10));
    text[to++] = static_cast<char16_t>(code > 0xFFFF ? 0xDC00 + (code & 0x3FF) : code);
    return true;
}

} // namespace

void VoDecodeEntities(std::u16string& text) {
    std::size_t to = text.find(u'&');
    if (to == std::u16string::npos)
        return;
    for (std::size_t from = to; from < text.size();) {
        const VoEntity* entity =
            text[from] == u'&' ? FindEntity(std::u16string_view(text).substr(from + 1)) : nullptr;
        if (!entity && text[from] == u'&' && DecodeNumber(text, from, to))
            continue;
        text[to++] = entity ? entity->character : text[from];
        from += entity ? entity->name.size() + 2 : 1;
    }
    text.resize(to);
}

VoString VoQuoteInMarkup(VoString text) {
    text.ReplaceChar(u'&', "&amp;");
    text.ReplaceChar(u'<', "&lt;");
    text.ReplaceChar(u'>', "&gt;");
    text.ReplaceChar(u'"', "&quot;");
    return text;
}
