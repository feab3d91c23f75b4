#include "plugins/instruments/synthesizer/synthesizer_plugin.h"

#include "plugins/common/entry.h"

void VoSynthesizer4NNAudioStreamPlugin::LoadSettings(const VoXMLItem& settings) {
    const auto commit = synthesizer_.mixer.Load(settings);
    const VoScopedLock lock(GetLock());
    commit();
}

void VoSynthesizer4NNAudioStreamPlugin::CopyObject(const VoAudioGeneratorObject& object) {
    const VoScopedLock lock(GetLock());
    synthesizer_.CopyObject(object);
}

void VoSynthesizer4NNAudioStreamPlugin::CopyMixerInput(const VoAudioGeneratorObject& object) {
    const VoScopedLock lock(GetLock());
    synthesizer_.FindLike(object).mixerInput = object.mixerInput;
}

void VoSynthesizer4NNAudioStreamPlugin::LoadInput(const VoAudioGeneratorObject& input,
                                                  const VoXMLItem& settings) {
    const auto commit = VoMixerAudioFilter::LoadInput(synthesizer_.FindLike(input), settings);
    const VoScopedLock lock(GetLock());
    commit();
}

std::unique_ptr<VoVoice> VoSynthesizer4NNAudioStreamPlugin::CreateVoice(const VoStreamRequest& request) {
    return synthesizer_.mixer.CreateVoice(request.gain, request.pitch);
}

VO_PLUGIN_ENTRY(Synthesizer4NN, AudioStream)
