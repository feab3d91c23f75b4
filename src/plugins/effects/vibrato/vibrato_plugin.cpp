#include "plugins/common/declicker.h"
#include "plugins/common/entry.h"
#include "plugins/common/modulation_plugin.h"
#include "plugins/common/shared_parameters.h"
#include "plugins/effects/vibrato/vibrato.h"

namespace {

enum Parameter { kDepth, kRate, kPhaseDifference };

const VoParameterSpec kParameters[] = {
    VoDepthParameter("depth", 0.4),
    VoRateParameter("<name>Rate</name> defines speed of the vibrato low frequency oscilltor."),
    VoPhaseDifferenceParameter(0.5),
};

/// Lets the pitch tremble.
class VoVibratoAudioEffectPlugin final : public VoModulationPlugin {
public:
    VoVibratoAudioEffectPlugin() : VoModulationPlugin(kParameters, 1) {}

    void UpdateParameters() override {
        const VoScopedLock lock(GetLock());
        vibrato_.phase.SetStep(GetPhaseStep(kRate));
        vibrato_.phaseDifference = GetParameter(kPhaseDifference).GetLimitedReal();
        vibrato_.swing =
            std::max(1, static_cast<int>(GetParameter(kDepth).GetLimitedReal() * VoVibrato::kLargestSwing));
        declicker_.ExpectJump();
    }

protected:
    void SetFormat() override {
        vibrato_.SetChannelCount(GetChannelCount());
        declicker_ = {};
        UpdateParameters();
    }
    void Process(const VoChannels& input, VoChannels output) override {
        vibrato_.Process(input, output, GetShape());
        declicker_.Process(output);
    }
    bool IsSilent() const override { return vibrato_.IsSilent(); }
    /// Hosts expect the swing here, not the middle of the delay.
    int GetLatency() const override { return vibrato_.swing; }
    void Skip(int frames) override { vibrato_.phase.Advance(frames); }

private:
    VoVibrato vibrato_;
    VoDeclicker declicker_;
};

} // namespace

VO_PLUGIN_ENTRY(Vibrato, AudioEffect)
