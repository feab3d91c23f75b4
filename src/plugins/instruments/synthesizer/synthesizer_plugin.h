#pragma once

#include "audio/plugin/stream_plugin.h"
#include "plugins/instruments/synthesizer/synthesizer.h"

/// An instrument that creates notes from waves and noise.
class VoSynthesizer4NNAudioStreamPlugin final : public VoAudioStreamPlugin {
public:
    VoSynthesizer4NNAudioStreamPlugin() : VoAudioStreamPlugin(std::span<const VoParameterSpec>()) {}

    void SaveSettings(VoXMLItem& settings) const override { synthesizer_.mixer.Save(settings); }
    void LoadSettings(const VoXMLItem& settings) override;

    // Functions for panels. The caller must hold the edit lock.
    const VoSynthesizer& GetSynthesizer() const { return synthesizer_; }
    /// Copies all settings of a source, filter or envelope from another synthesizer.
    void CopyObjectSettings(const VoAudioGeneratorObject& object);
    /// Copies only the mixer settings of an input, such as its volume, from another synthesizer. The change
    /// also affects notes that are already playing.
    void CopyMixerInputSettings(const VoAudioGeneratorObject& object);
    /// Loads the settings of a mixer input. `input` is the corresponding input of another synthesizer.
    void LoadMixerInput(const VoAudioGeneratorObject& input, const VoXMLItem& settings);

protected:
    void SetFormat() override { synthesizer_.mixer.SetFormat(GetChannelCount(), GetSampleRate()); }
    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) override;

private:
    VoSynthesizer synthesizer_{GetPluginLock()}; ///< changed only under the edit lock and the plug-in lock
};
