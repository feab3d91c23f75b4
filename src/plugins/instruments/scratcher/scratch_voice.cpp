/*
 * Renders a sample along a position curve and shapes it with a volume curve. The constructor
 * scales both curves to frames and derives the length of the voice. `Render` then splits the
 * output into blocks, and `RenderBlock` evaluates both curves at the same points, interpolates the
 * sample and applies the gains. `renderedFrames_` carries the progress from block to block.
 */
#include "plugins/instruments/scratcher/scratch_voice.h"

#include "audio/dsp/cubic_interpolator.h"
#include "audio/dsp/vector_ops.h"

#include <algorithm>
#include <cmath>

VoScratchVoice::VoScratchVoice(VoCachedSample sample, VoEnvelopeData volume, VoEnvelopeData position,
                               double length, double step, double gain)
    : sample_(std::move(sample)), step_(step) {
    // The volume curve comes first because its silent end can shorten `length`, which then scales
    // the position curve. For example, with a length of 1000, silence from 600.4 and a step of 2,
    // the position curve spans 600 frames and the voice lasts 300 output frames.
    volume.ScaleX(length);
    volume.ScaleY(gain);
    volume.FlattenSilentEnd();
    volume_.Build(volume);
    if (volume_.GetSilentFrom() < length)
        length = std::trunc(volume_.GetSilentFrom());
    position.ScaleX(length);
    position.ScaleY(sample_->GetLength());
    position_.Build(position);
    frameCount_ = std::ceil(length / step);
}

bool VoScratchVoice::Render(VoChannels output) {
    const int length = output.GetLength();
    // The minimum is taken as `double`, so a long remainder is limited before the conversion to
    // `int`. With 100 frames left and an output of 256, 100 are rendered and 156 are cleared.
    const int end = static_cast<int>(std::min<double>(frameCount_ - renderedFrames_, length));
    // The arrays in `RenderBlock` hold at most `kVoMaxBlockFrames` frames.
    VoForEachBlock(end, [&](int begin, int count) { RenderBlock(output.GetBlock(begin, count)); });
    output.GetBlock(end, length - end).Clear();
    return renderedFrames_ < frameCount_;
}

void VoScratchVoice::RenderBlock(VoChannels output) {
    double positions[kVoMaxBlockFrames];
    float gains[kVoMaxBlockFrames];
    const int frames = output.GetLength();
    position_.Fill(positions, frames, renderedFrames_ * step_, step_);
    volume_.Fill(gains, frames, renderedFrames_ * step_, step_);
    // Both curves must be filled before this, because they start at the old count.
    renderedFrames_ += frames;

    const int lastFrame = sample_->GetLength() - 1;
    VoCubicInterpolator interpolator;
    for (int i = 0; i < frames; ++i) {
        // The position curve can reach the length of the sample, which is one frame after the last frame. So
        // clamp the position. This also replaces NaN.
        const double position = std::max(0.0, std::min<double>(lastFrame, positions[i]));
        // Leaves a following frame for the interpolation. In a sample of 100 frames, position 99
        // becomes frame 98 with a fraction of 1.
        const int frame = std::min(static_cast<int>(position), lastFrame - 1);
        interpolator.SetPosition(i, frame, position - frame);
    }
    for (int channel = 0; channel < output.GetChannelCount(); ++channel) {
        // The channels of the sample repeat if the output has more, so a mono sample reaches all
        // of them.
        const float* const sound = (*sample_)[channel % sample_->GetChannelCount()];
        // A sample with a single frame has no neighbor to interpolate with, so its value fills the
        // block. An empty sample must not get here.
        if (lastFrame > 0)
            interpolator.Interpolate(sound, output[channel], frames);
        else
            std::fill_n(output[channel], frames, *sound);
        VoVectorMultiply(output[channel], output[channel], gains, frames);
    }
}
