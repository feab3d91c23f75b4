#pragma once

#include "audio/dsp/biquad_filter.h"
#include "audio/dsp/changing_filters.h"
#include "plugins/effects/compressor/compressor_curve.h"

#include <memory>

/// Makes loud sound softer. It follows the level of the sound, or of what two filters leave of it, and
/// changes the gain as a curve says.
class VoCompressor {
public:
    using Filters = VoChangingFilters<VoBiquadFilter, 2>;

    /// How much of the old value is left after a frame, for each stage of the level: the mean power, then its
    /// root while it rises or falls.
    struct Response {
        double power = 0.0, rising = 0.0, falling = 0.0;
    };

    struct Settings {
        double inputGain = 1.0; ///< of what the level is taken from
        double gain = 1.0;      ///< of the whole effect; the curve's comes on top
        VoCompressorCurve curve;
        Response response;
        Filters::Filters sideChain;    ///< for the level only
        bool isSideChainHeard = false; ///< puts out what the filters leave
        bool isGainOnly = false;       ///< leaves out the level and its curve
    };

    /// What has sounded goes on to count. While sound passes, other settings fade in.
    void SetSettings(std::shared_ptr<const Settings> settings);

    /// `isLinked` gives all channels the same gain.
    void Process(const VoChannels& input, VoChannels output, bool isLinked);
    /// The level falls as in silence.
    void Skip(int frames, int sampleRate);
    /// Goes on from silence, at that rate.
    void Clear(int sampleRate);

    /// The present level of a channel. Linked ones have the same.
    double GetLevel(int channel) const { return now_.detectors[now_.isLinked ? 0 : channel].GetLevel(); }
    /// What the curve leaves of the first channel.
    double GetReduction() const;

private:
    class Detector {
    public:
        /// Replaces powers by levels.
        void Follow(const Response& response, double* powers, int count);
        void FollowSilence(const Response& response, int count);
        /// Begins in the midst of a sound.
        void BeginAt(double level);
        double GetLevel() const { return level_; }

    private:
        double Next(const Response& response, double power);

        double power_ = 0.0, level_ = 0.0;
    };

    struct Gains {
        /// Where `sideChain` is what the levels are taken from.
        void Apply(const VoChannels& input, const VoChannels& sideChain, VoChannels output);

        std::shared_ptr<const Settings> settings;
        bool isLinked = true;
        Detector detectors[kVoMaxChannels]; ///< linked channels share the first
        float peak = 0.0f;                  ///< of late, while nobody follows the levels
    };

    void EndSound(int sampleRate);
    void ProcessPart(const VoChannels& input, VoChannels output, bool isLinked);
    void Exchange(bool isLinked);

    std::shared_ptr<const Settings> next_;
    Gains now_, before_;
    VoFade fade_; ///< from `before_` to `now_`
    bool isSounding_ = false;
    Filters sideChain_;
};
