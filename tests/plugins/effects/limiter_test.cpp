/*
 * Feeds short mono sounds through the Limiter plug-in and checks the samples that come out.
 * Limit() sets the parameters and lets them take effect before it processes the sound, while
 * LoadGain() goes through the settings XML instead. The tests cover the curves of seven modes, the
 * ceiling at full scale, the even harmonics, the cost of a gain change and the conversion of older
 * gains.
 */
#include "support/allocation_counter.h"
#include "support/effect_test.h"

namespace {

struct Limiter : EffectTest {
    Limiter() : EffectTest("Limiter") { plugin.Call(kVoSetEffectFormat, 1, 48000); }

    // With blocks of three frames, longer sounds cross the border of a block. An empty sound only
    // applies the settings.
    std::vector<float> Limit(const std::vector<float>& samples, double gain, double threshold,
                             double evenHarmonics, int mode) {
        plugin.FindParameter("gain")->SetReal(gain);
        plugin.FindParameter("threshold")->SetReal(threshold);
        plugin.FindParameter("evenharmonics")->SetReal(evenHarmonics);
        plugin.FindParameter("mode")->SetInteger(mode);
        plugin.Call(kVoUpdateParameters, 0);
        plugin.Call(kVoSkip, 0); // otherwise, the new settings would fade in
        return Process({samples}, 3)[0];
    }
    double LoadGain(const std::string& attributes) {
        Load("<settings " + attributes + "/>");
        return plugin.FindParameter("gain")->GetReal();
    }
};

TEST_F(Limiter, CurveBendsAboveTheThreshold) {
    // A row for each mode, with the results for the inputs 0.2, 0.3, -0.6 and 0.99. Quiet samples
    // grow too: 0.2 becomes at least 0.2749.
    const float expected[][4] = {
        {0.2749274f, 0.4122655f, -0.7828369f, 0.9998561f}, {0.2836003f, 0.4244864f, -0.7861930f, 0.9998453f},
        {0.3200000f, 0.4773333f, -0.8293333f, 0.9998933f}, {0.3200000f, 0.4796460f, -0.8598540f, 0.9999460f},
        {0.4099684f, 0.6134799f, -0.9523136f, 0.9998409f}, {0.4000000f, 0.5988304f, -0.9541219f, 0.9999997f},
        {0.4777143f, 0.7102407f, -0.9512896f, 0.9994021f},
    };
    for (int mode = 0; mode < 7; ++mode) {
        SCOPED_TRACE(mode);
        const std::vector<float> sound = Limit({0.2f, 0.3f, -0.6f, 0.99f, 1.0f, -7.0f}, 0.0, 0.5, 0.0, mode);
        for (std::size_t i = 0; i < 4; ++i)
            ExpectSamples(sound, {{i, expected[mode][i]}});
        EXPECT_EQ(sound[4], 1.0f);
        EXPECT_EQ(sound[5], -1.0f);
    }
}

TEST_F(Limiter, ClipsAtFullScaleWithTheMaximumThreshold) {
    for (int mode = 0; mode < 7; ++mode)
        ExpectSamples(Limit({0.5f, -0.999f, 1.5f}, 0.0, 1.0, 0.0, mode),
                      {{0, 0.5f}, {1, -0.999f}, {2, 1.0f}});
}

TEST_F(Limiter, FullScaleStaysFullScaleWithAnyThreshold) {
    for (int mode = 0; mode < 7; ++mode)
        for (int i = 0; i <= 100; ++i) {
            // The inputs lie at, above and just below full scale, where rounding in a curve could
            // push a result past 1.
            const std::vector<float> sound =
                Limit({1.0f, -3.0f, 0.9985f, 0.9995f, 0.9999f}, 0.0, i * 0.01, 0.0, mode);
            EXPECT_EQ(sound[0], 1.0f) << "mode " << mode << ", threshold " << i << "%";
            EXPECT_EQ(sound[1], -1.0f) << "mode " << mode << ", threshold " << i << "%";
            EXPECT_LE(*std::ranges::max_element(sound), 1.0f)
                << "mode " << mode << ", threshold " << i << "%";
        }
}

TEST_F(Limiter, EvenHarmonicsRaiseBothHalvesOfTheWave) {
    // The gain of 6 dB roughly doubles the samples. The input -1.0 becomes about -1.995 and ends
    // at -0.5047, not at the -1 that it would reach without even harmonics.
    ExpectSamples(
        Limit({0.5f, -0.5f, -0.05f, 0.1f, -1.0f, 2.0f}, 6.0, 0.3, 0.5, 0),
        {{0, 0.9999956f}, {1, -0.9999900f}, {2, -0.1478353f}, {3, 0.3018911f}, {4, -0.5047265f}, {5, 1.0f}});
}

TEST_F(Limiter, ChangingTheGainKeepsTheCurve) {
    // Applies the threshold and the mode without processing a sample, so that their curve exists
    // before the gain changes.
    Limit({}, 0.0, 0.5, 0.0, 1);
    plugin.FindParameter("gain")->SetReal(6.0);
    // Counts from here on, so that allocations in the lines above don't matter.
    const VoAllocationCounter counter;
    plugin.Call(kVoUpdateParameters, 0);
    EXPECT_EQ(counter.GetAllocations(), 0) << "a new curve would allocate memory";
}

TEST_F(Limiter, DoublesTheHalvedGainOfOlderSettings) {
    EXPECT_EQ(LoadGain(R"(parametergain="-6")"), -12.0);
    EXPECT_EQ(LoadGain(R"(parametergain="20")"), 40.0);
    EXPECT_EQ(LoadGain(R"(parametergain="-6" halfgain="0")"), -6.0);
    EXPECT_EQ(LoadGain(""), 0.0);
    // The gain of 20 counts as 40 dB, a factor of 100, and the maximum threshold keeps the curve
    // straight: 0.002 * 100 = 0.2.
    LoadGain(R"(parametergain="20" parameterthreshold="1")");
    ExpectSamples(Process({{0.002f}}, 1)[0], {{0, 0.2f}});

    // The saved settings must differ from older ones in a recognizable way, or loading them would
    // double 40 to 80.
    VoXMLItem settings("settings");
    plugin.Call(kVoSaveSettings, &settings);
    plugin.Call(kVoLoadSettings, &settings);
    EXPECT_EQ(plugin.FindParameter("gain")->GetReal(), 40.0);
}

} // namespace
