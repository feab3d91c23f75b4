#include "audio/envelope/envelope_computer.h"
#include "audio/plugin/effect_plugin.h"
#include "audio/plugin/parameter_text.h"
#include "plugins/common/curve.h"
#include "plugins/common/entry.h"

#include <cmath>
#include <utility>

namespace {

enum Parameter { kDepth };

constexpr VoParameterSpec kParameters[] = {
    VoRealParameter("Depth", "Depth", {0.0, 1.0, 0.5}, VoParameterTextPercent,
                    "<name>Depth</name> defines how powerful the effect is, thus this is the ratio between "
                    "dry and wet signal."),
};

/// Bends every sample through a drawn curve, the same for both signs. Both axes of the curve are square roots
/// of amplitudes.
class VoWaveShaperAudioEffectPlugin final : public VoAudioEffectPlugin {
public:
    VoWaveShaperAudioEffectPlugin() : VoAudioEffectPlugin(kParameters, 1) {}

    void UpdateParameters() override {
        VoEnvelopeComputer shape(curve_.GetData());
        const VoScopedLock lock(GetLock());
        std::swap(shape_, shape);
    }

    void SaveSettings(VoXMLItem& settings) const override {
        VoPlugin::SaveSettings(settings);
        curve_.Save(settings);
    }

    void LoadSettings(const VoXMLItem& settings) override {
        curve_.Load(settings);
        VoPlugin::LoadSettings(settings);
    }

protected:
    void Process(const VoChannels& input, VoChannels output) override {
        const double depth = GetParameter(kDepth).GetLimitedReal();
        for (int channel = 0; channel < input.GetChannelCount(); ++channel)
            for (int i = 0; i < input.GetLength(); ++i) {
                const double sample = input[channel][i];
                const double root = shape_.ValueAt(std::sqrt(std::abs(sample)));
                const double shaped = sample < 0.0 ? -root * root : root * root;
                output[channel][i] = static_cast<float>(shaped * depth + sample * (1.0 - depth));
            }
    }

private:
    VoDrawnCurve curve_{{}, {0.0, 1.0}}; ///< under the edit lock
    VoEnvelopeComputer shape_;
};

} // namespace

VO_PLUGIN_ENTRY(WaveShaper, AudioEffect)
