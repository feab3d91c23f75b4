#pragma once

#include "audio/library/audio_plugins_configuration.h"
#include "plugins/common/file_instrument.h"

#include <optional>

/// Base of the instruments that play a sample, from the library's folder of samples or from the user's own.
class VoSampleInstrument : public VoFileInstrument {
public:
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    /// Voices that sound keep what they play.
    void SetFile(const VoSoundFile& file) override;
    VoString FindFile(const VoSoundFile& file) const override;
    std::shared_ptr<const VoSampleBuffer> GetDisplaySound() const override { return sample_; }

protected:
    /// The settings keep the name of the file in the attribute `fileNameKey`, the volume in `volumeKey`.
    VoSampleInstrument(std::span<const VoParameterSpec> parameters, const VoString& fileNameKey,
                       const VoString& volumeKey)
        : VoFileInstrument(parameters), fileNameKey_(fileNameKey), volumeKey_(volumeKey) {}

    /// Null without one. Changes under the edit lock and the plug-in lock.
    const VoCachedSample& GetSample() const { return sample_; }

    void ImportCurrentSample(void* record) override;

private:
    const VoString fileNameKey_;
    const VoString volumeKey_;
    /// Where the host's import has copied this file. Only the next settings name it: they go with the copies.
    mutable std::optional<VoString> importedSubPath_;
    VoCachedSample sample_;
};
