/*
 * Tests the panel of a compressor whose curve comes either from parameters or from points that the
 * user draws. `Set` acts as the host, `user.Drag` as the user, and `ExpectPoints` compares the
 * drawn curve in the saved settings. With `customshape` off, the open panel replaces the drawn
 * curve by a copy of the parameter curve when a parameter of that curve changes. `Play` checks the
 * effect on the sound, and rows of pixels check the meters. Positions and heights in the graph are
 * square roots of levels, so a level of 0.25 is at 0.5.
 */
#include "gui/controls/tracker.h"
#include "support/allocation_counter.h"
#include "support/panel_test.h"
#include "support/random_host.h"

namespace {

class CompressorPanel : public PanelTest {
protected:
    CompressorPanel() : PanelTest("VoCompressorAudioEffectPluginInterface", {700, 700}) {}

    void Set(const VoString& parameter, double value) {
        plugin.FindParameter(parameter)->SetValue(value);
        plugin.Call(kVoUpdateParameters, 0);
        desktop.ProcessEvents();
    }
    /// Returns the points of the drawn curve in the saved settings.
    std::vector<VoPointPrecise> GetSavedPoints() {
        std::vector<VoPointPrecise> points;
        const VoXMLItem settings = Save();
        for (const VoXMLItem* point : settings.FindSubItem("graph")->GetSubItems())
            points.push_back({point->GetNumber("x", 0), point->GetNumber("y", 0)});
        return points;
    }
    void ExpectPoints(std::initializer_list<VoPointPrecise> expected) {
        const auto points = GetSavedPoints();
        // Leaves this method if the counts differ, because the loop indexes both lists. The
        // calling test goes on.
        ASSERT_EQ(points.size(), expected.size());
        for (std::size_t i = 0; i < points.size(); ++i) {
            EXPECT_NEAR(points[i].x, expected.begin()[i].x, 0.005) << i;
            EXPECT_NEAR(points[i].y, expected.begin()[i].y, 0.005) << i;
        }
    }
    /// Plays a second of constant levels, and returns the last output sample of the first channel.
    float Play(std::initializer_list<float> levels) {
        float last = 0;
        std::vector<std::vector<float>> sound(levels.size());
        std::vector<float*> channels;
        // 100 blocks of 480 frames are one second at 48 kHz.
        for (int block = 0; block < 100; ++block) {
            channels.clear();
            for (std::size_t i = 0; i < levels.size(); ++i) {
                // Filled again for each block, because the plug-in writes its output to the same
                // buffer. This comes before the counter starts, so it does not count as an
                // allocation.
                sound[i].assign(480, levels.begin()[i]);
                channels.push_back(sound[i].data());
            }
            const VoAllocationCounter counter;
            plugin.Call(kVoProcess, channels.data(), channels.data(), 480);
            EXPECT_EQ(counter.GetAllocations(), 0);
            last = sound[0].back();
        }
        return last;
    }
    /// Returns a row of pixels of a control.
    VoBitmap TakePixelRow(const VoString& name, int y) {
        Get("shapeeditor").Repaint();
        desktop.ProcessEvents();
        const VoControl& control = Get(name);
        const VoPoint origin = GetOrigin(control);
        // The edges belong to the rectangle: equal top and bottom give one row, and the right edge
        // needs - 1.
        return desktop.TakeScreenshot(
            {origin.x, origin.y + y, origin.x + control.GetCurrentSize().x - 1, origin.y + y});
    }
    /// Returns the positions of the first and the last pixel that differ, or -1 for both.
    static std::pair<int, int> FindChange(const VoBitmap& before, const VoBitmap& after) {
        std::pair<int, int> change = {-1, -1};
        // Keeps the first difference and moves the last one along, ignoring gaps: changes at 3, 4
        // and 9 give {3, 9}.
        for (int x = 0; x < after.GetWidth(); ++x)
            if (before.GetPixel(x, 0) != after.GetPixel(x, 0))
                change = {change.first < 0 ? x : change.first, x};
        return change;
    }
};

} // namespace

TEST_F(CompressorPanel, ShowsTheCurveOfTheParameters) {
    // Below the threshold, the curve is a straight line. 1.852 is about 1 / 0.54 and lifts the
    // level at the right end from 0.54 to 1.
    EXPECT_NEAR(FindCurveHeight(0.25), 0.25 * std::sqrt(1.852), 0.01);
    // Above it, the level grows linearly: position 0.75 is a level of 0.5625, which becomes
    // 0.3708, and 0.6868 after `maximize`; its root is a height of 0.829.
    EXPECT_NEAR(FindCurveHeight(0.75), std::sqrt(1.852 * (0.3867 * 0.5625 + 0.1533)), 0.01);
    Set("maximize", 0);
    EXPECT_NEAR(FindCurveHeight(0.25), 0.25, 0.01);
    Set("customshape", 1);
    EXPECT_NEAR(FindCurveHeight(0.75), std::lerp(0.5, std::sqrt(0.54), 0.5), 0.01)
        << "the drawn curve must be straight between its points";
}

TEST_F(CompressorPanel, DrawnCurveStartsAsACopyOfTheParameterCurve) {
    ExpectPoints({{0, 0}, {0.5, 0.6804}, {1, 1}});
    plugin.TakeNotifications();
    user.Drag({GetGraphPosition(0.5, 0.6804), GetGraphPosition(0.5, 0.2)});
    EXPECT_TRUE(plugin.TakeNotifications().empty())
        << "the curve must not be editable while the parameters determine it";

    // A ratio of 1 does not compress, so the curve is the diagonal and the threshold only moves
    // the middle point.
    Set("ratio", 1);
    Set("threshold", 0.4);
    ExpectPoints({{0, 0}, {0.4, 0.4}, {1, 1}});
    Set("customshape", 1);
    user.Drag({GetGraphPosition(0.4, 0.4), GetGraphPosition(0.5, 0.25)});
    ExpectPoints({{0, 0}, {0.5, 0.25}, {1, 1}});
    EXPECT_GT(plugin.GetSettingsChangeCount(), 0);
    // A level of 0.25 is at position 0.5, where the drawn height is 0.25, so the output is 0.25
    // squared.
    EXPECT_NEAR(Play({0.25f, 0.25f}), 0.0625, 0.002);
    Set("threshold", 0.6);
    ExpectPoints({{0, 0}, {0.5, 0.25}, {1, 1}});

    // The host replaces the drawn curve while the user drags one of its points.
    desktop.MoveMouse(GetGraphPosition(0.5, 0.25));
    desktop.PressButton(VoClick::kLeft);
    // Replaces the points while the button is still down. The rest of the drag must not move a
    // point of the new curve.
    Set("customshape", 0);
    Set("threshold", 0.7);
    Set("customshape", 1);
    desktop.MoveMouse(GetGraphPosition(0.3, 0.9));
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.ProcessEvents();
    ExpectPoints({{0, 0}, {0.7, 0.7}, {1, 1}});
    EXPECT_NEAR(FindCurveHeight(0.3), 0.3, 0.01);
}

TEST_F(CompressorPanel, KeepsTheDrawnCurveWhileItIsSwitchedOff) {
    const auto reopen = [&](const std::function<void()>& changeSettings) {
        window.ClosePanel();
        changeSettings();
        window.OpenPanel();
        desktop.ProcessEvents();
    };
    const VoXMLItem initialSettings = Save();
    Set("maximize", 0);
    Set("customshape", 1);
    user.Drag({GetGraphPosition(0.5, 0.5), GetGraphPosition(0.5, 0.25)});
    const std::initializer_list<VoPointPrecise> drawnCurve = {{0, 0}, {0.5, 0.25}, {1, 0.7349}};

    // Only parameters that describe the curve can replace it, and only while the drawn curve is switched off.
    Set("threshold", 0.6);
    Set("customshape", 0);
    Set("attack", 0.5);
    // The threshold changed while the drawn curve was in use, and the attack does not shape the
    // curve, so both leave it alone.
    ExpectPoints(drawnCurve);
    const VoXMLItem settings = Save();
    Set("customshape", 1);
    // Here the threshold changes before the drawn curve is switched off, so reopening the panel
    // keeps the curve.
    reopen([&] {
        Set("threshold", 0.7);
        Set("customshape", 0);
    });
    ExpectPoints(drawnCurve);
    Set("threshold", 0.4);
    ExpectPoints({{0, 0}, {0.4, 0.4}, {1, 0.6657}});

    // Loaded settings contain the drawn curve, too.
    const auto load = [&](const VoXMLItem& item) { plugin.Call(kVoLoadSettings, &item); };
    load(settings);
    ExpectPoints(drawnCurve);
    load(initialSettings);
    reopen([&] { load(settings); });
    ExpectPoints(drawnCurve);
    reopen([&] {
        Set("threshold", 0.4);
        ExpectPoints(drawnCurve); // Automation must not change the curve while the panel is closed.
    });
    // The threshold changed while the drawn curve was off, so the panel takes over the parameter
    // curve when it opens again.
    ExpectPoints({{0, 0}, {0.4, 0.4}, {1, 0.6657}});
}

TEST_F(CompressorPanel, CopiesTheParameterCurveUntilTheUserDraws) {
    Set("maximize", 0);
    Set("ratio", 1);
    Set("customshape", 1);
    Set("threshold", 0.3);
    // The user has not edited the points, so a threshold set while they were in use is still
    // adopted when they are switched off.
    Set("customshape", 0);
    ExpectPoints({{0, 0}, {0.3, 0.3}, {1, 1}});
    Set("ratio", 1.8);
    window.ClosePanel();
    // After rounding, the loaded points may no longer match the parameters exactly, but must still
    // be recognized as a copy: although the panel is closed, the next threshold replaces them.
    const VoXMLItem copy = Save(); // with four decimals
    plugin.Call(kVoLoadSettings, &copy);
    Set("threshold", 0.4);
    // The threshold is a level of 0.4 squared, 0.16. With a ratio of 1.8, full scale comes out at
    // 0.16 to the power of 1 - 1 / 1.8, about 0.443, whose root is the height at the right end.
    ExpectPoints({{0, 0}, {0.4, 0.4}, {1, 0.6657}}); // otherwise, the saved project would contain an old copy
    window.OpenPanel();
    desktop.ProcessEvents();
    // Loads the settings of a plug-in whose panel was never open.
    VoHostPlugin other(library.FindEntryFunction("VoCompressorAudioEffectPluginInterface"));
    VoXMLItem settings("settings");
    other.Call(kVoSaveSettings, &settings);
    plugin.Call(kVoLoadSettings, &settings);
    ExpectPoints({{0, 0}, {0.5, 0.6804}, {1, 1}});
    // If the initial curve is in use, switching it off must keep it, too.
    settings.SetInteger("parametercustomshape", 1);
    plugin.Call(kVoLoadSettings, &settings);
    Set("customshape", 0);
    // The points of a plug-in whose panel was never open form the diagonal, not a copy of the
    // parameter curve.
    ExpectPoints({{0, 0}, {0.5, 0.5}, {1, 1}});
}

TEST_F(CompressorPanel, EditsTheSideChain) {
    EXPECT_TRUE(Get("sidechain").IsCollapsed());
    Load(R"(<settings SideChainEnable="1" SideChainMinFrequency="1000"/>)");
    window.ClosePanel();
    window.OpenPanel();
    desktop.ProcessEvents();
    EXPECT_FALSE(Get("sidechain").IsCollapsed());
    EXPECT_EQ(Get("highpass").GetDisplayText(), VoString("1000Hz"));
    EXPECT_GT(Play({0.5f, 0.5f}), 0.5);

    plugin.TakeNotifications();
    const auto& buttons = Get("sidechain").GetCaptionButtons();
    buttons[1]->Click(Get("sidechain"));
    desktop.ProcessEvents();
    EXPECT_NEAR(Play({0.5f, 0.5f}), 0, 1e-4) << "the high-pass filter must remove a constant level";
    buttons[0]->Click(Get("sidechain"));
    Click("lowpass");
    const VoXMLItem settings = Save();
    EXPECT_EQ(settings.GetInteger("SideChainEnable", -1), 0);
    // A click in the centre gives the geometric mean of 20 and 20000, about 632 Hz, so the control
    // has a logarithmic scale.
    EXPECT_NEAR(settings.GetNumber("SideChainMaxFrequency", 0), std::sqrt(20.0 * 20000), 20);
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>(3, kVoSettingsChanged));
    user.Click(GetCenter(Get("highpass")), 0, VoClick::kRight);
    EXPECT_EQ(Get("highpass").GetDisplayText(), VoString("20.0Hz"))
        << "the right button must restore the lowest frequency";
}

TEST_F(CompressorPanel, ShowsLevelsAndGainReduction) {
    Load(R"(<settings halfgain="0" amplituderatio="0" parameterratio="6" parameterattack="0"
        parameterrmslength="0" parametermaximize="0"/>)");
    const VoBitmap output = TakePixelRow("output", 4), reduction = TakePixelRow("gainreduction", 4);
    const double end = output.GetWidth() - 1;
    EXPECT_EQ(GetOrigin(Get("output")).x, GetGraphPosition(0, 0).x)
        << "the meter must be aligned with the graph";
    EXPECT_EQ(GetOrigin(Get("gainreduction")).x + reduction.GetWidth() - 1, GetGraphPosition(1, 0).x);
    // The threshold of 0.25 is 12 dB below full scale; a ratio of 6 leaves 2 dB of them, which
    // gives 0.315.
    const double left = std::pow(0.25, 5.0 / 6);
    EXPECT_NEAR(Play({1, 1}), left, 1e-4);
    const auto [first, last] = FindChange(output, TakePixelRow("output", 4));
    EXPECT_EQ(first, 0);
    // The output meter has another scale than the graph: its bar ends at 0.749 of the width, while
    // the reduction starts at 0.561.
    EXPECT_NEAR(last / end, std::sqrt((std::sqrt(left) - 0.001) / 0.999), 0.01);
    const auto [from, to] = FindChange(reduction, TakePixelRow("gainreduction", 4));
    EXPECT_NEAR(from / end, std::sqrt(left), 0.01);
    EXPECT_NEAR(to / end, 1, 0.01);

    // Each processed channel has a line. The format may have more channels.
    plugin.Call(kVoSetEffectFormat, 10, 48000);
    Set("linkchannels", 0);
    // Ten seconds of skipped sound let the displayed levels vanish before the silent row is taken.
    plugin.Call(kVoSkip, 480000);
    const int row = Get<VoGraphEditor>("shapeeditor").GetGraphArea().top + 3;
    const VoBitmap silent = TakePixelRow("shapeeditor", row);
    // The eighth level, 0.25, is at position 0.5. Channels nine and ten are at full scale, so if
    // they had lines, the last difference would be at the right edge instead.
    Play({0.0625f, 0.0625f, 0.0625f, 0.0625f, 0.0625f, 0.0625f, 0.0625f, 0.25f, 1, 1});
    const auto lines = FindChange(silent, TakePixelRow("shapeeditor", row));
    const int origin = GetOrigin(Get("shapeeditor")).x;
    EXPECT_NEAR(lines.second, GetGraphPosition(0.5, 0).x - origin, 2);
    plugin.Call(kVoSkip, 480000);
    EXPECT_EQ(FindChange(silent, TakePixelRow("shapeeditor", row)).second, -1);
    EXPECT_EQ(FindChange(reduction, TakePixelRow("gainreduction", 4)).second, -1);
}

TEST_F(CompressorPanel, CanBeUsedDuringPlayback) {
    const RepeatingThread audio([this](std::mt19937& random) {
        // Switches between two sample rates at random, so the format keeps changing while the
        // panel is in use.
        plugin.Call(kVoSetEffectFormat, 2, 44100 + static_cast<int>(random() % 2));
        Play({0.5f, 0.7f});
    });
    const RepeatingThread host([this](std::mt19937& random) {
        for (const char* const name : {"customshape", "linkchannels"})
            plugin.FindParameter(VoString::FromLiteral(name))->SetInteger(static_cast<int>(random() % 2));
        plugin.FindParameter("threshold")->SetReal(static_cast<double>(random() % 100) / 100);
        plugin.Call(kVoUpdateParameters, 0);
    });
    for (int i = 0; i < 50; ++i) {
        user.Drag({GetGraphPosition(0.5, 0.5), GetGraphPosition(0.6, 0.2)});
        user.Drag({GetGraphPosition(0, 0), GetGraphPosition(1, 1)});
        Click("highpass");
        if (i % 10 == 9) {
            window.ClosePanel();
            window.OpenPanel();
            desktop.ProcessEvents();
        }
    }
}
