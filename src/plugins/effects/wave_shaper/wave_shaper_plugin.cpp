#include "plugins/effects/wave_shaper/wave_shaper_plugin.h"

#include "plugins/common/entry.h"
#include "plugins/common/shared_parameters.h"

namespace {

enum Parameter { kDepth, kParameterCount };

constexpr VoParameterSpec kParameters[] = {
    VoDepthParameter("Depth", 0.5),
};
static_assert(std::size(kParameters) == kParameterCount);

} // namespace

VoWaveShaperAudioEffectPlugin::VoWaveShaperAudioEffectPlugin()
    : VoCurvePlugin(kParameters, {{}, {0.0, 1.0}}) {}

void VoWaveShaperAudioEffectPlugin::UpdateParameters() {
    std::shared_ptr<const VoWaveShaper> shaper = shapers_.Make(GetCurve());
    const VoScopedLock lock(GetLock());
    std::swap(shaper_, shaper);
}

void VoWaveShaperAudioEffectPlugin::Process(const VoChannels& input, VoChannels output) {
    settings_.Process({shaper_, GetParameter(kDepth).GetLimitedReal()}, input, output,
                      [](const Settings& settings, const VoChannels& in, VoChannels out) {
                          settings.shaper->Process(in, out, settings.depth);
                      });
}

VO_PLUGIN_ENTRY(WaveShaper, AudioEffect)
