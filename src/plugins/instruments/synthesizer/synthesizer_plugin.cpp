/*
 * Connects the synthesizer to the plug-in interface and guards its changes. Copies run entirely
 * under the plug-in lock, whereas loading first prepares the settings and takes the lock just to
 * apply them. Notes come from the mixer.
 */
#include "plugins/instruments/synthesizer/synthesizer_plugin.h"

#include "plugins/common/plugin_entry.h"

void VoSynthesizer4NNAudioStreamPlugin::LoadSettings(const VoXMLItem& settings) {
    // `Load` returns a function that applies the settings. Running it separately keeps the parsing
    // of the XML outside the lock.
    const auto commit = synthesizer_.mixer.Load(settings);
    const VoScopedLock lock(GetPluginLock());
    commit();
}

void VoSynthesizer4NNAudioStreamPlugin::CopyObjectSettings(const VoAudioGeneratorObject& object) {
    const VoScopedLock lock(GetPluginLock());
    synthesizer_.CopyObjectSettings(object);
}

void VoSynthesizer4NNAudioStreamPlugin::CopyMixerInputSettings(const VoAudioGeneratorObject& object) {
    const VoScopedLock lock(GetPluginLock());
    // Leaves the object's own settings alone, unlike `CopyObjectSettings`.
    synthesizer_.FindCorrespondingObject(object).mixerInput = object.mixerInput;
}

void VoSynthesizer4NNAudioStreamPlugin::LoadMixerInput(const VoAudioGeneratorObject& input,
                                                       const VoXMLItem& settings) {
    // `input` serves only to find the object of this synthesizer with the same type name. The new
    // values come from `settings`.
    const auto commit = VoMixerAudioFilter::LoadInput(synthesizer_.FindCorrespondingObject(input), settings);
    const VoScopedLock lock(GetPluginLock());
    commit();
}

std::unique_ptr<VoVoice> VoSynthesizer4NNAudioStreamPlugin::CreateVoice(const VoStreamRequest& request) {
    return synthesizer_.mixer.CreateVoice(request.gain, request.pitch);
}

VO_PLUGIN_ENTRY(Synthesizer4NN, AudioStream)
