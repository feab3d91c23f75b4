/*
 * Weights the old and the new sound of a crossfade by one S-shaped curve. Both methods only read
 * the state, so they must run before `ProcessSegments` counts the frames down, and for no more
 * than `remaining_` frames.
 */
#include "audio/dsp/crossfade.h"

#include "audio/dsp/for_each_frame.h"

namespace {

/// Converts a linear ramp from 0 to 1 into an S-curve, which starts and ends smoothly.
double ComputeSmoothstep(double fraction) {
    return fraction * fraction * (3.0 - 2.0 * fraction);
}

} // namespace

VO_VECTORIZED void VoCrossfade::ComputeOldGains(double* gains, int frames) const {
    const int remaining = remaining_, length = length_;
    const double step = 1.0 / length;
    // While the new sound settles, `remaining - i` exceeds `length`, so the gain stays 1. With 64
    // of 256 frames left, it is about 0.16.
    VoForEachFrame(frames,
                   [=](int i) { gains[i] = ComputeSmoothstep(std::min(remaining - i, length) * step); });
}

VO_VECTORIZED void VoCrossfade::Mix(const VoChannels& oldSound, VoChannels newSound) const {
    const int remaining = remaining_, length = length_;
    const double step = 1.0 / length;
    for (int channel = 0; channel < newSound.GetChannelCount(); ++channel) {
        const float* const old = oldSound[channel];
        float* const mixed = newSound[channel];
        VoForEachFrame(newSound.GetLength(), [=](int i) {
            mixed[i] += static_cast<float>((old[i] - mixed[i]) *
                                           ComputeSmoothstep(std::min(remaining - i, length) * step));
        });
    }
}
