#include "plugins/instruments/multisampler/multisample_voice.h"
#include "support/instrument_test.h"
#include "tests/audio/samples/multisample_file.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <functional>
#include <set>
#include <sys/resource.h>
#include <thread>

namespace {

constexpr int kFrames = 1000; ///< a second of the files that the tests make

/// What a track that was made at that level plays at full volume.
double LevelOf(double level) {
    return level / 127;
}

struct MultiSampler : InstrumentTest {
    MultiSampler() : InstrumentTest("MultiSampler") { options.rate = kFrames; }

    void Write(const MultiSampleFile& file) {
        folder.AddFile("MultiSamples/kit.kdMultiSample", ContentOf(*file.Make()));
    }
    void LoadKit(const std::string& attributes = "", const std::string& children = "") {
        Load("<settings filename=\"kit.kdMultiSample\" " + attributes + ">" + children + "</settings>");
    }

    /// The levels of both channels at the start of a note.
    std::pair<double, double> GetLevels() {
        const VoSampleBuffer sound = Play(options);
        return {sound[0][0], sound[1][0]};
    }

    VoNote options;
};

TEST_F(MultiSampler, PicksTheRecordingByVelocityAndBringsItToTheLoudnessOfTheNote) {
    MultiSampleFile file;
    for (const int level : {1, 20, 10, 50, 100})
        file.AddSample(level, 100, level);
    Write(file);
    const std::string centred = "pan0=\"0\" volume0=\"1\" ";
    const std::string steep =
        R"(<velocity><Point x="0" y="0"/><Point x="0.5" y="1"/><Point x="1" y="1"/></velocity>)";
    const struct {
        std::string attributes, children;
        double velocity;
        double recorded; ///< level of the recording that is heard
        double raised;   ///< by so much, to get from there to full loudness
    } cases[] = {
        {"", "", 1, 100, 1},      {"", "", 0.51, 100, 1},
        {"", "", 0.5, 50, 2},     {"", "", 0.15, 50, 2},
        {"", "", 0.1, 10, 10},    {"", "", 0.005, 1, 20},
        {"", steep, 0.01, 20, 5}, {"parametersinglesample=\"1\"", "", 0.25, 100, 1},
    };
    options.gain = 0.5;
    for (const auto& c : cases) {
        LoadKit(centred + c.attributes, c.children);
        options.velocity = c.velocity;
        for (const char* const settings : {"as they are written", "as they are saved"}) {
            EXPECT_NEAR(GetLevels().first, LevelOf(c.recorded) * c.raised * c.velocity * options.gain, 1e-5)
                << c.velocity << c.attributes << c.children << settings;
            const std::string saved = Save(plugin);
            LoadKit("", "<velocity/>"); // loading has to bring back the old one
            Load(saved);
        }
    }
}

TEST_F(MultiSampler, PlaysTheSoundAsFarAsItsSettingsSayForEveryBlockSize) {
    MultiSampleFile file;
    file.AddSample(1, kFrames);
    for (int i = 0; i < kFrames; ++i)
        file.data[i] = static_cast<char>(127 + i / 10);
    Write(file);
    const struct {
        const char* attributes;
        const char* children;
        double pitch;
        int length;      ///< of the note, in frames
        int frame;       ///< of the note
        double recorded; ///< frame of the recording that is heard there
        double volume = 1;
    } cases[] = {
        {"", "", 1, 1000, 555, 555},
        {"", "", 2, 500, 210, 420},
        {"parameterdelay=\"0.1\"", "", 1, 1100, 655, 555},
        {"parameterdelay=\"0.1\"", "", 1, 1100, 99, 0, 0},
        {"parameterdelay=\"-0.15\"", "", 1, 850, 405, 555},
        {"parameterdelay=\"-9\"", "", 0.5, 1600, 10, 205},
        {"", R"(<envelope><Point x="0" y="1"/><Point x="1" y="0"/></envelope>)", 1, 1000, 250, 250, 0.75},
        {"", R"(<envelope><Point x="0" y="1"/><Point x="0.5" y="0"/><Point x="1" y="0"/></envelope>)", 2, 250,
         125, 250, 0.5},
    };
    for (const auto& c : cases)
        for (const int block : {1, 64, 10000}) {
            SCOPED_TRACE(testing::Message()
                         << c.attributes << c.children << c.pitch << ", blocks of " << block);
            LoadKit(std::string("volume0=\"1\" pan0=\"0\" ") + c.attributes, c.children);
            options.block = block;
            options.pitch = c.pitch;
            const VoSampleBuffer sound = Play(options);
            EXPECT_EQ(sound.GetLength(), (c.length + block - 1) / block * block);
            EXPECT_NEAR(sound[0][c.frame], LevelOf(std::floor(c.recorded / 10)) * c.volume, 1e-5);
            EXPECT_TRUE(sound.GetPart(c.length, block).IsSilent(0));
        }
}

TEST_F(MultiSampler, MixesItsTracksAndFollowsTheirSwitchesDuringANote) {
    MultiSampleFile file(3); // at levels of 1, 2 and 3, all softer and a little to the left
    file.AddSample(1, kFrames, 10);
    Write(file);
    const auto expectLevels = [](const std::pair<double, double>& levels, double left, double right) {
        EXPECT_NEAR(levels.first, LevelOf(left), 1e-5);
        EXPECT_NEAR(levels.second, LevelOf(right), 1e-5);
    };
    LoadKit();
    expectLevels(GetLevels(), 60 * 0.5 * 1.25, 60 * 0.5 * 0.75);
    LoadKit(R"(volume0="1" pan0="1" enabling1="0" volume2="0")");
    expectLevels(GetLevels(), 0, 20);
    LoadKit(R"(volume0="1" pan0="1" enabling1="0" volume1="1" pan1="-1" solo="1")");
    expectLevels(GetLevels(), 40, 0);

    LoadKit(R"(pan0="0" pan1="0" pan2="0")");
    plugin.Call(kVoSetVoiceFormat, 2, kFrames);
    HostNote note(
        plugin,
        {.startDelay = 0, .reserved = {}, .layerGain = {1, 1}, .gain = 0, .pitch = 1, .stream = nullptr});
    VoSampleBuffer block;
    block.Allocate(2, 64);
    const auto expect = [&](double before, double after, const char* why) {
        for (int i = 0; i < 4; ++i) { // 256 frames, in which tracks come and go
            EXPECT_EQ(note.Render(block), 0);
            EXPECT_NEAR(block[1][32] / LevelOf(1), std::lerp(before, after, 0.125 + i * 0.25), 0.1) << why;
        }
    };
    expect(30, 30, "all");
    LoadKit(R"(solo="2" volume2="1")");
    expect(30, 15, "volumes are for new notes");
    LoadKit(R"(enabling0="0")");
    expect(15, 25, "two of them");
    EXPECT_EQ(note.Render(block), 0);
    Load("<settings/>");
    EXPECT_EQ(note.Render(block), 0);
    EXPECT_NEAR(block[1][0] / LevelOf(1), 25, 1e-4) << "it goes on without the plug-in's file";
    EXPECT_FALSE(HostNote(plugin, {0, {}, {1, 1}, 1, 1, nullptr}).IsStarted());
}

TEST_F(MultiSampler, BeginsAtOnceAndChoosesAmongAllRecordingsWhenTheyAreLoaded) {
    MultiSampleFile file;
    for (const int level : {80, 60, 40, 20}) { // two groups, both longer than what is there at once
        const bool isLoud = level <= 40;
        file.AddSample(isLoud, 3 * kFrames, level).SetNumber("rms", isLoud ? 1 : 0.5);
    }
    Write(file);
    const auto play = [&](int frame) { return std::lround(Play(options)[0][frame] / LevelOf(1)); };
    const auto soon = [](const std::function<bool()>& condition) {
        for (int i = 0; i < 300'000 && !condition(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return condition();
    };
    LoadKit(R"(volume0="1" pan0="0" parametersinglesample="1")");
    EXPECT_EQ(play(2399), 40);
    EXPECT_TRUE(soon([&] { return play(2999) == 40; }));

    options.seconds = 0.1;
    plugin.FindParameter("singlesample")->SetInteger(0);
    std::set<long> heard;
    EXPECT_TRUE(soon([&] { return heard.insert(play(0)), heard.size() > 1; }));
    EXPECT_EQ(heard, (std::set<long>{20, 40}));
}

TEST_F(MultiSampler, KeepsWhatHasSoundedOfAFileThatWasWrittenJustBefore) {
    const auto write = [this](int level) {
        MultiSampleFile file(10); // tracks, which take their time to load
        file.AddSample(1, 100 * kFrames, level);
        Write(file);
        LoadKit();
    };
    options.seconds = 3;
    const auto play = [&](int frame) { return Play(options)[0][frame]; };
    write(5);
    const float start = play(0);
    for (int i = 0; i < 300'000 && play(2999) == 0; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    LoadKit();
    EXPECT_EQ(play(2999), start);
    VoHostPlugin other(entry);
    VoXMLItem settings = ItemOf(Save(plugin));
    other.Call(kVoLoadSettings, &settings);
    EXPECT_EQ(VoPlayNote(other, options).value()[0][2999], start) << "in whatever instrument";
    write(6);
    EXPECT_GT(play(0), start);
}

TEST_F(MultiSampler, GoesAndComesWithoutAClickWhereTheDiskIsTooSlow) {
    MultiSampleFile file;
    file.AddSample(1, 5 * kFrames, 100);
    VoTrackMix mix;
    VoEnvelopeData flat;
    flat.AddEndPoints(1, 1);
    constexpr int kBlock = 100;
    for (const int loaded :
         {0, 500, 2300, 2400, 2500, 3000}) // frame of the note at which the record is there
        for (const double step : {0.7, 1.0}) {
            const auto multisample = std::make_shared<VoMultiSample>(file.Make(), VoMultiSample::kUnlimited);
            VoMultiSampleVoice voice(multisample, 0, VoPlayhead(0, step, 5 * kFrames, flat), 1, mix, kFrames);
            VoSampleBuffer note;
            note.Allocate(1, 4000);
            for (int start = 0; start < note.GetLength(); start += kBlock) {
                if (start == loaded)
                    multisample->LoadSample(0);
                EXPECT_TRUE(voice.Render(note.GetPart(start, kBlock)));
            }
            float steepest = 0;
            for (int i = 3; i < note.GetLength(); ++i) // the sound begins at once
                steepest = std::max(steepest, std::abs(note[0][i] - note[0][i - 1]));
            const bool isInTime = loaded * step < 2400;
            EXPECT_LT(steepest, isInTime ? 1e-6 : 0.0101) << loaded << ", " << step;
            EXPECT_NEAR(note[0][3999], LevelOf(100), 1e-5);
        }
}

TEST_F(MultiSampler, SavesTheTracksThatItHas) {
    MultiSampleFile file(2);
    file.AddSample(1, 10);
    Write(file);
    LoadKit(R"(volume1="1.5" enabling0="0" solo="1" parameterdelay="0.1" subpath="." pan2="1")");
    VoXMLItem settings("settings");
    settings.SetAttribute("volume7", "1");
    plugin.Call(kVoSaveSettings, &settings);
    std::string attributes;
    for (const VoAttribute& attribute : settings.GetAttributes())
        attributes += (attribute.name + "=" + attribute.value + " ").ToUTF8();
    EXPECT_EQ(attributes, "enabling0=0 enabling1=1 filename=kit.kdMultiSample pan0=-0.2500 pan1=-0.2500 "
                          "parameterdelay=0.1000 parametermaxlength=20.0000 parametersinglesample=0 solo=1 "
                          "subpath=. volume0=0.5000 volume1=1.5000 ");
    VoHostPlugin other(entry);
    other.Call(kVoLoadSettings, &settings);
    EXPECT_EQ(Save(other), Save(plugin));
}

TEST_F(MultiSampler, KeepsTheMixOfAMissingFile) {
    MultiSampleFile file(2);
    file.AddSample(1, 10);
    Write(file);
    LoadKit(R"(volume1="1.5" pan0="0.5" enabling0="0" solo="1")");
    const std::string mixed = Save(plugin);

    std::filesystem::rename(folder / "MultiSamples", folder / "gone");
    VoXMLItem settings = ItemOf(mixed);
    for (int i = 0; i < 2; ++i) { // opened and saved without the sounds, again and again
        VoHostPlugin other(entry);
        other.Call(kVoLoadSettings, &settings);
        other.Call(kVoSaveSettings, &settings);
        EXPECT_EQ(Save(other), mixed);
    }
    plugin.Call(kVoUpdateParameters, 1);
    EXPECT_EQ(Save(plugin), mixed) << "the file went while it was in use";

    std::filesystem::rename(folder / "gone", folder / "MultiSamples");
    plugin.Call(kVoUpdateParameters, 1);
    EXPECT_EQ(Save(plugin), mixed) << "it is back";
    plugin.Call(kVoLoadSettings, &settings);
    EXPECT_EQ(Save(plugin), mixed);
    plugin.Call(kVoUpdateParameters, 1);
    EXPECT_NE(Save(plugin), mixed) << "now the file's own mix counts";
}

TEST_F(MultiSampler, SoundsWhenTheTrackThatSilencedOthersHasGone) {
    const std::string mix = R"(volume0="1" volume1="1" pan0="0" pan1="0" enabling0="0" )";
    for (const auto& [tracks, solo, level] :
         {std::tuple{2, 2, 20}, {2, 1, 20}, {2, 0, 10}, {1, 2, 10}, {1, -1, 10}}) {
        MultiSampleFile file(tracks);
        file.AddSample(1, kFrames, 10);
        Write(file);
        LoadKit(mix + "solo=\"" + std::to_string(solo) + "\"");
        EXPECT_NEAR(GetLevels().first, LevelOf(level), 1e-5) << tracks << " tracks, solo " << solo;
        VoXMLItem settings("settings");
        plugin.Call(kVoSaveSettings, &settings);
        EXPECT_EQ(settings.GetInteger("solo", 0), solo) << "the track may come back";
    }
}

TEST_F(MultiSampler, CutsWhatPlaysWhereLoadedSettingsSay) {
    MultiSampleFile file;
    file.AddSample(1, 2 * kFrames, 10);
    Write(file);
    for (const int seconds : {2, 1, 2}) {
        LoadKit("parametermaxlength=\"" + std::to_string(seconds) + "\"");
        EXPECT_EQ(Play(options).GetLength() / options.block, seconds * kFrames / options.block + 1);
    }
}

TEST_F(MultiSampler, ReadsAnotherLengthThatCouldNotBeReadAtFirst) {
#ifdef VO_SANITIZED
    GTEST_SKIP() << "Sanitizers open files themselves.";
#endif
    MultiSampleFile file;
    file.AddSample(1, 2 * kFrames, 10);
    Write(file);
    const auto expect = [&](int seconds) {
        EXPECT_EQ(Play(options).GetLength() / options.block, seconds * kFrames / options.block + 1);
    };
    rlimit normal{};
    ::getrlimit(RLIMIT_NOFILE, &normal);
    const rlimit none{0, normal.rlim_max};
    for (const bool isTurned : {false, true}) {
        LoadKit(R"(parametermaxlength="1")");
        ::setrlimit(RLIMIT_NOFILE, &none);
        if (isTurned) {
            plugin.FindParameter("maxlength")->SetReal(2);
            plugin.Call(kVoUpdateParameters, 0);
        } else {
            LoadKit(R"(parametermaxlength="2")");
        }
        ::setrlimit(RLIMIT_NOFILE, &normal);
        expect(1);
        LoadKit(R"(parametermaxlength="2")");
        expect(2);
    }
}

TEST_F(MultiSampler, ReadsTheFileAgainWhenTheHostAsks) {
    MultiSampleFile file, next;
    file.AddSample(1, 2 * kFrames, 10);
    next.AddSample(1, 2 * kFrames, 20);
    Write(file);
    LoadKit(R"(volume0="1" pan0="0" solo="0")");
    Write(next);
    const int notifications = plugin.GetChangeCount();
    plugin.Call(kVoUpdateParameters, 0);
    EXPECT_NEAR(GetLevels().first, LevelOf(10), 1e-5);
    EXPECT_EQ(plugin.GetChangeCount(), notifications);

    plugin.FindParameter("maxlength")->SetReal(1);
    plugin.Call(kVoUpdateParameters, 0);
    EXPECT_NEAR(GetLevels().first, LevelOf(20), 1e-5) << "another length needs it, and keeps the mix";
    EXPECT_LT(Play(options).GetLength(), kFrames + options.block);
    EXPECT_EQ(plugin.GetChangeCount(), notifications);

    plugin.Call(kVoUpdateParameters, 1);
    EXPECT_NEAR(GetLevels().first, LevelOf(20) * 0.5 * 1.25, 1e-5) << "with the volume and pan of the file";
    EXPECT_EQ(plugin.GetChangeCount(), notifications + 1);
    EXPECT_LT(Play(options).GetLength(), kFrames + options.block);

    std::filesystem::remove_all(folder / "MultiSamples");
    plugin.Call(kVoUpdateParameters, 1);
    EXPECT_EQ(plugin.GetChangeCount(), notifications + 2);
    EXPECT_FALSE(VoPlayNote(plugin, options));
}

} // namespace
