/*
 * Checks the conversion of colors to hexadecimal text and back: the text has alpha in its last two
 * digits, the ARGB number in its first two.
 */
#include "graphics/color_text.h"

#include <gtest/gtest.h>

TEST(ColorText, HasEightDigits) {
    EXPECT_EQ(VoColorToHexText(VoColor(0x800AFF00)).ToUTF8(), "0AFF0080");
}

TEST(ColorText, ParsesTypedColors) {
    // Six characters give an opaque color, and reading ends at a character that isn't a
    // hexadecimal digit: "12x456" gives 0x12. "opposite" has eight characters, so its alpha is 0
    // too.
    for (const auto& [text, argb] : {std::pair{"0AFF0080", 0x800AFF00},
                                     {"0aff00", 0xFF0AFF00},
                                     {"", 0xFF000000},
                                     {"12x456", 0xFF000012},
                                     {"red", 0xFF000000},
                                     {"opposite", 0x00000000}})
        EXPECT_EQ(VoColorFromHexText(VoString::FromUTF8(text)).ToARGB(), argb) << text;
}
