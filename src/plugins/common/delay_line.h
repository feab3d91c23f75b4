#pragma once

#include "audio/dsp/fade.h"
#include "audio/dsp/sample_buffer.h"

/// What sounded a while ago, on every channel.
///
/// A changed length takes effect with the next block: what still sounds is kept, oldest first, and its start
/// fades so that the change doesn't click. Lengthening the line again within what it once held brings old
/// sound back.
class VoDelayLine {
public:
    /// Empties the line for a new format. It never gets longer than `longestDelay`. Delays are in seconds.
    void SetFormat(int channelCount, int sampleRate, double delay, double longestDelay);
    /// Doesn't allocate.
    void SetDelay(double delay);

    /// Puts out the input and, `gain` times as loud, what was put out one length ago. Another gain fades in.
    void Recirculate(const VoChannels& input, VoChannels output, float gain);
    bool IsSilent() const { return line_.IsSilent(0.0001f); }

private:
    static constexpr float kNoGain = -1.0f; ///< while nothing has been heard

    int GetFrames(double delay) const;
    void Pass(const VoChannels& input, VoChannels output, float gain);

    VoSampleBuffer line_;
    double longestDelay_ = 0.0;
    int position_ = 0;
    float gain_ = kNoGain, oldGain_ = 0.0f;
    VoFade fade_; ///< from `oldGain_` to `gain_`
};
