/*
 * Checks which subsample libraries are accepted, how their records are mixed into spectra, and
 * what the generator renders from them. The tests describe a library with SubSampleFile, turn it
 * into bytes with GetContent and pass these to Open. Fields are checked when the library is
 * opened, but missing spectra are only noticed by LoadRecord. Rendered sound is normalized, so the
 * generator tests compare channels and lengths instead of absolute levels.
 */
#include "audio/samples/subsample_generator.h"
#include "support/expect_error.h"
#include "support/stream_text.h"
#include "tests/audio/samples/subsample_file.h"

#include <cmath>
#include <limits>

namespace {

constexpr int kSpectrumSize = VoSubSampleRecord::kSpectrumSize;

std::unique_ptr<VoSubSampleLibrary> Open(const std::string& content) {
    return std::make_unique<VoSubSampleLibrary>(std::make_unique<VoMemoryStream>(MakeStream(content)));
}

} // namespace

TEST(SubSampleLibrary, RejectsInvalidFields) {
    const std::string invalidFields = "Invalid file contents. Subsample library contains invalid fields.";
    const std::string invalidData = "Invalid file contents. Subsample library contains invalid data.";
    // Opening throws if the rate is rejected, so the comparison is only reached with a valid one.
    const auto tryRate = [](int rate) {
        SubSampleFile file;
        file.sampleRate = rate;
        EXPECT_EQ(Open(file.GetContent())->GetSampleRate(), rate);
    };
    tryRate(22050);
    tryRate(192000);
    ExpectError([&] { tryRate(22049); }, invalidFields, kVoBadData);
    ExpectError([&] { tryRate(192001); }, invalidFields, kVoBadData);

    for (const auto& [offset, width] : {std::pair{-1, 1}, {8192, 1}, {0, 0}, {0, 8193}}) {
        SubSampleFile file;
        // The damage is in the last group, so the check must get through all ten.
        file.groups[9] = {offset, width, {}};
        ExpectError([&] { Open(file.GetContent()); }, invalidFields, kVoBadData);
    }
    for (const SubSampleFile::Record& record :
         {SubSampleFile::Record{-1, 1, 1, 0}, {1, 1, 0, 0}, {1, 1, 9, 0}, {1, 1, 1, -1}}) {
        SubSampleFile file;
        file.groups[9].records = {record};
        ExpectError([&] { Open(file.GetContent()); }, invalidData, kVoBadData);
    }
    SubSampleFile file;
    // Ten minutes are 26,460,000 frames at 44,100 Hz, and a single frame more is rejected. The
    // spectrum is missing from the file, but this doesn't matter until the record is loaded.
    file.groups[9].records = {{1, 10 * 60 * file.sampleRate, 1, 0}};
    Open(file.GetContent());
    ++file.groups[9].records[0].length;
    ExpectError([&] { Open(file.GetContent()); }, invalidData, kVoBadData);
    // These files are small, but declare several gigabytes of sound.
    file.groups[9].records = {{99999, 10 * 60 * file.sampleRate, 2, 0}};
    ExpectError([&] { Open(file.GetContent()); }, invalidData, kVoBadData);
    // The great length and the second channel are now in different records, and the file must
    // still be rejected.
    file.groups[9].records = {{99999, 10 * 60 * file.sampleRate, 1, 0}, {1, 1, 2, 0}};
    ExpectError([&] { Open(file.GetContent()); }, invalidData, kVoBadData);

    // A group can have up to 10,000 records. They are valid even without spectra.
    file.groups[9].records.assign(10001, {0, 0, 1, 0});
    ExpectError([&] { Open(file.GetContent()); }, invalidFields, kVoBadData);
    file.groups[9].records.resize(10000);
    std::string content = file.GetContent();
    EXPECT_EQ(Open(content)->GetGroup(9).records.size(), 10000u);
    // No spectra follow the records, so this cuts off the last byte of the last record.
    content.pop_back();
    ExpectError([&] { Open(content); }, "Could not read required data from stream.", kVoBadData);
}

TEST(SubSampleLibrary, RejectsDataBeyondTheFile) {
    SubSampleFile file;
    file.AddRecord(3, 1, 100);
    // The data has one spectrum of 16 floats, or 64 bytes, so a record at offset 1 ends one byte
    // too late. The next two records have a size that exceeds 32 bits and an offset to which
    // nothing can be added without an overflow.
    file.groups[3].records.push_back({1, 100, 1, 1});
    file.groups[3].records.push_back({std::numeric_limits<int>::max(), 100, 8, 0});
    file.groups[3].records.push_back({1, 100, 1, std::numeric_limits<std::int64_t>::max()});
    const auto library = Open(file.GetContent());
    EXPECT_EQ(library->LoadRecord(3, 0).GetLength(), 100);
    for (const int record : {1, 2, 3})
        ExpectError([&] { library->LoadRecord(3, record); },
                    "Invalid file contents. Subsample library contains invalid data.", kVoBadData);
    ExpectError([&] { library->LoadRecord(3, 4); }, "Invalid subsample index.");
}

TEST(SubSampleLibrary, BandsAreClippedToTheSpectrum) {
    SubSampleFile file;
    // 5000 frames need two spectra, 4999 / 4096 + 1, so the valid indexes are 0 and 1.
    file.AddRecord(0, 1, 5000);
    const auto library = Open(file.GetContent());
    const VoSubSampleRecord& record = library->LoadRecord(0, 0);
    // The 16 numbers of the band are placed at the offset, and `first` and `last` enclose what
    // remains: at -12, twelve numbers are cut off and four are left. Converted to 32 bits, the
    // last two offsets would become -2 and 0, and the band would wrongly appear at the start.
    const struct {
        std::int64_t offset;
        int first;
        int last;
    } cases[] = {{0, 0, 16},
                 {8180, 8180, 8192},
                 {-12, 0, 4},
                 {-16, 0, 0},
                 {8192, 0, 0},
                 {2LL * std::numeric_limits<int>::max(), 0, 0},
                 {2LL * std::numeric_limits<int>::min(), 0, 0}};
    for (const auto& [offset, first, last] : cases) {
        std::vector<float> spectrum(kSpectrumSize);
        record.MixInto(spectrum.data(), 1, 5, offset, 0.5F);
        record.MixInto(spectrum.data(), 2, 5, offset, 0.5F); // this spectrum doesn't exist
        for (int i = 0; i < kSpectrumSize; ++i)
            ASSERT_EQ(spectrum[i], i >= first && i < last ? 0.5F : 0) << offset;
    }
}

TEST(SubSampleGenerator, BlendsSubsamplesAndSpreadsChannels) {
    SubSampleFile file;
    // Group 4 gets two channels and group 5 gets one. The first two records are much louder, so
    // they would change the ratio if they leaked into a blend of the last two.
    for (const int group : {4, 5})
        for (const float level : {9, 9, 1, 3})
            file.AddRecord(group, level, 10'000, 2 - group % 2);
    const auto library = Open(file.GetContent());
    // If a record has a second channel, this channel is twice as loud as the first one.
    const struct {
        std::size_t band;
        float color;
        // Four records allow colors from 0 to 3. Render limits the color and stores the result in
        // the band.
        float usedColor;
        // The second channel divided by the first one. Color 2.5 gives records 2 and 3 a weight of
        // 0.5 each, so the first channel has (1 + 3) / 2 = 2. In the second channel, the spread of
        // 0.2 lowers a weight if band plus record is odd, and raises it if the sum is even. Band 4
        // thus has 0.7 * 1 + 0.3 * 3 = 1.6, doubled by the record's own second channel, and the
        // ratio is 1.6. A single record with an odd sum keeps 0.8.
        double ratio;
    } cases[] = {{4, 2.5F, 2.5F, 2 * (0.7 * 1 + 0.3 * 3) / 2},
                 {5, 2.5F, 2.5F, (0.3 * 1 + 0.7 * 3) / 2},
                 {4, 7, 3, 2 * 0.8},
                 {5, -1, 0, 0.8}};
    for (const auto& [band, color, usedColor, ratio] : cases) {
        VoSubSampleGenerator generator;
        // Silences the other bands, so that the result depends on one band only.
        for (VoSubSampleBand& other : generator.bands)
            other.volume = 0;
        generator.bands[band] = {color, 30, 10, 0.5};
        VoSampleBuffer sound;
        // Render must replace this sample rate with that of the library.
        sound.SetFormat(2, 8000, 0, false);
        generator.Render(*library, sound, 0.2F);
        EXPECT_EQ(generator.bands[band].color, usedColor);
        EXPECT_EQ(sound.GetSampleRate(), 44100);
        ASSERT_EQ(sound.GetLength(), 10'000);
        // After normalization, the volume and the common level cancel out, and only the ratio
        // between the channels remains.
        EXPECT_FLOAT_EQ(sound.ComputePeak(), 1);
        EXPECT_EQ(sound[0][9999], 0);
        for (int i = 0; i < sound.GetLength(); ++i)
            ASSERT_NEAR(sound[1][i], sound[0][i] * ratio, 1e-5) << i;
    }
}

TEST(SubSampleGenerator, RendersSilenceWithoutValidSound) {
    VoSampleBuffer sound;
    // The earlier content must not survive if the library has no records.
    sound.Allocate(1, 100);
    VoSubSampleGenerator generator;
    generator.Render(*Open(SubSampleFile().GetContent()), sound, 0);
    EXPECT_EQ(sound.GetLength(), 0);

    SubSampleFile broken;
    // A NaN in the spectra must not reach the output. The sound keeps its length, but is silent.
    broken.AddRecord(0, std::nanf(""), 5000);
    generator.Render(*Open(broken.GetContent()), sound, 0);
    EXPECT_EQ(sound.GetLength(), 5000);
    EXPECT_TRUE(sound.IsSilent(0));
}

TEST(SubSampleGenerator, LengthIsLimitedBySpectra) {
    SubSampleFile file;
    file.AddRecord(0, 1, 5000);
    // Only two spectra are stored, although the record now claims ten minutes. The record in the
    // next group claims the same length without a single spectrum, so it must not extend the
    // sound.
    file.groups[0].records[0].length = 10 * 60 * file.sampleRate;
    file.groups[1].records = {{0, 10 * 60 * file.sampleRate, 8, 0}};
    VoSampleBuffer sound;
    VoSubSampleGenerator().Render(*Open(file.GetContent()), sound, 0);
    ASSERT_EQ(sound.GetLength(), 4 * 4096) << "the stored spectra must limit the length";
    // The sound of the two spectra reaches into the third block of 4096 frames, fades out before
    // the end of this block and leaves the fourth one silent.
    EXPECT_TRUE(sound.GetBlock(3 * 4096, 4096).IsSilent(0));
    EXPECT_TRUE(sound.GetBlock(3 * 4096 - 20, 20).IsSilent(0.01F));
    EXPECT_FALSE(sound.GetBlock(2 * 4096, 2048).IsSilent(0.1F));
}

TEST(SubSampleGenerator, RestoresBandsFromSettings) {
    VoSubSampleGenerator generator;
    // The values differ from band to band, so that a wrong order is noticed after loading.
    for (int i = 0; i < 10; ++i)
        generator.bands[i] = {0.5F + static_cast<float>(i), i, -i, 0.25};
    VoXMLItem settings;
    generator.Save(settings);
    // Saving to the same item again must replace the ten bands and not append ten more.
    generator.Save(settings);
    ASSERT_EQ(settings.GetSubItems().size(), 10u);
    VoSubSampleGenerator loaded;
    loaded.Load(settings);
    EXPECT_EQ(loaded.bands[9].color, 9.5F);
    EXPECT_EQ(loaded.bands[9].offset, 9);
    EXPECT_EQ(loaded.bands[9].offsetModification, -9);
    EXPECT_EQ(loaded.bands[9].volume, 0.25);

    VoXMLItem partial;
    // The volume is limited to 1. Missing attributes, and bands without an item, keep the values
    // that were loaded before.
    partial.AppendSubItem("item").SetAttribute("Volume", "7");
    loaded.Load(partial);
    EXPECT_EQ(loaded.bands[0].volume, 1);
    EXPECT_EQ(loaded.bands[0].color, 0.5F);
    EXPECT_EQ(loaded.bands[1].volume, 0.25);
}
