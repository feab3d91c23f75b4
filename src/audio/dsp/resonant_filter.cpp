#include "audio/dsp/resonant_filter.h"

#include <cmath>
#include <numbers>

namespace {

/// Compensates for the frequency warping of the bilinear transform.
double PrewarpFrequency(double frequency, double sampleRate) {
    return std::tan(std::numbers::pi * VoClampFilterFrequency(frequency, sampleRate) / sampleRate);
}

/// Maps a damping between 0 and 1 to the range from `minimum` to 1.4, which the filter formulas use.
double ScaleDamping(double damping, float minimum) {
    return minimum + damping * (static_cast<double>(1.4f) - minimum);
}

/// Computes the filter coefficients. `sign` is 1 for a low-pass filter and -1 for a high-pass filter. `c` is
/// the prewarped frequency of a high-pass filter, or its inverse for a low-pass filter.
VoFilterCoefficients ComputeCoefficients(double c, double damping, double sign) {
    const double gain = 1 / (1 + damping * c + c * c);
    return {{gain + kVoAntiDenormal, sign * 2 * gain + kVoAntiDenormal, gain + kVoAntiDenormal,
             sign * 2 * gain * (c * c - 1) + kVoAntiDenormal,
             -gain * (1 - damping * c + c * c) + kVoAntiDenormal, kVoAntiDenormal}};
}

} // namespace

void VoResonantFilter::DesignLowPass(double frequency, double damping, double sampleRate) {
    coefficients_ =
        ComputeCoefficients(1 / PrewarpFrequency(frequency, sampleRate), ScaleDamping(damping, 0.1f), 1);
}

void VoResonantFilter::DesignHighPass(double frequency, double damping, double sampleRate) {
    coefficients_ =
        ComputeCoefficients(PrewarpFrequency(frequency, sampleRate), ScaleDamping(damping, 0.02f), -1);
}
