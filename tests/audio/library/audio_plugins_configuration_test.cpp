/*
 * Checks where the plugin configuration looks for sound folders, how it keeps its settings
 * document, and how it shares loaded sounds. The settings tests create configurations in turn and
 * check what a later one finds in the document left by an earlier one. The sharing tests write
 * small sound files, acquire them by relative name and compare the returned pointers: equal
 * pointers mean that a sound was shared, not loaded again. Several threads or a changed, damaged
 * or missing file then put this sharing under stress.
 */
#include "audio/library/audio_plugins_configuration.h"
#include "audio/samples/subsample_generator.h"
#include "core/files/folder_lock.h"
#include "support/allocation_counter.h"
#include "support/binary_text.h"
#include "support/environment.h"
#include "support/stream_text.h"
#include "support/temporary_folder.h"
#include "tests/audio/samples/multisample_file.h"
#include "tests/audio/samples/subsample_file.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

/// Each test has its own application data folder, which is also the current folder.
class Configuration : public testing::Test {
protected:
    Configuration() { std::filesystem::current_path(folder_.GetPath()); }
    ~Configuration() override { std::filesystem::current_path(before_); }
    std::string GetPath(const std::string& name) const { return folder_ / name; }

    // Must be initialised before the constructor body changes the current folder. The destructor
    // body returns to it before the members are destroyed, so the process has left folder_ by the
    // time that member goes.
    const std::filesystem::path before_ = std::filesystem::current_path();
    VoTemporaryFolder folder_;
    // Members are initialised in the order of declaration, so this has to follow folder_, whose
    // path it needs.
    const VoEnvironmentVariable data_{"XDG_DATA_HOME", folder_.GetPath()};
    const std::filesystem::path document_ = folder_ / "VoAudioPluginsConfiguration.cfg";
};

/// Returns the content of a VAF file with a single sample.
std::string MakeVAF(double level) {
    // The level becomes a signed 32-bit sample: 0.5 * 0x80000000 = 0x40000000. It must be at least
    // -1 and less than 1, since 1.0 would give 2^31, which doesn't fit into an int.
    return "VAF1" + std::string(32, '\0') + ToBinary(44100, 1, 1, 1.0F) + std::string(8, '\0') +
           ToBinary(static_cast<int>(level * 0x80000000));
}

} // namespace

TEST_F(Configuration, KeepsTheSoundFolderOfTheFirstStart) {
    {
        // Declared before the configuration and therefore released after it, so that the folder is
        // locked during the configuration's whole life, including its destructor.
        const VoFolderLock others(ToVoPath(folder_.GetPath()));
        const VoAudioPluginsConfiguration configuration;
    }
    EXPECT_FALSE(std::filesystem::exists(document_)) << "another program is using the folder";
    {
        VoAudioPluginsConfiguration configuration;
        EXPECT_EQ(VoAudioPluginsConfiguration::GetInstance(), &configuration);
        // Without the custom folder, the path lies in the sound folder. With it, as no custom
        // folder is set yet, the name stays relative.
        EXPECT_EQ(configuration.SamplePath("drums", "Kick.wav", false).ToUTF8(),
                  GetPath("Samples/drums/Kick.wav"));
        EXPECT_EQ(configuration.SamplePath("drums", "Kick.wav", true), "drums/Kick.wav");
    }
    EXPECT_EQ(VoAudioPluginsConfiguration::GetInstance(), nullptr);
    // The current folder is now a different one, but the paths below must still lie in folder_.
    std::filesystem::current_path(before_);
    VoAudioPluginsConfiguration next;
    EXPECT_EQ(next.SubSampleLibraryPath("a", "b").ToUTF8(), GetPath("SubSampleLibraries/a/b"));
    EXPECT_EQ(next.MultiSamplePath("a", "b").ToUTF8(), GetPath("MultiSamples/a/b"));
    EXPECT_EQ(next.GetCustomSampleFolder(), "");
}

TEST_F(Configuration, SavingKeepsOtherSettings) {
    // The colour attribute and the nested item mean nothing to these tests except that saving must
    // carry them over.
    WriteWholeFile(document_, "<Settings GlobalPath=\"/sounds\" colour=\"red\"><more/></Settings>");
    VoAudioPluginsConfiguration configuration;
    EXPECT_EQ(configuration.GetSampleFolder(), "/sounds/Samples");
    // The two spaces in the name must survive both writing and reading.
    configuration.SetCustomSampleFolder("/My  Loops"); // saves it immediately
    VoXMLItem saved;
    saved.LoadFromFile(VoString::FromUTF8(document_.string()));
    EXPECT_EQ(saved.GetName(), "Settings");
    EXPECT_EQ(saved.GetAttribute("colour"), "red");
    EXPECT_NE(saved.FindSubItem("more"), nullptr);
    // The first configuration is still alive here, so the new one can know the custom folder only
    // if the setter has already written it.
    VoAudioPluginsConfiguration next;
    EXPECT_EQ(next.SamplePath("a", "b.wav", true), "/My  Loops/a/b.wav");
}

TEST_F(Configuration, FindsSamplesByAbsolutePath) {
    std::filesystem::create_directories(folder_ / "own/drums");
    // Empty files are enough, because SamplePath has to find them, not read them.
    for (const char* const name : {"a.wav", "own/drums/b.wav"})
        WriteWholeFile(folder_ / name, "");
    const VoEnvironmentVariable home("HOME", folder_.GetPath());
    // Both paths start with a tilde, which stands for the HOME folder set above.
    WriteWholeFile(document_, "<Settings GlobalPath=\"~/all\" SamplePathCustom=\"~/own\"/>");
    const VoAudioPluginsConfiguration configuration;
    // The custom folder is not wanted here, so the result is in the sound folder, although the
    // file exists only in the custom one.
    EXPECT_EQ(configuration.SamplePath("drums", "b.wav", false).ToUTF8(), GetPath("all/Samples/drums/b.wav"));
    const VoString folder = ToVoPath(folder_.GetPath());
    // An absolute folder that contains the file is used as it is, without the custom folder in
    // front.
    EXPECT_EQ(configuration.SamplePath(folder, "a.wav", true).ToUTF8(), GetPath("a.wav"));
    // There should be no /drums/b.wav on the computer, so the same folder name is looked up below
    // the custom folder instead.
    EXPECT_EQ(configuration.SamplePath("/drums", "b.wav", true).ToUTF8(), GetPath("own/drums/b.wav"));
}

TEST_F(Configuration, KeepsTheFolderThatAnotherProgramHasSet) {
    // Both read the document before the change, so the second one still has the old, empty custom
    // folder. It is destroyed last and must not write that old value over the new one.
    auto first = std::make_unique<VoAudioPluginsConfiguration>();
    auto second = std::make_unique<VoAudioPluginsConfiguration>();
    first->SetCustomSampleFolder("/loops");
    first.reset();
    second.reset();
    EXPECT_EQ(VoAudioPluginsConfiguration().GetCustomSampleFolder(), "/loops");
}

TEST_F(Configuration, DoesNotOverwriteADamagedFile) {
    // The text breaks off within an attribute, so it can't be parsed as XML.
    WriteWholeFile(document_, "<Settings GlobalPath=");
    {
        VoAudioPluginsConfiguration configuration;
        EXPECT_EQ(configuration.GetSampleFolder().ToUTF8(), GetPath("Samples"));
        // Saving would replace a document that the user might still repair, so it fails, and the
        // value in memory must stay as it was.
        EXPECT_THROW(configuration.SetCustomSampleFolder("/loops"), VoException);
        EXPECT_EQ(configuration.GetCustomSampleFolder(), "");
    }
    // Checked after the block, so that the destructor is covered too.
    EXPECT_EQ(ReadWholeFile(document_), "<Settings GlobalPath=");
}

TEST_F(Configuration, SharesSamples) {
    WriteWholeFile(folder_ / "a.vaf", MakeVAF(0.5));
    VoAudioPluginsConfiguration configuration;
    const VoCachedSample sample = configuration.AcquireSample("a.vaf");
    ASSERT_NE(sample, nullptr);
    // 0.5 has an exact binary form, so the comparison needs no tolerance.
    EXPECT_EQ((*sample)[0][0], 0.5F);
    EXPECT_EQ(configuration.AcquireSample("a.vaf"), sample);
    EXPECT_EQ(configuration.AcquireSample("b.vaf"), nullptr);
}

TEST_F(Configuration, LoadsTheNewVersionOfAChangedFile) {
    // Derives a different property of each file from the level, so that every version can be
    // recognised. Level 2 gives a sample of 2 / 8 = 0.25, a multisample level of 2 / 127 and a
    // library rate of 44102 Hz.
    const auto write = [this](int level) {
        MultiSampleFile multisample;
        multisample.AddSample(1, 100, level);
        SubSampleFile library;
        library.sampleRate = 44100 + level;
        for (const auto& [name, content] : {std::pair{"a.vaf", MakeVAF(level / 8.0)},
                                            {"multi", GetStreamText(*multisample.Make())},
                                            {"sub", library.GetContent()}})
            WriteWholeFile(folder_ / name, content);
    };
    VoAudioPluginsConfiguration configuration;
    // Comparing two of these tuples compares all three pointers at once.
    const auto acquire = [&] {
        return std::tuple(configuration.AcquireSample("a.vaf"), configuration.AcquireMultiSample("multi", 1),
                          configuration.AcquireSubSampleLibrary("sub"));
    };
    const auto expectLevel = [](const auto& sounds, int level) {
        const auto& [sample, multisample, library] = sounds;
        EXPECT_EQ((*sample)[0][0], level / 8.0F);
        EXPECT_FLOAT_EQ(multisample->GetRecords()[0].GetSound(0)[0][0], level / 127.0F);
        EXPECT_EQ(library->GetSampleRate(), 44100 + level);
    };
    write(1);
    const auto old = acquire();
    std::this_thread::sleep_for(std::chrono::milliseconds(100)); // the new file gets another time stamp
    write(2);
    // Whoever still holds the old sounds must keep hearing them, although their files have been
    // overwritten.
    expectLevel(old, 1);
    const auto fresh = acquire();
    expectLevel(fresh, 2);
    // The files haven't changed since the last call, so nothing may be loaded again.
    EXPECT_EQ(acquire(), fresh);
}

TEST_F(Configuration, SharesSoundsOfMissingFiles) {
    WriteWholeFile(folder_ / "a.vaf", MakeVAF(0.5));
    VoAudioPluginsConfiguration configuration;
    VoCachedSample sample = configuration.AcquireSample("a.vaf");
    std::filesystem::remove(folder_ / "a.vaf");
    // The file is gone, but its sound is still held and can be handed out.
    EXPECT_EQ(configuration.AcquireSample("a.vaf"), sample);
    WriteWholeFile(folder_ / "a.vaf", MakeVAF(0.25));
    VoCachedSample latest = configuration.AcquireSample("a.vaf");
    std::filesystem::remove(folder_ / "a.vaf");
    // Sounds from both files are held now, and the one acquired last takes precedence.
    EXPECT_EQ(configuration.AcquireSample("a.vaf"), latest);
    latest.reset();
    // With the latest sound released, the older one is the next choice. Once that is released too,
    // nothing is left to return.
    EXPECT_EQ(configuration.AcquireSample("a.vaf"), sample);
    sample.reset();
    EXPECT_EQ(configuration.AcquireSample("a.vaf"), nullptr);
}

TEST_F(Configuration, SharesMultisamplesBetweenThreads) {
    MultiSampleFile file;
    for (int record = 0; record < 4; ++record)
        file.AddSample(record / 2, 5000, 100);
    const auto content = file.Make();
    WriteWholeFile(folder_ / "a", GetStreamText(*content));
    VoAudioPluginsConfiguration configuration;
    // Held during the whole test. Requests with another limit must get an object of their own,
    // even though the file is the same.
    const std::shared_ptr<VoMultiSample> shortened = configuration.AcquireMultiSample("a", 1);
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 8; ++thread)
        threads.emplace_back([&] {
            for (int round = 0; round < 20; ++round) {
                const auto multisample = configuration.AcquireMultiSample("a", VoMultiSample::kUnlimited);
                ASSERT_NE(multisample, nullptr);
                ASSERT_NE(multisample, shortened);
                const VoMultiSampleRecord& record = multisample->GetRecords()[2];
                // Index 2399 is within the beginning of the sound, which must be available before
                // the rest is loaded.
                EXPECT_FLOAT_EQ(record.GetSound(0)[0][2399], 100 / 127.0F);
                multisample->RequestLoad(2, 3);
                // Even rounds wait for the loader, at most 100,000 times 1 ms. Odd rounds go on at
                // once, so that reading and releasing can coincide with loading.
                for (int i = 0; round % 2 == 0 && i < 100'000 && !record.IsLoaded(); ++i)
                    std::this_thread::sleep_for(std::chrono::milliseconds(1));
                // The last index of the 5000 is valid only after loading. If loading ends just
                // after this check, 2399 is still a valid index.
                const int last = record.IsLoaded() ? 4999 : 2399;
                EXPECT_FLOAT_EQ(record.GetSound(0)[0][last], 100 / 127.0F);
            }
        });
    // The threads use local variables by reference, so they must end before these are destroyed.
    for (std::thread& thread : threads)
        thread.join();
}

TEST_F(Configuration, SharesSubsampleLibrariesBetweenThreads) {
    SubSampleFile file;
    for (int group = 0; group < 10; ++group)
        file.AddRecord(group, 1, 5000);
    WriteWholeFile(folder_ / "a", file.GetContent());
    VoAudioPluginsConfiguration configuration;
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 8; ++thread)
        threads.emplace_back([&] {
            for (int round = 0; round < 5; ++round) {
                const auto library = configuration.AcquireSubSampleLibrary("a");
                ASSERT_NE(library, nullptr);
                // The buffer and the generator belong to one thread; only the library is shared.
                VoSampleBuffer sound;
                VoSubSampleGenerator().Render(*library, sound, 0);
                EXPECT_FLOAT_EQ(sound.ComputePeak(), 1);
            }
        });
    for (std::thread& thread : threads)
        thread.join();
    WriteWholeFile(folder_ / "b", "damaged");
    EXPECT_EQ(configuration.AcquireSubSampleLibrary("b"), nullptr);
}

TEST_F(Configuration, MultisamplesCanOutliveTheConfiguration) {
    MultiSampleFile file;
    file.AddSample(1, 5000, 100);
    WriteWholeFile(folder_ / "a", GetStreamText(*file.Make()));
    std::shared_ptr<VoMultiSample> multisample;
    {
        VoAudioPluginsConfiguration configuration;
        multisample = configuration.AcquireMultiSample("a", VoMultiSample::kUnlimited);
    }
    // The multisample is still valid without the configuration, but nobody is left to serve this
    // request.
    multisample->RequestLoad(0, 0);
    // If the loader were still running, it would load the record during this time.
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    // 2500 of the 5000 samples are the part that is available without the loader. A completed load
    // would have changed the length.
    EXPECT_EQ(multisample->GetRecords()[0].GetSound(0).GetLength(), 2500);
}
