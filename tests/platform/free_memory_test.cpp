#include "platform/free_memory.h"

#include <gtest/gtest.h>

TEST(FreeMemory, IsLimited) {
    EXPECT_TRUE(VoHasFreeMemory(40 << 20));
    EXPECT_FALSE(VoHasFreeMemory(std::size_t{1} << 60));
}
