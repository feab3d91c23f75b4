/*
 * Checks the WaveShaper plug-in, which looks up the square root of a level in a drawn curve,
 * squares the result and blends it with the input according to the depth.
 */
#include "support/effect_test.h"

namespace {

struct WaveShaper : EffectTest {
    WaveShaper() : EffectTest("WaveShaper") { plugin.Call(kVoSetEffectFormat, 1, 48000); }

    void SetDepth(double depth) {
        plugin.FindParameter("Depth")->SetReal(depth);
        plugin.Call(kVoSkip, 0); // otherwise, the new depth would fade in
    }
};

const std::vector<float> kSamples = {0.0f, 0.0625f, -0.0625f, 0.25f, -0.64f, 1.0f, -4.0f};

TEST_F(WaveShaper, StartsNeutral) {
    const std::vector<float> sound = Process({kSamples}, 512)[0];
    // The initial depth is 0.5, so -4 becomes the mean of itself and the limited value -1, which
    // is -2.5.
    for (std::size_t i = 0; i < kSamples.size(); ++i)
        EXPECT_NEAR(sound[i], i + 1 < kSamples.size() ? kSamples[i] : -2.5f, 1e-6);
}

TEST_F(WaveShaper, AppliesTheCurveToPositiveAndNegativeSamples) {
    Load(R"(<settings><graph>
                <Point x="0" y="0.1"/><Point x="0.5" y="1"/><Point x="1" y="0.5"/>
            </graph></settings>)");
    SetDepth(1.0);
    // The root of 0.0625 is 0.25, where the curve has the value 0.55, and 0.55 * 0.55 = 0.3025.
    // The sign is kept, and -4 counts as -1.
    ExpectSamples(Process({kSamples}, 3)[0],
                  {{0, 0.01f}, {1, 0.3025f}, {2, -0.3025f}, {3, 1.0f}, {4, -0.49f}, {5, 0.25f}, {6, -0.25f}});
    SetDepth(0.25);
    // For the second sample, 0.75 * 0.0625 + 0.25 * 0.3025 = 0.1225.
    ExpectSamples(Process({kSamples}, 3)[0], {{0, 0.0025f}, {1, 0.1225f}, {4, -0.6025f}, {6, -3.0625f}});
    SetDepth(0.0);
    EXPECT_EQ(Process({kSamples}, 3)[0], kSamples);
}

} // namespace
