/*
 * Builds a new shaper object whenever the parameters or the curve are updated, and exchanges it
 * under the plug-in lock. Each block passes the current shaper and depth on as a single settings
 * value.
 */
#include "plugins/effects/wave_shaper/wave_shaper_plugin.h"

#include "plugins/common/plugin_entry.h"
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
    std::shared_ptr<const VoWaveShaper> nextShaper = shapers_.Create(GetCurve());
    const VoScopedLock lock(GetPluginLock());
    // The lock covers only this exchange. `nextShaper` is declared before the lock, so it releases
    // its reference to the old shaper after unlocking.
    std::swap(shaper_, nextShaper);
}

void VoWaveShaperAudioEffectPlugin::Process(const VoChannels& input, VoChannels output) {
    settings_.Process({shaper_, GetParameter(kDepth).GetClampedReal()}, input, output,
                      [](const Settings& settings, const VoChannels& in, VoChannels out) {
                          settings.shaper->Process(in, out, settings.depth);
                      });
}

VO_PLUGIN_ENTRY(WaveShaper, AudioEffect)
