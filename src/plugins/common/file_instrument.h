#pragma once

#include "audio/dsp/sample_buffer.h"
#include "audio/envelope/envelope_data.h"
#include "audio/plugin/stream_plugin.h"
#include "platform/file_system.h"
#include "plugins/common/sound_file.h"

#include <utility>

/// Base of the instruments that play a file, under a volume that the user draws.
class VoFileInstrument : public VoAudioStreamPlugin {
public:
    // For panels, under the edit lock.
    const VoSoundFile& GetFile() const { return file_; }
    /// New voices play that file, or nothing when it can't be read.
    virtual void SetFile(const VoSoundFile& file) = 0;
    /// Where a file lies now.
    virtual VoString FindFile(const VoSoundFile& file) const = 0;
    /// False when there is another file by that name since it was read, or none any more.
    bool IsFileAsRead() const { return file_.name.IsEmpty() || read_ == Identify(file_); }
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

    struct Reading {
        VoString path;
        VoFileVersion version;

        friend bool operator==(const Reading&, const Reading&) = default;
    };
    /// Whether a file is the one that was read last, in the same version or away by now: then what plays goes on.
    bool IsSameFile(const Reading& reading) const {
        return reading.path == read_.path &&
               (reading.version == read_.version || reading.version == VoFileVersion());
    }
    /// Before the file is read: what changes meanwhile is another version.
    Reading Identify(const VoSoundFile& file) const {
        const VoString path = FindFile(file);
        return {path, VoGetFileVersion(path.ToUTF8())};
    }

    // Under the edit lock.
    VoSoundFile file_;
    Reading read_; ///< at the last try

    VoEnvelopeData
        volume_; ///< linear gain over the length of a voice; changes under the edit and the plug-in lock
};
