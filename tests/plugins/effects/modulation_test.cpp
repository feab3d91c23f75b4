#include "data/xml/item.h"
#include "support/effect_test.h"

#include <cmath>
#include <numbers>

namespace {

constexpr int kRate = 48000;
constexpr double kTurn = 2.0 * std::numbers::pi;

std::vector<float> MakeTone(double frequency, int frames, float level = 1.0f) {
    std::vector<float> tone;
    for (int i = 0; i < frames; ++i)
        tone.push_back(level * static_cast<float>(std::cos(kTurn * frequency * i / kRate)));
    return tone;
}

struct AutopanTest : EffectTest {
    AutopanTest() : EffectTest("Autopan") {}
};
struct TremoloTest : EffectTest {
    TremoloTest() : EffectTest("Tremolo") {}
};
struct VibratoTest : EffectTest {
    VibratoTest() : EffectTest("Vibrato") {}
};
struct PhaserTest : EffectTest {
    PhaserTest() : EffectTest("Phaser") {}
};
struct RingModulatorTest : EffectTest {
    RingModulatorTest() : EffectTest("RingModulator") {}
};

constexpr int kPeriod = kRate / 4; // of the initial 4 Hz
constexpr std::size_t kCrest = kPeriod / 4, kTrough = 3 * kPeriod / 4;

TEST_F(AutopanTest, CarriesEachSideOverToTheOther) {
    plugin.FindParameter("depth")->SetReal(1.0);
    plugin.Call(100, 3, kRate);
    const std::vector<float> left(kPeriod, 0.5f), right(kPeriod, 0.25f), centre(kPeriod, 0.125f);
    for (const int block : {1, 100, kPeriod}) {
        const Sound sound = Run({left, right, centre}, block);
        ExpectSamples(sound[0], {{0, 0.5f}, {kCrest, 0.0f}, {kTrough, 0.75f}});
        ExpectSamples(sound[1], {{0, 0.25f}, {kCrest, 0.75f}, {kTrough, 0.0f}});
        EXPECT_EQ(sound[2], centre);
    }
    plugin.Call(100, 1, kRate);
    EXPECT_EQ(Run({left}, 64)[0], left) << "one channel has no sides";
}

TEST_F(TremoloTest, MovesTheChannelsApart) {
    plugin.FindParameter("depth")->SetReal(1.0);
    plugin.FindParameter("phasediff")->SetReal(-0.5);
    plugin.Call(100, 2, kRate);
    const std::vector<float> steady(kPeriod, 0.5f);
    for (const int block : {1, 100, kPeriod}) {
        const Sound sound = Run({steady, steady}, block);
        ExpectSamples(sound[0], {{0, 0.5f}, {kCrest, 0.0f}, {kTrough, 1.0f}});
        ExpectSamples(sound[1], {{kCrest, 1.0f}, {kTrough, 0.0f}});
    }
}

TEST_F(TremoloTest, LoadsOlderSettingsWithTheShapeInAnAttribute) {
    VoXMLItem older("settings");
    older.SetAttribute("Shape", "11"); // a rectangle
    older.SetAttribute("parameterdepth", "1");
    plugin.Call(12, &older);
    plugin.Call(100, 1, kRate);
    const Sound sound = Run({std::vector<float>(kPeriod, 0.5f)}, 512);
    ExpectSamples(sound[0], {{100, 0.0f}, {kCrest, 0.0f}, {kTrough, 1.0f}});
    VoXMLItem saved("settings");
    plugin.Call(11, &saved);
    plugin.Call(11, &saved);
    ASSERT_NE(saved.FindSubItem("shape"), nullptr);
    EXPECT_EQ(saved.GetSubItems().size(), 1u);
    EXPECT_EQ(saved.FindSubItem("shape")->GetNumber("value", 0.0), 11.0);
    EXPECT_EQ(older.GetAttributes().size(), 2u) << "the host's element stays as it was";
}

TEST_F(VibratoTest, BendsThePitchAroundAFixedDelay) {
    plugin.Call(100, 1, kRate);
    EXPECT_EQ(plugin.Call(103), 80);
    plugin.FindParameter("depth")->SetReal(1.0);
    plugin.Call(4, 0);
    for (const int block : {1, 333, 2 * kPeriod}) {
        plugin.Call(100, 1, kRate);
        Run({std::vector<float>(kPeriod)}, block); // the new delay joins on in silence
        const Sound sound = Run({MakeTone(100.0, kPeriod)}, block);
        for (const auto& [at, delay] : {std::pair{kCrest, 4.0}, std::pair{kTrough, 404.0}})
            EXPECT_NEAR(sound[0][at], std::cos(kTurn * 100.0 * (static_cast<double>(at) - delay) / kRate),
                        1e-3);
    }
}

TEST_F(PhaserTest, CancelsWhereTheStagesTurnThePhaseAround) {
    for (const char* frequency : {"MinFreq", "MaxFreq"})
        plugin.FindParameter(VoString::FromLiteral(frequency))->SetReal(3.0);
    plugin.FindParameter("feedback")->SetReal(0.0);
    plugin.FindParameter("delays")->SetInteger(2);
    plugin.Call(100, 3, kRate);
    // Each stage turns by a quarter at its corner.
    const double corner = kRate / std::numbers::pi * std::atan(2.0 * 1000.0 / kRate);
    const std::vector<float> tone = MakeTone(corner, 4800);
    for (const auto& [depth, level] : {std::pair{0.5, 0.0f}, std::pair{0.0, 1.0f}, std::pair{1.0, 1.0f}}) {
        plugin.FindParameter("depth")->SetReal(depth);
        for (const auto& channel : Run({tone, tone, tone}, 100))
            EXPECT_NEAR(*std::max_element(channel.end() - 480, channel.end()), level, 1e-4) << depth;
    }
    plugin.FindParameter("delays")->SetInteger(50);
    plugin.Call(4, 0);
    Run({tone, tone, tone}, 512);
    plugin.Call(104, 10);
    EXPECT_EQ(plugin.GetInfo().parameterCount, 10);
}

TEST_F(RingModulatorTest, MultipliesByOneWaveOrTheOtherOrTheirSum) {
    plugin.FindParameter("frequency1")->SetReal(std::log10(2000.0));
    const std::vector<float> steady(100, 0.5f);
    const auto sine = [](double frequency, int i, double phase) {
        return std::sin(kTurn * (frequency * i / kRate + phase));
    };
    const struct {
        int first, second, sum;
        double (*expected)(double a, double b);
    } cases[] = {
        {1, 0, 0, [](double a, double) { return 0.5 * a; }},
        {1, 0, 1, [](double a, double) { return 0.5 * a; }},
        {1, 1, 0, [](double a, double b) { return 0.5 * a * b; }},
        {1, 1, 1, [](double a, double b) { return 0.5 * (a + b); }},
        {0, 0, 1, [](double, double) { return 0.5; }},
    };
    for (const auto& [first, second, sum, expected] : cases) {
        VoHostPlugin fresh(library.FindEntry("VoRingModulatorAudioEffectPluginInterface"));
        fresh.FindParameter("frequency1")->SetReal(std::log10(2000.0));
        fresh.FindParameter("enable0")->SetInteger(first);
        fresh.FindParameter("enable1")->SetInteger(second);
        fresh.FindParameter("modulate")->SetInteger(sum);
        fresh.Call(100, 2, kRate);
        Sound sound = {steady, steady};
        float* channels[] = {sound[0].data(), sound[1].data()};
        fresh.Call(101, channels, channels, 100);
        for (int i = 0; i < 100; i += 7)
            for (int channel = 0; channel < 2; ++channel)
                EXPECT_NEAR(sound[static_cast<std::size_t>(channel)][static_cast<std::size_t>(i)],
                            expected(sine(1000, i, 0.1 * channel), sine(2000, i, 0.1 * channel)), 1e-3)
                    << first << second << sum << ", frame " << i;
    }
}

} // namespace
