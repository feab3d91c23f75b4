#pragma once

#include <algorithm>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

/// Numbers whose absolute value is smaller than this are treated as 0.
inline constexpr double kVoNegligible = 1e-50;

/// Converts a number to an integer by removing its fraction. Values outside the range of the type are
/// clamped. NaN becomes 0.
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

/// Rounds to the nearest integer. Halves are rounded up. Values outside the range of the type are clamped.
template <std::integral T>
T VoRound(double value) {
    const double below = std::floor(value);
    return VoTruncate<T>(value - below >= 0.5 ? below + 1.0 : below);
}

/// Truncates a number for display. Adds a tolerance of 0.0001 first, because a product such as `100 * 0.29`
/// is slightly less than 29.
inline std::int64_t VoTruncateWithTolerance(double value) {
    return VoTruncate<std::int64_t>(value + std::copysign(0.0001, value));
}

/// Converts a number to a smaller type. Values outside the range of the type are clamped.
template <std::floating_point T>
constexpr T VoClampTo(double value) {
    using Limits = std::numeric_limits<T>;
    return static_cast<T>(std::clamp<double>(value, Limits::lowest(), Limits::max()));
}
template <std::integral T>
constexpr T VoClampTo(std::int64_t value) {
    using Limits = std::numeric_limits<T>;
    return static_cast<T>(std::clamp<std::int64_t>(value, Limits::min(), Limits::max()));
}
