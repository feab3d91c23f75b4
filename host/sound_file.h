#pragma once

#include "host/sound.h"

#include <functional>
#include <optional>
#include <string>

/// Reads a sound file from its start to its end, a part at a time: any kind that recording tools write, also from a
/// pipe; "-" is the standard input. Samples lie between -1 and 1, those of floating point as they are.
class VoSoundReader {
public:
    /// Raises what is wrong with the file.
    explicit VoSoundReader(const std::string& path);

    int GetChannelCount() const { return channels_; }
    int GetSampleRate() const { return sampleRate_; }
    /// In frames; nothing where only the end of a pipe will tell.
    std::optional<std::int64_t> GetLength() const { return length_; }
    /// What the user should know of a sound that isn't as long as it says; else empty. It may come only with the end.
    const VoString& GetWarning() const { return warning_; }
    /// Hands it to `VoWarn`.
    void Warn() const;
    /// Whether samples of both lie in their files in the same way.
    bool HasFormatOf(const VoSoundReader& other) const {
        return format_ == other.format_ && channels_ == other.channels_ && sampleRate_ == other.sampleRate_;
    }

    /// The next frames, so many at most. Fewer come only at the end.
    void Read(VoSound& part, int frames);

private:
    struct Room {
        float* samples; ///< frame after frame
        std::int64_t frames;
    };

    bool OpenSoundFile(const std::string& path);
    void OpenOwnFormat(const std::string& path);
    void WarnOfEnd();

    VoString name_;
    VoString warning_;
    std::int64_t missing_ = 0; ///< frames that the file still promises
    int channels_ = 0;
    int sampleRate_ = 0;
    int format_ = 0; ///< as libsndfile calls it
    std::optional<std::int64_t> length_;
    /// Answers how many frames came; 0 at the end.
    std::function<std::int64_t(Room)> read_;
    std::vector<float> interleaved_;
};

/// All of a sound file at once, and what the user should know of it.
VoSound VoReadSoundFile(const std::string& path);
