/*
 * Decodes character references in place and escapes text for markup. Decoding needs no second
 * buffer: a reference is longer than the one or two code units that replace it, so the write index
 * never overtakes the read index. Entities from the table are tried before numeric references.
 */
#include "data/xml/entities.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <string>

namespace {

// `reference` starts after the "&". Case is ignored, so "&LT;" matches, but the semicolon must
// directly follow the name.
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

/// Decodes a reference such as "&#246;" or "&#xF6;" at `readIndex`, writes the character at `writeIndex`, and
/// advances both indices. Returns false if there is no valid reference.
bool DecodeNumericReference(std::u16string& text, std::size_t& readIndex, std::size_t& writeIndex) {
    // The longest code needs 10 characters, as in "&#x10FFFF;". The limit also leaves too few
    // digits before a semicolon to overflow `code`.
    constexpr std::size_t kMaxLength = 12;
    std::string reference;
    for (const char16_t c : std::u16string_view(text).substr(readIndex, kMaxLength))
        reference += c < 0x80 ? static_cast<char>(VoToLower(c)) : ' ';
    if (!reference.starts_with("&#"))
        return false;
    const bool isHexadecimal = reference.starts_with("&#x");
    std::uint32_t code = 0;
    const char* const last = reference.data() + reference.size();
    const char* const end =
        std::from_chars(reference.data() + (isHexadecimal ? 3 : 2), last, code, isHexadecimal ? 16 : 10).ptr;
    // Spaces and control characters are refused here. "&#10;", "&#9;" and "&#32;" still work,
    // because `FindEntity` finds them first. Surrogates aren't characters on their own.
    const bool isValidCharacter = code > u' ' && code <= 0x10FFFF && (code < 0xD800 || code > 0xDFFF);
    if (end == last || *end != ';' || !isValidCharacter)
        return false;
    readIndex += static_cast<std::size_t>(end - reference.data()) + 1;
    // Codes above 0xFFFF need a surrogate pair: 0x1F600 becomes 0xD83D and 0xDE00.
    if (code > 0xFFFF)
        text[writeIndex++] = static_cast<char16_t>(0xD800 + ((code - 0x10000) >> 10));
    text[writeIndex++] = static_cast<char16_t>(code > 0xFFFF ? 0xDC00 + (code & 0x3FF) : code);
    return true;
}

} // namespace

void VoDecodeEntities(std::u16string& text) {
    std::size_t writeIndex = text.find(u'&');
    if (writeIndex == std::u16string::npos)
        return;
    // Decoded characters aren't read again, so "&amp;lt;" becomes "&lt;" and not "<".
    for (std::size_t readIndex = writeIndex; readIndex < text.size();) {
        const VoEntity* entity =
            text[readIndex] == u'&' ? FindEntity(std::u16string_view(text).substr(readIndex + 1)) : nullptr;
        if (!entity && text[readIndex] == u'&' && DecodeNumericReference(text, readIndex, writeIndex))
            continue;
        text[writeIndex++] = entity ? entity->character : text[readIndex];
        readIndex += entity ? entity->name.size() + 2 : 1;
    }
    text.resize(writeIndex);
}

VoString VoEscapeMarkup(VoString text) {
    // The ampersand must come first. Otherwise, the "&" of "&lt;" would be escaped again.
    text.ReplaceChar(u'&', "&amp;");
    text.ReplaceChar(u'<', "&lt;");
    text.ReplaceChar(u'>', "&gt;");
    text.ReplaceChar(u'"', "&quot;");
    return text;
}
