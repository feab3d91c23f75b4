/*
 * Tests the random choice of bands and the "SubSampleSynthesizer" plugin that plays them. The
 * libraries are built in memory by SubSampleFile; a test opens one directly or writes it into the
 * folder of the plugin. The settings or kVoRegenerate determine the bands, and the bands and the
 * library determine the sound. Further tests change the sound under a running note, which must
 * fade to the new one without a jump.
 */
#include "plugins/instruments/subsample_synthesizer/random_bands.h"
#include "support/instrument_test.h"
#include "tests/audio/samples/subsample_file.h"

namespace {

constexpr int kFrames = 10000;

VoSubSampleLibrary OpenLibrary(const SubSampleFile& file) {
    return VoSubSampleLibrary(std::make_unique<VoMemoryStream>(MakeStream(file.GetContent())));
}

TEST(RandomBands, StayWithinTheSpectrumAndTheDeviances) {
    SubSampleFile file;
    file.groups[0].offset = 1000;
    for (int record = 0; record < 5; ++record)
        file.AddRecord(0, 1, 100);
    // This group has no records to choose from, so its band must get color 0.
    file.groups[1] = {6144, 2048, {}};
    const VoSubSampleLibrary library = OpenLibrary(file);

    VoSubSampleGenerator generator;
    // The fixed seed makes the exact values below repeatable. They also depend on the order in
    // which VoRandomizeBands() draws its numbers.
    VoRandom random(0);
    VoRandomizeBands(generator, library, {0.5F, 0.25F}, random);
    EXPECT_EQ(generator.bands[0].offset, 1000);
    EXPECT_EQ(generator.bands[0].offsetModification, 109);
    EXPECT_DOUBLE_EQ(generator.bands[0].volume, 0.981);
    EXPECT_FLOAT_EQ(generator.bands[0].color, 2.5926084F);
    EXPECT_EQ(generator.bands[1].offset, 6144);
    EXPECT_EQ(generator.bands[1].offsetModification, 0) << "an offset of 377 would exceed the spectrum";
    EXPECT_DOUBLE_EQ(generator.bands[1].volume, 0.7815);
    EXPECT_EQ(generator.bands[1].color, 0);

    // Without deviances, the same generator must lose the random values of the first call.
    VoRandomizeBands(generator, library, {0, 0}, random);
    for (const VoSubSampleBand& band : generator.bands) {
        EXPECT_EQ(band.volume, 1);
        EXPECT_EQ(band.offsetModification, 0);
    }
}

struct SubSampleSynthesizer : InstrumentTest {
    SubSampleSynthesizer() : InstrumentTest("SubSampleSynthesizer") {
        // Five records for each group allow colors from 0 to 4. The factor group % 3 - 1 is -1, 0
        // or 1, so that neighboring groups differ.
        for (int group = 0; group < 10; ++group)
            for (int record = 1; record <= 5; ++record)
                file.AddRecord(group, static_cast<float>(record * (group % 3 - 1)), kFrames);
        folder.AddFile("SubSampleLibraries/Natural/Natural Bass.kdSubSampleLib", file.GetContent());
    }

    // Kept so that a test can open the same library itself and calculate the expected sound.
    SubSampleFile file;
};

// Describes three of the ten bands. The volume of 2 and the index of 9 are out of range on
// purpose.
constexpr const char* kSettings = R"(
    <settings subpath="Natural" filename="Natural Bass.kdSubSampleLib" coloroffset="0.5"><generator>
        <item Index="1.5" Offset="100" OffsetModif="-50" Volume="0.5"/><item Volume="2"/><item Index="9"/>
    </generator></settings>)";

TEST_F(SubSampleSynthesizer, PlaysTheSoundOfItsBands) {
    Load(kSettings);
    const VoSampleBuffer sound = Play();
    VoSubSampleGenerator generator;
    // Except for the first, these are the offsets that bands get if the settings do not give one.
    constexpr int kOffsets[] = {100, 16, 32, 80, 128, 576, 1024, 2560, 4096, 6144};
    for (std::size_t i = 0; i < generator.bands.size(); ++i)
        generator.bands[i].offset = kOffsets[i];
    generator.bands[0] = {1.5F, 100, -50, 0.5};
    // Index 9 is limited to 4, the last of the five records. The volume of 2 in band 1 must have
    // the same effect as the default volume, so that band needs no change here.
    generator.bands[2].color = 4;
    VoSampleBuffer expected;
    expected.Allocate(2, 0);
    VoSubSampleLibrary natural = OpenLibrary(file);
    // The last argument is the coloroffset from the settings. The plugin must produce exactly
    // these samples, so they are compared without a tolerance.
    generator.Render(natural, expected, 0.5F);
    ASSERT_EQ(expected.GetLength(), kFrames);
    for (int i = 0; i < kFrames; ++i)
        for (int channel = 0; channel < 2; ++channel)
            ASSERT_EQ(sound[channel][i], expected[channel][i]) << "frame " << i;
}

TEST_F(SubSampleSynthesizer, RegenerateCreatesAnotherSound) {
    EXPECT_FALSE(HostNote(plugin, {0, {}, {}, 1, 1, nullptr}).IsStarted())
        << "initially, no library is loaded";
    const int notifications = plugin.GetSettingsChangeCount();
    plugin.Call(kVoRegenerate);
    EXPECT_EQ(plugin.GetSettingsChangeCount(), notifications + 1);
    const std::string first = Save(plugin);
    // No settings are loaded in this test, so kVoRegenerate alone must lead to a sound that can be
    // played.
    plugin.Call(kVoRegenerate);
    EXPECT_NE(Save(plugin), first);
    EXPECT_NEAR(Play().ComputePeak(), 1, 1e-6);
}

TEST_F(SubSampleSynthesizer, NotesCrossfadeToANewSound) {
    Load(kSettings);
    const VoSampleBuffer before = Play();
    HostNote note(plugin, {0, {}, {}, 1, 1, nullptr});
    VoSampleBuffer block;
    block.Allocate(2, 3000);
    EXPECT_EQ(note.Render(block), 0);
    plugin.Call(kVoRegenerate);
    const VoSampleBuffer after = Play();
    EXPECT_EQ(note.Render(block), 0);
    // If both sounds were equal here, the checks of the crossfade would prove nothing.
    EXPECT_NE(before[0][3000], after[0][3000]);
    // The note is at frame 3000 and fades linearly over 256 frames: frame 0 is still the old
    // sound, frame 128 the mean of both and frame 256 the new sound alone.
    EXPECT_NEAR(block[0][0], before[0][3000], 1e-6);
    EXPECT_NEAR(block[0][128], (before[0][3128] + after[0][3128]) / 2, 1e-6);
    EXPECT_EQ(block[0][256], after[0][3256]);
    // Settings without a library make the note fade to silence. The first 200 frames do not
    // complete the fade, so the note goes on; it ends in the next block, after 56 more frames.
    Load("<settings/>");
    EXPECT_EQ(note.Render(block.GetBlock(0, 200)), 0);
    EXPECT_NEAR(block[0][0], after[0][6000], 1e-6);
    EXPECT_EQ(note.Render(block.GetBlock(200, 200)), 1);
    EXPECT_TRUE(block.GetBlock(256, 144).IsSilent(0));
}

TEST_F(SubSampleSynthesizer, NotesEndWithoutAClickAfterChangingToALongerSound) {
    SubSampleFile spectra;
    for (int group = 0; group < 10; ++group)
        spectra.AddRecord(group, 1, 20000);
    folder.AddFile("SubSampleLibraries/long.kdSubSampleLib", spectra.GetContent());
    Load(kSettings);
    // Blocks of one frame give the exact length, without rounding.
    const int length = Play({.blockSize = 1}).GetLength();
    HostNote note(plugin, {0, {}, {}, 1, 1, nullptr});
    VoSampleBuffer sound;
    sound.Allocate(2, length + 1000);
    EXPECT_EQ(note.Render(sound.GetBlock(0, 1000)), 0);
    Load(R"(<settings filename="long.kdSubSampleLib"/>)");
    // The note has played 1000 frames and must end within this block, although the new sound is
    // longer than the old one.
    EXPECT_EQ(note.Render(sound.GetBlock(1000, length)), 1);
    // The note is still audible 200 frames before the old end but almost silent for the last 15,
    // so it fades out instead of stopping abruptly.
    EXPECT_FALSE(sound.GetBlock(length - 200, 100).IsSilent(0.001F));
    EXPECT_TRUE(sound.GetBlock(length - 15, 1015).IsSilent(0.01F));
}

TEST_F(SubSampleSynthesizer, KeepsItsBandsWhileTheLibraryIsMissing) {
    Load(R"(<settings subpath="Elsewhere" filename="Other.kdSubSampleLib" coloroffset="1.7"><generator>
        <item Index="3.25" Offset="7" OffsetModif="-900" Volume="0.5"/></generator></settings>)");
    const std::string settings = Save(plugin);
    // The coloroffset of 1.7 is limited to 1. Index 3.25 stays, although no library is there to
    // confirm it, and the offset 6144 belongs to a band that the settings do not mention.
    for (const char* part :
         {R"(coloroffset="1.0000")", R"(filename="Other.kdSubSampleLib")", R"(Index="3.2500")",
          R"(Offset="7")", R"(OffsetModif="-900")", R"(Volume="0.5000")", R"(Offset="6144")"})
        EXPECT_NE(settings.find(part), std::string::npos) << part << " in " << settings;
    // Loading the saved text again must not change it, so that a project keeps its bands until the
    // library is back.
    Load(settings);
    EXPECT_EQ(Save(plugin), settings);
}

} // namespace
