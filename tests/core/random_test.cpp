/*
 * Tests that two generators, each taken for 1000 numbers, continue one shared sequence.
 */
#include "core/random.h"

#include <gtest/gtest.h>

TEST(SharedRandom, ReturnsOtherNumbersWhileTheFirstOnesAreInUse) {
    constexpr int kCount = 1000;
    VoRandom first = VoTakeSharedRandom(kCount), second = VoTakeSharedRandom(kCount);
    // Uses up the numbers reserved for `first`, so that its next one is where `second` begins.
    for (int i = 0; i < kCount; ++i)
        first.NextInteger();
    for (int i = 0; i < kCount; ++i)
        ASSERT_EQ(second.NextInteger(), first.NextInteger())
            << "the second numbers must follow the first ones";
}
