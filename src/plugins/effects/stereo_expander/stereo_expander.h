#pragma once

#include "audio/dsp/fade.h"
#include "audio/dsp/resonant_filter.h"
#include "audio/dsp/sample_buffer.h"

/// Widens a stereo sound: what differs between the sides within a band gets louder on both, or softer with a
/// negative depth. The sum of the sides stays as it is, so nothing changes for those who listen in mono.
///
/// Whatever is changed while sound passes fades in.
class VoStereoExpander {
public:
    /// Both ends of the band.
    struct Filters {
        VoResonantFilter lowPass, highPass;

        bool operator==(const Filters&) const = default;
    };
    struct Mix {
        double depth = 0.0;      ///< how many times the difference is added
        float delayDepth = 0.0f; ///< how many times it is added as it was one delay ago
        int delay = 1;           ///< in frames

        bool operator==(const Mix&) const = default;
    };

    /// Goes on from silence, with room for so many frames that wait for their delay.
    void SetFormat(int sampleRate, int longestDelay);
    /// The same with the room that there is.
    void Clear(int sampleRate);
    void SetFilters(const Filters& filters) { next_ = filters; }
    void Process(const VoChannels& input, VoChannels output, const Mix& mix);
    /// Whether the delayed difference has faded away.
    bool IsSilent() const;

private:
    struct Band {
        VoSamplePair Next(VoSamplePair sides) {
            return filters.highPass.Next(highState, filters.lowPass.Next(lowState, sides));
        }
        bool IsSilent() const;

        Filters filters;
        Mix mix;
        VoTwoPoleState<VoSamplePair> lowState, highState;
    };

    void Exchange(const Mix& mix);
    // Frames from `begin` to the one before `end`, while filters and mix change or stay.
    void Fade(const VoChannels& input, VoChannels output, int begin, int end);
    void Play(const VoChannels& input, VoChannels output, int begin, int end);
    /// What one hears of the difference that was there one delay ago.
    double GetDelayed(const Mix& mix) const;
    void Remember(VoSamplePair heard);

    Filters next_;
    Band band_, before_;
    VoFade fade_;         ///< from `before_` to `band_`
    bool jumps_ = false;  ///< whether a filter of `band_` has jumped
    VoSampleBuffer line_; ///< the band of the last frames, while a delay is heard
    int position_ = 0;    ///< of the oldest one
};
