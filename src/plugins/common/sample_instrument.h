#pragma once

#include "audio/envelope/envelope_data.h"
#include "audio/library/audio_plugins_configuration.h"
#include "audio/plugin/stream_plugin.h"
#include "plugins/common/sound_file.h"

#include <optional>
#include <utility>

/// Base of the instruments that play a sample file, from the library's folder of samples or from the user's
/// own, under a volume that the user draws.
class VoSampleInstrument : public VoAudioStreamPlugin {
public:
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    // For panels, under the edit lock.
    const VoSoundFile& GetFile() const { return file_; }
    /// New voices play that file, or none when it can't be loaded, which raises. Voices that sound keep theirs.
    void SetFile(const VoSoundFile& file);
    /// Null without one. Changes under the edit lock and the plug-in lock.
    const VoCachedSample& GetSample() const { return sample_; }
    /// Over the length of a voice; changes under the edit lock and the plug-in lock.
    const VoEnvelopeData& GetVolume() const { return volume_; }
    void SetVolume(VoEnvelopeData volume) { Exchange(volume_, volume); }

protected:
    /// The settings keep the name of the file in the attribute `fileNameKey`, the volume in `volumeKey`.
    VoSampleInstrument(std::span<const VoParameterSpec> parameters, const VoString& fileNameKey,
                       const VoString& volumeKey, std::uint8_t thirdStatusByte = 0);

    /// Puts a drawn curve in place.
    void Exchange(VoEnvelopeData& curve, VoEnvelopeData& next) {
        const VoScopedLock lock(GetLock());
        std::swap(curve, next);
    }

    void ImportCurrentSample(void* record) override;

private:
    const VoString fileNameKey_;
    const VoString volumeKey_;
    VoSoundFile file_; ///< under the edit lock
    /// Where the host's import has copied this file. Only the next settings name it: they go with the copies.
    mutable std::optional<VoString> importedSubPath_;
    VoCachedSample sample_;
    VoEnvelopeData volume_;
};
