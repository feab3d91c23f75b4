#pragma once

#include <cmath>

// What lies beyond these is no sound, whatever a file says.

/// In Hz.
inline constexpr int kVoHighestSampleRate = 6'000'000;
/// 100 dB above full scale.
inline constexpr float kVoLoudestSample = 1e5F;

/// What a file gives as a sample, or silence where that is no number or beyond reason: interpolation would overflow, and
/// one such sample silences every filter behind it for good.
inline float VoLimitSample(float sample, float loudest = kVoLoudestSample) {
    return std::abs(sample) <= loudest ? sample : 0;
}
