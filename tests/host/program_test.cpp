#include "audio/dsp/sample_buffer.h"
#include "host/sound_reader.h"
#include "host/wave_writer.h"
#include "platform/file.h"
#include "support/environment.h"
#include "support/refused_call.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <sndfile.h>
#include <sys/stat.h>
#include <termios.h>
#include <thread>
#include <tuple>
#include <unistd.h>
#include <vector>

namespace {

/// The command line as its users know it, in a folder of its own.
class Program : public testing::Test {
protected:
    Program() {
        VoSampleBuffer sound;
        sound.SetFormat(2, 44100, 1000, true);
        for (const char* name : {"in.wav", "a\\b {0} ß.wav"})
            VoWriteWaveFile(folder_ / name, {sound, 44100});
    }

    /// Answers the exit status; what the program complains of is in `complaint_`.
    int Run(const std::string& arguments) {
        const std::string command =
            "cd '" + folder_.GetPath().string() + "' && " + program_ + " " + arguments + " 2>complaint";
        const int status = std::system(command.c_str());
        complaint_ = ReadWholeFile(folder_ / "complaint");
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

    void WriteNoise(int frames) {
        VoSampleBuffer sound;
        sound.SetFormat(2, 44100, frames, true);
        for (int i = 0; i < frames; ++i)
            sound[i % 2][i] = static_cast<float>(i * 7919 % 1000) / 1000.0f;
        VoWriteWaveFile(folder_ / "in.wav", {sound, 44100});
    }

    /// What a recorder sends that goes on as long as in.wav.
    void WriteLiveSound() {
        std::string live = ReadWholeFile(folder_ / "in.wav");
        for (const std::size_t size : {std::size_t{4}, live.find("data") + 4})
            live.replace(size, 4, "\xFF\xFF\xFF\xFF"); // which nobody knows yet
        WriteWholeFile(folder_ / "live.wav", live);
    }

    const std::string program_ =
        "'" + (std::filesystem::path(VO_LIBRARY_PATH).parent_path() / "vohost").string() + "'";
    VoTemporaryFolder folder_;
    std::string complaint_;
};

TEST_F(Program, TakesFilesOfAnyName) {
    EXPECT_EQ(Run(R"(process Delay 'a\b {0} ß.wav' 'c\d.wav' --save ./s.xml)"), 0) << complaint_;
    EXPECT_EQ(ReadWholeFile(folder_ / "c\\d.wav"), ReadWholeFile(folder_ / "in.wav"));
    EXPECT_TRUE(std::filesystem::exists(folder_ / "s.xml"));
}

TEST_F(Program, HandsSoundOnFromOneEffectToTheNext) {
    WriteNoise(100'000);
    const std::string next = " | " + program_ + " process GraphicalEqualizer - ";
    EXPECT_EQ(Run("process Delay in.wav half.wav --tail 1"), 0) << complaint_;
    EXPECT_EQ(Run("process GraphicalEqualizer half.wav whole.wav"), 0) << complaint_;
    EXPECT_EQ(Run("process Delay in.wav - --tail 1" + next + "handed.wav"), 0) << complaint_;
    EXPECT_EQ(complaint_, "");
    EXPECT_EQ(Run("process Delay - - --tail 1 <in.wav" + next + "- | cat >caught.wav"), 0) << complaint_;
    const std::string process = program_ + " process GraphicalEqualizer - ";
    EXPECT_EQ(Run("list >/dev/null; cat half.wav half.wav | { " + process + "first.wav; " + process +
                  "second.wav; }"),
              0)
        << complaint_;
    for (const char* file : {"handed.wav", "caught.wav", "first.wav", "second.wav"})
        EXPECT_TRUE(ReadWholeFile(folder_ / file) == ReadWholeFile(folder_ / "whole.wav")) << file;
    // A pipe that ends too early promised more than there is.
    EXPECT_EQ(Run("list >/dev/null; head -c 400000 in.wav >cut.wav; " + program_ +
                  " process Delay cut.wav file.wav; cat cut.wav | " + program_ + " process Delay - pipe.wav"),
              0)
        << complaint_;
    EXPECT_TRUE(ReadWholeFile(folder_ / "pipe.wav") == ReadWholeFile(folder_ / "file.wav"));
}

TEST_F(Program, HandsOnWhatAPipeHasBroughtSoFar) {
    WriteNoise(100'000);
    ASSERT_EQ(mkfifo((folder_ / "heard").c_str(), 0600), 0);
    // The sender goes on only when the first part has come out.
    EXPECT_EQ(Run("list >/dev/null; { head -c 50000 in.wav; timeout 20 cat heard || touch late;"
                  " tail -c +50001 in.wav; } | " +
                  program_ + " process Analyzer - - | { head -c 40000 >out.wav; : >heard; cat >>out.wav; }"),
              0);
    EXPECT_FALSE(std::filesystem::exists(folder_ / "late"));
    EXPECT_TRUE(ReadWholeFile(folder_ / "out.wav") == ReadWholeFile(folder_ / "in.wav"));
    // There are readers of pipes that judge by the first piece. This effect holds back what came before the pause.
    EXPECT_EQ(Run("list >/dev/null; { head -c 6000 in.wav; sleep 0.2; tail -c +6001 in.wav; } | " + program_ +
                  " process GraphicalEqualizer - - | { dd bs=65536 count=1 of=first.wav; cat >/dev/null; }"),
              0);
    EXPECT_GT(std::filesystem::file_size(folder_ / "first.wav"), 100U);
}

TEST_F(Program, SaysWhatAnEffectLeavesOut) {
    WriteNoise(10'000);
    VoSound mono;
    mono.channels.assign(1, std::vector<float>(10'000, 0.5F));
    VoWriteWaveFile(folder_ / "mono.wav", mono);
    WriteWholeFile(folder_ / "bass",
                   R"(<settings halfgain="0"><graph><point x="1.8" y="12" q="1"/></graph></settings>)");
    WriteWholeFile(
        folder_ / "offset",
        R"(<settings><graph><Point fixed="1" y="0.3"/><Point fixed="1" x="1" y="1"/></graph></settings>)");
    const std::pair<const char*, const char*> cases[] = {
        {"Delay in.wav", "The effect still sounded at the end: --tail lets it sound longer.\n"},
        {"Delay in.wav --tail 0.1", "The effect still sounded at the end: --tail lets it sound longer.\n"},
        {"Delay in.wav --tail 2", ""},
        {"BandPass in.wav", ""},
        {"Equalizer mono.wav --load bass", ""},
        {"WaveShaper in.wav --load offset", ""},
        {"Autopan in.wav", ""},
        {"Autopan mono.wav", "VoAutopan works between two channels: a mono sound stays as it is.\n"},
    };
    for (const auto& [arguments, complaint] : cases) {
        EXPECT_EQ(Run(std::string("process ") + arguments + " out.wav"), 0);
        EXPECT_EQ(complaint_, complaint) << arguments;
    }
}

TEST_F(Program, LeavesTheOldSoundWhenOneFromAFileFails) {
    SF_INFO info{0, 44100, 2, SF_FORMAT_OGG | SF_FORMAT_VORBIS, 0, 0};
    SNDFILE* const file = sf_open((folder_ / "one.ogg").c_str(), SFM_WRITE, &info);
    sf_writef_float(file, std::vector<float>(200'000, 0.1F).data(), 100'000);
    sf_close(file);
    const std::string old = ReadWholeFile(folder_ / "in.wav");
    EXPECT_EQ(Run("list >/dev/null; cat one.ogg one.ogg >radio.ogg; ulimit -f 1000; " + program_ +
                  " process Delay radio.ogg in.wav"),
              1);
    EXPECT_TRUE(ReadWholeFile(folder_ / "in.wav") == old) << complaint_;
}

TEST_F(Program, FinishesALiveRecordingThatIsStopped) {
    WriteNoise(100'000);
    EXPECT_EQ(Run("process Delay in.wav whole.wav --tail 1 --set delay=0.1"), 0) << complaint_;
    WriteLiveSound();
    ASSERT_EQ(mkfifo((folder_ / "pipe").c_str(), 0600), 0);
    for (const char* recorder : {"kill $recorder", "true # it goes on"}) {
        SCOPED_TRACE(recorder);
        WriteWholeFile(folder_ / "stop", recorder);
        EXPECT_EQ(
            Run("list >/dev/null; { cat live.wav; exec sleep 60; } >pipe & recorder=$!; " + program_ +
                " process Delay pipe take.wav --tail 1 --set delay=0.1 --save take.xml 2>said & host=$!;"
                " until grep -q Delay said; do sleep 0.01; done; kill -HUP $host; kill $host; . ./stop;"
                " wait $host; result=$?; kill -9 $recorder 2>/dev/null; exit $result"),
            0);
        EXPECT_TRUE(ReadWholeFile(folder_ / "take.wav") == ReadWholeFile(folder_ / "whole.wav"));
        for (const char* file : {"take.wav", "take.xml", "said"})
            EXPECT_TRUE(std::filesystem::remove(folder_ / file)) << file;
    }
    // Nobody reads what it says.
    Run("list >/dev/null; cat live.wav | " + program_ +
        " process Delay - unheard.wav --set delay=0.1 2>&1 | true");
    EXPECT_TRUE(std::filesystem::exists(folder_ / "unheard.wav"));
    EXPECT_EQ(Run("list >/dev/null; ulimit -f 1000; cat live.wav | " + program_ +
                  " process Delay - take.wav --set delay=0.1"),
              1);
    EXPECT_NE(complaint_.find("\"take.wav\" holds what came before."), std::string::npos) << complaint_;
    const std::string beginning = ReadWholeFile(folder_ / "take.wav");
    const std::size_t samples = beginning.find("data") + 8;
    EXPECT_GT(beginning.size(), 200'000u);
    EXPECT_EQ(beginning.substr(samples),
              ReadWholeFile(folder_ / "whole.wav").substr(samples, beginning.size() - samples));
}

TEST_F(Program, KeepsAPartOfALiveSoundBesideAWholeOne) {
    WriteNoise(100'000);
    WriteLiveSound();
    const VoSound sound = VoReadSoundFile(folder_ / "in.wav");
    std::vector<float> samples(200'000);
    sound.WriteFrames(samples.data());
    for (const auto& [name, format] :
         {std::pair{"long.au", SF_FORMAT_DOUBLE}, {"short.au", SF_FORMAT_PCM_16}}) {
        SF_INFO info{0, 44100, 2, SF_FORMAT_AU | format, 0, 0};
        SNDFILE* const file = sf_open((folder_ / name).c_str(), SFM_WRITE, &info);
        sf_writef_float(file, samples.data(), 100'000);
        sf_close(file);
    }
    std::filesystem::create_directory(folder_ / "tmp");
    const VoEnvironmentVariable temporary("TMPDIR", folder_ / "tmp");
    const struct {
        const char *sender, *part, *reason;
        int frames;
    } cases[] = {
        {"ulimit -f 1000; cat in.wav", "take.wav", "File too large", 63'988},
        {"ulimit -f 1000; cat in.wav", "take 2.wav", "File too large", 63'988},
        {"ulimit -f 1000; cat live.wav", "take 3.wav", "File too large", 63'988},
        {"head -c 400000 in.wav", "take 4.wav", "ends before its header says", 49'988},
        {"ulimit -f 1000; cat long.au", "take 5.wav", "tmp\" has no room", 31'998},
        {"ulimit -f 1000; cat short.au", "take 6.wav", "/vohost.au\" holds what came, as it was sent",
         63'988},
    };
    std::string first;
    for (const auto& [sender, part, reason, frames] : cases) {
        SCOPED_TRACE(part);
        EXPECT_EQ(Run("list >/dev/null; " + std::string(sender) + " | " + program_ +
                      " process Analyzer - take.wav"),
                  1);
        EXPECT_NE(complaint_.find(reason), std::string::npos) << complaint_;
        EXPECT_NE(complaint_.find("\"" + std::string(part) + "\" holds what came before."), std::string::npos)
            << complaint_;
        VoSoundReader file(folder_ / part);
        EXPECT_EQ(file.GetLength(), frames);
        EXPECT_EQ(file.GetWarning(), "");
        VoSound read;
        file.Read(read, frames);
        for (int i = 0; i < read.GetLength(); ++i)
            ASSERT_NEAR(read.channels[1][i], sound.channels[1][i], 1e-4) << i;
        first = first.empty() ? ReadWholeFile(folder_ / "take.wav") : first;
        EXPECT_TRUE(ReadWholeFile(folder_ / "take.wav") == first);
    }
    EXPECT_TRUE(ReadWholeFile(folder_ / "tmp/vohost.au") == ReadWholeFile(folder_ / "short.au"));
    // A sender that converts a sound on its way may only have guessed its length.
    EXPECT_EQ(Run("list >/dev/null; head -c 780000 in.wav | " + program_ + " process Analyzer - take.wav"),
              0);
    EXPECT_GT(std::filesystem::file_size(folder_ / "take.wav"), 779'000U);
}

TEST_F(Program, KeepsWhatWasCollectedWhenNobodyReadsIt) {
    const VoEnvironmentVariable temporary("TMPDIR", folder_.GetPath());
    WriteNoise(100'000);
    ASSERT_EQ(mkfifo((folder_ / "pipe").c_str(), 0600), 0);
    const std::string samples = ReadWholeFile(folder_ / "in.wav").substr(100);
    WriteWholeFile(folder_ / "samples", samples);
    EXPECT_EQ(Run("list >/dev/null; { cat samples; sleep 1.1; : >sent; exec sleep 60; } >pipe & sender=$!; " +
                  program_ +
                  " process Delay pipe out.wav 2>said & host=$!; until test -e sent; do sleep 0.01; done;"
                  " kill $sender $host; wait $host"),
              128 + SIGTERM);
    EXPECT_NE(ReadWholeFile(folder_ / "said").find("is no sound file. \""), std::string::npos);
    EXPECT_TRUE(ReadWholeFile(folder_ / "vohost.sound") == samples);

    SF_INFO info{0, 44100, 2, SF_FORMAT_AU | SF_FORMAT_PCM_16, 0, 0};
    SNDFILE* const file = sf_open((folder_ / "in.au").c_str(), SFM_WRITE, &info);
    sf_writef_float(file, std::vector<float>(200'000, 0.1F).data(), 100'000);
    sf_close(file);
    EXPECT_EQ(Run("list >/dev/null; { cat in.au; sleep 1.1; } | " + program_ +
                  " process Delay - - 2>said | head -c 1000 >out.wav"),
              0);
    EXPECT_NE(ReadWholeFile(folder_ / "said").find("vohost.au\" holds"), std::string::npos);
    EXPECT_TRUE(ReadWholeFile(folder_ / "vohost.au") == ReadWholeFile(folder_ / "in.au"));

    std::string damaged = ReadWholeFile(folder_ / "in.au");
    const char emptyStart[] = "FORM\0\0\0\x2E"
                              "AIFFCOMM\0\0\0\x12\0\2\0\0\0\0\0\x10\x40\x0E\xAC\x44\0\0\0\0\0\0"
                              "SSND\0\0\0\x08\0\0\0\0\0\0\0";
    damaged.replace(0, 24, emptyStart, sizeof emptyStart);
    WriteWholeFile(folder_ / "damaged.aiff", damaged);
    EXPECT_EQ(Run("list >/dev/null; cat damaged.aiff | " + program_ + " process Delay - out.wav"), 1);
    EXPECT_NE(complaint_.find("is damaged"), std::string::npos) << complaint_;
    EXPECT_TRUE(ReadWholeFile(folder_ / "vohost.aiff") == damaged);
}

TEST_F(Program, KeepsALiveRecordingWhoseLastBytesTheDiskRefuses) {
    if (!CanRefuseCalls())
        GTEST_SKIP() << "needs a system that can refuse calls";
    EXPECT_EQ(Run("process Delay in.wav whole.wav"), 0) << complaint_;
    WriteLiveSound();
    const auto record = [this] {
        if (!RefuseCall(SYS_fsync, EIO))
            std::_Exit(2);
        std::_Exit(Run("list >/dev/null; cat live.wav | " + program_ + " process Delay - take.wav"));
    };
    EXPECT_EXIT(record(), testing::ExitedWithCode(1), "");
    EXPECT_NE(ReadWholeFile(folder_ / "complaint")
                  .find("Input/output error. Perhaps \"take.wav\" holds what came before."),
              std::string::npos);
    EXPECT_TRUE(ReadWholeFile(folder_ / "take.wav") == ReadWholeFile(folder_ / "whole.wav"));
}

TEST_F(Program, TellsScriptsThatCtrlCEndedASoundTooEarly) {
    WriteNoise(100'000);
    ASSERT_EQ(mkfifo((folder_ / "pipe").c_str(), 0600), 0);
    for (const char* part : {"out.wav", "out 2.wav"}) {
        WriteWholeFile(folder_ / "said", "");
        EXPECT_EQ(Run("list >/dev/null; { head -c 400000 in.wav; exec sleep 60; } >pipe & sender=$!; " +
                      program_ +
                      " process Delay pipe out.wav --set delay=0.1 --save out.xml 2>said & host=$!;"
                      " until grep -q Delay said; do sleep 0.01; done; kill $host $sender; wait $host"),
                  128 + SIGTERM);
        EXPECT_GT(ReadWholeFile(folder_ / part).size(), 399'000u);
        EXPECT_NE(ReadWholeFile(folder_ / "said").find("ends before its header says"), std::string::npos);
        EXPECT_TRUE(std::filesystem::exists((folder_ / part).replace_extension("xml"))) << part;
    }
}

TEST_F(Program, EndsAlsoWhileAnotherProgramKeepsItWaiting) {
    WriteNoise(100'000);
    for (const char* pipe : {"silent", "full", "settings"})
        ASSERT_EQ(mkfifo((folder_ / pipe).c_str(), 0600), 0);
    // Nobody sends anything to the first one, and nobody takes what the second one has. The third one hasn't even opened its
    // pipe when it is to end.
    EXPECT_EQ(Run("list >/dev/null; exec 3<>full 4<>settings; " + program_ +
                  " process Delay silent out.wav & first=$!; cat in.wav | " + program_ +
                  " process Delay - full & second=$!; " + program_ +
                  " process Delay silent out.wav --load settings 4<&- & third=$!;"
                  " (sleep 9; kill -9 $first $second $third) >/dev/null 2>&1 & guard=$!;"
                  " while kill -0 $third && ! ls -l /proc/$third/fd | grep -q settings; do sleep 0.01; done;"
                  " kill $third; echo '<settings/>' >&4; exec 4>&-;"
                  " sleep 0.5; kill $first $second; sleep 4.1; kill $second;"
                  " for host in $first $second $third; do wait $host; echo $? >>ends; done; kill $guard"),
              0);
    EXPECT_EQ(ReadWholeFile(folder_ / "ends"), "143\n143\n143\n") << complaint_;
}

TEST_F(Program, TakesLiveSoundWhileItsDiskStandsStill) {
    constexpr int kRate = 192'000, kFrames = 43 * kRate / 10; // a little more than it takes
    VoSampleBuffer sound;
    sound.SetFormat(8, kRate, kFrames, true);
    for (int i = 0; i < kFrames; ++i)
        sound[i % 8][i] = static_cast<float>(i % 1000) / 1000.0f;
    VoWriteWaveFile(folder_ / "in.wav", {sound, kRate});
    WriteLiveSound();
    ASSERT_EQ(mkfifo((folder_ / "disk").c_str(), 0600), 0);
    const std::string threeSeconds = std::to_string(3 * kRate * 8 * sizeof(float));
    // It stands still until the time is over that a sender gets after the signal.
    EXPECT_EQ(Run("list >/dev/null; exec 3<>disk 4<disk 3>&-; { head -c " + threeSeconds +
                  " live.wav; : >sent; tail -c +$((1 + " + threeSeconds + ")) live.wav; } | " + program_ +
                  " process Analyzer - disk & host=$!;"
                  " timeout 20 sh -c 'until test -e sent; do sleep 0.01; done' || : >late;"
                  " kill $host; sleep 2.2; cat <&4 >out.wav; wait $host"),
              0)
        << complaint_;
    EXPECT_FALSE(std::filesystem::exists(folder_ / "late"));
    const auto getSamples = [this](const char* file) {
        const std::string content = ReadWholeFile(folder_ / file);
        return content.substr(content.find("data") + 8);
    };
    EXPECT_TRUE(getSamples("out.wav") == getSamples("in.wav"));
}

TEST_F(Program, SavesLiveSoundWhileItsTerminalIsHeld) {
    VoSound mono;
    mono.channels.assign(1, std::vector<float>(100'000, 0.5F));
    VoWriteWaveFile(folder_ / "in.wav", mono);
    WriteLiveSound();
    const VoSystemFile hands(::posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK));
    ASSERT_TRUE(::grantpt(hands.GetDescriptor()) == 0 && ::unlockpt(hands.GetDescriptor()) == 0);
    const std::string path = ::ptsname(hands.GetDescriptor());
    const VoSystemFile terminal(::open(path.c_str(), O_RDWR | O_NOCTTY));
    // One says something about the sound, as the library has of its folder; of the other one hears after a second how
    // far it is.
    for (const auto& [folder, effect, message] :
         {std::tuple(std::string("XDG_DATA_HOME=$PWD/in.wav "), "Autopan", "works between two channels"),
          std::tuple(std::string(), "Analyzer", " s of sound")}) {
        std::filesystem::remove(folder_ / "take.wav");
        ASSERT_EQ(::tcflow(terminal.GetDescriptor(), TCOOFF), 0);
        std::jthread release([&, effect = effect] {
            for (int i = 0; i < 2000 && !std::filesystem::exists(folder_ / "take.wav"); ++i)
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
            EXPECT_TRUE(std::filesystem::exists(folder_ / "take.wav")) << effect;
            ::tcflow(terminal.GetDescriptor(), TCOON);
        });
        EXPECT_EQ(
            Run("list >/dev/null; { head -c 200000 live.wav; sleep 1.2; tail -c +200001 live.wav; } | { " +
                folder + program_ + " process " + effect + " - take.wav >/dev/null 2>" + path + "; }"),
            0);
        std::string said(1000, '\0');
        said.resize(std::max<ssize_t>(::read(hands.GetDescriptor(), said.data(), said.size()), 0));
        EXPECT_NE(said.find(message), std::string::npos) << said;
        EXPECT_TRUE(ReadWholeFile(folder_ / "take.wav") == ReadWholeFile(folder_ / "in.wav"));
    }
    // Nobody may ever release it.
    std::filesystem::remove(folder_ / "take.wav");
    ASSERT_EQ(::tcflow(terminal.GetDescriptor(), TCOOFF), 0);
    EXPECT_EQ(Run("list >/dev/null; cat live.wav | " + program_ + " process Autopan - take.wav 2>" + path +
                  " & host=$!; until test -e take.wav; do sleep 0.01; done;"
                  " (for i in $(seq 200); do kill $host || exit; sleep 0.05; done; kill -9 $host)"
                  " >/dev/null 2>&1 & wait $host"),
              128 + SIGTERM);
}

TEST_F(Program, ReplacesAPictureOnlyByACompleteOne) {
    EXPECT_EQ(Run("panel Delay --picture - | cat >sent.png; test ! -e ./-"), 0) << complaint_;
    EXPECT_EQ(Run("panel Delay --picture old.png"), 0) << complaint_;
    const std::string old = ReadWholeFile(folder_ / "old.png");
    EXPECT_TRUE(old.starts_with("\x89PNG") && ReadWholeFile(folder_ / "sent.png") == old);
    EXPECT_EQ(Run("list >/dev/null; ulimit -f 4; " + program_ + " panel Equalizer --picture old.png"), 1);
    EXPECT_TRUE(ReadWholeFile(folder_ / "old.png") == old);
}

TEST_F(Program, WaitsForNoSoundInWhatIsNone) {
    const VoEnvironmentVariable temporary("TMPDIR", folder_.GetPath());
    EXPECT_EQ(Run("list >/dev/null; cat /dev/zero | " + program_ + " process Delay - out.wav"), 1);
    EXPECT_NE(complaint_.find("What comes from \"-\" is no sound file."), std::string::npos) << complaint_;
}

TEST_F(Program, TellsHostsTheWholePath) {
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder_ / "data");
    std::filesystem::copy_file(VO_LIBRARY_PATH, folder_ / "VoAudioPlugins.so");
    EXPECT_EQ(Run("register ./VoAudioPlugins.so >/dev/null"), 0) << complaint_;
    ASSERT_EQ(mkfifo((folder_ / "pipe").c_str(), 0600), 0);
    for (const char* other : {"gone.so", ".", "in.wav", "pipe"})
        EXPECT_EQ(Run(std::string("register ") + other), 1) << other;
    EXPECT_NE(ReadWholeFile(folder_ / "data/VoAudioEffects.vops")
                  .find("library=\"" + (folder_ / "VoAudioPlugins.so").string() + "\""),
              std::string::npos);
}

TEST_F(Program, KeepsSettingsByTheButtonsOfAPanel) {
    const VoEnvironmentVariable home("HOME", folder_.GetPath()),
        config("XDG_CONFIG_HOME", folder_ / "config");
    WriteWholeFile(folder_ / "script", "save before.xml\n"
                                       "move save\nclick\ntype song\nkey Enter\n"
                                       "move feedback\nwheel 120\nsave changed.xml\n"
                                       "move save\nclick\ntype song\nkey Enter\nkey Enter\nkey Escape\n"
                                       "move load\nclick\nmove \"song\"\ndoubleclick\n"
                                       "move load\nclick\nmove \"broken\"\ndoubleclick\n"
                                       "move \"Close\"\nclick\nsave after.xml\n");
    WriteWholeFile(folder_ / "broken.xml", "<settings parameterfeedback=\"0.1\"");
    EXPECT_EQ(Run("panel Delay --input script"), 0) << complaint_;
    const std::string before = ReadWholeFile(folder_ / "before.xml");
    EXPECT_NE(ReadWholeFile(folder_ / "changed.xml"), before);
    EXPECT_EQ(ReadWholeFile(folder_ / "song.xml"), before) << "replaced without an answer";
    EXPECT_EQ(ReadWholeFile(folder_ / "after.xml"), before);
}

TEST_F(Program, LoadsSettingsOfEarlierVersions) {
    WriteWholeFile(folder_ / "bandpass", R"(<settings parameterhighfreq="2.5" parameterhighres="0.3"/>)");
    WriteWholeFile(folder_ / "equalizer", R"(<settings parameterhighfreq="3.5" parametermiddlegain="6"/>)");
    EXPECT_EQ(Run("process BandPass in.wav out.wav --load bandpass --save bandpass"), 0) << complaint_;
    EXPECT_NE(ReadWholeFile(folder_ / "bandpass").find("parameterhighresonance=\"0.7000\""),
              std::string::npos);
    EXPECT_EQ(Run("process Equalizer in.wav out.wav --load equalizer --save equalizer"), 0) << complaint_;
    EXPECT_NE(ReadWholeFile(folder_ / "equalizer").find("y=\"12.0000\""), std::string::npos);
    EXPECT_EQ(complaint_, "");
}

TEST_F(Program, ReplacesNoFileOfAnotherKind) {
    WriteWholeFile(folder_ / "settings", "<settings/>");
    std::filesystem::copy(folder_ / "in.wav", folder_ / "recording");
    const std::string sound = ReadWholeFile(folder_ / "recording");
    WriteWholeFile(folder_ / "window", "<window/>");
    WriteWholeFile(folder_ / "song.mid", std::string("MThd\0\0\0\6\0\0\0\1\0\x60MTrk", 18));
    WriteWholeFile(folder_ / "words", "Let it ring.");
    WriteWholeFile(folder_ / "half", "<settings>\n<a");
    const std::pair<const char*, const char*> cases[] = {
        {"process Delay in.wav settings", "\"settings\" is no sound file"},
        {"process Delay in.wav song.mid", "\"song.mid\" is no sound file"},
        {"play Synthesizer4NN words", "\"words\" is no sound file"},
        {"process Delay in.wav new --save recording", "\"recording\" is no settings file"},
        {"process Delay in.wav new --save window", "\"window\" is no settings file"},
        {"process Delay in.wav new --save half", "vohost: half:2: "},
        {"process Delay in.wav new --save in.wav", "name it \"in.xml\""},
        {"process Delay in.wav new --save new.caf", "name it \"new.xml\""},
        {"process Delay in.wav new.svg", "name it \"new.wav\""},
        {"panel Delay --picture new.mp3", "name it \"new.png\""},
        {"process Delay in.wav new --load recording", "\"recording\" is no settings file."},
        {"panel Delay --picture recording", "\"recording\" is no picture file"},
        {"process Delay in.wav new --save ./new", "named for two files"},
        {"play Synthesizer4NN new --save new", "named for two files"},
        {"process Delay in.wav new --save $(printf 'Don\\222t')", "isn't written in UTF-8"},
    };
    for (const auto& [arguments, reason] : cases) {
        EXPECT_EQ(Run(arguments), 1) << arguments;
        EXPECT_NE(complaint_.find(reason), std::string::npos) << complaint_;
        EXPECT_FALSE(std::filesystem::exists(folder_ / "new")) << arguments;
        EXPECT_FALSE(std::filesystem::exists(folder_ / "Dont")) << arguments;
    }
    EXPECT_EQ(ReadWholeFile(folder_ / "settings"), "<settings/>");
    EXPECT_EQ(ReadWholeFile(folder_ / "words"), "Let it ring.");
    EXPECT_TRUE(ReadWholeFile(folder_ / "recording") == sound);
    EXPECT_TRUE(ReadWholeFile(folder_ / "in.wav") == sound);
    EXPECT_EQ(Run("process Delay recording recording --save settings"), 0) << complaint_;
    EXPECT_EQ(Run("process Delay recording $(printf 'Don\\222t')"), 0) << complaint_;
    EXPECT_TRUE(std::filesystem::exists(folder_ / "Don\222t"));
}

TEST_F(Program, NamesAConfigurationThatCantBeRead) {
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder_.GetPath());
    WriteWholeFile(folder_ / "VoAudioPluginsConfiguration.cfg", "<a GlobalPath=\"/mine>\n</a>");
    EXPECT_EQ(Run("list >/dev/null"), 0);
    EXPECT_NE(complaint_.find("VoAudioPluginsConfiguration.cfg:1: "), std::string::npos) << complaint_;
    EXPECT_EQ(Run("play Sampler out.wav"), 1);
    EXPECT_NE(complaint_.find("VoAudioPluginsConfiguration.cfg:1: "), std::string::npos) << complaint_;
    EXPECT_EQ(std::count(complaint_.begin(), complaint_.end(), '\n'), 1) << complaint_;
}

TEST_F(Program, GivesSoundsAHomeAndSaysWhereNothingIsToPlay) {
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder_ / "data");
    const std::string samples = (folder_ / "data/VoAudioPlugins/Samples").string();
    EXPECT_EQ(Run("play Sampler out.wav --save start.xml"), 1);
    EXPECT_NE(complaint_.find("\"" + samples + "\""), std::string::npos) << complaint_;
    EXPECT_TRUE(std::filesystem::exists(folder_ / "start.xml")) << "something to start from";

    WriteWholeFile(folder_ / "in.xml", "<settings filename=\"in.wav\"/>");
    EXPECT_EQ(Run("play Sampler out.wav --load in.xml"), 1);
    EXPECT_NE(complaint_.find("\"" + samples + "/in.wav\""), std::string::npos) << complaint_;

    WriteWholeFile(samples + "/in.wav", "RIFF");
    EXPECT_EQ(Run("play Sampler out.wav --load in.xml"), 1);
    EXPECT_NE(complaint_.find("it is no plain WAVE or MPEG sound"), std::string::npos) << complaint_;
    std::filesystem::remove(samples + "/in.wav");

    // Nobody will ever write there.
    ASSERT_EQ(mkfifo((samples + "/in.wav").c_str(), 0600), 0);
    EXPECT_EQ(Run("play Sampler out.wav --load in.xml"), 1);
    EXPECT_NE(complaint_.find("it is no plain WAVE or MPEG sound"), std::string::npos) << complaint_;
    std::filesystem::remove(samples + "/in.wav");

    std::filesystem::create_symlink("in.wav", samples + "/in.wav"); // as a file that nobody may read
    EXPECT_EQ(Run("play Sampler out.wav --load in.xml"), 1);
    EXPECT_NE(complaint_.find("/in.wav\" can't be read: "), std::string::npos) << complaint_;
    std::filesystem::remove(samples + "/in.wav");

    std::filesystem::copy(folder_ / "in.wav", samples);
    EXPECT_EQ(Run("play Sampler out.wav --load in.xml"), 0);
    EXPECT_EQ(complaint_, "");
    EXPECT_EQ(Run("play Sampler out.wav --load in.xml --seconds 0.001 --block 10"), 0);
    EXPECT_NE(complaint_.find("still sounded"), std::string::npos) << complaint_;
}

TEST_F(Program, GivesSoundsTheirHomeWhenWhatHinderedItHasGone) {
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder_.GetPath());
    WriteWholeFile(folder_ / "VoAudioPlugins", "in the way");
    for (int start = 0; start < 2; ++start) {
        EXPECT_EQ(Run("list >/dev/null"), 0);
        EXPECT_NE(complaint_.find("/VoAudioPlugins\". File exists"), std::string::npos) << complaint_;
    }
    std::filesystem::remove(folder_ / "VoAudioPlugins");
    EXPECT_EQ(Run("list >/dev/null"), 0);
    EXPECT_EQ(complaint_, "");
    EXPECT_TRUE(std::filesystem::exists(folder_ / "VoAudioPlugins/Samples"));
}

TEST_F(Program, LeavesAHomeThatTheUserChose) {
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder_.GetPath());
    const std::string chosen = "<VoAudioPluginsCfg GlobalPath=\"/mine\"/>";
    WriteWholeFile(folder_ / "VoAudioPluginsConfiguration.cfg", chosen);
    EXPECT_EQ(Run("list >/dev/null"), 0);
    EXPECT_EQ(ReadWholeFile(folder_ / "VoAudioPluginsConfiguration.cfg"), chosen);
    EXPECT_FALSE(std::filesystem::exists(folder_ / "VoAudioPlugins"));
}

TEST_F(Program, SavesTheSettingsOfAnInstrument) {
    EXPECT_EQ(Run("play Synthesizer4NN out.wav --seconds 0.1 --save s.xml"), 0) << complaint_;
    EXPECT_NE(ReadWholeFile(folder_ / "s.xml").find("plugin=\"VoSynthesizer"), std::string::npos);
}

TEST_F(Program, ShowsOnceWhatItSet) {
    EXPECT_EQ(Run("process BandPass in.wav out.wav --text highfreq=1 --text 'highfreq=0.5 kHz'"), 1);
    EXPECT_EQ(Run("process BandPass in.wav out.wav --text highfreq=50 --text 'highfreq=0.5 kHz'"), 0);
    EXPECT_EQ(complaint_, "High-pass filter: Frequency 500 Hz\n");
    EXPECT_EQ(Run("process BandPass in.wav out.wav --set highfreq=1.301"), 0); // a limit as `info` shows it
    EXPECT_EQ(complaint_, "High-pass filter: Frequency 20.0 Hz\n");
}

TEST_F(Program, HelpsWithACommandWhateverFollowsIt) {
    EXPECT_EQ(Run("help process Delay >asked; " + program_ + " help process >wanted; cmp asked wanted"), 0)
        << complaint_;
}

TEST_F(Program, SaysWhereADescriptionIsWrong) {
    const std::pair<const char*, const char*> cases[] = {
        {"<window>\n<vertical>\n</horizontal>\n</window>",
         "3: Invalid file contents. Invalid closing element"},
        {"<window>\n<vertical>\n<static\n stml='&lt;b'/>\n</vertical>\n</window>",
         "3: Invalid file contents. "},
        {"<window stml=''>\n\n<tracker><value/></tracker>\n</window>",
         "3: Could not find required attribute (type)."},
        {"", "1: The XML does not contain any elements."},
    };
    for (const auto& [description, complaint] : cases) {
        std::string file = description;
        std::ranges::replace(file, '\'', '"');
        WriteWholeFile(folder_ / "w.xml", file);
        EXPECT_EQ(Run("window w.xml --tree"), 1) << description;
        EXPECT_NE(complaint_.find(std::string("vohost: w.xml:") + complaint), std::string::npos)
            << complaint_;
    }
}

TEST_F(Program, SaysInOneLineWhatIsWrongAndLeavesNoFile) {
    WriteWholeFile(folder_ / "empty", "");
    WriteWholeFile(folder_ / "broken.xml", "<settings>\n<a>\n</b>\n</settings>");
    WriteWholeFile(folder_ / "other.xml", R"(<settings parameterfeedback="0.1"/>)");
    WriteWholeFile(folder_ / "gone.xml", R"(<settings filename="gone.wav"/>)");
    WriteWholeFile(folder_ / "own.xml", R"(<settings CustomSamplePath="1" filename="own.wav"/>)");
    WriteWholeFile(folder_ / "whole.xml",
                   R"(<settings CustomSamplePath="1" subpath="/gone" filename="a.wav"/>)");
    EXPECT_EQ(Run("process Delay in.wav saved.wav --save delay.xml"), 0);
    ASSERT_EQ(mknod((folder_ / "socket").c_str(), S_IFSOCK | 0600, 0), 0);
    const std::pair<const char*, const char*> cases[] = {
        {"process Delay missing.wav out.wav", "There is no file \"missing.wav\"."},
        {"process Delay . out.wav", "\".\" is a folder"},
        {"process Delay socket out.wav", "\"socket\" can't be read: "},
        {"process Delay - out.wav <&-", "\"-\" can't be read: "},
        {"process Delay in.wav out.wav --tail 90000",
         "--tail takes a number from 0 to 86400, not \"90000\"."},
        {"process Delay in.wav out.wav --tail 1,5", "a number with a point"},
        {"play Sampler out.wav --rate 44,100", "a whole number without commas"},
        {"process Delay empty out.wav", "\"empty\" is empty"},
        {"process Equalizer in.wav out.wav --text gain=1", "VoEqualizer has no parameters"},
        {"process Delay in.wav out.wav -tail 1", "\"process\" has no option -tail"},
        {"process Delay in.wav out.wav --load missing.xml", "There is no file \"missing.xml\"."},
        {"process Delay in.wav out.wav --load broken.xml", "vohost: broken.xml:3: "},
        {"process BandPass in.wav out.wav --load delay.xml", "the settings of VoDelay, not of VoBandPass"},
        {"process BandPass in.wav out.wav --load other.xml", "VoBandPass has no parameter \"feedback\""},
        {"process Delay in.wav out.wav --set echo=1", "no parameter \"echo\""},
        {"process Delay in.wav out.wav --set delay=9", "500 ms"},
        {"process Delay in.wav out.wav --set delay=0,3", "a number with a point, not \"0,3\""},
        {"process Delay in.wav out.wav --text 'delay=soon'", "500 ms"},
        {"process Delay in.wav out.wav --save missing/s.xml", "There is no folder \"missing\""},
        {"process Delay in.wav missing/out.wav", "There is no folder \"missing\""},
        {"process Delay gone.wav $(printf '%0300d')", "takes no file of the name"},
        {"process Delay in.wav out.flac", "name it \"out.wav\""},
        {"panel Delay --input .", "\".\" is a folder"},
        {"panel Delay --picture out.jpg", "name it \"out.png\""},
        {"process Delay in.wav /dev/full", "No space left"},
        {"play Sampler out.wav", "no sound of"},
        {"play Sampler out.wav --load gone.xml", "gone.wav\" doesn't exist"},
        {"play Sampler out.wav --load own.xml", "own.wav\" lies in your own folder of samples"},
        {"play Sampler out.wav --load whole.xml", "\"/gone/a.wav\" doesn't exist"},
        {"play SubSampleSynthesizer out.wav", "SubSampleLibraries\" is named"},
        {"process Delay in.wav out.wav --load /dev/zero", "vohost: /dev/zero:1: "},
        {"panel Sampler --sound in.wav", "--sound is for effects"},
        {"list >/dev/full", ""},
    };
    for (const auto& [arguments, reason] : cases) {
        EXPECT_EQ(Run(arguments), 1) << arguments;
        EXPECT_TRUE(complaint_.find("vohost: ") != std::string::npos) << arguments;
        EXPECT_TRUE(complaint_.find(reason) != std::string::npos) << complaint_;
        EXPECT_EQ(std::count(complaint_.begin(), complaint_.end(), '\n'), 1) << complaint_;
        for (const char* file : {"out.wav", "out.flac", "out.jpg"})
            EXPECT_FALSE(std::filesystem::exists(folder_ / file)) << arguments;
    }
    const VoEnvironmentVariable data("XDG_DATA_HOME", "/dev/null/nowhere");
    EXPECT_EQ(Run("register"), 1) << complaint_;
}

} // namespace
