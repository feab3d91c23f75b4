#pragma once

#include <cstddef>

// What a document may hold, far beyond any real one. Damaged ones raise instead of filling the memory, and
// none is written that couldn't be read back.

inline constexpr std::size_t kVoMostOpenElements = 1000;
inline constexpr std::size_t kVoMostElements = 2'000'000;
/// Of one tag.
inline constexpr std::size_t kVoMostAttributes = 10'000;
/// In characters, as they are written.
inline constexpr std::size_t kVoLongestText = 16 << 20;
