#pragma once

#include "host/sound/sound.h"
#include "host/sound/sound_source.h"
#include "host/sound/sound_stream.h"

#include <memory>
#include <optional>
#include <string>

class VoWaveStart;

// How a file becomes sound, from the bottom up:
//   VoSoundStream   its bytes, also those of a pipe, which come only once (live_input.h: what Ctrl-C does to them)
//   VoWaveStart     the header of a WAVE file whose samples are taken as they come
//   VoSoundHeader   what other headers say of their length, and what libsndfile would misunderstand in them
//   VoSoundSource   decodes: one class for each library that can, chosen by the first bytes
//   VoSoundReader   all of this for whoever wants parts of a sound, and a word on what is wrong with it
// What is packed in a pipe is collected in a temporary file first, since most sources go back and forth.

/// Reads a sound file from its start to its end, a part at a time: any kind that recording tools write, also from a
/// pipe; "-" is the standard input. Samples lie between -1 and 1, those of floating point as they are.
class VoSoundReader {
public:
    /// Raises what is wrong with the file.
    explicit VoSoundReader(const std::string& path);

    int GetChannelCount() const { return format_.channels; }
    int GetSampleRate() const { return format_.sampleRate; }
    /// In frames; nothing where only the end of a pipe will tell.
    std::optional<std::int64_t> GetLength() const { return length_; }
    /// What the user should know of a sound that isn't as long as it says; else empty. It may come only with the end.
    const VoString& GetWarning() const { return warning_; }
    /// Hands it to `VoWarn`.
    void Warn() const;
    /// Whether much is missing at the end: the warning says why. Ask there. Programs that convert a sound on its way may only
    /// guess how long it will be.
    bool IsCut() const { return missing_ > format_.sampleRate / 10; }

    /// The next frames. Fewer come only at the end.
    void Read(VoSound& part, int frames);

private:
    void Open(const std::string& path);
    void OpenSamples(const VoWaveStart& wave);
    void OpenPacked(bool isMPEG);
    void OpenOwnFormat(const std::string& path);
    void WarnOf(VoSoundSource::State state);
    [[noreturn]] void ThrowEmpty() const;

    VoString name_;
    VoString warning_;
    std::unique_ptr<VoSoundStream> file_;
    std::unique_ptr<VoStream> part_; ///< of the file, in which the sound is
    std::unique_ptr<VoSoundSource> source_;
    VoSoundSource::Format format_;
    std::optional<std::int64_t> length_;
    std::int64_t missing_ = 0; ///< frames that the file promises and hasn't given so far
    bool isPiped_ = false;     ///< when its header was sent, nobody could know where the sound ends
    bool mayBeEmpty_ = false;  ///< it says that there is no sound
    std::vector<float> interleaved_;
};

/// All of a sound file at once, and what the user should know of it.
VoSound VoReadSoundFile(const std::string& path);
