#pragma once

#include "host/sound/sound.h"
#include "host/sound/sound_decoder.h"
#include "host/sound/sound_stream.h"

#include <memory>
#include <optional>
#include <string>

class VoWaveHeader;

// These classes read sound files, from the lowest to the highest level:
// - `VoSoundStream` reads the bytes of a file or a pipe. live_input.h describes what Ctrl-C does with a pipe.
// - `VoWaveHeader` reads the header of a WAVE file with uncompressed samples.
// - `VoSoundHeader` contains the length that other headers declare, and corrections for libsndfile.
// - `VoSoundDecoder` decodes samples. It has a subclass for each decoding library.
// - `VoSoundReader` chooses the classes for a file, and creates warnings for the user.
//
// Only uncompressed WAVE is read directly from a pipe. All other data from a pipe is copied to a temporary
// file first, because most decoders must be able to seek.

/// A reader that returns a sound file from start to end, one buffer at a time. It supports all formats that
/// recording programs usually write, also from a pipe. The path "-" stands for the standard input. Integer
/// samples are scaled to the range from -1 to 1. Floating-point samples keep their values.
class VoSoundReader {
public:
    /// Opens the file. If it can't be read, throws an exception with the reason.
    explicit VoSoundReader(const std::string& path);

    int GetChannelCount() const { return format_.channels; }
    int GetSampleRate() const { return format_.sampleRate; }
    /// Returns the number of frames, or nothing if it is unknown until the end of a pipe.
    std::optional<std::int64_t> GetLength() const { return length_; }
    /// Returns a message for the user if the file is incomplete or damaged, or else an empty string. Some
    /// problems are found only at the end of the file.
    const VoString& GetWarning() const { return warning_; }
    /// Prints the warning by `VoWarn`, if there is one.
    void ReportWarning() const;
    /// Returns whether more than a tenth of a second is missing from the declared length. Call this function
    /// at the end of the file. A smaller difference is normal if another program converts the sound in a
    /// pipe, because that program can only estimate the resulting length.
    bool IsTruncated() const { return missingFrames_ > format_.sampleRate / 10; }

    /// Reads the next `frames` frames. `buffer` gets fewer frames only at the end of the file.
    void Read(VoSound& buffer, int frames);

private:
    void Open(const std::string& path);
    void OpenUncompressed(const VoWaveHeader& waveHeader);
    void OpenEncoded(bool isMPEG);
    void OpenLibraryFormat(const std::string& path);
    void HandleDecoderState(VoSoundDecoder::State state);
    [[noreturn]] void ThrowEmptyFile() const;

    VoString displayName_;
    VoString warning_;
    std::unique_ptr<VoSoundStream> stream_;
    std::unique_ptr<VoStream> soundData_; ///< the range of `stream_` that contains the sound
    std::unique_ptr<VoSoundDecoder> decoder_;
    VoSoundDecoder::Format format_;
    std::optional<std::int64_t> length_;
    std::int64_t missingFrames_ = 0; ///< declared frames that haven't been read yet
    bool isFromPipe_ = false;        ///< if true, a missing length in the header is normal
    bool mayBeEmpty_ = false;        ///< whether `Read` may return no frames without an exception
    std::vector<float> interleaved_;
};

/// Reads a whole sound file, and prints a warning if the file is incomplete or damaged.
VoSound VoReadSoundFile(const std::string& path);
