/*
 * Drives an envelope graph inside a graph editor with simulated mouse, wheel, key and menu input,
 * and checks the resulting points. The fixture fixes the size of the graph area, so that
 * ToScreen() can turn envelope values into pixels, and FormatPoints() turns the envelope back into
 * text that a test compares. Change events are counted in `changes`. Tests share no envelope: each
 * starts with a line from (0, 0) to (1, 1), and many replace it with SetPoints() first.
 */
#include "gui/editors/envelope_graph.h"

#include "gui/controls/menu.h"
#include "gui/editors/graph_editor.h"
#include "host/look/host_style.h"
#include "support/desktop_actions.h"
#include "support/gui_test.h"
#include "support/pixels.h"

#include <cmath>
#include <sstream>

namespace {

/// A graph whose area has 200 x 100 pixels and starts at (41, 5). One pixel is 0.005 in x and 0.01 in y.
class EnvelopeGraph : public GuiTest {
protected:
    EnvelopeGraph() {
        SetPoints({{0, 0}, {1, 1}});
        window->GetOptions().autoDetectMinimalSize = false;
        window->SetClientControl(editor);
        editor->SetZoomerVisible(VoAxis::kHorizontal, false);
        editor->SetZoomerVisible(VoAxis::kVertical, false);
        editor->AddGraph(*graph);
        // With both zoomers hidden, this size gives the graph area that ToScreen() relies on.
        // Another size would move all clicks away from their points.
        window->SetSize({246, 122});
        window->Show();
        desktop.ProcessEvents();
        // Connected after the setup, so that `changes` starts at 0 for the test body.
        graph->GetChangeEvent().Connect(listener, [this] { ++changes; });
    }

    /// Replaces the points of the envelope. The x values of the first and the last point are fixed.
    void SetPoints(std::initializer_list<VoPointPrecise> positions) {
        // There must be at least one position, because front() and back() need a point. The fixed
        // flags are added with |= and keep the default flags of the points.
        VoEnvelopeData data;
        for (const VoPointPrecise& position : positions)
            data.points.push_back({.x = position.x, .y = position.y});
        data.points.front().flags |= kVoPointFixedX;
        data.points.back().flags |= kVoPointFixedX;
        graph->SetData(data);
    }
    // Edits a copy and passes the whole envelope back with SetData(), because the graph's own
    // points are read-only here. `index` must be below the number of points.
    void ChangePoint(std::size_t index, const std::function<void(VoEnvelopePoint&)>& change) {
        VoEnvelopeData data = graph->GetData();
        change(data.points[index]);
        graph->SetData(data);
    }
    const VoEnvelopePoint& GetPoint(std::size_t index) const { return graph->GetData().points[index]; }

    // The last pixel stands for the value 1, so the factors are 199 and 99 instead of 200 and 100.
    // Rows count downwards from 104, the bottom row. Rounding to whole pixels shows in the
    // results: y = 0.5 becomes 50 pixels, and 50 / 99 is printed as 0.51. Values outside of 0 to 1
    // give positions beside the graph, which some drags use to leave it.
    static VoPoint ToScreen(double x, double y) {
        return {41 + static_cast<int>(x * 199 + 0.5), 104 - static_cast<int>(y * 99 + 0.5)};
    }
    /// Opens the context menu at `position` and clicks the item whose text starts with `entry`. Returns false
    /// if there is no such item or if it is disabled.
    bool ChooseFromMenu(VoPoint position, const std::string& entry,
                        const std::function<void()>& beforeClick = {}) {
        bool isChosen = false;
        const auto choose = [&] {
            // The menu is the window that was opened last.
            const VoControl& menu = *desktop.GetVisibleWindows().back();
            for (const VoControlRow& row : menu.GetVisibleRows())
                if (row.state.isEnabled && row.text.ToUTF8().starts_with(entry)) {
                    // Set as soon as the item is found. The callback then runs while the menu is
                    // still open, so a test can replace the envelope or destroy the graph before
                    // the command arrives.
                    isChosen = true;
                    if (beforeClick)
                        beforeClick();
                    const VoRect menuRect = desktop.GetWindowRect(menu);
                    // The row's rectangle is relative to the menu, so the corner of the menu is
                    // added. The extra pixels put the click inside the row.
                    user.Click(
                        {menuRect.left + row.rectangle.left + 9, menuRect.top + row.rectangle.top + 3});
                    return;
                }
            // Without an enabled match, the menu is closed here, because an open menu would get
            // the input that follows.
            user.Press(kVoKeyEscape);
        };
        desktop.MoveMouse(position);
        // Must exist before the right button is pressed, because `choose` has to operate the menu
        // before the calls below have returned.
        const DesktopActions actions(desktop, {choose});
        desktop.PressButton(VoClick::kRight);
        desktop.ReleaseButton(VoClick::kRight);
        desktop.ProcessEvents();
        return isChosen;
    }
    /// Returns the points as text, for example "0.00,0.00 0.50,0.25* 1.00,1.00". A star marks a selected
    /// point.
    std::string FormatPoints() const {
        std::ostringstream text;
        // Two decimals hide most of the rounding to pixels: x = 0.25 becomes pixel 50, which is 50
        // / 199 = 0.2513 and prints as 0.25.
        text.precision(2);
        text << std::fixed;
        for (const VoEnvelopePoint& point : graph->GetData().points)
            text << (text.tellp() > 0 ? " " : "") << point.x << "," << point.y
                 << (point.flags & kVoPointSelected ? "*" : "");
        return text.str();
    }

    // The order of these members matters. `editor` points to a control inside `window`, so
    // `window` must be created first, and `editor` is invalid after window.reset(). The graph
    // belongs to the test and not to the window.
    std::unique_ptr<VoWindow> window = MakeWindow();
    std::unique_ptr<VoEnvelopeGraph> graph = std::make_unique<VoEnvelopeGraph>();
    VoGraphEditor* editor = &window->Add<VoGraphEditor>("editor");
    VoEventTarget listener;
    int changes = 0;
};

} // namespace

TEST_F(EnvelopeGraph, InsertsMovesAndRemovesPointsByMouse) {
    user.DoubleClick(ToScreen(0.5, 0.2));
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.50,0.20 1.00,1.00");
    user.Drag({ToScreen(0.5, 0.2), ToScreen(0.25, 0.8)});
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.25,0.80 1.00,1.00");
    user.DoubleClick(ToScreen(0.75, 0.3));
    // The mouse passes the neighbor at 0.25. The x value stops there while y still follows, and
    // the two points keep their order although they share one x value.
    user.Drag({ToScreen(0.75, 0.3), ToScreen(0.1, 0.3)});
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.25,0.80 0.25,0.30 1.00,1.00") << "points stop at their neighbors";
    user.Drag({ToScreen(0, 0), ToScreen(0.5, 0.4)});
    EXPECT_EQ(FormatPoints(), "0.00,0.40 0.25,0.80 0.25,0.30 1.00,1.00")
        << "the x values of the end points are fixed";
    user.DoubleClick(ToScreen(0.25, 0.8));
    EXPECT_EQ(FormatPoints(), "0.00,0.40 0.25,0.30 1.00,1.00");
    // Six edits came before: two insertions, three drags and one removal. Each must have sent at
    // least one event.
    EXPECT_GT(changes, 5);
}

TEST_F(EnvelopeGraph, ShowsTheValuesOfAPressedPoint) {
    const auto takeScreenshot = [&] { return GetPixels(desktop.TakeScreenshot({0, 0, 245, 121})); };
    user.Click(ToScreen(0, 0)); // the first press also moves the focus, which repaints the graph
    const auto before = takeScreenshot();
    // The mouse stays where it was, so the point doesn't move and the changed pixels come from the
    // press itself.
    desktop.PressButton(VoClick::kLeft);
    EXPECT_TRUE(takeScreenshot() != before);
}

TEST_F(EnvelopeGraph, EscapeEndsTheDragOfAPoint) {
    user.DoubleClick(ToScreen(0.5, 0.2));
    desktop.MoveMouse(ToScreen(0.5, 0.2));
    desktop.PressButton(VoClick::kLeft);
    desktop.MoveMouse(ToScreen(0.5, 0.6));
    // Escape must end the drag but not close the window. It doesn't undo the drag either: the
    // point keeps the height of 0.6 that it had reached, and the later moves with the held button
    // are ignored.
    user.Press(kVoKeyEscape);
    EXPECT_TRUE(window->IsWindowVisible());
    desktop.MoveMouse(ToScreen(0.25, 0.8));
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.ProcessEvents();
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.50,0.60 1.00,1.00");
}

TEST_F(EnvelopeGraph, MovesAndDeletesSelectedPoints) {
    SetPoints({{0, 0}, {0.25, 0.5}, {0.5, 0.5}, {0.75, 0.5}, {1, 1}});
    // A drag that starts on an empty place selects the points inside its rectangle, here those at
    // 0.25 and 0.5.
    user.Drag({ToScreen(0.2, 0.9), ToScreen(0.6, 0.3)});
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.25,0.50* 0.50,0.50* 0.75,0.50 1.00,1.00");
    user.Drag({ToScreen(0.25, 0.5), ToScreen(0.35, 0.7)});
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.35,0.70* 0.60,0.70* 0.75,0.50 1.00,1.00");
    // The mouse moves by 0.55, but the right one of the selected points has just 0.15 left before
    // its neighbor at 0.75. Both points move by that amount, so their distance is kept.
    user.Drag({ToScreen(0.35, 0.7), ToScreen(0.9, 0.7)});
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.50,0.70* 0.75,0.70* 0.75,0.50 1.00,1.00")
        << "the selected points stop at the next point";
    user.Drag({ToScreen(0.5, 0.7), ToScreen(0.25, 0.2)}, kVoShiftHeld);
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.49,0.69* 0.74,0.69* 0.75,0.50 1.00,1.00")
        << "Shift makes the drag finer";

    // The rectangle ends at a height of 0.6, below the selected point at 0.74. It adds the point
    // at 0.75 without removing the others from the selection.
    user.Drag({ToScreen(0.9, 0.1), ToScreen(0.7, 0.6)}, kVoShiftHeld);
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.49,0.69* 0.74,0.69* 0.75,0.50* 1.00,1.00")
        << "Shift adds points to the selection";
    // With five points and a minimum of four, one of the three selected points can go. It is the
    // last one, and the other two stay selected.
    graph->minPointCount = 4;
    user.Press(kVoKeyDelete);
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.49,0.69* 0.74,0.69* 1.00,1.00")
        << "the minimal number of points must remain";
    graph->minPointCount = 0;
    user.Drag({ToScreen(0.6, 0.2), ToScreen(2, 2)});
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.49,0.69 0.74,0.69* 1.00,1.00*")
        << "the selection rectangle ends at the edge";
    // Now all points are selected and no minimum applies, so what keeps the end points is that
    // they are end points.
    user.Press('A', kVoControlHeld);
    user.Press(kVoKeyDelete);
    EXPECT_EQ(FormatPoints(), "0.00,0.00* 1.00,1.00*") << "the end points can't be deleted";

    // It is static because the formatter captures nothing and stays in the editor after the test
    // body has ended.
    static double nearest; // the formatted x value that is nearest to 5
    nearest = 0;
    // The axis now has a different range than the envelope, which still goes from 0 to 1. The drag
    // below ends at 0.625 of the width, which is 5 on the axis. One pixel is about 0.04 there, so
    // the tolerance of 0.05 covers the rounding.
    editor->SetRanges({0, 8}, {0, 1});
    editor->SetFormatter(VoAxis::kHorizontal, [](double value, int) {
        nearest = std::abs(value - 5) < std::abs(nearest - 5) ? value : nearest;
        return VoString();
    });
    user.Drag({ToScreen(0.2, 0.9), ToScreen(0.625, 0.3)});
    EXPECT_NEAR(nearest, 5, 0.05) << "the corner of the selection must have the units of the axis";
}

TEST_F(EnvelopeGraph, NeverMovesFixedPoints) {
    SetPoints({{0, 0}, {0.25, 0.5}, {0.5, 0.5}, {1, 1}});
    // With both flags, neither the drag nor the double click below may change this point. A double
    // click would remove a free one.
    ChangePoint(1, [](VoEnvelopePoint& point) { point.flags |= kVoPointFixedX | kVoPointFixedY; });
    user.Drag({ToScreen(0.25, 0.5), ToScreen(0.3, 0.9)});
    user.DoubleClick(ToScreen(0.25, 0.5));
    // The path first runs past the fixed point and then back to the right. The dragged point must
    // wait at 0.25 and follow again, without changing places with the fixed one.
    user.Drag({ToScreen(0.5, 0.5), ToScreen(0.1, 0.5), ToScreen(0.75, 0.25)});
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.25,0.50 0.75,0.25 1.00,1.00")
        << "the dragged point stops at the fixed point and returns";
    // Double clicks beside the graph area insert points between the fixed end points.
    user.DoubleClick({244, 50});
    user.DoubleClick({39, 50});
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.00,0.55 0.25,0.50 0.75,0.25 1.00,0.55 1.00,1.00");
}

TEST_F(EnvelopeGraph, BendsSegments) {
    for (const VoEnvelopeType type :
         {VoEnvelopeType::kMode1, VoEnvelopeType::kMode2, VoEnvelopeType::kMode3}) {
        SetPoints({{0, 0}, {1, 1}});
        ChangePoint(0, [&](VoEnvelopePoint& point) { point.type = type; });
        // The handle for the curvature is in the middle of the segment. Moving it up by 0.2 of the
        // height gives a `c` of about -0.1, so the sign is opposite to the direction of the mouse.
        user.Drag({ToScreen(0.5, 0.5), ToScreen(0.5, 0.7)});
        EXPECT_NEAR(GetPoint(0).c, -0.1, 0.006) << static_cast<int>(type);
        EXPECT_GT(graph->GetData().ValueAt(0.5), 0.51) << "the curve must bend up when the mouse moves up";
    }
    SetPoints({{0, 0}, {1, 1}});
    ChangePoint(0, [&](VoEnvelopePoint& point) { point.type = VoEnvelopeType::kFree1; });
    // This type bends in both directions. The handle moves by a quarter of the segment, which is
    // half the way from the middle to the border, so the values are -0.5 and 0.5.
    user.Drag({ToScreen(0.5, 0.5), ToScreen(0.25, 0.75)});
    EXPECT_NEAR(GetPoint(0).cx, -0.5, 0.01);
    EXPECT_NEAR(GetPoint(0).c, 0.5, 0.01);
    // The handle has moved with the curve, so the double click that resets it must hit the new
    // place.
    user.DoubleClick(ToScreen(0.25, 0.75));
    EXPECT_EQ(GetPoint(0).cx, 0);

    // On a horizontal segment, a vertical drag doesn't change the curvature.
    SetPoints({{0, 0.5}, {1, 0.5}});
    ChangePoint(0, [&](VoEnvelopePoint& point) { point.type = VoEnvelopeType::kFree1; });
    // The horizontal part of the drag still counts: 0.25 of the width gives a `cx` of 0.5. The
    // values of the curve stay at 0.5 because both ends have this height.
    user.Drag({ToScreen(0.5, 0.5), ToScreen(0.75, 0.9)});
    EXPECT_NEAR(GetPoint(0).cx, 0.5, 0.01);
    EXPECT_EQ(GetPoint(0).c, 0);
    EXPECT_EQ(graph->GetData().ValueAt(0.3), 0.5);

    // A vertical segment has no curvature handle, because the handle could cover the points.
    const VoPoint middle = ToScreen(0.5, 0.5) - editor->GetPositionInWindow();
    SetPoints({{0, 0}, {0.5, 0.1}, {0.5, 0.9}, {1, 1}});
    EXPECT_NE(graph->GetCursor(*editor, middle), VoStdCursor::kLink);
    // The same position on a sloped line does show the cursor of the handle, so the check above
    // fails for no other reason than the vertical segment.
    SetPoints({{0, 0}, {1, 1}});
    EXPECT_EQ(graph->GetCursor(*editor, middle), VoStdCursor::kLink);
}

TEST_F(EnvelopeGraph, MovesSegments) {
    SetPoints({{0, 0.1}, {0.5, 0.1}, {1, 0.1}});
    // The segment is grabbed at 0.35 and not in its middle at 0.25, where the handle would bend
    // it. Both of its ends move, and the point at 1 stays.
    user.Drag({ToScreen(0.35, 0.1), ToScreen(0.35, 0.4)});
    EXPECT_EQ(FormatPoints(), "0.00,0.40 0.50,0.40 1.00,0.10");
    user.Drag({ToScreen(0.35, 0.4), ToScreen(0.6, 0.5), ToScreen(0.8, 0.5), ToScreen(0.9, 0.5)});
    EXPECT_EQ(FormatPoints(), "0.00,0.51 0.50,0.51 1.00,0.10")
        << "the segment still follows a mouse that is beside it";

    // Shift and Ctrl both make the drag finer. Ctrl is pressed after the mouse button, because otherwise it
    // draws points.
    const std::pair<std::uint8_t, std::uint8_t> keys[] = {
        {kVoShiftHeld, kVoShiftHeld}, {0, kVoShiftHeld}, {0, kVoControlHeld}};
    for (const auto& [before, after] : keys) {
        SetPoints({{0, 0.5}, {1, 0.5}});
        desktop.SetModifierKeys(before);
        desktop.MoveMouse(ToScreen(0.35, 0.5));
        desktop.PressButton(VoClick::kLeft);
        desktop.SetModifierKeys(after);
        desktop.MoveMouse(ToScreen(0.35, 0.5) - VoPoint{0, 20});
        desktop.ReleaseButton(VoClick::kLeft);
        desktop.SetModifierKeys(0);
        desktop.ProcessEvents();
        // Without a key, 20 pixels would move the segment by about 0.2. With a key it is a
        // hundredth of that.
        EXPECT_NEAR(GetPoint(0).y, 0.502, 1e-9) << int{before} << " " << int{after};
    }
}

TEST_F(EnvelopeGraph, RestoresTheShapeWhenADragReturnsFromTheEdge) {
    SetPoints({{0, 0}, {0.2, 0.8}, {0.4, 0.6}, {1, 1}});
    user.Drag({ToScreen(0.1, 1), ToScreen(0.5, 0.3)});
    // The upper selected point at 0.8 reaches the edge first. When the mouse returns, both points
    // must have their old heights again, so the edge may not reduce their distance for good.
    user.Drag({ToScreen(0.4, 0.6), ToScreen(0.4, 1.2), ToScreen(0.4, 0.6)});
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.20,0.80* 0.40,0.60* 1.00,1.00");

    SetPoints({{0, 0.2}, {1, 0.8}});
    const VoPoint above = ToScreen(0.25, 1.2), onLine = ToScreen(0.25, 0.35);
    // The line has the height 0.35 at x = 0.25, so the drag starts on it. The repeated positions
    // must add nothing: the result depends on where the mouse is, not on the number of its events.
    user.Drag({onLine, above, above, above, onLine, onLine, onLine, onLine, onLine, onLine});
    EXPECT_EQ(FormatPoints(), "0.00,0.20 1.00,0.80");
}

TEST_F(EnvelopeGraph, EndsTheDragWhenThePointIsDeleted) {
    SetPoints({{0, 0}, {0.5, 0.5}, {0.8, 0.5}, {1, 1}});
    desktop.MoveMouse(ToScreen(0.5, 0.5));
    // The left button stays down while the menu deletes the point. The point at 0.8 then takes
    // over index 1, and a drag that went on with this index would move it.
    desktop.PressButton(VoClick::kLeft);
    EXPECT_TRUE(ChooseFromMenu(ToScreen(0.5, 0.5), "Delete"));
    desktop.MoveMouse(ToScreen(0.6, 0.7));
    desktop.ProcessEvents();
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.80,0.50 1.00,1.00")
        << "the next point must not move with the mouse";
}

TEST_F(EnvelopeGraph, ChangesTheSmoothingOfPoints) {
    SetPoints({{0, 0}, {0.25, 0.5}, {0.75, 0.5}, {1, 1}});
    // The handle for the smoothing is beside the point, so the drag starts 7 pixels away from it.
    // A start on the point itself would move the point.
    user.Drag({ToScreen(0.25, 0.5) + VoPoint{7, 0}, ToScreen(0.3125, 0.5)});
    EXPECT_NEAR(GetPoint(1).smoothX1, 0.5, 0.02) << "the drag changes both sides because they are locked";
    EXPECT_EQ(GetPoint(1).smoothX1, GetPoint(1).smoothX2);
    // This assignment replaces all flags. The sides are no longer locked, so the next drag sets
    // one side to 0 and leaves the other.
    ChangePoint(1, [](VoEnvelopePoint& point) { point.flags = kVoPointSelected; });
    user.Drag({ToScreen(0.25, 0.5) - VoPoint{7, 0}, ToScreen(0.25, 0.5)});
    EXPECT_EQ(GetPoint(1).smoothX1, 0);
    EXPECT_GT(GetPoint(1).smoothX2, 0.4);

    desktop.MoveMouse(ToScreen(0.75, 0.5));
    // One notch of the wheel is 120 and changes the smoothing by 0.05, so two notches give 0.1.
    // Point 2 isn't selected, so the wheel changes it alone. After Ctrl+A, a notch back lowers
    // point 1 as well, from 0.5 to 0.45.
    desktop.TurnWheel(240);
    EXPECT_NEAR(GetPoint(2).smoothX1, 0.1, 1e-9);
    EXPECT_EQ(GetPoint(1).smoothX1, 0) << "the wheel must not change other selected points";
    user.Press('A', kVoControlHeld);
    desktop.TurnWheel(-120);
    EXPECT_NEAR(GetPoint(2).smoothX1, 0.05, 1e-9);
    EXPECT_NEAR(GetPoint(1).smoothX2, 0.45, 0.02);
    graph->minPointCount = 4;
    user.DoubleClick(ToScreen(0.25, 0.5));
    EXPECT_EQ(GetPoint(1).smoothX2, 0)
        << "a double click on a point that can't be deleted resets its smoothing";
}

TEST_F(EnvelopeGraph, DrawsAndErasesPointsWithControl) {
    graph->notifiesWhileDragging = false;
    graph->maxPointCount = 4;
    // The second position is two pixels beside the first, so it moves the drawn point instead of
    // adding one. The point at 0.4 is the fourth, and therefore none is added at 0.6.
    user.Drag({ToScreen(0.2, 0.5), ToScreen(0.21, 0.6), ToScreen(0.4, 0.7), ToScreen(0.6, 0.8)},
              kVoControlHeld);
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.21,0.60 0.40,0.70 1.00,1.00")
        << "the maximal number of points is four";
    EXPECT_EQ(changes, 1) << "the change event is sent when the button is released";
    user.Drag({ToScreen(0.3, 0.5), ToScreen(0.4, 0.1)}, kVoControlHeld, VoClick::kRight);
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.21,0.60 1.00,1.00") << "points are erased at any height";
    EXPECT_EQ(changes, 2);
    user.Drag({ToScreen(0.5, 0.5), ToScreen(0.7, 0.1)}, kVoControlHeld, VoClick::kRight);
    EXPECT_EQ(changes, 2) << "no point was erased";
    graph->maxPointCount = 9;
    SetPoints({{0, 0}, {0.3, 0.9}, {0.5, 0.1}, {1, 1}});
    // The drag has just two positions. The points at 0.3 and 0.5 were never under the mouse, but
    // they lie between these positions and are replaced by the new line.
    user.Drag({ToScreen(0.2, 0.5), ToScreen(0.7, 0.6)}, kVoControlHeld);
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.20,0.51 0.70,0.60 1.00,1.00")
        << "points between two mouse events must be replaced, too";
    user.Drag({ToScreen(0.8, 0.5), ToScreen(0.1, 0.6)}, kVoControlHeld, VoClick::kRight);
    EXPECT_EQ(FormatPoints(), "0.00,0.00 1.00,1.00");
    user.Drag({ToScreen(0.21, 0.6)}, kVoControlHeld);
    changes = 2;
    // Without Ctrl, this moves the point that was just drawn. The moves together send one event at
    // the release, so the count goes from 2 to 3.
    user.Drag({ToScreen(0.21, 0.6), ToScreen(0.3, 0.6), ToScreen(0.4, 0.6)});
    EXPECT_EQ(changes, 3);
}

TEST_F(EnvelopeGraph, DrawsACurveWithASlowMouse) {
    // Draws a curve by repeating the mouse moves in `steps`. Returns the number of drawn points.
    const auto draw = [&](VoPoint position, const std::vector<VoPoint>& steps, int repetitions) {
        SetPoints({{0, 0}, {1, 1}});
        std::vector<VoPoint> path = {position};
        while (repetitions-- > 0)
            for (const VoPoint step : steps)
                path.push_back(path.back() + step);
        user.Drag(path, kVoControlHeld);
        // The two end points aren't drawn, so they don't count. Index 1 is the first drawn point
        // from the left, and the returned number is the index of the last one.
        return graph->GetData().points.size() - 2;
    };
    // The mouse moves 41 pixels. Points at 0, 4, 8 and so on up to 40 are eleven, and the last one
    // follows the mouse to pixel 41.
    const std::size_t count = draw(ToScreen(0.2, 0.1), {{1, -1}}, 41);
    EXPECT_EQ(count, 11U) << "a point every four pixels";
    for (std::size_t i = 1; i <= count; ++i)
        EXPECT_NEAR((GetPoint(i).x - 0.2) * 199, (GetPoint(i).y - 0.1) * 99, 1) << "pixels of point " << i;
    EXPECT_NEAR((GetPoint(count).x - 0.2) * 199, 41, 1) << "the curve must end at the mouse";
    // Each repetition moves two pixels ahead, one up and one back. That is one pixel net, so the
    // number of points is the same as for the straight path.
    for (const int direction : {1, -1})
        EXPECT_EQ(draw(ToScreen(0.5, 0.1), {{2 * direction, 0}, {0, -1}, {-direction, 0}}, 41), 11U)
            << "vertical moves and small moves back must keep the drawn points";

    // The start is 18 pixels before the end, so 80 steps run far beyond the graph. The last point
    // must have the x value of the edge and not of the last pixel before it.
    EXPECT_NEAR(GetPoint(draw(ToScreen(0.91, 0.5), {{1, 0}}, 80)).x, 1, 1e-9)
        << "the curve must reach the end";
    draw(ToScreen(0.11, 0.5), {{-1, 0}}, 80);
    EXPECT_NEAR(GetPoint(1).x, 0, 1e-9);
    draw(ToScreen(0, 0), {{1, -1}}, 20);
    EXPECT_NEAR(GetPoint(1).x, 0, 1e-9);
    EXPECT_NEAR(GetPoint(1).y, 0, 1e-9) << "a fade-in must start with silence";
    EXPECT_NEAR(GetPoint(draw(ToScreen(1, 0.5) + VoPoint{4, 0}, {{-1, 0}}, 20)).x, 1, 1e-9);
    // In a zoomed view, hardly any point is exactly at a whole pixel.
    user.Drag({ToScreen(0.2, 1), ToScreen(0.9, 0)}, kVoAltHeld);
    for (const int direction : {1, -1})
        EXPECT_EQ(draw(ToScreen(0.5, 0.5), {{direction, 0}}, 80), 21U);
}

TEST_F(EnvelopeGraph, DrawsASinglePointWhileTheMouseTrembles) {
    const VoPoint start = ToScreen(0.2, 0.1);
    // The mouse stays within three pixels of the start in x, less than the distance between drawn
    // points. So the single point just follows, and the last position decides its height.
    user.Drag(
        {start, start + VoPoint{1, 0}, start + VoPoint{3, -20}, start + VoPoint{-1, -21}, ToScreen(0.2, 0.3)},
        kVoControlHeld);
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.20,0.30 1.00,1.00");
}

TEST_F(EnvelopeGraph, DrawsASecondLineWithinTheTimeOfADoubleClick) {
    desktop.SetModifierKeys(kVoControlHeld);
    for (const int clickCount : {1, 2}) {
        const double y = clickCount == 1 ? 0.9 : 0.5;
        desktop.MoveMouse(ToScreen(0.2, y));
        // The second press is reported as a double click, which would insert or remove a point
        // without Ctrl. Here it must start another line, which replaces the one at 0.9.
        desktop.PressButton(VoClick::kLeft, clickCount);
        desktop.MoveMouse(ToScreen(0.8, y));
        desktop.ReleaseButton(VoClick::kLeft);
    }
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.20,0.51 0.80,0.51 1.00,1.00");
}

TEST_F(EnvelopeGraph, DrawsAndErasesOnlyVisiblePoints) {
    SetPoints({{0, 0}, {0.1, 0.9}, {0.5, 0.1}, {0.9, 0.9}, {1, 1}});
    // Zooms to the x range from 0.2 to 0.8. The position 0.6 is then 0.2 + 0.6 * 0.6 = 0.56, and a
    // mouse beyond the right edge draws at 0.8. The points at 0.1 and 0.9 are outside of the view
    // and must survive both drawing and erasing.
    user.Drag({ToScreen(0.2, 1), ToScreen(0.8, 0)}, kVoAltHeld);
    // The mouse leaves the graph and returns.
    user.Drag({ToScreen(0.5, 0.5), ToScreen(1.2, 0.5), ToScreen(0.6, 0.5)}, kVoControlHeld);
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.10,0.90 0.50,0.51 0.56,0.51 0.80,0.51 0.90,0.90 1.00,1.00");
    user.Drag({ToScreen(0.5, 0.5), ToScreen(1.2, 0.5), ToScreen(-0.2, 0.5)}, kVoControlHeld, VoClick::kRight);
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.10,0.90 0.90,0.90 1.00,1.00");
}

TEST_F(EnvelopeGraph, EndsTheDragIfTheButtonIsReleasedWhileTheGraphIsInvisible) {
    SetPoints({{0, 0}, {0.5, 0.5}, {1, 1}});
    desktop.MoveMouse(ToScreen(0.5, 0.5));
    desktop.PressButton(VoClick::kLeft);
    graph->isVisible = false;
    // The graph is hidden when the button goes up. The next move comes without a button, so it
    // must not continue the old drag when the graph is visible again.
    desktop.ReleaseButton(VoClick::kLeft);
    graph->isVisible = true;
    desktop.MoveMouse(ToScreen(0.6, 0.8));
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.50,0.50 1.00,1.00");
}

TEST_F(EnvelopeGraph, ErasingPointsNeverOpensTheMenu) {
    int menuCount = 0;
    // Would count a menu and close it again, so that an unexpected one can't block the test.
    const DesktopActions actions(desktop, {[&] { ++menuCount, user.Press(kVoKeyEscape); }});
    SetPoints({{0, 0}, {0.3, 0.9}, {0.5, 0.1}, {1, 1}});
    desktop.MoveMouse(ToScreen(0.2, 0.5));
    for (const bool isDoubleClick : {false, true}) { // the second of two quick presses is a double click
        desktop.SetModifierKeys(kVoControlHeld);
        isDoubleClick ? desktop.PressButtonForDoubleClick(VoClick::kRight)
                      : desktop.PressButton(VoClick::kRight);
        desktop.MoveMouse(ToScreen(isDoubleClick ? 0.6 : 0.4, 0.5));
        // Ctrl goes up before the button, so the release alone looks like that of a plain right
        // click, which opens the menu. The drag must remember that it erases.
        desktop.SetModifierKeys(0);
        desktop.ReleaseButton(VoClick::kRight);
        desktop.ProcessEvents();
    }
    EXPECT_EQ(FormatPoints(), "0.00,0.00 1.00,1.00");
    EXPECT_EQ(menuCount, 0);
    // A plain right click does open the menu, which shows that the counter works.
    user.Click(ToScreen(0.5, 0.9), 0, VoClick::kRight);
    EXPECT_EQ(menuCount, 1);
}

TEST_F(EnvelopeGraph, EditsPointsByMenu) {
    SetPoints({{0, 0}, {0.2, 0.5}, {0.4, 0.5}, {0.6, 0.2}, {1, 1}});
    EXPECT_FALSE(ChooseFromMenu(ToScreen(0, 0), "Delete")) << "an end point can't be deleted";
    EXPECT_FALSE(ChooseFromMenu(ToScreen(1, 1), "Free 1")) << "no segment begins at the last point";
    EXPECT_TRUE(ChooseFromMenu(ToScreen(0.2, 0.5), "Free 1"));
    EXPECT_EQ(GetPoint(1).type, VoEnvelopeType::kFree1);
    EXPECT_TRUE(ChooseFromMenu(ToScreen(0.2, 0.5), "Lock sides"));
    // An exact comparison: the menu command must leave no other flag, so opening the menu on a
    // point doesn't select it.
    EXPECT_EQ(GetPoint(1).flags, kVoPointProportional);
    // This position is on the horizontal segment that begins at point 1, 14 pixels beside the
    // point. The type chosen there is stored in point 1.
    EXPECT_FALSE(ChooseFromMenu(ToScreen(0.27, 0.5), "Delete")) << "segments can't be deleted";
    EXPECT_TRUE(ChooseFromMenu(ToScreen(0.27, 0.5), "Smooth 1"));
    EXPECT_EQ(GetPoint(1).type, VoEnvelopeType::kSmooth1);
    EXPECT_TRUE(ChooseFromMenu(ToScreen(0.2, 0.5), "Delete"));
    EXPECT_TRUE(ChooseFromMenu(ToScreen(0.2, 0.8), "Insert point"));
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.20,0.80 0.40,0.50 0.60,0.20 1.00,1.00");

    // The menu of a selected point changes all selected points. "Distribute points" may move them past other
    // points.
    SetPoints({{0, 0}, {0.1, 0.9}, {0.2, 0.8}, {0.3, 0.2}, {0.9, 0.8}, {1, 1}});
    // Selects the points at 0.1, 0.2 and 0.9, but not the low one at 0.3. Distributing them evenly
    // puts the middle one at 0.5, behind the point at 0.3, so the points must be sorted again.
    user.Drag({ToScreen(0.05, 1), ToScreen(0.95, 0.7)});
    EXPECT_FALSE(ChooseFromMenu(ToScreen(0.1, 0.9), "Insert point"));
    EXPECT_TRUE(ChooseFromMenu(ToScreen(0.1, 0.9), "Distribute points"));
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.10,0.90* 0.30,0.20 0.50,0.80* 0.90,0.80* 1.00,1.00");
    EXPECT_TRUE(ChooseFromMenu(ToScreen(0.7, 0.2), "Clear points"));
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.30,0.20 1.00,1.00");
}

TEST_F(EnvelopeGraph, NotifiesOfMenuCommandsWhileAButtonIsHeld) {
    graph->notifiesWhileDragging = false;
    desktop.MoveMouse(ToScreen(0.2, 0.8));
    desktop.PressButton(VoClick::kLeft);
    desktop.ProcessEvents();
    // During a drag, events would wait for the release. A menu command isn't part of the drag, so
    // its event must arrive although the left button is still down.
    EXPECT_TRUE(ChooseFromMenu(ToScreen(0.3, 0.8), "Insert point"));
    EXPECT_EQ(changes, 1);
}

TEST_F(EnvelopeGraph, SelectsAllPointsInAnyOrderOfKeyReleases) {
    editor->SetFocus();
    desktop.SetModifierKeys(kVoControlHeld);
    desktop.PressKey('A');
    // Ctrl is released first, so the command must react to the press of the key and not to its
    // release.
    desktop.SetModifierKeys(0);
    desktop.ReleaseKey('A');
    EXPECT_EQ(FormatPoints(), "0.00,0.00* 1.00,1.00*");
}

TEST_F(EnvelopeGraph, CanBeDestroyedWhileItsMenuIsOpen) {
    SetPoints({{0, 0}, {0.5, 0.5}, {1, 1}});
    // The callback replaces the envelope while the menu is open. The new one also has a point at
    // index 1, which the pending command must not delete. The result is still true, because the
    // item was found and clicked.
    EXPECT_TRUE(ChooseFromMenu(ToScreen(0.5, 0.5), "Delete", [&] {
        SetPoints({{0, 0}, {0.2, 0.2}, {1, 1}});
    }));
    EXPECT_EQ(FormatPoints(), "0.00,0.00 0.20,0.20 1.00,1.00")
        << "the command must not change the new envelope";
    EXPECT_TRUE(ChooseFromMenu(ToScreen(0.2, 0.2), "Delete", [&] { graph.reset(); }));
    // The editor outlives the destroyed graph, so a new one has to be added to it before the next
    // menu can open.
    graph = std::make_unique<VoEnvelopeGraph>();
    SetPoints({{0, 0}, {0.2, 0.2}, {1, 1}});
    editor->AddGraph(*graph);
    desktop.ProcessEvents();
    // This time the window and the editor go first. The graph is still there and keeps its three
    // points, and `editor` must not be used any more.
    EXPECT_TRUE(ChooseFromMenu(ToScreen(0.2, 0.2), "Delete", [&] { window.reset(); }));
    EXPECT_EQ(graph->GetData().points.size(), 3U);
}

TEST_F(EnvelopeGraph, ScalesTheClickableAreaOfPoints) {
    SetPoints({{0, 0}, {0.5, 0.5}, {1, 1}});
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>(2));
    window->SetSize({600, 400});
    desktop.ProcessEvents();
    // ToScreen() is of no use at this scale and size, so the position of the point comes from the
    // axes of the editor.
    const VoPoint corner = VoPoint{desktop.GetWindowRect(*window).left, desktop.GetWindowRect(*window).top} +
                           editor->GetPositionInWindow();
    const VoPoint point = corner + VoPoint{editor->GetAxis(VoAxis::kHorizontal).ToIntegerPixel(0.5),
                                           editor->GetAxis(VoAxis::kVertical).ToIntegerPixel(0.5)};
    // Starts nine pixels to the right of the point and below it, which must still count as a hit
    // at the scale of 2.
    user.Drag({point + VoPoint{9, 9}, point + VoPoint{100, 0}});
    EXPECT_GT(GetPoint(1).x, 0.6);
    EXPECT_EQ(GetPoint(2).y, 1) << "the drag must move the point, not the line";
}

/// A line from corner to corner must look the same at the highest zoom.
TEST_F(EnvelopeGraph, DrawsTheSameLineAtAnyZoom) {
    // The large offset makes this demanding: near 10000, neighboring doubles are about 1.8e-12
    // apart, and at the highest zoom a pixel is only about 1e-10 wide.
    VoEnvelopeData data{.xMin = 10000, .xMax = 10001};
    data.AddEndPoints(0, 1);
    graph->SetData(data);
    graph->acceptsInput = false;
    // The gradient of the filled area would depend on the zoom, because it ends at the baseline.
    graph->fillOpacity = 0;
    editor->SetRanges(graph->GetRangeX(), graph->GetRangeY());
    // Labels with many decimals would cover a part of the graph.
    editor->SetLabelsVisible(VoAxis::kVertical, false);
    desktop.ProcessEvents();
    const VoBitmap unzoomed = desktop.TakeScreenshot(editor->GetGraphArea());
    const VoPoint corner = ToScreen(1, 1);
    // Five pixels are a larger share of the height than of the width, so the line leaves the
    // diagonal during the zoom. It is back on it when both axes have reached their limit, which
    // must happen within these eight drags.
    for (int i = 0; i < 8; ++i) // reaches the highest zoom
        user.Drag({corner, corner + VoPoint{-5, 5}}, kVoAltHeld);
    ASSERT_LT(editor->GetViewRange(VoAxis::kHorizontal).GetExtent(), 2e-8);
    const VoBitmap zoomed = desktop.TakeScreenshot(editor->GetGraphArea());
    // Keeps the largest difference of a single pixel, so a short break in the line can't vanish in
    // an average.
    int difference = 0;
    for (int y = 0; y < unzoomed.GetHeight(); ++y)
        for (int x = 0; x < unzoomed.GetWidth(); ++x)
            difference =
                std::max(difference, std::abs(unzoomed.GetPixel(x, y).green - zoomed.GetPixel(x, y).green));
    EXPECT_LE(difference, 12);
}
