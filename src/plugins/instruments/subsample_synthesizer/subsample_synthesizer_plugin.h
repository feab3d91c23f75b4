#pragma once

#include "audio/envelope/envelope_data.h"
#include "audio/plugin/stream_plugin.h"
#include "plugins/common/sound_file.h"
#include "plugins/instruments/subsample_synthesizer/random_bands.h"

/// Mixes one sound out of a library of spectra and plays it once for every voice. `Regenerate` finds another
/// sound in the same library.
class VoSubSampleSynthesizerAudioStreamPlugin final : public VoAudioStreamPlugin {
public:
    VoSubSampleSynthesizerAudioStreamPlugin();

    void Regenerate() override;
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    // For panels, under the edit lock.
    const VoSoundFile& GetFile() const { return file_; }
    /// Finds a sound in another library.
    void SetFile(const VoSoundFile& file);
    /// Null when the file can't be read.
    const std::shared_ptr<VoSubSampleLibrary>& GetLibrary() const { return library_; }
    const VoSubSampleGenerator& GetBands() const { return generator_; }
    /// Between the colours of two channels.
    float GetSpread() const { return spread_; }
    void SetBands(const VoSubSampleGenerator& generator, float spread);
    void Randomize();
    VoBandDeviances deviances; ///< of the next random sound; not part of the settings
    const VoEnvelopeData& GetVolume() const { return volume_; }
    void SetVolume(VoEnvelopeData volume);
    /// Without frames when there is none.
    const VoSampleBuffer& GetSound() const { return sound_; }

protected:
    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) override;

private:
    void ReloadLibrary();
    /// Puts the sound of the bands in place together with its volume. Without a library, and with one that is
    /// damaged, there is no sound.
    void RenderSound(VoEnvelopeData volume);

    // Under the edit lock.
    VoSoundFile file_ = {.subPath = "Natural", .name = "Natural Bass.kdSubSampleLib"};
    std::shared_ptr<VoSubSampleLibrary> library_;
    VoSubSampleGenerator generator_;
    float spread_ = 0.2F;

    // These change under the edit lock and the plug-in lock.
    VoEnvelopeData volume_; ///< over the sound
    VoSampleBuffer sound_;
};
