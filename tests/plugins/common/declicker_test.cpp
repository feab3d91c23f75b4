#include "plugins/common/declicker.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

/// A block of equal samples, passed through.
std::vector<float> Pass(VoDeclicker& declicker, int frames, float level) {
    std::vector<float> samples(static_cast<std::size_t>(frames), level);
    float* channels[] = {samples.data()};
    declicker.Process(VoChannels(channels, 1, frames));
    return samples;
}

TEST(Declicker, StartsWhereTheLastBlockWasHeading) {
    for (const auto& [frames, fade] : {std::pair(32, 16), {100, 50}, {1000, 128}}) {
        VoDeclicker declicker;
        Pass(declicker, 1, 0.2f);
        Pass(declicker, 1, 0.3f);
        declicker.ExpectJump();
        const std::vector<float> sound = Pass(declicker, frames, 1.0f);
        for (int i = 0; i < frames; ++i)
            ASSERT_NEAR(sound[i], i < fade ? 1.0 - 0.6 * (fade - i) / fade : 1.0, 1e-6)
                << "frame " << i << " of " << frames;
        EXPECT_EQ(Pass(declicker, 32, 0.0f)[0], 0.0f) << "only the first block is changed";
    }
}

TEST(Declicker, LeavesShortBlocksAndDoesNotRememberThem) {
    VoDeclicker declicker;
    declicker.ExpectJump();
    EXPECT_EQ(Pass(declicker, 31, 1.0f)[0], 1.0f);
    declicker.ExpectJump();
    EXPECT_EQ(Pass(declicker, 32, 1.0f)[0], 0.0f);
}

} // namespace
