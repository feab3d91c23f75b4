#include "host/sound/sound_reader.h"

#include "audio/files/audio_file.h"
#include "audio/files/limits.h"
#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "core/row_of.h"
#include "core/stream/memory_stream.h"
#include "core/text/formatter.h"
#include "host/input_file.h"
#include "host/sound/flac_sound.h"
#include "host/sound/mpeg_sound.h"
#include "host/sound/ogg_sound.h"
#include "host/sound/sound_stream.h"
#include "host/sound/voc_stream.h"
#include "host/sound/wave_start.h"

#include <array>
#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <limits>
#include <string_view>
#include <unistd.h>

namespace {

enum class Kind { kFLAC, kMPEG, kOgg, kVOC, kOther, kNone };

/// Passes over the tags that people put before a sound.
Kind FindKind(VoStream& file) {
    constexpr int kMostTags = 100;
    std::array<std::uint8_t, 10> bytes{};
    const auto startsWith = [&](std::string_view text) {
        return std::equal(text.begin(), text.end(), bytes.begin());
    };
    std::int64_t place = 0;
    for (int i = 0; i < kMostTags; ++i) {
        bytes = {};
        file.Seek(place);
        file.ReadUpTo(std::as_writable_bytes(std::span(bytes)));
        if (!startsWith("ID3"))
            break;
        place += 10 + (bytes[6] << 21 | bytes[7] << 14 | bytes[8] << 7 | bytes[9]);
    }
    file.Seek(place);
    const bool isMPEG = bytes[0] == 0xFF && bytes[1] >= 0xE0 && (bytes[1] & 0x18) != 0x08 &&
                        (bytes[1] & 0x06) != 0 && bytes[2] < 0xF0 && (bytes[2] & 0x0C) != 0x0C;
    // libsndfile would believe samples that look like it.
    if (isMPEG && place == 0 && !VoHasMPEGFrames(file))
        return Kind::kNone;
    return startsWith("fLaC")         ? Kind::kFLAC
           : startsWith("OggS")       ? Kind::kOgg
           : startsWith("Creative V") ? Kind::kVOC
           : isMPEG                   ? Kind::kMPEG
                                      : Kind::kOther;
}

/// Whether one may play it when it is complete, by the first bytes that a pipe has brought.
bool BeginsLikeSound(std::span<const std::byte> bytes) {
    VoMemoryStream start;
    start.AttachExternal(bytes);
    const std::string_view name(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    const Kind kind = FindKind(start);
    return name.starts_with("ID3") ||
           (kind == Kind::kOther ? VoSndfileSound(start).IsKnown() : kind != Kind::kNone);
}

/// Keeps all of a pipe in a file without a name: most readers of sound go back and forth. Of what is no sound it keeps
/// nothing, for that may never end. `failure` says why there is no more of it than the file has.
VoSystemFile CollectPipe(VoSoundStream& pipe, std::vector<std::byte> bytes, VoString& failure) {
    constexpr std::size_t kPart = 1 << 20, kTwoFrames = 1 << 12;
    const std::size_t known = bytes.size();
    // MPEG audio is told from quiet samples by its second frame.
    if (known > 0 && bytes[0] == std::byte{0xFF}) {
        bytes.resize(kTwoFrames);
        bytes.resize(known + pipe.ReadUpTo(std::span(bytes).subspan(known)));
    }
    std::string path = VoJoinPath(VoGetSystemPath(VoSystemFolder::kTemp), "vohost-XXXXXX").ToUTF8();
    VoSystemFile file(::mkostemp(path.data(), O_CLOEXEC));
    ::unlink(path.c_str());
    try {
        std::size_t count = BeginsLikeSound(bytes) ? bytes.size() : 0;
        for (; count > 0; count = pipe.Read(bytes)) {
            if (!file.Write(std::span(bytes).first(count)))
                VoThrow(
                    VoFormat("\"{0}\" has no room for all that comes from the pipe: save it as a file first.",
                             VoGetSystemPath(VoSystemFolder::kTemp)));
            bytes.resize(kPart);
        }
    } catch (const VoException& thrown) {
        failure = thrown.GetMessage();
    }
    file.Seek(0, SEEK_SET);
    return file;
}

/// How libsndfile calls such samples without a header.
SF_INFO DescribeSamples(const VoWaveStart& wave) {
    constexpr int kFormats[] = {0,
                                SF_FORMAT_PCM_U8,
                                SF_FORMAT_PCM_16,
                                SF_FORMAT_PCM_24,
                                SF_FORMAT_PCM_32,
                                SF_FORMAT_FLOAT,
                                SF_FORMAT_DOUBLE};
    SF_INFO info{};
    info.format = SF_FORMAT_RAW | SF_ENDIAN_LITTLE | VoRowOf(kFormats, wave.samples);
    info.channels = wave.channels;
    info.samplerate = wave.sampleRate;
    return info;
}

/// The system's own format, and whatever else it reads as a whole.
class VoLoadedSound final : public VoSoundSource {
public:
    explicit VoLoadedSound(VoSampleBuffer sound) : sound_(std::move(sound)) {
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

VoSoundReader::VoSoundReader(const std::string& path) : name_(VoString::FromUTF8(path)) {
    std::error_code error;
    if (path != "-")
        VoCheckInput(path);
    else if (::isatty(STDIN_FILENO) != 0)
        VoThrow("\"-\" takes sound that another program sends here by \"|\", and there is none.",
                kVoCannotOpen);
    if (path != "-" && std::filesystem::is_regular_file(path, error) &&
        std::filesystem::file_size(path, error) == 0)
        ThrowEmpty();
    Open(path);
    format_ = source_->GetFormat();
    WarnOf(source_->GetState());
    if (length_ && *length_ < missing_)
        WarnOf(VoSoundSource::State::kCut);
    if (format_.sampleRate > kVoHighestSampleRate)
        VoThrow(VoFormat("\"{0}\" is damaged: no sound has {1} samples a second.", name_, format_.sampleRate),
                kVoBadData);
}

void VoSoundReader::Open(const std::string& path) {
    VoSystemFile file(path == "-" ? ::dup(STDIN_FILENO) : -1);
    if (path != "-")
        file.Open(path, false);
    if (!file.IsOpen()) // others may keep it for themselves
        VoThrow(VoFormat("\"{0}\" can't be read: {1}.", name_,
                         VoGetSystemErrorText({errno, std::generic_category()})),
                kVoCannotOpen);
    file_ = std::make_unique<VoSoundStream>(std::move(file), name_);
    isPiped_ = file_->IsPipe();
    VoWaveStart wave;
    if (wave.Find(*file_))
        return OpenSamples(wave);
    if (isPiped_) {
        file = CollectPipe(*file_, std::move(wave.bytes), warning_);
        if (!file.IsOpen())
            VoThrow(warning_, kVoCannotOpen);
        file_ = std::make_unique<VoSoundStream>(std::move(file), name_);
    }
    const bool isCut = !warning_.IsEmpty();
    const auto isOpen = [this] { return source_ && source_->GetFormat().channels > 0; };
    file_->Seek(0);
    OpenPacked(wave.isMPEG);
    if (!isOpen() && VoSameName(VoGetPathExtension(name_), "mp3")) { // whatever it begins with
        file_->Seek(0);
        OpenPacked(true);
    }
    if (!isOpen() && isCut)
        VoThrow(warning_, kVoCannotOpen);
    if (!isOpen())
        OpenOwnFormat(path);
    if (isCut)
        missing_ = std::numeric_limits<std::int64_t>::max(); // nobody knows how much
}

/// Samples as they are, which are taken from a pipe as they come.
void VoSoundReader::OpenSamples(const VoWaveStart& wave) {
    const std::int64_t rest = file_->GetSize() - file_->GetPosition(), size = wave.size.value_or(rest);
    if (wave.size)
        missing_ = size / wave.frameSize;
    else if (rest > 0)
        WarnOf(VoSoundSource::State::kUnfinished);
    mayBeEmpty_ = wave.isEmpty;
    if (isPiped_ && wave.size) // there may be more behind the sound
        file_->EndSoundAt(file_->GetPosition() + size);
    part_ = std::make_unique<VoSizeStream>(*file_, isPiped_ ? rest : std::min(size, rest), true);
    source_ = std::make_unique<VoSndfileSound>(*part_, DescribeSamples(wave));
    if (!isPiped_ || wave.size)
        length_ = std::min(size, rest) / wave.frameSize;
}

void VoSoundReader::OpenPacked(bool isMPEG) {
    const Kind kind = isMPEG ? Kind::kMPEG : FindKind(*file_);
    if (kind == Kind::kNone)
        return;
    if (kind == Kind::kFLAC) {
        source_ = std::make_unique<VoFLACSound>(*file_);
    } else if (kind == Kind::kOgg) {
        source_ = std::make_unique<VoOggSound>(*file_);
    } else if (kind == Kind::kMPEG) {
        source_ = std::make_unique<VoMPEGSound>(*file_);
    } else {
        part_ = std::make_unique<VoSizeStream>(*file_, file_->GetSize() - file_->GetPosition(), true);
        if (kind == Kind::kVOC)
            part_ = std::make_unique<VoVOCStream>(std::move(part_));
        source_ = std::make_unique<VoSndfileSound>(*part_);
    }
    length_ = source_->GetLength();
    missing_ = source_->GetClaimedLength();
    mayBeEmpty_ = length_ == 0 && kind == Kind::kFLAC; // the others say so, too, when they were only begun
}

/// The system's own format, and what only the library reads.
void VoSoundReader::OpenOwnFormat(const std::string& path) {
    std::error_code error;
    if (path == "-" || std::filesystem::is_other(path, error))
        VoThrow(VoFormat("What comes from \"{0}\" is no sound file.", name_), kVoBadData);
    try {
        source_ = std::make_unique<VoLoadedSound>(VoLoadAudioFile(VoGetPathText(path)));
    } catch (const VoException&) {
        VoThrow(VoFormat("\"{0}\" can't be read as sound. Convert it to WAVE or FLAC first.", name_),
                kVoBadData);
    }
    length_ = source_->GetLength();
}

void VoSoundReader::ThrowEmpty() const {
    VoThrow(VoFormat("\"{0}\" is empty: nothing was recorded there.", name_), kVoBadData);
}

void VoSoundReader::WarnOf(VoSoundSource::State state) {
    if (state == VoSoundSource::State::kUnfinished && isPiped_)
        return;
    constexpr const char* kSentences[] = {
        "",
        "\"{0}\" is damaged: what can't be decoded is left out.",
        "\"{0}\" breaks off: it is read as far as it goes.",
        "\"{0}\" ends before its header says: it is read as far as it goes.",
        "The header of \"{0}\" was never finished: it is read as far as it goes.",
        "\"{0}\" is damaged: its sound breaks off.",
    };
    const VoString sentence = VoFormat(VoString::FromLiteral(VoRowOf(kSentences, state)), name_);
    if (state == VoSoundSource::State::kDamaged)
        VoThrow(sentence, kVoBadData);
    if (warning_.IsEmpty())
        warning_ = sentence;
}

void VoSoundReader::Warn() const {
    if (!warning_.IsEmpty())
        VoWarn(warning_);
}

void VoSoundReader::Read(VoSound& part, int frames) {
    const auto count = static_cast<std::size_t>(format_.channels);
    interleaved_.resize(count * static_cast<std::size_t>(frames));
    std::int64_t got = 0;
    for (std::int64_t more = 1; got < frames && more > 0; got += more)
        more = source_->Read(interleaved_.data() + got * format_.channels, frames - got);
    WarnOf(source_->GetState());
    if (got == 0 && !mayBeEmpty_)
        ThrowEmpty();
    mayBeEmpty_ = true; // now it is the end
    missing_ -= got;
    if (got < frames && missing_ > 0)
        WarnOf(VoSoundSource::State::kCut);
    for (float& sample : std::span(interleaved_).first(static_cast<std::size_t>(got) * count))
        sample = VoLimitSample(sample);
    part.sampleRate = format_.sampleRate;
    part.channels.resize(count);
    part.Resize(static_cast<int>(got));
    part.ReadFrames(interleaved_.data());
}

VoSound VoReadSoundFile(const std::string& path) {
    VoSoundReader file(path);
    VoSound sound, part;
    constexpr int kFramesAtOnce = 1 << 16;
    constexpr int kMostSamples = 1 << 28; // a gigabyte, for a pipe may never end
    file.Read(sound, kFramesAtOnce);
    for (file.Read(part, kFramesAtOnce); part.GetLength() > 0; file.Read(part, kFramesAtOnce)) {
        if (sound.GetLength() > kMostSamples / sound.GetChannelCount())
            VoThrow(VoFormat("\"{0}\" is too long to be held at once: save it as a file first.",
                             VoString::FromUTF8(path)),
                    kVoBadData);
        sound.Append(part);
    }
    file.Warn();
    return sound;
}
