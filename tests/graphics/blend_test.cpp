/*
 * Checks blending at three levels: single pixels against a table of known results, whole rows
 * against the same pixel functions, and colors converted to hue, saturation and value and back.
 * The table fixes the exact rounding of the pixel functions, which then serve as the reference for
 * the row functions. A deliberate change of rounding therefore has to be made in both and entered
 * in the table.
 */
#include "graphics/raster/rows.h"

#include <gtest/gtest.h>

#include <array>
#include <random>

namespace {

using Mode = VoBlendMode;

// Turns the mode's run-time value into a type whose Apply does the work, with the source's alpha
// scaled by the opacity first. The target is a local copy, so it comes back as it was if the mode
// does not draw, as with kNone and kCount.
VoColor Blend(Mode mode, VoColor source, std::uint8_t opacity, VoColor target) {
    VoDrawWithBlendMode(mode, [&](auto blend) {
        target = decltype(blend)::Apply(source, VoScaleAlpha(source.alpha, opacity), target);
    });
    return target;
}

TEST(Blend, CalculatesEachMode) {
    // Colors are 0xAARRGGBB. `opacity` is the opacity or the coverage of the source.
    const struct {
        Mode mode;
        std::uint32_t source;
        std::uint8_t opacity;
        std::uint32_t target;
        // The result keeps the target's alpha except with kCopy and kOverlay. kCopy stores the
        // scaled source alpha, so 0x80 at opacity 128 gives 0x40. kOverlay adds the alphas up to a
        // limit: 100 + 200 gives 255. Colors behave likewise in kAdd, but kAddAndOverflow wraps
        // around, so 200 + 100 gives 300 - 256 = 44, or 0x2c, even at opacity 0.
        std::uint32_t expected;
    } cases[] = {
        {Mode::kNone, 0xffffffff, 255, 0x80102030, 0x80102030},
        {Mode::kCount, 0xffffffff, 255, 0x80102030, 0x80102030},
        // Alpha blending reduces all channels by 1, even if the color is transparent.
        {Mode::kAlphablend, 0xffffffff, 255, 0x80102030, 0x80fefefe},
        {Mode::kAlphablend, 0x00ffffff, 255, 0x80ff0001, 0x80fe0000},
        {Mode::kAlphablend, 0xffc86400, 128, 0x00000064, 0x00643231},
        {Mode::kModulate, 0xffffffff, 255, 0x80ff8001, 0x80fe7f00},
        {Mode::kModulate, 0x80808080, 255, 0x01c8c8c8, 0x01959595},
        {Mode::kCopy, 0x80102030, 255, 0xffffffff, 0x80102030},
        {Mode::kCopy, 0x80102030, 128, 0xffffffff, 0x40102030},
        {Mode::kCopy, 0x80102030, 0, 0xffffffff, 0x00102030},
        {Mode::kOverlay, 0x80102030, 128, 0x00ffffff, 0x40102030},
        {Mode::kOverlay, 0x64000000, 255, 0xc8ffffff, 0xff9a9a9a},
        {Mode::kColor, 0xff00ff00, 255, 0x80ff0000, 0x8000fe00},
        {Mode::kColor, 0xff00ff00, 255, 0x80808080, 0x807f7f7f},
        {Mode::kInvert, 0xff123456, 255, 0x80ff8000, 0x80007efe},
        {Mode::kInvert, 0xff123456, 128, 0x80ff8000, 0x807e7f7f},
        {Mode::kAdd, 0xff640064, 255, 0x80c8c800, 0x80ffc864},
        {Mode::kSubtract, 0xff640064, 255, 0x80c83232, 0x80643200},
        {Mode::kLighten, 0xff009b00, 255, 0x80643200, 0x80ff7f00},
        {Mode::kLighten, 0xffffffff, 255, 0x80000000, 0x80ffffff},
        {Mode::kDarken, 0xff9b0000, 255, 0x80c86400, 0x80643200},
        {Mode::kDifference, 0xffc80064, 255, 0x80646464, 0x80630000},
        {Mode::kIncContrast, 0xffffffff, 255, 0x80c87f00, 0x80c77e00},
        {Mode::kIncContrast, 0xff000000, 255, 0x8080787f, 0x808f077e},
        {Mode::kDecContrast, 0xff000000, 255, 0x80ff7f00, 0x807e7e7e},
        {Mode::kLightenByContrast, 0xffffff80, 255, 0x80008040, 0x80ffff80},
        {Mode::kDarkenByContrast, 0xff000080, 255, 0x80ffff80, 0x80000001},
        {Mode::kAddAndOverflow, 0x00640000, 0, 0x80c80000, 0x802c0000},
    };
    for (const auto& c : cases) {
        const VoColor blended = Blend(c.mode, VoColor(c.source), c.opacity, VoColor(c.target));
        EXPECT_EQ(blended, VoColor(c.expected)) << VoGetName(c.mode).ToUTF8() << ": " << std::hex << c.source
                                                << " over " << c.target << " gives " << blended.ToARGB();
    }
}

template <class Mode>
void ExpectRowsBlendLikePixels() {
    // Without a seed the generator yields the same sequence in each run, so a failure can be
    // repeated.
    std::mt19937 random;
    std::array<VoColor, 90> source, target;
    for (int i = 0; i < 256 * 20; ++i) {
        for (VoColor& color : source)
            color = VoColor(static_cast<std::uint32_t>(random()));
        for (VoColor& color : target)
            color = VoColor(static_cast<std::uint32_t>(random()));
        const auto opacity = static_cast<std::uint8_t>(i);
        // The low byte of i takes all 256 opacities for each of 20 lengths: 0 to 9, then 63 to 72.
        // Short and long runs at varying starts reach the beginnings and leftovers of loops that
        // handle several pixels at once. The last index is at most 7 + 72 - 1 = 78, which leaves
        // untouched pixels behind the run.
        const std::size_t start = random() % 8, count = i / 256 < 10 ? i / 256 : 53 + i / 256;

        std::array<VoColor, 90> run = target, expectedRun = target, row = target, expectedRow = target;
        VoBlendColor<Mode>(std::span(run).subspan(start, count), source[0], opacity);
        VoBlendRow<Mode>(std::span(row).subspan(start, count), std::span(source).subspan(start, count),
                         opacity);
        for (std::size_t k = start; k < start + count; ++k) {
            // A run of one color uses the opacity as its alpha and ignores the alpha of source[0].
            // A row scales the alpha of each source pixel instead.
            expectedRun[k] = Mode::Apply(source[0], opacity, target[k]);
            expectedRow[k] = Mode::Apply(source[k], VoScaleAlpha(source[k].alpha, opacity), target[k]);
        }
        // Comparing whole arrays also catches writes before or after the run.
        ASSERT_EQ(run, expectedRun);
        ASSERT_EQ(row, expectedRow);

        std::array<VoAlphaMask::Pixel, 90> mask;
        std::array<std::uint32_t, 90> weights;
        for (std::size_t k = 0; k < mask.size(); ++k) {
            weights[k] = random() % 256;
            // About one pixel in four is not drawn and must keep the target's color whatever its
            // coverage is.
            mask[k] = {static_cast<std::uint8_t>(weights[k]), random() % 4 != 0};
        }
        std::array<VoColor, 90> masked = target, expectedMasked = target, mixed = target,
                                expectedMixed = target;
        VoBlendMask<Mode>(std::span(masked).subspan(start, count), std::span(mask).subspan(start, count),
                          source[0]);
        // Only the output span is cut to count, so its length alone decides how many pixels are
        // mixed.
        VoMixRows(std::span(target).subspan(start), std::span(source).subspan(start),
                  std::span(weights).subspan(start), std::span(mixed).subspan(start, count));
        for (std::size_t k = start; k < start + count; ++k) {
            if (mask[k].isDrawn)
                expectedMasked[k] =
                    Mode::Apply(source[0], VoScaleAlpha(source[0].alpha, mask[k].coverage), target[k]);
            expectedMixed[k] = VoMix(target[k], source[k], static_cast<std::uint8_t>(weights[k]));
        }
        ASSERT_EQ(masked, expectedMasked);
        ASSERT_EQ(mixed, expectedMixed);
    }
}

TEST(Blend, RowsBlendLikePixels) {
    ExpectRowsBlendLikePixels<VoBlendAlphablend>();
    ExpectRowsBlendLikePixels<VoBlendCopy>();
}

TEST(Color, ConvertsToHueSaturationAndValue) {
    const struct {
        std::uint32_t color;
        VoHsv hsv;
        // The way back is not exact, because hue is a whole number in which green is 85 and blue
        // 170. Yellow would be 42.5, is stored as 42 and returns with green 252 instead of 255.
        std::uint32_t back;
    } cases[] = {
        {0xff000000, {0, 0, 0}, 0xff000000},       {0xff808080, {0, 0, 128}, 0xff808080},
        {0xffff0000, {0, 255, 255}, 0xffff0000},   {0xff00ff00, {85, 255, 255}, 0xff01ff00},
        {0xff0000ff, {170, 255, 255}, 0xff0003ff}, {0xffffff00, {42, 255, 255}, 0xfffffc00},
        {0xffff0064, {240, 255, 255}, 0xffff005f}, {0xffff00ff, {214, 255, 255}, 0xffff00fb},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(VoRgbToHsv(VoColor(c.color)), c.hsv) << std::hex << c.color;
        EXPECT_EQ(VoHsvToRgb(c.hsv), VoColor(c.back))
            << std::hex << c.color << " " << VoHsvToRgb(c.hsv).ToARGB();
    }
    // The second argument is the alpha, which is opaque in the calls above. Hue 255 stops just
    // short of a full turn, so a little blue remains in the red.
    EXPECT_EQ(VoHsvToRgb({255, 255, 255}, 7), VoColor(0x07ff0005));
}

} // namespace
