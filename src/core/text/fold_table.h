#pragma once

/// An accented character and the same character without its accent. Comparisons of names treat them as equal.
struct VoFoldPair {
    char16_t character;
    char16_t base;
};

inline constexpr int kVoFoldPairCount = 988;
extern const VoFoldPair kVoCharacterFoldTable[kVoFoldPairCount];
