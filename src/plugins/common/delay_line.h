#pragma once

#include "audio/dsp/crossfade.h"
#include "audio/dsp/sample_buffer.h"

#include <array>

/// A delay with feedback for all channels. If the delay or the gain changes, the sound crossfades.
///
/// The delay line always stores enough sound for the longest delay, even while a shorter delay is used. So
/// old sound may become audible again when the delay gets longer. `Skip` prevents this after a silence.
class VoDelayLine {
public:
    /// Clears the delay line and sets its format. `maxDelay` is in seconds.
    void SetFormat(int channelCount, int sampleRate, double maxDelay);

    /// Adds the output from `delay` seconds ago, multiplied by `gain`, to the input.
    void Process(const VoChannels& input, VoChannels output, double delay, float gain);
    /// Returns whether all echoes are inaudible.
    bool IsSilent() const;
    /// Handles a silence that the host skips instead of calling `Process`: clears the stored sound that is
    /// older than the current delay.
    void Skip();

private:
    struct EchoSettings {
        bool operator==(const EchoSettings&) const = default;

        int delay = 0; ///< frames; 0 before the first block
        float gain = 0.0f;
    };

    template <class Mix>
    void ProcessSegment(int begin, int end, VoChannels& output, Mix mix);
    /// Returns the index in `line_` of the output from `delay` frames ago.
    int GetPosition(int delay) const {
        return position_ - delay + (position_ < delay ? line_.GetLength() : 0);
    }
    /// Returns the frames from `position` on. If the frames extend beyond the end of the ring buffer, the
    /// second element contains the rest, which is at the start of the buffer.
    std::array<VoChannels, 2> GetFramesFrom(int position, int count) const;

    VoSampleBuffer line_; ///< a ring buffer with the length of the longest delay
    int position_ = 0;    ///< index of the oldest frame
    EchoSettings current_, previous_;
    VoCrossfade crossfade_; ///< from `previous_` to `current_`
    bool isSkipping_ = false;
};
