#include "gui/editors/envelope_graph.h"

#include "gui/controls/menu.h"
#include "gui/editors/graph_editor.h"
#include "host/look/host_style.h"
#include "support/desktop_actions.h"
#include "support/gui_test.h"

#include <cmath>
#include <sstream>

namespace {

/// A graph whose area is 200 x 100 pixels with its corner at (41, 5): a pixel is 0.005 wide and 0.01 high.
class EnvelopeGraph : public GuiTest {
protected:
    EnvelopeGraph() {
        SetPoints({{0, 0}, {1, 1}});
        window->Options().autoDetectMinimalSize = false;
        window->SetClientControl(editor);
        editor->SetZoomer(VoAxis::kHorizontal, false);
        editor->SetZoomer(VoAxis::kVertical, false);
        editor->AddGraph(*graph);
        window->SetSize({246, 122});
        window->Show();
        desktop.Settle();
        graph->GetChangeEvent().Connect(listener, [this] { ++changes; });
    }

    /// The first and the last one are ends that don't move sideways.
    void SetPoints(std::initializer_list<VoPointPrecise> places) {
        VoEnvelopeData data;
        for (const VoPointPrecise& place : places)
            data.points.push_back({.x = place.x, .y = place.y});
        data.points.front().flags |= kVoPointFixedX;
        data.points.back().flags |= kVoPointFixedX;
        graph->SetData(data);
    }
    void SetPoint(std::size_t index, const std::function<void(VoEnvelopePoint&)>& change) {
        VoEnvelopeData data = graph->GetData();
        change(data.points[index]);
        graph->SetData(data);
    }
    const VoEnvelopePoint& Point(std::size_t index) const { return graph->GetData().points[index]; }

    static VoPoint At(double x, double y) {
        return {41 + static_cast<int>(x * 199 + 0.5), 104 - static_cast<int>(y * 99 + 0.5)};
    }
    /// Opens the menu there and clicks an entry. False if there is none, or it can't be chosen.
    bool Choose(VoPoint where, const std::string& entry, const std::function<void()>& meanwhile = {}) {
        bool isChosen = false;
        const auto choose = [&] {
            const VoControl& menu = *desktop.GetShownWindows().back();
            for (const VoControlRow& row : menu.GetRows())
                if (row.state.isEnabled && row.text.ToUTF8().starts_with(entry)) {
                    isChosen = true;
                    if (meanwhile)
                        meanwhile();
                    const VoRect place = desktop.GetWindowRect(menu);
                    hands.Click({place.left + row.rectangle.left + 9, place.top + row.rectangle.top + 3});
                    return;
                }
            hands.Press(kVoKeyEscape);
        };
        desktop.MoveMouse(where);
        const DesktopActions actions(desktop, {choose});
        desktop.PressButton(VoClick::kRight);
        desktop.ReleaseButton(VoClick::kRight);
        desktop.Settle();
        return isChosen;
    }
    /// "0.00,0.00 0.50,0.25* 1.00,1.00", where a star marks a selected point.
    std::string Points() const {
        std::ostringstream text;
        text.precision(2);
        text << std::fixed;
        for (const VoEnvelopePoint& point : graph->GetData().points)
            text << (text.tellp() > 0 ? " " : "") << point.x << "," << point.y
                 << (point.flags & kVoPointSelected ? "*" : "");
        return text.str();
    }

    std::unique_ptr<VoWindow> window = MakeWindow();
    std::unique_ptr<VoEnvelopeGraph> graph = std::make_unique<VoEnvelopeGraph>();
    VoGraphEditor* editor = &window->Add<VoGraphEditor>("editor");
    VoEventTarget listener;
    int changes = 0;
};

} // namespace

TEST_F(EnvelopeGraph, IsDrawnByMouse) {
    hands.DoubleClick(At(0.5, 0.2));
    EXPECT_EQ(Points(), "0.00,0.00 0.50,0.20 1.00,1.00");
    hands.Drag({At(0.5, 0.2), At(0.25, 0.8)});
    EXPECT_EQ(Points(), "0.00,0.00 0.25,0.80 1.00,1.00");
    hands.DoubleClick(At(0.75, 0.3));
    hands.Drag({At(0.75, 0.3), At(0.1, 0.3)});
    EXPECT_EQ(Points(), "0.00,0.00 0.25,0.80 0.25,0.30 1.00,1.00") << "points stop at their neighbours";
    hands.Drag({At(0, 0), At(0.5, 0.4)});
    EXPECT_EQ(Points(), "0.00,0.40 0.25,0.80 0.25,0.30 1.00,1.00") << "the ends don't move sideways";
    hands.DoubleClick(At(0.25, 0.8));
    EXPECT_EQ(Points(), "0.00,0.40 0.25,0.30 1.00,1.00");
    EXPECT_GT(changes, 5);
}

TEST_F(EnvelopeGraph, LetsGoOfAPointByEscape) {
    hands.DoubleClick(At(0.5, 0.2));
    desktop.MoveMouse(At(0.5, 0.2));
    desktop.PressButton(VoClick::kLeft);
    desktop.MoveMouse(At(0.5, 0.6));
    hands.Press(kVoKeyEscape);
    EXPECT_TRUE(window->IsWindowVisible());
    desktop.MoveMouse(At(0.25, 0.8));
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.Settle();
    EXPECT_EQ(Points(), "0.00,0.00 0.50,0.60 1.00,1.00");
}

TEST_F(EnvelopeGraph, MovesWhatIsSelected) {
    SetPoints({{0, 0}, {0.25, 0.5}, {0.5, 0.5}, {0.75, 0.5}, {1, 1}});
    hands.Drag({At(0.2, 0.9), At(0.6, 0.3)});
    EXPECT_EQ(Points(), "0.00,0.00 0.25,0.50* 0.50,0.50* 0.75,0.50 1.00,1.00");
    hands.Drag({At(0.25, 0.5), At(0.35, 0.7)});
    EXPECT_EQ(Points(), "0.00,0.00 0.35,0.70* 0.60,0.70* 0.75,0.50 1.00,1.00");
    hands.Drag({At(0.35, 0.7), At(0.9, 0.7)});
    EXPECT_EQ(Points(), "0.00,0.00 0.50,0.70* 0.75,0.70* 0.75,0.50 1.00,1.00") << "stopped by the next one";
    hands.Drag({At(0.5, 0.7), At(0.25, 0.2)}, kVoShiftHeld);
    EXPECT_EQ(Points(), "0.00,0.00 0.49,0.69* 0.74,0.69* 0.75,0.50 1.00,1.00") << "finely";

    hands.Drag({At(0.9, 0.1), At(0.7, 0.6)}, kVoShiftHeld);
    EXPECT_EQ(Points(), "0.00,0.00 0.49,0.69* 0.74,0.69* 0.75,0.50* 1.00,1.00") << "more are selected";
    graph->leastPoints = 4;
    hands.Press(kVoKeyDelete);
    EXPECT_EQ(Points(), "0.00,0.00 0.49,0.69* 0.74,0.69* 1.00,1.00") << "so many there must be";
    graph->leastPoints = 0;
    hands.Drag({At(0.6, 0.2), At(2, 2)});
    EXPECT_EQ(Points(), "0.00,0.00 0.49,0.69 0.74,0.69* 1.00,1.00*") << "to the edge";
    hands.Press('A', kVoControlHeld);
    hands.Press(kVoKeyDelete);
    EXPECT_EQ(Points(), "0.00,0.00* 1.00,1.00*") << "the ends stay";

    static double nearest; // to the fifth second, of all that is written
    nearest = 0;
    editor->SetRanges({0, 8}, {0, 1});
    editor->SetFormatter(VoAxis::kHorizontal, [](double value, int) {
        nearest = std::abs(value - 5) < std::abs(nearest - 5) ? value : nearest;
        return VoString();
    });
    hands.Drag({At(0.2, 0.9), At(0.625, 0.3)});
    EXPECT_NEAR(nearest, 5, 0.05) << "a corner, as the axis counts";
}

TEST_F(EnvelopeGraph, FixedPointsStay) {
    SetPoints({{0, 0}, {0.25, 0.5}, {0.5, 0.5}, {1, 1}});
    SetPoint(1, [](VoEnvelopePoint& point) { point.flags |= kVoPointFixedX | kVoPointFixedY; });
    hands.Drag({At(0.25, 0.5), At(0.3, 0.9)});
    hands.DoubleClick(At(0.25, 0.5));
    hands.Drag({At(0.5, 0.5), At(0.1, 0.5), At(0.75, 0.25)});
    EXPECT_EQ(Points(), "0.00,0.00 0.25,0.50 0.75,0.25 1.00,1.00") << "against the fixed point and back";
    // Beside the area, a new point comes between the ends.
    hands.DoubleClick({244, 50});
    hands.DoubleClick({39, 50});
    EXPECT_EQ(Points(), "0.00,0.00 0.00,0.55 0.25,0.50 0.75,0.25 1.00,0.55 1.00,1.00");
}

TEST_F(EnvelopeGraph, BendsSegments) {
    for (const VoEnvelopeType type :
         {VoEnvelopeType::kMode1, VoEnvelopeType::kMode2, VoEnvelopeType::kMode3}) {
        SetPoints({{0, 0}, {1, 1}});
        SetPoint(0, [&](VoEnvelopePoint& point) { point.type = type; });
        hands.Drag({At(0.5, 0.5), At(0.5, 0.7)});
        EXPECT_NEAR(Point(0).c, -0.1, 0.006) << static_cast<int>(type);
        EXPECT_GT(graph->GetData().ValueAt(0.5), 0.51) << "up, like the mouse";
    }
    SetPoints({{0, 0}, {1, 1}});
    SetPoint(0, [&](VoEnvelopePoint& point) { point.type = VoEnvelopeType::kFree1; });
    hands.Drag({At(0.5, 0.5), At(0.25, 0.75)});
    EXPECT_NEAR(Point(0).cx, -0.5, 0.01);
    EXPECT_NEAR(Point(0).c, 0.5, 0.01);
    hands.DoubleClick(At(0.25, 0.75));
    EXPECT_EQ(Point(0).cx, 0);

    // On a level segment there is no height to bend.
    SetPoints({{0, 0.5}, {1, 0.5}});
    SetPoint(0, [&](VoEnvelopePoint& point) { point.type = VoEnvelopeType::kFree1; });
    hands.Drag({At(0.5, 0.5), At(0.75, 0.9)});
    EXPECT_NEAR(Point(0).cx, 0.5, 0.01);
    EXPECT_EQ(Point(0).c, 0);
    EXPECT_EQ(graph->GetData().ValueAt(0.3), 0.5);

    // The middle of a jump is no handle, which would lie on the points of a low one.
    const VoPoint middle = At(0.5, 0.5) - editor->GetPositionInWindow();
    SetPoints({{0, 0}, {0.5, 0.1}, {0.5, 0.9}, {1, 1}});
    EXPECT_NE(graph->GetCursor(*editor, middle), VoStdCursor::kLink);
    SetPoints({{0, 0}, {1, 1}});
    EXPECT_EQ(graph->GetCursor(*editor, middle), VoStdCursor::kLink);
}

TEST_F(EnvelopeGraph, MovesSegments) {
    SetPoints({{0, 0.1}, {0.5, 0.1}, {1, 0.1}});
    hands.Drag({At(0.35, 0.1), At(0.35, 0.4)});
    EXPECT_EQ(Points(), "0.00,0.40 0.50,0.40 1.00,0.10");
    hands.Drag({At(0.35, 0.4), At(0.6, 0.5), At(0.8, 0.5), At(0.9, 0.5)});
    EXPECT_EQ(Points(), "0.00,0.51 0.50,0.51 1.00,0.10") << "it stays with a mouse that leaves it sideways";

    // Finely with either key. Ctrl paints when it is held before.
    const std::pair<std::uint8_t, std::uint8_t> keys[] = {
        {kVoShiftHeld, kVoShiftHeld}, {0, kVoShiftHeld}, {0, kVoControlHeld}};
    for (const auto& [before, after] : keys) {
        SetPoints({{0, 0.5}, {1, 0.5}});
        desktop.HoldKeys(before);
        desktop.MoveMouse(At(0.35, 0.5));
        desktop.PressButton(VoClick::kLeft);
        desktop.HoldKeys(after);
        desktop.MoveMouse(At(0.35, 0.5) - VoPoint{0, 20});
        desktop.ReleaseButton(VoClick::kLeft);
        desktop.HoldKeys(0);
        desktop.Settle();
        EXPECT_NEAR(Point(0).y, 0.502, 1e-9) << int{before} << " " << int{after};
    }
}

TEST_F(EnvelopeGraph, KeepsShapesThatMeetTheEdge) {
    SetPoints({{0, 0}, {0.2, 0.8}, {0.4, 0.6}, {1, 1}});
    hands.Drag({At(0.1, 1), At(0.5, 0.3)});
    hands.Drag({At(0.4, 0.6), At(0.4, 1.2), At(0.4, 0.6)});
    EXPECT_EQ(Points(), "0.00,0.00 0.20,0.80* 0.40,0.60* 1.00,1.00");

    SetPoints({{0, 0.2}, {1, 0.8}});
    const VoPoint above = At(0.25, 1.2), there = At(0.25, 0.35);
    hands.Drag({there, above, above, above, there, there, there, there, there, there});
    EXPECT_EQ(Points(), "0.00,0.20 1.00,0.80");
}

TEST_F(EnvelopeGraph, LetsGoOfPointsThatAreRemoved) {
    SetPoints({{0, 0}, {0.5, 0.5}, {0.8, 0.5}, {1, 1}});
    desktop.MoveMouse(At(0.5, 0.5));
    desktop.PressButton(VoClick::kLeft);
    EXPECT_TRUE(Choose(At(0.5, 0.5), "Delete"));
    desktop.MoveMouse(At(0.6, 0.7));
    desktop.Settle();
    EXPECT_EQ(Points(), "0.00,0.00 0.80,0.50 1.00,1.00") << "the next one doesn't follow the mouse";
}

TEST_F(EnvelopeGraph, RoundsCorners) {
    SetPoints({{0, 0}, {0.25, 0.5}, {0.75, 0.5}, {1, 1}});
    hands.Drag({At(0.25, 0.5) + VoPoint{7, 0}, At(0.3125, 0.5)});
    EXPECT_NEAR(Point(1).smoothX1, 0.5, 0.02) << "both sides are locked";
    EXPECT_EQ(Point(1).smoothX1, Point(1).smoothX2);
    SetPoint(1, [](VoEnvelopePoint& point) { point.flags = kVoPointSelected; });
    hands.Drag({At(0.25, 0.5) - VoPoint{7, 0}, At(0.25, 0.5)});
    EXPECT_EQ(Point(1).smoothX1, 0);
    EXPECT_GT(Point(1).smoothX2, 0.4);

    desktop.MoveMouse(At(0.75, 0.5));
    desktop.TurnWheel(240);
    EXPECT_NEAR(Point(2).smoothX1, 0.1, 1e-9);
    EXPECT_EQ(Point(1).smoothX1, 0) << "another one is selected";
    hands.Press('A', kVoControlHeld);
    desktop.TurnWheel(-120);
    EXPECT_NEAR(Point(2).smoothX1, 0.05, 1e-9);
    EXPECT_NEAR(Point(1).smoothX2, 0.45, 0.02);
    graph->leastPoints = 4;
    hands.DoubleClick(At(0.25, 0.5));
    EXPECT_EQ(Point(1).smoothX2, 0) << "a point that can't go loses its smoothing";
}

TEST_F(EnvelopeGraph, IsPaintedWithControl) {
    graph->notifiesAtOnce = false;
    graph->mostPoints = 4;
    hands.Drag({At(0.2, 0.5), At(0.21, 0.6), At(0.4, 0.7), At(0.6, 0.8)}, kVoControlHeld);
    EXPECT_EQ(Points(), "0.00,0.00 0.21,0.60 0.40,0.70 1.00,1.00") << "at most four";
    EXPECT_EQ(changes, 1) << "when the button was released";
    hands.Drag({At(0.3, 0.5), At(0.4, 0.1)}, kVoControlHeld, VoClick::kRight);
    EXPECT_EQ(Points(), "0.00,0.00 0.21,0.60 1.00,1.00") << "whatever the height";
    EXPECT_EQ(changes, 2);
    hands.Drag({At(0.5, 0.5), At(0.7, 0.1)}, kVoControlHeld, VoClick::kRight);
    EXPECT_EQ(changes, 2) << "nothing was there";
    graph->mostPoints = 9;
    SetPoints({{0, 0}, {0.3, 0.9}, {0.5, 0.1}, {1, 1}});
    hands.Drag({At(0.2, 0.5), At(0.7, 0.6)}, kVoControlHeld);
    EXPECT_EQ(Points(), "0.00,0.00 0.20,0.51 0.70,0.60 1.00,1.00") << "also where a quick mouse has passed";
    hands.Drag({At(0.8, 0.5), At(0.1, 0.6)}, kVoControlHeld, VoClick::kRight);
    EXPECT_EQ(Points(), "0.00,0.00 1.00,1.00");
    hands.Drag({At(0.21, 0.6)}, kVoControlHeld);
    changes = 2;
    hands.Drag({At(0.21, 0.6), At(0.3, 0.6), At(0.4, 0.6)});
    EXPECT_EQ(changes, 3);
}

TEST_F(EnvelopeGraph, IsWipedWithoutAMenuWhicheverIsLetGoFirst) {
    int menus = 0;
    const DesktopActions actions(desktop, {[&] { ++menus, hands.Press(kVoKeyEscape); }});
    SetPoints({{0, 0}, {0.3, 0.9}, {0.5, 0.1}, {1, 1}});
    desktop.MoveMouse(At(0.2, 0.5));
    for (const bool isSecond : {false, true}) { // of two quick strokes
        desktop.HoldKeys(kVoControlHeld);
        isSecond ? desktop.DoubleClickButton(VoClick::kRight) : desktop.PressButton(VoClick::kRight);
        desktop.MoveMouse(At(isSecond ? 0.6 : 0.4, 0.5));
        desktop.HoldKeys(0);
        desktop.ReleaseButton(VoClick::kRight);
        desktop.Settle();
    }
    EXPECT_EQ(Points(), "0.00,0.00 1.00,1.00");
    EXPECT_EQ(menus, 0);
    hands.Click(At(0.5, 0.9), 0, VoClick::kRight);
    EXPECT_EQ(menus, 1);
}

TEST_F(EnvelopeGraph, HasMenus) {
    SetPoints({{0, 0}, {0.2, 0.5}, {0.4, 0.5}, {0.6, 0.2}, {1, 1}});
    EXPECT_FALSE(Choose(At(0, 0), "Delete")) << "an end";
    EXPECT_FALSE(Choose(At(1, 1), "Free 1")) << "no segment begins there";
    EXPECT_TRUE(Choose(At(0.2, 0.5), "Free 1"));
    EXPECT_EQ(Point(1).type, VoEnvelopeType::kFree1);
    EXPECT_TRUE(Choose(At(0.2, 0.5), "Lock sides"));
    EXPECT_EQ(Point(1).flags, kVoPointProportional);
    EXPECT_FALSE(Choose(At(0.27, 0.5), "Delete")) << "a segment";
    EXPECT_TRUE(Choose(At(0.27, 0.5), "Smooth 1"));
    EXPECT_EQ(Point(1).type, VoEnvelopeType::kSmooth1);
    EXPECT_TRUE(Choose(At(0.2, 0.5), "Delete"));
    EXPECT_TRUE(Choose(At(0.2, 0.8), "Insert point"));
    EXPECT_EQ(Points(), "0.00,0.00 0.20,0.80 0.40,0.50 0.60,0.20 1.00,1.00");

    // The menu of a selection is for all of it. Points may be distributed past others.
    SetPoints({{0, 0}, {0.1, 0.9}, {0.2, 0.8}, {0.3, 0.2}, {0.9, 0.8}, {1, 1}});
    hands.Drag({At(0.05, 1), At(0.95, 0.7)});
    EXPECT_FALSE(Choose(At(0.1, 0.9), "Insert point"));
    EXPECT_TRUE(Choose(At(0.1, 0.9), "Distribute points"));
    EXPECT_EQ(Points(), "0.00,0.00 0.10,0.90* 0.30,0.20 0.50,0.80* 0.90,0.80* 1.00,1.00");
    EXPECT_TRUE(Choose(At(0.7, 0.2), "Clear points"));
    EXPECT_EQ(Points(), "0.00,0.00 0.30,0.20 1.00,1.00");
}

TEST_F(EnvelopeGraph, TellsOfWhatAMenuChangesWhileAButtonIsHeld) {
    graph->notifiesAtOnce = false;
    desktop.MoveMouse(At(0.2, 0.8));
    desktop.PressButton(VoClick::kLeft);
    desktop.Settle();
    EXPECT_TRUE(Choose(At(0.3, 0.8), "Insert point"));
    EXPECT_EQ(changes, 1);
}

TEST_F(EnvelopeGraph, SelectsAllWhicheverKeyIsLetGoFirst) {
    editor->SetFocus();
    desktop.HoldKeys(kVoControlHeld);
    desktop.PressKey('A');
    desktop.HoldKeys(0);
    desktop.ReleaseKey('A');
    EXPECT_EQ(Points(), "0.00,0.00* 1.00,1.00*");
}

TEST_F(EnvelopeGraph, MayEndWhileItsMenuIsOpen) {
    SetPoints({{0, 0}, {0.5, 0.5}, {1, 1}});
    EXPECT_TRUE(Choose(At(0.5, 0.5), "Delete", [&] { SetPoints({{0, 0}, {0.2, 0.2}, {1, 1}}); }));
    EXPECT_EQ(Points(), "0.00,0.00 0.20,0.20 1.00,1.00") << "the menu was for another envelope";
    EXPECT_TRUE(Choose(At(0.2, 0.2), "Delete", [&] { graph.reset(); }));
    graph = std::make_unique<VoEnvelopeGraph>();
    SetPoints({{0, 0}, {0.2, 0.2}, {1, 1}});
    editor->AddGraph(*graph);
    desktop.Settle();
    EXPECT_TRUE(Choose(At(0.2, 0.2), "Delete", [&] { window.reset(); }));
    EXPECT_EQ(graph->GetData().points.size(), 3U);
}

TEST_F(EnvelopeGraph, HasPointsAsLargeAsTheScreenWantsThem) {
    SetPoints({{0, 0}, {0.5, 0.5}, {1, 1}});
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>(2));
    window->SetSize({600, 400});
    desktop.Settle();
    const VoPoint corner = VoPoint{desktop.GetWindowRect(*window).left, desktop.GetWindowRect(*window).top} +
                           editor->GetPositionInWindow();
    const VoPoint point = corner + VoPoint{editor->GetAxis(VoAxis::kHorizontal).ToWholePixel(0.5),
                                           editor->GetAxis(VoAxis::kVertical).ToWholePixel(0.5)};
    hands.Drag({point + VoPoint{9, 9}, point + VoPoint{100, 0}});
    EXPECT_GT(Point(1).x, 0.6);
    EXPECT_EQ(Point(2).y, 1) << "the line stays";
}

/// A line from corner to corner looks the same from near.
TEST_F(EnvelopeGraph, IsDrawnRightAtAnyZoom) {
    VoEnvelopeData data{.xMin = 10000, .xMax = 10001};
    data.AddEndPoints(0, 1);
    graph->SetData(data);
    graph->takesInput = false;
    graph->fillOpacity = 0; // it fades towards the baseline, which is far away then
    editor->SetRanges(graph->GetRangeX(), graph->GetRangeY());
    editor->SetLabels(VoAxis::kVertical, false); // numbers with so many decimals reach into the graph
    desktop.Settle();
    const VoBitmap far = desktop.TakePicture(editor->GetGraphArea());
    const VoPoint corner = At(1, 1);
    for (int i = 0; i < 8; ++i) // as near as can be
        hands.Drag({corner, corner + VoPoint{-5, 5}}, kVoAltHeld);
    ASSERT_LT(editor->GetVisible(VoAxis::kHorizontal).GetExtent(), 2e-8);
    const VoBitmap near = desktop.TakePicture(editor->GetGraphArea());
    int difference = 0;
    for (int y = 0; y < far.GetHeight(); ++y)
        for (int x = 0; x < far.GetWidth(); ++x)
            difference = std::max(difference, std::abs(far.GetPixel(x, y).green - near.GetPixel(x, y).green));
    EXPECT_LE(difference, 12);
}
