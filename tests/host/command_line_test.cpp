#include "audio/files/audio_file.h"
#include "core/error/exception.h"
#include "host/command_line.h"
#include "host/session.h"
#include "host/wave_file.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

namespace {

VoCommandLine Parse(std::vector<const char*> arguments) {
    arguments.insert(arguments.begin(), "vohost");
    return VoParseCommandLine(static_cast<int>(arguments.size()), arguments.data());
}

TEST(CommandLine, ReadsOptionsAnywhere) {
    const VoCommandLine line = Parse({"process", "--set", "delay=-0.25", "Delay", "in.wav", "--block", "64",
                                      "out.wav", "--text", "feedback=-6 dB"});
    EXPECT_EQ(line.names, (std::vector<std::string>{"Delay", "in.wav", "out.wav"}));
    EXPECT_EQ(line.block, 64);
    EXPECT_EQ(line.numbers.at(0).second, -0.25);
    EXPECT_EQ(line.texts.at(0).second, "-6 dB");
}

TEST(CommandLine, RefusesWhatItCantCarryOut) {
    const std::vector<std::vector<const char*>> wrong = {
        {"dance"},
        {"info"},
        {"list", "--block", "64"},
        {"process", "Delay", "in.wav"},
        {"process", "Delay", "in.wav", "out.wav", "--pitch", "2"},
        {"process", "Delay", "in.wav", "out.wav", "--block"},
        {"process", "Delay", "in.wav", "out.wav", "--block", "0"},
        {"process", "Delay", "in.wav", "out.wav", "--tail", "nan"},
        {"process", "Delay", "in.wav", "out.wav", "--set", "delay"},
        {"process", "Delay", "in.wav", "out.wav", "--set", "delay=1x"},
    };
    for (const auto& arguments : wrong)
        EXPECT_THROW(Parse(arguments), VoException) << arguments.front() << " … " << arguments.back();
}

TEST(CommandLine, FindsPluginsByBothNames) {
    EXPECT_STREQ(VoFindPlugin("vodelay").shortName, "Delay");
    EXPECT_STREQ(VoFindPlugin("GRAPHICALEQUALIZER").shortName, "GraphicalEqualizer");
    EXPECT_THROW(VoFindPlugin(""), VoException);
}

TEST(WaveFile, KeepsEverySample) {
    const VoTemporaryFolder folder;
    const VoString path = VoString::FromUTF8((folder / "sound.wav").string());
    VoSampleBuffer sound;
    sound.SetFormat(3, 22050, 5000, true);
    sound[0][0] = 1.5f;
    sound[1][4999] = -1e-20f;
    sound[2][100] = 0.1f;
    VoWriteWaveFile(path, sound, 22050);
    const VoSampleBuffer read = VoLoadAudioFile(path);
    ASSERT_EQ(read.GetChannelCount(), 3);
    ASSERT_EQ(read.GetLength(), 5000);
    EXPECT_EQ(read.GetSampleRate(), 22050);
    for (int channel = 0; channel < 3; ++channel)
        EXPECT_TRUE(std::equal(sound[channel], sound[channel] + 5000, read[channel]));
}

} // namespace
