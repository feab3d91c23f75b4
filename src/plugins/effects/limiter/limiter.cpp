#include "plugins/effects/limiter/limiter.h"

#include "core/row_of.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace {

/// Fine enough that straight lines between the values stay within a millionth of the curve.
constexpr int kSteps = 2048;

constexpr float kNoHarmonics = 0.00001f;

/// The bent part, from the threshold (0) to full scale (1). It starts with a slope of 1, without a corner.
double Bend(VoLimiter::Shape shape, double x) {
    using std::numbers::pi;
    switch (shape) {
    case VoLimiter::Shape::kSoft1:
        return std::sin(pi / 2.0 * x) / (pi / 2.0);
    case VoLimiter::Shape::kSoft2: {
        constexpr double kTop = 1.1941918983186133; // where the polynomial is level
        const double u = kTop * x;
        return (u - 0.15 * u * u * (u + 1.0)) / kTop;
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

/// The steps of every shape. Thresholds only scale them, so a new one costs no more than that.
struct Bends {
    Bends() {
        for (std::size_t shape = 0; shape < std::size(ofShape); ++shape)
            for (int i = 0; i < kSteps; ++i)
                ofShape[shape][i] =
                    Bend(static_cast<VoLimiter::Shape>(shape), static_cast<double>(i) / kSteps);
    }

    double ofShape[std::size(VoLimiter::kShapeNames)][kSteps];
};

} // namespace

VoLimiter::VoLimiter(double threshold, Shape shape)
    : shape_(shape), exactThreshold_(threshold), threshold_(static_cast<float>(threshold)) {
    static const Bends bends;
    const double range = 1.0 - threshold;
    const double slope = 1.0 / (threshold + range * Bend(shape, 1.0));
    slope_ = static_cast<float>(slope);
    // Rounded up, so that full scale reaches the last step.
    scale_ = std::nextafter(kSteps / (1.0f - threshold_), std::numeric_limits<float>::infinity());
    const float top = 1.0f - slope_ * threshold_;
    bend_.resize(kSteps + 2, top);
    std::ranges::transform(VoRowOf(bends.ofShape, shape), bend_.begin(), [&](double bend) {
        return std::min(top, static_cast<float>(slope * range * bend));
    });
}

float VoLimiter::Limit(float sample) const {
    const float level = std::abs(sample);
    const float above = level > threshold_ ? (level - threshold_) * scale_ : 0.0f;
    const float place = above < kSteps ? above : kSteps;
    const int step = static_cast<int>(place);
    const float* bend = bend_.data() + step;
    const float rest = place - static_cast<float>(step);
    return std::copysign(
        slope_ * (level < threshold_ ? level : threshold_) + bend[0] + rest * (bend[1] - bend[0]), sample);
}

void VoLimiter::Process(const VoChannels& input, VoChannels output, float gain, float evenHarmonics) const {
    for (int channel = 0; channel < input.GetChannelCount(); ++channel) {
        const float* in = input[channel];
        float* out = output[channel];
        for (int i = 0; i < input.GetLength(); ++i) {
            const float sample = in[i] * gain;
            const float limited = Limit(sample);
            const float change = limited - sample;
            out[i] = evenHarmonics > kNoHarmonics ? std::min(1.0f, limited + evenHarmonics * change * change)
                                                  : limited;
        }
    }
}
