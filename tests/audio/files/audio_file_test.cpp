#include "audio/files/audio_file.h"
#include "support/expect_error.h"
#include "support/temporary_folder.h"

namespace {

class AudioFile : public testing::Test {
protected:
    VoString GetPath(const std::string& name) const { return ToVoPath(folder_ / name); }

    VoTemporaryFolder folder_;
};

} // namespace

TEST_F(AudioFile, ExtensionDeterminesTheFormat) {
    const struct {
        const char* name;
        const char* detail;
    } cases[] = {
        {"a.WAV", "No WAVe header found."}, {"a.Mp3", "Error initializing MPEG decoder."},
        {"a.vaf", "No VAF header found."},  {"a.mp3.aiff", "No VAF header found."},
        {"wav", "No VAF header found."},
    };
    for (const auto& [name, detail] : cases) {
        WriteWholeFile(folder_ / name, "x");
        ExpectError([&, &file = name] { VoLoadAudioFile(GetPath(file)); },
                    std::string("Invalid file contents. ") + detail, kVoBadData);
    }
}

TEST_F(AudioFile, RejectsHugeFilesWithoutSound) {
    // These sparse files of 1 TB need hardly any disk space. The WAVE file contains billions of empty chunks.
    for (const auto& [name, detail] :
         {std::pair{"a.wav", "No chunk identifier found."}, {"a.mp3", "Error initializing MPEG decoder."}}) {
        WriteWholeFile(folder_ / name, std::string(name) == "a.wav" ? "RIFF....WAVE" : "");
        std::filesystem::resize_file(folder_ / name, std::uintmax_t{1} << 40);
        ExpectError([&, &file = name] { VoLoadAudioFile(GetPath(file)); },
                    std::string("Invalid file contents. ") + detail, kVoBadData);
    }
}
