/*
 * Feeds impulses and constant blocks to the Delay plugin and checks where the echoes land and how
 * loud they are. The expected values build on the initial settings, with which an echo follows
 * every 0.1 s at 0.16 times the previous level.
 */
#include "support/effect_test.h"

#include <cmath>

namespace {

struct Delay : EffectTest {
    Delay() : EffectTest("Delay") {}
};

TEST_F(Delay, EachEchoIsSofterThanThePreviousOne) {
    for (const int block : {1, 64, 4410, 10000}) {
        // This must also clear the echoes of the previous pass. Otherwise the one due in frame
        // 22055 would appear in frame 2055 of this pass with 0.16^5, about 0.0001.
        plugin.Call(kVoSetEffectFormat, 2, 44100);
        const std::vector<float> sound = Process(Sound(2, MakeImpulse(20000, 5)), block)[1];
        for (int i = 0; i < 20000; ++i) {
            const bool isEcho = i >= 5 && (i - 5) % 4410 == 0;
            ASSERT_NEAR(sound[i], isEcho ? std::pow(0.16, (i - 5) / 4410) : 0.0, 1e-6)
                << "frame " << i << ", blocks of " << block;
        }
    }
}

TEST_F(Delay, ReportsSilenceAfterTheLastEcho) {
    EXPECT_EQ(plugin.Call(kVoIsSilent), 1);
    plugin.Call(kVoSetEffectFormat, 2, 44100);
    Process(Sound(2, {1.0f}), 1);
    EXPECT_EQ(plugin.Call(kVoIsSilent), 0);
    Process(Sound(2, std::vector<float>(44100)), 512);
    EXPECT_EQ(plugin.Call(kVoIsSilent), 1);
}

TEST_F(Delay, ClampsInvalidDelays) {
    plugin.Call(kVoSetEffectFormat, 1, 8000);
    for (const double delay : {1e30, -5.0, std::nan(""), 0.0, 0.5}) {
        plugin.FindParameter("delay")->SetReal(delay);
        Process({std::vector<float>(100, 0.1f)}, 7);
    }
    // Frame 3950 plays what came in 4000 frames earlier, which is the middle of the last 100
    // frames of 0.1.
    EXPECT_GT(Process({std::vector<float>(4100)}, 4100)[0][3950], 0.0f)
        << "the maximum delay at 8 kHz is 4000 frames";
}

TEST_F(Delay, HandlesASampleRateOfZero) {
    plugin.Call(kVoSetEffectFormat, 1, 44100);
    plugin.Call(kVoSetEffectFormat, 2, 0);
    // The delay is one frame here, so each frame holds the next echo.
    ExpectSamples(Process(Sound(2, MakeImpulse(3)), 3)[1], {{0, 1.0f}, {1, 0.16f}, {2, 0.0256f}});
}

TEST_F(Delay, PassesChannelsBeyondTheEighthUnchanged) {
    plugin.Call(kVoSetEffectFormat, 10, 1000);
    const Sound sound(10, MakeImpulse(300));
    EXPECT_EQ(Process(sound, 300)[9], sound[9]);
}

} // namespace
