/*
 * Tests the MultiSampler instrument with small files that Write() puts into the test folder and
 * LoadKit() loads through settings XML. Notes have the sample rate of the recordings, so a frame
 * of a note belongs to a known frame of a recording, and its level tells which recording, tracks,
 * volume and pan were used. Write() alone changes nothing in the plug-in: a new file takes effect
 * with the next load or reload. Other tests cover loading during a note, recordings shared between
 * instruments, and files that change, disappear or can't be opened.
 */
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

constexpr int kFrames = 1000; ///< one second of the recordings in the test files

/// Converts the level of a track to an amplitude. The test files contain 8-bit samples.
double GetTrackAmplitude(double level) {
    return level / 127;
}

struct MultiSampler : InstrumentTest {
    // With the sample rate of the recordings, a pitch of 1 plays exactly one recorded frame per
    // frame.
    MultiSampler() : InstrumentTest("MultiSampler") { options.sampleRate = kFrames; }

    // Replaces the previous file of the same name without telling the plug-in.
    void Write(const MultiSampleFile& file) {
        folder.AddFile("MultiSamples/kit.kdMultiSample", GetStreamText(*file.Make()));
    }
    // The arguments are inserted into the XML as they are. If the file can be read, volumes and
    // pans that are left out come from the file, not from the previous settings.
    void LoadKit(const std::string& attributes = "", const std::string& children = "") {
        Load("<settings filename=\"kit.kdMultiSample\" " + attributes + ">" + children + "</settings>");
    }

    /// Returns the first sample of a note in both channels.
    std::pair<double, double> GetLevels() {
        const VoSampleBuffer sound = Play(options);
        return {sound[0][0], sound[1][0]};
    }

    VoNote options;
};

TEST_F(MultiSampler, SelectsAndNormalizesTheRecordingForTheVelocity) {
    MultiSampleFile file;
    for (const int level : {1, 20, 10, 50, 100})
        file.AddSample(level, 100, level);
    Write(file);
    const std::string centered = "pan0=\"0\" volume0=\"1\" ";
    const std::string steep =
        R"(<velocity><Point x="0" y="0"/><Point x="0.5" y="1"/><Point x="1" y="1"/></velocity>)";
    // The gain raises a recording to the level of the loudest one, but not by more than 20: level
    // 50 gets 100 / 50 = 2, and level 1 gets 20 instead of 100. The steep curve only affects the
    // selection, because the volume still follows the note's own velocity of 0.01.
    const struct {
        std::string attributes, children;
        double velocity;
        double recorded; ///< level of the expected recording
        double gain;     ///< gain that normalizes the recording
    } cases[] = {
        {"", "", 1, 100, 1},      {"", "", 0.51, 100, 1},
        {"", "", 0.5, 50, 2},     {"", "", 0.15, 50, 2},
        {"", "", 0.1, 10, 10},    {"", "", 0.005, 1, 20},
        {"", steep, 0.01, 20, 5}, {"parametersinglesample=\"1\"", "", 0.25, 100, 1},
    };
    options.gain = 0.5;
    for (const auto& c : cases) {
        LoadKit(centered + c.attributes, c.children);
        options.velocity = c.velocity;
        // The first pass checks the settings from the table. They are then saved, overwritten and
        // loaded again, so the second pass checks what was saved.
        for (const char* const settings : {", loaded settings", ", saved settings"}) {
            EXPECT_NEAR(GetLevels().first, GetTrackAmplitude(c.recorded) * c.gain * c.velocity * options.gain,
                        1e-5)
                << "velocity " << c.velocity << " " << c.attributes << c.children << settings;
            const std::string saved = Save(plugin);
            LoadKit("", "<velocity/>"); // the next line must restore the old curve
            Load(saved);
        }
    }
}

TEST_F(MultiSampler, AppliesDelayPitchAndVolumeCurve) {
    MultiSampleFile file;
    file.AddSample(1, kFrames);
    // 127 is the zero level of these 8-bit samples. Each level lasts ten frames, so frame 555 has
    // level 55.
    for (int i = 0; i < kFrames; ++i)
        file.data[i] = static_cast<char>(127 + i / 10);
    Write(file);
    // A delay of -0.15 skips 150 frames, so frame 405 plays 405 + 150 = 555. The delay of -9 only
    // acts as -0.2: frame 10 plays 200 + 10 * 0.5 = 205, and the note lasts (1000 - 200) / 0.5 =
    // 1600 frames. In the last case, the note ends after 250 instead of 500 frames, because the
    // envelope stays at zero from the middle of the recording on.
    const struct {
        const char* attributes;
        const char* children;
        double pitch;
        int length;      ///< length of the note, in frames
        int frame;       ///< frame of the note to check
        double recorded; ///< expected frame of the recording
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
                         << c.attributes << c.children << ", pitch " << c.pitch << ", blocks of " << block);
            LoadKit(std::string("volume0=\"1\" pan0=\"0\" ") + c.attributes, c.children);
            options.blockSize = block;
            options.pitch = c.pitch;
            const VoSampleBuffer sound = Play(options);
            // Notes consist of whole blocks: with blocks of 64, a length of 1100 becomes 18 * 64 =
            // 1152.
            EXPECT_EQ(sound.GetLength(), (c.length + block - 1) / block * block);
            EXPECT_NEAR(sound[0][c.frame], GetTrackAmplitude(std::floor(c.recorded / 10)) * c.volume, 1e-5);
            EXPECT_TRUE(sound.GetBlock(c.length, block).IsSilent(0));
        }
}

TEST_F(MultiSampler, MixesTracksAndFadesThemDuringANote) {
    MultiSampleFile file(3); // with levels of 1, 2 and 3, a volume of 0.5 and a pan of -0.25
    // With their own levels, the three tracks reach 10, 20 and 30, together 60.
    file.AddSample(1, 2 * kFrames, 10);
    Write(file);
    const auto expectLevels = [](const std::pair<double, double>& levels, double left, double right) {
        EXPECT_NEAR(levels.first, GetTrackAmplitude(left), 1e-5);
        EXPECT_NEAR(levels.second, GetTrackAmplitude(right), 1e-5);
    };
    LoadKit();
    // The pan of -0.25 multiplies the left channel by 1.25 and the right one by 0.75.
    expectLevels(GetLevels(), 60 * 0.5 * 1.25, 60 * 0.5 * 0.75);
    LoadKit(R"(volume0="1" pan0="1" enabling1="0" volume2="0")");
    // Only track 0 is left. A full pan doubles it in one channel and mutes it in the other: 10 * 2
    // = 20.
    expectLevels(GetLevels(), 0, 20);
    LoadKit(R"(volume0="1" pan0="1" enabling1="0" volume1="1" pan1="-1" solo="1")");
    // The solo track is heard although it is disabled: 20 * 2 = 40.
    expectLevels(GetLevels(), 40, 0);

    // The volumes are those of the file again, so the centered tracks add up to 60 * 0.5 = 30.
    LoadKit(R"(pan0="0" pan1="0" pan2="0")");
    plugin.Call(kVoSetVoiceFormat, 2, kFrames);
    HostNote note(plugin, {.layerGain = {1, 1}, .gain = 0, .pitch = 1, .stream = nullptr});
    VoSampleBuffer block;
    block.Allocate(2, 64);
    // Frame 32 is the middle of a block of 64 frames, so block i shows the fade at (64 * i + 32) /
    // 256 = 0.125 + i * 0.25.
    const auto expect = [&](double before, double after, const char* why) {
        for (int i = 0; i < 4; ++i) { // 256 frames, the length of a crossfade
            EXPECT_EQ(note.Render(block), 0);
            EXPECT_NEAR(block[1][32] / GetTrackAmplitude(1), std::lerp(before, after, 0.125 + i * 0.25), 0.1)
                << why;
        }
    };
    expect(30, 30, "all tracks");
    // The running note keeps its volume of 0.5, so track 2 alone gives 30 * 0.5 = 15. The next
    // step expects (20 + 30) * 0.5 = 25 from tracks 1 and 2.
    LoadKit(R"(solo="2" volume2="1")");
    expect(30, 15, "only the solo track, because new volumes only apply to new notes");
    LoadKit(R"(enabling0="0")");
    expect(15, 25, "two of three tracks");
    LoadKit(R"(parametermaxlength="10")");
    expect(25, 30, "all tracks, although a new maximum length has reloaded the file");

    LoadKit(R"(solo="2")");
    // Renders the first quarter of the fade with the old file. The three blocks after loading the
    // other file complete the 256 frames, so that the level is steady in the next check.
    EXPECT_EQ(note.Render(block), 0);
    MultiSampleFile other;
    other.AddSample(1, kFrames);
    folder.AddFile("MultiSamples/other.kdMultiSample", GetStreamText(*other.Make()));
    Load(R"(<settings filename="other.kdMultiSample"/>)");
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(note.Render(block), 0);
    expect(15, 15, "the fade must end as if no other file had been loaded");
    Load(R"(<settings solo="0"/>)");
    expect(15, 15, "the note must continue after the plug-in has released the file");
    // Without a file, a new note has nothing to play, unlike the one that is still running.
    EXPECT_FALSE(HostNote(plugin, {0, {}, {1, 1}, 1, 1, nullptr}).IsStarted());
}

TEST_F(MultiSampler, StartsWithPreloadedSoundAndLaterUsesAllRecordings) {
    MultiSampleFile file;
    for (const int level : {80, 60, 40, 20}) { // two velocity layers that are longer than the preloaded sound
        // The recordings with the levels 40 and 20 form the loud layer, and those with 80 and 60
        // the quiet one. A level therefore shows the layer as well as the recording.
        const bool isLoud = level <= 40;
        file.AddSample(isLoud, 3 * kFrames, level).SetNumber("rms", isLoud ? 1 : 0.5);
    }
    Write(file);
    const auto play = [&](int frame) { return std::lround(Play(options)[0][frame] / GetTrackAmplitude(1)); };
    // Repeats the check with short pauses, because the time at which a recording is complete isn't
    // known. It gives up after 300000 attempts.
    const auto waitFor = [](const std::function<bool()>& condition) {
        for (int i = 0; i < 300'000 && !condition(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return condition();
    };
    LoadKit(R"(volume0="1" pan0="0" parametersinglesample="1")");
    // Frame 2399 must be available right after loading the settings, while frame 2999 may only
    // follow later.
    EXPECT_EQ(play(2399), 40);
    EXPECT_TRUE(waitFor([&] { return play(2999) == 40; }));

    options.maxSeconds = 0.1;
    plugin.FindParameter("singlesample")->SetInteger(0);
    std::set<long> levels;
    // Plays notes until a second level appears. Both must come from the loud layer, so 60 or 80
    // would fail the next check.
    EXPECT_TRUE(waitFor([&] { return levels.insert(play(0)), levels.size() > 1; }));
    EXPECT_EQ(levels, (std::set<long>{20, 40}));
}

TEST_F(MultiSampler, SharesLoadedRecordingsUntilTheFileChanges) {
    const auto write = [this](int level) {
        MultiSampleFile file(10); // ten tracks, so that loading takes some time
        file.AddSample(1, 100 * kFrames, level);
        Write(file);
        LoadKit();
    };
    // The recordings last 100 seconds, but the checks only need the first three.
    options.maxSeconds = 3;
    const auto play = [&](int frame) { return Play(options)[0][frame]; };
    write(5);
    const float start = play(0);
    // Frame 2999 remains zero until the recording has been loaded beyond its beginning. Its final
    // level is that of frame 0, because the recording is constant.
    for (int i = 0; i < 300'000 && play(2999) == 0; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    LoadKit();
    // There is no waiting before this check: if loading the unchanged file dropped the recordings,
    // the frame would be zero again.
    EXPECT_EQ(play(2999), start);
    VoHostPlugin other(entry);
    VoXMLItem settings = ParseXML(Save(plugin));
    other.Call(kVoLoadSettings, &settings);
    EXPECT_EQ(VoRenderNote(other, options).value()[0][2999], start)
        << "another instrument must use the loaded recording";
    // The file keeps its name but gets a higher level, so using the recordings in memory would
    // give the old value.
    write(6);
    EXPECT_GT(play(0), start);
}

TEST_F(MultiSampler, LateLoadingCausesNoClick) {
    MultiSampleFile file;
    file.AddSample(1, 5 * kFrames, 100);
    const auto mix = std::make_shared<const VoTrackMix>();
    VoEnvelopeData flat;
    // The volume stays constant, so that steps in the sound can only come from the loading.
    flat.AddEndPoints(1, 1);
    constexpr int kBlock = 100;
    // `loaded` is the frame of the note at which the record is loaded.
    for (const int loaded : {0, 500, 2300, 2400, 2500, 3000})
        for (const double step : {0.7, 1.0}) {
            const auto multisample = std::make_shared<VoMultiSample>(file.Make(), VoMultiSample::kUnlimited);
            VoMultiSampleVoice voice(multisample, 0, VoPlayhead(0, step, 5 * kFrames, flat), 1, mix, kFrames);
            VoSampleBuffer note;
            note.Allocate(1, 4000);
            for (int start = 0; start < note.GetLength(); start += kBlock) {
                // Loads the recording between two blocks, after the voice has been created and,
                // except for frame 0, while it is already playing.
                if (start == loaded)
                    multisample->LoadSample(0);
                EXPECT_TRUE(voice.Render(note.GetBlock(start, kBlock)));
            }
            float maxStep = 0;
            for (int i = 3; i < note.GetLength(); ++i) // skips the abrupt start of the sound
                maxStep = std::max(maxStep, std::abs(note[0][i] - note[0][i - 1]));
            // What counts is the position in the recording, not in the note: at a step of 0.7,
            // frame 3000 is at position 2100 and still in time. After position 2400, the sound has
            // to fade out and in again, as a hard cut would be a step of 100 / 127 = 0.79.
            const bool isInTime = loaded * step < 2400;
            EXPECT_LT(maxStep, isInTime ? 1e-6 : 0.0101) << "loaded in frame " << loaded << ", step " << step;
            EXPECT_NEAR(note[0][3999], GetTrackAmplitude(100), 1e-5);
        }
}

TEST_F(MultiSampler, SavesOnlyExistingTracks) {
    MultiSampleFile file(2);
    file.AddSample(1, 10);
    Write(file);
    // The file has no third track, so pan2 must be dropped. The same goes for volume7, which is
    // already in the host's element before saving.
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

    // Moving the folder away hides the file, and moving it back later restores it unchanged.
    std::filesystem::rename(folder / "MultiSamples", folder / "gone");
    VoXMLItem settings = ParseXML(mixed);
    for (int i = 0; i < 2; ++i) { // saves the settings repeatedly while the file is missing
        VoHostPlugin other(entry);
        // From the second pass on, this loads what the previous instrument saved without the file,
        // so a loss at either step would show.
        other.Call(kVoLoadSettings, &settings);
        other.Call(kVoSaveSettings, &settings);
        EXPECT_EQ(Save(other), mixed);
    }
    // With an argument of 1, the update reads the file again; with 0, it only applies changed
    // parameters.
    plugin.Call(kVoUpdateParameters, 1);
    EXPECT_EQ(Save(plugin), mixed) << "the file disappeared while it was in use";

    std::filesystem::rename(folder / "gone", folder / "MultiSamples");
    // The first reload after the file has returned must keep the mix from the settings. Only a
    // further reload may replace it.
    plugin.Call(kVoUpdateParameters, 1);
    EXPECT_EQ(Save(plugin), mixed) << "the file has returned";
    plugin.Call(kVoLoadSettings, &settings);
    EXPECT_EQ(Save(plugin), mixed);
    plugin.Call(kVoUpdateParameters, 1);
    EXPECT_NE(Save(plugin), mixed) << "another reload must apply the file's own mix";
}

TEST_F(MultiSampler, IgnoresTheSoloOfAMissingTrack) {
    const std::string mix = R"(volume0="1" volume1="1" pan0="0" pan1="0" enabling0="0" )";
    // With two tracks, a solo track that exists is heard even if it is disabled, and a missing one
    // leaves the enabled track 1 with its level of 20. In the cases with one track, that track is
    // heard with its level of 10 although enabling0 is 0.
    for (const auto& [tracks, solo, level] :
         {std::tuple{2, 2, 20}, {2, 1, 20}, {2, 0, 10}, {1, 2, 10}, {1, -1, 10}}) {
        MultiSampleFile file(tracks);
        file.AddSample(1, kFrames, 10);
        Write(file);
        LoadKit(mix + "solo=\"" + std::to_string(solo) + "\"");
        EXPECT_NEAR(GetLevels().first, GetTrackAmplitude(level), 1e-5) << tracks << " tracks, solo " << solo;
        VoXMLItem settings("settings");
        plugin.Call(kVoSaveSettings, &settings);
        EXPECT_EQ(settings.GetInteger("solo", 0), solo)
            << "the solo must be saved, because the track may return";
    }
}

TEST_F(MultiSampler, LimitsTheLengthOfRecordings) {
    MultiSampleFile file;
    file.AddSample(1, 2 * kFrames, 10);
    Write(file);
    // The last step back to 2 seconds shows that a shortened recording isn't kept for good.
    for (const int seconds : {2, 1, 2}) {
        LoadKit("parametermaxlength=\"" + std::to_string(seconds) + "\"");
        // Counted in blocks, the note has one more than fit completely into the recording.
        EXPECT_EQ(Play(options).GetLength() / options.blockSize, seconds * kFrames / options.blockSize + 1);
    }
}

TEST_F(MultiSampler, RetriesALengthChangeThatFailed) {
#ifdef VO_SANITIZED
    GTEST_SKIP() << "Sanitizers open files themselves.";
#endif
    MultiSampleFile file;
    file.AddSample(1, 2 * kFrames, 10);
    Write(file);
    const auto expect = [&](int seconds) {
        EXPECT_EQ(Play(options).GetLength() / options.blockSize, seconds * kFrames / options.blockSize + 1);
    };
    rlimit normal{};
    ::getrlimit(RLIMIT_NOFILE, &normal);
    // A soft limit of 0 makes it impossible to open another file. The hard limit must stay,
    // because the normal limit could not be restored otherwise.
    const rlimit none{0, normal.rlim_max};
    // The length changes once through the parameter and once through loaded settings, and both
    // must recover from the failure.
    for (const bool changesParameter : {false, true}) {
        LoadKit(R"(parametermaxlength="1")");
        ::setrlimit(RLIMIT_NOFILE, &none);
        if (changesParameter) {
            plugin.FindParameter("maxlength")->SetReal(2);
            plugin.Call(kVoUpdateParameters, 0);
        } else {
            LoadKit(R"(parametermaxlength="2")");
        }
        ::setrlimit(RLIMIT_NOFILE, &normal);
        // After the failed reload, the instrument still plays the recordings with the old length.
        expect(1);
        // The settings ask for 2 seconds a second time. Comparing only with the previous value of
        // the parameter would find no change and leave the old recordings in place.
        LoadKit(R"(parametermaxlength="2")");
        expect(2);
    }
}

TEST_F(MultiSampler, ReloadsTheFileWhenTheHostRequestsIt) {
    MultiSampleFile file, next;
    file.AddSample(1, 2 * kFrames, 10);
    next.AddSample(1, 2 * kFrames, 20);
    Write(file);
    LoadKit(R"(volume0="1" pan0="0" solo="0")");
    Write(next);
    const int notifications = plugin.GetSettingsChangeCount();
    // Without a changed parameter and with an argument of 0, the new content of the file must not
    // be noticed.
    plugin.Call(kVoUpdateParameters, 0);
    EXPECT_NEAR(GetLevels().first, GetTrackAmplitude(10), 1e-5);
    EXPECT_EQ(plugin.GetSettingsChangeCount(), notifications);

    plugin.FindParameter("maxlength")->SetReal(1);
    plugin.Call(kVoUpdateParameters, 0);
    EXPECT_NEAR(GetLevels().first, GetTrackAmplitude(20), 1e-5)
        << "a new maximum length must reload the file, but keep the mix";
    EXPECT_LT(Play(options).GetLength(), kFrames + options.blockSize);
    EXPECT_EQ(plugin.GetSettingsChangeCount(), notifications);

    // This reload also takes the mix from the file: 20 * 0.5 * 1.25 = 12.5 on the left. The
    // settings change, so the host gets a notification, but the maximum length of 1 second
    // remains.
    plugin.Call(kVoUpdateParameters, 1);
    EXPECT_NEAR(GetLevels().first, GetTrackAmplitude(20) * 0.5 * 1.25, 1e-5)
        << "the volume and pan of the file must apply";
    EXPECT_EQ(plugin.GetSettingsChangeCount(), notifications + 1);
    EXPECT_LT(Play(options).GetLength(), kFrames + options.blockSize);

    // Reloading a file that has disappeared counts as a change as well, and no note can be played
    // afterwards.
    std::filesystem::remove_all(folder / "MultiSamples");
    plugin.Call(kVoUpdateParameters, 1);
    EXPECT_EQ(plugin.GetSettingsChangeCount(), notifications + 2);
    EXPECT_FALSE(VoRenderNote(plugin, options));
}

} // namespace
