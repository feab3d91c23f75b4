/*
 * Tests VoHostFont with real font files: the measures and pixels of glyphs, the replacement of
 * missing characters and missing fonts, and use from several threads. Expected values are mostly
 * relations between glyphs or between two fonts, and the pixel checks use wide limits, so they
 * don't depend on exact rendering.
 */
#include "host/font.h"

#include "support/expect_error.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

TEST(HostFont, DrawsTheGlyphsOfAFile) {
    const VoHostFont font("DejaVuSans.ttf", 20, 2);
    EXPECT_EQ(font.GetCharacterSpacing(), 2);
    EXPECT_GT(font.GetAscent(), 14);
    EXPECT_GT(font.GetLineHeight(), 20);
    EXPECT_GT(font.GetTextWidth("mmm"), font.GetTextWidth("iii") * 2);
    EXPECT_EQ(font.GetGlyph(u'\t').image, nullptr);
    EXPECT_EQ(font.GetGlyph(u'\t').advance, font.GetGlyph(u' ').advance);
    EXPECT_NE(font.GetGlyph(u'\uE000').image, nullptr) << "the box for what is missing";
    const int box = font.GetGlyph(u'\uE000').advance;
    // The two halves of a surrogate pair are looked up one at a time, so their advances must add
    // up to a single box.
    EXPECT_EQ(font.GetGlyph(0xd83d).advance + font.GetGlyph(0xde00).advance, box) << "one for an emoji";

    // An "L" stands on the base of its line: upright on the left, foot below.
    const VoGlyph& glyph = font.GetGlyph(u'L');
    const VoAlphaMask& image = *glyph.image;
    // yOffset counts from the top of the line, so offset plus height is the glyph's lower edge,
    // which must lie on the base line at the ascent.
    EXPECT_EQ(glyph.yOffset + image.GetHeight(), font.GetAscent());
    // One pixel in from the edge, because the outermost column may be only partly covered.
    EXPECT_GT(image.GetValue(1, 0), 100);
    EXPECT_GT(image.GetValue(image.GetWidth() - 2, image.GetHeight() - 1), 100);
    EXPECT_EQ(image.GetValue(image.GetWidth() - 2, 2), 0);
    for (int y = 0; y < image.GetHeight(); ++y) {
        for (int x = 0; x < image.GetWidth(); ++x) {
            const VoAlphaMask::Pixel pixel = image.GetPixelsFrom(x, y).front();
            EXPECT_EQ(pixel.isDrawn, pixel.coverage != 0);
        }
    }
}

TEST(HostFont, TakesWhatIsMissingFromAnotherFont) {
    const VoHostFont font("Inter-Regular.otf", 13), dejaVu("DejaVuSans.ttf", 13);
    constexpr char16_t kHebrewAlef = u'\u05D0';
    EXPECT_EQ(font.GetGlyph(kHebrewAlef).advance, dejaVu.GetGlyph(kHebrewAlef).advance);
    // Without this, the check above would also pass if both fonts merely drew the box for a
    // missing character.
    EXPECT_NE(font.GetGlyph(kHebrewAlef).advance, font.GetGlyph(u'\uE000').advance);
    // On the same base, whichever font a letter is from.
    const VoGlyph& glyph = font.GetGlyph(kHebrewAlef);
    EXPECT_EQ(glyph.yOffset + glyph.image->GetHeight(), font.GetAscent());
}

TEST(HostFont, ServesManyThreads) {
    // Both fonts are declared before the threads, so the threads are joined before the fonts they
    // refer to are destroyed.
    const VoHostFont font("Inter-Regular.otf", 9), other("Inter-Regular.otf", 9);
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&font, &other] {
            // Every thread asks for the same characters, so they compete for glyphs that haven't
            // been used before.
            for (char16_t character = u' '; character < 0x500; character += 16)
                EXPECT_EQ(font.GetGlyph(character).advance, other.GetGlyph(character).advance);
        });
    }
}

TEST(HostFont, TakesDejaVuSansForOneThatIsNotInstalled) {
    EXPECT_EQ(VoHostFont("none.ttf", 13).GetTextWidth("Text"),
              VoHostFont("DejaVuSans.ttf", 13).GetTextWidth("Text"));
    // A bare name falls back to another font, but a path that can't be opened is an error.
    ExpectError([] { VoHostFont("/none.ttf", 10); }, "The font /none.ttf can't be used.");
}
