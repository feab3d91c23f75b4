#pragma once

#include "audio/dsp/biquad_filter.h"
#include "audio/dsp/crossfading_filter_chain.h"
#include "plugins/effects/compressor/compressor_curve.h"

#include <memory>

/// A dynamic range compressor. It measures the level of the sound and changes the gain according to a curve.
/// The level can also be measured in a filtered copy of the sound, the side chain.
class VoCompressor {
public:
    using SideChainFilter = VoCrossfadingFilterChain<VoBiquadFilter, 2>;

    /// The smoothing factors of the level detector. Each factor says how much of the previous value remains
    /// after a frame. `power` smooths the power of the sound. The square root of the smoothed power is the
    /// level, which is smoothed again: by `attack` while it rises, and by `release` while it falls.
    struct LevelSmoothing {
        double power = 0.0, attack = 0.0, release = 0.0;
    };

    struct Settings {
        double levelGain = 1.0; ///< gain of the level detector's input
        double gain = 1.0;      ///< gain of the output, in addition to the gain of the curve
        VoCompressorCurve curve;
        LevelSmoothing smoothing;
        SideChainFilter::Filters sideChainFilters; ///< filters for the level detector's input
        bool outputsSideChain = false;             ///< whether to output only the side chain
        bool isGainOnly = false;                   ///< whether to skip the level detector and the curve
    };

    /// Applies settings from the next block on. Keeps the measured levels, and crossfades if sound is
    /// playing.
    void SetSettings(std::shared_ptr<const Settings> settings);

    /// Processes a block. If `isLinked` is true, all channels get the same gain.
    void Process(const VoChannels& input, VoChannels output, bool isLinked);
    /// Lets the levels fall as if the compressor had processed `frames` frames of silence.
    void Skip(int frames, int sampleRate);
    /// Resets all levels and filter states. `sampleRate` is in Hz.
    void Clear(int sampleRate);

    /// Returns the current level of a channel. Linked channels have the same level.
    double GetLevel(int channel) const {
        return current_.detectors[current_.isLinked ? 0 : channel].GetLevel();
    }
    /// Returns the gain that the curve currently applies to the first channel.
    double GetCurveGain() const;

private:
    class LevelDetector {
    public:
        /// Replaces the power of each frame in `values` by the smoothed level.
        void ConvertPowersToLevels(const LevelSmoothing& smoothing, double* values, int count);
        void ProcessSilence(const LevelSmoothing& smoothing, int frames);
        /// Sets the level directly, for a detector that starts in the middle of a sound.
        void SetLevel(double level);
        double GetLevel() const { return level_; }

    private:
        double ProcessFrame(const LevelSmoothing& smoothing, double power);

        double power_ = 0.0, level_ = 0.0;
    };

    struct GainStage {
        /// Processes a block. The levels are measured in `sideChain`.
        void Process(const VoChannels& input, const VoChannels& sideChain, VoChannels output);

        std::shared_ptr<const Settings> settings;
        bool isLinked = true;
        LevelDetector detectors[kVoMaxChannels]; ///< linked channels share the first detector
        float recentPeak = 0.0f;                 ///< only updated while `isGainOnly` is set
    };

    void ResetSoundState(int sampleRate);
    void ProcessBlock(const VoChannels& input, VoChannels output, bool isLinked);
    void ApplyNextSettings(bool isLinked);

    std::shared_ptr<const Settings> nextSettings_;
    GainStage current_, previous_;
    VoCrossfade crossfade_;
    bool isAudible_ = false;
    SideChainFilter sideChainFilter_;
};
