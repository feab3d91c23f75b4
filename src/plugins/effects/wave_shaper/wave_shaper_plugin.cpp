#include "plugins/effects/wave_shaper/wave_shaper_plugin.h"

#include "plugins/common/entry.h"
#include "plugins/common/shared_parameters.h"

namespace {

enum Parameter { kDepth };

constexpr VoParameterSpec kParameters[] = {
    VoDepthParameter("Depth", 0.5),
};

} // namespace

VoWaveShaperAudioEffectPlugin::VoWaveShaperAudioEffectPlugin()
    : VoCurvePlugin(kParameters, 1, {{}, {0.0, 1.0}}) {}

void VoWaveShaperAudioEffectPlugin::UpdateParameters() {
    VoWaveShaper shaper(GetCurve());
    const VoScopedLock lock(GetLock());
    std::swap(shaper_, shaper);
}

void VoWaveShaperAudioEffectPlugin::Process(const VoChannels& input, VoChannels output) {
    shaper_.Process(input, output, GetParameter(kDepth).GetLimitedReal());
}

VO_PLUGIN_ENTRY(WaveShaper, AudioEffect)
