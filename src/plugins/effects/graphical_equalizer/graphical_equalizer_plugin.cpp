#include "plugins/effects/graphical_equalizer/graphical_equalizer_plugin.h"

#include "audio/envelope/envelope_computer.h"
#include "plugins/common/entry.h"
#include "plugins/common/shared_parameters.h"

#include <algorithm>
#include <cmath>

namespace {

enum Parameter { kDepth, kParameterCount };

constexpr VoParameterSpec kParameters[] = {
    VoDepthParameter("depth", 1.0),
};
static_assert(std::size(kParameters) == kParameterCount);

} // namespace

VoGraphicalEqualizerAudioEffectPlugin::VoGraphicalEqualizerAudioEffectPlugin()
    : VoCurvePlugin(kParameters, {{.xMin = 1.0, .xMax = std::log10(20000.0), .yMax = 2.0}, {1.0, 1.0}}) {}

std::vector<float> VoGraphicalEqualizerAudioEffectPlugin::MakeGains() const {
    const VoEnvelopeComputer response(GetCurve());
    const double depth = GetParameter(kDepth).GetLimitedReal();
    std::vector<float> gains;
    for (int i = 0; i < kFrameSize; ++i) {
        // Real and imaginary parts take turns in the spectrum, so each value is half a bin from the next.
        const double frequency = static_cast<double>(i) * GetSampleRate() / (2 * kFrameSize);
        const double gain = std::lerp(1.0, response.ValueAt(std::log10(std::max(1.0, frequency))), depth);
        gains.push_back(static_cast<float>(gain * gain));
    }
    return gains;
}

void VoGraphicalEqualizerAudioEffectPlugin::UpdateParameters() {
    std::vector<float> gains = MakeGains();
    const VoScopedLock lock(GetLock());
    gains_.swap(gains);
}

void VoGraphicalEqualizerAudioEffectPlugin::SetFormat() {
    std::vector<float> gains = MakeGains();
    processor_.SetFormat(GetChannelCount());
    gains_.swap(gains);
}

VO_PLUGIN_ENTRY(GraphicalEqualizer, AudioEffect)
