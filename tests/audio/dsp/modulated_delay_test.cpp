/*
 * Feeds a ramp or a single click through a delay line. Frame i of the ramp holds i + 1, so each
 * output value reveals which input frame, or which point between two frames, it was read from. The
 * ramp is processed in place, and the block size must not change the result.
 */
#include "audio/dsp/modulated_delay.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numeric>
#include <vector>

namespace {

/// Delays a ramp that starts at 1, in place and in blocks of `block` frames.
template <class Delay>
std::vector<float> DelayRamp(int frames, int block, Delay delay) {
    std::vector<float> signal(static_cast<std::size_t>(frames));
    std::iota(signal.begin(), signal.end(), 1.0F);
    std::vector<double> delays;
    for (int i = 0; i < frames; ++i)
        delays.push_back(delay(i));
    VoModulatedDelay line;
    line.SetChannelCount(2);
    for (int done = 0; done < frames; done += block) {
        float* samples = signal.data() + done;
        line.Process(1, samples, samples, std::min(block, frames - done), delays.data() + done);
    }
    return signal;
}

} // namespace

TEST(ModulatedDelay, AppliesTheDelayOfEachSample) {
    // The delay stays between 4 and 404, so from frame 410 on it reads ramp values and not the
    // silence before them.
    const auto modulation = [](int i) { return 204 + 200 * std::sin(i * 0.01); };
    const std::vector<float> delayed = DelayRamp(3000, 3000, modulation);
    for (int i = 410; i < 3000; ++i)
        ASSERT_FLOAT_EQ(delayed[i], static_cast<float>(i + 1 - modulation(i))) << i;
    for (const int block : {1, 64, 300})
        EXPECT_EQ(DelayRamp(3000, block, modulation), delayed) << block;
}

TEST(ModulatedDelay, ClampsTheDelay) {
    const double infinity = std::numeric_limits<double>::infinity();
    const auto last = [](double delay) { return DelayRamp(1000, 1000, [&](int) { return delay; }).back(); };
    // The last ramp value is 1000, and 1000 - 406 = 594. Minus infinity and NaN give 999, a delay
    // of one frame.
    EXPECT_EQ(last(406), 594);
    EXPECT_EQ(last(infinity), 594);
    EXPECT_EQ(last(-infinity), 999);
    EXPECT_EQ(last(std::nan("")), 999);
}

TEST(ModulatedDelay, IsSilentAfterTheMaximalDelay) {
    VoModulatedDelay line;
    line.SetChannelCount(1);
    EXPECT_TRUE(line.IsSilent(0));
    std::vector<float> signal(407);
    const std::vector<double> longest(407, 406);
    signal[0] = 1;
    line.Process(0, signal.data(), signal.data(), 407, longest.data());
    EXPECT_EQ(signal[406], 1);
    EXPECT_FALSE(line.IsSilent(0.5F));
    // A second block of 407 silent frames is as long as the one that carried the click from frame
    // 0 to frame 406, so the click must have left the line.
    signal.assign(407, 0);
    line.Process(0, signal.data(), signal.data(), 407, longest.data());
    EXPECT_TRUE(line.IsSilent(0.5F));
}
