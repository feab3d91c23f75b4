#include "plugins/common/delay_line.h"

#include "support/effect_test.h"

namespace {

/// Sends a sound through a line that repeats at full level.
std::vector<float> Repeat(VoDelayLine& line, std::vector<float> samples) {
    float* channels[] = {samples.data()};
    const VoChannels sound(channels, 1, static_cast<int>(samples.size()));
    line.Recirculate(sound, sound, 1.0f);
    return samples;
}

TEST(DelayLine, GoesOnWithWhatItHoldsWhenItsLengthChanges) {
    VoDelayLine line;
    line.SetFormat(1, 10, 0.5, 0.6);
    Repeat(line, {1, 2, 3, 4, 5, 0, 0});

    // The oldest three are 3, 4 and 5. They fade out, and the line goes on from the place where it stood.
    line.SetDelay(0.3);
    ExpectSamples(Repeat(line, std::vector<float>(6)),
                  {{0, 5.0f / 3}, {1, 3}, {2, 8.0f / 3}, {3, 5.0f / 3}, {4, 3}, {5, 8.0f / 3}});

    // The third sample was cut off before.
    line.SetDelay(0.5);
    ExpectSamples(Repeat(line, std::vector<float>(5)),
                  {{0, 8.0f / 9}, {1, 0}, {2, 2}, {3, 5.0f / 3}, {4, 2}});

    // It was never so long.
    line.SetDelay(0.6);
    EXPECT_EQ(Repeat(line, std::vector<float>(4))[3], 0.0f);
}

} // namespace
