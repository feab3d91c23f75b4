#pragma once

#include "audio/dsp/channels.h"

#include <vector>

/// A curve that every sample passes, the same for both signs: straight up to a threshold, then bent, and
/// level from full scale on.
class VoLimiter {
public:
    /// In the order of `kShapeNames`.
    enum class Shape { kSoft1, kSoft2, kSoft3, kSoft4, kClip1, kClip2, kClip3, kCount };
    static constexpr const char* kShapeNames[] = {"Soft 1", "Soft 2", "Soft 3", "Soft 4",
                                                  "Clip 1", "Clip 2", "Clip 3"};

    /// Amplitudes from `threshold`, at most 1, up are bent.
    VoLimiter(double threshold, Shape shape);
    bool IsMadeFrom(double threshold, Shape shape) const {
        return exactThreshold_ == threshold && shape_ == shape;
    }

    float Limit(float sample) const;
    /// `gain` raises what comes in. Even harmonics pull both halves of a wave up, the more the curve has changed them.
    void Process(const VoChannels& input, VoChannels output, float gain, float evenHarmonics) const;

private:
    Shape shape_;
    double exactThreshold_;
    float threshold_;
    float slope_;             ///< below the threshold, so that full scale stays full scale
    float scale_;             ///< from amplitudes above the threshold to places in `bend_`
    std::vector<float> bend_; ///< how much the curve rises from the threshold on
};
