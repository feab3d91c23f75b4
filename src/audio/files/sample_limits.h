#pragma once

#include <cmath>

// Limits for the values in sound files. Only damaged files exceed them.

/// The highest sample rate, in Hz.
inline constexpr int kVoMaxSampleRate = 6'000'000;
/// The highest absolute value of a sample: 100 dB above full scale.
inline constexpr float kVoMaxSampleLevel = 1e5F;

/// Returns `sample`, or 0 if the sample is NaN or louder than `maxLevel`. Such a sample could overflow during
/// interpolation, and would make all following filters output invalid sound.
inline float VoSanitizeSample(float sample, float maxLevel = kVoMaxSampleLevel) {
    return std::abs(sample) <= maxLevel ? sample : 0;
}
