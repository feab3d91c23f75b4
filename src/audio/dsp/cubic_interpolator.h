#pragma once

#include "audio/dsp/for_each_block.h"

/// A Catmull-Rom interpolator, which reads a channel at up to `kVoMaxBlockFrames` positions between its
/// samples. All resampling uses this class.
class VoCubicInterpolator {
public:
    /// Sets the position at `index` to `sample + fraction`. `fraction` is between 0 and 1.
    void SetPosition(int index, int sample, double fraction) {
        samples_[index] = sample;
        fractions_[index] = static_cast<float>(fraction);
    }

    /// Interpolates a channel at the first `count` positions, and writes the results to `out`. The channel
    /// must contain all samples that the interpolation reads: from `sample - 1` to `sample + 2` for each
    /// position.
    void Interpolate(const float* channel, float* out, int count) const;

private:
    int samples_[kVoMaxBlockFrames];
    float fractions_[kVoMaxBlockFrames];
};
