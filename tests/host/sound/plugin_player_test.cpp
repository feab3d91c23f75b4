/*
 * Checks that players keep sounding while their file, its folder or the audio device changes. Some
 * tests call Render directly and compare samples; others attach an audio output and let SDL's disk
 * driver write to a file or pipe that the test reads. The sounds have constant levels, so a single
 * sample tells which one is playing. Changes that take time are awaited by polling, and the polled
 * condition often does part of the work itself by rendering or processing events.
 */
#include "host/sound/audio_output.h"
#include "host/sound/effect_player.h"
#include "host/sound/instrument_player.h"
#include "platform/file.h"
#include "support/instrument_test.h"

#include <SDL2/SDL.h>
#include <atomic>
#include <chrono>
#include <csignal>
#include <fcntl.h>
#include <functional>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

namespace {

/// Returns half a second of constant samples. Every second channel has the value -`level`.
VoSound CreateConstantSound(int channels, int rate, float level) {
    VoSound sound;
    sound.sampleRate = rate;
    // The alternating sign reveals swapped or mixed channels. At 22050 Hz, each channel gets 11025
    // samples.
    for (int i = 0; i < channels; ++i)
        sound.channels.emplace_back(rate / 2, i % 2 == 0 ? level : -level);
    return sound;
}

struct PluginPlayer : testing::Test {
    void WriteConstantSound(int channels, int rate, float level) {
        VoWriteWaveFile(path, CreateConstantSound(channels, rate, level));
    }

    // The order of these members matters: `path` is built from `folder`, and `analyzer` is created
    // from `library` and destroyed before it.
    VoTemporaryFolder folder;
    const std::string path = folder / "mix.wav";
    VoHostLibrary library{VO_LIBRARY_PATH};
    /// An effect that doesn't change the sound.
    std::unique_ptr<VoHostPlugin> analyzer = VoCreatePlugin(library, VoFindPlugin("Analyzer"));
};

// Calls the condition about every millisecond, so it may have side effects that bring the result
// closer. After a timeout, the assertion leaves only this function, and the calling test goes on
// with its next statement.
void ExpectWithinOneMinute(const std::function<bool()>& condition) {
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!condition()) {
        ASSERT_LT(std::chrono::steady_clock::now(), deadline);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

/// Returns whether a file that SDL's disk driver has written contains these interleaved samples.
bool ContainsFrames(const std::string& playedFile, const std::vector<float>& frames) {
    // The driver may not have created the file yet. It then counts as empty, and the search finds
    // nothing.
    const std::string samples = std::filesystem::exists(playedFile) ? ReadWholeFile(playedFile) : "";
    const auto* const first = reinterpret_cast<const float*>(samples.data());
    // The division drops an incomplete sample at the end, since the file can be read while SDL
    // still writes it: 10 bytes give 2 samples.
    const auto* const last = first + samples.size() / sizeof(float);
    // Searches the whole file, because the device starts with silence. Accepts small differences, because
    // SDL 3 converts the sound to the sample rate of the device.
    const auto isNear = [](float one, float other) { return std::abs(one - other) < 0.001F; };
    return std::search(first, last, frames.begin(), frames.end(), isNear) != last;
}

} // namespace

TEST_F(PluginPlayer, ContinuesWithAFileThatIsExportedAgain) {
    WriteConstantSound(1, 22050, 0.25F);
    VoHostEffectPlayer player(*analyzer, path);
    // Three seconds are more than the half second in the file, so the last sample is right only if
    // the player repeats the sound.
    const VoSampleBuffer first = player.Render(3);
    EXPECT_EQ(first.GetChannelCount(), 1);
    EXPECT_EQ(first[0][first.GetLength() - 1], 0.25F);

    const std::string old = ReadWholeFile(path);
    // Leaves only the first four bytes of a wave file, as if an export had just begun.
    WriteWholeFile(path, "RIFF");
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(player.Render(0.5)[0][0], 0.25F) << "the new file is still incomplete";
    // The steps change both the channels and the rate, then only the rate, then only the channels.
    for (const auto& [channels, rate] : {std::pair{4, 48000}, {2, 22050}, {2, 44100}, {1, 44100}}) {
        SCOPED_TRACE(testing::Message() << channels << " channels, " << rate);
        WriteConstantSound(channels, rate, 0.5F);
        // `wanted` is a copy because lambdas can capture structured bindings only since C++20.
        ExpectWithinOneMinute([&, wanted = std::pair(channels, rate)] {
            player.Render(0.5);
            return std::pair(player.GetChannelCount(), player.GetSampleRate()) == wanted;
        });
        // Two seconds cover the new sound four times. Every sample must match, so a remainder of
        // the old sound would fail.
        const VoSampleBuffer next = player.Render(2);
        ASSERT_EQ(next.GetChannelCount(), channels);
        for (int channel = 0; channel < channels; ++channel)
            for (int i = 0; i < next.GetLength(); ++i)
                ASSERT_EQ(next[channel][i], channel % 2 == 0 ? 0.5F : -0.5F) << i;
    }
}

TEST_F(PluginPlayer, PlaysTheWholeFileWhileAnotherProgramWritesIt) {
    VoSound song = CreateConstantSound(1, 22050, 0.25F);
    // Extends the sound to four seconds: the first half second stays at 0.25 and the rest is 0.5.
    song.channels[0].resize(4 * 22050, 0.5F);
    VoWriteWaveFile(path, song);
    VoHostEffectPlayer player(*analyzer, path);
    int buffersAfterFirst = 0;
    for (int i = 0; i < 100; ++i) {
        // Changes only the time of the file, not its content.
        std::filesystem::last_write_time(path, std::filesystem::file_time_type::clock::now());
        // Counts buffers that start after the first half second. The song fills 8 buffers, so
        // without restarts 87 of 100 count; with a restart before each buffer, none would.
        buffersAfterFirst += player.Render(0.5)[0][0] == 0.5F;
        std::this_thread::sleep_for(std::chrono::milliseconds(1)); // so that the player notices each change
    }
    EXPECT_GT(buffersAfterFirst, 40) << "the player restarts too often";
}

TEST_F(PluginPlayer, ContinuesWhileTheFolderIsInaccessible) {
    WriteConstantSound(1, 22050, 0.25F);
    VoHostEffectPlayer player(*analyzer, path);
    const std::filesystem::path folderPath = folder.GetPath(),
                                movedFolder = folderPath.string() + "-elsewhere";
    std::filesystem::rename(folderPath, movedFolder);
    // The link points to itself, so resolving the path fails with too many links.
    std::filesystem::create_symlink(folderPath, folderPath); // causes another error than a missing folder
    // Sample 22050 is the first of the third repetition, so the player must go on repeating
    // without the file.
    EXPECT_EQ(player.Render(5)[0][22050], 0.25F);
    // Removes the link itself. It must go first, because a folder can't be renamed over a link.
    std::filesystem::remove(folderPath);
    std::filesystem::rename(movedFolder, folderPath);
    WriteConstantSound(1, 22050, 0.5F);
    ExpectWithinOneMinute([&] { return player.Render(0.5)[0][0] == 0.5F; });
}

TEST_F(PluginPlayer, OpensTheDeviceInTheFormatOfTheSound) {
    const std::string playedFile = folder / "heard.raw";
    // Must be set before the output exists, because SDL reads them when it starts the driver and
    // opens the device.
    const VoEnvironmentVariable driver("SDL_AUDIODRIVER", "disk"), file("SDL_DISKAUDIOFILE", playedFile);
    const auto wasPlayed = [&](const std::vector<float>& frames) {
        return ContainsFrames(playedFile, frames);
    };
    WriteConstantSound(1, 22050, 0.25F);
    VoHostEffectPlayer player(*analyzer, path);
    VoHostAudioOutput output(player);
    ExpectWithinOneMinute([&] { return wasPlayed({0.25F, 0.25F, 0.25F, 0.25F}); });
    WriteConstantSound(2, 48000, 0.5F);
    // Processes events while waiting, unlike the wait above. The alternating signs show that both
    // channels arrive separately.
    ExpectWithinOneMinute([&] {
        library.GetWindowSystem().GetDesktop().ProcessEvents();
        return wasPlayed({0.5F, -0.5F, 0.5F, -0.5F});
    });
    EXPECT_EQ(player.GetSampleRate(), 48000);
}

TEST_F(PluginPlayer, LimitsBurstsForTheDevice) {
    const std::string playedFile = folder / "heard.raw";
    const VoEnvironmentVariable driver("SDL_AUDIODRIVER", "disk"), file("SDL_DISKAUDIOFILE", playedFile);
    VoHostEffectPlayer player(*analyzer, CreateConstantSound(2, 48000, 100.0F));
    VoHostAudioOutput output(player);
    // The level of 100 must arrive as 4, with the sign of each channel kept.
    ExpectWithinOneMinute([&] { return ContainsFrames(playedFile, {4.0F, -4.0F, 4.0F, -4.0F}); });
}

/// Stores the length of the blocks that the audio device requests.
class BlockLengthRecorder final : public VoHostPluginPlayer {
public:
    BlockLengthRecorder(VoHostPlugin& plugin, int rate) : VoHostPluginPlayer(plugin) {
        // The output needs a format, and no sound file provides one here.
        channelCount_ = 1;
        sampleRate_ = rate;
    }
    using VoHostPluginPlayer::Render;
    void Render(VoChannels block) override { blockLength = block.GetLength(); }

    // Atomic because the audio thread writes it while the test reads it. Zero means that no block
    // was requested yet.
    std::atomic<int> blockLength = 0;
};

TEST_F(PluginPlayer, PlaysSeveralSoundsInBlocksOfTheSameDuration) {
    const VoEnvironmentVariable driver("SDL_AUDIODRIVER", "disk"),
        file("SDL_DISKAUDIOFILE", folder / "heard.raw");
    // Declared before the outputs, so that the players outlive them.
    BlockLengthRecorder players[] = {{*analyzer, 8000}, {*analyzer, 48000}, {*analyzer, 192000}};
    const VoHostAudioOutput outputs[] = {VoHostAudioOutput(players[0]), VoHostAudioOutput(players[1]),
                                         VoHostAudioOutput(players[2])};
    for (BlockLengthRecorder& player : players) {
        ExpectWithinOneMinute([&] { return player.blockLength > 0; });
        // Allows 15 to 35 ms, which is 120 to 280 samples at 8000 Hz but 2880 to 6720 at 192000
        // Hz. No fixed block length fits all three rates. The factor 1.0 avoids an integer
        // division, which would give 0.
        EXPECT_NEAR(1.0 * player.blockLength / player.GetSampleRate(), 0.025, 0.01)
            << "at " << player.GetSampleRate() << " Hz";
    }
}

TEST_F(PluginPlayer, SurvivesADeviceThatHangsOrDisappears) {
    // SDL writes the sound to a pipe. While no program reads the pipe, SDL waits to open it, like a sound
    // server that doesn't respond. When the reader closes the pipe, SDL reports that the device was removed.
    const std::string device = folder / "device", nextDevice = folder / "next";
    const VoEnvironmentVariable driver("SDL_AUDIODRIVER", "disk"), file("SDL_DISKAUDIOFILE", device);
    // Otherwise, writing to a pipe without a reader would end the whole test program. Now the
    // write just fails, and SDL can report it.
    std::signal(SIGPIPE, SIG_IGN);
    ASSERT_EQ(mkfifo(device.c_str(), 0600), 0);
    WriteConstantSound(1, 22050, 0.25F);
    {
        VoHostEffectPlayer player(*analyzer, path);
        const VoHostAudioOutput output(player);
        // Closes the output while SDL waits. SDL opens the device as soon as it has a driver.
        ExpectWithinOneMinute([] { return SDL_GetCurrentAudioDriver() != nullptr; });
    }
    VoHostEffectPlayer player(*analyzer, path);
    // Optional, so that the output can be closed below while the last reader is still open.
    std::optional<VoHostAudioOutput> output(player);
    // The second pass shows that a device that was opened again can also disappear and be
    // replaced.
    for (int i = 0; i < 2; ++i) {
        // Without O_NONBLOCK, opening the pipe would wait for a writer, and reading would wait for
        // data, so the time limit couldn't work.
        const VoSystemFile reader(::open(device.c_str(), O_RDONLY | O_NONBLOCK));
        ExpectWithinOneMinute([&] {
            SDL_PumpEvents(); // SDL 3 reports removed devices only here
            float sample = 0;
            // Skips the silence at the start of the device; the sound itself has the level 0.25.
            return ::read(reader.GetDescriptor(), &sample, sizeof(sample)) == sizeof(sample) && sample > 0.2F;
        });
        // The next sound can only come from a device that was opened again.
        ASSERT_EQ(mkfifo(nextDevice.c_str(), 0600), 0);
        std::filesystem::rename(nextDevice, device);
    }
    EXPECT_FALSE(SDL_HasEvent(SDL_AUDIODEVICEADDED))
        << "SDL 3 would list the devices when it reports a new one, and wait for a device that hangs";
    // Reads the pipe until the output is closed. Otherwise SDL would wait, and other tests couldn't use it.
    const VoSystemFile lastReader(::open(device.c_str(), O_RDONLY | O_NONBLOCK));
    output.reset();
}

class InstrumentPlayer : public InstrumentTest {
protected:
    InstrumentPlayer() : InstrumentTest("Sampler") {}
};

TEST_F(InstrumentPlayer, SwitchesToANewSampleAtOnce) {
    const auto writeSample = [this](const char* name, float level) {
        VoSampleBuffer sound;
        // Ten seconds are far more than this test renders, so a note can't end just because its
        // sample does.
        sound.SetFormat(1, 44100, 10 * 44100, true);
        std::fill_n(sound[0], sound.GetLength(), level);
        folder.AddSample(name, sound);
    };
    writeSample("Samples/a.wav", 0.25F);
    writeSample("Samples/b.wav", 0.5F);
    Load(R"(<settings filename="a.wav"/>)");
    VoHostInstrumentPlayer player(plugin);
    // Processes pending events before rendering, so that their effects are included in the
    // returned sound.
    const auto play = [&] {
        library.GetWindowSystem().GetDesktop().ProcessEvents();
        return player.Render(0.1);
    };
    EXPECT_EQ(play()[0][4000], 0.25F);
    Load(R"(<settings filename="a.wav" parameterdelay="0.1"/>)");
    EXPECT_EQ(play()[0][4000], 0.25F) << "a change of other settings must not end the note";
    plugin.OnNotification(kVoSettingsChanged); // as the host does after it has changed a parameter
    EXPECT_EQ(play()[0][511], 0.25F) << "a notification of the host must not end the note";
    Load(R"(<settings filename="b.wav"/>)");
    // The switch has three stages: the old level at sample 0, near silence by sample 511, and the
    // new level by sample 4000. The other checks of sample 511 rely on this, because an unwanted
    // switch would be almost silent there.
    const VoSampleBuffer transition = play();
    EXPECT_EQ(transition[0][0], 0.25F);
    EXPECT_LT(transition[0][511], 0.001F) << "the old note must fade out";
    EXPECT_EQ(transition[0][4000], 0.5F);
    // Only the content changes, so comparing file names isn't enough to notice the new sample.
    writeSample("Samples/b.wav", 0.125F);
    Load(R"(<settings filename="b.wav"/>)");
    EXPECT_EQ(play()[0][4000], 0.125F) << "the file was replaced under the same name";

    Load("<settings/>");
    play();
    Load(R"(<settings filename="a.wav"/>)");
    // Renders without processing events first, so that the note can start with the new file before
    // play() handles what Load has left pending.
    player.Render(0.01);
    EXPECT_EQ(play()[0][511], 0.25F) << "a note that already plays the new file must continue";
}
