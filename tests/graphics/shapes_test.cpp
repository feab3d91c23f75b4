/*
 * Draws shapes into a small map that stands in for a bitmap and compares the result, as text, with
 * a picture in the table. The drawing functions are templates over their target, so the map only
 * has to offer a clip rectangle and the plot methods. Because the map keeps every plot instead of
 * the final colour, the pictures also fix which pixels are drawn twice, which would show with
 * translucent colours. A change in rounding or in the split of a shape therefore fails here.
 */
#include "graphics/raster/circles.h"
#include "graphics/raster/lines.h"
#include "graphics/raster/polygons.h"
#include "graphics/raster/rectangles.h"
#include "graphics/raster/round_rectangles.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>
#include <string>
#include <vector>

namespace {

/// Records the coverages that a shape draws. As text, each row of pixels is a line. Pixels that aren't drawn
/// are dots, and a pixel that is drawn twice has both coverages: "255+255".
class CoverageMap {
public:
    // The right and bottom edges are inclusive: a map of 4 by 3 has the clip rectangle {0, 0, 3,
    // 2}.
    CoverageMap(int width, int height) : clipRect_{0, 0, width - 1, height - 1}, cells_(width * height) {}

    const VoRect& GetClipRect() const { return clipRect_; }
    void Plot(std::int64_t x, std::int64_t y, std::uint8_t coverage) {
        // Shapes may reach over the edge, as the quarter circle does, and those pixels are
        // dropped. A coverage of 0 inside the map is still recorded, as "0" and not as a dot.
        if (x < 0 || x > clipRect_.right || y < 0 || y > clipRect_.bottom)
            return;
        std::string& cell = cells_[y * clipRect_.GetWidth() + x];
        if (!cell.empty())
            cell += '+';
        cell += std::to_string(coverage);
    }
    void PlotRun(std::int64_t first, std::int64_t last, std::int64_t y) {
        // Both ends are inclusive. They are clamped before the loop, so a very long run costs no
        // more than one row, and a run with last before first draws nothing.
        for (auto x = std::max<std::int64_t>(first, 0); x <= std::min<std::int64_t>(last, clipRect_.right);
             ++x)
            Plot(x, y, 255);
    }
    void PlotRectangle(const VoRect& rectangle) {
        for (int y = rectangle.top; y <= rectangle.bottom; ++y)
            PlotRun(rectangle.left, rectangle.right, y);
    }

    std::string ToText() const {
        std::string text;
        for (std::size_t i = 0; i < cells_.size(); ++i) {
            // The line break comes before each row, also the first, because the raw strings in the
            // table start with one and end right after the last pixel.
            text += i % clipRect_.GetWidth() == 0 ? '\n' : ' ';
            text += cells_[i].empty() ? "." : cells_[i];
        }
        return text;
    }

private:
    VoRect clipRect_;
    std::vector<std::string> cells_;
};

struct Shape {
    const char* name;
    int width;
    int height;
    std::function<void(CoverageMap&)> draw;
    const char* expected;
};

const Shape kShapes[] = {
    {"Frame", 4, 3,
     [](auto& p) {
         // Both pairs of edges are swapped, yet the frame is drawn as for {0, 0, 2, 2}.
         // VoFillRoundRectangle differs: it treats swapped edges as empty.
         VoDrawRectangle({2, 2, 0, 0}, p);
     },
     R"(
255 255 255 .
255 . 255 .
255 255 255 .)"},
    {"FrameOfOneRow", 3, 2,
     [](auto& p) {
         VoDrawRectangle({0, 0, 1, 0}, p);
     },
     R"(
255+255 255+255 .
. . .)"},
    {"FrameOfOneColumn", 2, 5,
     [](auto& p) {
         // The top and bottom rows own the corners, and the sides cover just the rows between.
         // Here both sides share a column, so only the middle pixels are doubled.
         VoDrawRectangle({0, 0, 0, 4}, p);
     },
     R"(
255 .
255+255 .
255+255 .
255+255 .
255 .)"},
    {"CircleOfRadius0", 3, 3,
     [](auto& p) {
         VoDrawCircle({1, 1}, 0, p);
     },
     R"(
. . .
. 255+255+255+255 .
. . .)"},
    {"CircleOfRadius1", 3, 3,
     [](auto& p) {
         VoDrawCircle({1, 1}, 1, p);
     },
     R"(
0 255 0
255 . 255
0 255 0)"},
    {"CircleOfRadius2", 5, 5,
     [](auto& p) {
         // One step from the centre, the circle is at sqrt(4 - 1) = 1.732. The outer pixel gets
         // 0.732 * 255 = 186 and the inner one the remaining 69.
         VoDrawCircle({2, 2}, 2, p);
     },
     R"(
. 186 255 186 .
186 69 . 69 186
255 . . . 255
186 69 . 69 186
. 186 255 186 .)"},
    {"QuarterOfCircleOfRadius5", 6, 6,
     [](auto& p) {
         VoDrawCircle({0, 0}, 5, p);
     },
     R"(
. . . . . 255
. . . . 26 229
. . . . 107 148
. . . . 255 0
. 26 107 255 0 .
255 229 148 0 . .)"},
    {"NegativeRadius", 3, 3,
     [](auto& p) {
         VoDrawCircle({1, 1}, -1, p);
     },
     R"(
. . .
. . .
. . .)"},
    {"DiscOfRadius0", 3, 3,
     [](auto& p) {
         // A disc of radius 0 is empty, while a circle of radius 0 plots its centre four times.
         VoFillCircle({1, 1}, 0, p);
     },
     R"(
. . .
. . .
. . .)"},
    {"DiscOfRadius1", 3, 3,
     [](auto& p) {
         VoFillCircle({1, 1}, 1, p);
     },
     R"(
149 255 149
255 255 255
149 255 149)"},
    {"DiscOfRadius3", 7, 7,
     [](auto& p) {
         // Coverage fades from full at the radius to nothing one pixel further out. The pixel 3
         // across and 1 down from the centre is at distance 3.162, which gives (4 - 3.162) * 255 =
         // 213.
         VoFillCircle({3, 3}, 3, p);
     },
     R"(
. 100 213 255 213 100 .
100 255 255 255 255 255 100
213 255 255 255 255 255 213
255 255 255 255 255 255 255
213 255 255 255 255 255 213
100 255 255 255 255 255 100
. 100 213 255 213 100 .)"},

    {"RoundFrame", 10, 10,
     [](auto& p) {
         VoDrawRoundRectangle({0, 0, 9, 9}, 2, p);
     },
     R"(
. 186 255 255 255 255 255 255 186 .
186 69 . . . . . . 69 186
255 . . . . . . . . 255
255 . . . . . . . . 255
255 . . . . . . . . 255
255 . . . . . . . . 255
255 . . . . . . . . 255
255 . . . . . . . . 255
186 69 . . . . . . 69 186
. 186 255 255 255 255 255 255 186 .)"},
    {"RoundFrameOfRadius0", 3, 3,
     [](auto& p) {
         VoDrawRoundRectangle({0, 0, 2, 2}, 0, p);
     },
     R"(
255+255 255 255+255
255 . 255
255+255 255 255+255)"},
    {"RoundFrameWithoutRoom", 3, 3,
     [](auto& p) {
         // The radius is limited to what fits, here 1, so the picture equals CircleOfRadius1.
         VoDrawRoundRectangle({0, 0, 2, 2}, 100, p);
     },
     R"(
0 255 0
255 . 255
0 255 0)"},
    {"RoundRectangle", 10, 10,
     [](auto& p) {
         VoFillRoundRectangle({0, 0, 9, 9}, 3, p);
     },
     R"(
. 100 213 255 255 255 255 213 100 .
100 255 255 255 255 255 255 255 255 100
213 255 255 255 255 255 255 255 255 213
255 255 255 255 255 255 255 255 255 255
255 255 255 255 255 255 255 255 255 255
255 255 255 255 255 255 255 255 255 255
255 255 255 255 255 255 255 255 255 255
213 255 255 255 255 255 255 255 255 213
100 255 255 255 255 255 255 255 255 100
. 100 213 255 255 255 255 213 100 .)"},
    {"RoundRectangleOfRadius0", 3, 3,
     [](auto& p) {
         VoFillRoundRectangle({0, 0, 2, 1}, 0, p);
     },
     R"(
255 255 255
255 255 255
. . .)"},
    {"EmptyRoundRectangle", 3, 3,
     [](auto& p) {
         VoFillRoundRectangle({2, 0, 0, 2}, 1, p);
     },
     R"(
. . .
. . .
. . .)"},

    {"FlatLine", 5, 2,
     [](auto& p) {
         // The two pixels of a column share 255. At x = 1 the line is at y = 0.25, so row 0 gets
         // 191 and row 1 gets 64.
         VoDrawLine(VoPoint{4, 1}, VoPoint{0, 0}, p);
     },
     R"(
255 191 128 64 .
. 64 127 191 255)"},
    {"SteepLine", 2, 4,
     [](auto& p) {
         VoDrawLine(VoPoint{0, 0}, VoPoint{1, 3}, p);
     },
     R"(
255 .
170 85
85 170
. 255)"},
    {"LineUpwards", 11, 4,
     [](auto& p) {
         VoDrawLine(VoPoint{0, 3}, VoPoint{10, 0}, p);
     },
     R"(
. . . . . . . 25 102 179 255
. . . . 51 127 204 230 153 76 .
. 76 153 230 204 128 51 . . . .
255 179 102 25 . . . . . . .)"},
    {"DiagonalLine", 3, 3,
     [](auto& p) {
         // Each step hits a pixel exactly, and the neighbour without coverage isn't plotted at
         // all, unlike the zeros of the circles.
         VoDrawLine(VoPoint{0, 2}, VoPoint{2, 0}, p);
     },
     R"(
. . 255
. 255 .
255 . .)"},
    {"SoftLineOnPixels", 5, 2,
     [](auto& p) {
         VoDrawLine(VoPointPrecise{4, 0}, VoPointPrecise{0, 0}, p);
     },
     R"(
255 255 255 255 255
. . . . .)"},
    {"SoftLineBetweenPixels", 5, 2,
     [](auto& p) {
         // Points are set one pixel apart, from 0.5 to 3.5, and each spreads over four pixels.
         // Neighbouring points overlap, so the inner columns are drawn twice.
         VoDrawLine(VoPointPrecise{0.5, 0.5}, VoPointPrecise{3.5, 0.5}, p);
     },
     R"(
64 64+64 64+64 64+64 64
63 63+63 63+63 63+63 63)"},
    {"SoftLineOfFractionalLength", 4, 1,
     [](auto& p) {
         // The steps from the start are 0, 1 and 2. The remaining half pixel adds nothing.
         VoDrawLine(VoPointPrecise{0, 0}, VoPointPrecise{2.5, 0}, p);
     },
     R"(
255 255 255 .)"},
    {"SoftLineUpwards", 2, 3,
     [](auto& p) {
         VoDrawLine(VoPointPrecise{0.25, 2}, VoPointPrecise{0.25, 0}, p);
     },
     R"(
192 63
192 63
192 63)"},

    {"Square", 4, 4,
     [](auto& p) {
         VoFillPolygon(std::vector<VoPoint>{{0, 0}, {2, 0}, {2, 2}, {0, 2}}, p);
     },
     R"(
255 255 255 .
255 255 255 .
255 255 255 .
. . . .)"},
    {"LetterT", 7, 5,
     [](auto& p) {
         VoFillPolygon(std::vector<VoPoint>{{0, 0}, {6, 0}, {6, 2}, {4, 2}, {4, 4}, {2, 4}, {2, 2}, {0, 2}},
                       p);
     },
     R"(
255 255 255 255 255 255 255
255 255 255 255 255 255 255
255 255 255 255 255 255 255
. . 255 255 255 . .
. . 255 255 255 . .)"},
    {"Star", 11, 10,
     [](auto& p) {
         // An edge that crosses a row between two pixels is rounded towards its upper end. In row
         // 4 the left edge comes from (0, 3) and is at 1.5, which gives 1; the right one comes
         // from (10, 3) and is at 8.5, which gives 9.
         VoFillPolygon(
             std::vector<VoPoint>{
                 {5, 0}, {6, 3}, {10, 3}, {7, 5}, {8, 9}, {5, 7}, {2, 9}, {3, 5}, {0, 3}, {4, 3}},
             p);
     },
     R"(
. . . . . 255 . . . . .
. . . . . 255 . . . . .
. . . . . 255 . . . . .
255 255 255 255 255 255 255 255 255 255 255
. 255 255 255 255 255 255 255 255 255 .
. . . 255 255 255 255 255 . . .
. . . 255 255 255 255 255 . . .
. . . 255 255 255 255 255 . . .
. . . 255 255 . 255 255 . . .
. . 255 . . . . . 255 . .)"},
    {"SawTeeth", 9, 5,
     [](auto& p) {
         VoFillPolygon(std::vector<VoPoint>{{0, 4}, {8, 4}, {8, 1}, {4, 3}, {4, 0}, {0, 3}}, p);
     },
     R"(
. . . . 255 . . . .
. . . 255 255 . . . 255
. . 255 255 255 . 255 255 255
255 255 255 255 255 255 255 255 255
255 255 255 255 255 255 255 255 255)"},
    {"BowTie", 9, 5,
     [](auto& p) {
         // Row 1 meets the edges at 0, 2, 6 and 8, which are filled in pairs and leave the gap. In
         // row 2 both pairs touch at pixel 4, which must still be drawn only once.
         VoFillPolygon(std::vector<VoPoint>{{0, 0}, {8, 4}, {8, 0}, {0, 4}}, p);
     },
     R"(
255 . . . . . . . 255
255 255 255 . . . 255 255 255
255 255 255 255 255 255 255 255 255
255 255 255 . . . 255 255 255
255 . . . . . . . 255)"},
    {"PolygonOfTwoPoints", 4, 3,
     [](auto& p) {
         VoFillPolygon(std::vector<VoPoint>{{0, 0}, {3, 2}}, p);
     },
     R"(
255 . . .
. 255 . .
. . . 255)"},
    {"PolygonOfOneRow", 4, 2,
     [](auto& p) {
         // A polygon without height draws nothing, although two points on different rows give a
         // thin line.
         VoFillPolygon(std::vector<VoPoint>{{0, 0}, {3, 0}}, p);
     },
     R"(
. . . .
. . . .)"},
    {"PolygonWithoutPoints", 2, 1,
     [](auto& p) {
         VoFillPolygon({}, p);
         VoDrawPolygon({}, p);
     },
     R"(
. .)"},
    {"PolygonFrame", 3, 3,
     [](auto& p) {
         // The outline closes itself from the last point to the first. Corners are doubled because
         // both lines draw their ends, but the repeated point (2, 0) adds no third plot.
         VoDrawPolygon(std::vector<VoPoint>{{0, 0}, {2, 0}, {2, 0}, {0, 2}}, p);
     },
     R"(
255+255 255 255+255
255 255 .
255+255 . .)"},
};

TEST(Shapes, CoverTheirPixels) {
    for (const Shape& shape : kShapes) {
        CoverageMap coverageMap(shape.width, shape.height);
        shape.draw(coverageMap);
        EXPECT_EQ(coverageMap.ToText(), shape.expected) << shape.name;
    }
}

} // namespace
