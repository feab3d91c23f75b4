/*
 * Designs a second-order filter and runs it over samples. Design turns the band's settings into
 * normalized coefficients, which Process and MagnitudeAt then read. The caller keeps the state of
 * each signal, so one filter can serve several channels.
 */
#include "audio/dsp/biquad_filter.h"

#include "core/error/exception.h"

#include <cmath>
#include <complex>
#include <numbers>

namespace {

/// The filter coefficients, named as in the Audio EQ Cookbook. In `VoDifferenceEquation`, a1 and a2 have the
/// opposite sign.
struct Coefficients {
    double b0, b1, b2, a0, a1, a2;
};

Coefficients ComputeCoefficients(VoFilterType type, double gain, double angularFrequency, double q) {
    const double cosine = std::cos(angularFrequency);
    const double alpha = std::sin(angularFrequency) / (2 * q);
    // This is the square root of the linear gain, because a peak multiplies by `a` above and
    // divides by `a` below. At 12 dB, `a` is about 2 and the gain at the center is a * a, about 4.
    // At 0 dB, both halves are equal and the signal passes unchanged.
    const double a = std::pow(10, gain / 40);
    const double slope = 2 * std::sqrt(a) * alpha;
    switch (type) {
    case VoFilterType::kPeak:
        return {1 + alpha * a, -2 * cosine, 1 - alpha * a, 1 + alpha / a, -2 * cosine, 1 - alpha / a};
    case VoFilterType::kLowShelf:
        return {a * ((a + 1) - (a - 1) * cosine + slope), 2 * a * ((a - 1) - (a + 1) * cosine),
                a * ((a + 1) - (a - 1) * cosine - slope), (a + 1) + (a - 1) * cosine + slope,
                -2 * ((a - 1) + (a + 1) * cosine),        (a + 1) + (a - 1) * cosine - slope};
    case VoFilterType::kHighShelf:
        return {a * ((a + 1) + (a - 1) * cosine + slope), -2 * a * ((a - 1) + (a + 1) * cosine),
                a * ((a + 1) + (a - 1) * cosine - slope), (a + 1) - (a - 1) * cosine + slope,
                2 * ((a - 1) - (a + 1) * cosine),         (a + 1) - (a - 1) * cosine - slope};
    case VoFilterType::kLowPass:
        return {(1 - cosine) / 2, 1 - cosine, (1 - cosine) / 2, 1 + alpha, -2 * cosine, 1 - alpha};
    case VoFilterType::kHighPass:
        return {(1 + cosine) / 2, -(1 + cosine), (1 + cosine) / 2, 1 + alpha, -2 * cosine, 1 - alpha};
    case VoFilterType::kBandPass:
        return {alpha, 0, -alpha, 1 + alpha, -2 * cosine, 1 - alpha};
    case VoFilterType::kNotch:
        return {1, -2 * cosine, 1, 1 + alpha, -2 * cosine, 1 - alpha};
    case VoFilterType::kCount:
        break;
    }
    // Also reached by values outside the enumeration. Design hasn't stored anything by then.
    VoThrow("Invalid filter type.", kVoInvalidArgument);
}

} // namespace

void VoBiquadFilter::Design(VoFilterType type, double gain, double frequency, double sampleRate, double q) {
    const double angularFrequency =
        2 * std::numbers::pi * VoClampFilterFrequency(frequency, sampleRate) / sampleRate;
    const Coefficients raw = ComputeCoefficients(type, gain, angularFrequency, q);
    // Dividing by a0 makes the leading denominator coefficient 1, so it needn't be stored.
    const auto scale = [&](double value) { return value / raw.a0 + kVoAntiDenormal; };
    coefficients_ = {{scale(raw.b0), scale(raw.b1), scale(raw.b2), scale(-raw.a1), scale(-raw.a2), 0}};
    sampleRate_ = sampleRate;
}

void VoBiquadFilter::Process(State& state, const float* in, float* out, int frames) const {
    State localState = state;
    for (int i = 0; i < frames; ++i)
        out[i] = static_cast<float>(ProcessSample(localState, in[i]));
    // Runs once per block, after the last sample, so the next block starts from the snapped state.
    localState.SnapToZero();
    state = localState;
}

double VoBiquadFilter::MagnitudeAt(double frequency) const {
    // A delay of one sample is a rotation by this angle, and two samples rotate twice as far. At 0
    // Hz both are 1, and the gain is (b0 + b1 + b2) / (1 - a1 - a2). The minus signs match the
    // stored, negated a1 and a2.
    const std::complex<double> delay1 = std::polar(1.0, -2 * std::numbers::pi * frequency / sampleRate_);
    const std::complex<double> delay2 = delay1 * delay1;
    const VoFilterCoefficients& r = coefficients_;
    return std::abs((r.b0 + r.b1 * delay1 + r.b2 * delay2) / (1.0 - r.a1 * delay1 - r.a2 * delay2));
}
