/*
 * Checks how a multisample is opened, preloaded, loaded on request, shortened and rejected. The
 * tests build a file with MultiSampleFile, often damage its index, and open it with VoMultiSample.
 * AddSample stores constant levels, so a single frame read through LevelAt helps to tell which
 * record and track a sound came from. RequestLoad works in the background, so the tests wait with
 * ExpectEventually before they look at its results, while LoadSample has finished when it returns.
 */
#include "audio/samples/multisample.h"
#include "support/expect_error.h"
#include "tests/audio/samples/multisample_file.h"

#include <chrono>
#include <cmath>
#include <functional>
#include <limits>

namespace {

/// Returns the level at a frame, on the scale of 8-bit samples: 127 is full scale.
int LevelAt(const VoSampleBuffer& sound, int frame) {
    return static_cast<int>(std::lround(sound[0][frame] * 127));
}

/// Waits until the condition is true. The long time limit prevents failures on a busy computer.
void ExpectEventually(const std::function<bool()>& condition) {
    // The steady clock isn't affected by changes of the system time. The condition is evaluated
    // once more after the loop, so it must stay true once it is.
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(5);
    while (!condition() && std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_TRUE(condition());
}

/// A file that reports an error if two threads read it at the same time.
class SharedFile final : public VoStream {
public:
    explicit SharedFile(std::unique_ptr<VoStream> content) : content_(std::move(content)) {}

    std::size_t Read(std::span<std::byte> buffer) override {
        // The exchange returns the old value, so true means that another thread is between this
        // line and the reset. The pause makes it likely that such an overlap is noticed.
        EXPECT_FALSE(isBusy_.exchange(true));
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        isBusy_ = false;
        return content_->Read(buffer);
    }
    void Seek(std::int64_t offset, VoSeekOrigin origin) override { content_->Seek(offset, origin); }
    std::int64_t GetPosition() override { return content_->GetPosition(); }
    std::int64_t GetSize() override { return content_->GetSize(); }

private:
    const std::unique_ptr<VoStream> content_;
    std::atomic<bool> isBusy_ = false;
};

constexpr double kUnlimited = VoMultiSample::kUnlimited;

} // namespace

TEST(MultiSample, ReadsTracksAndVelocityLayers) {
    MultiSampleFile file(2);
    // The index already holds two tracks when the first record is added, so the levels are 7 to
    // 12. The longest records have 20 frames, which is the length of the multisample.
    for (const int group : {1, 1, 2, 2, 2, 1})
        file.AddSample(group, 10 * group, 5 + static_cast<int>(file.index.GetSubItems().size()));
    // The last record had the same group as the first two, but isn't next to them. Even the
    // smallest 64-bit number must work as a group of its own.
    file.index.GetSubItems().back()->SetInteger("group", std::numeric_limits<std::int64_t>::min());
    const VoMultiSample multisample(file.Make(), kUnlimited);
    EXPECT_EQ(multisample.GetSampleRate(), 1000);
    EXPECT_EQ(multisample.GetLength(), 20);
    ASSERT_EQ(multisample.GetTracks().size(), 2u);
    EXPECT_EQ(multisample.GetTracks()[1].name, "Track 1");
    EXPECT_EQ(multisample.GetTracks()[1].volume, 0.5);
    EXPECT_EQ(multisample.GetTracks()[1].pan, -0.25);

    const auto& groups = multisample.GetVelocityLayers();
    ASSERT_EQ(groups.size(), 3u);
    const int expected[][2] = {{0, 1}, {2, 4}, {5, 5}};
    for (std::size_t i = 0; i < 3; ++i) {
        EXPECT_EQ(groups[i].firstRecord, expected[i][0]);
        EXPECT_EQ(groups[i].lastRecord, expected[i][1]);
        // The loudest record, with level 12, is the reference. A layer has the value of its last
        // record, which is also its loudest here: record 1 has level 8, so the first layer has 8 /
        // 12.
        EXPECT_DOUBLE_EQ(groups[i].rms, (7.0 + expected[i][1]) / 12);
    }
    EXPECT_DOUBLE_EQ(multisample.GetRecords()[0].GetRMS(), 7.0 / 12);
}

TEST(MultiSample, PreloadsTheStartAndLoadsTheRestOnRequest) {
    MultiSampleFile file(2);
    file.AddSample(1, 10'000, 10);
    file.AddSample(1, 10'000, 20);
    file.AddSample(2, 1000, 30);
    file.AddSample(2, 1000, 40);
    VoMultiSample multisample(file.Make(), kUnlimited);
    const auto& records = multisample.GetRecords();
    // At 1000 Hz, the preloaded start of 2500 frames lasts 2.5 seconds. Here, only the first
    // record of each group is preloaded: record 1 is still empty, while record 2 is short enough
    // to be complete.
    EXPECT_FALSE(records[0].IsLoaded());
    const VoSampleBuffer& preloaded = records[0].GetSound(1);
    EXPECT_EQ(preloaded.GetLength(), 2500);
    EXPECT_EQ(preloaded.GetSampleRate(), 1000);
    EXPECT_EQ(records[1].GetSound(0).GetLength(), 0);
    EXPECT_TRUE(records[2].IsLoaded());

    multisample.RequestLoad(0, 1);
    ExpectEventually([&] { return records[0].IsLoaded() && records[1].IsLoaded(); });
    EXPECT_EQ(records[1].GetSound(1).GetLength(), 10'000);
    // The second track has twice the level of the record, 2 * 20.
    EXPECT_EQ(LevelAt(records[1].GetSound(1), 9999), 40);
    EXPECT_EQ(LevelAt(preloaded, 2399), 20)
        << "the preloaded sound must stay valid, because a voice may be playing it";
    // Frame 2450 is in the middle of a fade from frame 2400 to 2500, so the level has dropped from
    // 20 to 10.
    EXPECT_EQ(LevelAt(preloaded, 2450), 10) << "the preloaded sound must fade out";
    EXPECT_FALSE(records[3].IsLoaded());
    EXPECT_EQ(LevelAt(multisample.LoadSoundForDisplay(), 999), 40);
}

TEST(MultiSample, OnlyOneThreadReadsTheFileAtATime) {
    MultiSampleFile file;
    // With 3000 frames, the records are longer than the preloaded start, so each one must still be
    // read after opening.
    for (int record = 0; record < 20; ++record)
        file.AddSample(1, 3000, 10 + record);
    VoMultiSample multisample(std::make_unique<SharedFile>(file.Make()), kUnlimited);
    multisample.RequestLoad(0, 9);
    // These records are loaded on this thread while the request is served in the background, so
    // both compete for the file.
    for (int record = 10; record < 20; ++record)
        multisample.LoadSample(record);
    // Record 9 is the last one of the request. Waiting for it alone is enough only if the records
    // are loaded in ascending order.
    ExpectEventually([&] { return multisample.GetRecords()[9].IsLoaded(); });
    for (int record = 0; record < 20; ++record)
        EXPECT_EQ(LevelAt(multisample.GetRecords()[record].GetSound(0), 2999), 10 + record);
}

TEST(MultiSample, FadesOutShortenedRecords) {
    MultiSampleFile file;
    file.AddSample(1, 20'000, 100);
    file.AddSample(2, 900, 100);
    // If the shortened record isn't longer than the preloaded sound, it is loaded completely.
    for (const double seconds : {1.0, 2.5, 3.0, 10.0}) {
        VoMultiSample multisample(file.Make(), seconds);
        const int length = static_cast<int>(seconds * 1000);
        EXPECT_EQ(multisample.GetLength(), length);
        EXPECT_EQ(multisample.GetRecords()[0].IsLoaded(), seconds <= 2.5);
        const VoSampleBuffer& preloaded = multisample.GetRecords()[0].GetSound(0);
        multisample.LoadSample(0);
        const VoSampleBuffer& sound = multisample.GetRecords()[0].GetSound(0);
        ASSERT_EQ(sound.GetLength(), length);
        // The fade starts halfway, but not after frame 4000. With a limit of 10 seconds, it goes
        // from frame 4000 to 10,000 and reaches half the level at 7000.
        const int fadeStart = std::min(length / 2, 4000);
        EXPECT_EQ(LevelAt(sound, fadeStart), 100);
        EXPECT_EQ(LevelAt(sound, (fadeStart + length) / 2), 50);
        EXPECT_EQ(LevelAt(sound, length - 1), 0);
        // Until its own fade begins, the preloaded start must match the loaded sound exactly, so
        // that a voice can change from one to the other without a jump.
        for (int i = 0; i < std::min(length, multisample.GetPreloadFadeOutStart()); ++i)
            ASSERT_EQ(preloaded[0][i], sound[0][i]) << i;
        // This record is shorter than even the smallest limit of 1000 frames, so it must keep its
        // level up to the last frame.
        EXPECT_EQ(LevelAt(multisample.GetRecords()[1].GetSound(0), 899), 100);
    }
}

TEST(MultiSample, DamagedRecordDoesNotAffectOthers) {
    MultiSampleFile file;
    file.AddSample(1, 100);
    // One byte is missing for 100 frames, and the next record has no sound at all. Record 0 is the
    // one that is preloaded, so the file can still be opened.
    file.AddSample(1, 100).FindSubItem("file")->SetInteger("filesize", 99);
    file.AddSample(1, 100).ClearSubItems();
    file.AddSample(1, 100);
    VoMultiSample multisample(file.Make(), kUnlimited);
    // The listener captures nothing, so it needs a static counter. It is atomic because the
    // loading thread may report a failure while this thread uses it.
    static std::atomic<int> reports;
    VoInstallFailureListener([](const char*) { ++reports; });
    reports = 0; // ignores reports from other tests
    multisample.RequestLoad(1, 3);
    // Once record 3 is loaded, the loader has carried on after both failures.
    ExpectEventually([&] { return multisample.GetRecords()[3].IsLoaded(); });
    VoInstallFailureListener(nullptr);
    EXPECT_EQ(reports, 1) << "two damaged records must cause a single report";
    ExpectError([&] { multisample.LoadSample(1); }, "Invalid file contents. Could not load samples.",
                kVoBadData);
    ExpectError([&] { multisample.LoadSample(2); }, "Sample is not available.");
    EXPECT_FALSE(multisample.GetRecords()[1].IsLoaded());
}

TEST(MultiSample, RejectsSmallFilesThatDeclareHugeSounds) {
    MultiSampleFile file;
    file.AddSample(1, 1000);
    VoXMLItem& track = *file.AddSample(1, 1000).FindSubItem("file");
    // The file holds 2000 bytes of sound. Declaring ten times as much is tolerated, but 1,000,000
    // frames are not.
    track.SetInteger("length", 20'000);
    EXPECT_NO_THROW(VoMultiSample(file.Make(), kUnlimited)) << "a damaged file is accepted if it is harmless";
    track.SetInteger("length", 1'000'000);
    ExpectError([&] { VoMultiSample(file.Make(), kUnlimited); },
                "Invalid file contents. Multisample contains invalid fields.", kVoBadData);
}

TEST(MultiSample, RejectsInvalidFields) {
    const auto load = [](int trackCount,
                         const std::function<void(VoXMLItem & index, VoXMLItem & sample)>& change) {
        MultiSampleFile file(trackCount);
        change(file.index, file.AddSample(1, 10));
        VoMultiSample(file.Make(), kUnlimited);
    };
    // Leaves the index as it is, so that only the number of tracks decides: 16 is the highest
    // valid one.
    const auto keep = [](VoXMLItem&, VoXMLItem&) {};
    EXPECT_NO_THROW(load(16, keep));
    const std::string invalid = "Invalid file contents. Multisample contains invalid fields.";
    ExpectError([&] { load(17, keep); }, invalid, kVoBadData);
    ExpectError([&] { load(0, keep); }, invalid, kVoBadData);
    // Each case breaks one field of an otherwise valid file. The file has two tracks, so 2 is the
    // first maxrmsindex that is too high.
    const struct {
        const char* element;
        const char* attribute;
        int value;
    } cases[] = {{"index", "samplerate", 0}, {"sample", "maxrmsindex", 2}, {"sample", "maxrmsindex", -1},
                 {"sample", "length", -1},   {"file", "length", -1},       {"file", "channels", 0},
                 {"file", "channels", 9},    {"file", "bps", 0},           {"file", "bps", 12},
                 {"file", "bps", 40}};
    for (const auto& field : cases) {
        SCOPED_TRACE(field.attribute);
        const auto change = [&](VoXMLItem& index, VoXMLItem& sample) {
            // As a string, the name is compared by its text and not by its address.
            const std::string element = field.element;
            VoXMLItem& changed = element == "index"    ? index
                                 : element == "sample" ? sample
                                                       : *sample.FindSubItem("file");
            changed.SetInteger(VoString::FromLiteral(field.attribute), field.value);
        };
        ExpectError([&] { load(2, change); }, invalid, kVoBadData);
    }
    ExpectError([&] { load(1, [](VoXMLItem&, VoXMLItem& sample) { sample.RemoveAttribute("rms"); }); },
                "Could not find required attribute (rms).");
    ExpectError([&] { VoMultiSample(MultiSampleFile().Make(), kUnlimited); }, "Empty multisample.");
}
