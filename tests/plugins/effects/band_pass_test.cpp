/*
 * Checks the impulse response of the two filters in each combination of their switches, and the
 * conversion of resonances from older settings. The expected samples hold for every block size, so
 * filter states must carry over from block to block.
 */
#include "data/xml/item.h"
#include "support/effect_test.h"

namespace {

struct BandPass : EffectTest {
    BandPass() : EffectTest("BandPass") {}
};

TEST_F(BandPass, PassesTheSoundBetweenTwoFrequencies) {
    // With both filters off, the impulse must come out as it went in.
    const struct {
        bool isHighOn, isLowOn;
        std::vector<ExpectedSample> sound;
    } cases[] = {
        {true,
         true,
         {{0, 0.0172764f}, {1, 0.0625584f}, {10, -0.0849889f}, {50, -0.0111622f}, {100, -0.0012916f}}},
        {true,
         false,
         {{0, 0.9471879f}, {1, -0.1091828f}, {10, -0.0812472f}, {50, -0.0109036f}, {100, -0.0009761f}}},
        {false,
         true,
         {{0, 0.0182396f}, {1, 0.0681490f}, {10, 0.0511326f}, {50, 0.0009629f}, {100, 0.0000076f}}},
        {false, false, {{0, 1.0f}, {1, 0.0f}}},
    };
    plugin.Call(kVoSetEffectFormat, 3, 44100);
    for (const auto& [isHighOn, isLowOn, expected] : cases)
        for (const int block : {1, 7, 512, 10000}) {
            plugin.FindParameter("highenable")->SetInteger(isHighOn);
            plugin.FindParameter("lowenable")->SetInteger(isLowOn);
            // The sound ends with silence, so that the filters are silent when the next sound starts.
            const Sound sound =
                Process({MakeImpulse(3000), MakeImpulse(3000, 100), MakeImpulse(3000)}, block);
            ExpectSamples(sound[0], expected);
            // The second channel has its impulse 100 frames later, so its response is that of the
            // first, moved by 100.
            EXPECT_NEAR(sound[1][100], sound[0][0], 1e-6);
            EXPECT_EQ(sound[2], sound[0]);
        }
}

TEST_F(BandPass, ConvertsTheResonancesOfOlderSettings) {
    VoXMLItem settings("settings");
    settings.SetAttribute("parameterhighres", "0.3000");
    settings.SetAttribute("parameterhighresonance", "0.1000");
    settings.SetAttribute("parameterlowres", "1.0000");
    plugin.Call(kVoLoadSettings, &settings);
    // The older attribute wins over the newer one and counts the other way round: 1 - 0.3 = 0.7.
    EXPECT_DOUBLE_EQ(plugin.FindParameter("highresonance")->GetReal(), 0.7);
    EXPECT_DOUBLE_EQ(plugin.FindParameter("lowresonance")->GetReal(), 0.0);
    EXPECT_EQ(settings.GetNumber("parameterhighresonance", 0.0), 0.1)
        << "loading must not change the host's element";

    plugin.FindParameter("highresonance")->SetReal(0.2);
    // The element still holds the older attributes. If saving left them in, loading would give 0.7
    // again instead of 0.2.
    plugin.Call(kVoSaveSettings, &settings);
    plugin.Call(kVoLoadSettings, &settings);
    EXPECT_DOUBLE_EQ(plugin.FindParameter("highresonance")->GetReal(), 0.2);
}

} // namespace
