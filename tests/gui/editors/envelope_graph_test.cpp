#include "gui/editors/envelope_graph.h"

#include "gui/editors/envelope_editor.h"
#include "gui/editors/graph_editor.h"
#include "support/desktop_actions.h"
#include "support/gui_test.h"

#include <sstream>

namespace {

/// A graph whose area is 200 x 100 pixels with its corner at (41, 5): a pixel is 0.005 wide and 0.01 high.
class EnvelopeGraph : public GuiTest {
protected:
    EnvelopeGraph() {
        VoEnvelopeData data;
        data.AddEndPoints(0, 1);
        graph.SetData(data);
        window->Options().autoDetectMinimalSize = false;
        window->SetClientControl(&editor);
        editor.SetZoomer(VoAxis::kHorizontal, false);
        editor.SetZoomer(VoAxis::kVertical, false);
        editor.AddGraph(graph);
        window->SetSize({246, 122});
        window->Show();
        desktop.Settle();
        graph.GetChangeEvent().Connect(listener, [this] { ++changes; });
    }

    static VoPoint At(double x, double y) {
        return {41 + static_cast<int>(x * 199 + 0.5), 104 - static_cast<int>(y * 99 + 0.5)};
    }
    void Drag(VoPoint from, VoPoint to, std::uint8_t keys = 0) {
        desktop.HoldKeys(keys);
        desktop.MoveMouse(from);
        desktop.PressButton(VoClick::kLeft);
        desktop.MoveMouse(to);
        desktop.ReleaseButton(VoClick::kLeft);
        desktop.HoldKeys(0);
        desktop.Settle();
    }
    void DoubleClick(VoPoint place) {
        desktop.MoveMouse(place);
        desktop.DoubleClickButton(VoClick::kLeft);
        desktop.ReleaseButton(VoClick::kLeft);
        desktop.Settle();
    }
    /// "0.00,0.00 0.50,0.25* 1.00,1.00", where a star marks a selected point.
    std::string Points() const {
        std::ostringstream text;
        text.precision(2);
        text << std::fixed;
        for (const VoEnvelopePoint& point : graph.GetData().points)
            text << (text.tellp() > 0 ? " " : "") << point.x << "," << point.y
                 << (point.flags & kVoPointSelected ? "*" : "");
        return text.str();
    }

    std::unique_ptr<VoWindow> window = MakeWindow();
    VoEnvelopeGraph graph;
    VoGraphEditor& editor = window->Add<VoGraphEditor>("editor");
    VoEventTarget listener;
    int changes = 0;
};

} // namespace

TEST_F(EnvelopeGraph, IsDrawnByMouse) {
    DoubleClick(At(0.5, 0.2));
    EXPECT_EQ(Points(), "0.00,0.00 0.50,0.20 1.00,1.00");
    Drag(At(0.5, 0.2), At(0.25, 0.8));
    EXPECT_EQ(Points(), "0.00,0.00 0.25,0.80 1.00,1.00");
    DoubleClick(At(0.75, 0.3));
    Drag(At(0.75, 0.3), At(0.1, 0.3));
    EXPECT_EQ(Points(), "0.00,0.00 0.25,0.80 0.25,0.30 1.00,1.00") << "points stop at their neighbours";
    Drag(At(0, 0), At(0.5, 0.4));
    EXPECT_EQ(Points(), "0.00,0.40 0.25,0.80 0.25,0.30 1.00,1.00") << "the ends don't move sideways";
    DoubleClick(At(0.25, 0.8));
    EXPECT_EQ(Points(), "0.00,0.40 0.25,0.30 1.00,1.00");
    EXPECT_GT(changes, 5);
}
