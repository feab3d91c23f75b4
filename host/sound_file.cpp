#include "host/sound_file.h"

#include "audio/files/audio_file.h"
#include "core/error/exception.h"
#include "core/stream/file_stream.h"
#include "core/stream/memory_stream.h"
#include "core/text/formatter.h"
#include "host/wave_file.h"

#include <filesystem>
#include <fstream>
#include <sndfile.h>

namespace {

/// All that a pipe gives: readers of sound go back and forth in it.
VoByteBuffer ReadPipe(const std::string& path) {
    std::ifstream pipe(path, std::ios::binary);
    if (!pipe)
        VoThrow(VoFormat("\"{0}\" can't be read.", VoString::FromUTF8(path)), kVoCannotOpen);
    constexpr std::size_t kPart = 1 << 20;
    VoByteBuffer bytes;
    do {
        const std::size_t size = bytes.size();
        bytes.resize(size + kPart);
        pipe.read(reinterpret_cast<char*>(bytes.data() + size), kPart);
        bytes.resize(size + static_cast<std::size_t>(pipe.gcount()));
    } while (pipe);
    return bytes;
}

/// How libsndfile reads a stream. Failures end there: it is written in C.
SF_VIRTUAL_IO kStreamAccess = {
    [](void* stream) -> sf_count_t {
        return VoGuarded("", sf_count_t{-1}, [&] { return static_cast<VoStream*>(stream)->GetSize(); });
    },
    [](sf_count_t offset, int origin, void* stream) -> sf_count_t {
        return VoGuarded("", sf_count_t{-1}, [&] {
            static_cast<VoStream*>(stream)->Seek(offset, static_cast<VoSeekOrigin>(origin));
            return static_cast<VoStream*>(stream)->GetPosition();
        });
    },
    [](void* target, sf_count_t count, void* stream) -> sf_count_t {
        return VoGuarded("", sf_count_t{0}, [&] {
            const std::span bytes(static_cast<std::byte*>(target), static_cast<std::size_t>(count));
            return static_cast<sf_count_t>(static_cast<VoStream*>(stream)->Read(bytes));
        });
    },
    [](const void*, sf_count_t, void*) -> sf_count_t { return 0; },
    [](void* stream) -> sf_count_t {
        return VoGuarded("", sf_count_t{-1}, [&] { return static_cast<VoStream*>(stream)->GetPosition(); });
    },
};

/// Reads to the end, whatever length the file claims.
VoSound ReadFrames(SNDFILE* file, const SF_INFO& info) {
    constexpr std::size_t kFramesAtOnce = 1 << 16;
    VoSound sound;
    sound.sampleRate = info.samplerate;
    sound.channels.resize(static_cast<std::size_t>(info.channels));
    std::vector<float> interleaved(kFramesAtOnce * sound.channels.size());
    while (const auto frames =
               static_cast<std::size_t>(sf_readf_float(file, interleaved.data(), kFramesAtOnce))) {
        VoCheckWaveLength(info.channels, sound.GetLength() + static_cast<double>(frames));
        for (std::size_t channel = 0; channel < sound.channels.size(); ++channel)
            for (std::size_t frame = 0; frame < frames; ++frame)
                sound.channels[channel].push_back(interleaved[frame * sound.channels.size() + channel]);
    }
    return sound;
}

} // namespace

VoSound VoReadSoundFile(const std::string& name) {
    const std::string path = name == "-" ? "/dev/stdin" : name;
    std::unique_ptr<VoStream> stream;
    std::error_code error;
    const bool isPipe = std::filesystem::is_other(path, error);
    if (isPipe)
        stream = std::make_unique<VoMemoryStream>(ReadPipe(path));
    else
        stream = std::make_unique<VoFileStream>(VoString::FromUTF8(path), VoOpenMode::kRead);

    SF_INFO info{};
    const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(
        sf_open_virtual(&kStreamAccess, SFM_READ, &info, stream.get()), sf_close);
    if (file)
        return ReadFrames(file.get(), info);
    if (isPipe)
        VoThrow(VoFormat("What comes from \"{0}\" is no sound file.", VoString::FromUTF8(name)), kVoBadData);
    try {
        const VoSampleBuffer sound = VoLoadAudioFile(VoString::FromUTF8(path));
        return {sound, sound.GetSampleRate()};
    } catch (const VoException&) {
        VoThrow(VoFormat("\"{0}\" can't be read as sound. Convert it to WAVE or FLAC first.",
                         VoString::FromUTF8(name)),
                kVoBadData);
    }
}
