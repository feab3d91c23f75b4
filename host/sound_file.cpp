/*
 * Opens a sound from a path or a pipe and hands it on in parts. The constructor lets OpenSoundFile
 * try libsndfile and falls back on OpenOwnFormat; whichever succeeds fills the format fields and
 * stores a function in read_, so that Read needs no knowledge of the source. Pipes and unfinished
 * headers need detours: KeepPipe copies a pipe into a temporary file, and SampleFile shows
 * libsndfile just the samples. missing_ and warning_ carry a wrong length from opening to reading,
 * so Warn is complete only after the last Read.
 */
#include "host/sound_file.h"

#include "audio/files/audio_file.h"
#include "audio/files/limits.h"
#include "core/error/exception.h"
#include "core/files/path.h"
#include "core/text/formatter.h"
#include "host/output_file.h"
#include "host/wave_start.h"

#include <climits>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <sndfile.h>
#include <unistd.h>

namespace {

/// Null when it is no sound. libsndfile gets a descriptor of its own, since it closes one that it can't read, whatever it
/// was told; whoever closed that once more might close another thread's file.
SNDFILE* OpenBySystem(const VoSystemFile& file, SF_INFO& info) {
    // The duplicate shares its position with the original, so libsndfile starts where the caller
    // left the file. SF_TRUE makes sf_close close the duplicate.
    return sf_open_fd(::dup(file.GetDescriptor()), SFM_READ, &info, SF_TRUE);
}

/// Whether a file begins like a sound, though more may have to come before one can play it.
bool BeginsLikeSound(VoSystemFile& file) {
    file.Seek(0, SEEK_SET);
    SF_INFO info{};
    SNDFILE* const sound = OpenBySystem(file, info);
    // sf_error(nullptr) tells why the last opening failed. Any reason but an unrecognised format
    // may only mean that the rest is still to come, so it counts as sound.
    const bool isKnown = sound || sf_error(nullptr) != SF_ERR_UNRECOGNISED_FORMAT;
    sf_close(sound);
    // Reading moved the shared position, and KeepPipe goes on writing at the end.
    file.Seek(0, SEEK_END);
    return isKnown;
}

/// Keeps all of a pipe in a file without a name: most readers of sound go back and forth. Of what is no sound only the
/// start is kept, for it may never end.
VoSystemFile KeepPipe(VoSystemFile& pipe, std::vector<std::byte> bytes) {
    constexpr std::int64_t kLongestStart = 1 << 26; // pictures may stand before the music
    // fclose closes the stream when this function ends; the duplicate keeps the nameless file
    // alive. Without a temporary file the descriptor is -1, which the test in the loop catches.
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> unnamed(std::tmpfile(), std::fclose);
    VoSystemFile file(unnamed ? ::dup(::fileno(unnamed.get())) : -1);
    constexpr std::size_t kPart = 1 << 20;
    bool isKnown = false;
    for (std::size_t count = bytes.size(); count > 0;) {
        if (!file.IsOpen() || !file.Write(std::span(bytes).first(count)))
            VoThrow("There is no room for what comes from the pipe: save it as a file first.", kVoCannotOpen);
        // exchange lets the test run just once, after the first write beyond 67,108,864 bytes. If
        // it finds a sound, the rest of the pipe is copied however long it is.
        if (file.GetSize() > kLongestStart && !std::exchange(isKnown, true) && !BeginsLikeSound(file))
            break;
        bytes.resize(kPart);
        if (!pipe.Read(bytes, count))
            break;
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
    // The enum's number picks the entry, so the table must keep the order of the enum: number 2
    // gives 16-bit samples.
    info.format = SF_FORMAT_RAW | SF_ENDIAN_LITTLE | kFormats[static_cast<int>(wave.samples)];
    info.channels = wave.channels;
    info.samplerate = wave.sampleRate;
    return info;
}

/// What a file has from where it stands, which libsndfile takes for a file of its own.
struct SampleFile {
    // file must stay declared before start, because members are initialised in that order and
    // start asks file for its position.
    explicit SampleFile(VoSystemFile source) : file(std::move(source)), start(file.Seek(0, SEEK_CUR)) {}

    // libsndfile keeps this as its user pointer, so the object must neither move nor end before
    // sf_close.
    SNDFILE* Open(SF_INFO& info) {
        static constexpr auto kSelf = [](void* self) -> SampleFile& {
            return *static_cast<SampleFile*>(self);
        };
        static constexpr auto kTell = [](void* self) {
            return sf_count_t{kSelf(self).file.Seek(0, SEEK_CUR) - kSelf(self).start};
        };
        SF_VIRTUAL_IO access{};
        access.get_filelen = [](void* self) {
            return sf_count_t{kSelf(self).file.GetSize() - kSelf(self).start};
        };
        // Only an offset from the beginning needs the shift: with start at 44, a seek to 100 goes
        // to 144, and kTell answers 100 again.
        access.seek = [](sf_count_t offset, int whence, void* self) {
            kSelf(self).file.Seek(offset + (whence == SEEK_SET ? kSelf(self).start : 0), whence);
            return kTell(self);
        };
        access.read = [](void* bytes, sf_count_t count, void* self) {
            std::size_t got = 0;
            kSelf(self).file.Read({static_cast<std::byte*>(bytes), static_cast<std::size_t>(count)}, got);
            return static_cast<sf_count_t>(got);
        };
        access.tell = kTell;
        return sf_open_virtual(&access, SFM_READ, &info, this);
    }

    VoSystemFile file;
    std::int64_t start;
};

} // namespace

VoSoundReader::VoSoundReader(const std::string& path) : name_(VoString::FromUTF8(path)) {
    std::error_code error;
    if (path != "-")
        VoCheckInput(path);
    else if (::isatty(STDIN_FILENO) != 0)
        VoThrow("\"-\" takes sound that another program sends here by \"|\", and there is none.",
                kVoCannotOpen);
    if (std::filesystem::is_regular_file(path, error) && std::filesystem::file_size(path, error) == 0)
        VoThrow(VoFormat("\"{0}\" is empty: nothing was recorded there.", name_), kVoBadData);
    if (!OpenSoundFile(path))
        OpenOwnFormat(path);
    if (sampleRate_ > kVoHighestSampleRate)
        VoThrow(VoFormat("\"{0}\" is damaged: no sound has {1} samples a second.", name_, sampleRate_),
                kVoBadData);
}

void VoSoundReader::WarnOfEnd() {
    warning_ = VoFormat("\"{0}\" ends before its header says: it is read as far as it goes.", name_);
}

void VoSoundReader::Warn() const {
    if (!warning_.IsEmpty())
        VoWarn(warning_);
}

/// False when it is none that libsndfile knows.
bool VoSoundReader::OpenSoundFile(const std::string& path) {
    VoSystemFile file;
    if (path == "-")
        file = VoSystemFile(::dup(STDIN_FILENO));
    else
        file.Open(path, false);
    const std::int64_t begin = file.Seek(0, SEEK_CUR);
    const bool isPipe = begin < 0;
    VoWaveStart wave;
    bool isPlain = wave.Find(file);
    if (wave.isEndless)
        return false;
    if (isPlain && wave.size)
        missing_ = *wave.size / wave.frameSize;
    if (isPipe) {
        if (!isPlain)
            file = KeepPipe(file, std::move(wave.bytes));
        else if (wave.size)
            length_ = missing_;
    } else {
        // The maximum prevents a division by zero if frameSize is 0. If the header promises 1000
        // frames and 600 remain, the warning is set at once.
        const std::int64_t rest = (file.GetSize() - file.Seek(0, SEEK_CUR)) / std::max(wave.frameSize, 1);
        if (missing_ > rest)
            WarnOfEnd();
        // libsndfile finds no sound behind a header that was never finished.
        isPlain = isPlain && !wave.size && rest > 0;
        // From here isPlain means samples behind an unfinished header. Any other file goes back to
        // begin, because libsndfile reads the header itself.
        if (isPlain) {
            length_ = rest;
            warning_ =
                VoFormat("The header of \"{0}\" was never finished: it is read as far as it goes.", name_);
        } else {
            file.Seek(begin, SEEK_SET);
        }
    }
    SF_INFO info = isPlain ? DescribeSamples(wave) : SF_INFO();
    const auto source = std::make_shared<SampleFile>(std::move(file));
    // A pipe can't seek, as the callbacks of SampleFile must, but it already stands at its first
    // sample.
    SNDFILE* const opened = isPlain && !isPipe ? source->Open(info) : OpenBySystem(source->file, info);
    if (!opened)
        return false;
    // The deleter holds source, so the file and its callbacks outlast sf_close.
    const std::shared_ptr<SNDFILE> sound(opened, [source](SNDFILE* ended) { sf_close(ended); });
    if (!isPlain && info.frames != SF_COUNT_MAX)
        length_ = info.frames;
    if (missing_ == 0 && (info.format & SF_FORMAT_TYPEMASK) != SF_FORMAT_MPEG) // whose length is a guess
        missing_ = length_.value_or(0);
    channels_ = info.channels;
    sampleRate_ = info.samplerate;
    format_ = info.format;
    // A pipe may go on behind the sound.
    read_ = [sound, name = name_,
             left = isPlain ? length_.value_or(LLONG_MAX) : LLONG_MAX](Room room) mutable {
        // For plain samples left ends the sound at the known length: with 1000 left and room for
        // 600, the calls return 600, 400 and 0.
        const sf_count_t frames =
            sf_readf_float(sound.get(), room.samples, std::min<std::int64_t>(room.frames, left));
        if (sf_error(sound.get()) != SF_ERR_NO_ERROR)
            VoThrow(VoFormat("\"{0}\" is damaged: its sound breaks off.", name), kVoBadData);
        left -= frames;
        return frames;
    };
    return true;
}

/// The system's own format, and MPEG audio however it is packed.
void VoSoundReader::OpenOwnFormat(const std::string& path) {
    std::error_code error;
    // Bytes already taken from a pipe can't be read again through its path, so there is no second
    // try.
    if (path == "-" || std::filesystem::is_other(path, error))
        VoThrow(VoFormat("What comes from \"{0}\" is no sound file.", name_), kVoBadData);
    auto sound = std::make_shared<VoSampleBuffer>();
    try {
        *sound = VoLoadAudioFile(VoGetPathText(path));
    } catch (const VoException&) {
        VoThrow(VoFormat("\"{0}\" can't be read as sound. Convert it to WAVE or FLAC first.", name_),
                kVoBadData);
    }
    channels_ = sound->GetChannelCount();
    sampleRate_ = sound->GetSampleRate();
    length_ = sound->GetLength();
    read_ = [sound, position = 0](Room room) mutable {
        const auto frames =
            static_cast<int>(std::min<std::int64_t>(room.frames, sound->GetLength() - position));
        for (int frame = 0; frame < frames; ++frame, ++position)
            for (int channel = 0; channel < sound->GetChannelCount(); ++channel)
                *room.samples++ = (*sound)[channel][position];
        return std::int64_t{frames};
    };
}

void VoSoundReader::Read(VoSound& part, int frames) {
    const auto count = static_cast<std::size_t>(channels_);
    interleaved_.resize(count * static_cast<std::size_t>(frames));
    std::int64_t got = 0;
    // A source may give less than was asked; the loop goes on until the part is full or a call
    // brings 0 frames.
    for (std::int64_t more = 1; got < frames && more > 0; got += more)
        more = read_({interleaved_.data() + got * channels_, frames - got});
    missing_ -= got;
    // If 1000 frames were promised and 600 came, 400 are still missing and the user is told. A
    // warning from opening stays as it is.
    if (got < frames && missing_ > 0 && warning_.IsEmpty())
        WarnOfEnd();
    for (float& sample : std::span(interleaved_).first(static_cast<std::size_t>(got) * count))
        sample = VoLimitSample(sample);
    part.sampleRate = sampleRate_;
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
        // Dividing avoids an overflow of int. In stereo the limit is 134,217,728 frames. It is
        // tested only when another part has come, so the sound may pass it by up to 65,536 frames.
        if (sound.GetLength() > kMostSamples / sound.GetChannelCount())
            VoThrow(VoFormat("\"{0}\" is too long to be held at once: save it as a file first.",
                             VoString::FromUTF8(path)),
                    kVoBadData);
        sound.Append(part);
    }
    file.Warn();
    return sound;
}
