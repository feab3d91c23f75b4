#pragma once

#include <cstdint>

/// A sequence of random numbers that is the same for the same start.
class VoRandom {
public:
    explicit constexpr VoRandom(std::uint32_t state) : state_(state) {}

    /// 0 to 65535.
    constexpr std::uint32_t Draw() { return (state_ = state_ * 214013 + 2531011) >> 16; }
    /// 0 to 1, both included.
    constexpr double DrawFraction() { return (Draw() & 0x7FFF) / 32767.0; }

protected:
    std::uint32_t state_;
};

/// The library's own sequence, which starts anywhere. It goes on where the last user left it; users on two
/// threads at once may draw the same numbers.
class VoSharedRandom : public VoRandom {
public:
    VoSharedRandom();
    ~VoSharedRandom();
    VoSharedRandom(const VoSharedRandom&) = delete;
    VoSharedRandom& operator=(const VoSharedRandom&) = delete;
};
