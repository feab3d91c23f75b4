#include "audio/files/audio_file.h"
#include "audio/files/copy_file.h"
#include "support/expect_error.h"
#include "support/temporary_folder.h"

namespace {

class AudioFile : public testing::Test {
protected:
    VoString GetPath(const std::string& name) const { return VoString::FromUTF8((folder_ / name).string()); }

    VoTemporaryFolder folder_;
};

} // namespace

TEST_F(AudioFile, TheExtensionNamesTheFormat) {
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

TEST_F(AudioFile, CopiesReplaceWhatWasThere) {
    const std::string content(100'000, 'a');
    WriteWholeFile(folder_ / "original", content);
    WriteWholeFile(folder_ / "copy", "old");
    VoCopyFile(GetPath("original"), GetPath("copy"));
    EXPECT_EQ(ReadWholeFile(folder_ / "copy"), content);
    EXPECT_THROW(VoCopyFile(GetPath("missing"), GetPath("copy")), VoException);
    EXPECT_EQ(ReadWholeFile(folder_ / "copy"), content);
}

TEST_F(AudioFile, AFileCopiedOntoItselfStaysTheSameFile) {
    WriteWholeFile(folder_ / "original", "sound");
    std::filesystem::create_hard_link(folder_ / "original", folder_ / "other name");
    VoCopyFile(GetPath("original"), GetPath("other name"));
    VoCopyFile(GetPath("original"), GetPath("./original"));
    EXPECT_EQ(ReadWholeFile(folder_ / "original"), "sound");
    EXPECT_TRUE(std::filesystem::equivalent(folder_ / "original", folder_ / "other name"));
}
