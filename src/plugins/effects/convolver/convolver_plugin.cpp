#include "audio/envelope/envelope_computer.h"
#include "core/text/translation.h"
#include "plugins/common/curve_plugin.h"
#include "plugins/common/declicker.h"
#include "plugins/common/entry.h"
#include "plugins/effects/convolver/convolver.h"

#include <utility>

namespace {

enum Parameter { kLength };

constexpr VoParameterSpec kParameters[] = {
    VoIntegerParameter("length", "Length", {2, VoConvolver::kMaxLength, 16}, nullptr,
                       "<name>Length</name> defines length of the convolution source signal. Longer it is, "
                       "the more the CPU load is.",
                       "{0} samples"),
};

/// Convolves the sound with a short drawn one.
class VoConvolverAudioEffectPlugin final : public VoCurvePlugin {
public:
    VoConvolverAudioEffectPlugin() : VoCurvePlugin(kParameters, 1, {{.yMin = -1.0}, {1.0, -1.0}}) {
        GetParameter(kLength).format = VoTranslate(GetParameter(kLength).format);
    }

    void UpdateParameters() override {
        const int length = GetParameter(kLength).GetLimitedInteger();
        float weights[VoConvolver::kMaxLength];
        VoEnvelopeComputer(GetCurve()).Fill(weights, length, 0.5 / length, 1.0 / length);
        const VoScopedLock lock(GetLock());
        convolver_.SetWeights({weights, static_cast<std::size_t>(length)});
        isStarting_ = true;
    }

protected:
    void Process(const VoChannels& input, VoChannels output) override {
        const bool isStarting = std::exchange(isStarting_, false) && convolver_.IsSilent();
        convolver_.Process(input, output);
        if (isStarting)
            VoDeclicker::StartFromSilence(output);
    }

    void Skip(int) override { convolver_.Clear(); }

private:
    VoConvolver convolver_;
    bool isStarting_ = false; ///< with weights that haven't been heard
};

} // namespace

VO_PLUGIN_ENTRY(Convolver, AudioEffect)
