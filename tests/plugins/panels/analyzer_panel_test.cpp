#include "core/clipboard/clipboard.h"
#include "gui/controls/button.h"
#include "gui/editors/graph_editor.h"
#include "plugins/effects/analyzer/display_spectrum.h"
#include "support/allocation_counter.h"
#include "support/any_host.h"
#include "support/desktop_actions.h"
#include "support/panel_test.h"
#include "support/pixels.h"

namespace {

class AnalyzerPanel : public PanelTest {
protected:
    AnalyzerPanel() : PanelTest("VoAnalyzerAudioEffectPluginInterface", {1000, 500}) {}

    static void PlayTone(VoHostPlugin& player, double hertz, float level = 1) {
        std::vector<float> tone(48000);
        for (std::size_t i = 0; i < tone.size(); ++i)
            tone[i] = level * static_cast<float>(
                                  std::sin(6.283185307179586 * hertz * static_cast<double>(i) / 48000));
        float* channels[] = {tone.data(), tone.data()};
        const VoAllocationCounter counter;
        player.Call(kVoProcess, channels, channels, static_cast<int>(tone.size()));
        EXPECT_EQ(counter.GetAllocations(), 0);
    }
    /// The graph as it is on the screen.
    VoBitmap TakeGraph() {
        const auto& editor = Get<VoGraphEditor>("shapeeditor");
        const VoPoint origin = GetOrigin(editor);
        const VoRect& area = editor.GetGraphArea();
        return desktop.TakePicture(
            {origin.x + area.left, origin.y + area.top, origin.x + area.right, origin.y + area.bottom});
    }
    VoBitmap PaintGraph() {
        Get("shapeeditor").Repaint();
        desktop.Settle();
        return TakeGraph();
    }
    static bool AreEqual(const VoBitmap& a, const VoBitmap& b) { return GetPixels(a) == GetPixels(b); }
    /// The highest place that differs, in shares of the axes.
    static VoPointPrecise FindTop(const VoBitmap& silent, const VoBitmap& shown) {
        for (int y = 0; y < shown.GetHeight(); ++y)
            for (int x = 0; x < shown.GetWidth(); ++x)
                if (silent.GetPixel(x, y) != shown.GetPixel(x, y)) {
                    int last = x;
                    while (last + 1 < shown.GetWidth() &&
                           silent.GetPixel(last + 1, y) != shown.GetPixel(last + 1, y))
                        ++last;
                    return {(x + last) / 2.0 / (shown.GetWidth() - 1), 1 - y / (shown.GetHeight() - 1.0)};
                }
        return {};
    }
    std::string GetSaved(const VoString& attribute) { return Save().GetAttribute(attribute).ToUTF8(); }
};

} // namespace

TEST_F(AnalyzerPanel, ShowsTonesWhereTheyAre) {
    for (const auto& [mode, barWidth] : {std::pair(0, 16), {1, 1}, {2, 34}}) {
        for (const double place : {0.3, 0.52, 0.75, 0.99}) {
            const int count = kVoDisplayPoints / barWidth, bar = static_cast<int>(place * count);
            SCOPED_TRACE(testing::Message() << "mode " << mode << ", bar " << bar);
            Load("<settings ShowPeaks=\"0\" parametermode=\"" + std::to_string(mode) + "\"/>");
            const VoBitmap silent = PaintGraph();
            PlayTone(plugin, VoGetDisplayFrequency(bar * barWidth + barWidth / 2));
            const VoPointPrecise top = FindTop(silent, PaintGraph());
            EXPECT_NEAR(top.x, (bar + 0.5) / count, 0.005);
            // A sine of full scale has half its amplitude on either side of the spectrum.
            if (mode == 1 && bar < 600) {
                EXPECT_NEAR(top.y, 1 - 6.0 / 60, 0.03);
            }
        }
    }
}

TEST_F(AnalyzerPanel, MovesWithTheSoundUntilItIsFrozen) {
    Load(R"(<settings parametermode="1"/>)");
    const VoBitmap silent = PaintGraph();
    PlayTone(plugin, 1000, 0.1f);
    for (int i = 0; i < 30'000 && AreEqual(TakeGraph(), silent); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        desktop.Settle();
    }
    const VoBitmap shown = PaintGraph();
    EXPECT_FALSE(AreEqual(shown, silent));

    Click("freeze");
    PlayTone(plugin, 3000);
    EXPECT_TRUE(AreEqual(PaintGraph(), shown));
    EXPECT_TRUE(plugin.TakeNotifications().empty()) << "nothing that is saved";
    window.ClosePanel();
    window.OpenPanel();
    desktop.Settle();
    EXPECT_TRUE(Get<VoButton>("freeze").IsSwitched());
    EXPECT_TRUE(AreEqual(TakeGraph(), shown));
    Click("normalize");
    EXPECT_GT(FindTop(silent, TakeGraph()).y, 0.98);
}

TEST_F(AnalyzerPanel, SharesItsSwitchesWithTheHost) {
    const VoBitmap silent = PaintGraph();
    PlayTone(plugin, 1000);
    plugin.Call(kVoUpdateParameters, 1); // the average starts anew, the peaks stay
    desktop.Settle();
    EXPECT_FALSE(AreEqual(TakeGraph(), silent));
    plugin.TakeNotifications();
    Click("peaks");
    EXPECT_EQ(GetSaved("ShowPeaks"), "0");
    EXPECT_EQ(plugin.TakeNotifications(), std::vector{1}) << "told once";
    Click("peaks");
    EXPECT_EQ(GetSaved("ShowPeaks"), "1");
    desktop.MoveMouse({0, 0});
    EXPECT_TRUE(AreEqual(PaintGraph(), silent)) << "they start anew";

    Load(R"(<settings ShowPeaks="0" Normalize="1"/>)");
    EXPECT_FALSE(Get<VoButton>("peaks").IsSwitched());
    EXPECT_TRUE(Get<VoButton>("normalize").IsSwitched());
    Click("normalize");
    EXPECT_EQ(GetSaved("ShowPeaks") + GetSaved("Normalize"), "00");
}

TEST_F(AnalyzerPanel, ComparesWithASpectrumOfAnother) {
    VoClipboard::SetText("no spectrum");
    plugin.TakeNotifications();
    {
        bool isTold = false;
        const DesktopActions input(desktop, {[&] {
                                       isTold = desktop.GetShownWindows().size() == 2;
                                       hands.Press(kVoKeyEnter);
                                   }});
        Click("comparepaste");
        EXPECT_TRUE(isTold);
    }
    EXPECT_EQ(GetSaved("ShowComparison"), "0");
    EXPECT_TRUE(plugin.TakeNotifications().empty());

    Load(R"(<settings ShowPeaks="0"/>)");
    const VoBitmap silent = PaintGraph();
    PlayTone(plugin, 1000);
    const VoPointPrecise top = FindTop(silent, PaintGraph());
    Click("comparecopy");
    Load(R"(<settings ShowPeaks="0"/>)");
    Click("comparepaste");
    EXPECT_TRUE(Get<VoButton>("compare").IsSwitched());
    EXPECT_EQ(GetSaved("ShowComparison"), "1");
    EXPECT_EQ(plugin.TakeNotifications(), std::vector{1});
    const VoPointPrecise pasted = FindTop(silent, PaintGraph());
    EXPECT_EQ(pasted.x, top.x);
    EXPECT_EQ(pasted.y, top.y);
    Click("compare");
    EXPECT_TRUE(AreEqual(PaintGraph(), silent));
}

TEST_F(AnalyzerPanel, IsUsedWhileSoundRuns) {
    const Meddler audio([this](std::mt19937&) { PlayTone(plugin, 1000); });
    const Meddler host([this](std::mt19937& random) {
        plugin.FindParameter("mode")->SetInteger(static_cast<std::int32_t>(random() % 3));
        plugin.FindParameter("fftsize")->SetInteger(static_cast<std::int32_t>(10 + random() % 5));
        plugin.Call(kVoUpdateParameters, 0);
    });
    for (int i = 0; i < 20; ++i) {
        for (const char* const name : {"freeze", "peaks", "normalize", "comparecopy", "comparepaste"})
            Click(VoString::FromLiteral(name));
        window.ClosePanel();
        window.OpenPanel();
        desktop.Settle();
    }
}
