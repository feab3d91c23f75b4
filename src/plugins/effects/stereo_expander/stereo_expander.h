#pragma once

#include "audio/dsp/resonant_filter.h"
#include "plugins/common/delay_line.h"

/// Widens a stereo sound: what differs between the sides within a band gets louder on both, or softer with a
/// negative depth. The sum of the sides stays as it is, so nothing changes for those who listen in mono.
class VoStereoExpander {
public:
    struct Band {
        VoResonantFilter lowPass, highPass;
    };

    /// Delays are in seconds.
    void SetFormat(int sampleRate, double delay, double longestDelay);
    void SetBand(const Band& band) { band_ = band; }

    /// Adds the difference `depth` times, and `delayDepth` times as it was one `delay` ago.
    void Process(const VoChannels& input, VoChannels output, double depth, double delay, float delayDepth);
    /// Whether the delayed difference has faded away.
    bool IsSilent() const { return line_.IsSilent(); }

private:
    Band band_;
    VoTwoPoleState<VoSamplePair> lowState_, highState_;
    VoDelayLine line_;
};
