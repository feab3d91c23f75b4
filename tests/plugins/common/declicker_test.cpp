/*
 * Feeds blocks of constant level and checks the fade that SmoothNextBlock puts at the start of the
 * next block, and which blocks are too short for it.
 */
#include "plugins/common/declicker.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

/// Processes a block with a constant level.
std::vector<float> ProcessBlock(VoDeclicker& declicker, int frames, float level) {
    std::vector<float> samples(static_cast<std::size_t>(frames), level);
    float* channels[] = {samples.data()};
    declicker.Process(VoChannels(channels, 1, frames));
    return samples;
}

TEST(Declicker, ContinuesThePreviousBlock) {
    for (const auto& [frames, fade] : {std::pair(32, 16), {100, 50}, {1000, 128}}) {
        VoDeclicker declicker;
        // The last two samples, 0.2 and 0.3, point to 0.4 as the next one. The fade starts there
        // and reaches 1.0 after half the block, or after 128 frames in the long one.
        ProcessBlock(declicker, 1, 0.2f);
        ProcessBlock(declicker, 1, 0.3f);
        declicker.SmoothNextBlock();
        const std::vector<float> sound = ProcessBlock(declicker, frames, 1.0f);
        for (int i = 0; i < frames; ++i)
            ASSERT_NEAR(sound[i], i < fade ? 1.0 - 0.6 * (fade - i) / fade : 1.0, 1e-6)
                << "frame " << i << " of " << frames;
        EXPECT_EQ(ProcessBlock(declicker, 32, 0.0f)[0], 0.0f) << "only the first block must change";
    }
}

TEST(Declicker, IgnoresShortBlocks) {
    VoDeclicker declicker;
    declicker.SmoothNextBlock();
    EXPECT_EQ(ProcessBlock(declicker, 31, 1.0f)[0], 1.0f);
    // A block of 32 frames is the shortest that gets a fade.
    declicker.SmoothNextBlock();
    EXPECT_EQ(ProcessBlock(declicker, 32, 1.0f)[0], 0.0f);
}

} // namespace
