#pragma once

#include "audio/dsp/sample_buffer.h"
#include "audio/envelope/envelope_data.h"
#include "audio/plugin/stream_plugin.h"
#include "plugins/common/sound_file.h"

#include <utility>

/// Base of the instruments that play a file, under a volume that the user draws.
class VoFileInstrument : public VoAudioStreamPlugin {
public:
    // For panels, under the edit lock.
    const VoSoundFile& GetFile() const { return file_; }
    /// New voices play that file, or nothing when it can't be read.
    virtual void SetFile(const VoSoundFile& file) = 0;
    /// What stands for the instrument in a picture; null when there is nothing to play.
    virtual std::shared_ptr<const VoSampleBuffer> GetDisplaySound() const = 0;
    const VoEnvelopeData& GetVolume() const { return volume_; }
    void SetVolume(VoEnvelopeData volume) { Exchange(volume_, volume); }

protected:
    explicit VoFileInstrument(std::span<const VoParameterSpec> parameters) : VoAudioStreamPlugin(parameters) {
        volume_.AddEndPoints(1, 1);
    }

    /// Puts a drawn curve in place.
    void Exchange(VoEnvelopeData& curve, VoEnvelopeData& next) const {
        const VoScopedLock lock(GetLock());
        std::swap(curve, next);
    }

    VoSoundFile file_; ///< under the edit lock
    VoEnvelopeData
        volume_; ///< linear gain over the length of a voice; changes under the edit and the plug-in lock
};
