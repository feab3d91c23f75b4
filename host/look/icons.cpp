/*
 * Draws icons and message box symbols as geometric shapes, so that they can be rendered at the
 * pixel size that is needed. Two tables hold one drawing function per enumerator; their rows must
 * stay in the order of the enumerations, because the enumerator selects the row. A drawing
 * function works on one rasterizer, where shapes either add to the picture or cut something out of
 * it. This mode stays in force until `BeginSubtracting` or `BeginAdding` changes it, even across
 * the helper functions, so the order of the steps matters. An icon becomes a mask without a color,
 * while a symbol is drawn into a bitmap with two given colors.
 */
#include "host/look/icons.h"

#include "graphics/icons.h"
#include "host/look/shape_rasterizer.h"

namespace {

using Shape = VoShapeRasterizer;

// Shapes that several icons contain

void Cross(Shape& shape, double halfSize, double thickness = 2) {
    // The center is fixed at (8, 8), so this only suits the grid of 16 units. A half size of 3.25
    // gives strokes from 4.75 to 11.25.
    shape.Line({{8 - halfSize, 8 - halfSize}, {8 + halfSize, 8 + halfSize}}, thickness)
        .Line({{8 + halfSize, 8 - halfSize}, {8 - halfSize, 8 + halfSize}}, thickness);
}
// Uses the current mode of the shape: after `BeginSubtracting`, the plus becomes a hole. The bars
// are 2 units thick whatever `halfSize` is.
void Plus(Shape& shape, double x, double y, double halfSize) {
    shape.Box(x - 1, y - halfSize, x + 1, y + halfSize).Box(x - halfSize, y - 1, x + halfSize, y + 1);
}
void FloppyDisk(Shape& shape) {
    shape.Box(2, 2, 14, 14).BeginSubtracting().Polygon({{11, 2}, {14, 2}, {14, 5}});
    shape.Box(5, 2, 11, 6).BeginAdding().Box(8, 2, 10, 5);
    // The second box is one unit smaller on the left, on the right and at the top, which leaves a
    // thin gap around it. The function ends in adding mode.
    shape.BeginSubtracting().Box(4, 8, 12, 14).BeginAdding().Box(5, 9, 11, 14);
}
void Folder(Shape& shape) {
    // The two boxes overlap between y = 5 and y = 7, so that they merge into one outline.
    shape.Box(1, 3, 7, 7, 1).Box(1, 5, 15, 13, 1);
}
/// Draws the visible corner of a tile that is behind another tile.
void BackTile(Shape& shape, double right, double bottom) {
    // Draws a complete frame, 2 units thick. The caller must then cut away the area of the front
    // tile, which it can't do before this call.
    shape.Box(2, 2, right, bottom, 1.5).BeginSubtracting().Box(4, 4, right - 2, bottom - 2).BeginAdding();
}
void PaperSheet(Shape& shape) {
    shape.Box(3, 2, 13, 14, 1);
}
void CheckFrame(Shape& shape) {
    // Leaves a frame that is one unit thick, and returns to adding mode so that a caller can put a
    // mark inside.
    shape.Box(1, 1, 15, 15, 3).BeginSubtracting().Box(2, 2, 14, 14, 2).BeginAdding();
}

/// The functions that draw the icons, in the order of `VoStdIcon`. Coordinates are in a grid of 16 x 16
/// units.
constexpr void (*kIconDrawers[])(Shape&) = {
    /* left */ [](Shape& shape) {
        shape.Line({{9.5, 4.5}, {6, 8}, {9.5, 11.5}});
    },
    /* right */
    [](Shape& shape) {
        shape.Line({{6.5, 4.5}, {10, 8}, {6.5, 11.5}});
    },
    /* up */
    [](Shape& shape) {
        // The y axis points down: the tip at y = 6 is above the ends at y = 9.5.
        shape.Line({{4.5, 9.5}, {8, 6}, {11.5, 9.5}});
    },
    /* down */
    [](Shape& shape) {
        shape.Line({{4.5, 6.5}, {8, 10}, {11.5, 6.5}});
    },
    /* add */ [](Shape& shape) { Plus(shape.Box(2, 2, 14, 14, 2).BeginSubtracting(), 8, 8, 4); },
    /* delete */
    [](Shape& shape) {
        shape.Box(6, 2, 10, 4).Box(2, 4, 14, 6).Box(3, 7, 13, 14, 1);
        shape.BeginSubtracting().Box(6, 9, 7, 12).Box(9, 9, 10, 12);
    },
    /* moveup */
    [](Shape& shape) {
        shape.Box(2, 2, 14, 4).Box(7, 7, 9, 14).Line({{4, 10}, {8, 6}, {12, 10}});
    },
    /* movedown */
    [](Shape& shape) {
        shape.Box(2, 12, 14, 14).Box(7, 2, 9, 9).Line({{4, 6}, {8, 10}, {12, 6}});
    },
    /* duplicate */
    [](Shape& shape) {
        BackTile(shape, 10, 10);
        // The cut starts at 5 but the front tile at 6, so a gap of one unit separates the two
        // tiles.
        shape.BeginSubtracting().Box(5, 5, 14, 14).BeginAdding().Box(6, 6, 14, 14, 1.5);
        Plus(shape.BeginSubtracting(), 10, 10, 2);
    },
    /* report */
    [](Shape& shape) {
        PaperSheet(shape);
        shape.BeginSubtracting().Box(5, 4, 11, 5).Box(5, 6, 11, 7);
        shape.Box(5, 10, 6, 12).Box(7, 9, 8, 12).Box(9, 11, 10, 12);
    },
    /* list */
    [](Shape& shape) {
        for (const int y : {3, 7, 11})
            shape.Box(2, y, 4, y + 2).Box(6, y, 14, y + 2);
    },
    /* eye */
    [](Shape& shape) {
        shape.Lens(8, 8, 7, 4.5).BeginSubtracting().Disc(8, 8, 3).BeginAdding().Disc(8, 8, 1.75);
    },
    /* plus */ [](Shape& shape) { Plus(shape, 8, 8, 5); },
    /* minus */ [](Shape& shape) { shape.Box(3, 7, 13, 9); },
    /* mul */ [](Shape& shape) { Cross(shape, 3.25); },
    /* div */ [](Shape& shape) { shape.Box(3, 7, 13, 9).Box(7, 3, 9, 5).Box(7, 11, 9, 13); },
    /* close */ [](Shape& shape) { Cross(shape, 4.5); },
    /* maximize */ [](Shape& shape) { shape.Box(3, 3, 13, 13).BeginSubtracting().Box(4, 5, 12, 12); },
    /* unmaximize */
    [](Shape& shape) {
        // The last box clears the place of the front window plus a margin of one unit. This has to
        // happen before the front window is added, or it would be erased too.
        shape.Box(6, 2, 14, 10).BeginSubtracting().Box(7, 4, 13, 9).Box(1, 5, 11, 14);
        shape.BeginAdding().Box(2, 6, 10, 14).BeginSubtracting().Box(3, 8, 9, 13);
    },
    /* minimize */ [](Shape& shape) { shape.Box(3, 11, 13, 13); },
    /* help */
    [](Shape& shape) {
        // Angles are in degrees and grow from the x axis toward larger y. The arc thus ends at 8 +
        // 2.75 * cos(50°) = 9.77 and 5.5 + 2.75 * sin(50°) = 7.61, where the line takes over.
        shape.Arc(8, 5.5, 2.75, -170, 50).Line({{9.75, 7.6}, {8, 9.25}, {8, 10}}).Box(7, 12, 9, 14);
    },
    /* collapse */
    [](Shape& shape) {
        shape.Box(3, 3, 13, 5).Line({{4.5, 11.5}, {8, 8}, {11.5, 11.5}});
    },
    /* load */
    [](Shape& shape) {
        shape.Box(1, 3, 6, 13, 1).Box(1, 5, 12, 13, 1);
        // Cuts a larger area than the next polygon fills, so that a gap remains between the back
        // and the front of the folder.
        shape.BeginSubtracting().Polygon({{4, 7}, {16, 7}, {16, 14}, {0.5, 14}});
        shape.BeginAdding().Polygon({{4.75, 8}, {15.5, 8}, {13, 13}, {2, 13}});
    },
    /* save */ FloppyDisk,
    /* saveas */
    [](Shape& shape) {
        FloppyDisk(shape);
        // Clears the corner for the plus, which spans 9 to 15 and so keeps a margin of one unit.
        shape.BeginSubtracting().Box(8, 8, 16, 16).BeginAdding();
        Plus(shape, 12, 12, 3);
    },
    /* deletefile */
    [](Shape& shape) {
        PaperSheet(shape);
        shape.BeginSubtracting()
            .Polygon({{9, 2}, {13, 2}, {13, 6}})
            .Line({{6, 7}, {10, 11}}, 1.5)
            .Line({{10, 7}, {6, 11}}, 1.5);
    },
    /* directory */
    [](Shape& shape) {
        Folder(shape);
        shape.BeginSubtracting().Box(1, 6, 15, 7);
    },
    /* directoryup */
    [](Shape& shape) {
        Folder(shape);
        shape.BeginSubtracting().Box(7, 8, 9, 12).Polygon({{4.5, 9.5}, {8, 6}, {11.5, 9.5}});
    },
    /* cancel */
    [](Shape& shape) {
        // The stroke comes last because the inner disc would cut it away. Its ends are 4.24 units
        // from the center, just far enough to meet the ring, which starts at 4.
        shape.Disc(8, 8, 6).BeginSubtracting().Disc(8, 8, 4).BeginAdding().Line({{5, 11}, {11, 5}});
    },
    /* ok */
    [](Shape& shape) {
        shape.Line({{3, 8.5}, {6.25, 11.75}, {13, 4.5}});
    },
    /* default */
    [](Shape& shape) {
        // The arc starts near (7.3, 5.1). The box bridges the distance from there to the base of
        // the arrowhead at x = 6.
        shape.Arc(8, 9, 4, -100, 130).Box(5, 4, 8, 6).Polygon({{2, 5}, {6, 1}, {6, 9}});
    },
    /* enable */ [](Shape& shape) { shape.Arc(8, 8.5, 4.5, -50, 230).Box(7, 2, 9, 8); },
    /* pencil */
    [](Shape& shape) {
        shape.Polygon({{2, 14}, {3, 9.75}, {10.75, 2}, {14, 5.25}, {6.25, 13}});
        shape.BeginSubtracting().Line({{8, 3.5}, {12.5, 8}}, 1);
    },
    /* selector */
    [](Shape& shape) {
        for (const int place : {2, 7, 12})
            shape.Box(place, 2, place + 2, 4).Box(place, 12, place + 2, 14);
        // The loop has drawn the upper and lower rows including the corners, so only the middles
        // of the left and right sides remain.
        shape.Box(2, 7, 4, 9).Box(12, 7, 14, 9);
    },
    /* eraser */
    [](Shape& shape) {
        shape.Polygon({{9, 1.5}, {14, 6.5}, {8.5, 12}, {3.5, 7}}).Box(2, 13, 14, 14);
        shape.BeginSubtracting().Line({{5.5, 4}, {12, 10.5}}, 1);
    },
    /* arrow */
    [](Shape& shape) {
        shape.Polygon({{4, 1.5}, {13, 10}, {4, 13.5}}).Line({{7.5, 9}, {9.5, 13.5}}, 2.25);
    },
    /* clipboardcopy */
    [](Shape& shape) {
        BackTile(shape, 9, 11);
        shape.BeginSubtracting()
            .Box(5, 4, 14, 14)
            .BeginAdding()
            .Box(6, 5, 14, 14, 1.5)
            .BeginSubtracting()
            .Box(8, 8, 12, 9)
            .Box(8, 10, 12, 11);
    },
    /* clipboardpaste */
    [](Shape& shape) {
        shape.Box(3, 3, 13, 14, 1)
            .BeginSubtracting()
            .Box(5, 5, 11, 12)
            .Box(5, 2, 11, 5)
            .BeginAdding()
            .Box(6, 2, 10, 4);
        // These lines are visible because the chain above ended in adding mode, after the inside
        // of the sheet had been cut out.
        shape.Box(6, 6, 10, 7).Box(6, 8, 10, 9).Box(6, 10, 9, 11);
    },
    /* process */
    [](Shape& shape) {
        for (int tooth = 0; tooth < 4; ++tooth) {
            // Each line runs through the center and forms two opposite teeth, so four steps of 45°
            // are enough for eight teeth. For tooth 1, x and y are 3.54, and the line goes from
            // (4.46, 4.46) to (11.54, 11.54).
            const double angle = tooth * std::numbers::pi / 4, x = 5 * std::cos(angle),
                         y = 5 * std::sin(angle);
            shape.Line({{8 - x, 8 - y}, {8 + x, 8 + y}}, 2.5);
        }
        // The hole must be cut last, since all the lines cross in the center.
        shape.Disc(8, 8, 4.75).BeginSubtracting().Disc(8, 8, 2);
    },
    /* play */
    [](Shape& shape) {
        shape.Polygon({{4, 2}, {13.5, 8}, {4, 14}});
    },
    /* pause */ [](Shape& shape) { shape.Box(4, 3, 7, 13).Box(9, 3, 12, 13); },
    /* zoomin */ [](Shape& shape) { Plus(shape, 8, 8, 4); },
    /* zoomout */ [](Shape& shape) { shape.Box(4, 7, 12, 9); },
    /* zoomdefault */
    [](Shape& shape) {
        shape.Line({{4.5, 12}, {7.5, 4}}, 1.75).Line({{8.5, 12}, {11.5, 4}}, 1.75);
    },
    /* bullet1 */ [](Shape& shape) { shape.Disc(8, 8, 2.5); },
    /* bullet2 */ [](Shape& shape) { shape.Disc(8, 8, 3).BeginSubtracting().Disc(8, 8, 1.5); },
    /* bullet3 */
    [](Shape& shape) {
        shape.Polygon({{8, 5}, {11, 8}, {8, 11}, {5, 8}});
    },
    /* checkboxoff */ CheckFrame,
    /* checkboxon */
    [](Shape& shape) {
        shape.Box(1, 1, 15, 15, 3).BeginSubtracting().Line({{4.5, 8.25}, {7, 10.75}, {11.5, 5.25}});
    },
    /* checkboxgrayed */
    [](Shape& shape) {
        CheckFrame(shape);
        shape.Box(4, 7, 12, 9);
    },
    /* www */
    [](Shape& shape) {
        shape.Disc(8, 8, 6.5).BeginSubtracting().Disc(8, 8, 5.25);
        shape.BeginAdding().Ellipse(8, 8, 3.25, 6).BeginSubtracting().Ellipse(8, 8, 2, 5.25);
        // Added after the ellipses, whose cut would interrupt the bars. From 3 to 13, they are
        // just long enough to run into the outer ring.
        shape.BeginAdding().Box(3, 5, 13, 6).Box(3, 10, 13, 11);
    },
    /* mail */
    [](Shape& shape) {
        // The line starts and ends outside the box, so that the cut goes right through its left
        // and right edges.
        shape.Box(2, 3, 14, 13, 1).BeginSubtracting().Line({{1.5, 4}, {8, 9}, {14.5, 4}}, 1.25);
    },
    /* phone */
    [](Shape& shape) { shape.Box(4, 1, 12, 15, 1.5).BeginSubtracting().Box(6, 3, 10, 11).Box(7, 12, 9, 13); },
};

/// The functions that draw the symbols of message boxes, in the order of `VoStdBitmap`. Coordinates are in a
/// grid of 32 x 32 units.
constexpr void (*kSignDrawers[])(Shape&) = {
    /* yes */ [](Shape& shape) {
        shape.Line({{9.5, 16.5}, {14, 21}, {22.5, 11.5}}, 3);
    },
    /* no */
    [](Shape& shape) {
        shape.Line({{11, 11}, {21, 21}}, 3).Line({{21, 11}, {11, 21}}, 3);
    },
    /* notice */ [](Shape& shape) { shape.Box(15, 9, 17, 11).Box(15, 14, 17, 23); },
    /* question */
    [](Shape& shape) {
        shape.Arc(16, 12.5, 4, -170, 50, 2.5)
            .Line({{18.5, 15.5}, {16, 17.75}, {16, 19}}, 2.5)
            .Disc(16, 22.75, 1.6);
    },
    /* exclamation */ [](Shape&) {},
};

} // namespace

// The grid of 16 units is spread over `pixelSize` pixels. At 16 pixels, edges at whole units
// coincide with pixel edges; at 24 pixels, a unit is 1.5 pixels wide.
VoAlphaMask VoCreateIconMask(VoStdIcon icon, int pixelSize) {
    Shape shape(16, pixelSize);
    VoGetTableRow(kIconDrawers, icon)(shape);
    return shape.CreateMask();
}

VoBitmap VoCreateStdBitmap(VoStdBitmap bitmap, int pixelSize, VoColor accent, VoColor background) {
    constexpr int kGrid = 32;
    VoBitmap result(pixelSize, pixelSize);
    Shape sign(kGrid, pixelSize);
    // This symbol is a triangle instead of a sign in a ring, so it is drawn here and its row in
    // the table is empty.
    if (bitmap == VoStdBitmap::kExclamation) {
        sign.Polygon({{16, 3}, {30, 28}, {2, 28}}).Line({{16, 3.5}, {29.5, 28}, {2.5, 28}, {16, 3.5}}, 2);
        // The mark is a hole in the triangle. `background` isn't used in this branch, so nothing
        // is painted behind the hole.
        sign.BeginSubtracting().Line({{16, 12}, {16, 19}}, 3).Disc(16, 24, 1.75);
    } else {
        // The disc is drawn before the sign, which would otherwise be covered. Its radius of 15
        // lies between the ring's inner radius of 14.5 and outer radius of 16, so the ring hides
        // the edge of the disc and no gap shows between them.
        Shape(kGrid, pixelSize).Disc(16, 16, 15).DrawOn(result, background);
        // Must end in adding mode, because the functions in the table add their strokes inside the
        // ring without setting the mode.
        sign.Disc(16, 16, 16).BeginSubtracting().Disc(16, 16, 14.5).BeginAdding();
        VoGetTableRow(kSignDrawers, bitmap)(sign);
    }
    sign.DrawOn(result, accent);
    return result;
}
