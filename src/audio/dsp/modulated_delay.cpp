/*
 * Delays sound by a varying, fractional number of frames. Each block is appended to the stored
 * past frames and read back by interpolation, then the newest 408 frames become the history for
 * the next block. `SetChannelCount` must come first, because it allocates the buffer.
 */
#include "audio/dsp/modulated_delay.h"

#include <algorithm>

void VoModulatedDelay::SetChannelCount(int channelCount) {
    buffer_.Allocate(channelCount, kHistoryLength + kVoMaxBlockFrames);
    buffer_.Clear();
}

void VoModulatedDelay::Process(int channel, const float* input, float* output, int count,
                               const double* delays) {
    float* buffer = buffer_[channel];
    VoCubicInterpolator interpolator;
    VoForEachBlock(count, [&](int begin, int frames) {
        std::copy_n(input + begin, frames, buffer + kHistoryLength);
        for (int i = 0; i < frames; ++i) {
            // Don't swap the arguments: in this order, NaN becomes `kMinDelay`.
            const double delay = std::min(kMaxDelay, std::max(kMinDelay, delays[begin + i]));
            const int wholeFrames = static_cast<int>(delay);
            // A delay of 2.25 gives frame i - 3 and fraction 0.75, which is position i - 2.25.
            interpolator.SetPosition(i, i - wholeFrames - 1, wholeFrames + 1 - delay);
        }
        interpolator.Interpolate(buffer + kHistoryLength, output + begin, frames);
        // The ranges overlap, because 408 frames move down by at most 256, so the copy must run
        // forward.
        std::copy_n(buffer + frames, kHistoryLength, buffer);
    });
}

void VoModulatedDelay::Write(const VoChannels& sound) {
    for (int channel = 0; channel < sound.GetChannelCount(); ++channel) {
        float* buffer = buffer_[channel];
        VoForEachBlock(sound.GetLength(), [&](int begin, int frames) {
            std::copy_n(sound[channel] + begin, frames, buffer + kHistoryLength);
            std::copy_n(buffer + frames, kHistoryLength, buffer);
        });
    }
}
