#include "audio/plugin/effect_plugin.h"
#include "plugins/common/entry.h"
#include "plugins/common/old_gain.h"
#include "plugins/common/shared_parameters.h"
#include "plugins/effects/limiter/limiter.h"

#include <optional>
#include <utility>

namespace {

enum Parameter { kGain, kThreshold, kEvenHarmonics, kMode };

constexpr VoParameterSpec kParameters[] = {
    VoRealParameter("gain", "Gain", {-24.0, 24.0, 0.0}, nullptr, "<name>Gain</name> defines input gain.",
                    "{0}dB"),
    VoRealParameter("threshold", "Threshold", {1e-40, 1.0, 0.8}, VoParameterTextSquaredGain,
                    "<name>Threshold</name> determines minimal signal power, when the effect starts apply."),
    VoRealParameter("evenharmonics", "Even harmonics", {0.0, 1.0, 0.0}, VoParameterTextPercent,
                    "<name>Even harmonics</name> determines amount of even harmonics added to the signal, "
                    "which change the sound charcter."),
    VoChoiceParameter("mode", "Mode", VoLimiter::kShapeNames, 0, "<name>Mode</name> defines limiting shape."),
};

/// Softens peaks by bending the wave.
class VoLimiterAudioEffectPlugin final : public VoAudioEffectPlugin {
public:
    VoLimiterAudioEffectPlugin() : VoAudioEffectPlugin(kParameters, 1) {}

    void UpdateParameters() override {
        const double root = GetParameter(kThreshold).GetLimitedReal();
        const auto shape = static_cast<VoLimiter::Shape>(GetParameter(kMode).GetLimitedInteger());
        std::optional<VoLimiter> next;
        if (!limiter_.IsMadeFrom(root * root, shape))
            next.emplace(root * root, shape);
        const VoScopedLock lock(GetLock());
        gain_ = static_cast<float>(GetParameter(kGain).GetGain());
        if (next)
            std::swap(limiter_, *next);
    }

    void SaveSettings(VoXMLItem& settings) const override {
        VoPlugin::SaveSettings(settings);
        settings.SetInteger("halfgain", 0);
    }

    void LoadSettings(const VoXMLItem& settings) override {
        VoXMLItem current(settings);
        VoDoubleOldGain(current);
        VoPlugin::LoadSettings(current);
    }

protected:
    void Process(const VoChannels& input, VoChannels output) override {
        limiter_.Process(input, output, gain_,
                         static_cast<float>(GetParameter(kEvenHarmonics).GetLimitedReal()));
    }

private:
    VoLimiter limiter_{1.0, VoLimiter::Shape::kSoft1};
    float gain_ = 1.0f;
};

} // namespace

VO_PLUGIN_ENTRY(Limiter, AudioEffect)
