/*
 * Works on samples that another object owns, so a copy of a view still changes the same sound. The
 * constructor brings the channel count and the length into range, and the other methods loop up to
 * these values without checking them again. A block is such a view with its pointers moved
 * forward.
 */
#include "audio/dsp/channels.h"

#include "audio/dsp/for_each_block.h"
#include "audio/dsp/for_each_frame.h"
#include "audio/dsp/vector_ops.h"
#include "core/error/exception.h"

#include <algorithm>
#include <cmath>

namespace {

/// The tolerance within which a pan counts as 0 and a volume as 1.
constexpr float kTolerance = 1e-20f;

VO_VECTORIZED void FillRamp(float* gains, int count, double begin, double step, double beginGain,
                            double endGain) {
    VoForEachFrame(count, [=](int i) {
        const double position = (begin + i) * step;
        gains[i] = static_cast<float>((1 - position) * beginGain + position * endGain);
    });
}

} // namespace

VoChannels::VoChannels(float* const* channels, int channelCount, int frames, int offset)
    : channelCount_(std::clamp(channelCount, 0, kVoMaxChannels)), length_(std::max(frames, 0)) {
    for (int channel = 0; channel < channelCount_; ++channel)
        channels_[channel] = channels[channel] + offset;
}

VoChannels VoChannels::GetBlock(int begin, int count) const {
    // A `begin` before the sound moves to frame 0. `EndsInSilence` relies on this: if there is
    // only one frame, it asks for two frames from -1 and gets that one.
    begin = std::clamp(begin, 0, length_);
    return {channels_, channelCount_, std::min(count, length_ - begin), begin};
}

void VoChannels::Clear() {
    for (int channel = 0; channel < channelCount_; ++channel)
        std::fill_n(channels_[channel], length_, 0.0f);
}

bool VoChannels::IsSilent(float threshold) const {
    return std::all_of(channels_, channels_ + channelCount_,
                       [&](const float* channel) { return VoVectorPeak(channel, length_) <= threshold; });
}

void VoChannels::ApplyVolumePan(float volume, float pan) {
    // Sound that isn't stereo ignores `pan` and gets the volume alone.
    if (channelCount_ == 2 && std::fabs(pan) >= kTolerance) {
        VoVectorPanStereo(channels_[0], channels_[1], channels_[0], channels_[1], length_, volume, pan);
    } else if (std::fabs(volume - 1) >= kTolerance) {
        for (int channel = 0; channel < channelCount_; ++channel)
            VoVectorScaleInPlace(channels_[channel], length_, volume);
    }
}

void VoChannels::Fade(int begin, double beginGain, int end, double endGain) {
    if (begin > end)
        VoThrow("Begin cannot follow the end in fade-in/out processing.");
    // A ramp without length changes nothing, and `step` would divide by zero.
    if (begin == end)
        return;
    const double step = 1.0 / (static_cast<double>(end) - begin);
    // Example: a ramp from 0 at frame -10 to 1 at frame 10 has a `step` of 0.05. In a sound of 5
    // frames, it enters at frame 0 with a gain of 0.5 and leaves at frame 4 with 0.7.
    const int first = std::max(begin, 0);
    VoForEachBlock(std::min(end, length_ - 1) + 1 - first, [&](int done, int frames) {
        float gains[kVoMaxBlockFrames];
        FillRamp(gains, frames, static_cast<double>(first) + done - begin, step, beginGain, endGain);
        for (int channel = 0; channel < channelCount_; ++channel) {
            float* const samples = channels_[channel] + first + done;
            VoVectorMultiply(samples, samples, gains, frames);
        }
    });
}

void VoChannels::CopyTo(int offset, int count, VoChannels target, int targetOffset) const {
    if (offset < 0 || targetOffset < 0)
        return;
    // This is negative if an offset lies beyond the end of its sound. `std::copy_n` then copies
    // nothing.
    const int frames = std::min({count, length_ - offset, target.length_ - targetOffset});
    for (int channel = 0; channel < std::min(channelCount_, target.channelCount_); ++channel)
        std::copy_n(channels_[channel] + offset, frames, target.channels_[channel] + targetOffset);
}
