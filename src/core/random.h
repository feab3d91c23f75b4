#pragma once

#include <cstdint>

/// A generator of pseudo-random numbers. The same initial state always gives the same sequence.
class VoRandom {
public:
    explicit constexpr VoRandom(std::uint32_t state) : state_(state) {}

    /// Returns a number from 0 to 65535.
    constexpr std::uint32_t NextInteger() { return (state_ = state_ * kFactor + kAddend) >> 16; }
    /// Returns a number from 0 to 1 (inclusive).
    constexpr double NextFraction() { return (NextInteger() & 0x7FFF) / 32767.0; }
    /// Skips the next `count` numbers. This is much faster than calling `NextInteger` for each of them.
    constexpr void Skip(std::uint32_t count) {
        // `factor` and `addend` compute one step at first, then two steps, four steps and so on.
        std::uint32_t factor = kFactor, addend = kAddend;
        for (; count > 0; count /= 2) {
            if (count % 2 != 0)
                state_ = state_ * factor + addend;
            addend *= factor + 1;
            factor *= factor;
        }
    }

private:
    static constexpr std::uint32_t kFactor = 214013, kAddend = 2531011;

    std::uint32_t state_;
};

/// Returns a generator for the next `count` numbers of a sequence that the whole library shares. Every call
/// returns other numbers, also on other threads. Otherwise two noises that are played at the same time could
/// be identical. The sequence is different each time the program runs.
VoRandom VoTakeSharedRandom(std::uint32_t count);
