#pragma once

#include "audio/dsp/cubic.h"
#include "audio/dsp/sample_buffer.h"

#include <algorithm>

/// A delay whose length may change from sample to sample. Swinging it raises and lowers the pitch of what
/// goes through.
class VoModulatedDelay {
public:
    /// In frames.
    static constexpr double kShortest = 1;
    static constexpr double kLongest = 406;

    /// Makes the delay silent.
    void SetChannelCount(int channelCount);
    /// `delay(i)` is the delay of sample i in frames, whole or not; the limits above hold. `output` may be
    /// `input`.
    template <class Delay>
    void Process(int channel, const float* input, float* output, int count, Delay delay);
    /// Whether nothing louder than `threshold` is still to come.
    bool IsSilent(float threshold) const { return line_.GetPart(0, kHistory).IsSilent(threshold); }

private:
    /// What one sample needs: the longest delay, and the two neighbours that interpolation reads beyond it.
    static constexpr int kHistory = 408;
    static constexpr int kChunk = 256;

    VoSampleBuffer line_; ///< the history, oldest first, and behind it the chunk at work
};

inline void VoModulatedDelay::SetChannelCount(int channelCount) {
    line_.Allocate(channelCount, kHistory + kChunk);
    line_.Clear();
}

template <class Delay>
void VoModulatedDelay::Process(int channel, const float* input, float* output, int count, Delay delay) {
    float* line = line_[channel];
    for (int done = 0; done < count; done += kChunk) {
        const int chunk = std::min(count - done, kChunk);
        std::copy_n(input + done, chunk, line + kHistory);
        for (int i = 0; i < chunk; ++i) {
            // In this order of arguments what is not a number becomes a limit.
            const double frames =
                std::min(kLongest, std::max(kShortest, static_cast<double>(delay(done + i))));
            const int whole = static_cast<int>(frames);
            output[done + i] = VoCubic(whole + 1 - frames).Read(line + kHistory + i - whole - 1);
        }
        std::copy_n(line + chunk, kHistory, line);
    }
}
