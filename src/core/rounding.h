#pragma once

#include <algorithm>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

/// What is smaller counts as 0.
inline constexpr double kVoNothing = 1e-50;

/// `value` cut toward zero and limited to what the type holds; 0 for not-a-number.
template <std::integral T>
constexpr T VoTruncate(double value) {
    using Limits = std::numeric_limits<T>;
    if (value != value)
        return 0;
    if (value <= static_cast<double>(Limits::min()))
        return Limits::min();
    if (value >= static_cast<double>(Limits::max()))
        return Limits::max();
    return static_cast<T>(value);
}

/// The nearest whole number, halves upwards; limited as above.
template <std::integral T>
T VoRound(double value) {
    const double below = std::floor(value);
    return VoTruncate<T>(value - below >= 0.5 ? below + 1.0 : below);
}

/// Cut toward zero for texts. Decimal fractions are stored a little too small or too large, so what lacks
/// less than 0.0001 counts as reached: 100 times 0.29 is 29.
inline std::int64_t VoCutToWhole(double value) {
    return VoTruncate<std::int64_t>(value + std::copysign(0.0001, value));
}

/// Limited to what the type holds.
template <std::floating_point T>
constexpr T VoNarrow(double value) {
    using Limits = std::numeric_limits<T>;
    return static_cast<T>(std::clamp<double>(value, Limits::lowest(), Limits::max()));
}
template <std::integral T>
constexpr T VoNarrow(std::int64_t value) {
    using Limits = std::numeric_limits<T>;
    return static_cast<T>(std::clamp<std::int64_t>(value, Limits::min(), Limits::max()));
}
