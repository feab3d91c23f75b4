#pragma once

#include "audio/dsp/fade.h"
#include "audio/dsp/sample_buffer.h"

#include <array>

/// What sounded a while ago, on every channel.
///
/// Another delay or gain fades in. What lies further back than the delay comes back when the delay gets longer, unless
/// a pause was left out since.
class VoDelayLine {
public:
    /// Empties the line for a new format, with room for the longest delay, in seconds.
    void SetFormat(int channelCount, int sampleRate, double longestDelay);

    /// Puts out the input and, `gain` times as loud, what was put out `delay` seconds ago.
    void Recirculate(const VoChannels& input, VoChannels output, double delay, float gain);
    /// Whether nothing is left that would still be heard.
    bool IsSilent() const;
    /// A pause is left out.
    void Skip();

private:
    struct Echo {
        bool operator==(const Echo&) const = default;

        int delay = 0; ///< in frames; 0 while nothing has been heard
        float gain = 0.0f;
    };

    template <class Mix>
    void Pass(int begin, int end, VoChannels& output, Mix mix);
    /// Where that lies which was put out so many frames ago.
    int GetPlace(int delay) const { return position_ - delay + (position_ < delay ? line_.GetLength() : 0); }
    /// Frames from a place on, some of which may lie at the ring's start.
    std::array<VoChannels, 2> GetFrames(int place, int count) const;

    VoSampleBuffer line_; ///< a ring, as long as the longest delay
    int position_ = 0;    ///< of the oldest frame
    Echo now_, before_;
    VoFade fade_; ///< from `before_` to `now_`
    bool isPaused_ = false;
};
