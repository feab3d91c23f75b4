/*
 * Turns parameter values into phaser settings and runs the phaser block by block. UpdateParameters
 * computes everything that needs converting, while Process fills in depth and wave before each
 * block, so settings_ is complete only from that point on. The two methods also share
 * areSettingsNew_, which makes the first block after an update check whether the phaser starts
 * from silence and, if so, fade in the output. Skip moves the wave on without processing sound.
 */
#include "plugins/common/declicker.h"
#include "plugins/common/modulation_plugin.h"
#include "plugins/common/plugin_entry.h"
#include "plugins/common/shared_parameters.h"
#include "plugins/effects/phaser/phaser.h"

#include <algorithm>
#include <utility>

namespace {

enum Parameter {
    kDepth,
    kMinFrequency,
    kMaxFrequency,
    kRate,
    kFeedback,
    kStages,
    kPhaseDifference,
    kParameterCount
};

// The order must match Parameter, whose enumerators serve as indices. Frequencies and the rate are
// base-10 logarithms: 2 to 4 means 100 Hz to 10 kHz, and -1 to 1 means 0.1 Hz to 10 Hz.
const VoParameterSpec kParameters[] = {
    VoDepthParameter("Depth", 0.4,
                     "<name>Depth</name> defines the ratio between dry and wet signal. The effect is most "
                     "powerful between 50% and 70%, not at 100%."),
    VoRealParameter("MinFreq", "Min frequency", {2.0, 4.0, std::log10(400.0)}, VoParameterTextFrequencyLog,
                    "<name>Min frequency</name> defines minimal phaser oscillator frequency."),
    VoRealParameter("MaxFreq", "Max frequency", {2.0, 4.0, std::log10(1600.0)}, VoParameterTextFrequencyLog,
                    "<name>Max frequency</name> defines maximal phaser oscillator frequency."),
    VoRealParameter(
        "rate", "Rate", {-1.0, 1.0, std::log10(2.0)}, VoParameterTextFrequencyLog,
        "<name>Rate</name> defines rate of the phaser low-frequency oscillator, that walks between minimal "
        "and maximal frequency."),
    VoRealParameter("feedback", "Feedback", {0.0, 1.0, 0.7}, VoParameterTextSquaredGain,
                    "<name>Feedback</name> defines feedback of the phase-shifted signal. Note that values "
                    "near 0dB amplify some frequencies by about 30dB."),
    VoIntegerParameter(
        "delays", "Mode", {1, VoPhaser::kMaxStages, 6}, nullptr,
        "<name>Mode</name> defines number of phaser delays which changes the sound character."),
    VoPhaseDifferenceParameter(0.5),
    // Hosts expect ten parameters, so the last three are empty.
    {},
    {},
    {},
};
// Checks only the count, 7 used parameters plus 3 empty ones. Two swapped entries would still
// compile.
static_assert(std::size(kParameters) == kParameterCount + 3);

/// An effect that cuts narrow notches into the spectrum, and moves these notches up and down.
class VoPhaserAudioEffectPlugin final : public VoModulationPlugin {
public:
    VoPhaserAudioEffectPlugin() : VoModulationPlugin(kParameters) { SetThirdStatusByte(); }

    // Replaces settings_ as a whole, which also resets depth and wave to their defaults until
    // Process sets them again. A phase step is in periods per frame, so doubling it gives a
    // fraction of the Nyquist frequency: 1200 Hz at 48000 Hz is 0.025 periods per frame, or 0.05.
    // The feedback parameter is squared to get a gain: 0.7 gives 0.49, and 1.0 is limited to 0.98.
    void UpdateParameters() override {
        const double feedback = GetParameter(kFeedback).GetClampedReal();
        const VoScopedLock lock(GetPluginLock());
        phaser_.phase.SetPhaseStep(GetPhaseStep(kRate));
        settings_ = {
            .minCornerFrequency = 2.0 * GetPhaseStep(kMinFrequency),
            .maxCornerFrequency = 2.0 * GetPhaseStep(kMaxFrequency),
            .phaseDifference = GetParameter(kPhaseDifference).GetClampedReal(),
            .feedback = std::min(feedback * feedback, VoPhaser::kMaxFeedback),
            .stageCount = GetParameter(kStages).GetClampedInteger(),
        };
        areSettingsNew_ = true;
    }

protected:
    void Clear() override { phaser_.Clear(GetSampleRate()); }
    void Process(const VoChannels& input, VoChannels output) override {
        // The exchange comes first, so the flag is cleared even if the phaser isn't silent. The
        // silence check must precede the call of Process, which feeds new sound into the stages.
        const bool startsFromSilence = std::exchange(areSettingsNew_, false) && phaser_.IsSilent();
        settings_.depth = GetParameter(kDepth).GetClampedReal();
        settings_.wave = GetShape().sharedWave;
        phaser_.Process(input, output, settings_);
        if (startsFromSilence)
            VoDeclicker::FadeInFromSilence(output);
    }
    // Advances the phase as if the skipped frames had been played, and drops the sound in the
    // stages, which would be outdated afterwards.
    void Skip(int frames) override {
        phaser_.phase.Advance(frames);
        Clear();
    }

private:
    VoPhaser phaser_;
    VoPhaser::Settings settings_;
    bool areSettingsNew_ = false; ///< true until the next block uses the new settings
};

} // namespace

VO_PLUGIN_ENTRY(Phaser, AudioEffect)
