/*
 * Puts each kind of image that a content can hold through `VoContentImage`, and expects the same
 * size and the same pixels from all of them.
 */
#include "graphics/content_image.h"

#include "graphics/alpha_mask.h"
#include "graphics/blend_mode.h"
#include "graphics/drawer_to_bitmap.h"
#include "graphics/icons.h"
#include "graphics/test_drawing_style.h"

#include <gtest/gtest.h>

TEST(ContentImage, ShowsEveryKindOfImage) {
    static constexpr VoColor color(0xff102030);
    // With one color for every name, the mask, which has no colors of its own, can give the same
    // pixels as the bitmaps.
    struct ImageStyle : TestDrawingStyle {
        VoColor GetValue(VoStdColor, const VoControl*, std::uint8_t) override { return color; }
    } style;
    style.bitmaps[2] = VoBitmap(4, 2);
    style.bitmaps[2].Fill(color);
    VoBitmap target(9, 9);
    VoDrawerToVoBitmap drawer(target, style);

    const auto bitmap = std::make_shared<const VoBitmap>(style.bitmaps[2]);
    const auto mask = std::make_shared<VoAlphaMask>(4, 2);
    for (int i = 0; i < 8; ++i)
        mask->SetCoverage(i % 4, i / 4, 255);
    using Image = decltype(VoContentData::image);
    const Image images[] = {
        bitmap,
        std::shared_ptr<const VoAlphaMask>(mask),
        VoStdIcon::kUp,
        VoStdBitmap::kNotice,
        VoContentData::ImageFunction([&](const VoContentData&) { return bitmap; }),
    };
    VoContentData content;
    content.imageFlags = kVoImageRight | kVoImageBottom;
    for (const Image& kind : images) {
        SCOPED_TRACE(kind.index());
        content.image = kind;
        // Without this, pixels left by the previous kind could satisfy the checks.
        target.Fill(VoColor());
        const VoContentImage image(content, drawer);
        EXPECT_EQ(image.GetSize(), (VoPoint{4, 2}));
        // The corners of a rectangle are inclusive, so an image of 4 by 2 pixels at the bottom
        // right covers columns 5 to 8 and rows 7 to 8. Column 4 stays empty.
        image.Draw(drawer, {0, 0, 8, 8}, 128, VoBlendMode::kCopy);
        EXPECT_EQ(target.GetPixel(8, 8), color.WithAlpha(128));
        EXPECT_EQ(target.GetPixel(4, 8), VoColor());
    }
    // Content without an image has the size 0 by 0, and drawing it must simply return.
    const VoContentData nothing;
    EXPECT_EQ(VoContentImage(nothing, drawer).GetSize(), VoPoint());
    VoContentImage(nothing, drawer).Draw(drawer, {0, 0, 8, 8}, 255, VoBlendMode::kCopy);
}
