/*
 * Turns the frames left in a fade into the old sound's share, as numbers or mixed straight into
 * the new sound. `Walk` counts a part off only after it is done, so both methods start from the
 * part's first frame.
 */
#include "audio/dsp/fade.h"

#include "audio/dsp/for_each_frame.h"

namespace {

/// Softens the corners of a way from 0 to 1.
double Smooth(double way) {
    return way * way * (3.0 - 2.0 * way);
}

} // namespace

VO_WIDE void VoFade::GetOldShares(double* shares, int frames) const {
    const int left = left_, length = length_;
    const double step = 1.0 / length;
    // With 128 of 256 frames left, the share is 0.5.
    VoForEachFrame(frames, [=](int i) { shares[i] = Smooth(std::min(left - i, length) * step); });
}

VO_WIDE void VoFade::Mix(const VoChannels& oldSound, VoChannels sound) const {
    const int left = left_, length = length_;
    const double step = 1.0 / length;
    for (int channel = 0; channel < sound.GetChannelCount(); ++channel) {
        const float* const old = oldSound[channel];
        float* const mixed = sound[channel];
        VoForEachFrame(sound.GetLength(), [=](int i) {
            mixed[i] += static_cast<float>((old[i] - mixed[i]) * Smooth(std::min(left - i, length) * step));
        });
    }
}
