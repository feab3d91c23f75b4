/*
 * Plays notes on each instrument plug-in the way a host does, and checks the sound, the saved
 * settings and the use of memory and files. The fixture fills a folder with test sounds and loads
 * settings that make the instrument audible, so a test starts with a plug-in that is ready to
 * play. The tests send commands through `plugin.Call` and render notes as a whole or block by
 * block, where a result of 1 marks the end of a note. In the first test, random changes of
 * parameters and settings run alongside the rendering.
 */
#include "host/demonstration/demonstration_sounds.h"
#include "plugins/common/sample_import.h"
#include "support/allocation_counter.h"
#include "support/test_sounds.h"

// Tests that every instrument must pass.

namespace {

class AnyInstrument : public InstrumentTest, public testing::WithParamInterface<VoPluginDescriptor> {
protected:
    AnyInstrument() : InstrumentTest(GetParam().shortName) {
        // `audible` is already set here, since members are initialized before this body runs. The
        // sounds must be in place before Load, as the settings may refer to them.
        AddTestSounds(folder);
        Load(audible);
    }

    static VoStreamRequest MakeRequest(double pitch = 1, int startDelay = 0) {
        return {startDelay, {}, {0.8, 0.7}, 0.9, pitch, nullptr};
    }

    const std::string audible = FormatXML(VoGetDemonstrationSettings(GetParam(), plugin));
};

TEST_P(AnyInstrument, OutputStaysFiniteDuringRandomChanges) {
    constexpr double kPitch[] = {1, 0.5, 2, 1.0595, 1e-3, 100, 1e-9, 1e9, 0, -1, NAN, INFINITY};
    const RepeatingThread randomHost([this](std::mt19937& random) {
        RandomizeParameters(plugin, random);
        plugin.Call(kVoUpdateParameters, static_cast<int>(random() % 3));
        VoXMLItem settings("settings");
        plugin.Call(kVoSaveSettings, &settings);
        RandomizeSettings(settings, random);
        plugin.Call(kVoLoadSettings, &settings);
        plugin.Call(kVoRegenerate);
        VoImportedFileList files;
        plugin.Call(kVoImportSample, &files);
        // One round in four clears the settings and the others return to the audible ones, so
        // random values don't pile up from round to round.
        Load(random() % 4 == 0 ? "<settings/>" : audible.c_str());
    });
    std::mt19937 random(3);
    std::vector<std::unique_ptr<HostNote>> notes;
    for (int round = 0; round < 100; ++round) {
        const int channels = 1 + static_cast<int>(random() % kMaxTestChannels);
        // Notes from earlier rounds may still be playing. They meet the new format here and are
        // rendered with the new number of channels below.
        plugin.Call(kVoSetVoiceFormat, channels, PickRandom(kSampleRates, random));
        for (int i = 0; i < 3; ++i)
            notes.push_back(std::make_unique<HostNote>(
                plugin, MakeRequest(PickRandom(kPitch, random), static_cast<int>(random() % 1000) - 10)));
        for (int block = 0; block < 4; ++block) {
            const int frames = PickRandom(kBlockSizes, random);
            // erase_if calls its predicate once per note, so each note renders one block in a
            // pass. About one note in ten is dropped before its end.
            std::erase_if(notes, [&](const auto& note) {
                Noise sound(channels, frames);
                const bool hasEnded = note->Render(sound.GetChannels(), frames) == 1;
                EXPECT_TRUE(std::isfinite(sound.GetPeak())) << "round " << round;
                return hasEnded || random() % 10 == 0;
            });
        }
    }
}

TEST_P(AnyInstrument, PlaysWithoutAllocationsOrFileAccess) {
    for (const int block : {63, 512, 10000}) { // no note ends exactly at the end of a block
        plugin.Call(kVoSetVoiceFormat, 2, 48000);
        long openedFiles = 0;
        std::optional<HostNote> note;
        {
            // Starting a note may allocate memory, so only opened files are counted here.
            // Allocations are checked while rendering.
            const VoAllocationCounter counter;
            note.emplace(plugin, MakeRequest());
            openedFiles += counter.GetOpenedFiles();
        }
        ASSERT_TRUE(note->IsStarted());
        VoSampleBuffer sound;
        sound.Allocate(2, block);
        float peak = 0;
        for (bool sounds = true; sounds;) {
            // Marks the frames, so that a plug-in that leaves those after the end of the note
            // unwritten fails the check for 0 below.
            std::fill_n(sound[0], block, 2.0F);
            const VoAllocationCounter counter;
            sounds = note->Render(sound) != 1;
            ASSERT_EQ(counter.GetAllocations(), 0);
            openedFiles += counter.GetOpenedFiles();
            peak = std::max(peak, sound.ComputePeak());
        }
        EXPECT_EQ(sound[0][block - 1], 0) << "frames after the end of the note must be silent";
        EXPECT_EQ(openedFiles, 0);
        EXPECT_GT(peak, 0.01F);
    }
}

TEST_P(AnyInstrument, SettingsRestoreTheSound) {
    const std::string settings = Save(plugin);
    Load(settings); // rounds the values, because saved settings have fewer digits
    const VoSampleBuffer sound = Play();
    VoXMLItem used("settings");
    // Filled here and saved to again below, so entries that pile up instead of being replaced
    // would show in the text.
    plugin.Call(kVoSaveSettings, &used);
    Load("<settings/>");
    Load(settings);
    EXPECT_EQ(Save(plugin), settings);
    plugin.Call(kVoSaveSettings, &used);
    EXPECT_EQ(FormatXML(used), settings) << "saving must replace all existing settings";
    const VoSampleBuffer again = Play();
    ASSERT_EQ(again.GetLength(), sound.GetLength());
    for (int channel = 0; channel < sound.GetChannelCount(); ++channel)
        EXPECT_TRUE(std::equal(sound[channel], sound[channel] + sound.GetLength(), again[channel]));
}

TEST_P(AnyInstrument, DoesNotReloadTheSameSound) {
    const std::string settings = Save(plugin);
    Load(settings); // rounds the values, because saved settings have fewer digits
    const VoSampleBuffer sound = Play();
    const auto load = [&](const char* when) {
        const VoAllocationCounter counter;
        Load(settings);
        EXPECT_EQ(counter.GetOpenedFiles(), 0) << when;
        const std::optional<VoSampleBuffer> again = VoRenderNote(plugin, {});
        // A failed ASSERT leaves only this lambda, so the test goes on and still moves the folders
        // back.
        ASSERT_TRUE(again) << when;
        ASSERT_EQ(again->GetLength(), sound.GetLength()) << when;
        EXPECT_TRUE(std::equal(sound[0], sound[0] + sound.GetLength(), (*again)[0])) << when;
    };
    load("with the same file");
    constexpr const char* kFolders[] = {"Samples", "MultiSamples", "SubSampleLibraries"};
    for (const char* const name : kFolders)
        std::filesystem::rename(folder / name, folder / (std::string("away") + name));
    load("while the file is missing");
    load("while the file is still missing");
    for (const char* const name : kFolders)
        std::filesystem::rename(folder / (std::string("away") + name), folder / name);
    load("after the file has returned");
}

std::vector<VoPluginDescriptor> GetInstruments() {
    std::vector<VoPluginDescriptor> instruments;
    std::ranges::copy_if(kVoPlugins, std::back_inserter(instruments), &VoPluginDescriptor::isInstrument);
    return instruments;
}

// GoogleTest needs test names that are unique and made of letters, digits and underscores, so
// `shortName` has to be like that too.
INSTANTIATE_TEST_SUITE_P(All, AnyInstrument, testing::ValuesIn(GetInstruments()),
                         [](const auto& test) { return std::string(test.param.shortName); });

} // namespace
