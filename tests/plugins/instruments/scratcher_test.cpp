/*
 * Tests the "Scratcher" plugin, which moves through a sample along a curve. In the settings, x is
 * the time in both curves, y of the Scratch curve is the position in the sample, and y of the
 * Envelope curve is the volume. The samples are ramps, so the output shows the position. The
 * fixture adds files but loads none, so a test must call Load() before it can play a note.
 */
#include "support/instrument_test.h"

namespace {

constexpr int kFrames = 2000;

/// Returns a ramp in which each sample is the number of its frame, starting with 1. The right channel is
/// inverted.
VoSampleBuffer MakeRamp(int frames) {
    // Starting with 1 makes even the first frame differ from silence.
    VoSampleBuffer ramp;
    ramp.Allocate(2, frames);
    for (int i = 0; i < frames; ++i) {
        ramp[0][i] = static_cast<float>(i + 1);
        ramp[1][i] = -ramp[0][i];
    }
    return ramp;
}

struct Scratcher : InstrumentTest {
    Scratcher() : InstrumentTest("Scratcher") {
        folder.AddSample("Samples/ramp.wav", MakeRamp(kFrames));
        folder.AddSample("Samples/click.wav", MakeRamp(1));
    }
};

TEST_F(Scratcher, MovesThroughTheSampleAlongTheCurve) {
    const std::string forwards = R"(<Scratch><Point/><Point x="1" y="1"/></Scratch>)";
    const std::string loud = R"(<Envelope><Point y="1"/><Point x="1" y="1"/></Envelope>)";
    // A left sample is (position + 1) * volume * 0.5. Forwards, frame 998 is at 0.998 * 2000 =
    // 1996 and gives 998.5. Backwards, frame 0 has y = 1 and plays the last frame, whose value is
    // 2000. At pitch 2 the curve takes 250 frames, so frame 1 is already at position 8 and gives
    // 4.5. Without curves, position and volume are both one half: 1001 * 0.5 * 0.5 = 250.25.
    const struct {
        const char* name;
        std::string file, curves;
        double pitch;
        int length;
        std::vector<std::pair<int, float>> expected; ///< pairs of frame and left sample, for a gain of 0.5
    } cases[] = {
        {"forwards", "ramp", forwards + loud, 1, 1000, {{0, 0.5F}, {1, 1.5F}, {998, 998.5F}}},
        {"an octave up", "ramp", forwards + loud, 2, 250, {{0, 0.5F}, {1, 4.5F}, {249, 996.5F}}},
        {"backwards",
         "ramp",
         loud + R"(<Scratch><Point y="1"/><Point x="1"/></Scratch>)",
         1,
         1000,
         {{0, 1000}, {2, 998.5F}, {999, 1.5F}}},
        {"not moving",
         "ramp",
         loud + R"(<Scratch><Point y="0.25"/><Point x="1" y="0.25"/></Scratch>)",
         1,
         1000,
         {{0, 250.5F}, {999, 250.5F}}},
        {"ending early",
         "ramp",
         forwards + R"(<Envelope><Point y="1"/><Point x="0.5"/><Point x="1"/></Envelope>)",
         1,
         500,
         {{0, 0.5F}, {250, 250.25F}}},
        {"without curves", "ramp", "", 1, 1000, {{0, 250.25F}, {999, 250.25F}}},
        {"a sample of one frame", "click", forwards + loud, 1, 1000, {{0, 0.5F}, {999, 0.5F}}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Load("<settings parameterlength=\"1\" FileName=\"" + c.file + ".wav\">" + c.curves + "</settings>");
        for (const int block : {1, 300, 10000}) {
            VoNote options;
            options.blockSize = block;
            // At 1000 Hz, a parameterlength of 1 makes the curves span 1000 frames, even for the
            // sample of one frame.
            options.sampleRate = 1000;
            options.gain = 0.5;
            options.pitch = c.pitch;
            const VoSampleBuffer sound = Play(options);
            EXPECT_EQ(sound.GetLength(), (c.length + block - 1) / block * block);
            for (const auto& [frame, value] : c.expected) {
                EXPECT_NEAR(sound[0][frame], value, 1e-3) << "frame " << frame << ", blocks of " << block;
                EXPECT_EQ(sound[1][frame], -sound[0][frame]);
            }
            // Blocks of 300 round 1000 frames up to 1200, of which the last 200 must be silent.
            EXPECT_TRUE(sound.GetBlock(c.length, block).IsSilent(0));
        }
    }
}

TEST_F(Scratcher, InitiallyPlaysTheWholeSampleInOneSecond) {
    EXPECT_EQ(plugin.Call(kVoSetVoiceFormat, 1, 8000), 0);
    EXPECT_FALSE(HostNote(plugin, {0, {}, {}, 1, 1, nullptr}).IsStarted()) << "there is no sample yet";
    const std::string settings = Save(plugin);
    EXPECT_NE(settings.find(R"(FileName="")"), std::string::npos) << settings;
    EXPECT_NE(settings.find(R"(parameterlength="1.0000")"), std::string::npos) << settings;
    // The 10 skipped characters are the attribute name, the equals sign and the opening quote, so
    // the name lands between the quotes. The rest stays as saved, which makes the note use the
    // initial curves.
    Load(settings.substr(0, settings.find("FileName")) + "FileName=\"ramp.wav" +
         settings.substr(settings.find("FileName") + 10));
    VoNote options;
    options.sampleRate = 8000;
    const VoSampleBuffer sound = Play(options);
    // One second has 8000 frames, rounded up to whole blocks. Frame 4000 is in the middle of the
    // curve, at position 1000, and has the value 1001 at full volume.
    EXPECT_EQ(sound.GetLength(), 8192);
    EXPECT_NEAR(sound[0][4000], 1001, 1e-3);
}

} // namespace
