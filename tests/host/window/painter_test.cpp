/*
 * Paints random parts of a window into an empty bitmap and compares them pixel by pixel with the
 * bitmap of the whole window. The window contains nested, captioned and collapsed panels, so that
 * the parts cross many kinds of edges. A difference means that the result of painting depends on
 * the rectangle that is painted.
 */
#include "host/window/painter.h"

#include "gui/description/loader.h"
#include "gui/layout/stack.h"
#include "host/look/host_style.h"
#include "support/gui_test.h"

#include <random>

namespace {

/// A test that compares parts of a window with the whole window. It is divided into several tests, because it
/// is slow with the address sanitizer.
class PaintedParts : public GuiTest, public testing::WithParamInterface<unsigned> {};

} // namespace

// The end of the range is exclusive: the seeds are 1 to 8, which makes 8 * 125 = 1000 parts.
INSTANTIATE_TEST_SUITE_P(Seeds, PaintedParts, testing::Range(1U, 9U));

TEST_P(PaintedParts, LookLikeTheWholeWindow) {
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>(1.5));
    const auto window = MakeWindow("window", {500, 600});
    window->AddLayout<VoLayoutClient>(VoAxis::kVertical);
    VoCreateChildren(
        *window,
        ParseDescription("<part><panel caption='Panel'><vertical><panel><vertical><button text='Button'/>"
                         "<grapheditor/></vertical></panel><tracker/></vertical></panel>"
                         "<panel caption='Collapsed' collapsable='1' collapsed='1'><vertical><grapheditor/>"
                         "</vertical></panel><grapheditor/></part>"),
        true);
    window->Show();
    desktop.ProcessEvents();
    const VoBitmap& windowBitmap = desktop.GetWindowBitmap(*window);
    const VoRect bounds = windowBitmap.GetBounds();

    std::mt19937 random(GetParam());
    for (int round = 0; round < 125; ++round) {
        // Small rectangles are inside a control. Large ones contain edges of controls.
        const int maxSize = round % 2 == 0 ? 30 : 300;
        // Returns a number from 0 to limit - 1, so the limit must be positive.
        const auto pickBelow = [&](int limit) {
            return static_cast<int>(random() % static_cast<unsigned>(limit));
        };
        // The corner is inside the window and the size is at least 1, so the part is never empty
        // after the intersection. In a bitmap 500 pixels wide, a part from 480 with a width of 30
        // is cut to 480 to 499.
        const VoRect part = VoMakeRectAt({pickBelow(bounds.right), pickBelow(bounds.bottom)},
                                         {1 + pickBelow(maxSize), 1 + pickBelow(maxSize)})
                                .Intersect(bounds);
        // The bitmap is new in each round, so pixels of earlier rounds can't hide a gap. It has
        // the size of the whole window, so that both bitmaps use the same coordinates.
        VoBitmap partialBitmap;
        partialBitmap.Resize(windowBitmap.GetWidth(), windowBitmap.GetHeight());
        VoPaintWindow(*window, partialBitmap, part);
        int wrongPixelCount = 0;
        for (int y = part.top; y <= part.bottom; ++y)
            for (int x = part.left; x <= part.right; ++x)
                wrongPixelCount += int{partialBitmap.GetPixel(x, y) != windowBitmap.GetPixel(x, y)};
        ASSERT_EQ(wrongPixelCount, 0) << part;
    }
}
