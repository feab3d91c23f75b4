#include "audio/plugin/parameter_text.h"
#include "plugins/common/entry.h"
#include "plugins/common/modulation_plugin.h"
#include "plugins/effects/tremolo/tremolo.h"

namespace {

enum Parameter { kDepth, kRate, kPhaseDifference };

const VoParameterSpec kParameters[] = {
    VoRealParameter(
        "depth", "Depth", {0.0, 1.0, 0.4}, VoParameterTextPercent,
        "<name>Depth</name> defines how powerful the effect is, thus this is the ratio between dry and wet "
        "signal."),
    VoRealParameter("rate", "Rate", {std::log10(0.01), std::log10(20.0), std::log10(4.0)},
                    VoParameterTextFrequencyLog,
                    "<name>Rate</name> defines speed of the tremolo low frequency oscilltor."),
    VoRealParameter(
        "phasediff", "Phase difference", {-1.0, 1.0, 0.0}, VoParameterTextPercent,
        "<name>Phase difference</name> defines phase difference between particular channels. This is very "
        "simple and often practical way to accomplish some kind of stereo expansion."),
};

class VoTremoloAudioEffectPlugin final : public VoModulationPlugin {
public:
    VoTremoloAudioEffectPlugin() : VoModulationPlugin(kParameters, 1) {}

    void UpdateParameters() override {
        const VoScopedLock lock(GetLock());
        tremolo_.phase.SetStep(GetPhaseStep(kRate));
        tremolo_.phaseDifference = GetParameter(kPhaseDifference).GetLimitedReal();
    }

protected:
    void Process(const VoChannels& input, VoChannels output) override {
        tremolo_.Process(input, output, GetShape(), GetParameter(kDepth).GetLimitedReal());
    }
    void Skip(int frames) override { tremolo_.phase.Advance(frames); }

private:
    VoTremolo tremolo_;
};

} // namespace

VO_PLUGIN_ENTRY(Tremolo, AudioEffect)
