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

/// An editor whose graph area is 200 x 100 pixels, with its corner at 41, 5.
class GraphEditor : public GuiTest {
protected:
    GraphEditor() {
        window->Options().autoDetectMinimalSize = false;
        window->SetClientControl(&editor);
        editor.SetZoomer(VoAxis::kHorizontal, false);
        editor.SetZoomer(VoAxis::kVertical, false);
        window->SetSize({246, 122});
        window->Show();
        desktop.Settle();
    }
    VoBitmap DrawArea() {
        editor.Repaint();
        desktop.Settle();
        return desktop.TakePicture(editor.GetGraphArea());
    }
    std::string View() const {
        const VoSpan& x = editor.GetVisible(VoAxis::kHorizontal);
        const VoSpan& y = editor.GetVisible(VoAxis::kVertical);
        return VoFormat("{0;.2} {1;.2} {2;.2} {3;.2}", x.first, x.last, y.first, y.last).ToUTF8();
    }

    std::unique_ptr<VoWindow> window = MakeWindow();
    VoGraphEditor& editor = window->Add<VoGraphEditor>("editor");
};

} // namespace

TEST_F(GraphEditor, EnlargesAndMovesItsView) {
    EXPECT_EQ(editor.GetGraphArea(), (VoRect{41, 5, 240, 104}));
    hands.Drag({{190, 29}, {91, 79}}, kVoAltHeld); // from the right to the left
    EXPECT_EQ(View(), "0.25 0.75 0.25 0.76");
    hands.Drag({{100, 50}, {140, 50}}, kVoAltHeld | kVoControlHeld);
    EXPECT_EQ(View(), "0.15 0.65 0.25 0.76");
    desktop.TurnWheel(-120);
    desktop.TurnWheel(-120);
    EXPECT_EQ(View(), "0.00 1.00 0.00 1.00");
    desktop.TurnWheel(120);
    EXPECT_EQ(View(), "0.25 0.75 0.25 0.75");
    hands.Press(kVoKeyUp);
    EXPECT_EQ(View(), "0.25 0.75 0.33 0.83") << "up, to the larger values";
    hands.Drag({{100, 50}, {102, 49}}, kVoAltHeld);
    EXPECT_EQ(View(), "0.25 0.75 0.33 0.83") << "a click";
    hands.Drag({{100, 50}, {140, 49}}, kVoAltHeld);
    EXPECT_EQ(View(), "0.40 0.50 0.33 0.83") << "along one axis";
    for (int i = 0; i < 6; ++i)
        hands.Drag({{100, 50}, {104, 54}}, kVoAltHeld);
    EXPECT_NEAR(editor.GetVisible(VoAxis::kHorizontal).GetExtent(), 1e-8, 1e-12) << "the deepest";
    desktop.TakePicture({0, 0, 245, 121});
    editor.SetRanges({0, 1}, {0, 1});
    hands.Drag({{190, 29}, {500, 500}}, kVoAltHeld);
    EXPECT_EQ(View(), "0.75 1.00 0.00 0.76") << "to the edge";
}

TEST_F(GraphEditor, KeepsFromItsGraphsWhatIsMeantForTheView) {
    struct Graph : VoGraph {
        bool HandleMouse(VoGraphEditor&, const VoInputEvent& event) override {
            kinds += event.kind <= VoInputKind::kMiddlePress || event.kind == VoInputKind::kDoubleClick ? "p"
                     : event.kind == VoInputKind::kMove                                                 ? "m"
                                                                                                        : "r";
            return true;
        }
        std::string kinds;
    } graph;
    editor.AddGraph(graph);
    const auto use = [&](VoPoint from, VoPoint to, bool isDouble) {
        desktop.MoveMouse({1, 1}); // beside the graph
        graph.kinds.clear();
        desktop.MoveMouse(from);
        isDouble ? desktop.DoubleClickButton(VoClick::kLeft) : desktop.PressButton(VoClick::kLeft);
        desktop.MoveMouse(to);
        desktop.ReleaseButton(VoClick::kLeft);
        desktop.Settle();
        return graph.kinds;
    };
    EXPECT_EQ(use({100, 50}, {1, 50}, false), "mpmr") << "a drag may leave the graph";
    EXPECT_EQ(use({36, 100}, {100, 50}, false), "m") << "on a number";
    EXPECT_EQ(use({100, 115}, {100, 50}, true), "m");

    // The second of two quick strokes comes as a double click.
    editor.SetRanges({0, 1}, {0, 1});
    desktop.TurnWheel(120);
    hands.Drag({{190, 29}, {91, 79}}, kVoAltHeld);
    desktop.HoldKeys(kVoAltHeld | kVoControlHeld);
    const double first = editor.GetVisible(VoAxis::kHorizontal).first;
    const std::string heard = use({100, 50}, {140, 50}, true);
    EXPECT_EQ(heard.find('p'), std::string::npos);
    EXPECT_NEAR(editor.GetVisible(VoAxis::kHorizontal).first, first - 0.1, 0.01);
}

TEST_F(GraphEditor, ZoomsOnWhenAPointComesUnderTheMouse) {
    struct Graph : VoGraph {
        bool HandleMouse(VoGraphEditor&, const VoInputEvent& event) override {
            notches += event.GetNotches();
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
    desktop.MoveMouse({101, 50}); // as a hand at the wheel does
    desktop.TurnWheel(120);
    EXPECT_EQ(graph.notches, 0);
    EXPECT_EQ(View(), "0.38 0.62 0.38 0.62");
    desktop.MoveMouse({120, 50});
    desktop.MoveMouse({100, 50});
    desktop.TurnWheel(120);
    EXPECT_EQ(graph.notches, 1) << "who comes back means the point";
}

TEST_F(GraphEditor, PassesInputToItsGraphsWhichMayEnd) {
    struct Graph : VoGraph {
        VoSpan GetRangeX() const override { return {10, 20}; }
        bool HandleMouse(VoGraphEditor&, const VoInputEvent& event) override {
            presses += event.kind == VoInputKind::kPress;
            return event.kind == VoInputKind::kPress;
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
    second.takesInput = false;
    editor.AddGraph(*first);
    editor.AddGraph(second);
    EXPECT_EQ(editor.GetRange(VoAxis::kHorizontal).last, 20) << "that of the first one";
    hands.Drag({{100, 50}, {100, 50}});
    EXPECT_EQ(first->presses, 1);
    EXPECT_EQ(second.presses, 0);
    VoXMLItem state("state");
    editor.SaveState(state);
    first->presses = 5;
    editor.LoadState(state);
    EXPECT_EQ(first->presses, 1);
    first.reset();
    second.takesInput = true;
    hands.Drag({{100, 50}, {100, 50}});
    EXPECT_EQ(second.presses, 1);
}

TEST_F(GraphEditor, ValuesStayNumbersOnTheScreen) {
    const VoGraphAxis axis({0.5, 0.5 + 1e-8}, 0, 100);
    EXPECT_EQ(axis.ToWholePixel(1), 1 << 16);
    EXPECT_EQ(axis.ToWholePixel(std::nan("")), 0);
    EXPECT_EQ(VoGraphAxis({1, 1}, 0, 100).ToWholePixel(1), 0) << "a range without extent";
    EXPECT_EQ(VoGraphAxis({0, 1}, 5, 5).ToValue(5), 0) << "an area of one pixel";
}

TEST_F(GraphEditor, BarsRiseAndFallFromTheirBase) {
    VoBarGraph graph({-1, 1});
    editor.AddGraph(graph);
    // The rows that differ from an empty column, in the middle of each bar. The area ends in row 104.
    const auto bars = [&](VoVector<double> values) {
        graph.SetValues({});
        const VoBitmap empty = DrawArea();
        graph.SetValues(values);
        const VoBitmap full = DrawArea();
        std::string rows;
        for (std::size_t i = 0; i < values.size(); ++i) {
            const int x = static_cast<int>((200 * i + 100) / values.size());
            int first = 0, last = 99;
            while (first < 100 && full.GetPixel(x, first) == empty.GetPixel(x, first))
                ++first;
            while (last >= first && full.GetPixel(x, last) == empty.GetPixel(x, last))
                --last;
            rows += std::to_string(first) + "-" + std::to_string(last) + " ";
        }
        return rows;
    };
    EXPECT_EQ(bars({0, 0.5, -0.5, 0.015}), "49-49 24-49 49-74 49-49 ");
    EXPECT_EQ(bars(VoVector<double>(51)).substr(0, 7), "100-99 ") << "too narrow to be seen";
}

TEST_F(GraphEditor, AxesShowTheLabelsThatFit) {
    // Letters are 8 pixels wide with their spacing.
    const auto labels = [&](const VoAxisRenderer& renderer, int width) {
        std::string text;
        const VoScopedDrawer drawer(editor);
        int end = -100;
        for (const VoPlacedAxisMark& mark :
             renderer.Layout(*drawer, {0, 0, width - 1, 20}, VoAxis::kHorizontal, 10)) {
            EXPECT_GE(mark.label.left - end, 10);
            end = mark.label.right;
            text += mark.mark->label->GetText().ToUTF8() + " ";
        }
        return text;
    };
    EXPECT_EQ(labels(VoAxisRendererFrequencyLog(), 400), "20 50 100 200 500 1k 2k 5k 20k ");
    EXPECT_EQ(labels(VoAxisRendererFrequencyLog(), 160), "20 500 2k 20k ");
    EXPECT_EQ(labels(VoAxisRendererFrequencyLog(), 30), "20k ");
    EXPECT_EQ(labels(VoAxisRendererVolumedBValues(-24, 24, 12), 400), "-24 dB -12 dB 0 dB 12 dB 24 dB ");
    EXPECT_EQ(labels(VoAxisRendererVolumedB(0), 300).substr(0, 8), "silence ");
}

TEST_F(GraphEditor, ReadsOutWhatIsUnderTheMouseButNotUnderAButton) {
    editor.SetReadOut(true);
    VoButton& button = editor.Add<VoButton>("button", VoContentDataRef("A"));
    button.SetFreePosition({60, 20});
    button.SetSize({20, 20});
    window->UpdateLayout();
    const auto takePicture = [&](VoPoint mouse) {
        desktop.MoveMouse(mouse);
        return GetPixels(desktop.TakePicture({81, 6, 239, 103}));
    };
    const VoPoint place = button.GetPositionInWindow() + VoPoint{2, 2};
    const auto without = takePicture({5, 60});
    EXPECT_TRUE(takePicture({90, 60}) != without);
    EXPECT_TRUE(takePicture(place) == without);
    desktop.MoveMouse({90, 60});
    desktop.LeaveMouse();
    EXPECT_TRUE(GetPixels(desktop.TakePicture({81, 6, 239, 103})) == without);
}

TEST_F(GraphEditor, LeavesNumbersOutThatTouchOrRepeatOthers) {
    // Below the graph, without its corners.
    const auto countInkedColumns = [&](VoGraphEditor::Formatter format) {
        editor.SetFormatter(VoAxis::kHorizontal, format);
        editor.Repaint();
        desktop.Settle();
        const VoBitmap band = desktop.TakePicture({110, 107, 170, 119});
        int columns = 0;
        for (int x = 0; x < band.GetWidth(); ++x)
            for (int y = 0; y < band.GetHeight(); ++y)
                if (band.GetPixel(x, y) != band.GetPixel(0, 0)) {
                    ++columns;
                    break;
                }
        return columns;
    };
    constexpr auto kRounded = [](double value, int moreDecimals) {
        return VoString::FromDouble(value * 0.9, moreDecimals);
    };
    EXPECT_GT(countInkedColumns(kRounded), 0) << "decimals tell them apart";
    EXPECT_EQ(countInkedColumns([](double, int) { return VoString("HH"); }), 0) << "the same everywhere";
    EXPECT_EQ(
        countInkedColumns([](double value, int) { return VoFormat("HHHHHHH{0}", VoRound<int>(value * 9)); }),
        0)
        << "the ends alone fill the axis";
    constexpr auto kLonger = [](double value, int) {
        VoString text;
        text.AppendRepeated(u'H', 1 + VoRound<int>(value * 6));
        return text;
    };
    EXPECT_GT(countInkedColumns(kLonger), 20) << "one in the middle, where the second of two has no room";
    editor.SetFormatter(VoAxis::kHorizontal, nullptr);
    EXPECT_EQ(editor.Format(VoAxis::kHorizontal, 0.257), "26%");
}

TEST_F(GraphEditor, NumbersNoMoreThanAScreenHasRoomFor) {
    static int count;
    count = 0;
    VoGraphEditor& wide = editor.Add<VoGraphEditor>("wide");
    wide.Options().isAutoSized = false;
    wide.SetFormatter(VoAxis::kHorizontal, [](double value, int moreDecimals) {
        ++count;
        return VoString::FromDouble(value, moreDecimals);
    });
    wide.SetSize({1'000'000, 100});
    window->UpdateLayout();
    desktop.Settle();
    EXPECT_GT(wide.GetGraphArea().GetWidth(), 900'000);
    EXPECT_GT(count, 0);
    EXPECT_LT(count, 10'000);
}
