#pragma once

#include "audio/library/audio_plugins_configuration.h"
#include "audio/plugin/stream_plugin.h"

#include <optional>

/// Base of the instruments that play a sample file, from the library's folder of samples or from the user's
/// own.
class VoSampleInstrument : public VoAudioStreamPlugin {
public:
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

protected:
    /// `fileNameKey` is the settings attribute with the name of the file.
    VoSampleInstrument(std::span<const VoParameterSpec> parameters, const VoString& fileNameKey,
                       std::uint8_t thirdStatusByte = 0)
        : VoAudioStreamPlugin(parameters, thirdStatusByte), fileNameKey_(fileNameKey) {}

    /// New voices play that file, or none when it can't be loaded. Voices that sound keep theirs.
    void SetSample(const VoString& subPath, const VoString& fileName, bool isCustom);
    /// Null without one. Changes under the edit lock and the plug-in lock.
    const VoCachedSample& GetSample() const { return sample_; }

    void ImportCurrentSample(void* record) override;

private:
    const VoString fileNameKey_;
    // The file, under the edit lock.
    VoString subPath_;
    VoString fileName_;
    bool isCustom_ = false;
    /// Where the host's import has copied this file. Only the next settings name it: they go with the copies.
    mutable std::optional<VoString> importedSubPath_;
    VoCachedSample sample_;
};
