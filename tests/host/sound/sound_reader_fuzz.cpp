#include "core/error/exception.h"
#include "host/sound/sound_reader.h"
#include "support/temporary_folder.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <sndfile.h>
#include <span>
#include <vector>

namespace {

constexpr int kFormats[] = {
    SF_FORMAT_WAV | SF_FORMAT_PCM_16,   SF_FORMAT_WAV | SF_FORMAT_FLOAT,
    SF_FORMAT_WAV | SF_FORMAT_MS_ADPCM, SF_FORMAT_WAVEX | SF_FORMAT_PCM_24,
    SF_FORMAT_W64 | SF_FORMAT_PCM_32,   SF_FORMAT_RF64 | SF_FORMAT_PCM_16,
    SF_FORMAT_AIFF | SF_FORMAT_PCM_24,  SF_FORMAT_AU | SF_FORMAT_ULAW,
    SF_FORMAT_CAF | SF_FORMAT_ALAC_16,  SF_FORMAT_FLAC | SF_FORMAT_PCM_16,
    SF_FORMAT_OGG | SF_FORMAT_VORBIS,   SF_FORMAT_SVX | SF_FORMAT_PCM_16,
    SF_FORMAT_VOC | SF_FORMAT_PCM_U8,   SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III,
};

/// Creates a short sound file in each format, and returns the contents of all files.
std::vector<std::string> CreateSoundFiles(const std::string& path) {
    std::vector<std::string> files;
    for (const int format : kFormats) {
        SF_INFO info{0, 44100, 2, format, 0, 0};
        info.channels = sf_format_check(&info) ? 2 : 1; // libsndfile writes some formats only in mono
        SNDFILE* const file = sf_open(path.c_str(), SFM_WRITE, &info);
        if (!file)
            continue;
        std::vector<float> sound(4000);
        for (std::size_t i = 0; i < sound.size(); ++i)
            sound[i] = std::sin(static_cast<float>(i) * 0.05F);
        sf_writef_float(file, sound.data(), 2000);
        sf_close(file);
        files.push_back(ReadWholeFile(path));
    }
    return files;
}

} // namespace

/// Ignores memory leaks of libsndfile and libvorbis, which they have with damaged files.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libvorbis\nleak:libsndfile\n";
}

/// Reads a sound file in which the end is missing and some bytes have random values.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const VoTemporaryFolder folder;
    static const std::string path = folder / "sound.wav";
    static const std::vector<std::string> files = CreateSoundFiles(path);
    if (size < 3)
        return 0;
    std::string content = files[data[0] % files.size()];
    if (size % 2 == 0) // recordings of web radio contain several sounds, one after the other
        content += files[data[2] % files.size()];
    content.resize(content.size() * (256U - data[1]) / 256);
    // Most of the changed bytes are in the header, where errors have the greatest effect.
    for (std::size_t i = 2; i + 3 <= size && !content.empty(); i += 3)
        content[(data[i] + (data[i + 1] > 200 ? data[i + 1] * 256U : 0U)) % content.size()] =
            static_cast<char>(data[i + 2]);
    WriteWholeFile(path, content);
    try {
        VoReadSoundFile(path);
    } catch (const VoException&) {
    }
    return 0;
}
