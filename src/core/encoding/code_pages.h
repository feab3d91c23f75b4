#pragma once

/// An encoding of one byte a character. Bytes below 0x80 are ASCII.
struct VoCodePage {
    const char* names[7]; ///< the page's own name first; null behind the last
    char16_t values[128]; ///< characters of the bytes from 0x80; kVoUndefinedCharacter where there is none
};

constexpr char16_t kVoUndefinedCharacter = 0xFFFD;
constexpr int kVoCodePageCount = 28;
extern const VoCodePage kVoCodePages[kVoCodePageCount];
