#include "audio/plugin/parameter_text.h"
#include "plugins/common/declicker.h"
#include "plugins/common/entry.h"
#include "plugins/common/modulation_plugin.h"
#include "plugins/effects/vibrato/vibrato.h"

namespace {

enum Parameter { kDepth, kRate, kPhaseDifference };

const VoParameterSpec kParameters[] = {
    VoRealParameter(
        "depth", "Depth", {0.0, 1.0, 0.4}, VoParameterTextPercent,
        "<name>Depth</name> defines how powerful the effect is, thus this is the ratio between dry and wet "
        "signal."),
    VoRealParameter("rate", "Rate", {std::log10(0.01), std::log10(20.0), std::log10(4.0)},
                    VoParameterTextFrequencyLog,
                    "<name>Rate</name> defines speed of the vibrato low frequency oscilltor."),
    VoRealParameter(
        "phasediff", "Phase difference", {-1.0, 1.0, 0.5}, VoParameterTextPercent,
        "<name>Phase difference</name> defines phase difference between particular channels. This is very "
        "simple and often practical way to accomplish some kind of stereo expansion."),
};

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
