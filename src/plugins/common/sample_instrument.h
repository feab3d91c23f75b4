#pragma once

#include "audio/library/audio_plugins_configuration.h"
#include "plugins/common/file_instrument.h"

#include <optional>

/// The base class of instruments that play a sample. The sample is in the library's sample folder or in the
/// user's custom folder.
class VoSampleInstrument : public VoFileInstrument {
public:
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    /// Sets the sample for new voices. Playing voices keep their sample.
    void SetFile(const VoSoundFile& file) override;
    VoString FindFile(const VoSoundFile& file) const override;
    std::shared_ptr<const VoSampleBuffer> GetSoundForDisplay() const override { return sample_; }

protected:
    /// Creates an instrument. In its settings, the attribute `fileNameKey` contains the file name, and the
    /// element `volumeKey` contains the volume curve.
    VoSampleInstrument(std::span<const VoParameterSpec> parameters, const VoString& fileNameKey,
                       const VoString& volumeKey)
        : VoFileInstrument(parameters), fileNameKey_(fileNameKey), volumeKey_(volumeKey) {}

    /// Returns null if there is no sample. The sample only changes while both the edit lock and the plug-in
    /// lock are held.
    const VoCachedSample& GetSample() const { return sample_; }

    void ImportCurrentSample(void* record) override;

private:
    const VoString fileNameKey_;
    const VoString volumeKey_;
    /// The subfolder to which `ImportCurrentSample` has copied the file. The next call of `SaveSettings`
    /// saves this subfolder instead of the original one, because the host stores these settings together with
    /// the copy.
    mutable std::optional<VoString> importedSubPath_;
    VoCachedSample sample_;
};
