#pragma once

#include "audio/dsp/channels.h"
#include "audio/dsp/crossfade.h"
#include "audio/dsp/signal_generator.h"
#include "plugins/common/oscillator_phase.h"

#include <array>

/// A phaser. It mixes the sound with a copy that has passed several all-pass stages. Frequencies at which the
/// copy has the opposite phase cancel out. A wave moves these frequencies up and down.
class VoPhaser {
public:
    static constexpr int kMaxStages = 10;
    static constexpr double kMaxFeedback = 0.98; ///< with a gain of 1, the sound would never fade out

    struct Settings {
        /// The range of the corner frequency of all stages, as fractions of the Nyquist frequency.
        double minCornerFrequency = 0.0;
        double maxCornerFrequency = 0.0;
        double phaseDifference = 0.0; ///< phase difference between neighboring channels, in periods
        double feedback = 0.0;        ///< gain of the feedback from the last stage to the first
        double depth = 0.0;           ///< mix ratio of the stages' output, from 0 to 1
        int stageCount = 0;
        std::shared_ptr<const VoWavetable> wave = nullptr;

        bool operator==(const Settings&) const = default;
    };

    VoOscillatorPhase phase; ///< phase of the first channel

    /// Processes a block. If the settings have changed since the previous block, crossfades to them.
    void Process(const VoChannels& input, VoChannels output, const Settings& settings);
    /// Returns whether the stages contain no audible sound.
    bool IsSilent() const;
    /// Resets the all-pass stages. `sampleRate` is in Hz.
    void Clear(int sampleRate);

private:
    struct ChannelState {
        double lastOutput = 0.0; ///< output of the last stage for the previous frame
        std::array<double, kMaxStages> stages = {};
    };
    struct AllPassChain {
        template <int kStageCount = kMaxStages>
        void Process(const VoChannels& input, VoChannels output, const VoOscillatorPhase& startPhase);

        Settings settings;
        std::array<ChannelState, kVoMaxChannels> channels;
    };

    void ApplySettings(Settings settings);

    AllPassChain current_, previous_;
    VoCrossfade crossfade_;
};
