/*
 * Loads files from disk through `VoLoadAudioFile` and checks which decoder gets them and how it
 * fails. Each test writes its files into the temporary folder of the fixture, which exists once
 * per test. The error details differ between decoders, so they also reveal which one was chosen.
 */
#include "audio/files/audio_file.h"
#include "support/binary_text.h"
#include "support/expect_error.h"
#include "support/fake_free_memory.h"
#include "support/temporary_folder.h"

namespace {

class AudioFile : public testing::Test {
protected:
    VoString GetPath(const std::string& name) const { return ToVoPath(folder_ / name); }

    VoTemporaryFolder folder_;
};

} // namespace

// Upper and lower case don't matter, and only the last extension counts. Other names, even "wav"
// without a dot, are treated as VAF files. The content "x" is invalid in each format, so loading
// has to fail.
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
        // The name is captured under a new name because some compilers don't let lambdas capture
        // structured bindings directly.
        ExpectError([&, &file = name] { VoLoadAudioFile(GetPath(file)); },
                    std::string("Invalid file contents. ") + detail, kVoBadData);
    }
}

TEST_F(AudioFile, RejectsHugeFilesWithoutSound) {
    // These sparse files of 1 TB need hardly any disk space. The WAVE file contains billions of empty chunks.
    for (const auto& [name, detail] :
         {std::pair{"a.wav", "No chunk identifier found."}, {"a.mp3", "Error initializing MPEG decoder."}}) {
        // The name is converted to a string because `==` on two character pointers would compare
        // addresses.
        WriteWholeFile(folder_ / name, std::string(name) == "a.wav" ? "RIFF....WAVE" : "");
        std::filesystem::resize_file(folder_ / name, std::uintmax_t{1} << 40);
        ExpectError([&, &file = name] { VoLoadAudioFile(GetPath(file)); },
                    std::string("Invalid file contents. ") + detail, kVoBadData);
    }
}

TEST_F(AudioFile, RefusesSoundsThatDontFitIntoTheFreeMemory) {
    // The 600,000 zero bytes are 150,000 VAF samples of 32 bits. The WAVE file declares only half
    // of these bytes as its data, which gives the same number of 16-bit samples.
    constexpr int kFrames = 150'000;
    // The header stands for layer 3 with 128 kbit/s at 44.1 kHz, so a frame has 417 bytes and 1152
    // samples. 100 frames give 115,200 samples.
    const std::string samples(kFrames * 4, '\0'), silentFrame = "\xFF\xFB\x90\xC4" + std::string(413, '\0');
    std::string mpeg;
    for (int i = 0; i < 100; ++i)
        mpeg += silentFrame;
    // The same bit rate at 48 kHz makes the frame 384 bytes long.
    const std::string frameWithOtherRate = "\xFF\xFB\x94\xC4" + std::string(380, '\0');
    // A format of one channel with 16 bits
    WriteWholeFile(folder_ / "a.wav", "RIFF....WAVEfmt " + ToBinary(16, 0x10001, 44100, 88200, 0x100002) +
                                          "data" + ToBinary(kFrames * 2) + samples);
    WriteWholeFile(folder_ / "a.vaf", "VAF1" + std::string(32, '\0') + ToBinary(44100, 1, kFrames, 1.0F) +
                                          std::string(8, '\0') + samples);
    WriteWholeFile(folder_ / "a.mp3", mpeg);
    WriteWholeFile(folder_ / "two rates.mp3", mpeg + frameWithOtherRate + frameWithOtherRate);
    for (const char* const name : {"a.wav", "a.vaf", "a.mp3", "two rates.mp3"}) {
        SCOPED_TRACE(name);
        // Loading must work with the real amount of memory first, which proves that the later
        // error isn't caused by the file. The replacement therefore starts after this line and has
        // to end with each pass of the loop.
        EXPECT_GT(VoLoadAudioFile(GetPath(name)).GetLength(), 100'000);
        const FakeFreeMemory memory("MemAvailable: 500 kB\n", "");
        if (!memory.IsMounted())
            GTEST_SKIP() << "only the root user can replace /proc/meminfo";
        ExpectError([&] { VoLoadAudioFile(GetPath(name)); }, "Out of memory.");
    }
}
