// Draws all shapes, blend modes, texts and images on one labeled sheet, for visual checks:
//   picture_sheet SHEET.png
#include "graphics/alpha_mask.h"
#include "graphics/blend_mode.h"
#include "graphics/drawer_to_bitmap.h"
#include "graphics/image_reader.h"
#include "graphics/test_drawing_style.h"
#include "graphics/text_layout.h"
#include "host/look/font.h"
#include "plugins/common/resources.h"
#include "support/png_file.h"

#include <array>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <functional>
#include <numbers>
#include <vector>

namespace {

using Mode = VoBlendMode;

// `kHalfBlue` is `kBlue` with half its alpha, so shapes below it remain visible and pixels that
// are blended twice stand out.
constexpr VoColor kPaper(0xfff4f1ea), kInk(0xff26323c), kPanel(0xffffffff);
constexpr VoColor kOrange(0xffe8792b), kBlue(0xff2f6fb0), kHalfBlue(0x802f6fb0);
constexpr int kWidth = 150, kHeight = 100, kColumns = 8, kGap = 14;
// Right and bottom edges are inclusive, hence the subtracted 1. `kBox` leaves a margin of 10
// pixels on all sides: columns 10 to 139 and rows 10 to 89.
constexpr VoRect kCell = {0, 0, kWidth - 1, kHeight - 1}, kBox = {10, 10, kWidth - 11, kHeight - 11};

TestDrawingStyle style;

/// A large bitmap with labeled drawings in rows and columns.
class Sheet {
public:
    Sheet() { sheet_.Fill(kPaper); }

    // Starts a new row with a title. A row that is only partly filled has to end first, or the
    // title would cover its drawings. If `Add` has just filled a row, `column_` is 0 already and
    // no empty row is left.
    void AddSection(const VoString& title) {
        if (column_ != 0)
            EndRow();
        VoDrawerToVoBitmap drawer(sheet_, style);
        y_ += kGap;
        drawer.DrawText(titleFont_, {kGap, y_, sheet_.GetWidth(), y_ + 30}, title, 0, kInk,
                        Mode::kAlphablend);
        y_ += 30;
    }

    // Draws one cell with its label and moves on to the next place. `draw` gets a bitmap of its
    // own, with (0, 0) at the top left of the cell. Whatever it draws outside is cut off, and its
    // clip rectangle and pens don't affect other cells. It is called before `Add` returns, so it
    // may refer to local variables of the caller.
    void Add(const VoString& name, const std::function<void(VoDrawer&)>& draw,
             const VoBitmap* background = nullptr) {
        VoBitmap cell(kWidth, kHeight);
        cell.Fill(kPanel);
        VoDrawerToVoBitmap cellDrawer(cell, style);
        if (background)
            cellDrawer.DrawBitmap(cell.GetBounds(), *background, {}, 255, Mode::kCopy);
        draw(cellDrawer);

        VoDrawerToVoBitmap drawer(sheet_, style);
        // A column takes 150 + 14 = 164 pixels, so column 2 starts at 14 + 328 = 342.
        const int x = kGap + column_ * (kWidth + kGap);
        drawer.DrawBitmap({x, y_, x + kWidth - 1, y_ + kHeight - 1}, cell, {}, 255, Mode::kCopy);
        drawer.DrawText(font_, {x, y_ + kHeight + 2, x + kWidth - 1, y_ + kHeight + 18}, name, 0, kInk,
                        Mode::kAlphablend);
        if (++column_ == kColumns)
            EndRow();
    }

    // Writes the used part of the sheet as a PNG file, and returns whether that succeeded.
    bool Write(const char* path) const {
        PngParts parts;
        parts.width = static_cast<std::uint32_t>(sheet_.GetWidth());
        // `y_` is the top of the current row, so a row that is still being filled has to be added.
        // The result mustn't exceed the height of `sheet_`. The present four titles and nine rows
        // take 4 * 44 + 9 * 132 = 1364 pixels.
        parts.height = static_cast<std::uint32_t>(y_ + (column_ != 0 ? kRowHeight : 0));
        // In PNG, color type 2 means red, green and blue without alpha.
        parts.colorType = 2;
        for (int y = 0; y < static_cast<int>(parts.height); ++y) {
            // Each row of a PNG image starts with its filter type. 0 means that the bytes are
            // stored unfiltered.
            parts.rows += '\0';
            for (const VoColor pixel : sheet_.GetRow(y))
                for (const std::uint8_t byte : {pixel.red, pixel.green, pixel.blue})
                    parts.rows += static_cast<char>(byte);
        }
        // Flushing before the check also reveals errors that occur only when the buffer is
        // written. If the file can't be opened, `fail` is true as well.
        return !(std::ofstream(path, std::ios::binary) << EncodePng(parts) << std::flush).fail();
    }

private:
    // 100 + 18 + 14 = 132 pixels: the cell, its label and the gap.
    static constexpr int kRowHeight = kHeight + 18 + kGap;

    void EndRow() {
        column_ = 0;
        y_ += kRowHeight;
    }

    VoHostFont titleFont_{"DejaVuSans-Bold.ttf", 17};
    VoHostFont font_{"DejaVuSans.ttf", 11};
    // The height is fixed in advance, so more sections or rows may need a larger one. The width,
    // 14 + 8 * 164 = 1326, follows from the columns.
    VoBitmap sheet_{kGap + kColumns * (kWidth + kGap), 2400};
    // The next free place in the row. It is below `kColumns` between calls, because `Add` ends a
    // full row at once.
    int column_ = 0;
    int y_ = 0;
};

// Returns the corners of a star around the center of a cell, clockwise from the top. Outer and
// inner corners alternate, so there are twice as many as points. With 5, 42 and 18, the first two
// are (75, 8) and (86, 35).
std::vector<VoPoint> MakeStar(int points, double outer, double inner) {
    std::vector<VoPoint> star;
    for (int i = 0; i < 2 * points; ++i) {
        const double angle = i * std::numbers::pi / points, radius = i % 2 == 0 ? outer : inner;
        star.push_back({static_cast<int>(std::lround(kWidth / 2 + radius * std::sin(angle))),
                        static_cast<int>(std::lround(kHeight / 2 - radius * std::cos(angle)))});
    }
    return star;
}

void AddShapes(Sheet& sheet) {
    sheet.AddSection("Shapes");
    const auto blend = Mode::kAlphablend;
    const std::vector<VoPoint> star = MakeStar(5, 42, 18);
    // The letter has corners that point inwards, and all its edges are horizontal or vertical.
    const std::vector<VoPoint> letter = {{30, 12}, {120, 12}, {120, 32}, {85, 32},
                                         {85, 88}, {65, 88},  {65, 32},  {30, 32}};
    sheet.Add("FillRectangle", [&](VoDrawer& d) {
        d.FillRectangle({10, 10, 90, 60}, kOrange, blend);
        d.FillRectangle({50, 35, 139, 89}, kHalfBlue, blend);
    });
    sheet.Add("DrawRectangle", [&](VoDrawer& d) {
        d.DrawRectangle({10, 10, 90, 60}, kOrange, blend);
        d.DrawRectangle({50, 35, 139, 89}, kHalfBlue, blend);
    });
    sheet.Add("FillRoundRect", [&](VoDrawer& d) {
        d.FillRoundRect({10, 10, 90, 60}, 6, kOrange, blend);
        d.FillRoundRect({50, 35, 139, 89}, 20, kHalfBlue, blend);
    });
    sheet.Add("DrawRoundRect", [&](VoDrawer& d) {
        d.DrawRoundRect({10, 10, 90, 60}, 6, kOrange, blend);
        d.DrawRoundRect({50, 35, 139, 89}, 20, kBlue, blend);
    });
    sheet.Add("FillEllipse", [&](VoDrawer& d) {
        d.FillEllipse({50, 50}, 38, kOrange, blend);
        d.FillEllipse({110, 30}, 18, kHalfBlue, blend);
        // The centers are at x = 83, 93, 105, 119 and 135. Each distance is the sum of both radii
        // plus 7, so the gaps between the discs are equal.
        for (int radius = 1; radius <= 5; ++radius)
            d.FillEllipse({75 + radius * (radius + 7), 84}, radius, kInk, blend);
    });
    sheet.Add("DrawEllipse", [&](VoDrawer& d) {
        d.DrawEllipse({50, 50}, 38, kOrange, blend);
        d.DrawEllipse({110, 30}, 18, kBlue, blend);
        for (int radius = 1; radius <= 5; ++radius)
            d.DrawEllipse({75 + radius * (radius + 7), 84}, radius, kInk, blend);
    });
    sheet.Add("FillPolygon: star", [&](VoDrawer& d) { d.FillPolygon(star, kOrange, blend); });
    sheet.Add("FillPolygon: T", [&](VoDrawer& d) { d.FillPolygon(letter, kHalfBlue, blend); });
    sheet.Add("FillPolygon: saw, bow tie", [&](VoDrawer& d) {
        // The saw has several separate spans in some rows, while the edges of the bow tie cross
        // each other.
        const VoPoint saw[] = {{10, 45},  {139, 45}, {139, 25}, {100, 40},
                               {100, 10}, {55, 40},  {55, 20},  {10, 40}};
        d.FillPolygon(saw, kOrange, blend);
        const VoPoint bowTie[] = {{30, 55}, {120, 90}, {120, 55}, {30, 90}};
        d.FillPolygon(bowTie, kHalfBlue, blend);
    });
    sheet.Add("DrawPolygon", [&](VoDrawer& d) {
        d.DrawPolygon(star, kOrange, blend);
        d.DrawPolygon(letter, kBlue, blend);
    });
    // Passes the ends of 24 rays, 15 degrees apart, from radius 10 to radius 42. `LineTo` and
    // `LineToPrecise` share them, so the two cells show what rounding the ends to whole pixels
    // does to a line.
    const auto drawFan = [&](const auto& drawRay) {
        for (int i = 0; i < 24; ++i) {
            const double angle = i * std::numbers::pi / 12;
            drawRay(75 + 10 * std::cos(angle), 50 + 10 * std::sin(angle), 75 + 42 * std::cos(angle),
                    50 + 42 * std::sin(angle));
        }
    };
    sheet.Add("LineTo", [&](VoDrawer& d) {
        drawFan([&](double x1, double y1, double x2, double y2) {
            d.MoveTo({static_cast<int>(std::lround(x1)), static_cast<int>(std::lround(y1))});
            d.LineTo({static_cast<int>(std::lround(x2)), static_cast<int>(std::lround(y2))}, kInk, blend);
        });
    });
    sheet.Add("LineToPrecise", [&](VoDrawer& d) {
        drawFan([&](double x1, double y1, double x2, double y2) {
            d.MoveToPrecise({x1, y1});
            d.LineToPrecise({x2, y2}, kInk, blend);
        });
    });
    sheet.Add("LineToPrecise: curve", [&](VoDrawer& d) {
        for (const int phase : {0, 2}) {
            d.MoveToPrecise({5, 50 + 35 * std::sin(phase)});
            // About 90 short lines form each curve, and every one starts where the last one ended.
            // Gaps or dark spots at the joints would show that lines don't connect well.
            for (double x = 5; x <= 145; x += 1.5)
                d.LineToPrecise({x, 50 + 35 * std::sin((x - 5) / 14 + phase)}, phase == 0 ? kOrange : kBlue,
                                blend);
        }
    });
    for (const bool isVertical : {true, false}) {
        const auto direction = isVertical ? VoGradientDirection::kVertical : VoGradientDirection::kHorizontal;
        sheet.Add(isVertical ? VoString("FillGradient: down") : VoString("FillGradient: across"),
                  [&](VoDrawer& d) {
                      d.FillGradient({10, 10, 90, 60}, kOrange, kBlue, direction, blend);
                      // The ink fades to the same color with alpha 0, which tests a gradient of
                      // the alpha alone.
                      d.FillGradient({50, 35, 139, 89}, kInk, kInk.WithAlpha(0), direction, blend);
                  });
    }
    sheet.Add("Clip rectangle", [&](VoDrawer& d) {
        // The shapes all reach beyond this rectangle, and the line starts and ends outside the
        // cell. Inside, they must look as they would without clipping.
        d.SetClipRect({30, 20, 119, 79});
        d.FillEllipse({40, 50}, 38, kOrange, blend);
        d.FillPolygon(star, kHalfBlue, blend);
        d.MoveTo({-30, 90});
        d.LineTo({180, 10}, kInk, blend);
    });
}

/// Returns a bitmap with all hues from left to right, and with all shades from white at the top to black.
/// Below them is a strip of grays.
VoBitmap MakeSpectrum() {
    VoBitmap bitmap(kWidth, kHeight);
    for (int y = 0; y < kHeight; ++y) {
        for (int x = 0; x < kWidth; ++x) {
            const auto across = static_cast<std::uint8_t>(x * 255 / kWidth);
            // Goes from 0 to 503 over the upper 80 rows. Up to 255, at row 40, the saturation
            // grows from white to the full hue. After that it stays at its maximum, and the value
            // falls towards black.
            const int down = y * 510 / (kHeight - 20);
            const auto saturation = static_cast<std::uint8_t>(std::min(down, 255));
            const auto value = static_cast<std::uint8_t>(std::clamp(510 - down, 0, 255));
            bitmap.GetRow(y)[x] =
                VoHsvToRgb(y < kHeight - 20 ? VoHsv{across, saturation, value} : VoHsv{0, 0, across});
        }
    }
    return bitmap;
}

/// Returns a knob: opaque in the middle, with a soft edge and a transparent background.
VoBitmap MakeKnob(int size) {
    VoBitmap bitmap(size, size);
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            // The distance from the center to the middle of the pixel, where 1 is the edge of the
            // circle. The 0.5 makes the knob symmetric for even sizes.
            const double distance = std::hypot(x - size / 2.0 + 0.5, y - size / 2.0 + 0.5) * 2 / size;
            // The mark is a diagonal stripe, three pixels across in each row, from the upper left
            // edge to 0.3 of the radius.
            const bool isMark = std::abs(x - y) < 2 && x < size / 2 && distance > 0.3;
            const auto light = static_cast<std::uint8_t>(230 - y * 120 / size);
            // The alpha is full up to 5/6 of the radius and falls to 0 at the edge. Without the
            // clamp, the corners would get negative values, which don't fit into the byte.
            bitmap.GetRow(y)[x] =
                (isMark ? kOrange : VoHsvToRgb({150, 70, light}))
                    .WithAlpha(static_cast<std::uint8_t>(255 * std::clamp((1 - distance) * 6, 0.0, 1.0)));
        }
    }
    return bitmap;
}

void AddBlendModes(Sheet& sheet) {
    sheet.AddSection("Blend modes: an orange disc, a grey one at half its alpha, a picture, a text");
    const VoBitmap spectrum = MakeSpectrum(), knob = MakeKnob(44);
    const VoHostFont font("DejaVuSans-Bold.ttf", 20);
    // The 16 modes fill two rows of eight. A mode with a higher number needs a longer loop.
    for (int i = 1; i <= 16; ++i) {
        const auto mode = static_cast<Mode>(i);
        sheet.Add(
            VoString::FromInt64(i) + " " + VoGetName(mode),
            [&](VoDrawer& d) {
                d.FillEllipse({30, 36}, 24, kOrange, mode);
                d.FillEllipse({75, 36}, 24, VoColor(0x80808080), mode);
                // The rectangle is exactly 44 by 44 pixels, the size of the knob. Its soft edge
                // shows how a mode treats partial alpha.
                d.DrawBitmap({99, 14, 142, 57}, knob, {}, 255, mode);
                d.DrawText(font, {0, 64, kWidth - 1, kHeight - 1}, "Blend", kVoTextCentered, kBlue, mode);
            },
            &spectrum);
    }
}

void AddTexts(Sheet& sheet) {
    sheet.AddSection("Text");
    const VoHostFont font("DejaVuSans.ttf", 12);
    // The first sentence is too long for a line of 130 pixels and has to be wrapped, while the
    // line break forces a new paragraph.
    const VoString text = "Each line breaks at a blank and keeps to its box.\nA new paragraph.";
    const struct {
        VoString name;
        unsigned flags;
    } layouts[] = {
        {"left, top", kVoTextLeft | kVoTextTop},
        {"centred, top", kVoTextCentered},
        {"right, top", kVoTextRight},
        {"justified, top", kVoTextJustified},
        {"left, middle", kVoTextMiddle},
        {"right, bottom", kVoTextRight | kVoTextBottom},
        {"single line, middle", kVoTextSingleLine | kVoTextMiddle},
        {"single line, centred", kVoTextSingleLine | kVoTextMiddle | kVoTextCentered},
    };
    for (const auto& layout : layouts) {
        sheet.Add(layout.name, [&](VoDrawer& d) {
            // The frame is one pixel outside `kBox`, so text that leaves its box touches or
            // crosses it.
            d.DrawRectangle({9, 9, kWidth - 10, kHeight - 10}, VoColor(0xffd0d0d0), Mode::kCopy);
            d.DrawText(font, kBox, text, layout.flags, kInk, Mode::kAlphablend);
        });
    }
    for (const char* const file :
         {"DejaVuSans.ttf", "DejaVuSans-Bold.ttf", "DejaVuSansMono.ttf", "DejaVuSerif.ttf"}) {
        sheet.Add(VoString::FromLiteral(file), [&](VoDrawer& d) {
            int y = 2;
            for (const int size : {8, 10, 12, 14, 18, 24}) {
                const VoHostFont sized(file, size);
                // The box is larger than the cell, so long samples are cut off at the edge of the
                // cell instead of being wrapped.
                d.DrawText(sized, {4, y, 400, 400}, "Feedback 0.75 dB", 0, kInk, Mode::kAlphablend);
                y += sized.GetLineHeight();
            }
        });
    }
    sheet.Add("character spacing", [&](VoDrawer& d) {
        for (const int spacing : {0, 1, 2, 3})
            d.DrawText(VoHostFont("DejaVuSans.ttf", 12, spacing), {4, 6 + 22 * spacing, 400, 400}, "Feedback",
                       0, kInk, Mode::kAlphablend);
    });
    sheet.Add("shadow", [&](VoDrawer& d) {
        d.FillRectangle(kCell, kBlue, Mode::kCopy);
        VoDrawText(d, font, {10, 10, kWidth - 11, 50}, "White over blue", 0, kPanel, 160, Mode::kAlphablend);
        VoDrawText(d, VoHostFont("DejaVuSans-Bold.ttf", 24), {10, 40, kWidth - 1, 90}, "Larger", 0, kPanel,
                   160, Mode::kAlphablend);
    });
    sheet.Add("accents, other scripts", [&](VoDrawer& d) {
        d.DrawText(font, kBox, VoString::FromUTF8("Größe, café, Łódź\nΑκουστική\nЗвук"), 0, kInk,
                   Mode::kAlphablend);
    });
}

void AddBitmaps(Sheet& sheet) {
    sheet.AddSection("Pictures");
    const auto blend = Mode::kAlphablend;
    const VoBitmap spectrum = MakeSpectrum(), knob = MakeKnob(44), smallKnob = MakeKnob(16);
    sheet.Add("DrawBitmap", [&](VoDrawer& d) {
        // The alphas are 255, 175 and 95.
        for (const int i : {0, 1, 2})
            d.DrawBitmap({5 + 48 * i, 5, 48 + 48 * i, 48}, knob, {}, static_cast<std::uint8_t>(255 - 80 * i),
                         blend);
        // Starts at column 22, so only the right half of the knob appears, at the left edge of the
        // rectangle.
        d.DrawBitmap({5, 52, 60, 95}, knob, {22, 0}, 255, blend);
        // The negative origin moves the knob inwards, to x = 72 and y = 62, where the rectangle
        // cuts off its lowest rows.
        d.DrawBitmap({50, 52, 140, 95}, knob, {-22, -10}, 255, blend);
    });
    sheet.Add("DrawTiledBitmap",
              [&](VoDrawer& d) { d.DrawTiledBitmap(kBox, smallKnob, smallKnob.GetBounds(), 255, blend); });
    sheet.Add("DrawStretchedBitmap", [&](VoDrawer& d) {
        d.DrawStretchedBitmap(kCell, smallKnob, smallKnob.GetBounds(), 255, blend);
    });
    sheet.Add("stretched to be smaller", [&](VoDrawer& d) {
        // Shrinks 150 by 100 pixels to 60 by 40, which keeps the proportions. The second picture,
        // at 60 by 80, is distorted and translucent.
        d.DrawStretchedBitmap({10, 10, 69, 49}, spectrum, spectrum.GetBounds(), 255, blend);
        d.DrawStretchedBitmap({80, 10, 139, 89}, spectrum, spectrum.GetBounds(), 128, blend);
    });
    sheet.Add("tiled vertically", [&](VoDrawer& d) {
        d.DrawBitmapTiledVertically(kBox, smallKnob, smallKnob.GetBounds(), 255, blend);
    });
    sheet.Add("tiled horizontally", [&](VoDrawer& d) {
        d.DrawBitmapTiledHorizontally(kBox, smallKnob, smallKnob.GetBounds(), 255, blend);
    });
    sheet.Add("DrawAlphaMask", [&](VoDrawer& d) {
        VoAlphaMask mask;
        // The mask keeps only the alpha of the knob, so its mark disappears and the shape takes on
        // the color that is passed for drawing.
        MakeKnob(90).ExtractAlphaMask(mask);
        d.DrawAlphaMask({5, 5, 94, 94}, mask, {}, kOrange, blend);
        d.DrawAlphaMask({100, 5, 144, 94}, mask, {45, 0}, kHalfBlue, blend);
    });
    sheet.Add("TGA icons", [&](VoDrawer& d) {
        VoPoint place = {10, 8};
        for (const char* const name :
             {"EqPeak", "EqLowShelf", "EqHighShelf", "EqLowPass", "EqHighPass", "EqBandPass", "EqNotch"}) {
            const VoBitmap icon =
                VoLoadTgaResource(VoGetGlobalResources().FindResource(VoString::FromLiteral(name)));
            d.DrawBitmap({place.x, place.y, kWidth - 1, kHeight - 1}, icon, {}, 255, blend);
            // Places three icons in a row, at x = 10, 60 and 110. The seven icons need three rows,
            // 30 pixels apart.
            place = place.x < 90 ? VoPoint{place.x + 50, place.y} : VoPoint{10, place.y + 30};
        }
    });

    const struct {
        VoString name;
        // A reference, so the bitmaps above must exist as long as this table does.
        const VoBitmap& sourceBitmap;
        unsigned placement;
    } placements[] = {
        {"DrawImage: centred", knob, 0},
        {"left, top", knob, kVoImageLeft | kVoImageTop},
        {"right, bottom", knob, kVoImageRight | kVoImageBottom},
        {"fills the width", knob, kVoImageFillWidth},
        {"fills the height", knob, kVoImageFillHeight},
        {"too large: made to fit", spectrum, 0},
    };
    for (const auto& image : placements) {
        sheet.Add(image.name, [&](VoDrawer& d) {
            const VoRect box = {20, 15, 129, 84};
            d.DrawRectangle({box.left - 1, box.top - 1, box.right + 1, box.bottom + 1}, VoColor(0xffd0d0d0),
                            Mode::kCopy);
            d.DrawImage(box, image.sourceBitmap, image.sourceBitmap.GetBounds(), image.placement, 255, blend);
        });
    }
    sheet.Add("palette", [&](VoDrawer& d) {
        std::array<VoColor, VoBitmap::kColorTableSize> colors;
        for (std::size_t i = 0; i < colors.size(); ++i)
            colors[i] = VoMix(kOrange, kBlue, static_cast<std::uint8_t>(i));
        VoBitmap sourceBitmap;
        sourceBitmap.ResizeIndexed(kWidth, kHeight, colors);
        for (int y = 0; y < kHeight; ++y)
            for (int x = 0; x < kWidth; ++x)
                sourceBitmap.GetIndexRow(y)[x] = static_cast<std::uint8_t>(x * y / 32);
        d.DrawBitmap(kBox, sourceBitmap, {10, 10}, 255, blend);
    });
    sheet.Add("MultiplyVerticalLine", [&](VoDrawer& d) {
        // A copy, because the lines change the bitmap itself and `spectrum` is used elsewhere.
        VoBitmap sourceBitmap = spectrum;
        for (int x = 0; x < kWidth; ++x) {
            // The product of a fast and a slow wave looks like a sound signal. It is at most 30,
            // so the lines stay within rows 10 to 70.
            const int height = static_cast<int>(30 * std::abs(std::sin(x / 9.0) * std::sin(x / 40.0)));
            sourceBitmap.MultiplyVerticalLine(x, 40 - height, 40 + height, kHalfBlue, 255);
        }
        d.DrawBitmap(kCell, sourceBitmap, {}, 255, Mode::kCopy);
    });
    sheet.Add("Soften, FlipVertically", [&](VoDrawer& d) {
        VoBitmap sourceBitmap(kWidth, kHeight);
        sourceBitmap.Fill(kPanel);
        VoDrawerToVoBitmap(sourceBitmap, style).FillPolygon(MakeStar(5, 42, 18), kOrange, blend);
        sourceBitmap.Soften(1);
        // The star points upwards before this call, so a missing flip is easy to see: its tip
        // moves from row 8 to row 91.
        sourceBitmap.FlipVertically();
        d.DrawBitmap(kCell, sourceBitmap, {}, 255, Mode::kCopy);
    });
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 2) {
        std::puts("usage: picture_sheet SHEET.png");
        // 2 means wrong arguments, and 1 means that the file couldn't be written.
        return 2;
    }
    Sheet sheet;
    AddShapes(sheet);
    AddBlendModes(sheet);
    AddTexts(sheet);
    AddBitmaps(sheet);
    return sheet.Write(argv[1]) ? 0 : 1;
}
