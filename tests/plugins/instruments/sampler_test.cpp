#include "plugins/common/sample_import.h"
#include "support/allocation_counter.h"
#include "support/instrument_test.h"

#include <future>

namespace {

constexpr int kFrames = 1000;

/// The samples of a file are this far from each other, the right channel above 10.
VoSampleBuffer MakeRamp(float slope, int frames = kFrames) {
    VoSampleBuffer ramp;
    ramp.Allocate(2, frames);
    for (int i = 0; i < frames; ++i) {
        ramp[0][i] = slope * static_cast<float>(i);
        ramp[1][i] = 10 + ramp[0][i];
    }
    return ramp;
}

struct Sampler : InstrumentTest {
    Sampler() : InstrumentTest("Sampler") {
        folder.AddSample("Samples/drums/ramp.wav", MakeRamp(1));
        Load(R"(<settings subpath="drums" filename="ramp.wav"/>)");
        plugin.Call(kVoSetVoiceFormat, 2, 44100);
    }

    std::string GetPath(const std::string& name) const { return folder / name; }

    /// Command 20, with the texts of a host.
    std::intptr_t Import(const char* group, const std::string& directory, const char* fileName) {
        VoServiceArgs texts(group, directory.c_str(), fileName);
        return plugin.Call(kVoCallOperation, "ImportSample", &texts);
    }
    /// Sub-path, file name and whether they mean the user's own folder.
    std::string SaveNames() {
        VoXMLItem settings;
        plugin.Call(kVoSaveSettings, &settings);
        return (settings.GetAttribute("subpath") + "|" + settings.GetAttribute("filename") + "|" +
                settings.GetAttribute("CustomSamplePath"))
            .ToUTF8();
    }
    /// What frame 100 of a new note is, which tells the file that plays; -1 for none.
    float Listen() {
        HostNote note(plugin, {0, {}, {}, 1, 1, nullptr});
        VoSampleBuffer block = MakeRamp(0, 101);
        if (!note.IsStarted())
            return -1;
        note.Render(block);
        return block[0][100];
    }
};

TEST_F(Sampler, TakesNoOtherPointsForItsCurve) {
    Load(
        R"(<settings subpath="drums" filename="ramp.wav"><Point x="0" y="0"/><Point x="1" y="0"/></settings>)");
    EXPECT_EQ(Listen(), 100);
}

TEST_F(Sampler, PlaysTheSampleOnceAfterItsDelay) {
    const struct {
        double delay, pitch;
        int rate, length;
        std::vector<std::pair<int, float>> expected; ///< of the right channel, with a gain of 0.5
    } cases[] = {
        {0, 1, 44100, 1000, {{0, 5}, {1, 5.5F}, {999, 504.5F}}},
        {0.01, 1, 44100, 1441, {{440, 0}, {441, 5}, {1440, 504.5F}}},
        {-0.01, 1, 44100, 559, {{0, 225.5F}, {558, 504.5F}}},
        {-0.2, 1, 44100, 1, {{0, 0}}},
        {0, 2, 44100, 500, {{0, 5}, {1, 6}, {400, 405}}},
        {0.01, 1, 22050, 610, {{109, 0}, {110, 5}, {210, 105}}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.delay << " s, " << c.pitch << " at " << c.rate << " Hz");
        plugin.FindParameter("delay")->SetReal(c.delay);
        for (const int block : {1, 64, 10000}) {
            VoNote options;
            options.block = block;
            options.rate = c.rate;
            options.gain = 0.5;
            options.pitch = c.pitch;
            const VoSampleBuffer sound = Play(options);
            EXPECT_EQ(sound.GetLength(), (c.length + block - 1) / block * block);
            for (const auto& [frame, value] : c.expected)
                EXPECT_NEAR(sound[1][frame], value, 1e-3) << "frame " << frame << ", blocks of " << block;
        }
    }
}

TEST_F(Sampler, ANoteWaitsForItsStart) {
    HostNote note(plugin, {1000, {}, {}, 1, 1, nullptr});
    for (int block = 0; block < 3; ++block) {
        VoSampleBuffer untouched = MakeRamp(1, 256);
        EXPECT_EQ(note.Render(untouched), 2);
        EXPECT_EQ(untouched[1][255], 265);
    }
    VoSampleBuffer first = MakeRamp(1, 256);
    EXPECT_EQ(note.Render(first), 0);
    EXPECT_EQ(first[1][231], 0);
    EXPECT_EQ(first[1][232], 10);
    EXPECT_EQ(first[1][255], 33);
}

TEST_F(Sampler, NotesKeepTheSampleThatTheyStartedWith) {
    HostNote note(plugin, {0, {}, {}, 1, 1, nullptr});
    Load(R"(<settings filename="nothing.wav"/>)");
    EXPECT_EQ(Listen(), -1);
    VoSampleBuffer block = MakeRamp(0, kFrames);
    EXPECT_EQ(note.Render(block), 1);
    EXPECT_EQ(block[0][999], 999);
}

TEST_F(Sampler, ReadsAFileAgainThatHasChanged) {
    folder.AddSample("Samples/drums/ramp.wav", MakeRamp(3));
    Load(Save(plugin));
    EXPECT_EQ(Listen(), 300);
}

TEST_F(Sampler, ItsVolumeStaysWithTheSampleAndEndsTheNote) {
    Load(R"(<settings subpath="drums" filename="ramp.wav"><envelope>
              <Point x="0" y="1"/><Point x="0.2" y="0.5"/><Point x="0.5"/><Point x="1"/>
            </envelope></settings>)");
    Load(Save(plugin));
    VoNote options;
    options.pitch = 2;
    options.block = 1;
    const VoSampleBuffer sound = Play(options);
    EXPECT_EQ(sound.GetLength(), 250);
    EXPECT_NEAR(sound[0][50], 75, 1e-3);
    EXPECT_NEAR(sound[0][100], 100, 1e-3);
}

TEST_F(Sampler, CollectsTheFilesOfAProject) {
    folder.AddSample("own/C:/kits/ramp.wav", MakeRamp(2));
    auto files = std::make_unique<VoImportRecord>();
    plugin.Call(kVoImportSample, files.get());
    EXPECT_EQ(files->paths[0].ToUTF8(), GetPath("Samples/drums/ramp.wav"));
    EXPECT_EQ(SaveNames(), "drums|ramp.wav|0");

    Load(R"(<settings subpath="C:/kits" filename="ramp.wav" CustomSamplePath="1"/>)");
    EXPECT_EQ(Listen(), 200);
    plugin.Call(kVoImportSample, files.get());
    ASSERT_EQ(files->count, 2);
    const std::string copy = files->paths[1].ToUTF8();
    EXPECT_EQ(ReadWholeFile(copy), ReadWholeFile(folder / "own/C:/kits/ramp.wav"));

    const std::string names = SaveNames();
    EXPECT_EQ(names.substr(0, 9), "Imported/");
    EXPECT_NE(names.find("/C-/kits|ramp.wav|0"), std::string::npos) << names;
    EXPECT_EQ(GetPath("Samples/" + names.substr(0, names.find('|')) + "/ramp.wav"), copy);
    EXPECT_EQ(SaveNames(), "C:/kits|ramp.wav|1") << "only the first settings go with the copy";

    plugin.Call(kVoImportSample, files.get());
    Load(R"(<settings subpath="drums" filename="ramp.wav"/>)");
    EXPECT_EQ(SaveNames(), "drums|ramp.wav|0") << "no copy was made of this one";

    Load(R"(<settings subpath="C:/kits" filename="ramp.wav" CustomSamplePath="1"/>)");
    std::filesystem::remove(copy);
    files->count = VoImportRecord::kRoom;
    plugin.Call(kVoImportSample, files.get());
    EXPECT_EQ(files->count, VoImportRecord::kRoom);
    EXPECT_FALSE(std::filesystem::exists(copy));
}

TEST_F(Sampler, ImportsFilesFromAnywhere) {
    folder.AddSample("Samples2/ramp.wav", MakeRamp(2));
    folder.AddSample("Samples/ramp.wav", MakeRamp(3));
    EXPECT_EQ(plugin.Call(kVoCallOperation, "ImportSong"), -1);

    Load(R"(<settings filename="nothing.wav" CustomSamplePath="1"/>)");
    EXPECT_EQ(Import("song", GetPath("Samples2/"), "ramp.wav"), 0);
    EXPECT_EQ(SaveNames(), "Imported/song|ramp.wav|0");
    EXPECT_EQ(Listen(), 200);
    EXPECT_TRUE(std::filesystem::exists(folder / "Samples/Imported/song/ramp.wav"));

    EXPECT_EQ(Import("song", GetPath("Samples"), "ramp.wav"), 0);
    EXPECT_EQ(SaveNames(), "|ramp.wav|0");
    EXPECT_EQ(Listen(), 300);
    EXPECT_EQ(Import("song", GetPath("Samples/drums"), "ramp.wav"), 0);
    EXPECT_EQ(SaveNames(), "drums|ramp.wav|0");
    EXPECT_EQ(Listen(), 100);
    EXPECT_EQ(Import("song", GetPath("Samples/drums"), "nothing.wav"), 1);
}

TEST_F(Sampler, PlaysANewImportWhileTheOneThatItReplacesStillSounds) {
    folder.AddSample("a/kick.wav", MakeRamp(2));
    folder.AddSample("b/kick.wav", MakeRamp(3));
    EXPECT_EQ(Import("song", GetPath("a"), "kick.wav"), 0);
    HostNote note(plugin, {0, {}, {}, 1, 1, nullptr});
    EXPECT_EQ(Import("song", GetPath("b"), "kick.wav"), 0);
    EXPECT_EQ(Listen(), 300);
    VoSampleBuffer block = MakeRamp(0, 101);
    note.Render(block);
    EXPECT_EQ(block[0][100], 200);
}

TEST_F(Sampler, PlaysOnWhileItReadsAnotherSample) {
    folder.AddSample("Samples/drums/other.wav", MakeRamp(2));
    HostNote note(plugin, {0, {}, {}, 1, 1, nullptr});
    std::future<void> block;
    bool hasPlayed = true;
    {
        const VoOpeningFile reading([&] {
            block = std::async(std::launch::async, [&] {
                VoSampleBuffer output = MakeRamp(0, 10);
                note.Render(output);
            });
            hasPlayed &= block.wait_for(std::chrono::minutes(1)) == std::future_status::ready;
        });
        Load(R"(<settings subpath="drums" filename="other.wav"/>)");
    }
    EXPECT_TRUE(hasPlayed);
    EXPECT_EQ(Listen(), 200);
}

TEST_F(Sampler, AFailedImportChangesNothing) {
    folder.AddSample("other/ramp.wav", MakeRamp(2));
    const std::string victim = ReadWholeFile(folder / "Samples/drums/ramp.wav");
    EXPECT_THROW(Import("song", GetPath("other"), "nothing.wav"), VoException);
    EXPECT_THROW(Import("../drums", GetPath("other"), "ramp.wav"), VoException);
    EXPECT_THROW(Import("song", GetPath("other"), "../other/ramp.wav"), VoException);
    EXPECT_EQ(SaveNames(), "drums|ramp.wav|0");
    EXPECT_EQ(Listen(), 100);
    EXPECT_EQ(ReadWholeFile(folder / "Samples/drums/ramp.wav"), victim);
}

} // namespace
