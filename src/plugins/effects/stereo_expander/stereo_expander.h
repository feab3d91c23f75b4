#pragma once

#include "audio/dsp/crossfade.h"
#include "audio/dsp/resonant_filter.h"
#include "audio/dsp/sample_buffer.h"

/// Makes stereo sound wider or narrower, by amplifying or attenuating the difference between the channels
/// within a frequency band. The sum of the channels doesn't change, so the effect is inaudible in mono.
///
/// If settings change while sound is playing, the output crossfades.
class VoStereoExpander {
public:
    /// The filters at both ends of the frequency band.
    struct Filters {
        VoResonantFilter lowPass, highPass;

        bool operator==(const Filters&) const = default;
    };
    /// How much of the difference between the filtered channels is added to the left channel, and subtracted
    /// from the right channel.
    struct Mix {
        double depth = 0.0;      ///< gain of the difference; -0.5 gives mono, and -1 swaps the channels
        float delayDepth = 0.0f; ///< gain of the delayed difference
        int delay = 1;           ///< frames

        bool operator==(const Mix&) const = default;
    };

    /// Allocates a delay line for up to `maxDelay` frames, and calls `Clear`.
    void SetFormat(int sampleRate, int maxDelay);
    /// Clears the delay line and resets the filter states. `sampleRate` is in Hz.
    void Clear(int sampleRate);
    void SetFilters(const Filters& filters) { nextFilters_ = filters; }
    void Process(const VoChannels& input, VoChannels output, const Mix& mix);
    /// Returns whether the delayed difference has faded out.
    bool IsSilent() const;

private:
    struct BandPass {
        VoSamplePair ProcessFrame(VoSamplePair sides) {
            return filters.highPass.ProcessSample(highState, filters.lowPass.ProcessSample(lowState, sides));
        }
        bool IsSilent() const;

        Filters filters;
        Mix mix;
        VoFilterState<VoSamplePair> lowState, highState;
    };

    void ApplyNextSettings(const Mix& mix);
    // These two functions process the frames from `begin` to `end` (exclusive).
    void ProcessCrossfade(const VoChannels& input, VoChannels output, int begin, int end);
    void ProcessWithoutCrossfade(const VoChannels& input, VoChannels output, int begin, int end);
    /// Returns the delayed difference between the channels, multiplied by `delayDepth`.
    double GetDelayedDifference(const Mix& mix) const;
    void WriteToDelayLine(VoSamplePair filtered);

    Filters nextFilters_;
    BandPass current_, previous_;
    VoCrossfade crossfade_;
    bool isAbrupt_ = false;    ///< whether the latest filter change was at least `kVoAbruptChange`
    VoSampleBuffer delayLine_; ///< latest output of the filters; only written while the delay is on
    int writePosition_ = 0;    ///< position of the oldest frame, which is overwritten next
};
