#include "host/window/painter.h"

#include "gui/description/loader.h"
#include "gui/layout/stack.h"
#include "host/look/host_style.h"
#include "support/gui_test.h"

#include <random>

namespace {

/// Takes long where every access to memory is watched, and so is divided.
class PaintedParts : public GuiTest, public testing::WithParamInterface<unsigned> {};

} // namespace

INSTANTIATE_TEST_SUITE_P(Seeds, PaintedParts, testing::Range(1U, 9U));

TEST_P(PaintedParts, AreAsInTheWhole) {
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>(1.5));
    const auto window = MakeWindow("window", {500, 600});
    window->AddLayout<VoLayoutClient>(VoAxis::kVertical);
    VoCreateChildren(
        *window,
        Described("<part><panel caption='Panel'><vertical><panel><vertical><button text='Button'/>"
                  "<grapheditor/></vertical></panel><tracker/></vertical></panel>"
                  "<panel caption='Collapsed' collapsable='1' collapsed='1'><vertical><grapheditor/>"
                  "</vertical></panel><grapheditor/></part>"),
        true);
    window->Show();
    desktop.Settle();
    const VoBitmap& whole = desktop.GetPicture(*window);
    const VoRect bounds = whole.GetBounds();

    std::mt19937 random(GetParam());
    for (int round = 0; round < 125; ++round) {
        // Small ones lie within a control, large ones on its edges.
        const int largest = round % 2 == 0 ? 30 : 300;
        const auto choose = [&](int below) {
            return static_cast<int>(random() % static_cast<unsigned>(below));
        };
        const VoRect part = VoRectAt({choose(bounds.right), choose(bounds.bottom)},
                                     {1 + choose(largest), 1 + choose(largest)})
                                .Intersect(bounds);
        VoBitmap picture;
        picture.Resize(whole.GetWidth(), whole.GetHeight());
        VoPaintWindow(*window, picture, part);
        int wrong = 0;
        for (int y = part.top; y <= part.bottom; ++y)
            for (int x = part.left; x <= part.right; ++x)
                wrong += int{picture.GetPixel(x, y) != whole.GetPixel(x, y)};
        ASSERT_EQ(wrong, 0) << part;
    }
}
