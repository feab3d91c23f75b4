/*
 * Checks the delay line against a plain model that keeps the whole output in a vector, and checks
 * what remains of earlier sound after a skip. One line is reused within each test, so SetFormat
 * has to empty it before the next run. Sound is processed in place, with the same channels as
 * input and output.
 */
#include "plugins/common/delay_line.h"

#include <gtest/gtest.h>

#include <random>

namespace {

constexpr int kRate = 1000; ///< one frame per millisecond
constexpr double kMaxDelay = 0.6;

struct DelayLine : testing::Test {
    std::vector<float> ProcessBlock(std::vector<float> samples, double delay, float gain = 0.5f) {
        float* channels[] = {samples.data()};
        const VoChannels sound(channels, 1, static_cast<int>(samples.size()));
        line.Process(sound, sound, delay, gain);
        return samples;
    }

    VoDelayLine line;
};

TEST_F(DelayLine, RepeatsTheOutputAfterTheDelay) {
    // For this many frames after a change of the delay, the output isn't compared. It is still
    // added to played, because later frames repeat it.
    constexpr int kFade = 256;
    std::mt19937 random(1);
    std::uniform_real_distribution<float> level(-0.5f, 0.5f);
    for (const int block : {1, 7, 100, 700}) {
        // The 600 zeros are the silence before the first frame: with the longest delay, frame 0
        // reads played[600 - 600].
        std::vector<float> played(600);
        line.SetFormat(1, kRate, kMaxDelay);
        for (const int delay : {100, 101, 600, 1, 599, 300, 600}) {
            for (int done = 0; done < 700; done += block) {
                std::vector<float> input(block);
                std::ranges::generate(input, [&] { return level(random); });
                const std::vector<float> output = ProcessBlock(input, delay * 0.001);
                for (int i = 0; i < block; ++i) {
                    const float expected = played[played.size() - delay] * 0.5f + input[i];
                    if (done + i >= kFade) {
                        ASSERT_EQ(output[i], expected)
                            << "delay " << delay << ", frame " << done + i << ", blocks of " << block;
                    }
                    played.push_back(output[i]);
                }
            }
        }
    }
}

TEST_F(DelayLine, SkipRemovesOlderSound) {
    const auto playAfterPauses = [&](int pauses) {
        line.SetFormat(1, kRate, kMaxDelay);
        for (int notes = 0; notes < std::max(pauses, 1); ++notes) {
            ProcessBlock(std::vector<float>(100, 1.0f), 0.05, 0.0f);
            EXPECT_FALSE(line.IsSilent());
            ProcessBlock(std::vector<float>(50), 0.05, 0.0f);
            EXPECT_TRUE(line.IsSilent());
            if (pauses > 0)
                line.Skip();
        }
        // Frame 399 reads 500 frames back. Without a skip that is frame 549 - 500 = 49, inside the
        // 100 loud frames.
        return ProcessBlock(std::vector<float>(400), 0.5, 1.0f)[399];
    };
    EXPECT_EQ(playAfterPauses(0), 1.0f);
    EXPECT_EQ(playAfterPauses(1), 0.0f);
    EXPECT_EQ(playAfterPauses(2), 0.0f);
}

} // namespace
