#pragma once

#include <cstdint>

/// A generator of pseudo-random numbers. The same initial state always gives the same sequence.
class VoRandom {
public:
    explicit constexpr VoRandom(std::uint32_t state) : state_(state) {}

    /// Returns a number from 0 to 65535.
    constexpr std::uint32_t NextInteger() { return (state_ = state_ * 214013 + 2531011) >> 16; }
    /// Returns a number from 0 to 1 (inclusive).
    constexpr double NextFraction() { return (NextInteger() & 0x7FFF) / 32767.0; }

protected:
    std::uint32_t state_;
};

/// A generator whose sequence is different each time the program runs. All objects share one sequence: a new
/// object continues where the most recently destroyed object stopped. Objects that exist at the same time may
/// return the same numbers.
class VoSharedRandom : public VoRandom {
public:
    VoSharedRandom();
    ~VoSharedRandom();
    VoSharedRandom(const VoSharedRandom&) = delete;
    VoSharedRandom& operator=(const VoSharedRandom&) = delete;
};
