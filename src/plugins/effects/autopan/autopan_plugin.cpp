#include "plugins/common/entry.h"
#include "plugins/common/modulation_plugin.h"
#include "plugins/common/shared_parameters.h"
#include "plugins/effects/autopan/autopan.h"

namespace {

enum Parameter { kDepth, kRate };

const VoParameterSpec kParameters[] = {
    VoRealParameter(
        "depth", "Depth", {0.0, 1.0, 0.4}, VoParameterTextPercent,
        "<name>Depth</name> determines how powerful the effect is, thus this is the ratio between dry and "
        "wet signal."),
    VoRateParameter("<name>Rate</name> determines speed of the autopan low frequency oscilltor."),
};

/// Lets the sound wander between the sides.
class VoAutopanAudioEffectPlugin final : public VoModulationPlugin {
public:
    VoAutopanAudioEffectPlugin() : VoModulationPlugin(kParameters, 1) {}

    void UpdateParameters() override {
        const VoScopedLock lock(GetLock());
        autopan_.phase.SetStep(GetPhaseStep(kRate));
    }

protected:
    void Process(const VoChannels& input, VoChannels output) override {
        autopan_.Process(input, output, GetShape(), GetParameter(kDepth).GetLimitedReal());
    }
    void Skip(int frames) override { autopan_.phase.Advance(frames); }

private:
    VoAutopan autopan_;
};

} // namespace

VO_PLUGIN_ENTRY(Autopan, AudioEffect)
