#include "host/look/icons.h"

#include "graphics/icons.h"
#include "host/look/shape_pen.h"

namespace {

using Pen = VoShapePen;

// Parts that several icons share.

void Cross(Pen& pen, double reach, double thickness = 2) {
    pen.Line({{8 - reach, 8 - reach}, {8 + reach, 8 + reach}}, thickness)
        .Line({{8 + reach, 8 - reach}, {8 - reach, 8 + reach}}, thickness);
}
void Plus(Pen& pen, double x, double y, double reach) {
    pen.Box(x - 1, y - reach, x + 1, y + reach).Box(x - reach, y - 1, x + reach, y + 1);
}
void Disk(Pen& pen) {
    pen.Box(2, 2, 14, 14).Cut().Polygon({{11, 2}, {14, 2}, {14, 5}});
    pen.Box(5, 2, 11, 6).Add().Box(8, 2, 10, 5);
    pen.Cut().Box(4, 8, 12, 14).Add().Box(5, 9, 11, 14);
}
void Folder(Pen& pen) {
    pen.Box(1, 3, 7, 7, 1).Box(1, 5, 15, 13, 1);
}
/// A tile behind another one, of which its corner is to be seen.
void TileBehind(Pen& pen, double right, double bottom) {
    pen.Box(2, 2, right, bottom, 1.5).Cut().Box(4, 4, right - 2, bottom - 2).Add();
}
void Sheet(Pen& pen) {
    pen.Box(3, 2, 13, 14, 1);
}
void CheckFrame(Pen& pen) {
    pen.Box(1, 1, 15, 15, 3).Cut().Box(2, 2, 14, 14, 2).Add();
}

/// On a grid of 16, in the order of `VoStdIcon`.
constexpr void (*kIcons[])(Pen&) = {
    /* left */ [](Pen& pen) {
        pen.Line({{9.5, 4.5}, {6, 8}, {9.5, 11.5}});
    },
    /* right */
    [](Pen& pen) {
        pen.Line({{6.5, 4.5}, {10, 8}, {6.5, 11.5}});
    },
    /* up */
    [](Pen& pen) {
        pen.Line({{4.5, 9.5}, {8, 6}, {11.5, 9.5}});
    },
    /* down */
    [](Pen& pen) {
        pen.Line({{4.5, 6.5}, {8, 10}, {11.5, 6.5}});
    },
    /* add */ [](Pen& pen) { Plus(pen.Box(2, 2, 14, 14, 2).Cut(), 8, 8, 4); },
    /* delete */
    [](Pen& pen) {
        pen.Box(6, 2, 10, 4).Box(2, 4, 14, 6).Box(3, 7, 13, 14, 1);
        pen.Cut().Box(6, 9, 7, 12).Box(9, 9, 10, 12);
    },
    /* moveup */
    [](Pen& pen) {
        pen.Box(2, 2, 14, 4).Box(7, 7, 9, 14).Line({{4, 10}, {8, 6}, {12, 10}});
    },
    /* movedown */
    [](Pen& pen) {
        pen.Box(2, 12, 14, 14).Box(7, 2, 9, 9).Line({{4, 6}, {8, 10}, {12, 6}});
    },
    /* duplicate */
    [](Pen& pen) {
        TileBehind(pen, 10, 10);
        pen.Cut().Box(5, 5, 14, 14).Add().Box(6, 6, 14, 14, 1.5);
        Plus(pen.Cut(), 10, 10, 2);
    },
    /* report */
    [](Pen& pen) {
        Sheet(pen);
        pen.Cut().Box(5, 4, 11, 5).Box(5, 6, 11, 7);
        pen.Box(5, 10, 6, 12).Box(7, 9, 8, 12).Box(9, 11, 10, 12);
    },
    /* list */
    [](Pen& pen) {
        for (const int y : {3, 7, 11})
            pen.Box(2, y, 4, y + 2).Box(6, y, 14, y + 2);
    },
    /* eye */ [](Pen& pen) { pen.Lens(8, 8, 7, 4.5).Cut().Disc(8, 8, 3).Add().Disc(8, 8, 1.75); },
    /* plus */ [](Pen& pen) { Plus(pen, 8, 8, 5); },
    /* minus */ [](Pen& pen) { pen.Box(3, 7, 13, 9); },
    /* mul */ [](Pen& pen) { Cross(pen, 3.25); },
    /* div */ [](Pen& pen) { pen.Box(3, 7, 13, 9).Box(7, 3, 9, 5).Box(7, 11, 9, 13); },
    /* close */ [](Pen& pen) { Cross(pen, 4.5); },
    /* maximize */ [](Pen& pen) { pen.Box(3, 3, 13, 13).Cut().Box(4, 5, 12, 12); },
    /* unmaximize */
    [](Pen& pen) {
        pen.Box(6, 2, 14, 10).Cut().Box(7, 4, 13, 9).Box(1, 5, 11, 14);
        pen.Add().Box(2, 6, 10, 14).Cut().Box(3, 8, 9, 13);
    },
    /* minimize */ [](Pen& pen) { pen.Box(3, 11, 13, 13); },
    /* help */
    [](Pen& pen) {
        pen.Arc(8, 5.5, 2.75, -170, 50).Line({{9.75, 7.6}, {8, 9.25}, {8, 10}}).Box(7, 12, 9, 14);
    },
    /* collapse */
    [](Pen& pen) {
        pen.Box(3, 3, 13, 5).Line({{4.5, 11.5}, {8, 8}, {11.5, 11.5}});
    },
    /* load */
    [](Pen& pen) {
        pen.Box(1, 3, 6, 13, 1).Box(1, 5, 12, 13, 1);
        pen.Cut().Polygon({{4, 7}, {16, 7}, {16, 14}, {0.5, 14}});
        pen.Add().Polygon({{4.75, 8}, {15.5, 8}, {13, 13}, {2, 13}});
    },
    /* save */ Disk,
    /* saveas */
    [](Pen& pen) {
        Disk(pen);
        pen.Cut().Box(8, 8, 16, 16).Add();
        Plus(pen, 12, 12, 3);
    },
    /* deletefile */
    [](Pen& pen) {
        Sheet(pen);
        pen.Cut()
            .Polygon({{9, 2}, {13, 2}, {13, 6}})
            .Line({{6, 7}, {10, 11}}, 1.5)
            .Line({{10, 7}, {6, 11}}, 1.5);
    },
    /* directory */
    [](Pen& pen) {
        Folder(pen);
        pen.Cut().Box(1, 6, 15, 7);
    },
    /* directoryup */
    [](Pen& pen) {
        Folder(pen);
        pen.Cut().Box(7, 8, 9, 12).Polygon({{4.5, 9.5}, {8, 6}, {11.5, 9.5}});
    },
    /* cancel */
    [](Pen& pen) {
        pen.Disc(8, 8, 6).Cut().Disc(8, 8, 4).Add().Line({{5, 11}, {11, 5}});
    },
    /* ok */
    [](Pen& pen) {
        pen.Line({{3, 8.5}, {6.25, 11.75}, {13, 4.5}});
    },
    /* default */
    [](Pen& pen) {
        pen.Arc(8, 9, 4, -100, 130).Box(5, 4, 8, 6).Polygon({{2, 5}, {6, 1}, {6, 9}});
    },
    /* enable */ [](Pen& pen) { pen.Arc(8, 8.5, 4.5, -50, 230).Box(7, 2, 9, 8); },
    /* pencil */
    [](Pen& pen) {
        pen.Polygon({{2, 14}, {3, 9.75}, {10.75, 2}, {14, 5.25}, {6.25, 13}});
        pen.Cut().Line({{8, 3.5}, {12.5, 8}}, 1);
    },
    /* selector */
    [](Pen& pen) {
        for (const int place : {2, 7, 12})
            pen.Box(place, 2, place + 2, 4).Box(place, 12, place + 2, 14);
        pen.Box(2, 7, 4, 9).Box(12, 7, 14, 9);
    },
    /* eraser */
    [](Pen& pen) {
        pen.Polygon({{9, 1.5}, {14, 6.5}, {8.5, 12}, {3.5, 7}}).Box(2, 13, 14, 14);
        pen.Cut().Line({{5.5, 4}, {12, 10.5}}, 1);
    },
    /* arrow */
    [](Pen& pen) {
        pen.Polygon({{4, 1.5}, {13, 10}, {4, 13.5}}).Line({{7.5, 9}, {9.5, 13.5}}, 2.25);
    },
    /* clipboardcopy */
    [](Pen& pen) {
        TileBehind(pen, 9, 11);
        pen.Cut().Box(5, 4, 14, 14).Add().Box(6, 5, 14, 14, 1.5).Cut().Box(8, 8, 12, 9).Box(8, 10, 12, 11);
    },
    /* clipboardpaste */
    [](Pen& pen) {
        pen.Box(3, 3, 13, 14, 1).Cut().Box(5, 5, 11, 12).Box(5, 2, 11, 5).Add().Box(6, 2, 10, 4);
        pen.Box(6, 6, 10, 7).Box(6, 8, 10, 9).Box(6, 10, 9, 11);
    },
    /* process */
    [](Pen& pen) {
        for (int tooth = 0; tooth < 4; ++tooth) {
            const double angle = tooth * std::numbers::pi / 4, x = 5 * std::cos(angle),
                         y = 5 * std::sin(angle);
            pen.Line({{8 - x, 8 - y}, {8 + x, 8 + y}}, 2.5);
        }
        pen.Disc(8, 8, 4.75).Cut().Disc(8, 8, 2);
    },
    /* play */
    [](Pen& pen) {
        pen.Polygon({{4, 2}, {13.5, 8}, {4, 14}});
    },
    /* pause */ [](Pen& pen) { pen.Box(4, 3, 7, 13).Box(9, 3, 12, 13); },
    /* zoomin */ [](Pen& pen) { Plus(pen, 8, 8, 4); },
    /* zoomout */ [](Pen& pen) { pen.Box(4, 7, 12, 9); },
    /* zoomdefault */
    [](Pen& pen) {
        pen.Line({{4.5, 12}, {7.5, 4}}, 1.75).Line({{8.5, 12}, {11.5, 4}}, 1.75);
    },
    /* bullet1 */ [](Pen& pen) { pen.Disc(8, 8, 2.5); },
    /* bullet2 */ [](Pen& pen) { pen.Disc(8, 8, 3).Cut().Disc(8, 8, 1.5); },
    /* bullet3 */
    [](Pen& pen) {
        pen.Polygon({{8, 5}, {11, 8}, {8, 11}, {5, 8}});
    },
    /* checkboxoff */ CheckFrame,
    /* checkboxon */
    [](Pen& pen) {
        pen.Box(1, 1, 15, 15, 3).Cut().Line({{4.5, 8.25}, {7, 10.75}, {11.5, 5.25}});
    },
    /* checkboxgrayed */
    [](Pen& pen) {
        CheckFrame(pen);
        pen.Box(4, 7, 12, 9);
    },
    /* www */
    [](Pen& pen) {
        pen.Disc(8, 8, 6.5).Cut().Disc(8, 8, 5.25);
        pen.Add().Ellipse(8, 8, 3.25, 6).Cut().Ellipse(8, 8, 2, 5.25);
        pen.Add().Box(3, 5, 13, 6).Box(3, 10, 13, 11);
    },
    /* mail */
    [](Pen& pen) {
        pen.Box(2, 3, 14, 13, 1).Cut().Line({{1.5, 4}, {8, 9}, {14.5, 4}}, 1.25);
    },
    /* phone */
    [](Pen& pen) { pen.Box(4, 1, 12, 15, 1.5).Cut().Box(6, 3, 10, 11).Box(7, 12, 9, 13); },
};

/// On a grid of 32, in the order of `VoStdBitmap`.
constexpr void (*kSigns[])(Pen&) = {
    /* yes */ [](Pen& pen) {
        pen.Line({{9.5, 16.5}, {14, 21}, {22.5, 11.5}}, 3);
    },
    /* no */
    [](Pen& pen) {
        pen.Line({{11, 11}, {21, 21}}, 3).Line({{21, 11}, {11, 21}}, 3);
    },
    /* notice */ [](Pen& pen) { pen.Box(15, 9, 17, 11).Box(15, 14, 17, 23); },
    /* question */
    [](Pen& pen) {
        pen.Arc(16, 12.5, 4, -170, 50, 2.5)
            .Line({{18.5, 15.5}, {16, 17.75}, {16, 19}}, 2.5)
            .Disc(16, 22.75, 1.6);
    },
    /* exclamation */ [](Pen&) {},
};

} // namespace

VoAlphaMask VoMakeIconMask(VoStdIcon icon, int pixelSize) {
    Pen pen(16, pixelSize);
    VoRowOf(kIcons, icon)(pen);
    return pen.MakeMask();
}

VoBitmap VoDrawStdBitmap(VoStdBitmap bitmap, int pixelSize, VoColor light, VoColor ground) {
    constexpr int kGrid = 32;
    VoBitmap picture(pixelSize, pixelSize);
    Pen sign(kGrid, pixelSize);
    if (bitmap == VoStdBitmap::kExclamation) {
        sign.Polygon({{16, 3}, {30, 28}, {2, 28}}).Line({{16, 3.5}, {29.5, 28}, {2.5, 28}, {16, 3.5}}, 2);
        sign.Cut().Line({{16, 12}, {16, 19}}, 3).Disc(16, 24, 1.75);
    } else {
        Pen(kGrid, pixelSize).Disc(16, 16, 15).DrawOn(picture, ground);
        sign.Disc(16, 16, 16).Cut().Disc(16, 16, 14.5).Add();
        VoRowOf(kSigns, bitmap)(sign);
    }
    sign.DrawOn(picture, light);
    return picture;
}
