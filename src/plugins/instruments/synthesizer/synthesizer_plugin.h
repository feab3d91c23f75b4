#pragma once

#include "audio/plugin/stream_plugin.h"
#include "plugins/instruments/synthesizer/synthesizer.h"

/// Makes every note from waves and noise.
class VoSynthesizer4NNAudioStreamPlugin final : public VoAudioStreamPlugin {
public:
    VoSynthesizer4NNAudioStreamPlugin() : VoAudioStreamPlugin(std::span<const VoParameterSpec>()) {}

    void SaveSettings(VoXMLItem& settings) const override { synthesizer_.mixer.Save(settings); }
    void LoadSettings(const VoXMLItem& settings) override;

    // For panels, under the edit lock.
    const VoSynthesizer& GetSynthesizer() const { return synthesizer_; }
    /// Takes over the settings of an object of another synthesizer.
    void CopyObject(const VoAudioGeneratorObject& object);
    /// The same of an object's place in the mixer only, which notes that play follow at once.
    void CopyMixerInput(const VoAudioGeneratorObject& object);
    /// Reads the settings of an input of the mixer that stands where `input` does in another synthesizer.
    void LoadInput(const VoAudioGeneratorObject& input, const VoXMLItem& settings);

protected:
    void SetFormat() override { synthesizer_.mixer.SetFormat(GetChannelCount(), GetSampleRate()); }
    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) override;

private:
    VoSynthesizer synthesizer_{GetLock()}; ///< changes only under both locks
};
