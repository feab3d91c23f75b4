#pragma once

/// An encoding with one byte for each character. Bytes below 0x80 are ASCII.
struct VoCodePage {
    const char* names[7];     ///< the name of the code page, then its aliases; unused entries are null
    char16_t characters[128]; ///< for the bytes 0x80 to 0xFF; `kVoUndefinedCharacter` for unused bytes
};

constexpr char16_t kVoUndefinedCharacter = 0xFFFD;
constexpr int kVoCodePageCount = 28;
extern const VoCodePage kVoCodePages[kVoCodePageCount];
