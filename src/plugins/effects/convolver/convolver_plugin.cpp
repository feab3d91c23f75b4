#include "audio/envelope/envelope_computer.h"
#include "audio/plugin/effect_plugin.h"
#include "core/text/translation.h"
#include "plugins/common/curve.h"
#include "plugins/common/declicker.h"
#include "plugins/common/entry.h"
#include "plugins/effects/convolver/convolver.h"

namespace {

enum Parameter { kLength };

constexpr VoParameterSpec kParameters[] = {
    VoIntegerParameter("length", "Length", {2, VoConvolver::kMaxLength, 16}, nullptr,
                       "<name>Length</name> defines length of the convolution source signal. Longer it is, "
                       "the more the CPU load is.",
                       "{0} samples"),
};

/// Convolves the sound with a short drawn one.
class VoConvolverAudioEffectPlugin final : public VoAudioEffectPlugin {
public:
    VoConvolverAudioEffectPlugin() : VoAudioEffectPlugin(kParameters, 1) {
        GetParameter(kLength).format = VoTranslate(GetParameter(kLength).format);
    }

    void UpdateParameters() override {
        const int length = GetParameter(kLength).GetLimitedInteger();
        float weights[VoConvolver::kMaxLength];
        VoEnvelopeComputer(curve_.GetData()).Fill(weights, length, 0.5 / length, 1.0 / length);
        const VoScopedLock lock(GetLock());
        convolver_.SetWeights({weights, static_cast<std::size_t>(length)});
        declicker_.ExpectJump();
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
        convolver_.Process(input, output);
        declicker_.Process(output);
    }

    void Skip(int) override { convolver_.Clear(); }

private:
    VoDrawnCurve curve_{{.yMin = -1.0}, {1.0, -1.0}}; ///< under the edit lock
    VoConvolver convolver_;
    VoDeclicker declicker_;
};

} // namespace

VO_PLUGIN_ENTRY(Convolver, AudioEffect)
