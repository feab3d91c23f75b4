/*
 * Compares generated window functions and their sums with expected samples. One window object is
 * reused for all cases, so each call of Generate must replace the length, the samples and both
 * sums of the previous case.
 */
#include "audio/dsp/signal_window.h"

#include "core/error/exception.h"

#include <gtest/gtest.h>

#include <vector>

TEST(SignalWindow, EveryTypeHasExpectedSamples) {
    // A complementary window is not symmetric: samples half a length apart add up to 1. For the
    // Hann window of length 4, these are 0.25 + 0.75 and 1 + 0. A length of 1 gives a single 1,
    // and a negative length an empty window.
    struct {
        VoSignalWindowType type;
        int length;
        bool complementary;
        std::vector<float> samples;
    } const cases[] = {
        {VoSignalWindowType::kRectangular, 3, false, {1, 1, 1}},
        {VoSignalWindowType::kHamming, 3, false, {0.07672f, 1, 0.07672f}},
        {VoSignalWindowType::kHann, 4, false, {0, 0.75f, 0.75f, 0}},
        {VoSignalWindowType::kHann, 4, true, {0.25f, 1, 0.75f, 0}},
        {VoSignalWindowType::kCosine, 3, false, {0, 1, 0}},
        {VoSignalWindowType::kLanczos, 3, false, {0.8414710f, 1, 0.8414710f}},
        {VoSignalWindowType::kBartlett, 4, false, {0, 1, 1, 0}},
        {VoSignalWindowType::kBartlett, 6, false, {0, 1 / 3.0f, 1, 1, 1 / 3.0f, 0}},
        {VoSignalWindowType::kBartlett, 5, false, {0, 0.4f, 0.8f, 0.4f, 0}},
        {VoSignalWindowType::kGauss, 3, false, {0.0439369f, 1, 0.0439369f}},
        {VoSignalWindowType::kHann, 1, false, {1}},
        {VoSignalWindowType::kHann, -1, false, {}},
    };
    VoSignalWindow window(8, VoSignalWindowType::kHann);
    for (const auto& [type, length, complementary, samples] : cases) {
        SCOPED_TRACE(testing::Message() << VoGetName(type).ToUTF8() << ' ' << length);
        window.Generate(length, type, complementary);
        ASSERT_EQ(window.GetLength(), static_cast<int>(samples.size()));
        double sum = 0;
        double sumOfSquares = 0;
        for (std::size_t i = 0; i < samples.size(); ++i) {
            EXPECT_NEAR(window.GetSamples()[i], samples[i], 1e-6);
            sum += samples[i];
            sumOfSquares += samples[i] * samples[i];
        }
        EXPECT_NEAR(window.GetSum(), sum, 1e-5);
        EXPECT_NEAR(window.GetSumOfSquares(), sumOfSquares, 1e-5);
    }
}

TEST(SignalWindow, UnknownTypeChangesNothing) {
    VoSignalWindow window(4, VoSignalWindowType::kHann);
    // The exception must leave the old window intact: its length of 4 and its sum of 0.75 + 0.75.
    EXPECT_THROW(window.Generate(2, static_cast<VoSignalWindowType>(9), false), VoException);
    EXPECT_EQ(window.GetLength(), 4);
    EXPECT_EQ(window.GetSum(), 1.5f);
}
