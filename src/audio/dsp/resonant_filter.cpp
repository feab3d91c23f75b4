#include "audio/dsp/resonant_filter.h"

#include <cmath>
#include <numbers>

namespace {

/// Tangent of the angle by which the frequency turns in half a sample.
double GetHalfTurnTangent(double frequency, double sampleRate) {
    return std::tan(std::numbers::pi * VoLimitFilterFrequency(frequency, sampleRate) / sampleRate);
}

/// `least` is what damps the sharpest resonance.
double ScaleDamping(double damping, float least) {
    return least + damping * (static_cast<double>(1.4f) - least);
}

/// `sign` is 1 for a low-pass and -1 for a high-pass, which mirrors it.
VoTwoPole MakeRecursion(double c, double damping, double sign) {
    const double gain = 1 / (1 + damping * c + c * c);
    return {{gain + kVoInaudible, sign * 2 * gain + kVoInaudible, gain + kVoInaudible,
             sign * 2 * gain * (c * c - 1) + kVoInaudible, -gain * (1 - damping * c + c * c) + kVoInaudible,
             kVoInaudible}};
}

} // namespace

void VoResonantFilter::DesignLowPass(double frequency, double damping, double sampleRate) {
    recursion_ = MakeRecursion(1 / GetHalfTurnTangent(frequency, sampleRate), ScaleDamping(damping, 0.1f), 1);
}

void VoResonantFilter::DesignHighPass(double frequency, double damping, double sampleRate) {
    recursion_ = MakeRecursion(GetHalfTurnTangent(frequency, sampleRate), ScaleDamping(damping, 0.02f), -1);
}
