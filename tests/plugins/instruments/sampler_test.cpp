/*
 * Tests the "Sampler" plugin through the calls that a host makes: loading and saving settings,
 * playing notes and importing files. The sample files are ramps with different slopes, so that one
 * rendered sample shows which file a note plays and at which position. The fixture loads a ramp of
 * slope 1 before a test begins; the tests then add files, load other settings or import, and
 * compare new notes, running notes and the saved names. The order matters, since a note keeps the
 * sample that it started with.
 */
#include "plugins/common/sample_import.h"
#include "support/allocation_counter.h"
#include "support/fake_free_memory.h"
#include "support/instrument_test.h"

#include <future>

namespace {

constexpr int kFrames = 1000;

/// Returns a ramp that rises by `slope` per frame. The right channel is higher by 10.
VoSampleBuffer MakeRamp(float slope, int frames = kFrames) {
    // A slope of 0 makes an output block with 0 on the left and 10 on the right, for notes to
    // render into.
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
        // Tests that make a HostNote themselves rely on this format: at 44100 Hz, one output frame
        // advances the ramp by one frame.
        plugin.Call(kVoSetVoiceFormat, 2, 44100);
    }

    std::string GetPath(const std::string& name) const { return folder / name; }

    /// Calls "ImportSample" with 8-bit texts, as a host does.
    std::intptr_t Import(const char* group, const std::string& directory, const char* fileName) {
        VoServiceArgs texts(group, directory.c_str(), fileName);
        return plugin.Call(kVoCallOperation, "ImportSample", &texts);
    }
    /// Returns the saved subfolder, file name and flag for the custom folder.
    std::string GetSavedNames() {
        VoXMLItem settings;
        // Saving is not a mere query. After a file was copied for a project, the first save gives
        // the names of the copy and the next one the original names, so a test must keep the first
        // result if it needs it again.
        plugin.Call(kVoSaveSettings, &settings);
        return (settings.GetAttribute("subpath") + "|" + settings.GetAttribute("filename") + "|" +
                settings.GetAttribute("CustomSamplePath"))
            .ToUTF8();
    }
    /// Returns the left sample in frame 100 of a new note, which shows the file that is playing. Returns -1
    /// if there is no note.
    float GetFrame100OfNewNote() {
        // The note has no delay and a pitch of 1, so frame 100 has the value 100 * slope: 100, 200
        // or 300 for the slopes 1, 2 and 3.
        HostNote note(plugin, {0, {}, {}, 1, 1, nullptr});
        VoSampleBuffer block = MakeRamp(0, 101);
        if (!note.IsStarted())
            return -1;
        note.Render(block);
        return block[0][100];
    }
};

TEST_F(Sampler, IgnoresPointsOutsideTheVolumeCurve) {
    // The points stand directly in the settings and not in an envelope element. If they were used,
    // their level of 0 would silence the note.
    Load(
        R"(<settings subpath="drums" filename="ramp.wav"><Point x="0" y="0"/><Point x="1" y="0"/></settings>)");
    EXPECT_EQ(GetFrame100OfNewNote(), 100);
}

TEST_F(Sampler, PlaysTheSampleOnceAfterItsDelay) {
    // A right sample is (10 + position) * 0.5. A delay of 0.01 s at 44100 Hz is 441 silent frames,
    // which gives a length of 1441 and the value 5 in frame 441. A delay of -0.01 s skips 441
    // frames instead, so the note starts with (10 + 441) * 0.5 = 225.5 and lasts 559 frames. A
    // delay of -0.2 s skips more than the whole sample, which leaves one silent frame.
    const struct {
        double delay, pitch;
        int rate, length;
        std::vector<std::pair<int, float>> expected; ///< pairs of frame and right sample, for a gain of 0.5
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
        // The sound must not depend on the block size, whether a block holds one frame, a part of
        // the note or more than all of it.
        for (const int block : {1, 64, 10000}) {
            VoNote options;
            options.blockSize = block;
            options.sampleRate = c.rate;
            options.gain = 0.5;
            options.pitch = c.pitch;
            const VoSampleBuffer sound = Play(options);
            // The length is rounded up to whole blocks: 1441 frames in blocks of 64 give 23 * 64 =
            // 1472.
            EXPECT_EQ(sound.GetLength(), (c.length + block - 1) / block * block);
            for (const auto& [frame, value] : c.expected)
                EXPECT_NEAR(sound[1][frame], value, 1e-3) << "frame " << frame << ", blocks of " << block;
        }
    }
}

TEST_F(Sampler, NotesStartAfterTheirDelay) {
    // The first number delays the note by 1000 frames. Three blocks of 256 frames cover 768 of
    // them, so the sound begins in frame 232 of the fourth block.
    HostNote note(plugin, {1000, {}, {}, 1, 1, nullptr});
    for (int block = 0; block < 3; ++block) {
        VoSampleBuffer untouched = MakeRamp(1, 256);
        // The result 2 means that the note has written nothing: the block still holds 10 + 255 =
        // 265 from MakeRamp().
        EXPECT_EQ(note.Render(untouched), 2);
        EXPECT_EQ(untouched[1][255], 265);
    }
    VoSampleBuffer first = MakeRamp(1, 256);
    EXPECT_EQ(note.Render(first), 0);
    // The note replaces the content of the block and does not add to it: frame 231 held 241
    // before. Frame 255 is position 23 of the sample, which gives 33.
    EXPECT_EQ(first[1][231], 0);
    EXPECT_EQ(first[1][232], 10);
    EXPECT_EQ(first[1][255], 33);
}

TEST_F(Sampler, NotesKeepTheSampleThatTheyStartedWith) {
    HostNote note(plugin, {0, {}, {}, 1, 1, nullptr});
    // The missing file leaves the plugin without a sample for new notes, while the running note
    // still has the old one.
    Load(R"(<settings filename="nothing.wav"/>)");
    EXPECT_EQ(GetFrame100OfNewNote(), -1);
    VoSampleBuffer block = MakeRamp(0, kFrames);
    // The block takes up all 1000 frames of the sample, so the note ends with it and returns 1.
    EXPECT_EQ(note.Render(block), 1);
    EXPECT_EQ(block[0][999], 999);
}

TEST_F(Sampler, ReloadsAChangedFile) {
    // The file has the same path as the loaded one but other content, so loading unchanged
    // settings must read it again.
    folder.AddSample("Samples/drums/ramp.wav", MakeRamp(3));
    Load(Save(plugin));
    EXPECT_EQ(GetFrame100OfNewNote(), 300);
}

TEST_F(Sampler, LoadsAFileLaterThatDidNotFitIntoTheFreeMemory) {
    folder.AddSample("Samples/long.wav", MakeRamp(2));
    const auto load = [this] { Load(R"(<settings filename="long.wav"/>)"); };
    {
        // The 1000 stereo frames do not fit into 1 kB. The object must go out of scope before the
        // second load, which needs the real memory information.
        const FakeFreeMemory memory("MemAvailable: 1 kB\n", "");
        if (!memory.IsMounted())
            GTEST_SKIP() << "only the root user can replace /proc/meminfo";
        load();
        EXPECT_EQ(GetFrame100OfNewNote(), -1);
        // The names survive the failed load, so that saving a project does not lose its sample.
        EXPECT_EQ(GetSavedNames(), "|long.wav|0");
    }
    // The settings are the same as before. They must not be skipped as already loaded after a
    // failure.
    load();
    EXPECT_EQ(GetFrame100OfNewNote(), 200);
}

TEST_F(Sampler, VolumeCurveFollowsTheSampleAndEndsTheNote) {
    Load(R"(<settings subpath="drums" filename="ramp.wav"><envelope>
              <Point x="0" y="1"/><Point x="0.2" y="0.5"/><Point x="0.5"/><Point x="1"/>
            </envelope></settings>)");
    // Loading the saved settings shows that the curve survives both directions.
    Load(Save(plugin));
    VoNote options;
    // The curve follows the position in the sample and not the time. At pitch 2, frame 50 plays
    // position 100, a tenth of the sample, at volume 0.75 and gives 75. Frame 100 plays position
    // 200 at volume 0.5. From position 500 the volume stays 0, so the note ends after 250 frames.
    options.pitch = 2;
    options.blockSize = 1;
    const VoSampleBuffer sound = Play(options);
    EXPECT_EQ(sound.GetLength(), 250);
    EXPECT_NEAR(sound[0][50], 75, 1e-3);
    EXPECT_NEAR(sound[0][100], 100, 1e-3);
}

TEST_F(Sampler, CollectsTheFilesOfAProject) {
    folder.AddSample("own/C:/kits/ramp.wav", MakeRamp(2));
    auto files = std::make_unique<VoImportedFileList>();
    plugin.Call(kVoImportSample, files.get());
    // A file in the "Samples" folder is listed where it is, without a copy, and its saved names
    // stay the same.
    EXPECT_EQ(files->paths[0].ToUTF8(), GetPath("Samples/drums/ramp.wav"));
    EXPECT_EQ(GetSavedNames(), "drums|ramp.wav|0");

    Load(R"(<settings subpath="C:/kits" filename="ramp.wav" CustomSamplePath="1"/>)");
    EXPECT_EQ(GetFrame100OfNewNote(), 200);
    plugin.Call(kVoImportSample, files.get());
    ASSERT_EQ(files->count, 2);
    const std::string copy = files->paths[1].ToUTF8();
    EXPECT_EQ(ReadWholeFile(copy), ReadWholeFile(folder / "own/C:/kits/ramp.wav"));

    // The copy is in the "Samples" folder, so the flag becomes 0 and the subfolder is relative to
    // "Samples". The colon of "C:" is replaced by a hyphen.
    const std::string names = GetSavedNames();
    EXPECT_EQ(names.substr(0, 9), "Imported/");
    EXPECT_NE(names.find("/C-/kits|ramp.wav|0"), std::string::npos) << names;
    EXPECT_EQ(GetPath("Samples/" + names.substr(0, names.find('|')) + "/ramp.wav"), copy);
    EXPECT_EQ(GetSavedNames(), "C:/kits|ramp.wav|1")
        << "only the first saved settings must refer to the copy";

    // This import leaves the names of a copy waiting for the next save. Loading another sample
    // must drop them.
    plugin.Call(kVoImportSample, files.get());
    Load(R"(<settings subpath="drums" filename="ramp.wav"/>)");
    EXPECT_EQ(GetSavedNames(), "drums|ramp.wav|0")
        << "settings for another sample must not refer to the copy";

    Load(R"(<settings subpath="C:/kits" filename="ramp.wav" CustomSamplePath="1"/>)");
    // Without the old copy, the check below shows that an import into a full list does not create
    // a new one.
    std::filesystem::remove(copy);
    files->count = VoImportedFileList::kCapacity;
    plugin.Call(kVoImportSample, files.get());
    EXPECT_EQ(files->count, VoImportedFileList::kCapacity);
    EXPECT_FALSE(std::filesystem::exists(copy));

    // The copy would be outside its folder, where it could replace another file.
    folder.AddSample("drums/ramp.wav", MakeRamp(2));
    Load(R"(<settings subpath="../drums" filename="ramp.wav" CustomSamplePath="1"/>)");
    // The list needs room again, because nothing is imported into a full one.
    files->count = 0;
    EXPECT_THROW(plugin.Call(kVoImportSample, files.get()), VoException);
}

TEST_F(Sampler, ImportsFilesFromAnyFolder) {
    folder.AddSample("Samples2/ramp.wav", MakeRamp(2));
    folder.AddSample("Samples/ramp.wav", MakeRamp(3));
    // An unknown operation returns -1. "ImportSample" returns 0 on success and 1 for the files
    // below that cannot be played.
    EXPECT_EQ(plugin.Call(kVoCallOperation, "ImportSong"), -1);

    Load(R"(<settings filename="nothing.wav" CustomSamplePath="1"/>)");
    // "Samples2" starts with the name of the sample folder but is not inside it, so comparing only
    // the beginning of the path would wrongly skip the copy. The import must also reset the flag
    // for the custom folder.
    EXPECT_EQ(Import("song", GetPath("Samples2/"), "ramp.wav"), 0);
    EXPECT_EQ(GetSavedNames(), "Imported/song|ramp.wav|0");
    EXPECT_EQ(GetFrame100OfNewNote(), 200);
    EXPECT_TRUE(std::filesystem::exists(folder / "Samples/Imported/song/ramp.wav"));

    // Files inside the sample folder are used in place, and the group has no effect on them. The
    // slopes tell the files of the same name apart: 2 for the copy, 3 in "Samples" and 1 in
    // "drums".
    EXPECT_EQ(Import("song", GetPath("Samples"), "ramp.wav"), 0);
    EXPECT_EQ(GetSavedNames(), "|ramp.wav|0");
    EXPECT_EQ(GetFrame100OfNewNote(), 300);
    EXPECT_EQ(Import("song", GetPath("Samples/drums"), "ramp.wav"), 0);
    EXPECT_EQ(GetSavedNames(), "drums|ramp.wav|0");
    EXPECT_EQ(GetFrame100OfNewNote(), 100);
    EXPECT_EQ(Import("song", GetPath("Samples/drums"), "nothing.wav"), 1);

    folder.AddFile("other/ramp.wav", "no sound");
    EXPECT_EQ(Import("song", GetPath("other"), "ramp.wav"), 1);
    Load(R"(<settings subpath="Imported/song" filename="ramp.wav"/>)");
    EXPECT_EQ(GetFrame100OfNewNote(), 200) << "an unplayable file must not replace the copy of another one";
}

TEST_F(Sampler, ImportDoesNotChangePlayingNotes) {
    folder.AddSample("a/kick.wav", MakeRamp(2));
    folder.AddSample("b/kick.wav", MakeRamp(3));
    EXPECT_EQ(Import("song", GetPath("a"), "kick.wav"), 0);
    // Both imports use the same group and file name. The note that starts between them must keep
    // the ramp of slope 2.
    HostNote note(plugin, {0, {}, {}, 1, 1, nullptr});
    EXPECT_EQ(Import("song", GetPath("b"), "kick.wav"), 0);
    EXPECT_EQ(GetFrame100OfNewNote(), 300);
    VoSampleBuffer block = MakeRamp(0, 101);
    note.Render(block);
    EXPECT_EQ(block[0][100], 200);
}

TEST_F(Sampler, KeepsPlayingWhileAnotherSampleIsLoaded) {
    folder.AddSample("Samples/drums/other.wav", MakeRamp(2));
    HostNote note(plugin, {0, {}, {}, 1, 1, nullptr});
    // This is declared after the note so that it is destroyed first: the destructor of a future
    // from std::async waits for the thread, which uses the note.
    std::future<void> block;
    bool hasPlayed = true;
    {
        // The hook runs in the middle of Load(), when a file is opened. If loading held a lock
        // that Render() needs, the other thread could not finish while the hook waits. The time
        // limit turns this deadlock into a failed test.
        const VoFileOpenHook reading([&] {
            block = std::async(std::launch::async, [&] {
                VoSampleBuffer output = MakeRamp(0, 10);
                note.Render(output);
            });
            hasPlayed &= block.wait_for(std::chrono::minutes(1)) == std::future_status::ready;
        });
        Load(R"(<settings subpath="drums" filename="other.wav"/>)");
    }
    EXPECT_TRUE(hasPlayed);
    EXPECT_EQ(GetFrame100OfNewNote(), 200);
}

TEST_F(Sampler, FailedImportChangesNothing) {
    folder.AddSample("other/ramp.wav", MakeRamp(2));
    const std::string victim = ReadWholeFile(folder / "Samples/drums/ramp.wav");
    EXPECT_THROW(Import("song", GetPath("other"), "nothing.wav"), VoException);
    // From "Samples/Imported", this group would lead to "Samples/drums", where the copy would
    // replace the loaded ramp.wav.
    EXPECT_THROW(Import("../drums", GetPath("other"), "ramp.wav"), VoException);
    // The path leads to an existing file, but a file name must not lead out of its directory.
    EXPECT_THROW(Import("song", GetPath("other"), "../other/ramp.wav"), VoException);
    EXPECT_EQ(GetSavedNames(), "drums|ramp.wav|0");
    EXPECT_EQ(GetFrame100OfNewNote(), 100);
    EXPECT_EQ(ReadWholeFile(folder / "Samples/drums/ramp.wav"), victim);
}

} // namespace
