/*
 * Checks how a scroll bar limits its position, reacts to keys, wheel and mouse, and stores its
 * state. The range is inclusive, and the last position is maximum - page + 1, so that the page
 * ends at the maximum. Many expected values follow from this rule. The fixture counts change
 * events, which tests read after processing events.
 */
#include "gui/controls/scroll_bar.h"

#include "gui/description/loader.h"
#include "support/gui_test.h"

#include <limits>

namespace {

constexpr int kMaxInt = std::numeric_limits<int>::max(), kMinInt = std::numeric_limits<int>::min();

class ScrollBarTest : public GuiTest {
protected:
    ScrollBarTest() {
        bar.GetChangeEvent().Connect(target, [this] { ++changeCount; });
    }

    int GetPosition() const { return bar.GetRange().position; }

    std::unique_ptr<VoWindow> window = MakeWindow();
    // The window owns the bar and must be declared before it, because members are initialized in
    // the order of their declaration.
    VoScrollBar& bar = window->Add<VoScrollBar>("bar");
    VoEventTarget target;
    int changeCount = 0;
};

TEST_F(ScrollBarTest, KeepsItsPageWithinTheRange) {
    const struct {
        int minimum, maximum, position, page;
        int expectedPosition, expectedPage;
        bool isEnabled;
    } cases[] = {
        {0, 99, 95, 10, 90, 10, true},
        {0, 99, -5, 10, 0, 10, true},
        {0, 9, 5, 20, 0, 10, false},
        {0, 99, 100, -1, 100, 0, true},
        {7, 3, 5, 2, 7, 0, false},
        {4, 4, 0, 1, 4, 1, false},
        {kMinInt, kMaxInt, kMaxInt, kMaxInt, 1, kMaxInt, true},
    };
    for (const auto& c : cases) {
        bar.SetRange(c.minimum, c.maximum, c.position, c.page, VoNotify::kNo);
        EXPECT_EQ(GetPosition(), c.expectedPosition) << c.minimum << " " << c.maximum;
        EXPECT_EQ(bar.GetRange().pageSize, c.expectedPage) << c.minimum << " " << c.maximum;
        EXPECT_EQ(bar.IsEnabled(), c.isEnabled) << c.minimum << " " << c.maximum;
    }
    // With a page of 0 the last position would be kMaxInt + 1. It must stay at kMaxInt, and
    // scrolling forward must not overflow.
    bar.SetRange(0, kMaxInt, kMaxInt, 0, VoNotify::kNo);
    bar.ScrollForward(VoNotify::kNo);
    EXPECT_EQ(GetPosition(), kMaxInt);
}

TEST_F(ScrollBarTest, NotifiesOnlyIfItsPositionChanges) {
    bar.SetRange(0, 99, 0, 10, VoNotify::kNo);
    // The bar is already at its start, so no event may follow even though notification is
    // requested.
    bar.ScrollBack(VoNotify::kYes);
    desktop.ProcessEvents();
    EXPECT_EQ(changeCount, 0);
    bar.PageForward(VoNotify::kYes);
    desktop.ProcessEvents();
    EXPECT_EQ(changeCount, 1);
    EXPECT_EQ(GetPosition(), 10);
}

TEST_F(ScrollBarTest, ScrollsByKeysAndWheel) {
    const struct {
        std::uint32_t key;
        int expected;
    } keys[] = {{kVoKeyPageUp, 40}, {kVoKeyPageDown, 60}, {kVoKeyHome, 0}, {kVoKeyEnd, 90},
                {kVoKeyLeft, 53},   {kVoKeyDown, 53},     {kVoKeyUp, 47},  {kVoKeyRight, 47}};
    // The description sets no page, but the results show a page of 10: Page Up goes from 50 to 40,
    // and End to 99 - 10 + 1 = 90.
    bar.LoadXmlAttributes(ParseDescription("<scrollbar increase='3' vomax='99'/>"));
    for (const auto& c : keys) {
        bar.SetPosition(50, VoNotify::kNo);
        EXPECT_TRUE(bar.OnInputEvent({.kind = VoInputKind::kKeyDown, .key = c.key}));
        EXPECT_EQ(GetPosition(), c.expected) << c.key;
    }

    const struct {
        VoAxis axis;
        int delta, expected;
    } wheelCases[] = {{VoAxis::kVertical, 120, 47},
                      {VoAxis::kHorizontal, 120, 53},
                      {VoAxis::kVertical, -60, 51}, // half a notch is 1.5 units, rounded to 1
                      {VoAxis::kVertical, kMinInt, 90}};
    for (const auto& c : wheelCases) {
        bar.SetAxis(c.axis);
        bar.SetPosition(50, VoNotify::kNo);
        EXPECT_TRUE(bar.OnInputEvent({.kind = VoInputKind::kWheel, .wheelDelta = c.delta}));
        EXPECT_EQ(GetPosition(), c.expected) << c.delta;
    }
}

TEST_F(ScrollBarTest, IsDraggedByMouse) {
    bar.SetRange(0, 1000, 0, 10, VoNotify::kNo);
    bar.GetLayoutHints().stretchFactor = {0, 0};
    window->Show();
    bar.SetSize({10, 101});
    window->Resize({100, 101});
    const VoRect windowRect = desktop.GetWindowRect(*window);
    // The bar is 101 pixels high, so its 100 steps cover 1000 units: y = 20 stands for 200 and y =
    // 50 for 500.
    const auto getPoint = [&](int y) { return VoPoint{windowRect.left + 5, windowRect.top + y}; };
    desktop.MoveMouse(getPoint(20));
    EXPECT_EQ(GetPosition(), 0);
    desktop.PressButton(VoClick::kLeft);
    EXPECT_EQ(GetPosition(), 200);
    desktop.MoveMouse(getPoint(50));
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.MoveMouse(getPoint(70));
    desktop.ProcessEvents();
    EXPECT_EQ(GetPosition(), 500);
    // Only the press and the movement with the button held count. Moving before the press or after
    // the release changes nothing.
    EXPECT_EQ(changeCount, 2);
}

TEST_F(ScrollBarTest, SavesAndLoadsItsState) {
    bar.SetRange(10, 99, 50, 20, VoNotify::kNo);
    VoXMLItem state("bar");
    EXPECT_TRUE(bar.SaveState(state));
    VoScrollBar& other = window->Add<VoScrollBar>("other");
    other.LoadState(state);
    EXPECT_EQ(other.GetRange().minimum, 10);
    EXPECT_EQ(other.GetRange().maximum, 99);
    EXPECT_EQ(other.GetRange().position, 50);
    EXPECT_EQ(other.GetRange().pageSize, 20);
    // Attributes that are absent keep their values, here the minimum 10 and the page 20. The
    // position 50 is therefore limited to 30 - 20 + 1 = 11.
    other.LoadState(ParseDescription("<bar vomax='30'/>"));
    EXPECT_EQ(other.GetRange().position, 11);
}

} // namespace
