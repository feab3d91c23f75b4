#include "host/library.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

class Delay : public testing::Test {
protected:
    /// Sends a signal through all channels in blocks, in place.
    std::vector<float> Run(std::vector<float> signal, int block, int channels = 2) {
        std::vector<std::vector<float>> sound(static_cast<std::size_t>(channels), signal);
        for (std::size_t at = 0; at < signal.size(); at += static_cast<std::size_t>(block)) {
            std::vector<float*> pointers;
            for (auto& channel : sound)
                pointers.push_back(channel.data() + at);
            const int frames = std::min(block, static_cast<int>(signal.size() - at));
            plugin.Call(101, pointers.data(), pointers.data(), frames);
        }
        return sound.back();
    }

    VoHostLibrary library{VO_LIBRARY_PATH};
    VoHostPlugin plugin{library.FindEntry("VoDelayAudioEffectPluginInterface")};
};

TEST_F(Delay, RepeatsEachTimeSofterForEveryBlockSize) {
    for (const int block : {1, 64, 4410, 10000}) {
        plugin.Call(100, 2, 44100);
        std::vector<float> impulse(20000);
        impulse[5] = 1.0f;
        const std::vector<float> sound = Run(impulse, block);
        for (int i = 0; i < 20000; ++i) {
            const bool isEcho = i >= 5 && (i - 5) % 4410 == 0;
            ASSERT_NEAR(sound[static_cast<std::size_t>(i)], isEcho ? std::pow(0.16, (i - 5) / 4410) : 0.0,
                        1e-6)
                << "frame " << i << ", blocks of " << block;
        }
    }
}

TEST_F(Delay, TellsWhetherItStillSounds) {
    EXPECT_EQ(plugin.Call(102), 1);
    plugin.Call(100, 2, 44100);
    Run({1.0f}, 1);
    EXPECT_EQ(plugin.Call(102), 0);
    Run(std::vector<float>(44100), 512);
    EXPECT_EQ(plugin.Call(102), 1);
}

TEST_F(Delay, AnyStoredDelayKeepsTheLineWithinItsLongest) {
    plugin.Call(100, 1, 8000);
    for (const double delay : {1e30, -5.0, std::nan(""), 0.0, 0.5}) {
        plugin.FindParameter("delay")->SetReal(delay);
        Run(std::vector<float>(100, 0.1f), 7, 1);
    }
    std::vector<float> rest(4100);
    EXPECT_GT(Run(rest, 4100, 1)[3950], 0.0f) << "the longest delay at 8 kHz has 4000 frames";
}

TEST_F(Delay, PassesChannelsBeyondTheEighthUnchanged) {
    plugin.Call(100, 10, 1000);
    std::vector<float> impulse(300);
    impulse[0] = 1.0f;
    EXPECT_EQ(Run(impulse, 300, 10), impulse);
}

} // namespace
