/*
 * Plays sine tones into an analyzer plug-in and judges its panel by screenshots of the graph. A
 * test first keeps a picture of the silent graph; `PlayTone` then sends a second of sound, and
 * `FindTop` locates the highest pixel that has changed since. The silent picture has to be taken
 * with the same settings, because any other change of the graph would count as a difference, too.
 * Buttons are checked through saved settings and host notifications, and the last test runs sound,
 * host and user at the same time.
 */
#include "core/clipboard/clipboard.h"
#include "gui/controls/button.h"
#include "gui/editors/graph_editor.h"
#include "plugins/effects/analyzer/display_spectrum.h"
#include "support/allocation_counter.h"
#include "support/desktop_actions.h"
#include "support/panel_test.h"
#include "support/pixels.h"
#include "support/random_host.h"

namespace {

class AnalyzerPanel : public PanelTest {
protected:
    AnalyzerPanel() : PanelTest("VoAnalyzerAudioEffectPluginInterface", {1000, 500}) {}

    static void PlayTone(VoHostPlugin& player, double hertz, float level = 1) {
        std::vector<float> tone(48000);
        for (std::size_t i = 0; i < tone.size(); ++i)
            tone[i] = level * static_cast<float>(
                                  std::sin(6.283185307179586 * hertz * static_cast<double>(i) / 48000));
        // Both channels share one buffer, which is also the output, so the plug-in works in place.
        float* channels[] = {tone.data(), tone.data()};
        // Without NDEBUG, the first lock of a thread allocates the counts that `VoLockOrder` checks.
        player.Call(kVoProcess, channels, channels, 0);
        const VoAllocationCounter counter;
        player.Call(kVoProcess, channels, channels, static_cast<int>(tone.size()));
        EXPECT_EQ(counter.GetAllocations(), 0);
    }
    VoBitmap TakeGraphScreenshot() {
        const auto& editor = Get<VoGraphEditor>("shapeeditor");
        const VoPoint origin = GetOrigin(editor);
        const VoRect& area = editor.GetGraphArea();
        return desktop.TakeScreenshot(
            {origin.x + area.left, origin.y + area.top, origin.x + area.right, origin.y + area.bottom});
    }
    // Brings the graph up to date first, so that the result does not depend on when the panel
    // updates itself.
    VoBitmap RepaintAndTakeGraph() {
        Get("shapeeditor").Repaint();
        desktop.ProcessEvents();
        return TakeGraphScreenshot();
    }
    static bool AreEqual(const VoBitmap& a, const VoBitmap& b) { return GetPixels(a) == GetPixels(b); }
    /// Returns the position of the highest pixel that differs between two screenshots, as fractions of the
    /// axes.
    static VoPointPrecise FindTop(const VoBitmap& silent, const VoBitmap& shown) {
        // Rows are searched from the top, so the first difference is the highest. The run of
        // changed pixels to its right is the width of a bar, and its middle is returned: pixels
        // 100 to 108 of 417 give 104 / 416 = 0.25.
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

TEST_F(AnalyzerPanel, ShowsTonesAtTheirFrequencies) {
    for (const auto& [mode, barWidth] : {std::pair(0, 16), {1, 1}, {2, 34}}) {
        for (const double position : {0.3, 0.52, 0.75, 0.99}) {
            const int count = kVoDisplayPointCount / barWidth, bar = static_cast<int>(position * count);
            SCOPED_TRACE(testing::Message() << "mode " << mode << ", bar " << bar);
            Load("<settings ShowPeaks=\"0\" parametermode=\"" + std::to_string(mode) + "\"/>");
            const VoBitmap silent = RepaintAndTakeGraph();
            // Aims at the middle of the bar: bar 10 of width 16 covers the points 160 to 175, and
            // the tone is at point 168.
            PlayTone(plugin, VoGetDisplayPointFrequency(bar * barWidth + barWidth / 2));
            const VoPointPrecise top = FindTop(silent, RepaintAndTakeGraph());
            EXPECT_NEAR(top.x, (bar + 0.5) / count, 0.005);
            // A sine at full scale is at -6 dB, because the other half of its amplitude belongs to negative
            // frequencies.
            if (mode == 1 && bar < 600) {
                // The expected height of 0.9 is based on an axis of 60 dB; the tolerance of 0.03
                // is 1.8 dB.
                EXPECT_NEAR(top.y, 1 - 6.0 / 60, 0.03);
            }
        }
    }
}

TEST_F(AnalyzerPanel, UpdatesTheGraphUntilItIsFrozen) {
    Load(R"(<settings parametermode="1"/>)");
    const VoBitmap silent = RepaintAndTakeGraph();
    // A tenth of full scale leaves room above the curve, which `normalize` must fill at the end of
    // the test.
    PlayTone(plugin, 1000, 0.1f);
    // Waits for the panel to update by itself, so no repaint is requested. The loop ends with the
    // first change, or after 30,000 waits of 10 ms, about five minutes.
    for (int i = 0; i < 30'000 && AreEqual(TakeGraphScreenshot(), silent); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        desktop.ProcessEvents();
    }
    const VoBitmap shown = RepaintAndTakeGraph();
    EXPECT_FALSE(AreEqual(shown, silent));

    Click("freeze");
    PlayTone(plugin, 3000);
    EXPECT_TRUE(AreEqual(RepaintAndTakeGraph(), shown));
    EXPECT_TRUE(plugin.TakeNotifications().empty()) << "the freeze button must not change the settings";
    // The frozen state and its picture must survive the panel, although freezing is not reported
    // to the host as a change.
    window.ClosePanel();
    window.OpenPanel();
    desktop.ProcessEvents();
    EXPECT_TRUE(Get<VoButton>("freeze").IsSwitched());
    EXPECT_TRUE(AreEqual(TakeGraphScreenshot(), shown));
    Click("normalize");
    EXPECT_GT(FindTop(silent, TakeGraphScreenshot()).y, 0.98);
}

TEST_F(AnalyzerPanel, ToggleButtonsMatchTheSettings) {
    const VoBitmap silent = RepaintAndTakeGraph();
    PlayTone(plugin, 1000);
    plugin.Call(kVoUpdateParameters, 1); // clears the average, but not the peaks
    desktop.ProcessEvents();
    // With the average cleared, a difference from the silent graph can only come from the peaks.
    EXPECT_FALSE(AreEqual(TakeGraphScreenshot(), silent));
    plugin.TakeNotifications();
    Click("peaks");
    EXPECT_EQ(GetSaved("ShowPeaks"), "0");
    EXPECT_EQ(plugin.TakeNotifications(), std::vector{1}) << "the host must be notified once";
    Click("peaks");
    EXPECT_EQ(GetSaved("ShowPeaks"), "1");
    desktop.MoveMouse({0, 0});
    EXPECT_TRUE(AreEqual(RepaintAndTakeGraph(), silent)) << "switching the peaks on must clear them";

    Load(R"(<settings ShowPeaks="0" Normalize="1"/>)");
    EXPECT_FALSE(Get<VoButton>("peaks").IsSwitched());
    EXPECT_TRUE(Get<VoButton>("normalize").IsSwitched());
    Click("normalize");
    EXPECT_EQ(GetSaved("ShowPeaks") + GetSaved("Normalize"), "00");
}

TEST_F(AnalyzerPanel, ComparesWithACopiedSpectrum) {
    VoClipboard::SetText("no spectrum");
    plugin.TakeNotifications();
    {
        bool isMessageShown = false;
        // The message is gone when `Click` returns, so the check and the Enter key that closes it
        // are set up beforehand to run while it is open. The two visible windows are the one of
        // the plug-in and the message.
        const DesktopActions input(desktop, {[&] {
                                       isMessageShown = desktop.GetVisibleWindows().size() == 2;
                                       user.Press(kVoKeyEnter);
                                   }});
        Click("comparepaste");
        EXPECT_TRUE(isMessageShown);
    }
    EXPECT_EQ(GetSaved("ShowComparison"), "0");
    EXPECT_TRUE(plugin.TakeNotifications().empty());

    Load(R"(<settings ShowPeaks="0"/>)");
    const VoBitmap silent = RepaintAndTakeGraph();
    PlayTone(plugin, 1000);
    const VoPointPrecise top = FindTop(silent, RepaintAndTakeGraph());
    Click("comparecopy");
    Load(R"(<settings ShowPeaks="0"/>)");
    Click("comparepaste");
    EXPECT_TRUE(Get<VoButton>("compare").IsSwitched());
    EXPECT_EQ(GetSaved("ShowComparison"), "1");
    EXPECT_EQ(plugin.TakeNotifications(), std::vector{1});
    const VoPointPrecise pasted = FindTop(silent, RepaintAndTakeGraph());
    EXPECT_EQ(pasted.x, top.x);
    EXPECT_EQ(pasted.y, top.y);
    Click("compare");
    // Nothing remains after the comparison is hidden, so the second `Load` must also have cleared
    // the played tone.
    EXPECT_TRUE(AreEqual(RepaintAndTakeGraph(), silent));
}

TEST_F(AnalyzerPanel, CanBeUsedDuringPlayback) {
    const RepeatingThread audio([this](std::mt19937&) { PlayTone(plugin, 1000); });
    const RepeatingThread host([this](std::mt19937& random) {
        // Changes the mode between 0 and 2 and the size between 10 and 14 while sound is processed
        // and the panel is in use.
        plugin.FindParameter("mode")->SetInteger(static_cast<std::int32_t>(random() % 3));
        plugin.FindParameter("fftsize")->SetInteger(static_cast<std::int32_t>(10 + random() % 5));
        plugin.Call(kVoUpdateParameters, 0);
    });
    for (int i = 0; i < 20; ++i) {
        for (const char* const name : {"freeze", "peaks", "normalize", "comparecopy", "comparepaste"})
            Click(VoString::FromLiteral(name));
        window.ClosePanel();
        window.OpenPanel();
        desktop.ProcessEvents();
    }
}
