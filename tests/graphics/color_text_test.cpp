#include "graphics/color_text.h"

#include <gtest/gtest.h>

TEST(ColorText, HasEightDigits) {
    EXPECT_EQ(VoColorToHexText(VoColor(0x800AFF00)).ToUTF8(), "0AFF0080");
}
