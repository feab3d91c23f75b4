#pragma once

#include <string>
#include <string_view>

/// In UTF-16, a character above U+FFFF consists of two code units: a high surrogate followed by a low
/// surrogate.
constexpr bool VoIsHighSurrogate(char16_t unit) {
    return unit >= 0xD800 && unit < 0xDC00;
}
constexpr bool VoIsLowSurrogate(char16_t unit) {
    return unit >= 0xDC00 && unit < 0xE000;
}

/// Decodes UTF-8 up to the first NUL. Replaces each incomplete character and the byte after it by one U+0001.
/// Omits byte-order marks, bytes that can't begin a character, and an incomplete character at the end.
std::u16string VoDecodeUTF8(std::string_view bytes);
/// Encodes UTF-16 as UTF-8. Omits unpaired surrogates. If a high surrogate is unpaired, the code unit after
/// it is omitted, too.
std::string VoEncodeUTF8(std::u16string_view text);
void VoAppendUTF8(std::u16string_view text, std::string& bytes);

/// Decodes one character that begins with a byte above 127. Removes it from `bytes`, and advances `text` past
/// the written code units. If the last bytes of the character are missing, changes nothing and returns false.
bool VoDecodeUTF8Character(std::string_view& bytes, char16_t*& text);
/// Copies ASCII characters up to the next NUL, carriage return or byte above 127. Removes them from `bytes`,
/// and advances `text` past the written code units.
void VoCopyASCIIPrefix(std::string_view& bytes, char16_t*& text);
