/*
 * Samples the drawn curve to get the coefficients of an FIR filter, and runs the sound through it.
 * `UpdateParameters` sets new coefficients under the plug-in lock, and the next `Process` call
 * fades in the output if the filter was silent until then.
 */
#include "plugins/effects/convolver/convolver_plugin.h"

#include "audio/envelope/envelope_computer.h"
#include "core/text/translation.h"
#include "plugins/common/declicker.h"
#include "plugins/common/plugin_entry.h"

#include <utility>

namespace {

enum Parameter { kLength, kParameterCount };

constexpr VoParameterSpec kParameters[] = {
    VoIntegerParameter("length", "Length", {2, VoConvolver::kMaxLength, 16}, nullptr,
                       "<name>Length</name> defines length of the convolution source signal. The longer it "
                       "is, the higher the CPU load is.",
                       "{0} samples"),
};
static_assert(std::size(kParameters) == kParameterCount);

} // namespace

VoConvolverAudioEffectPlugin::VoConvolverAudioEffectPlugin()
    : VoCurvePlugin(kParameters, {{.yMin = -1.0}, {1.0, -1.0}}) {
    GetParameter(kLength).format = VoTranslate(GetParameter(kLength).format);
}

int VoConvolverAudioEffectPlugin::GetCoefficientCount() const {
    return GetParameter(kLength).GetClampedInteger();
}

void VoConvolverAudioEffectPlugin::UpdateParameters() {
    const int length = GetCoefficientCount();
    float coefficients[VoConvolver::kMaxLength];
    // Samples the curve in the middle of equal sections. For a length of 4, the positions are
    // 0.125, 0.375, 0.625 and 0.875.
    VoEnvelopeComputer(GetCurve()).Fill(coefficients, length, 0.5 / length, 1.0 / length);
    const VoScopedLock lock(GetPluginLock());
    convolver_.SetCoefficients({coefficients, static_cast<std::size_t>(length)});
    areCoefficientsNew_ = true;
}

void VoConvolverAudioEffectPlugin::Process(const VoChannels& input, VoChannels output) {
    // The flag is read first, so that it is reset even if sound is playing. The silence must be
    // checked before `Process` fills the history with new samples.
    const bool startsFromSilence = std::exchange(areCoefficientsNew_, false) && convolver_.IsSilent();
    convolver_.Process(input, output);
    if (startsFromSilence)
        VoDeclicker::FadeInFromSilence(output);
}

VO_PLUGIN_ENTRY(Convolver, AudioEffect)
