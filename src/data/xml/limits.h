#pragma once

#include <cstddef>

// Limits of documents, far above the needs of any real document. They prevent damaged documents from filling
// the memory. Writing a document checks them, too, so that every saved document can be read again.

inline constexpr std::size_t kVoMaxElementDepth = 1000;
inline constexpr std::size_t kVoMaxElements = 2'000'000;
inline constexpr std::size_t kVoMaxAttributes = 10'000; ///< per element
/// The maximum length of a text or an attribute value in the file, in characters.
inline constexpr std::size_t kVoMaxTextLength = 16 << 20;
