/*
 * Renders a part of a recorded sound into a block, and either replaces the contents of the block
 * or adds to them. Both public functions use the same `Render` template with a different set of
 * vector kernels. It determines which frames of the block the sound covers, and processes them in
 * pieces that fit into local buffers: first the envelope, then the interpolation if the step isn't
 * 1, and finally gain and pan. The step must be positive, because distances are divided by it.
 */
#include "audio/samples/render.h"

#include "audio/dsp/cubic_interpolator.h"
#include "audio/dsp/local_block.h"
#include "audio/dsp/vector_ops.h"
#include "audio/envelope/envelope_computer.h"
#include "core/rounding.h"

#include <algorithm>
#include <cmath>
#include <type_traits>

namespace {

// Both kernel sets must have the same member names and matching parameters, because `WriteFrames`
// is instantiated with either of them.
struct ReplacingKernels {
    static constexpr auto kScale = VoVectorScale;
    static constexpr auto kScaleByEnvelope = VoVectorScaleByEnvelope;
    static constexpr auto kScaleToTwo = VoVectorScaleToTwo;
    static constexpr auto kScaleByEnvelopeToTwo = VoVectorScaleByEnvelopeToTwo;
    static constexpr auto kPan = VoVectorPanStereo;
    static constexpr auto kPanByEnvelope = VoVectorPanStereoByEnvelope;
};

struct AddingKernels {
    static constexpr auto kScale = VoVectorScaleAdd;
    static constexpr auto kScaleByEnvelope = VoVectorScaleByEnvelopeAdd;
    static constexpr auto kScaleToTwo = VoVectorScaleAddToTwo;
    static constexpr auto kScaleByEnvelopeToTwo = VoVectorScaleByEnvelopeAddToTwo;
    static constexpr auto kPan = VoVectorPanStereoAdd;
    static constexpr auto kPanByEnvelope = VoVectorPanStereoByEnvelopeAdd;
};

/// Writes `input` to `output`, or adds it, depending on `Kernels`. `envelope` contains a gain for each frame,
/// or is null. `input` must not be shorter than `output`.
template <class Kernels>
void WriteFrames(VoChannels output, const VoChannels& input, float gain, float pan, const float* envelope) {
    const int frames = output.GetLength();
    // Repeats the input channels: with a stereo input, three output channels read the channels 0,
    // 1 and 0. With a mono input, `in(1)` is channel 0, so the pan kernels also get two inputs.
    const auto in = [&](int channel) { return input[channel % input.GetChannelCount()]; };
    if (output.GetChannelCount() == 2 && pan != 0) {
        if (envelope)
            Kernels::kPanByEnvelope(output[0], output[1], in(0), in(1), envelope, frames, gain, pan);
        else
            Kernels::kPan(output[0], output[1], in(0), in(1), frames, gain, pan);
        return;
    }
    if (output.GetChannelCount() == 2 && input.GetChannelCount() == 1) {
        if (envelope)
            Kernels::kScaleByEnvelopeToTwo(output[0], output[1], in(0), envelope, frames, gain);
        else
            Kernels::kScaleToTwo(output[0], output[1], in(0), frames, gain);
        return;
    }
    for (int channel = 0; channel < output.GetChannelCount(); ++channel) {
        if (envelope)
            Kernels::kScaleByEnvelope(output[channel], in(channel), envelope, frames, gain);
        else
            Kernels::kScale(output[channel], in(channel), frames, gain);
    }
}

/// Reads the sound from `position` on, in steps of `step` frames, and interpolates between the frames. The
/// sound must have at least two frames.
void Resample(VoChannels output, const VoSampleBuffer& sound, double position, double step) {
    const int last = sound.GetLength() - 2;
    VoCubicInterpolator interpolator;
    for (int i = 0; i < output.GetLength(); ++i) {
        const double framePosition = position + i * step;
        // Rounding could put a position on the last frame, which has no next frame. The limit then
        // selects the frame before it with a fraction of 1.
        const int frame = std::min(static_cast<int>(framePosition), last);
        interpolator.SetPosition(i, frame, framePosition - frame);
    }
    for (int channel = 0; channel < output.GetChannelCount(); ++channel)
        interpolator.Interpolate(sound[channel], output[channel], output.GetLength());
}

/// Returns how many whole steps fit into a distance, clamped to the range from 0 to `limit`.
int CountSteps(double distance, double step, int limit) {
    return std::clamp(VoTruncate<int>(distance / step), 0, limit);
}

template <class Kernels>
double Render(VoChannels output, const VoSampleBuffer& sound, double position, double step, float gain,
              float pan, const VoEnvelopeComputer* envelope) {
    const int length = output.GetLength();
    // Calculated before the position is truncated, so the fraction isn't lost from block to block.
    const double next = position + length * step;
    const bool resampled = step != 1;
    if (!resampled)
        position = std::trunc(position);

    // Counts the frames of the block before the sound starts. Position -3.5 with step 2 gives
    // ceil(1.75) = 2 frames, and the sound is entered at 0.5. If the sound starts after the block,
    // the position is still negative after these steps, and is set to 0.
    const int begin = CountSteps(std::ceil(-position / step), 1, length);
    position = std::max(position + begin * step, 0.0);
    // For a sound with 100 frames and position 90, step 1 leaves 10 frames. Step 1.5 leaves (99 -
    // 90) / 1.5 = 6, the last of them at 97.5. After the end of the sound, the distance is
    // negative and the count is 0.
    const int end = begin + CountSteps(sound.GetLength() - resampled - position, step, length - begin);
    // When adding, the frames outside the sound must keep their contents.
    if constexpr (std::is_same_v<Kernels, ReplacingKernels>) {
        output.GetBlock(0, begin).Clear();
        output.GetBlock(end, length - end).Clear();
    }

    VoForEachBlock(end - begin, [&](int done, int frames) {
        VoChannels block = output.GetBlock(begin + done, frames);
        float gains[kVoMaxBlockFrames];
        if (envelope)
            envelope->Fill(gains, frames, position, step);
        const float* const gainsOrNull = envelope ? gains : nullptr;
        if (resampled) {
            // Only channels that both sides have are interpolated. `WriteFrames` repeats them
            // afterwards, so a mono sound is interpolated once for a stereo block.
            const VoLocalBlock<kVoMaxBlockFrames> resampledBlock(
                std::min(output.GetChannelCount(), sound.GetChannelCount()), frames);
            Resample(resampledBlock, sound, position, step);
            WriteFrames<Kernels>(block, resampledBlock, gain, pan, gainsOrNull);
        } else {
            WriteFrames<Kernels>(block, sound.GetBlock(static_cast<int>(position), frames), gain, pan,
                                 gainsOrNull);
        }
        // The lambda changes the outer `position`, so the next piece continues where this one
        // ends.
        position += frames * step;
    });
    return next;
}

} // namespace

double VoRenderSampleToChannels(VoChannels output, const VoSampleBuffer& sound, double position, double step,
                                float gain, float pan, const VoEnvelopeComputer* envelope) {
    return Render<ReplacingKernels>(output, sound, position, step, gain, pan, envelope);
}

double VoMixSampleToChannels(VoChannels output, const VoSampleBuffer& sound, double position, double step,
                             float gain, float pan, const VoEnvelopeComputer* envelope) {
    return Render<AddingKernels>(output, sound, position, step, gain, pan, envelope);
}
