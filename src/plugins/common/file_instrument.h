#pragma once

#include "audio/dsp/sample_buffer.h"
#include "audio/envelope/envelope_data.h"
#include "audio/plugin/stream_plugin.h"
#include "platform/file_system.h"
#include "plugins/common/sound_file.h"

#include <utility>

/// The base class of instruments that play a sound file. The user can draw a volume curve.
class VoFileInstrument : public VoAudioStreamPlugin {
public:
    // Functions for panels. Call them under the edit lock.
    const VoSoundFile& GetFile() const { return file_; }
    /// Sets the file for new voices. If the file can't be read, nothing is played.
    virtual void SetFile(const VoSoundFile& file) = 0;
    /// Returns the full path of a file, which depends on the configured sound folders.
    virtual VoString FindFile(const VoSoundFile& file) const = 0;
    /// Returns false if the file was replaced, changed or removed after it had been read.
    bool IsFileUnchanged() const { return file_.name.IsEmpty() || lastReadFile_ == GetFileState(file_); }
    /// Returns the sound that panels display, or null if there is nothing to play.
    virtual std::shared_ptr<const VoSampleBuffer> GetSoundForDisplay() const = 0;
    const VoEnvelopeData& GetVolumeCurve() const { return volumeCurve_; }
    void SetVolumeCurve(VoEnvelopeData volume) { SwapCurve(volumeCurve_, volume); }

protected:
    explicit VoFileInstrument(std::span<const VoParameterSpec> parameters) : VoAudioStreamPlugin(parameters) {
        volumeCurve_.AddEndPoints(1, 1);
    }

    /// Swaps two curves under the plug-in lock.
    void SwapCurve(VoEnvelopeData& curve, VoEnvelopeData& next) const {
        const VoScopedLock lock(GetPluginLock());
        std::swap(curve, next);
    }

    struct FileState {
        VoString path;
        VoFileVersion version;

        friend bool operator==(const FileState&, const FileState&) = default;
    };
    /// Returns whether the current sound can be kept: the path is the same, and the file is unchanged or
    /// missing.
    bool CanKeepSound(const FileState& fileState) const {
        return fileState.path == lastReadFile_.path &&
               (fileState.version == lastReadFile_.version || fileState.version == VoFileVersion());
    }
    /// Returns the path and the version of a file. Call this function before reading the file. Otherwise a
    /// change of the file during the reading would go unnoticed.
    FileState GetFileState(const VoSoundFile& file) const {
        const VoString path = FindFile(file);
        return {path, VoGetFileVersion(path.ToUTF8())};
    }

    // The edit lock protects the following two members.
    VoSoundFile file_;
    FileState lastReadFile_; ///< the file that the instrument has tried to read most recently

    /// The linear gain over the length of a voice. The curve only changes while both the edit lock and the
    /// plug-in lock are held.
    VoEnvelopeData volumeCurve_;
};
