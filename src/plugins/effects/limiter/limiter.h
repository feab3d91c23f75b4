#pragma once

#include "audio/dsp/channels.h"

#include <vector>

/// A limiter that maps every sample through a curve, which is the same for positive and negative samples. The
/// curve is straight up to a threshold, and then bends towards full scale. Louder input is clipped to full
/// scale.
class VoLimiter {
public:
    /// The shape of the curve above the threshold, in the order of `kShapeNames`.
    enum class Shape { kSoft1, kSoft2, kSoft3, kSoft4, kClip1, kClip2, kClip3, kCount };
    static constexpr const char* kShapeNames[] = {"Soft 1", "Soft 2", "Soft 3", "Soft 4",
                                                  "Clip 1", "Clip 2", "Clip 3"};

    /// `threshold` is the amplitude at which the curve starts to bend, at most 1.
    VoLimiter(double threshold, Shape shape);
    bool MatchesParameters(double threshold, Shape shape) const {
        return exactThreshold_ == threshold && shape_ == shape;
    }

    float LimitSample(float sample) const;
    /// Amplifies a block by `gain` and limits it. `evenHarmonics` is the amount of even harmonics to add,
    /// from 0 to 1. The more the curve changes a sample, the stronger the added harmonics are.
    void Process(const VoChannels& input, VoChannels output, float gain, float evenHarmonics) const;

private:
    Shape shape_;
    double exactThreshold_;
    float threshold_;
    float linearSlope_;       ///< slope below the threshold
    float stepsPerAmplitude_; ///< steps in `curveTable_` per unit of amplitude above the threshold
    /// The bent part of the curve, from the threshold to full scale. Each element is the output level minus
    /// the output level at the threshold.
    std::vector<float> curveTable_;
};
