#include "plugins/effects/convolver/convolver_plugin.h"

#include "audio/envelope/envelope_computer.h"
#include "core/text/translation.h"
#include "plugins/common/declicker.h"
#include "plugins/common/entry.h"

#include <utility>

namespace {

enum Parameter { kLength, kParameterCount };

constexpr VoParameterSpec kParameters[] = {
    VoIntegerParameter("length", "Length", {2, VoConvolver::kMaxLength, 16}, nullptr,
                       "<name>Length</name> defines length of the convolution source signal. Longer it is, "
                       "the more the CPU load is.",
                       "{0} samples"),
};
static_assert(std::size(kParameters) == kParameterCount);

} // namespace

VoConvolverAudioEffectPlugin::VoConvolverAudioEffectPlugin()
    : VoCurvePlugin(kParameters, {{.yMin = -1.0}, {1.0, -1.0}}) {
    GetParameter(kLength).format = VoTranslate(GetParameter(kLength).format);
}

int VoConvolverAudioEffectPlugin::GetLength() const {
    return GetParameter(kLength).GetLimitedInteger();
}

void VoConvolverAudioEffectPlugin::UpdateParameters() {
    const int length = GetLength();
    float weights[VoConvolver::kMaxLength];
    VoEnvelopeComputer(GetCurve()).Fill(weights, length, 0.5 / length, 1.0 / length);
    const VoScopedLock lock(GetLock());
    convolver_.SetWeights({weights, static_cast<std::size_t>(length)});
    isStarting_ = true;
}

void VoConvolverAudioEffectPlugin::Process(const VoChannels& input, VoChannels output) {
    const bool isStarting = std::exchange(isStarting_, false) && convolver_.IsSilent();
    convolver_.Process(input, output);
    if (isStarting)
        VoDeclicker::StartFromSilence(output);
}

VO_PLUGIN_ENTRY(Convolver, AudioEffect)
