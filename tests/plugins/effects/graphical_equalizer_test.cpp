/*
 * Sends impulses through the GraphicalEqualizer plug-in and compares the result with a delayed
 * impulse for a flat curve, or with fixed samples for a drawn one.
 */
#include "support/effect_test.h"

namespace {

constexpr int kLatency = 6144;

struct GraphicalEqualizer : EffectTest {
    GraphicalEqualizer() : EffectTest("GraphicalEqualizer") { plugin.Call(kVoSetEffectFormat, 2, 48000); }

    /// Plays an impulse, and expects the same impulse with another gain after the latency.
    void ExpectGain(float gain) {
        // Both channels carry the impulse, and the second is checked. The impulse of frame 5000
        // arrives in frame 5000 + 6144 = 11144, so 20000 frames leave enough room for it.
        const std::vector<float> sound = Process(Sound(2, MakeImpulse(20000, 5000)), 512)[1];
        for (int i = 0; i < 20000; ++i)
            ASSERT_NEAR(sound[i], i == 5000 + kLatency ? gain : 0.0f, 1e-5) << i;
    }
};

TEST_F(GraphicalEqualizer, InitialSettingsOnlyDelayTheSound) {
    EXPECT_EQ(plugin.Call(kVoGetLatency), kLatency);
    EXPECT_EQ(plugin.Call(kVoIsSilent), 1);
    ExpectGain(1.0f);
    // 100 frames are far fewer than the latency of 6144, so this impulse is still inside the
    // plug-in.
    Process(Sound(2, MakeImpulse(100)), 100);
    EXPECT_EQ(plugin.Call(kVoIsSilent), 0);
}

TEST_F(GraphicalEqualizer, AppliesTheDrawnFrequencyResponse) {
    const std::string line =
        R"(<graph><Point x="1" y="0"/><Point x="4.30102999566398" y="2"/></graph></settings>)";
    Load("<settings>" + line);
    for (const int block : {1, 100, 4096, 10000}) {
        // Starts afresh for each block size, because the same samples must come out each time.
        plugin.Call(kVoSetEffectFormat, 2, 48000);
        ExpectSamples(Process(Sound(2, MakeImpulse(20000, 5000)), block)[1], {{10900, -0.0011962f},
                                                                              {11143, -0.5006807f},
                                                                              {11144, 3.2377592f},
                                                                              {11145, -0.5006807f},
                                                                              {11146, -0.1753845f},
                                                                              {12800, -0.0007264f}});
    }
    Load(R"(<settings parameterdepth="0.25">)" + line);
    plugin.Call(kVoSetEffectFormat, 2, 48000);
    // The depth doesn't simply blend input and output: that would give a peak of 1 + 0.25 * 2.238
    // = 1.559 instead of 1.433.
    ExpectSamples(Process(Sound(2, MakeImpulse(20000, 5000)), 512)[0],
                  {{11143, -0.0876432f}, {11144, 1.4325892f}, {11150, -0.0119924f}});
    Load(R"(<settings parameterdepth="0">)" + line);
    plugin.Call(kVoSetEffectFormat, 2, 48000);
    ExpectGain(1.0f);
}

} // namespace
