/*
 * Builds sound files byte by byte or through the project's own writer, reads them back and checks
 * samples, lengths, warnings and error messages. MakeWave claims a length in the header that is
 * independent of the two frames behind it, so it yields intact, cut and unfinished files, and
 * ExpectWave knows the values it stores. Named pipes give input of unknown size; a thread feeds
 * them because opening one end waits for the other. The last tests run clicks through an equalizer
 * and compare its raw output with the output after its delay is removed.
 */
#include "host/sound_file.h"

#include "host/session.h"
#include "host/wave_file.h"
#include "support/binary_text.h"
#include "support/expect_error.h"
#include "support/temporary_folder.h"
#include "support/xml_text.h"

#include <limits>
#include <sys/stat.h>
#include <thread>

namespace {

// Gives the lowest bytes of the value, least significant first, as RIFF stores them: Number(96000,
// 4) is 00 77 01 00. More than 8 bytes would shift too far.
std::string Number(std::uint64_t value, std::size_t bytes) {
    std::string text;
    for (std::size_t i = 0; i < bytes; ++i)
        text += static_cast<char>(value >> 8 * i);
    return text;
}

/// Two frames of whole numbers: in channel c the values c / 16 and -c / 16.
std::string MakeWave(unsigned channels, unsigned bits, std::uint32_t claimedLength) {
    const unsigned frame = channels * bits / 8;
    // The header takes 44 bytes, with the sample rate at offset 24. Tests below cut and patch the
    // text at such offsets.
    std::string wave = "RIFF" + Number(claimedLength, 4) + "WAVEfmt " + Number(16, 4) + Number(1, 2) +
                       Number(channels, 2) + Number(96000, 4) + Number(96000 * frame, 4) + Number(frame, 2) +
                       Number(bits, 2) + "data" + Number(claimedLength, 4);
    // Full scale is 1 << (bits - 1), so a shift by bits - 5 gives channel / 16: with 16 bits,
    // channel 1 stores 2048 of 32768. Negative values wrap to two's complement in the unsigned
    // cast. Channel 15 is the highest that fits.
    for (const int sign : {1, -1})
        for (unsigned channel = 0; channel < channels; ++channel)
            wave +=
                Number(static_cast<std::uint64_t>(sign * (std::int64_t{channel} << (bits - 5))), bits / 8);
    return wave;
}

void ExpectWave(const VoSound& sound, int channels) {
    EXPECT_EQ(sound.sampleRate, 96000);
    ASSERT_EQ(sound.GetChannelCount(), channels);
    ASSERT_EQ(sound.GetLength(), 2);
    // Sixteenths are exact in binary, so no tolerance is needed.
    for (std::size_t i = 0; i < sound.channels.size(); ++i)
        EXPECT_EQ(sound.channels[i], (std::vector{static_cast<float>(i) / 16, static_cast<float>(i) / -16}));
}

TEST(SoundFile, ReadsWaveAsRecordingToolsWriteIt) {
    const VoTemporaryFolder folder;
    for (const auto& [channels, bits] : {std::pair{1, 16}, {2, 24}, {12, 32}}) {
        // channels * bits / 4 is the size of two frames, such as 96 bytes for 12 channels of 32
        // bits, so this header tells the truth.
        WriteWholeFile(folder / "take.wav",
                       MakeWave(channels, bits, static_cast<unsigned>(channels * bits / 4)));
        ExpectWave(VoReadSoundFile((folder / "take.wav").string()), channels);
    }
}

TEST(SoundFile, ReadsPipesWhoseLengthNobodyKnewAtTheStart) {
    const VoTemporaryFolder folder;
    const std::string pipe = (folder / "pipe").string();
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    // None of these is the real length of 12 bytes. The reader must go on to the end of the pipe
    // and still find two frames.
    for (const std::uint32_t claimed : {0xFFFFFFFFu, 0x7FFFF000u, 0u}) {
        // The thread is joined at the end of the pass, after the read, so two writers never share
        // the pipe.
        const std::jthread recorder([&] { WriteWholeFile(pipe, MakeWave(2, 24, claimed)); });
        ExpectWave(VoReadSoundFile(pipe), 2);
    }
    // What follows a sound of a known length isn't heard.
    const std::jthread recorder([&] { WriteWholeFile(pipe, MakeWave(2, 24, 12) + "LIST" + Number(0, 4)); });
    ExpectWave(VoReadSoundFile(pipe), 2);
}

TEST(SoundFile, ReadsWhatARecorderLeftAndSaysSo) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "take.wav").string();
    const std::string ends = "\"" + path + "\" ends before its header says: it is read as far as it goes.",
                      isOpen =
                          "The header of \"" + path + "\" was never finished: it is read as far as it goes.";
    const std::string whole = MakeWave(2, 24, 12);
    // A data length of 0 is judged together with the RIFF length. There, 36 covers the header
    // alone, yet samples follow, so the file is unfinished. 44 also covers the 8 bytes of LIST, so
    // the sound is really empty and needs no warning.
    const struct {
        std::string content, warning;
        int frames = 2;
    } cases[] = {
        {whole, ""},
        {whole + "LIST" + Number(0, 4), ""},
        {MakeWave(2, 24, 24), ends},
        {MakeWave(2, 24, 0), isOpen},
        {MakeWave(2, 24, 0xFFFFFFFF), isOpen},
        {whole.substr(0, 4) + Number(36, 4) + MakeWave(2, 24, 0).substr(8), isOpen},
        // Nothing was recorded; what follows is no sound.
        {whole.substr(0, 4) + Number(44, 4) + MakeWave(2, 24, 0).substr(8, 36) + "LIST" + Number(0, 4), "",
         0},
    };
    for (const auto& [content, warning, frames] : cases) {
        SCOPED_TRACE(warning);
        WriteWholeFile(path, content);
        VoSoundReader file(path);
        VoSound sound;
        file.Read(sound, 1000);
        EXPECT_EQ(file.GetWarning().ToUTF8(), warning);
        EXPECT_EQ(file.GetLength(), frames);
        if (frames > 0)
            ExpectWave(sound, 2);
    }
    // Where only the end tells.
    const std::string pipe = (folder / "pipe").string();
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    const std::jthread sender([&] { WriteWholeFile(pipe, MakeWave(2, 24, 24)); });
    VoSoundReader file(pipe);
    VoSound sound;
    // The header promises four frames and two arrive. The warning is checked after this read,
    // which has met the end of the pipe.
    file.Read(sound, 1000);
    ExpectWave(sound, 2);
    EXPECT_FALSE(file.GetWarning().IsEmpty());
}

TEST(SoundFile, TellsPipesOfMoreThanFourGigabytes) {
    const VoTemporaryFolder folder;
    const std::string pipe = (folder / "pipe").string();
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    // These 1,728,000,000 frames fit into 32 bits, but their bytes don't: 16-bit stereo would
    // already take 6.9 GB.
    constexpr std::int64_t kTenHours = std::int64_t{36000} * 48000;
    const std::jthread writer(
        [&] { VoWaveWriter(pipe, 2, 48000, kTenHours).Write(VoSound(VoSampleBuffer(), 1)); });
    EXPECT_EQ(VoSoundReader(pipe).GetLength(), kTenHours);
}

TEST(SoundFile, SaysWhatIsNoSound) {
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "letter.wav", "Dear listener");
    const std::string letter = (folder / "letter.wav").string();
    const std::string message =
        "\"" + letter + "\" can't be read as sound. Convert it to WAVE or FLAC first.";
    ExpectError([&] { VoReadSoundFile(letter); }, message, kVoBadData);
    EXPECT_THROW(VoReadSoundFile((folder / "missing.wav").string()), VoException);
    std::string fast = MakeWave(1, 16, 4);
    // Offset 24 is the sample rate. The new value is the largest that a signed 32-bit number
    // holds.
    fast.replace(24, 4, Number(2147483647, 4));
    WriteWholeFile(letter, fast);
    ExpectError([&] { VoReadSoundFile(letter); },
                "\"" + letter + "\" is damaged: no sound has 2147483647 samples a second.", kVoBadData);
    ExpectError([] { VoReadSoundFile("/dev/null"); }, "What comes from \"/dev/null\" is no sound file.",
                kVoBadData);
}

TEST(SoundFile, KeepsEverySampleThatIsOne) {
    const VoTemporaryFolder folder;
    VoSound sound;
    sound.sampleRate = 22050;
    sound.channels.assign(11, std::vector<float>(5000));
    // Values beyond full scale and very close to zero must come back exactly, neither clipped nor
    // rounded.
    sound.channels[0][0] = 1.5f;
    sound.channels[1][4999] = -1e-20f;
    sound.channels[10][100] = 0.1f;
    sound.channels[2][7] = -1e5f;
    VoWriteWaveFile(folder / "sound.wav", sound);
    VoSound damaged = sound; // for which 16-bit samples are taken that claim to be floating point
    damaged.channels[3] = std::vector<float>(5000, 1e38f);
    damaged.channels[4][9] = std::numeric_limits<float>::quiet_NaN();
    VoWriteWaveFile(folder / "damaged.wav", damaged);
    // Equality with the undamaged sound means that the channel of 1e38 and the NaN are read as
    // zeros. A NaN left in place would fail, as it equals nothing.
    EXPECT_EQ(VoReadSoundFile((folder / "damaged.wav").string()).channels, sound.channels);
    const VoSound read = VoReadSoundFile((folder / "sound.wav").string());
    EXPECT_EQ(read.sampleRate, 22050);
    EXPECT_EQ(read.channels, sound.channels);
}

TEST(ProcessSound, TakesOutWhatAnEffectHoldsBack) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    // The effect delays by more than the 10 frames that follow the click, so the raw output loses
    // it past the end.
    constexpr std::size_t kFrames = 20000, kClick = 19990;
    for (const bool isRaw : {false, true}) {
        const auto equalizer = VoCreatePlugin(library, VoFindPlugin("GraphicalEqualizer"));
        VoSound sound;
        sound.channels.assign(10, std::vector<float>(kFrames));
        for (auto& channel : sound.channels)
            channel[kClick] = 1.0f;
        VoProcessSound(*equalizer, sound, {.isRaw = isRaw});
        ASSERT_EQ(sound.GetLength(), static_cast<int>(kFrames));
        EXPECT_NEAR(sound.channels[0][kClick], isRaw ? 0.0f : 1.0f, 1e-3f);
    }
}

TEST(ProcessSound, GivesEverySampleAsTheEffectDidThoughItRingsBeforeTheSound) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    const VoPluginListing& listing = VoFindPlugin("GraphicalEqualizer");
    const auto play = [&](bool isRaw) {
        const auto equalizer = VoCreatePlugin(library, listing);
        VoXMLItem settings = ItemOf(listing.audibleSettings);
        equalizer->Call(kVoLoadSettings, &settings);
        VoSound sound;
        sound.channels.assign(1, std::vector<float>(20000));
        sound.channels[0][20] = 1.0f;
        VoProcessSound(*equalizer, sound, {.isRaw = isRaw});
        return sound.channels[0];
    };
    const std::vector<float> raw = play(true), sound = play(false);
    // Raw frame 6144 belongs to frame 0 of the sound. Something audible one frame earlier proves
    // that the effect rings before the start, which is the case to test.
    EXPECT_GT(std::abs(raw[6143]), 0.01f);
    // The raw index ends at 16143, within the 20000 frames.
    for (std::size_t i = 0; i < 10000; ++i)
        ASSERT_EQ(sound[i], raw[6144 + i]) << i;
}

} // namespace
