/*
 * Tests how a command line is split into arguments and options, how numbers in options are
 * checked, how plug-ins are found by name, and that a wave file gives back the samples written to
 * it. The command line tests share one table of options and one parsing helper, while the others
 * stand alone.
 */
#include "audio/files/audio_file.h"
#include "core/error/exception.h"
#include "host/command_line.h"
#include "host/session.h"
#include "host/wave_file.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

namespace {

// A null value name marks an option that takes no value, so the word after --raw is read on its
// own.
constexpr VoOption kOptions[] = {
    {"--set", "ID=NUMBER", ""}, {"--tail", "SECONDS", ""}, {"--raw", nullptr, ""}};
constexpr VoCommand kCommand = {"process", "IN [OUT]", "", kOptions, nullptr};

VoCommandLine Parse(const std::vector<const char*>& arguments) {
    return VoCommandLine(kCommand, arguments);
}

TEST(CommandLine, ReadsOptionsAnywhere) {
    const VoCommandLine line = Parse(
        {"--set", "a=-1", "in.wav", "--raw", "--tail", "3", "out.wav", "--set", "b=--raw", "--tail", "0.5"});
    EXPECT_EQ(line.GetArguments(), (std::vector<std::string>{"in.wav", "out.wav"}));
    EXPECT_EQ(line.GetOptions().at(3), std::pair(std::string("--set"), std::string("b=--raw")));
    EXPECT_TRUE(line.Has("--raw"));
    // The earlier 3 lies outside 0 to 1 and must not cause an error, because the later --tail
    // replaces it.
    EXPECT_EQ(line.GetNumber("--tail", 0.0, 0.0, 1.0), 0.5) << "the last one counts";
    EXPECT_EQ(line.GetNumber("--block", 512, 1, 1024), 512);
}

TEST(CommandLine, RefusesWhatTheCommandDoesntTake) {
    const std::vector<std::vector<const char*>> wrong = {
        {}, {"in", "out", "more"}, {"in", "--pitch", "2"}, {"in", "--tail"}, {"--raw"}};
    for (const auto& arguments : wrong)
        EXPECT_THROW(Parse(arguments), VoException) << arguments.size();
    for (const char* number : {"2", "nan", "0.5x", "", "-1"})
        EXPECT_THROW(Parse({"in", "--tail", number}).GetNumber("--tail", 0.0, 0.0, 1.0), VoException)
            << number;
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
    // 1.5 is beyond full scale and -1e-20 would round to zero in integer samples, so the exact
    // comparison below needs a file with floating-point samples.
    sound[0][0] = 1.5f;
    sound[1][4999] = -1e-20f;
    sound[2][100] = 0.1f;
    VoWriteWaveFile(path, {sound, 22050});
    const VoSampleBuffer read = VoLoadAudioFile(path);
    ASSERT_EQ(read.GetChannelCount(), 3);
    ASSERT_EQ(read.GetLength(), 5000);
    EXPECT_EQ(read.GetSampleRate(), 22050);
    for (int channel = 0; channel < 3; ++channel)
        EXPECT_TRUE(std::equal(sound[channel], sound[channel] + 5000, read[channel]));
}

} // namespace
