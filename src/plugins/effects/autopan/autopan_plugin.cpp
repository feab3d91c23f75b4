/*
 * Connects the autopan effect to its parameters and registers it as a plugin. `UpdateParameters`
 * turns the rate into a phase step, while `Process` reads the depth and the wave for each block.
 */
#include "plugins/effects/autopan/autopan_plugin.h"

#include "plugins/common/plugin_entry.h"
#include "plugins/common/shared_parameters.h"

namespace {

enum Parameter { kDepth, kRate, kParameterCount };

// The entries must be in the order of `Parameter`. The assertion below checks only their number.
const VoParameterSpec kParameters[] = {
    VoDepthParameter(
        "depth", 0.4,
        "<name>Depth</name> determines how powerful the effect is, thus this is the ratio between dry and "
        "wet signal."),
    VoRateParameter("<name>Rate</name> determines speed of the autopan low frequency oscillator."),
};
static_assert(std::size(kParameters) == kParameterCount);

} // namespace

VoAutopanAudioEffectPlugin::VoAutopanAudioEffectPlugin() : VoModulationPlugin(kParameters) {
    SetThirdStatusByte();
}

void VoAutopanAudioEffectPlugin::UpdateParameters() {
    const VoScopedLock lock(GetPluginLock());
    autopan_.phase.SetPhaseStep(GetPhaseStep(kRate));
}

void VoAutopanAudioEffectPlugin::Process(const VoChannels& input, VoChannels output) {
    // The lambda uses the panner and settings that it receives, not the members, because
    // `settings_` decides what to pass to each call.
    settings_.Process(autopan_, {GetParameter(kDepth).GetClampedReal(), GetShape().sharedWave}, input, output,
                      [&](VoAutopan& autopan, const Settings& settings, const VoChannels& in,
                          VoChannels out) { autopan.Process(in, out, *settings.wave, settings.depth); });
}

VO_PLUGIN_ENTRY(Autopan, AudioEffect)
