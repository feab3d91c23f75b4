/*
 * Checks hint texts for points, where the second argument scales x to seconds: 0.29 * 0.1 s gives
 * 29 ms.
 */
#include "audio/envelope/envelope_hint.h"

#include <gtest/gtest.h>

TEST(EnvelopeHint, ContainsBothCoordinates) {
    EXPECT_EQ(VoEnvelopeHintTimeVolume({.x = 0.29, .y = 0.5}, 0.1), "Time : 29ms\nVolume : -6.02 dB");
    // Frequencies are powers of ten, so y = 2 gives 100 Hz.
    EXPECT_EQ(VoEnvelopeHintTimeFrequency({.x = 0.5, .y = 2}, 10), "Time : 5000ms\nFrequency : 100Hz");
    EXPECT_EQ(VoResponsePointHint({.x = 3, .y = 2}), "Frequency : 1000Hz\nGain : 12.04 dB");
}
