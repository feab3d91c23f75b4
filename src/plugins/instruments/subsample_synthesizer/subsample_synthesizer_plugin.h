#pragma once

#include "core/memory/release_pool.h"
#include "plugins/common/file_instrument.h"
#include "plugins/instruments/subsample_synthesizer/random_bands.h"

/// An instrument that mixes a sound from a library of spectra, and plays this sound once for each note.
/// `Regenerate` creates another sound from the same library.
class VoSubSampleSynthesizerAudioStreamPlugin final : public VoFileInstrument {
public:
    VoSubSampleSynthesizerAudioStreamPlugin();

    /// Returns the library of a new instrument. This file doesn't necessarily exist.
    static VoSoundFile GetInitialFile() {
        return {.subPath = "Natural", .name = "Natural Bass.kdSubSampleLib", .isDefault = true};
    }

    void Regenerate() override;
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    /// Loads a library. If it is another library, also creates a random sound from it. If it is the current
    /// library, keeps the settings of the bands.
    void SetFile(const VoSoundFile& file) override;
    VoString FindFile(const VoSoundFile& file) const override;
    std::shared_ptr<const VoSampleBuffer> GetSoundForDisplay() const override;

    // Functions for panels. The caller must hold the edit lock.

    /// Returns null if the file can't be read.
    const std::shared_ptr<VoSubSampleLibrary>& GetLibrary() const { return library_; }
    const VoSubSampleGenerator& GetGenerator() const { return generator_; }
    /// Returns the difference between the colors of neighboring channels. The color of a band is the index of
    /// the subsample that the band plays. A fraction blends two neighboring subsamples.
    float GetColorSpread() const { return colorSpread_; }
    void SetGenerator(const VoSubSampleGenerator& generator, float colorSpread);
    void RandomizeBands();
    VoBandDeviances bandDeviances; ///< for the next random sound; not saved

protected:
    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) override;

private:
    void ReloadLibrary();
    /// Reloads the library if its file has changed. This is necessary because `VoSubSampleLibrary` reads
    /// spectra from the file only when a sound needs them.
    void ReloadLibraryIfChanged();
    /// Renders the sound of the bands. Replaces the sound and the volume curve at the same time, so that no
    /// note combines the new sound with the old curve. If the library is missing or damaged, the sound is
    /// empty.
    void RenderSound(VoEnvelopeData volumeCurve);

    // The following members are protected by the edit lock.
    std::shared_ptr<VoSubSampleLibrary> library_;
    VoSubSampleGenerator generator_;
    float colorSpread_ = 0.2F;

    VoReleasePool<VoSampleBuffer> sounds_;
    std::shared_ptr<const VoSampleBuffer> sound_; ///< changed only under the edit lock and the plug-in lock
};
