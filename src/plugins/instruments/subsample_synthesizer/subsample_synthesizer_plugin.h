#pragma once

#include "core/memory/shared_objects.h"
#include "plugins/common/file_instrument.h"
#include "plugins/instruments/subsample_synthesizer/random_bands.h"

/// Mixes one sound out of a library of spectra and plays it once for every voice. `Regenerate` finds another
/// sound in the same library.
class VoSubSampleSynthesizerAudioStreamPlugin final : public VoFileInstrument {
public:
    VoSubSampleSynthesizerAudioStreamPlugin();

    /// What a new instrument plays, where there is such a library.
    static VoSoundFile GetInitialFile() {
        return {.subPath = "Natural", .name = "Natural Bass.kdSubSampleLib", .isInitial = true};
    }

    void Regenerate() override;
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    /// Finds a sound in another library. One that was missing sounds as before.
    void SetFile(const VoSoundFile& file) override;
    VoString FindFile(const VoSoundFile& file) const override;
    std::shared_ptr<const VoSampleBuffer> GetDisplaySound() const override;

    // For panels, under the edit lock.
    /// Null when the file can't be read.
    const std::shared_ptr<VoSubSampleLibrary>& GetLibrary() const { return library_; }
    const VoSubSampleGenerator& GetBands() const { return generator_; }
    /// Between the colours of two channels.
    float GetSpread() const { return spread_; }
    void SetBands(const VoSubSampleGenerator& generator, float spread);
    void Randomize();
    VoBandDeviances deviances; ///< of the next random sound; not part of the settings

protected:
    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) override;

private:
    void ReloadLibrary();
    /// Does so once somebody has written the file anew: the spectra that weren't needed yet have gone.
    void FollowLibrary();
    /// Puts the sound of the bands in place together with its volume. Without a library, and with one that is
    /// damaged, there is no sound.
    void RenderSound(VoEnvelopeData volume);

    // Under the edit lock.
    std::shared_ptr<VoSubSampleLibrary> library_;
    VoSubSampleGenerator generator_;
    float spread_ = 0.2F;

    VoSharedObjects<VoSampleBuffer> sounds_;
    std::shared_ptr<const VoSampleBuffer> sound_; ///< changes under the edit lock and the plug-in lock
};
