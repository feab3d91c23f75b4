/*
 * Runs a tremolo whose depth, phase difference and wave are crossfaded by VoCrossfadingSettings
 * when they change. The rate takes another route: UpdateParameters sets it directly in the phase
 * of tremolo_, so it isn't part of the compared settings.
 */
#include "plugins/common/crossfading_settings.h"
#include "plugins/common/modulation_plugin.h"
#include "plugins/common/plugin_entry.h"
#include "plugins/common/shared_parameters.h"
#include "plugins/effects/tremolo/tremolo.h"

namespace {

enum Parameter { kDepth, kRate, kPhaseDifference, kParameterCount };

const VoParameterSpec kParameters[] = {
    VoDepthParameter("depth", 0.4),
    VoRateParameter("<name>Rate</name> defines speed of the tremolo low frequency oscillator."),
    VoPhaseDifferenceParameter(0.0),
};
static_assert(std::size(kParameters) == kParameterCount);

/// An effect that changes the volume periodically.
class VoTremoloAudioEffectPlugin final : public VoModulationPlugin {
public:
    VoTremoloAudioEffectPlugin() : VoModulationPlugin(kParameters) { SetThirdStatusByte(); }

    // Caches the phase difference for Process, which reads the depth itself for each block.
    void UpdateParameters() override {
        const VoScopedLock lock(GetPluginLock());
        tremolo_.phase.SetPhaseStep(GetPhaseStep(kRate));
        phaseDifference_ = GetParameter(kPhaseDifference).GetClampedReal();
    }

protected:
    void Clear() override { settings_.Reset(GetSampleRate()); }
    void Process(const VoChannels& input, VoChannels output) override {
        settings_.Process(
            tremolo_, {GetParameter(kDepth).GetClampedReal(), phaseDifference_, GetShape().sharedWave}, input,
            output, [&](VoTremolo& tremolo, const Settings& settings, const VoChannels& in, VoChannels out) {
                tremolo.phaseDifference = settings.phaseDifference;
                tremolo.Process(in, out, *settings.wave, settings.depth);
            });
    }
    // Keeps the wave in step with the skipped frames, using the phase step from UpdateParameters.
    void Skip(int frames) override {
        Clear();
        tremolo_.phase.Advance(frames);
    }

private:
    // The members are initialized by position in Process, so their order matters. Waves are
    // compared by pointer.
    struct Settings {
        bool operator==(const Settings&) const = default;

        double depth = 0.0, phaseDifference = 0.0;
        std::shared_ptr<const VoWavetable> wave;
    };

    VoTremolo tremolo_;
    double phaseDifference_ = 0.0;
    VoCrossfadingSettings<Settings, VoTremolo> settings_;
};

} // namespace

VO_PLUGIN_ENTRY(Tremolo, AudioEffect)
