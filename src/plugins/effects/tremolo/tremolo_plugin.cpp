#include "plugins/common/entry.h"
#include "plugins/common/modulation_plugin.h"
#include "plugins/common/shared_parameters.h"
#include "plugins/effects/tremolo/tremolo.h"

namespace {

enum Parameter { kDepth, kRate, kPhaseDifference };

const VoParameterSpec kParameters[] = {
    VoDepthParameter("depth", 0.4),
    VoRateParameter("<name>Rate</name> defines speed of the tremolo low frequency oscilltor."),
    VoPhaseDifferenceParameter(0.0),
};

/// Lets the loudness tremble.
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
