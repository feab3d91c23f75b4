/*
 * Checks that sound played in a loop goes on while its source changes. Steady levels are written
 * to a wave file, seconds of output are pulled from a loop with Play, and single samples tell
 * which version is heard, while the file is replaced, touched or made unreachable. Two tests let a
 * speaker pull the sound through SDL's disk driver instead. The last test drives a note loop
 * around a sampler, whose settings change between the blocks.
 */
#include "host/sound/effect_loop.h"
#include "host/sound/note_loop.h"
#include "host/sound/speaker.h"
#include "support/instrument_test.h"

#include <atomic>
#include <chrono>
#include <functional>
#include <thread>

namespace {

/// Half a second of one value, the other sign in the second channel.
VoSound MakeSteady(int channels, int rate, float level) {
    VoSound sound;
    sound.sampleRate = rate;
    for (int i = 0; i < channels; ++i)
        sound.channels.emplace_back(rate / 2, i % 2 == 0 ? level : -level);
    return sound;
}

// The order of the members matters: path needs folder, and analyzer is destroyed before the
// library it was created from.
struct SoundLoop : testing::Test {
    void Write(int channels, int rate, float level) {
        VoWriteWaveFile(path, MakeSteady(channels, rate, level));
    }

    VoTemporaryFolder folder;
    const std::string path = folder / "mix.wav";
    VoHostLibrary library{VO_LIBRARY_PATH};
    std::unique_ptr<VoHostPlugin> analyzer =
        VoCreatePlugin(library, VoFindPlugin("Analyzer")); // changes nothing
};

// Polls every millisecond for up to a minute. A failed assertion ends only this function, so the
// calling test then goes on.
void ExpectSoon(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!condition()) {
        ASSERT_LT(std::chrono::steady_clock::now(), end);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

} // namespace

TEST_F(SoundLoop, GoesOnWithWhatIsExportedAgain) {
    Write(1, 22050, 0.25F);
    VoHostEffectLoop loop(*analyzer, path);
    // Three seconds are six rounds of the half-second file, so the last sample shows that it is
    // repeated.
    const VoSampleBuffer first = loop.Play(3);
    EXPECT_EQ(first.GetChannelCount(), 1);
    EXPECT_EQ(first[0][first.GetLength() - 1], 0.25F);

    const std::string old = ReadWholeFile(path);
    // Four bytes aren't a complete sound, so the loop has to keep the one it has already read.
    WriteWholeFile(path, "RIFF");
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(loop.Play(0.5)[0][0], 0.25F) << "there is nothing new yet";
    // Each format differs from the one before in channels or rate, so the wait can't be satisfied
    // by the previous sound.
    for (const auto& [channels, rate] : {std::pair{4, 48000}, {2, 22050}, {2, 44100}, {1, 44100}}) {
        SCOPED_TRACE(testing::Message() << channels << " channels, " << rate);
        Write(channels, rate, 0.5F);
        ExpectSoon([&, wanted = std::pair(channels, rate)] {
            loop.Play(0.5);
            return std::pair(loop.GetChannelCount(), loop.GetSampleRate()) == wanted;
        });
        const VoSampleBuffer next = loop.Play(2);
        ASSERT_EQ(next.GetChannelCount(), channels);
        for (int channel = 0; channel < channels; ++channel)
            for (int i = 0; i < next.GetLength(); ++i)
                ASSERT_EQ(next[channel][i], channel % 2 == 0 ? 0.5F : -0.5F) << i;
    }
}

TEST_F(SoundLoop, IsHeardWhileSomebodyStillWritesIt) {
    VoSound song = MakeSteady(1, 22050, 0.25F);
    // The song has half a second at 0.25 and then 3.5 seconds at 0.5.
    song.channels[0].resize(4 * 22050, 0.5F);
    VoWriteWaveFile(path, song);
    VoHostEffectLoop loop(*analyzer, path);
    const std::jthread writer([&](const std::stop_token& end) {
        while (!end.stop_requested())
            std::filesystem::last_write_time(path, std::filesystem::file_time_type::clock::now());
    });
    int partsBehindFirst = 0;
    // The song has eight such parts, and seven of them begin at 0.5, which makes 87 in 100 if
    // nothing disturbs it. A loop that starts anew each time would count none.
    for (int i = 0; i < 100; ++i)
        partsBehindFirst += loop.Play(0.5)[0][0] == 0.5F;
    EXPECT_GT(partsBehindFirst, 40) << "and not its first half second again and again";
}

TEST_F(SoundLoop, GoesOnWhileTheFolderCantBeReached) {
    Write(1, 22050, 0.25F);
    VoHostEffectLoop loop(*analyzer, path);
    const std::filesystem::path drive = folder.GetPath(), elsewhere = drive.string() + "-elsewhere";
    std::filesystem::rename(drive, elsewhere);
    std::filesystem::create_symlink(drive, drive); // which is neither there nor missing
    EXPECT_EQ(loop.Play(5)[0][22050], 0.25F);
    std::filesystem::remove(drive);
    std::filesystem::rename(elsewhere, drive);
    Write(1, 22050, 0.5F);
    ExpectSoon([&] { return loop.Play(0.5)[0][0] == 0.5F; });
}

TEST_F(SoundLoop, IsHeardInItsOwnFormat) {
    const std::string heard = folder / "heard.raw";
    const VoEnvironmentVariable driver("SDL_AUDIODRIVER", "disk"), file("SDL_DISKAUDIOFILE", heard);
    // Searches everything that the disk driver has written so far for these consecutive samples.
    const auto hears = [&](std::vector<float> frame) {
        const std::string samples = std::filesystem::exists(heard) ? ReadWholeFile(heard) : "";
        const auto* const first = reinterpret_cast<const float*>(samples.data());
        const auto* const last = first + samples.size() / sizeof(float);
        // Behind the silence that a device begins with. SDL 3 converts to the rate of the device.
        const auto isNear = [](float one, float other) { return std::abs(one - other) < 0.001F; };
        return std::search(first, last, frame.begin(), frame.end(), isNear) != last;
    };
    Write(1, 22050, 0.25F);
    VoHostEffectLoop loop(*analyzer, path);
    VoHostSpeaker speaker(loop);
    ExpectSoon([&] { return hears({0.25F, 0.25F, 0.25F, 0.25F}); });
    Write(2, 48000, 0.5F);
    // The second channel has the opposite sign, so interleaved stereo alternates, unlike the mono
    // sound before.
    ExpectSoon([&] {
        library.GetWindows().GetDesktop().Settle();
        return hears({0.5F, -0.5F, 0.5F, -0.5F});
    });
    EXPECT_EQ(loop.GetSampleRate(), 48000);
}

/// Notes how much is asked for at once.
class CountingLoop final : public VoHostSoundLoop {
public:
    CountingLoop(VoHostPlugin& plugin, int rate) : VoHostSoundLoop(plugin) {
        channelCount_ = 1;
        sampleRate_ = rate;
    }
    using VoHostSoundLoop::Play;
    // Keeps only the number of frames. It may be called from another thread while the test polls,
    // hence the atomic.
    void Play(VoChannels block) override { frames = block.GetLength(); }

    std::atomic<int> frames = 0;
};

TEST_F(SoundLoop, HasTheSameTimeAtAnyRate) {
    const VoEnvironmentVariable driver("SDL_AUDIODRIVER", "disk"),
        file("SDL_DISKAUDIOFILE", folder / "heard.raw");
    for (const int rate : {8000, 48000, 192000}) {
        CountingLoop loop(*analyzer, rate);
        VoHostSpeaker speaker(loop);
        ExpectSoon([&] { return loop.frames > 0; });
        // The block has to last 15 to 35 milliseconds: 120 to 280 frames at 8000 Hz, but 2880 to
        // 6720 at 192000 Hz.
        EXPECT_NEAR(1.0 * loop.frames / rate, 0.025, 0.01) << "a block at " << rate;
    }
}

class LoopedSampler : public InstrumentTest {
protected:
    LoopedSampler() : InstrumentTest("Sampler") {}
};

TEST_F(LoopedSampler, PlaysAnotherSampleAtOnce) {
    const auto record = [this](const char* name, float level) {
        VoSampleBuffer sound;
        sound.SetFormat(1, 44100, 10 * 44100, true);
        std::fill_n(sound[0], sound.GetLength(), level);
        folder.AddSample(name, sound);
    };
    record("Samples/a.wav", 0.25F);
    record("Samples/b.wav", 0.5F);
    Load(R"(<settings filename="a.wav"/>)");
    VoHostNoteLoop loop(plugin);
    // Returns 4410 frames, so index 4000 is near the end of a block.
    const auto play = [&] {
        library.GetWindows().GetDesktop().Settle();
        return loop.Play(0.1);
    };
    EXPECT_EQ(play()[0][4000], 0.25F);
    Load(R"(<settings filename="a.wav" parameterdelay="0.1"/>)");
    EXPECT_EQ(play()[0][4000], 0.25F) << "the note goes on";
    plugin.OnNotification(kVoSettingsChanged); // a parameter has moved by less than settings can say
    EXPECT_EQ(play()[0][511], 0.25F) << "and on";
    Load(R"(<settings filename="b.wav"/>)");
    // The old note is still heard in the first frame, has faded out by index 511, and the new
    // sample has taken over by index 4000.
    const VoSampleBuffer change = play();
    EXPECT_EQ(change[0][0], 0.25F);
    EXPECT_LT(change[0][511], 0.001F) << "without a click";
    EXPECT_EQ(change[0][4000], 0.5F);
    record("Samples/b.wav", 0.125F);
    Load(R"(<settings filename="b.wav"/>)");
    EXPECT_EQ(play()[0][4000], 0.125F) << "exported anew under the same name";

    Load("<settings/>");
    play();
    Load(R"(<settings filename="a.wav"/>)");
    // Index 511 is where the change above had faded to silence, so a needless restart would show
    // in the next block.
    loop.Play(0.01);
    EXPECT_EQ(play()[0][511], 0.25F) << "a note that plays it already goes on";
}
