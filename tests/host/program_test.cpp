/*
 * Starts vohost through the shell, as a user or a script does, and checks its exit status, its
 * messages and the files that it leaves. The fixture gives each test a temporary folder with two
 * short sounds. RunScript executes commands there and keeps the error output of the last script
 * only, so it must be checked before the next run. Several results are compared with a file that
 * the program itself made in an undisturbed run. In the scripts, named pipes and small marker
 * files such as "sent" control which program goes on when.
 */
#include "audio/dsp/sample_buffer.h"
#include "host/demonstration/demonstration_sounds.h"
#include "host/sound/sound_reader.h"
#include "host/sound/wave_writer.h"
#include "support/environment.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <sndfile.h>
#include <sys/stat.h>
#include <vector>

namespace {

/// The program `vohost` with a temporary folder as its working folder.
class Program : public testing::Test {
protected:
    Program() {
        VoSampleBuffer sound;
        sound.SetFormat(2, 44100, 1000, true);
        for (const char* name : {"in.wav", "a\\b {0} ß.wav"})
            VoWriteWaveFile(folder_ / name, {sound, 44100});
    }

    /// Runs the program and returns its exit status. Its error output is then in `errorOutput_`.
    int Run(const std::string& arguments) { return RunScript("vohost " + arguments); }

    /// Runs shell commands in the temporary folder, and returns the exit status of the last one.
    int RunScript(const std::string& script) {
        // The line break before the closing brace ends the last command, even if that ends with &.
        // The braces start no new shell, so an exit in the script sets the status of the whole
        // command. Messages that the script doesn't redirect itself go to the file "complaint",
        // also those of the shell.
        const std::string command =
            "cd '" + folder_.GetPath().string() + "' && { " + script + "\n} 2>complaint";
        const int status = std::system(command.c_str());
        errorOutput_ = ReadWholeFile(folder_ / "complaint");
        // The shell reports a program that was killed by a signal as 128 plus its number, so
        // SIGTERM gives 143. The value -1 means that the shell itself didn't exit normally.
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

    void WriteNoiseFile(int frames) {
        VoSampleBuffer sound;
        sound.SetFormat(2, 44100, frames, true);
        // Each frame sets only one channel: even frames the first, odd frames the second. Frame 1
        // gets 7919 % 1000 = 919, which is 0.919. The product must fit into an int, which holds
        // for i up to 271181; the longest sound made here has 200000 frames.
        for (int i = 0; i < frames; ++i)
            sound[i % 2][i] = static_cast<float>(i * 7919 % 1000) / 1000.0f;
        VoWriteWaveFile(folder_ / "in.wav", {sound, 44100});
    }

    /// Writes "live.wav". It has the sound of "in.wav", but its header contains no length, like that of a
    /// live recording.
    void WriteLiveSoundFile() {
        std::string live = ReadWholeFile(folder_ / "in.wav");
        // A WAVE file has two lengths: that of the whole file at byte 4, after RIFF, and that of
        // the samples right after the word "data".
        for (const std::size_t size : {std::size_t{4}, live.find("data") + 4})
            live.replace(size, 4, "\xFF\xFF\xFF\xFF"); // unknown length
        WriteWholeFile(folder_ / "live.wav", live);
    }

    // Lets the shell find vohost in the folder of the library before any other program of this
    // name.
    const VoEnvironmentVariable path_{"PATH", std::filesystem::path(VO_LIBRARY_PATH).parent_path().string() +
                                                  ":" + std::getenv("PATH")};
    VoTemporaryFolder folder_;
    std::string errorOutput_;
};

TEST_F(Program, AcceptsSpecialCharactersInFileNames) {
    EXPECT_EQ(Run(R"(process Delay 'a\b {0} ß.wav' 'c\d.wav' --save ./s.xml)"), 0) << errorOutput_;
    EXPECT_EQ(ReadWholeFile(folder_ / "c\\d.wav"), ReadWholeFile(folder_ / "in.wav"));
    EXPECT_TRUE(std::filesystem::exists(folder_ / "s.xml"));
}

TEST_F(Program, PipesSoundThroughSeveralEffects) {
    WriteNoiseFile(100'000);
    const std::string next = " | vohost process GraphicalEqualizer - ";
    EXPECT_EQ(Run("process Delay in.wav half.wav --tail 1"), 0) << errorOutput_;
    EXPECT_EQ(Run("process GraphicalEqualizer half.wav whole.wav"), 0) << errorOutput_;
    EXPECT_EQ(Run("process Delay in.wav - --tail 1" + next + "handed.wav"), 0) << errorOutput_;
    EXPECT_EQ(errorOutput_, "");
    // Here neither end is a file that the program opens by its name, and cat makes sure that the
    // last output is a pipe, too.
    EXPECT_EQ(Run("process Delay - - --tail 1 <in.wav" + next + "- | cat >caught.wav"), 0) << errorOutput_;
    // Compared within EXPECT_TRUE, so that a failure doesn't print hundreds of kilobytes of
    // samples.
    for (const char* file : {"handed.wav", "caught.wav"})
        EXPECT_TRUE(ReadWholeFile(folder_ / file) == ReadWholeFile(folder_ / "whole.wav")) << file;
}

TEST_F(Program, WritesPipedSoundWithoutDelay) {
    WriteNoiseFile(100'000);
    // Opening a named pipe waits for the other side. The sender stops after 50000 bytes until the
    // receiver has got 40000 and opens "heard". If the program kept its result back, the sender
    // would give up after 20 seconds and create "late".
    ASSERT_EQ(mkfifo((folder_ / "heard").c_str(), 0600), 0);
    // The sender pauses until the first part of the result has arrived.
    EXPECT_EQ(RunScript(R"(
        {
            head -c 50000 in.wav
            timeout 20 cat heard || touch late
            tail -c +50001 in.wav
        } | vohost process Analyzer - - |
            { head -c 40000 >out.wav; timeout 20 sh -c ': >heard'; cat >>out.wav; })"),
              0);
    EXPECT_FALSE(std::filesystem::exists(folder_ / "late"));
    // Analyzer doesn't change the sound, so a difference must come from the way through the pipes.
    EXPECT_TRUE(ReadWholeFile(folder_ / "out.wav") == ReadWholeFile(folder_ / "in.wav"));
    // The first data in the pipe must contain more than the header, because some programs detect the format
    // from it. This effect has a long latency, so it has no result yet when the sender pauses.
    EXPECT_EQ(RunScript(R"(
        { head -c 6000 in.wav; sleep 0.2; tail -c +6001 in.wav; } | vohost process GraphicalEqualizer - - |
            { dd bs=65536 count=1 of=first.wav; cat >/dev/null; })"),
              0);
    // dd makes a single read, so the file holds just what had arrived in the pipe by then.
    EXPECT_GT(std::filesystem::file_size(folder_ / "first.wav"), 100U);
}

TEST_F(Program, WarnsAboutCutTailsAndMonoSound) {
    WriteNoiseFile(10'000);
    VoSound mono;
    mono.channels.assign(1, std::vector<float>(10'000, 0.5F));
    VoWriteWaveFile(folder_ / "mono.wav", mono);
    WriteWholeFile(folder_ / "bass",
                   R"(<settings halfgain="0"><graph><point x="1.8" y="12" q="1"/></graph></settings>)");
    WriteWholeFile(
        folder_ / "offset",
        R"(<settings><graph><Point fixed="1" y="0.3"/><Point fixed="1" x="1" y="1"/></graph></settings>)");
    const char* const tailWarning =
        "The effect was cut off while it was still audible: --tail SECONDS makes the output longer.\n";
    // The texts must match completely, so an empty one means that no message at all is allowed.
    // The delay is still audible after a tail of 0.1 seconds, but not after 2.
    const std::pair<const char*, const char*> cases[] = {
        {"Delay in.wav", tailWarning},
        {"Delay in.wav --tail 0.1", tailWarning},
        {"Delay in.wav --tail 2", ""},
        {"BandPass in.wav", ""},
        {"Equalizer mono.wav --load bass", ""},
        {"WaveShaper in.wav --load offset", ""},
        {"Autopan in.wav", ""},
        {"Autopan mono.wav", "VoAutopan needs two channels: it doesn't change a mono sound.\n"},
    };
    for (const auto& [arguments, errorOutput] : cases) {
        EXPECT_EQ(Run(std::string("process ") + arguments + " out.wav"), 0);
        EXPECT_EQ(errorOutput_, errorOutput) << arguments;
    }
}

TEST_F(Program, KeepsTheOldFileIfProcessingFails) {
    SF_INFO info{0, 44100, 2, SF_FORMAT_OGG | SF_FORMAT_VORBIS, 0, 0};
    SNDFILE* const file = sf_open((folder_ / "one.ogg").c_str(), SFM_WRITE, &info);
    sf_writef_float(file, std::vector<float>(200'000, 0.1F).data(), 100'000);
    sf_close(file);
    const std::string old = ReadWholeFile(folder_ / "in.wav");
    // The limit stops the output in the middle of writing. Exceeding it also sends SIGXFSZ, which
    // would kill a program that doesn't ignore or handle it, so the status 1 shows that the error
    // was reported. The output has the name of an existing file, which must keep its bytes.
    EXPECT_EQ(
        RunScript("cat one.ogg one.ogg >radio.ogg; ulimit -f 1000; vohost process Delay radio.ogg in.wav"),
        1);
    EXPECT_TRUE(ReadWholeFile(folder_ / "in.wav") == old) << errorOutput_;
}

TEST_F(Program, FinishesALiveRecordingThatIsStopped) {
    WriteNoiseFile(100'000);
    // This undisturbed run gives the samples that the recordings below are compared with, and
    // delay.xml is used for the last one.
    ASSERT_EQ(Run("process Delay in.wav whole.wav --set delay=0.1 --save delay.xml"), 0) << errorOutput_;
    WriteLiveSoundFile();
    for (const char* pipe : {"pipe", "settings"})
        ASSERT_EQ(mkfifo((folder_ / pipe).c_str(), 0600), 0);
    // Skips the header up to the samples, which begin 8 bytes after the start of the word "data".
    // min() keeps substr from throwing if the file is shorter.
    const auto getSamples = [this](const char* file) {
        const std::string content = ReadWholeFile(folder_ / file);
        return content.substr(std::min(content.find("data") + 8, content.size()));
    };
    // The loop waits until take.wav has contents, but gives up if the program has ended. The
    // endless recorder goes on with 8 bytes at a time, which is one frame of two float samples.
    const std::string completeSamples = getSamples("whole.wav"),
                      waitForTake = "while kill -0 $host && ! test -s take.wav; do sleep 0.01; done; ",
                      endlessRecorder = "cat live.wav; while printf 12345678; do sleep 0.01; done";
    const struct {
        // Shell commands: the first sends the sound into the pipe, the second runs once the
        // program has printed the name of the effect.
        std::string recorder, end;
        int status;
        bool isComplete;
    } cases[] = {
        {"cat live.wav", "kill -HUP $host $recorder", 0, true},
        {endlessRecorder, waitForTake + "kill -HUP $host", 0, false},
        {endlessRecorder, waitForTake + "kill -INT $host; sleep 0.3; kill $host", 0, false},
        // The sender still has some data when the signal arrives. This data must be in the recording, too,
        // even if the program is stopped with Ctrl-Z for a while.
        {"head -c 700000 live.wav; until test -e ended; do sleep 0.01; done; tail -c +700001 live.wav; exit",
         waitForTake + "sleep 0.2; kill -STOP $host; sleep 1.1; kill $host; kill -CONT $host; : >ended", 0,
         true},
        // This recording ends without a signal, because its header contains the length.
        {"cat in.wav; printf 'LIST\\4\\0\\0\\0abcd'", ":", 0, true},
        // The header declares more sound than the sender sends, which is an error. The signal must then
        // terminate the program, so that a script that runs the program ends, too.
        {"head -c 400000 in.wav", waitForTake + "kill -HUP $host $recorder", 128 + SIGHUP, false},
        {"cat live.wav", waitForTake + "kill -9 $host", 128 + SIGKILL, false},
    };
    for (const auto& [recorder, end, status, isComplete] : cases) {
        SCOPED_TRACE(recorder + " " + end);
        // Unless the recorder exits or is killed, the sleep after it keeps the pipe open. The
        // program then gets no end of file and must stop by the signal or by the length in the
        // header. Shells without job control start background programs with SIGINT ignored, which
        // env undoes. The guard kills a program that still runs after 20 seconds.
        EXPECT_EQ(RunScript("{ " + recorder + "; exec sleep 60; } >pipe & recorder=$!" + R"(
            env --default-signal=INT vohost process Delay pipe take.wav \
                --set delay=0.1 --save take.xml 2>said & host=$!
            (sleep 20; kill -9 $host) >/dev/null 2>&1 & guard=$!
            while kill -0 $host && ! grep -q Delay said; do sleep 0.01; done
            )" + end + R"(
            wait $host
            result=$?
            kill -9 $guard $recorder
            exit $result)"),
                  status);
        const std::string take = getSamples("take.wav");
        const std::size_t commonSize = std::min(take.size(), completeSamples.size());
        // The take can be longer than the reference, because the endless recorder sends more, so
        // only the common part is compared. Even an interrupted take must have at least one byte
        // of samples.
        EXPECT_GE(commonSize, isComplete ? completeSamples.size() : 1);
        EXPECT_TRUE(take.substr(0, commonSize) == completeSamples.substr(0, commonSize));
        // remove() tells whether the file existed. So this both checks that the settings are saved
        // only on success and clears the folder for the next case.
        EXPECT_EQ(std::filesystem::remove(folder_ / "take.xml"), status == 0);
        for (const char* file : {"take.wav", "said"})
            EXPECT_TRUE(std::filesystem::remove(folder_ / file)) << file;
    }
    // The sender starts after the signal and then pauses, like an effect that decodes an MP3 file first. The
    // whole sound must be in the recording.
    EXPECT_EQ(RunScript(R"(
        {
            until test -e sent; do sleep 0.01; done
            head -c 400000 live.wav
            sleep 1.2
            tail -c +400001 live.wav
        } | vohost process Delay - take.wav --load settings & host=$!
        timeout 20 sh -c 'cat delay.xml >settings'
        kill $host
        : >sent
        wait $host)"),
              0)
        << errorOutput_;
    // The contents of delay.xml came through the pipe "settings", so this recording has the same
    // delay as the reference.
    EXPECT_TRUE(getSamples("take.wav") == completeSamples);
}

TEST_F(Program, KeepsALiveRecordingAfterAnError) {
    WriteNoiseFile(100'000);
    WriteLiveSoundFile();
    const VoSound sound = VoReadSoundFile(folder_ / "in.wav");
    SF_INFO info{0, 44100, 2, SF_FORMAT_AU | SF_FORMAT_DOUBLE, 0, 0};
    SNDFILE* const file = sf_open((folder_ / "long.au").c_str(), SFM_WRITE, &info);
    std::vector<float> samples(200'000);
    sound.CopyToInterleaved(samples.data());
    sf_writef_float(file, samples.data(), 100'000);
    sf_close(file);
    // The limit applies to vohost, too, because the shell passes it on to the programs that it
    // starts afterwards. The failed takes stay in the folder, so each new one must get the next
    // free name.
    const struct {
        const char *sender, *partFile, *reason;
    } cases[] = {
        {"ulimit -f 1000; cat live.wav", "take.wav", "File too large"},
        {"ulimit -f 1000; cat in.wav", "take 2.wav", "File too large"},
        {"ulimit -f 1000; cat long.au", "take 3.wav", "isn't enough space"},
        {"head -c 750000 in.wav", "take 4.wav", "is shorter than its header says"},
    };
    std::string first;
    for (const auto& [sender, partFile, reason] : cases) {
        SCOPED_TRACE(partFile);
        EXPECT_EQ(RunScript(std::string(sender) + " | vohost process Analyzer - take.wav"), 1);
        EXPECT_NE(errorOutput_.find(reason), std::string::npos) << errorOutput_;
        EXPECT_NE(errorOutput_.find("\"" + std::string(partFile) + "\" contains the sound"),
                  std::string::npos)
            << errorOutput_;
        VoSoundReader keptSound(folder_ / partFile);
        VoSound read;
        // Asks for the whole sound, but gets only what was kept. That must be an exact beginning
        // of the sender's sound.
        keptSound.Read(read, 100'000);
        EXPECT_GT(read.GetLength(), 30'000);
        EXPECT_TRUE(std::ranges::equal(read.channels[1],
                                       std::span(sound.channels[1]).first(read.channels[1].size())));
        // Remembers the take of the first case, which no later failure may overwrite.
        first = first.empty() ? ReadWholeFile(folder_ / "take.wav") : first;
        EXPECT_TRUE(ReadWholeFile(folder_ / "take.wav") == first);
    }
    // A small difference isn't an error, because some senders only estimate the length in the header.
    EXPECT_EQ(RunScript("head -c 780000 in.wav | vohost process Analyzer - take.wav"), 0);
    // The whole file has about 800000 bytes, for 100000 frames of two float samples. That 20000
    // are missing is accepted here, while 50000 were an error above.
    EXPECT_GT(std::filesystem::file_size(folder_ / "take.wav"), 779'000U);
}

TEST_F(Program, CanBeTerminatedWhileItWaitsForAnotherProgram) {
    // The two pipes block in different places. Opening "silent" waits for a writer. The script
    // holds "settings" open in descriptor 3, so opening it succeeds and only reading waits; 3<&-
    // keeps the program from inheriting this descriptor. $input has no quotes, so that its second
    // value is split into several arguments.
    for (const char* pipe : {"silent", "settings"})
        ASSERT_EQ(mkfifo((folder_ / pipe).c_str(), 0600), 0);
    // No program opens the pipe "silent", and no program writes to the pipe "settings".
    EXPECT_EQ(RunScript(R"(
        exec 3<>settings
        for input in silent 'in.wav --load settings'; do
            vohost process Delay $input out.wav 3<&- & host=$!
            sleep 0.5
            kill $host
            (sleep 9; kill -9 $host) >/dev/null 2>&1 &
            wait $host
            echo $? >>ends
        done)"),
              0);
    // Both runs were ended by SIGTERM: 128 + 15 = 143.
    EXPECT_EQ(ReadWholeFile(folder_ / "ends"), "143\n143\n") << errorOutput_;
    // The program must also end while it waits for another program to read the result. The signal is
    // repeated, because a second signal only counts after two seconds.
    WriteNoiseFile(200'000); // more than all pipes can buffer
    WriteLiveSoundFile();
    // The script never reads from "silent", so the output blocks when the pipe is full, but the
    // input must still be taken in until "sent" appears. The second SIGTERM follows after only
    // half a second and mustn't count. SIGHUP comes at least 2.1 seconds later and must end the
    // program, so its number is in the status.
    EXPECT_EQ(RunScript(R"(
        exec 3<>silent
        { cat live.wav; : >sent; } | vohost process Delay - silent 3<&- & host=$!
        until test -e sent; do sleep 0.01; done
        kill $host
        sleep 0.5
        kill $host
        while sleep 2.1 && kill -HUP $host; do :; done >/dev/null 2>&1 &
        wait $host)"),
              128 + SIGHUP)
        << errorOutput_;
}

TEST_F(Program, BuffersLiveSoundWhileTheDiskIsBlocked) {
    // This makes 825600 frames or 4.3 seconds.
    constexpr int kRate = 192'000, kFrames = 43 * kRate / 10; // slightly more than the program buffers
    VoSampleBuffer sound;
    sound.SetFormat(8, kRate, kFrames, true);
    for (int i = 0; i < kFrames; ++i)
        sound[i % 8][i] = static_cast<float>(i % 1000) / 1000.0f;
    VoWriteWaveFile(folder_ / "in.wav", {sound, kRate});
    WriteLiveSoundFile();
    ASSERT_EQ(mkfifo((folder_ / "disk").c_str(), 0600), 0);
    // These are 3 * 192000 * 8 * 4 = 18432000 bytes.
    const std::string threeSeconds = std::to_string(3 * kRate * 8 * sizeof(float));
    // The pipe "disk" acts as a disk that is stuck. Opening it for reading alone would wait, so it
    // is first opened for both directions, and that descriptor is closed afterwards; if it stayed
    // open, cat would never see the end. Three seconds of sound must be taken in within 20 seconds
    // although nobody reads the result. Only after the signal does cat empty the pipe.
    EXPECT_EQ(RunScript("size=" + threeSeconds + R"(
        exec 3<>disk 4<disk 3>&-
        { head -c $size live.wav; : >sent; tail -c +$((1 + size)) live.wav; } |
            vohost process Analyzer - disk & host=$!
        timeout 20 sh -c 'until test -e sent; do sleep 0.01; done' || : >late
        kill $host
        sleep 1.2
        cat <&4 >out.wav
        wait $host)"),
              0)
        << errorOutput_;
    EXPECT_FALSE(std::filesystem::exists(folder_ / "late"));
    // The headers can differ, because a program can't go back in a pipe to fill in the length.
    const auto getSamples = [this](const char* file) {
        const std::string content = ReadWholeFile(folder_ / file);
        return content.substr(content.find("data") + 8);
    };
    EXPECT_TRUE(getSamples("out.wav") == getSamples("in.wav"));
}

TEST_F(Program, KeepsTheOldPictureIfWritingFails) {
    // Here "-" means the standard output; the command "test" fails if a file of this name appears.
    EXPECT_EQ(Run("panel Delay --picture - | cat >sent.png; test ! -e ./-"), 0) << errorOutput_;
    EXPECT_EQ(Run("panel Delay --picture old.png"), 0) << errorOutput_;
    const std::string old = ReadWholeFile(folder_ / "old.png");
    EXPECT_TRUE(old.starts_with("\x89PNG") && ReadWholeFile(folder_ / "sent.png") == old);
    EXPECT_EQ(RunScript("ulimit -f 4; vohost panel Equalizer --picture old.png"), 1);
    EXPECT_TRUE(ReadWholeFile(folder_ / "old.png") == old);
}

TEST_F(Program, RejectsPipedDataThatIsNotSound) {
    ASSERT_EQ(mkfifo((folder_ / "pipe").c_str(), 0600), 0);
    // The sender keeps the pipe open, so the program must judge from these few bytes without
    // waiting for more. If it waited, timeout would return 124 instead of 1.
    for (const char* start : {"head -c 100 /dev/zero", "printf '\\377\\377'; head -c 10000 /dev/zero"}) {
        EXPECT_EQ(RunScript("{ " + std::string(start) + R"(; exec sleep 60; } >pipe & sender=$!
            timeout 20 vohost process Delay pipe out.wav 2>said
            result=$?
            kill $sender
            exit $result)"),
                  1);
        EXPECT_NE(ReadWholeFile(folder_ / "said").find("The data from \"pipe\" isn't a sound file."),
                  std::string::npos);
    }
}

TEST_F(Program, RegistersTheAbsolutePathOfTheLibrary) {
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder_ / "data");
    std::filesystem::copy_file(VO_LIBRARY_PATH, folder_ / "VoAudioPlugins.so");
    EXPECT_EQ(Run("register ./VoAudioPlugins.so >/dev/null"), 0) << errorOutput_;
    ASSERT_EQ(mkfifo((folder_ / "pipe").c_str(), 0600), 0);
    // None of these is a library. The registration is read only after these attempts, so they
    // mustn't have replaced it.
    for (const char* other : {"gone.so", ".", "in.wav", "pipe"})
        EXPECT_EQ(Run(std::string("register ") + other), 1) << other;
    EXPECT_NE(ReadWholeFile(folder_ / "data/VoAudioEffects.vops")
                  .find("library=\"" + (folder_ / "VoAudioPlugins.so").string() + "\""),
              std::string::npos);
}

TEST_F(Program, SavesAndLoadsSettingsWithTheButtonsOfAPanel) {
    // Keeps the panel away from the real files of the user and lets its dialogs work in the test
    // folder.
    const VoEnvironmentVariable home("HOME", folder_.GetPath()),
        config("XDG_CONFIG_HOME", folder_ / "config"), data("XDG_DATA_HOME", folder_ / "data");
    // The steps are: save the first state, store it as "song", change the feedback, try to
    // overwrite "song" but cancel, load "song", and try to load a broken file. A step that is
    // cancelled or refused must change nothing.
    WriteWholeFile(folder_ / "script", "save before.xml\n"
                                       "move save\nclick\ntype song\nkey Enter\n"
                                       "move feedback\nwheel 120\nsave changed.xml\n"
                                       "move save\nclick\ntype song\nkey Enter\nkey Enter\nkey Escape\n"
                                       "move load\nclick\nmove \"song\"\ndoubleclick\n"
                                       "move load\nclick\nmove \"broken\"\ndoubleclick\n"
                                       "move \"Close\"\nclick\nsave after.xml\n");
    WriteWholeFile(folder_ / "broken.xml", "<settings parameterfeedback=\"0.1\"");
    EXPECT_EQ(Run("panel Delay --input script"), 0) << errorOutput_;
    const std::string before = ReadWholeFile(folder_ / "before.xml");
    // Shows that the wheel really changed something; otherwise the comparisons below would prove
    // little.
    EXPECT_NE(ReadWholeFile(folder_ / "changed.xml"), before);
    EXPECT_EQ(ReadWholeFile(folder_ / "song.xml"), before)
        << "an existing file must only be replaced after a confirmation";
    // Loading "song" has undone the change, and the broken file has left no trace.
    EXPECT_EQ(ReadWholeFile(folder_ / "after.xml"), before);

    std::filesystem::create_directory(folder_ / "kit");
    std::filesystem::copy(folder_ / "in.wav", folder_ / "kit");
    const std::string kit = (folder_ / "kit").string();
    WriteWholeFile(folder_ / "script",
                   "move customsamplepath\nclick\nmove CustomSamplePathEdit\nclick\nkey Ctrl+A\ntype " + kit);
    EXPECT_EQ(Run("panel Sampler --input script --save kit.xml"), 0) << errorOutput_;
    EXPECT_NE(ReadWholeFile(folder_ / "kit.xml").find("\"in.wav\""), std::string::npos)
        << "a folder that was typed last must be applied";
}

TEST_F(Program, RunsScriptsIndependentlyOfTheSavedWindowSize) {
    const VoEnvironmentVariable config("XDG_CONFIG_HOME", folder_ / "config");
    WriteWholeFile(folder_ / "script", "move shapeeditor 100 50\ndoubleclick\nresize 700 600");
    EXPECT_EQ(Run("panel WaveShaper --input script --save monday.xml"), 0) << errorOutput_;
    // This size differs from the one in the script. If it were used, the double-click at 100, 50
    // could hit another point of the curve, and the saved settings would differ.
    const std::string state = R"(<ControlState windowscale="100" windowsizex="900" windowsizey="800"/>)";
    std::filesystem::create_directories(folder_ / "config/vohost");
    WriteWholeFile(folder_ / "config/vohost/VoWaveShaper.winstate", state);
    EXPECT_EQ(Run("panel WaveShaper --input script --save tuesday.xml"), 0) << errorOutput_;
    EXPECT_EQ(ReadWholeFile(folder_ / "tuesday.xml"), ReadWholeFile(folder_ / "monday.xml"));
    // The script resizes the window, but this mustn't change the size that the user has saved.
    EXPECT_EQ(ReadWholeFile(folder_ / "config/vohost/VoWaveShaper.winstate"), state);
}

TEST_F(Program, LoadsSettingsOfEarlierVersions) {
    // Old attribute names must still be understood. The resonance 0.3 is expected as 0.7, which is
    // 1 - 0.3, and the gain 6 of the equalizer as 12.
    WriteWholeFile(folder_ / "bandpass", R"(<settings parameterhighfreq="2.5" parameterhighres="0.3"/>)");
    WriteWholeFile(folder_ / "equalizer", R"(<settings parameterhighfreq="3.5" parametermiddlegain="6"/>)");
    // The same file is read and then replaced, so the loading must be finished before the saving.
    EXPECT_EQ(Run("process BandPass in.wav out.wav --load bandpass --save bandpass"), 0) << errorOutput_;
    EXPECT_NE(ReadWholeFile(folder_ / "bandpass").find("parameterhighresonance=\"0.7000\""),
              std::string::npos);
    EXPECT_EQ(Run("process Equalizer in.wav out.wav --load equalizer --save equalizer"), 0) << errorOutput_;
    EXPECT_NE(ReadWholeFile(folder_ / "equalizer").find("y=\"12.0000\""), std::string::npos);
    EXPECT_EQ(errorOutput_, "");
}

TEST_F(Program, RefusesToReplaceFilesOfAnotherKind) {
    WriteWholeFile(folder_ / "settings", "<settings/>");
    std::filesystem::copy(folder_ / "in.wav", folder_ / "recording");
    const std::string sound = ReadWholeFile(folder_ / "recording");
    WriteWholeFile(folder_ / "window", "<window/>");
    // The length is given because the text contains zero bytes, and would otherwise end at the
    // first of them: 4 + 4 + 6 + 4 = 18.
    WriteWholeFile(folder_ / "song.mid", std::string("MThd\0\0\0\6\0\0\0\1\0\x60MTrk", 18));
    WriteWholeFile(folder_ / "words", "Let it ring.");
    WriteWholeFile(folder_ / "half", "<settings>\n<a");
    // In the last case, printf turns the octal number 222 into the byte 0x92, which isn't valid
    // UTF-8 on its own. As a name for settings it is refused, but further below a sound file may
    // have it.
    const std::pair<const char*, const char*> cases[] = {
        {"process Delay in.wav settings", "\"settings\" exists and isn't a sound file"},
        {"process Delay in.wav song.mid", "\"song.mid\" exists and isn't a sound file"},
        {"play Synthesizer4NN words", "\"words\" exists and isn't a sound file"},
        {"process Delay in.wav new --save recording", "\"recording\" exists and isn't a settings file"},
        {"process Delay in.wav new --save window", "\"window\" exists and isn't a settings file"},
        {"process Delay in.wav new --save half", "vohost: half:2: "},
        {"process Delay in.wav new --save in.wav", "name it \"in.xml\""},
        {"process Delay in.wav new --save new.caf", "name it \"new.xml\""},
        {"process Delay in.wav new.svg", "name it \"new.wav\""},
        {"panel Delay --picture new.mp3", "name it \"new.png\""},
        {"process Delay in.wav new --load recording", "\"recording\" isn't a settings file."},
        {"panel Delay --picture recording", "\"recording\" exists and isn't a picture file"},
        {"process Delay in.wav new --save $(printf 'Don\\222t')", "isn't written in UTF-8"},
    };
    // Each of these commands must fail before it creates its output. "Dont" would appear if the
    // invalid byte were dropped from the name.
    for (const auto& [arguments, reason] : cases) {
        EXPECT_EQ(Run(arguments), 1) << arguments;
        EXPECT_NE(errorOutput_.find(reason), std::string::npos) << errorOutput_;
        EXPECT_FALSE(std::filesystem::exists(folder_ / "new")) << arguments;
        EXPECT_FALSE(std::filesystem::exists(folder_ / "Dont")) << arguments;
    }
    EXPECT_EQ(ReadWholeFile(folder_ / "settings"), "<settings/>");
    EXPECT_EQ(ReadWholeFile(folder_ / "words"), "Let it ring.");
    EXPECT_TRUE(ReadWholeFile(folder_ / "recording") == sound);
    EXPECT_TRUE(ReadWholeFile(folder_ / "in.wav") == sound);
    // A file of the same kind may be replaced, even if it is the input itself.
    EXPECT_EQ(Run("process Delay recording recording --save settings"), 0) << errorOutput_;
    EXPECT_EQ(Run("process Delay recording $(printf 'Don\\222t')"), 0) << errorOutput_;
    EXPECT_TRUE(std::filesystem::exists(folder_ / "Don\222t"));
}

TEST_F(Program, ReportsAConfigurationThatCantBeRead) {
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder_.GetPath());
    WriteWholeFile(folder_ / "VoAudioPluginsConfiguration.cfg", "<a GlobalPath=\"/mine>\n</a>");
    // "list" works without a readable configuration and only complains, but "play Sampler" must
    // fail with the same position in its message.
    EXPECT_EQ(Run("list >/dev/null"), 0);
    EXPECT_NE(errorOutput_.find("VoAudioPluginsConfiguration.cfg:1: "), std::string::npos) << errorOutput_;
    EXPECT_EQ(Run("play Sampler out.wav"), 1);
    EXPECT_NE(errorOutput_.find("VoAudioPluginsConfiguration.cfg:1: "), std::string::npos) << errorOutput_;
    EXPECT_EQ(std::count(errorOutput_.begin(), errorOutput_.end(), '\n'), 1) << errorOutput_;
}

TEST_F(Program, CreatesTheSoundFolderAndReportsMissingSounds) {
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder_ / "data");
    const std::string samples = (folder_ / "data/VoAudioPlugins/Samples").string();
    // The command creates the missing folder and fails only because no sound is in it. The message
    // names the folder.
    EXPECT_EQ(Run("play Sampler out.wav --save start.xml"), 1);
    EXPECT_NE(errorOutput_.find("\"" + samples + "\""), std::string::npos) << errorOutput_;
    EXPECT_TRUE(std::filesystem::exists(folder_ / "start.xml"))
        << "the settings must be saved even if there is no sound";

    // The name is relative to the sound folder, not to the folder with the settings, where an
    // in.wav exists.
    WriteWholeFile(folder_ / "in.xml", "<settings filename=\"in.wav\"/>");
    EXPECT_EQ(Run("play Sampler out.wav --load in.xml"), 1);
    EXPECT_NE(errorOutput_.find("\"" + samples + "/in.wav\""), std::string::npos) << errorOutput_;

    WriteWholeFile(samples + "/in.wav", "RIFF");
    EXPECT_EQ(Run("play Sampler out.wav --load in.xml"), 1);
    EXPECT_NE(errorOutput_.find("it is no plain WAVE or MPEG sound"), std::string::npos) << errorOutput_;
    std::filesystem::remove(samples + "/in.wav");

    // The command must not wait for this pipe, to which no program writes.
    ASSERT_EQ(mkfifo((samples + "/in.wav").c_str(), 0600), 0);
    EXPECT_EQ(Run("play Sampler out.wav --load in.xml"), 1);
    EXPECT_NE(errorOutput_.find("it is no plain WAVE or MPEG sound"), std::string::npos) << errorOutput_;
    std::filesystem::remove(samples + "/in.wav");

    std::filesystem::create_symlink("in.wav", samples + "/in.wav"); // a link to itself, which can't be opened
    EXPECT_EQ(Run("play Sampler out.wav --load in.xml"), 1);
    EXPECT_NE(errorOutput_.find("/in.wav\" can't be read: "), std::string::npos) << errorOutput_;
    std::filesystem::remove(samples + "/in.wav");

    std::filesystem::copy(folder_ / "in.wav", samples);
    EXPECT_EQ(Run("play Sampler out.wav --load in.xml"), 0);
    EXPECT_EQ(errorOutput_, "");
    // 0.001 seconds are only 44 of the 1000 frames.
    EXPECT_EQ(Run("play Sampler out.wav --load in.xml --seconds 0.001 --block 10"), 0);
    EXPECT_NE(errorOutput_.find("cut off"), std::string::npos) << errorOutput_;
    // These seconds are the whole length of the sound, which has 1000 frames at 44.1 kHz.
    EXPECT_EQ(Run("play Sampler out.wav --load in.xml --seconds 0.0226757 --rate 48000"), 0);
    // At 48 kHz the sound takes 1000 / 44100 * 48000 = 1088.435 frames, and the rounded seconds
    // give 1088.434. So small a difference mustn't cause the warning.
    EXPECT_EQ(errorOutput_, "");
}

TEST_F(Program, SaysHowToChooseTheFileOfAnInstrument) {
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder_.GetPath());
    VoCreateInstrumentSounds(ToVoPath(folder_.GetPath()));
    for (const std::string instrument : {"Sampler", "MultiSampler", "SubSampleSynthesizer", "Scratcher"}) {
        EXPECT_EQ(Run("play " + instrument + " out.wav"), 1);
        // The message ends with a command, which this test runs.
        const std::size_t command = errorOutput_.rfind(": ") + 2;
        // Cuts out the command between the last colon and the final line break, which is why 1 is
        // subtracted.
        const std::string choose = errorOutput_.substr(command, errorOutput_.size() - 1 - command);
        // Running it must produce the settings in FILE, which the next line loads.
        EXPECT_EQ(RunScript(choose + " --tree >/dev/null"), 0) << errorOutput_;
        EXPECT_EQ(Run("play " + instrument + " out.wav --load FILE"), 0) << errorOutput_;
        const VoSound sound = VoReadSoundFile(folder_ / "out.wav");
        EXPECT_GT(std::ranges::max(sound.channels[0]), 0.1F) << instrument;
    }
}

TEST_F(Program, CreatesTheSoundFolderAsSoonAsItIsPossible) {
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder_.GetPath());
    WriteWholeFile(folder_ / "VoAudioPlugins", "in the way");
    // The second start must report the problem again, since it still exists.
    for (int start = 0; start < 2; ++start) {
        EXPECT_EQ(Run("list >/dev/null"), 0);
        EXPECT_NE(errorOutput_.find("/VoAudioPlugins\". File exists"), std::string::npos) << errorOutput_;
    }
    std::filesystem::remove(folder_ / "VoAudioPlugins");
    EXPECT_EQ(Run("list >/dev/null"), 0);
    EXPECT_EQ(errorOutput_, "");
    EXPECT_TRUE(std::filesystem::exists(folder_ / "VoAudioPlugins/Samples"));
}

TEST_F(Program, KeepsTheSoundFolderThatTheUserHasChosen) {
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder_.GetPath());
    const std::string chosen = "<VoAudioPluginsCfg GlobalPath=\"/mine\"/>";
    WriteWholeFile(folder_ / "VoAudioPluginsConfiguration.cfg", chosen);
    EXPECT_EQ(Run("list >/dev/null"), 0);
    EXPECT_EQ(ReadWholeFile(folder_ / "VoAudioPluginsConfiguration.cfg"), chosen);
    EXPECT_FALSE(std::filesystem::exists(folder_ / "VoAudioPlugins"));
}

TEST_F(Program, SavesTheSettingsOfAnInstrument) {
    EXPECT_EQ(Run("play Synthesizer4NN out.wav --seconds 0.1 --save s.xml"), 0) << errorOutput_;
    EXPECT_NE(ReadWholeFile(folder_ / "s.xml").find("plugin=\"VoSynthesizer"), std::string::npos);
}

TEST_F(Program, StartsANoteAfterTheRequestedSilence) {
    EXPECT_EQ(Run("play Synthesizer4NN out.wav --start 10000 --seconds 0.1"), 0) << errorOutput_;
    const VoSound sound = VoReadSoundFile(folder_ / "out.wav");
    const std::span samples(sound.channels[0]);
    // These are 10000 frames of silence and 0.1 * 44100 = 4410 frames of the note.
    ASSERT_EQ(samples.size(), 14'410U);
    EXPECT_EQ(std::ranges::count(samples.first(10'000), 0.0F), 10'000);
    // A wave can pass through zero, so some of the 4410 samples may be 0.
    EXPECT_LT(std::ranges::count(samples.subspan(10'000), 0.0F), 1000);
}

TEST_F(Program, AddsATailOfTheRequestedLength) {
    EXPECT_EQ(Run("process Delay in.wav out.wav --tail 0.35"), 0) << errorOutput_;
    // 0.35 * 44100 = 15435 frames are added to the 1000 of the input.
    EXPECT_EQ(VoReadSoundFile(folder_ / "out.wav").GetLength(), 1000 + 15'435);
}

TEST_F(Program, PrintsEachChangedParameterOnce) {
    // 1 Hz is below the minimum of 20 Hz. The command fails although the second value would be
    // valid.
    EXPECT_EQ(Run("process BandPass in.wav out.wav --text highfreq=1 --text 'highfreq=0.5 kHz'"), 1);
    EXPECT_EQ(Run("process BandPass in.wav out.wav --text highfreq=50 --text 'highfreq=0.5 kHz'"), 0);
    EXPECT_EQ(errorOutput_, "High-pass filter: Frequency 500 Hz\n");
    // 1.301 is the minimum of this parameter, as `info` prints it.
    EXPECT_EQ(Run("process BandPass in.wav out.wav --set highfreq=1.301"), 0);
    // The parameter is a logarithm with the base 10: 10 to the power of 1.301 is 19.9986, printed
    // as 20.0.
    EXPECT_EQ(errorOutput_, "High-pass filter: Frequency 20.0 Hz\n");
}

TEST_F(Program, PrintsTheHelpOfACommandAndIgnoresFurtherArguments) {
    EXPECT_EQ(Run("help process Delay >asked; vohost process --help >wanted; cmp asked wanted"), 0)
        << errorOutput_;
}

TEST_F(Program, PrintsOneLineWithoutTitlesForEachParameterInAPipe) {
    EXPECT_EQ(Run("info BandPass | head -n 1 >first"), 0) << errorOutput_;
    EXPECT_EQ(ReadWholeFile(folder_ / "first"), "highenable\tEnable\t0\t1\t1\t1\ton\t\tHigh-pass filter\t"
                                                "Enable button enables/disables the filter.\n");
}

TEST_F(Program, ReportsTheLineOfAnErrorInADescription) {
    const std::pair<const char*, const char*> cases[] = {
        {"<window>\n<vertical>\n</horizontal>\n</window>",
         "3: Invalid file contents. Invalid closing element"},
        {"<window>\n<vertical>\n<static\n stml='&lt;b'/>\n</vertical>\n</window>",
         "3: Invalid file contents. "},
        {"<window stml=''>\n\n<tracker><value/></tracker>\n</window>",
         "3: Could not find required attribute (type)."},
        {"", "1: The XML does not contain any elements."},
    };
    for (const auto& [description, errorOutput] : cases) {
        std::string file = description;
        std::ranges::replace(file, '\'', '"');
        WriteWholeFile(folder_ / "w.xml", file);
        EXPECT_EQ(Run("window w.xml --tree"), 1) << description;
        EXPECT_NE(errorOutput_.find(std::string("vohost: w.xml:") + errorOutput), std::string::npos)
            << errorOutput_;
    }
}

TEST_F(Program, ReportsErrorsInOneLineAndLeavesNoFile) {
    WriteWholeFile(folder_ / "empty", "");
    WriteWholeFile(folder_ / "close", "close");
    WriteWholeFile(folder_ / "dialog", "move load\nclick");
    WriteWholeFile(folder_ / "hold", "hold Shft");
    WriteWholeFile(folder_ / "broken.xml", "<settings>\n<a>\n</b>\n</settings>");
    WriteWholeFile(folder_ / "window.xml", R"(<window caption="Hello"/>)");
    WriteWholeFile(folder_ / "gone.xml", R"(<settings filename="gone.wav"/>)");
    WriteWholeFile(folder_ / "own.xml", R"(<settings CustomSamplePath="1" filename="own.wav"/>)");
    WriteWholeFile(folder_ / "whole.xml",
                   R"(<settings CustomSamplePath="1" subpath="/gone" filename="a.wav"/>)");
    // Provides settings of Delay for a case below. The sound isn't called out.wav, because that
    // file must not exist after any case.
    EXPECT_EQ(Run("process Delay in.wav saved.wav --save delay.xml"), 0);
    // A socket file can't be opened like a normal file, and a link to itself never leads to one.
    ASSERT_EQ(mknod((folder_ / "socket").c_str(), S_IFSOCK | 0600, 0), 0);
    std::filesystem::create_symlink("loop", folder_ / "loop");
    // /dev/full refuses each write for lack of space, /dev/zero never ends, and printf makes a
    // name of 300 digits, more than the usual limit of 255 bytes. In that case gone.wav is
    // missing, too, so the output name must be checked first. An empty reason matches any message.
    const std::pair<const char*, const char*> cases[] = {
        {"process Delay missing.wav out.wav", "There is no file \"missing.wav\"."},
        {"process Delay loop out.wav", "\"loop\" can't be read: Too many levels of symbolic links."},
        {"process Delay in.wav loop/out.wav",
         "\"loop/out.wav\" can't be written: Too many levels of symbolic links."},
        {"process Delay . out.wav", "\".\" is a folder"},
        {"process Delay socket out.wav", "\"socket\" can't be read: "},
        {"process Delay - out.wav <&-", "\"-\" can't be read: "},
        {"process Delay in.wav out.wav --tail 90000",
         "--tail takes a number from 0 to 86400, not \"90000\"."},
        {"process Delay in.wav out.wav --tail 1,5",
         "a number from 0 to 86400, not \"1,5\". Use a decimal point."},
        {"play Sampler out.wav --rate 44,100", "1000000, not \"44,100\". Leave out the comma."},
        {"process Delay empty out.wav", "\"empty\" contains no sound"},
        {"process Equalizer in.wav out.wav --text gain=1", "VoEqualizer has no parameters"},
        {"process Delay in.wav out.wav -tail 1", "\"process\" has no option -tail"},
        {"process Delay in.wav out.wav --load missing.xml", "There is no file \"missing.xml\"."},
        {"process Delay in.wav out.wav --load broken.xml", "vohost: broken.xml:3: "},
        {"process BandPass in.wav out.wav --load delay.xml", "the settings of VoDelay, not of VoBandPass"},
        {"process BandPass in.wav out.wav --load window.xml", "contains no settings of VoBandPass"},
        {"process Delay in.wav out.wav --set echo=1", "no parameter \"echo\""},
        {"process Delay in.wav out.wav --set delay=9", "500 ms"},
        {"process Delay in.wav out.wav --set delay=0,3", "a number, not \"0,3\". Use a decimal point."},
        {"process Delay in.wav out.wav --text 'delay=soon'", "500 ms"},
        {"process Delay in.wav out.wav --save missing/s.xml", "There is no folder \"missing\""},
        {"process Delay in.wav missing/out.wav", "There is no folder \"missing\""},
        {"process Delay gone.wav $(printf '%0300d')", "doesn't allow the file name"},
        {"process Delay in.wav out.flac", "name it \"out.wav\""},
        {"process Delay in.wav out.raw", "name it \"out.wav\""},
        {"panel Delay --input .", "\".\" is a folder"},
        {"panel Delay --picture out.jpg", "name it \"out.png\""},
        {"panel Delay --input close --picture out.png", "because the script has closed the window"},
        {"panel Delay --input close --tree", "because the script has closed the window"},
        {"panel Delay --input dialog --picture /dev/full", "No space left"},
        {"panel Delay --input hold", "hold:1: \"Shft\" isn't Ctrl, Alt or Shift."},
        {"process Delay in.wav /dev/full", "No space left"},
        {"play Sampler out.wav", "No sound file is chosen"},
        {"play Sampler out.wav --load gone.xml", "gone.wav\" doesn't exist"},
        {"play Sampler out.wav --load own.xml", "own.wav\" is in your own sample folder"},
        {"play Sampler out.wav --load whole.xml", "\"/gone/a.wav\" doesn't exist"},
        {"play SubSampleSynthesizer out.wav", "SubSampleLibraries\" and saves the settings"},
        {"process Delay in.wav out.wav --load /dev/zero", "vohost: /dev/zero:1: "},
        {"panel Sampler --sound in.wav", "--sound is only for effects"},
        {"demo .", "contains other files"},
        {"list >/dev/full", ""},
    };
    for (const auto& [arguments, reason] : cases) {
        EXPECT_EQ(Run(arguments), 1) << arguments;
        EXPECT_TRUE(errorOutput_.find("vohost: ") != std::string::npos) << arguments;
        EXPECT_TRUE(errorOutput_.find(reason) != std::string::npos) << errorOutput_;
        EXPECT_EQ(std::count(errorOutput_.begin(), errorOutput_.end(), '\n'), 1) << errorOutput_;
        for (const char* file : {"out.wav", "out.flac", "out.jpg", "out.png"})
            EXPECT_FALSE(std::filesystem::exists(folder_ / file)) << arguments;
    }
    // /dev/null is no folder, so nothing can be created below it, even by the root user.
    const VoEnvironmentVariable data("XDG_DATA_HOME", "/dev/null/nowhere");
    EXPECT_EQ(Run("register"), 1) << errorOutput_;
}

} // namespace
