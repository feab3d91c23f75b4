#pragma once

#include "audio/dsp/cubic.h"
#include "audio/dsp/sample_buffer.h"

/// A delay whose length may change from sample to sample. Swinging it raises and lowers the pitch of what
/// goes through.
class VoModulatedDelay {
public:
    /// In frames.
    static constexpr double kShortest = 1;
    static constexpr double kLongest = 406;

    /// Makes the delay silent.
    void SetChannelCount(int channelCount);
    /// Goes on with what is in another delay of as many channels.
    void TakeOver(const VoModulatedDelay& other) { other.line_.CopyTo(0, kHistory, line_, 0); }
    /// `delays` holds one for each sample, in frames, whole or not; the limits above hold. `output` may be
    /// `input`.
    void Process(int channel, const float* input, float* output, int count, const double* delays);
    /// Lets all channels pass as they are, to be heard when the delay is used again.
    void Keep(const VoChannels& sound);
    /// Whether nothing louder than `threshold` is still to come.
    bool IsSilent(float threshold) const { return line_.GetPart(0, kHistory).IsSilent(threshold); }

private:
    /// What one sample needs: the longest delay, and the two neighbours that interpolation reads beyond it.
    static constexpr int kHistory = 408;

    VoSampleBuffer line_; ///< the history, oldest first, and behind it the part at work
};
