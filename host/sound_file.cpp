#include "host/sound_file.h"

#include "audio/files/audio_file.h"
#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "host/output_file.h"
#include "host/wave_pipe.h"

#include <climits>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <sndfile.h>
#include <unistd.h>

namespace {

/// Keeps all of a pipe in a file without a name: most readers of sound go back and forth.
VoSystemFile KeepPipe(VoSystemFile& pipe, std::vector<std::byte> bytes) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> unnamed(std::tmpfile(), std::fclose);
    VoSystemFile file(unnamed ? ::dup(::fileno(unnamed.get())) : -1);
    constexpr std::size_t kPart = 1 << 20;
    for (std::size_t count = bytes.size(); count > 0;) {
        if (!file.IsOpen() || !file.Write(std::span(bytes).first(count)))
            VoThrow("There is no room for what comes from the pipe: save it as a file first.", kVoCannotOpen);
        bytes.resize(kPart);
        if (!pipe.Read(bytes, count))
            break;
    }
    file.Seek(0, SEEK_SET);
    return file;
}

/// How libsndfile calls such samples without a header.
SF_INFO DescribeSamples(const VoWavePipe& wave) {
    constexpr int kFormats[] = {0,
                                SF_FORMAT_PCM_U8,
                                SF_FORMAT_PCM_16,
                                SF_FORMAT_PCM_24,
                                SF_FORMAT_PCM_32,
                                SF_FORMAT_FLOAT,
                                SF_FORMAT_DOUBLE};
    SF_INFO info{};
    info.format = SF_FORMAT_RAW | SF_ENDIAN_LITTLE | kFormats[static_cast<int>(wave.samples)];
    info.channels = wave.channels;
    info.samplerate = wave.sampleRate;
    return info;
}

} // namespace

VoSoundReader::VoSoundReader(const std::string& path) {
    std::error_code error;
    if (path != "-")
        VoCheckInput(path);
    else if (::isatty(STDIN_FILENO) != 0)
        VoThrow("\"-\" takes sound that another program sends here by \"|\", and there is none.",
                kVoCannotOpen);
    if (std::filesystem::is_regular_file(path, error) && std::filesystem::file_size(path, error) == 0)
        VoThrow(VoFormat("\"{0}\" is empty: nothing was recorded there.", VoString::FromUTF8(path)),
                kVoBadData);
    if (!OpenSoundFile(path))
        OpenOwnFormat(path);
}

/// False when it is none that libsndfile knows.
bool VoSoundReader::OpenSoundFile(const std::string& path) {
    VoSystemFile file;
    if (path == "-")
        file = VoSystemFile(::dup(STDIN_FILENO));
    else
        file.Open(path, false);
    SF_INFO info{};
    const bool isPipe = file.Seek(0, SEEK_CUR) < 0;
    bool isPlain = false;
    if (isPipe) {
        VoWavePipe wave;
        isPlain = wave.Find(file);
        length_ = wave.frames;
        if (isPlain)
            info = DescribeSamples(wave);
        else
            file = KeepPipe(file, std::move(wave.bytes));
    }
    const auto kept = std::make_shared<VoSystemFile>(std::move(file));
    SNDFILE* const opened = sf_open_fd(kept->GetDescriptor(), SFM_READ, &info, SF_FALSE);
    if (!opened)
        return false;
    const std::shared_ptr<SNDFILE> sound(opened, [kept](SNDFILE* ended) { sf_close(ended); });
    if (!isPlain && info.frames != SF_COUNT_MAX)
        length_ = info.frames;
    channels_ = info.channels;
    sampleRate_ = info.samplerate;
    // A pipe may go on behind the sound.
    read_ = [sound, path, left = isPlain ? length_.value_or(LLONG_MAX) : LLONG_MAX](Room room) mutable {
        const sf_count_t frames =
            sf_readf_float(sound.get(), room.samples, std::min<std::int64_t>(room.frames, left));
        if (sf_error(sound.get()) != SF_ERR_NO_ERROR)
            VoThrow(VoFormat("\"{0}\" is damaged: its sound breaks off.", VoString::FromUTF8(path)),
                    kVoBadData);
        left -= frames;
        return frames;
    };
    return true;
}

/// The system's own format, and MPEG audio however it is packed.
void VoSoundReader::OpenOwnFormat(const std::string& path) {
    std::error_code error;
    const VoString name = VoString::FromUTF8(path);
    if (path == "-" || std::filesystem::is_other(path, error))
        VoThrow(VoFormat("What comes from \"{0}\" is no sound file.", name), kVoBadData);
    auto sound = std::make_shared<VoSampleBuffer>();
    try {
        *sound = VoLoadAudioFile(VoGetPathText(path));
    } catch (const VoException&) {
        VoThrow(VoFormat("\"{0}\" can't be read as sound. Convert it to WAVE or FLAC first.", name),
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
    for (std::int64_t more = 1; got < frames && more > 0; got += more)
        more = read_({interleaved_.data() + got * channels_, frames - got});
    part.sampleRate = sampleRate_;
    part.channels.resize(count);
    part.Resize(static_cast<int>(got));
    part.ReadFrames(interleaved_.data());
}

VoSound VoReadSoundFile(const std::string& path) {
    VoSoundReader file(path);
    VoSound sound, part;
    constexpr int kFramesAtOnce = 1 << 16;
    file.Read(sound, kFramesAtOnce);
    for (file.Read(part, kFramesAtOnce); part.GetLength() > 0; file.Read(part, kFramesAtOnce)) {
        if (part.GetLength() > INT_MAX - sound.GetLength())
            VoThrow(VoFormat("\"{0}\" is too long to be held at once.", VoString::FromUTF8(path)),
                    kVoBadData);
        sound.Append(part);
    }
    return sound;
}
