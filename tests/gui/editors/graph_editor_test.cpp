/*
 * Drives a VoGraphEditor with simulated mouse, wheel and key input, and compares its view ranges,
 * screenshots and axis labels with expected values. The fixture builds an editor of known size, so
 * pixels translate into values by hand: column x stands for (x - 41) / 199 of the view, and row y
 * for (104 - y) / 99. Several tests add a small graph that records the input reaching it, which
 * shows what the editor keeps for itself. Such graphs are locals, so they die before the editor.
 */
#include "gui/controls/button.h"
#include "gui/editors/axis_renderer.h"
#include "gui/editors/graph_editor.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "gui/editors/simple_graphs.h"
#include "support/gui_test.h"
#include "support/pixels.h"

#include <cmath>

namespace {

/// An editor whose graph area has 200 x 100 pixels and starts at (41, 5).
class GraphEditor : public GuiTest {
protected:
    GraphEditor() {
        window->GetOptions().autoDetectMinimalSize = false;
        window->SetClientControl(&editor);
        editor.SetZoomerVisible(VoAxis::kHorizontal, false);
        editor.SetZoomerVisible(VoAxis::kVertical, false);
        window->SetSize({246, 122});
        window->Show();
        desktop.ProcessEvents();
    }
    // Repaints explicitly, because a graph can change without being given the editor, and
    // processes events so that the paint is done before the screenshot.
    VoBitmap DrawArea() {
        editor.Repaint();
        desktop.ProcessEvents();
        return desktop.TakeScreenshot(editor.GetGraphArea());
    }
    std::string FormatView() const {
        const VoValueRange& x = editor.GetViewRange(VoAxis::kHorizontal);
        const VoValueRange& y = editor.GetViewRange(VoAxis::kVertical);
        return VoFormat("{0;.2} {1;.2} {2;.2} {3;.2}", x.first, x.last, y.first, y.last).ToUTF8();
    }

    // Must stay above `editor`, whose initializer adds the editor to this window.
    std::unique_ptr<VoWindow> window = MakeWindow();
    VoGraphEditor& editor = window->Add<VoGraphEditor>("editor");
};

} // namespace

TEST_F(GraphEditor, ZoomsAndScrollsItsView) {
    EXPECT_EQ(editor.GetGraphArea(), (VoRect{41, 5, 240, 104}));
    // Columns 91 and 190 become 50 / 199 = 0.25 and 149 / 199 = 0.75, and rows 79 and 29 become 25
    // / 99 = 0.25 and 75 / 99 = 0.76.
    user.Drag({{190, 29}, {91, 79}}, kVoAltHeld); // the rectangle may be dragged from right to left
    EXPECT_EQ(FormatView(), "0.25 0.75 0.25 0.76");
    // With Control held as well, the drag moves the view instead of zooming. 40 of 199 pixels in a
    // view of extent 0.5 are 0.1, and the range goes down because the content follows the mouse.
    user.Drag({{100, 50}, {140, 50}}, kVoAltHeld | kVoControlHeld);
    EXPECT_EQ(FormatView(), "0.15 0.65 0.25 0.76");
    desktop.TurnWheel(-120);
    desktop.TurnWheel(-120);
    EXPECT_EQ(FormatView(), "0.00 1.00 0.00 1.00");
    // A notch halves the extent around the middle of the view. The mouse at (140, 50) has no
    // influence, or the vertical range would start at 0.27.
    desktop.TurnWheel(120);
    EXPECT_EQ(FormatView(), "0.25 0.75 0.25 0.75");
    user.Press(kVoKeyUp);
    EXPECT_EQ(FormatView(), "0.25 0.75 0.33 0.83") << "the up arrow key scrolls to larger values";
    // Movement of 2 x 1 pixels counts as a click. In the next drag, a single pixel in y must leave
    // the vertical range alone.
    user.Drag({{100, 50}, {102, 49}}, kVoAltHeld);
    EXPECT_EQ(FormatView(), "0.25 0.75 0.33 0.83") << "a click must not zoom";
    user.Drag({{100, 50}, {140, 49}}, kVoAltHeld);
    EXPECT_EQ(FormatView(), "0.40 0.50 0.33 0.83") << "a horizontal drag zooms only the horizontal axis";
    // Each drag keeps 4 of 199 pixels, about a fiftieth of the extent. From 0.1, the fifth one
    // would already fall to 3e-10, so the limit of 1e-8 has to stop it.
    for (int i = 0; i < 6; ++i)
        user.Drag({{100, 50}, {104, 54}}, kVoAltHeld);
    EXPECT_NEAR(editor.GetViewRange(VoAxis::kHorizontal).GetExtent(), 1e-8, 1e-12) << "the highest zoom";
    desktop.TakeScreenshot({0, 0, 245, 121});
    editor.SetRanges({0, 1}, {0, 1});
    user.Drag({{190, 29}, {500, 500}}, kVoAltHeld);
    EXPECT_EQ(FormatView(), "0.75 1.00 0.00 0.76") << "the rectangle ends at the edge of the graph";
}

TEST_F(GraphEditor, PassesNoViewGesturesToItsGraphs) {
    struct Graph : VoGraph {
        bool HandleMouse(VoGraphEditor&, const VoInputEvent& event) override {
            // The comparison relies on the press kinds coming first in VoInputKind, up to
            // kMiddlePress. Kinds other than presses, left double clicks and moves, such as
            // releases, become "r".
            events += event.kind <= VoInputKind::kMiddlePress || event.kind == VoInputKind::kLeftDoubleClick
                          ? "p"
                      : event.kind == VoInputKind::kMouseMove ? "m"
                                                              : "r";
            return true;
        }
        std::string events;
    } graph;
    editor.AddGraph(graph);
    // Starts outside and clears the record only then, so that "mpmr" means the move to `from`, the
    // press, the move to `to` and the release.
    const auto drag = [&](VoPoint from, VoPoint to, bool isDouble) {
        desktop.MoveMouse({1, 1}); // outside of the graph area
        graph.events.clear();
        desktop.MoveMouse(from);
        isDouble ? desktop.PressButtonForDoubleClick(VoClick::kLeft) : desktop.PressButton(VoClick::kLeft);
        desktop.MoveMouse(to);
        desktop.ReleaseButton(VoClick::kLeft);
        desktop.ProcessEvents();
        return graph.events;
    };
    EXPECT_EQ(drag({100, 50}, {1, 50}, false), "mpmr") << "a drag may leave the graph";
    EXPECT_EQ(drag({36, 100}, {100, 50}, false), "m")
        << "a drag that begins on an axis label isn't for the graph";
    EXPECT_EQ(drag({100, 115}, {100, 50}, true), "m");

    // The second of two quick presses arrives as a double click. It must change the view, too.
    editor.SetRanges({0, 1}, {0, 1});
    // The graph accepts the wheel, too, so this notch must not zoom. Otherwise the extent below
    // would be 0.25 instead of 0.5, and the drag of 40 pixels would shift the view by 0.05 instead
    // of 0.1.
    desktop.TurnWheel(120);
    user.Drag({{190, 29}, {91, 79}}, kVoAltHeld);
    desktop.SetModifierKeys(kVoAltHeld | kVoControlHeld);
    const double first = editor.GetViewRange(VoAxis::kHorizontal).first;
    const std::string receivedEvents = drag({100, 50}, {140, 50}, true);
    EXPECT_EQ(receivedEvents.find('p'), std::string::npos);
    EXPECT_NEAR(editor.GetViewRange(VoAxis::kHorizontal).first, first - 0.1, 0.01);
}

TEST_F(GraphEditor, ContinuesZoomingWhenAPointComesUnderTheMouse) {
    struct Graph : VoGraph {
        bool HandleMouse(VoGraphEditor&, const VoInputEvent& event) override {
            notches += event.GetWheelNotches();
            return isUnderMouse && event.kind == VoInputKind::kWheel;
        }
        bool isUnderMouse = false;
        int notches = 0;
    } graph;
    editor.AddGraph(graph);
    desktop.MoveMouse({100, 50});
    desktop.TurnWheel(120);
    graph.isUnderMouse = true;
    graph.notches = 0;
    desktop.MoveMouse({101, 50}); // turning the wheel often moves the mouse a little
    desktop.TurnWheel(120);
    EXPECT_EQ(graph.notches, 0);
    EXPECT_EQ(FormatView(), "0.38 0.62 0.38 0.62");
    // A way of 20 pixels ends the zoom gesture, while the single pixel above doesn't.
    desktop.MoveMouse({120, 50});
    desktop.MoveMouse({100, 50});
    desktop.TurnWheel(120);
    EXPECT_EQ(graph.notches, 1) << "after leaving the point and returning, the wheel is for the point";
}

TEST_F(GraphEditor, PassesInputToExistingGraphsOnly) {
    struct Graph : VoGraph {
        VoValueRange GetRangeX() const override { return {10, 20}; }
        bool HandleMouse(VoGraphEditor&, const VoInputEvent& event) override {
            presses += event.kind == VoInputKind::kLeftPress;
            return event.kind == VoInputKind::kLeftPress;
        }
        bool SaveState(VoXMLItem& state) const override {
            state.SetInteger("presses", presses);
            return true;
        }
        void LoadState(const VoXMLItem& state) override { presses = state.GetInteger("presses", 0); }
        int presses = 0;
    };
    auto first = std::make_unique<Graph>();
    Graph second;
    second.acceptsInput = false;
    editor.AddGraph(*first);
    editor.AddGraph(second);
    EXPECT_EQ(editor.GetRange(VoAxis::kHorizontal).last, 20) << "the first graph determines the range";
    user.Drag({{100, 50}, {100, 50}});
    EXPECT_EQ(first->presses, 1);
    EXPECT_EQ(second.presses, 0);
    VoXMLItem state("state");
    editor.SaveState(state);
    first->presses = 5;
    editor.LoadState(state);
    EXPECT_EQ(first->presses, 1);
    // Destroying the graph must also remove it from the editor, which would otherwise pass the
    // next press to a dangling pointer.
    first.reset();
    second.acceptsInput = true;
    user.Drag({{100, 50}, {100, 50}});
    EXPECT_EQ(second.presses, 1);
}

TEST_F(GraphEditor, LimitsPixelPositionsOfExtremeValues) {
    // The value 1 lies 0.5 / 1e-8 * 100 = 5e9 pixels away, more than an int can hold, so the
    // position is limited to 65536. A NaN has no int value at all, and the empty range and the
    // single pixel would lead to a division by zero.
    const VoGraphAxis axis({0.5, 0.5 + 1e-8}, 0, 100);
    EXPECT_EQ(axis.ToIntegerPixel(1), 1 << 16);
    EXPECT_EQ(axis.ToIntegerPixel(std::nan("")), 0);
    EXPECT_EQ(VoGraphAxis({1, 1}, 0, 100).ToIntegerPixel(1), 0) << "the range is empty";
    EXPECT_EQ(VoGraphAxis({0, 1}, 5, 5).ToValue(5), 0) << "the area has only one pixel";
}

TEST_F(GraphEditor, DrawsBarsFromTheirBaseline) {
    VoBarGraph graph({-1, 1});
    editor.AddGraph(graph);
    // Returns the first and the last row of each bar. Finds them by comparison with a graph without bars.
    const auto getBarRows = [&](VoVector<double> values) {
        graph.SetValues({});
        const VoBitmap empty = DrawArea();
        graph.SetValues(values);
        const VoBitmap full = DrawArea();
        std::string rows;
        for (std::size_t i = 0; i < values.size(); ++i) {
            const int x = static_cast<int>((200 * i + 100) / values.size());
            int first = 0, last = 99;
            // A column without a bar ends with first = 100 and last = 99. The condition `last >=
            // first` then keeps the second loop from running past the top.
            while (first < 100 && full.GetPixel(x, first) == empty.GetPixel(x, first))
                ++first;
            while (last >= first && full.GetPixel(x, last) == empty.GetPixel(x, last))
                --last;
            rows += std::to_string(first) + "-" + std::to_string(last) + " ";
        }
        return rows;
    };
    // The range of 2 covers 100 rows, so 0.5 is 25 rows above or below the baseline at row 49. The
    // values 0 and 0.015 still get one row.
    EXPECT_EQ(getBarRows({0, 0.5, -0.5, 0.015}), "49-49 24-49 49-74 49-49 ");
    EXPECT_EQ(getBarRows(VoVector<double>(51)).substr(0, 7), "100-99 ")
        << "bars that are too narrow aren't drawn";
}

TEST_F(GraphEditor, AxesShowAsManyLabelsAsFit) {
    // Each character is 8 pixels wide, including its spacing.
    const auto getVisibleLabels = [&](const VoAxisRenderer& renderer, int width) {
        std::string text;
        const VoScopedDrawer drawer(editor);
        int end = -100;
        for (const VoVisibleAxisMark& mark :
             renderer.Layout(*drawer, {0, 0, width - 1, 20}, VoAxis::kHorizontal, 10)) {
            EXPECT_GE(mark.labelRect.left - end, 10);
            end = mark.labelRect.right;
            text += mark.mark->label->GetText().ToUTF8() + " ";
        }
        return text;
    };
    // 10k is missing although it comes before 20k, so the layout doesn't just keep labels from
    // left to right. With 30 pixels, only the last label is left.
    EXPECT_EQ(getVisibleLabels(VoAxisRendererFrequencyLog(), 400), "20 50 100 200 500 1k 2k 5k 20k ");
    EXPECT_EQ(getVisibleLabels(VoAxisRendererFrequencyLog(), 160), "20 500 2k 20k ");
    EXPECT_EQ(getVisibleLabels(VoAxisRendererFrequencyLog(), 30), "20k ");
    EXPECT_EQ(getVisibleLabels(VoAxisRendererVolumedBValues(-24, 24, 12), 400),
              "-24 dB -12 dB 0 dB 12 dB 24 dB ");
    EXPECT_EQ(getVisibleLabels(VoAxisRendererVolumedB(0), 300).substr(0, 8), "silence ");
}

TEST_F(GraphEditor, ShowsTheValuesUnderTheMouseExceptOverButtons) {
    editor.SetReadOutVisible(true);
    VoButton& button = editor.Add<VoButton>("button", VoContentDataRef("A"));
    button.SetManualPosition({60, 20});
    button.SetSize({20, 20});
    window->UpdateLayout();
    // The picture starts right of the button, so that a change of the button's look under the
    // mouse makes no difference.
    const auto takeScreenshot = [&](VoPoint mouse) {
        desktop.MoveMouse(mouse);
        return GetPixels(desktop.TakeScreenshot({81, 6, 239, 103}));
    };
    const VoPoint position = button.GetPositionInWindow() + VoPoint{2, 2};
    const auto withoutReadOut = takeScreenshot({5, 60});
    EXPECT_TRUE(takeScreenshot({90, 60}) != withoutReadOut);
    EXPECT_TRUE(takeScreenshot(position) == withoutReadOut);
    desktop.MoveMouse({90, 60});
    desktop.MoveMouseOutsideWindows();
    EXPECT_TRUE(GetPixels(desktop.TakeScreenshot({81, 6, 239, 103})) == withoutReadOut);
}

TEST_F(GraphEditor, OmitsAxisNumbersThatTouchOrRepeat) {
    // Counts the columns of pixels that contain text below the middle of the graph. The labels at the ends of
    // the axis don't count.
    const auto countInkedColumns = [&](VoGraphEditor::Formatter format) {
        editor.SetFormatter(VoAxis::kHorizontal, format);
        editor.Repaint();
        desktop.ProcessEvents();
        const VoBitmap band = desktop.TakeScreenshot({110, 107, 170, 119});
        int columns = 0;
        for (int x = 0; x < band.GetWidth(); ++x)
            for (int y = 0; y < band.GetHeight(); ++y)
                if (band.GetPixel(x, y) != band.GetPixel(0, 0)) {
                    ++columns;
                    break;
                }
        return columns;
    };
    // Scales 0, 0.5 and 1 to 0, 0.45 and 0.9. Without decimals, the first two would both read 0,
    // so the editor has to ask for more.
    constexpr auto kRounded = [](double value, int extraDecimals) {
        return VoString::FromDouble(value * 0.9, extraDecimals);
    };
    EXPECT_GT(countInkedColumns(kRounded), 0) << "more decimals make the labels different";
    EXPECT_EQ(countInkedColumns([](double, int) { return VoString("HH"); }), 0) << "equal labels are omitted";
    // Each label has 8 characters and takes 64 pixels. Three of them would leave just 8 of the 200
    // pixels for two gaps.
    EXPECT_EQ(
        countInkedColumns([](double value, int) { return VoFormat("HHHHHHH{0}", VoRound<int>(value * 9)); }),
        0)
        << "the labels at the ends fill the whole axis";
    // Labels grow from 1 character at the left end to 7 at the right. The one in the middle has 1
    // + 3 = 4, about 32 columns.
    constexpr auto kLonger = [](double value, int) {
        VoString text;
        text.AppendRepeated(u'H', 1 + VoRound<int>(value * 6));
        return text;
    };
    EXPECT_GT(countInkedColumns(kLonger), 20)
        << "if two labels don't fit between the ends, one is shown in the middle";
    editor.SetFormatter(VoAxis::kHorizontal, nullptr);
    EXPECT_EQ(editor.FormatValue(VoAxis::kHorizontal, 0.257), "26%");
}

TEST_F(GraphEditor, LimitsTheNumberOfAxisLabels) {
    // The lambda captures nothing and so counts in a static variable, which is reset in case the
    // test runs again in the same process.
    static int count;
    count = 0;
    VoGraphEditor& wide = editor.Add<VoGraphEditor>("wide");
    wide.GetOptions().isAutoSized = false;
    wide.SetFormatter(VoAxis::kHorizontal, [](double value, int extraDecimals) {
        ++count;
        return VoString::FromDouble(value, extraDecimals);
    });
    wide.SetSize({1'000'000, 100});
    window->UpdateLayout();
    desktop.ProcessEvents();
    EXPECT_GT(wide.GetGraphArea().GetWidth(), 900'000);
    EXPECT_GT(count, 0);
    EXPECT_LT(count, 10'000);
}
