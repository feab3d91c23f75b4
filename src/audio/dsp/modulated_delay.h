#pragma once

#include "audio/dsp/cubic_interpolator.h"
#include "audio/dsp/sample_buffer.h"

/// A delay line whose delay may change with every sample. A periodic change gives a vibrato.
class VoModulatedDelay {
public:
    /// The shortest and the longest delay, in frames.
    static constexpr double kMinDelay = 1;
    static constexpr double kMaxDelay = 406;

    /// Sets the number of channels and clears the stored sound.
    void SetChannelCount(int channelCount);
    /// Replaces the stored sound by a copy of the sound in `other`, which must have the same number of
    /// channels.
    void CopyStateFrom(const VoModulatedDelay& other) { other.buffer_.CopyTo(0, kHistoryLength, buffer_, 0); }
    /// Delays one channel. `delays` has the delay of each sample in frames, which may be fractional. Delays
    /// are clamped to the range from `kMinDelay` to `kMaxDelay`. `output` may be `input`.
    void Process(int channel, const float* input, float* output, int count, const double* delays);
    /// Stores sound without computing an output. Call this function while the delay is bypassed, so that the
    /// delay contains the latest sound when it is used again.
    void Write(const VoChannels& sound);
    /// Returns whether no stored sample is louder than `threshold`.
    bool IsSilent(float threshold) const { return buffer_.GetBlock(0, kHistoryLength).IsSilent(threshold); }

private:
    /// The number of past frames to store: the longest delay, and two more frames for interpolation.
    static constexpr int kHistoryLength = 408;

    VoSampleBuffer buffer_; ///< past frames (oldest first), then the current block
};
