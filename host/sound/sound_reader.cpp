#include "host/sound/sound_reader.h"

#include "audio/files/audio_file.h"
#include "audio/files/sample_limits.h"
#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "core/stream/memory_stream.h"
#include "core/table_row.h"
#include "core/text/formatter.h"
#include "host/input_file.h"
#include "host/sound/flac_sound_decoder.h"
#include "host/sound/mpeg_sound_decoder.h"
#include "host/sound/ogg_sound_decoder.h"
#include "host/sound/sound_stream.h"
#include "host/sound/voc_stream.h"
#include "host/sound/wave_header.h"

#include <array>
#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <limits>
#include <string_view>
#include <unistd.h>

namespace {

enum class FileType { kFLAC, kMPEG, kOgg, kVOC, kOther, kNone };

/// Detects the type of a sound file by its first bytes. Skips ID3 tags, and leaves the position of `file`
/// directly after them.
FileType DetectFileType(VoStream& file) {
    constexpr int kMaxTags = 100;
    std::array<std::uint8_t, 10> bytes{};
    const auto startsWith = [&](std::string_view text) {
        return std::equal(text.begin(), text.end(), bytes.begin());
    };
    std::int64_t offset = 0;
    for (int i = 0; i < kMaxTags; ++i) {
        bytes = {};
        file.Seek(offset);
        file.ReadUntilFull(std::as_writable_bytes(std::span(bytes)));
        if (!startsWith("ID3"))
            break;
        offset += 10 + (bytes[6] << 21 | bytes[7] << 14 | bytes[8] << 7 | bytes[9]);
    }
    file.Seek(offset);
    const bool isMPEG = bytes[0] == 0xFF && bytes[1] >= 0xE0 && (bytes[1] & 0x18) != 0x08 &&
                        (bytes[1] & 0x06) != 0 && bytes[2] < 0xF0 && (bytes[2] & 0x0C) != 0x0C;
    // Raw samples aren't supported, but they can look like the start of an MPEG frame. libsndfile would then
    // decode them as MPEG audio.
    if (isMPEG && offset == 0 && !VoHasMPEGFrames(file))
        return FileType::kNone;
    return startsWith("fLaC")         ? FileType::kFLAC
           : startsWith("OggS")       ? FileType::kOgg
           : startsWith("Creative V") ? FileType::kVOC
           : isMPEG                   ? FileType::kMPEG
                                      : FileType::kOther;
}

/// Returns whether `bytes`, the first ones from a pipe, look like the start of a sound file.
bool StartsLikeSound(std::span<const std::byte> bytes) {
    VoMemoryStream start;
    start.AttachExternal(bytes);
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    const FileType fileType = DetectFileType(start);
    return text.starts_with("ID3") ||
           (fileType == FileType::kOther ? VoSndfileSoundDecoder(start).IsRecognized()
                                         : fileType != FileType::kNone);
}

/// Copies the data of a pipe to a temporary file, because most decoders must be able to seek. `buffer`
/// contains the bytes that were already read. If they don't look like a sound, copies nothing, because the
/// pipe may never end. If copying fails, `errorMessage` receives the reason, and the file contains the data
/// copied so far.
VoSystemFile CopyPipeToTemporaryFile(VoSoundStream& pipe, std::vector<std::byte> buffer,
                                     VoString& errorMessage) {
    constexpr std::size_t kBufferSize = 1 << 20, kMaxSizeOfTwoMPEGFrames = 1 << 12;
    const std::size_t initialSize = buffer.size();
    // Reads enough bytes for two MPEG frames. A single frame is no proof, because quiet samples can look like
    // one.
    if (initialSize > 0 && buffer[0] == std::byte{0xFF}) {
        buffer.resize(kMaxSizeOfTwoMPEGFrames);
        buffer.resize(initialSize + pipe.ReadUntilFull(std::span(buffer).subspan(initialSize)));
    }
    std::string path = VoJoinPath(VoGetSystemPath(VoSystemFolder::kTemp), "vohost-XXXXXX").ToUTF8();
    VoSystemFile file(::mkostemp(path.data(), O_CLOEXEC));
    ::unlink(path.c_str());
    try {
        std::size_t count = StartsLikeSound(buffer) ? buffer.size() : 0;
        for (; count > 0; count = pipe.Read(buffer)) {
            if (!file.Write(std::span(buffer).first(count)))
                VoThrow(VoFormat("There isn't enough space in \"{0}\" for the sound from the pipe: save it "
                                 "as a file first.",
                                 VoGetSystemPath(VoSystemFolder::kTemp)));
            buffer.resize(kBufferSize);
        }
    } catch (const VoException& thrown) {
        errorMessage = thrown.GetMessage();
    }
    file.Seek(0, SEEK_SET);
    return file;
}

/// Describes the samples of a WAVE file for libsndfile, which then reads them without the header.
SF_INFO ToSndfileFormat(const VoWaveHeader& waveHeader) {
    constexpr int kFormats[] = {0,
                                SF_FORMAT_PCM_U8,
                                SF_FORMAT_PCM_16,
                                SF_FORMAT_PCM_24,
                                SF_FORMAT_PCM_32,
                                SF_FORMAT_FLOAT,
                                SF_FORMAT_DOUBLE};
    SF_INFO info{};
    info.format = SF_FORMAT_RAW | SF_ENDIAN_LITTLE | VoGetTableRow(kFormats, waveHeader.sampleFormat);
    info.channels = waveHeader.channels;
    info.samplerate = waveHeader.sampleRate;
    return info;
}

/// A decoder for formats that only `VoLoadAudioFile` supports, such as our own format VAF. It keeps the whole
/// sound in memory.
class VoLoadedSoundDecoder final : public VoSoundDecoder {
public:
    explicit VoLoadedSoundDecoder(VoSampleBuffer sound) : sound_(std::move(sound)) {
        format_ = {sound_.GetChannelCount(), sound_.GetSampleRate()};
        length_ = sound_.GetLength();
    }

    std::int64_t Read(float* samples, std::int64_t frames) override {
        const int end = static_cast<int>(std::min<std::int64_t>(position_ + frames, sound_.GetLength()));
        const int start = std::exchange(position_, end);
        for (int frame = start; frame < end; ++frame)
            for (int channel = 0; channel < sound_.GetChannelCount(); ++channel)
                *samples++ = sound_[channel][frame];
        return end - start;
    }

private:
    VoSampleBuffer sound_;
    int position_ = 0;
};

} // namespace

VoSoundReader::VoSoundReader(const std::string& path) : displayName_(VoString::FromUTF8(path)) {
    std::error_code error;
    if (path != "-")
        VoValidateInputFile(path);
    else if (::isatty(STDIN_FILENO) != 0)
        VoThrow(
            "\"-\" reads sound that another program sends with \"|\", but none does: name a file instead.",
            kVoCannotOpen);
    if (path != "-" && std::filesystem::is_regular_file(path, error) &&
        std::filesystem::file_size(path, error) == 0)
        ThrowEmptyFile();
    Open(path);
    format_ = decoder_->GetFormat();
    HandleDecoderState(decoder_->GetState());
    if (length_ && *length_ < missingFrames_)
        HandleDecoderState(VoSoundDecoder::State::kTruncated);
    if (format_.sampleRate > kVoMaxSampleRate)
        VoThrow(VoFormat("\"{0}\" is damaged: its sample rate of {1} Hz is impossible.", displayName_,
                         format_.sampleRate),
                kVoBadData);
}

void VoSoundReader::Open(const std::string& path) {
    VoSystemFile file(path == "-" ? ::dup(STDIN_FILENO) : -1);
    if (path != "-")
        file.Open(path, false);
    if (!file.IsOpen()) // for example, another program may be using a device exclusively
        VoThrow(VoFormat("\"{0}\" can't be read: {1}.", displayName_,
                         VoGetSystemErrorText({errno, std::generic_category()})),
                kVoCannotOpen);
    stream_ = std::make_unique<VoSoundStream>(std::move(file), displayName_);
    isFromPipe_ = stream_->IsPipe();
    VoWaveHeader waveHeader;
    if (waveHeader.ReadToFirstSample(*stream_))
        return OpenUncompressed(waveHeader);
    if (isFromPipe_) {
        file = CopyPipeToTemporaryFile(*stream_, std::move(waveHeader.readBytes), warning_);
        if (!file.IsOpen())
            VoThrow(VoFormat("No temporary file can be created in \"{0}\": set TMPDIR to another folder.",
                             VoGetSystemPath(VoSystemFolder::kTemp)),
                    kVoCannotOpen);
        stream_ = std::make_unique<VoSoundStream>(std::move(file), displayName_);
    }
    const bool isTruncated = !warning_.IsEmpty();
    const auto hasSound = [this] { return decoder_ && decoder_->GetFormat().channels > 0; };
    stream_->Seek(0);
    OpenEncoded(waveHeader.isMPEGAudio);
    // Files named .mp3 may begin with other data. The MPEG decoder searches for the first frame.
    if (!hasSound() && VoNamesMatch(VoGetPathExtension(displayName_), "mp3")) {
        stream_->Seek(0);
        OpenEncoded(true);
    }
    if (!hasSound() && isTruncated)
        VoThrow(warning_, kVoCannotOpen);
    if (!hasSound())
        OpenLibraryFormat(path);
    if (isTruncated)
        missingFrames_ = std::numeric_limits<std::int64_t>::max(); // the real number is unknown
}

/// Opens a sound with uncompressed samples. They can be read directly from a pipe.
void VoSoundReader::OpenUncompressed(const VoWaveHeader& waveHeader) {
    const std::int64_t availableSize = stream_->GetSize() - stream_->GetPosition(),
                       soundSize = waveHeader.soundSize.value_or(availableSize);
    if (waveHeader.soundSize)
        missingFrames_ = soundSize / waveHeader.frameSize;
    else if (availableSize > 0)
        HandleDecoderState(VoSoundDecoder::State::kUnfinishedHeader);
    mayBeEmpty_ = waveHeader.declaresNoSound;
    if (isFromPipe_ && waveHeader.soundSize) // other data may follow the sound
        stream_->SetSoundEnd(stream_->GetPosition() + soundSize);
    soundData_ = std::make_unique<VoSizeStream>(
        *stream_, isFromPipe_ ? availableSize : std::min(soundSize, availableSize), true);
    decoder_ = std::make_unique<VoSndfileSoundDecoder>(*soundData_, ToSndfileFormat(waveHeader));
    if (!isFromPipe_ || waveHeader.soundSize)
        length_ = std::min(soundSize, availableSize) / waveHeader.frameSize;
}

void VoSoundReader::OpenEncoded(bool isMPEG) {
    const FileType fileType = isMPEG ? FileType::kMPEG : DetectFileType(*stream_);
    if (fileType == FileType::kNone)
        return;
    if (fileType == FileType::kFLAC) {
        decoder_ = std::make_unique<VoFLACSoundDecoder>(*stream_);
    } else if (fileType == FileType::kOgg) {
        decoder_ = std::make_unique<VoOggSoundDecoder>(*stream_);
    } else if (fileType == FileType::kMPEG) {
        decoder_ = std::make_unique<VoMPEGSoundDecoder>(*stream_);
    } else {
        soundData_ =
            std::make_unique<VoSizeStream>(*stream_, stream_->GetSize() - stream_->GetPosition(), true);
        if (fileType == FileType::kVOC)
            soundData_ = std::make_unique<VoVOCStream>(std::move(soundData_));
        decoder_ = std::make_unique<VoSndfileSoundDecoder>(*soundData_);
    }
    length_ = decoder_->GetLength();
    missingFrames_ = decoder_->GetDeclaredLength();
    // A FLAC file may be empty. In other formats, a length of 0 can also mean that the recording is
    // unfinished.
    mayBeEmpty_ = length_ == 0 && fileType == FileType::kFLAC;
}

/// Opens a file in a format that only `VoLoadAudioFile` supports, such as our own format VAF.
void VoSoundReader::OpenLibraryFormat(const std::string& path) {
    std::error_code error;
    if (path == "-" || std::filesystem::is_other(path, error))
        VoThrow(VoFormat("The data from \"{0}\" isn't a sound file.", displayName_), kVoBadData);
    try {
        decoder_ = std::make_unique<VoLoadedSoundDecoder>(VoLoadAudioFile(VoDecodePath(path)));
    } catch (const VoException&) {
        VoThrow(VoFormat("\"{0}\" can't be read as sound. Convert it to WAVE or FLAC first.", displayName_),
                kVoBadData);
    }
    length_ = decoder_->GetLength();
}

void VoSoundReader::ThrowEmptyFile() const {
    VoThrow(VoFormat("\"{0}\" contains no sound.", displayName_), kVoBadData);
}

void VoSoundReader::HandleDecoderState(VoSoundDecoder::State state) {
    if (state == VoSoundDecoder::State::kUnfinishedHeader && isFromPipe_)
        return;
    constexpr const char* kMessages[] = {
        "",
        "\"{0}\" is damaged: what can't be decoded is left out.",
        "\"{0}\" is incomplete: only the existing part is used.",
        "\"{0}\" is shorter than its header says: only the existing part is used.",
        "The header of \"{0}\" doesn't give the length: the file is read to its end.",
        "\"{0}\" is damaged and can't be read to its end.",
    };
    const VoString message = VoFormat(VoString::FromLiteral(VoGetTableRow(kMessages, state)), displayName_);
    if (state == VoSoundDecoder::State::kDamaged)
        VoThrow(message, kVoBadData);
    if (warning_.IsEmpty())
        warning_ = message;
}

void VoSoundReader::ReportWarning() const {
    if (!warning_.IsEmpty())
        VoWarn(warning_);
}

void VoSoundReader::Read(VoSound& buffer, int frames) {
    const auto channelCount = static_cast<std::size_t>(format_.channels);
    interleaved_.resize(channelCount * static_cast<std::size_t>(frames));
    std::int64_t readFrames = 0;
    for (std::int64_t newFrames = 1; readFrames < frames && newFrames > 0; readFrames += newFrames)
        newFrames = decoder_->Read(interleaved_.data() + readFrames * format_.channels, frames - readFrames);
    HandleDecoderState(decoder_->GetState());
    if (readFrames == 0 && !mayBeEmpty_)
        ThrowEmptyFile();
    mayBeEmpty_ = true; // after the first call, an empty result means the end of the file
    missingFrames_ -= readFrames;
    if (readFrames < frames && missingFrames_ > 0)
        HandleDecoderState(VoSoundDecoder::State::kTruncated);
    for (float& sample : std::span(interleaved_).first(static_cast<std::size_t>(readFrames) * channelCount))
        sample = VoSanitizeSample(sample);
    buffer.sampleRate = format_.sampleRate;
    buffer.channels.resize(channelCount);
    buffer.Resize(static_cast<int>(readFrames));
    buffer.CopyFromInterleaved(interleaved_.data());
}

VoSound VoReadSoundFile(const std::string& path) {
    VoSoundReader reader(path);
    VoSound sound, buffer;
    constexpr int kBufferLength = 1 << 16;
    constexpr int kMaxSamples = 1 << 28; // 1 GB; without a limit, an endless pipe would fill the memory
    reader.Read(sound, kBufferLength);
    for (reader.Read(buffer, kBufferLength); buffer.GetLength() > 0; reader.Read(buffer, kBufferLength)) {
        if (sound.GetLength() > kMaxSamples / sound.GetChannelCount())
            VoThrow(
                VoFormat("The sound from \"{0}\" is too long to be kept in memory: save it as a file first.",
                         VoString::FromUTF8(path)),
                kVoBadData);
        sound.Append(buffer);
    }
    reader.ReportWarning();
    return sound;
}
