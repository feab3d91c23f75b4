#include "plugins/effects/limiter/limiter.h"

#include "core/table_row.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace {

/// The number of steps in the lookup table. With linear interpolation, the error is less than a millionth.
constexpr int kTableSteps = 2048;

constexpr float kMinEvenHarmonics = 0.00001f;

/// Returns the bent part of the curve. `x` is 0 at the threshold and 1 at full scale. The curve starts with a
/// slope of 1, so that there is no corner at the threshold.
double GetShapeValue(VoLimiter::Shape shape, double x) {
    using std::numbers::pi;
    switch (shape) {
    case VoLimiter::Shape::kSoft1:
        return std::sin(pi / 2.0 * x) / (pi / 2.0);
    case VoLimiter::Shape::kSoft2: {
        constexpr double kMaximum = 1.1941918983186133; // where the polynomial has its maximum
        const double u = kMaximum * x;
        return (u - 0.15 * u * u * (u + 1.0)) / kMaximum;
    }
    case VoLimiter::Shape::kSoft3:
        return x - 0.5 * x * x;
    case VoLimiter::Shape::kSoft4:
        return x / (1.0 + x * x);
    case VoLimiter::Shape::kClip1:
        return std::tanh(pi * x) / pi;
    case VoLimiter::Shape::kClip2:
        return x * (3.0 + x * x) / (3.0 + 9.0 * x * x);
    default:
        return std::atan(2.0 * pi * x) / (2.0 * pi);
    }
}

/// Lookup tables for the bent parts of all curves. A limiter only scales them to its threshold, because this
/// is faster than computing the curve again.
struct ShapeTables {
    ShapeTables() {
        for (std::size_t shape = 0; shape < std::size(tables); ++shape)
            for (int i = 0; i < kTableSteps; ++i)
                tables[shape][i] =
                    GetShapeValue(static_cast<VoLimiter::Shape>(shape), static_cast<double>(i) / kTableSteps);
    }

    double tables[std::size(VoLimiter::kShapeNames)][kTableSteps];
};

} // namespace

VoLimiter::VoLimiter(double threshold, Shape shape)
    : shape_(shape), exactThreshold_(threshold), threshold_(static_cast<float>(threshold)) {
    static const ShapeTables shapeTables;
    const double bentRange = 1.0 - threshold;
    // Scale the curve so that full scale stays at full scale.
    const double slope = 1.0 / (threshold + bentRange * GetShapeValue(shape, 1.0));
    linearSlope_ = static_cast<float>(slope);
    // Round up, so that full scale reaches the last step of the table.
    stepsPerAmplitude_ =
        std::nextafter(kTableSteps / (1.0f - threshold_), std::numeric_limits<float>::infinity());
    const float maxRise = 1.0f - linearSlope_ * threshold_;
    curveTable_.resize(kTableSteps + 2, maxRise);
    std::ranges::transform(VoGetTableRow(shapeTables.tables, shape), curveTable_.begin(), [&](double value) {
        return std::min(maxRise, static_cast<float>(slope * bentRange * value));
    });
}

float VoLimiter::LimitSample(float sample) const {
    const float level = std::abs(sample);
    const float stepsAboveThreshold = level > threshold_ ? (level - threshold_) * stepsPerAmplitude_ : 0.0f;
    const float tablePosition = stepsAboveThreshold < kTableSteps ? stepsAboveThreshold : kTableSteps;
    const int step = static_cast<int>(tablePosition);
    const float* table = curveTable_.data() + step;
    const float fraction = tablePosition - static_cast<float>(step);
    return std::copysign(linearSlope_ * (level < threshold_ ? level : threshold_) + table[0] +
                             fraction * (table[1] - table[0]),
                         sample);
}

void VoLimiter::Process(const VoChannels& input, VoChannels output, float gain, float evenHarmonics) const {
    for (int channel = 0; channel < input.GetChannelCount(); ++channel) {
        const float* in = input[channel];
        float* out = output[channel];
        for (int i = 0; i < input.GetLength(); ++i) {
            const float sample = in[i] * gain;
            const float limited = LimitSample(sample);
            const float change = limited - sample;
            out[i] = evenHarmonics > kMinEvenHarmonics
                         ? std::min(1.0f, limited + evenHarmonics * change * change)
                         : limited;
        }
    }
}
