#pragma once

/// An accented character and the character that names compare in its place.
struct VoFoldPair {
    char16_t character;
    char16_t base;
};

inline constexpr int kVoFoldPairs = 988;
extern const VoFoldPair kVoCharacterFoldTable[kVoFoldPairs];
