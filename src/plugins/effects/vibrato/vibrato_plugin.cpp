/*
 * Turns the parameter values into settings for the vibrato processor and passes it the sound.
 * Parameter changes write the settings object under the plug-in lock, and each block adds the
 * current wave to it, so that the processor sees all changes by comparing one value.
 */
#include "plugins/common/modulation_plugin.h"
#include "plugins/common/plugin_entry.h"
#include "plugins/common/shared_parameters.h"
#include "plugins/effects/vibrato/vibrato.h"

namespace {

enum Parameter { kDepth, kRate, kPhaseDifference, kParameterCount };

const VoParameterSpec kParameters[] = {
    VoDepthParameter("depth", 0.4, "<name>Depth</name> defines how powerful the effect is."),
    VoRateParameter("<name>Rate</name> defines speed of the vibrato low frequency oscillator."),
    VoPhaseDifferenceParameter(0.5),
};
static_assert(std::size(kParameters) == kParameterCount);

/// An effect that changes the pitch periodically.
class VoVibratoAudioEffectPlugin final : public VoModulationPlugin {
public:
    VoVibratoAudioEffectPlugin() : VoModulationPlugin(kParameters) { SetThirdStatusByte(); }

    void UpdateParameters() override {
        const VoScopedLock lock(GetPluginLock());
        settings_.phaseStep = GetPhaseStep(kRate);
        settings_.phaseDifference = GetParameter(kPhaseDifference).GetClampedReal();
        // The product is truncated: 0.25 * 200 gives 50 frames. A depth of 0 is raised to 1 frame.
        settings_.depth =
            std::max(1, static_cast<int>(GetParameter(kDepth).GetClampedReal() * VoVibrato::kMaxDepth));
    }

protected:
    void SetFormat() override {
        vibrato_.SetFormat(GetChannelCount(), GetSampleRate());
        // `phaseStep` is measured in periods per frame, so a new sample rate needs a new value.
        UpdateParameters();
    }
    void Process(const VoChannels& input, VoChannels output) override {
        // Fetched for each block, so a newly chosen shape takes effect without a parameter update.
        settings_.wave = GetShape().sharedWave;
        vibrato_.Process(input, output, settings_);
    }
    bool IsSilent() const override { return vibrato_.IsSilent(); }
    /// Returns the depth instead of the mean delay, because hosts expect this value.
    int GetLatency() const override { return settings_.depth; }
    void Skip(int frames) override { vibrato_.Skip(frames, settings_); }

private:
    VoVibrato vibrato_;
    VoVibrato::Settings settings_;
};

} // namespace

VO_PLUGIN_ENTRY(Vibrato, AudioEffect)
