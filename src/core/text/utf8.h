#pragma once

#include <string>
#include <string_view>

/// Characters beyond the first 65,536 take two units of UTF-16: a high one, then a low one.
constexpr bool VoIsHighSurrogate(char16_t unit) {
    return unit >= 0xD800 && unit < 0xDC00;
}
constexpr bool VoIsLowSurrogate(char16_t unit) {
    return unit >= 0xDC00 && unit < 0xE000;
}

/// Decodes up to the first NUL. A broken sequence gives U+0001 and swallows the byte that broke it; stray
/// bytes and byte-order marks vanish.
std::u16string VoDecodeUTF8(std::string_view bytes);
/// Half surrogate pairs vanish; a high one takes the unit behind it along.
std::string VoEncodeUTF8(std::u16string_view text);
/// The same, behind what `bytes` holds already.
void VoAppendUTF8(std::u16string_view text, std::string& bytes);

/// Decodes the one character whose first byte, above 127, begins `bytes`; moves both past it. Changes nothing
/// and answers false when the end of the character is missing.
bool VoDecodeUTF8Character(std::string_view& bytes, char16_t*& text);
/// Copies the text at the start of `bytes` that is the same in every encoding but UTF-16, up to a NUL, a
/// carriage return or a byte above 127; moves both past it.
void VoCopyPlainText(std::string_view& bytes, char16_t*& text);
