#pragma once

#include "core/text/string.h"

#include <concepts>
#include <optional>

/// Parses a number that a user has typed into a field that displays texts with the given pattern. If the
/// pattern is "{0} ms", it returns 1500 for "1500 ms", "1500", "1.5 s" and "1,5 seconds".
///
/// Whitespace and case don't matter. The text before the number may be missing, units may be abbreviated
/// ("1k" for "1 kHz"), unknown words are ignored, and "inf" gives the largest number. Returns nothing if the
/// text contains no number, or a number with the unit of another quantity ("20 ms" for a frequency). Use
/// `VoTextScanner` for documents, which must be read exactly.
template <class T>
requires std::integral<T> || std::floating_point<T> std::optional<T>
VoParseTypedNumber(const VoString& text, const VoString& pattern);

extern template std::optional<double> VoParseTypedNumber(const VoString&, const VoString&);
extern template std::optional<float> VoParseTypedNumber(const VoString&, const VoString&);
extern template std::optional<std::int16_t> VoParseTypedNumber(const VoString&, const VoString&);
extern template std::optional<std::int32_t> VoParseTypedNumber(const VoString&, const VoString&);
extern template std::optional<std::int64_t> VoParseTypedNumber(const VoString&, const VoString&);
