#pragma once

#include "core/text/string.h"

#include <concepts>
#include <optional>

/// The number in what somebody typed where a text of that pattern is shown: with "{0} ms" it finds 1500 in
/// "1500 ms", "1500", "1.5 s" and "1,5 seconds".
///
/// Blanks and letter case don't matter. What stands before the number may be left out, a unit may be cut short ("1k" for
/// "1 kHz"), words that say nothing are passed over, and "inf" is as large a number as there is. Nothing where the text
/// has no number, or one of another quantity: 20 ms are no frequency. Documents are read by `VoTextScanner`, which is
/// exact.
template <class T>
requires std::integral<T> || std::floating_point<T> std::optional<T> VoReadTyped(const VoString& text,
                                                                                 const VoString& pattern);

extern template std::optional<double> VoReadTyped(const VoString&, const VoString&);
extern template std::optional<float> VoReadTyped(const VoString&, const VoString&);
extern template std::optional<std::int16_t> VoReadTyped(const VoString&, const VoString&);
extern template std::optional<std::int32_t> VoReadTyped(const VoString&, const VoString&);
extern template std::optional<std::int64_t> VoReadTyped(const VoString&, const VoString&);
