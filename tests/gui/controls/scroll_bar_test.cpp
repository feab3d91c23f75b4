#include "gui/controls/scroll_bar.h"

#include "gui/description/loader.h"
#include "support/gui_test.h"

#include <limits>

namespace {

constexpr int kLargest = std::numeric_limits<int>::max(), kSmallest = std::numeric_limits<int>::min();

class ScrollBarTest : public GuiTest {
protected:
    ScrollBarTest() {
        bar.GetChangeEvent().Connect(target, [this] { ++changes; });
    }

    int GetPlace() const { return bar.GetRange().position; }

    std::unique_ptr<VoWindow> window = MakeWindow();
    VoScrollBar& bar = window->Add<VoScrollBar>("bar");
    VoEventTarget target;
    int changes = 0;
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
        {kSmallest, kLargest, kLargest, kLargest, 1, kLargest, true},
    };
    for (const auto& c : cases) {
        bar.SetRange(c.minimum, c.maximum, c.position, c.page, VoNotify::kNo);
        EXPECT_EQ(GetPlace(), c.expectedPosition) << c.minimum << " " << c.maximum;
        EXPECT_EQ(bar.GetRange().page, c.expectedPage) << c.minimum << " " << c.maximum;
        EXPECT_EQ(bar.IsEnabled(), c.isEnabled) << c.minimum << " " << c.maximum;
    }
    bar.SetRange(0, kLargest, kLargest, 0, VoNotify::kNo);
    bar.ScrollForward(VoNotify::kNo);
    EXPECT_EQ(GetPlace(), kLargest);
}

TEST_F(ScrollBarTest, TellsOnlyOfMovesThatHappened) {
    bar.SetRange(0, 99, 0, 10, VoNotify::kNo);
    bar.ScrollBack(VoNotify::kYes);
    desktop.Settle();
    EXPECT_EQ(changes, 0);
    bar.PageForward(VoNotify::kYes);
    desktop.Settle();
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(GetPlace(), 10);
}

TEST_F(ScrollBarTest, AnswersKeysAndTheWheel) {
    const struct {
        std::uint32_t key;
        int expected;
    } keys[] = {{kVoKeyPageUp, 40}, {kVoKeyPageDown, 60}, {kVoKeyHome, 0}, {kVoKeyEnd, 90},
                {kVoKeyLeft, 53},   {kVoKeyDown, 53},     {kVoKeyUp, 47},  {kVoKeyRight, 47}};
    bar.LoadXmlAttributes(Described("<scrollbar increase='3' vomax='99'/>"));
    for (const auto& c : keys) {
        bar.SetPosition(50, VoNotify::kNo);
        EXPECT_TRUE(bar.OnInputEvent({.kind = VoInputKind::kKeyDown, .key = c.key}));
        EXPECT_EQ(GetPlace(), c.expected) << c.key;
    }

    const struct {
        VoAxis axis;
        int delta, expected;
    } turns[] = {{VoAxis::kVertical, 120, 47},
                 {VoAxis::kHorizontal, 120, 53},
                 {VoAxis::kVertical, -60, 51}, // one and a half steps are rounded upwards
                 {VoAxis::kVertical, kSmallest, 90}};
    for (const auto& c : turns) {
        bar.SetAxis(c.axis);
        bar.SetPosition(50, VoNotify::kNo);
        EXPECT_TRUE(bar.OnInputEvent({.kind = VoInputKind::kWheel, .wheel = c.delta}));
        EXPECT_EQ(GetPlace(), c.expected) << c.delta;
    }
}

TEST_F(ScrollBarTest, FollowsTheMouse) {
    bar.SetRange(0, 1000, 0, 10, VoNotify::kNo);
    bar.Hints().ratio = {0, 0};
    window->Show();
    bar.SetSize({10, 101});
    window->Resize({100, 101});
    const VoRect place = desktop.GetWindowRect(*window);
    const auto at = [&](int y) { return VoPoint{place.left + 5, place.top + y}; };
    desktop.MoveMouse(at(20));
    EXPECT_EQ(GetPlace(), 0);
    desktop.PressButton(VoClick::kLeft);
    EXPECT_EQ(GetPlace(), 200);
    desktop.MoveMouse(at(50));
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.MoveMouse(at(70));
    desktop.Settle();
    EXPECT_EQ(GetPlace(), 500);
    EXPECT_EQ(changes, 2);
}

TEST_F(ScrollBarTest, KeepsItsState) {
    bar.SetRange(10, 99, 50, 20, VoNotify::kNo);
    VoXMLItem state("bar");
    EXPECT_TRUE(bar.SaveState(state));
    VoScrollBar& other = window->Add<VoScrollBar>("other");
    other.LoadState(state);
    EXPECT_EQ(other.GetRange().minimum, 10);
    EXPECT_EQ(other.GetRange().maximum, 99);
    EXPECT_EQ(other.GetRange().position, 50);
    EXPECT_EQ(other.GetRange().page, 20);
    other.LoadState(Described("<bar vomax='30'/>"));
    EXPECT_EQ(other.GetRange().position, 11);
}

} // namespace
