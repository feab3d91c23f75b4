#include "plugins/common/entry.h"
#include "plugins/common/modulation_plugin.h"
#include "plugins/common/shared_parameters.h"
#include "plugins/effects/vibrato/vibrato.h"

namespace {

enum Parameter { kDepth, kRate, kPhaseDifference, kParameterCount };

const VoParameterSpec kParameters[] = {
    VoDepthParameter("depth", 0.4),
    VoRateParameter("<name>Rate</name> defines speed of the vibrato low frequency oscilltor."),
    VoPhaseDifferenceParameter(0.5),
};
static_assert(std::size(kParameters) == kParameterCount);

/// Lets the pitch tremble.
class VoVibratoAudioEffectPlugin final : public VoModulationPlugin {
public:
    VoVibratoAudioEffectPlugin() : VoModulationPlugin(kParameters) { SetThirdStatus(); }

    void UpdateParameters() override {
        const VoScopedLock lock(GetLock());
        settings_.step = GetPhaseStep(kRate);
        settings_.phaseDifference = GetParameter(kPhaseDifference).GetLimitedReal();
        settings_.swing =
            std::max(1, static_cast<int>(GetParameter(kDepth).GetLimitedReal() * VoVibrato::kLargestSwing));
    }

protected:
    void SetFormat() override {
        vibrato_.SetFormat(GetChannelCount(), GetSampleRate());
        UpdateParameters();
    }
    void Process(const VoChannels& input, VoChannels output) override {
        settings_.wave = GetShape().sound;
        vibrato_.Process(input, output, settings_);
    }
    bool IsSilent() const override { return vibrato_.IsSilent(); }
    /// Hosts expect the swing here, not the middle of the delay.
    int GetLatency() const override { return settings_.swing; }
    void Skip(int frames) override { vibrato_.Skip(frames, settings_); }

private:
    VoVibrato vibrato_;
    VoVibrato::Settings settings_;
};

} // namespace

VO_PLUGIN_ENTRY(Vibrato, AudioEffect)
