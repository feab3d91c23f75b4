#include "gui/controls/tracker.h"
#include "support/allocation_counter.h"
#include "support/any_host.h"
#include "support/panel_test.h"

namespace {

class CompressorPanel : public PanelTest {
protected:
    CompressorPanel() : PanelTest("VoCompressorAudioEffectPluginInterface", {700, 700}) {}

    void Set(const VoString& parameter, double value) {
        plugin.FindParameter(parameter)->SetValue(value);
        plugin.Call(kVoUpdateParameters, 0);
        desktop.Settle();
    }
    /// The points of the drawn curve as they are saved.
    std::vector<VoPointPrecise> GetSavedPoints() {
        std::vector<VoPointPrecise> points;
        const VoXMLItem settings = Save();
        for (const VoXMLItem* point : settings.FindSubItem("graph")->GetSubItems())
            points.push_back({point->GetNumber("x", 0), point->GetNumber("y", 0)});
        return points;
    }
    void ExpectPoints(std::initializer_list<VoPointPrecise> expected) {
        const auto points = GetSavedPoints();
        ASSERT_EQ(points.size(), expected.size());
        for (std::size_t i = 0; i < points.size(); ++i) {
            EXPECT_NEAR(points[i].x, expected.begin()[i].x, 0.005) << i;
            EXPECT_NEAR(points[i].y, expected.begin()[i].y, 0.005) << i;
        }
    }
    /// Plays a second of steady levels and answers what comes out of the first channel at its end.
    float Play(std::initializer_list<float> levels) {
        float last = 0;
        std::vector<std::vector<float>> sound(levels.size());
        std::vector<float*> channels;
        for (int block = 0; block < 100; ++block) {
            channels.clear();
            for (std::size_t i = 0; i < levels.size(); ++i) {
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
    /// A row of pixels across a control.
    VoBitmap TakeRow(const VoString& name, int y) {
        Get("shapeeditor").Repaint();
        desktop.Settle();
        const VoControl& control = Get(name);
        const VoPoint origin = GetOrigin(control);
        return desktop.TakePicture(
            {origin.x, origin.y + y, origin.x + control.GetShownSize().x - 1, origin.y + y});
    }
    /// The first and the last pixel that differ.
    static std::pair<int, int> FindChange(const VoBitmap& before, const VoBitmap& after) {
        std::pair<int, int> change = {-1, -1};
        for (int x = 0; x < after.GetWidth(); ++x)
            if (before.GetPixel(x, 0) != after.GetPixel(x, 0))
                change = {change.first < 0 ? x : change.first, x};
        return change;
    }
};

} // namespace

TEST_F(CompressorPanel, ShowsTheCurveOfItsParameters) {
    EXPECT_NEAR(FindCurve(0.25), 0.25 * std::sqrt(1.852), 0.01);
    EXPECT_NEAR(FindCurve(0.75), std::sqrt(1.852 * (0.3867 * 0.5625 + 0.1533)), 0.01);
    Set("maximize", 0);
    EXPECT_NEAR(FindCurve(0.25), 0.25, 0.01);
    Set("customshape", 1);
    EXPECT_NEAR(FindCurve(0.75), std::lerp(0.5, std::sqrt(0.54), 0.5), 0.01)
        << "straight between its corners";
}

TEST_F(CompressorPanel, LetsAPersonDrawOnFromTheCornersOfTheCurve) {
    ExpectPoints({{0, 0}, {0.5, 0.6804}, {1, 1}});
    plugin.TakeNotifications();
    hands.Drag({At(0.5, 0.6804), At(0.5, 0.2)});
    EXPECT_TRUE(plugin.TakeNotifications().empty()) << "the parameters make the curve";

    Set("ratio", 1);
    Set("threshold", 0.4);
    ExpectPoints({{0, 0}, {0.4, 0.4}, {1, 1}});
    Set("customshape", 1);
    hands.Drag({At(0.4, 0.4), At(0.5, 0.25)});
    ExpectPoints({{0, 0}, {0.5, 0.25}, {1, 1}});
    EXPECT_GT(plugin.GetChangeCount(), 0);
    EXPECT_NEAR(Play({0.25f, 0.25f}), 0.0625, 0.002);
    Set("threshold", 0.7);
    ExpectPoints({{0, 0}, {0.5, 0.25}, {1, 1}});

    // The parameters take the curve back while a person holds one of its points.
    desktop.MoveMouse(At(0.5, 0.25));
    desktop.PressButton(VoClick::kLeft);
    Set("customshape", 0);
    Set("customshape", 1);
    desktop.MoveMouse(At(0.3, 0.9));
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.Settle();
    ExpectPoints({{0, 0}, {0.7, 0.7}, {1, 1}});
    EXPECT_NEAR(FindCurve(0.3), 0.3, 0.01);
}

TEST_F(CompressorPanel, SetsTheSideChain) {
    EXPECT_TRUE(Get("sidechain").IsCollapsed());
    Load(R"(<settings SideChainEnable="1" SideChainMinFrequency="1000"/>)");
    window.ClosePanel();
    window.OpenPanel();
    desktop.Settle();
    EXPECT_FALSE(Get("sidechain").IsCollapsed());
    EXPECT_EQ(Get("highpass").GetShownText(), VoString("1000Hz"));
    EXPECT_GT(Play({0.5f, 0.5f}), 0.5);

    plugin.TakeNotifications();
    const auto& buttons = Get("sidechain").GetCaptionButtons();
    buttons[1]->Click(Get("sidechain"));
    desktop.Settle();
    EXPECT_NEAR(Play({0.5f, 0.5f}), 0, 1e-4) << "what the high-pass leaves of a steady level";
    buttons[0]->Click(Get("sidechain"));
    Click("lowpass");
    const VoXMLItem settings = Save();
    EXPECT_EQ(settings.GetInteger("SideChainEnable", -1), 0);
    EXPECT_NEAR(settings.GetNumber("SideChainMaxFrequency", 0), std::sqrt(20.0 * 20000), 20);
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>(3, kVoSettingsChanged));
    hands.Click(GetPlace(Get("highpass")), 0, VoClick::kRight);
    EXPECT_EQ(Get("highpass").GetShownText(), VoString("20.0Hz")) << "by default it cuts nothing off";
}

TEST_F(CompressorPanel, ShowsWhatItDoesToTheSound) {
    Load(R"(<settings halfgain="0" amplituderatio="0" parameterratio="6" parameterattack="0"
        parameterrmslength="0" parametermaximize="0"/>)");
    const VoBitmap output = TakeRow("output", 4), reduction = TakeRow("gainreduction", 4);
    const double end = output.GetWidth() - 1;
    EXPECT_EQ(GetOrigin(Get("output")).x, At(0, 0).x) << "on the scale of the graph";
    EXPECT_EQ(GetOrigin(Get("gainreduction")).x + reduction.GetWidth() - 1, At(1, 0).x);
    const double left = std::pow(0.25, 5.0 / 6);
    EXPECT_NEAR(Play({1, 1}), left, 1e-4);
    const auto [first, last] = FindChange(output, TakeRow("output", 4));
    EXPECT_EQ(first, 0);
    EXPECT_NEAR(last / end, std::sqrt((std::sqrt(left) - 0.001) / 0.999), 0.01);
    const auto [from, to] = FindChange(reduction, TakeRow("gainreduction", 4));
    EXPECT_NEAR(from / end, std::sqrt(left), 0.01);
    EXPECT_NEAR(to / end, 1, 0.01);

    // A line for each channel, of which there may be more than are processed.
    plugin.Call(kVoSetEffectFormat, 10, 48000);
    Set("linkchannels", 0);
    plugin.Call(kVoSkip, 480000);
    const int row = Get<VoGraphEditor>("shapeeditor").GetGraphArea().top + 3;
    const VoBitmap silent = TakeRow("shapeeditor", row);
    Play({0.0625f, 0.0625f, 0.0625f, 0.0625f, 0.0625f, 0.0625f, 0.0625f, 0.25f, 1, 1});
    const auto lines = FindChange(silent, TakeRow("shapeeditor", row));
    const int origin = GetOrigin(Get("shapeeditor")).x;
    EXPECT_NEAR(lines.second, At(0.5, 0).x - origin, 2);
    plugin.Call(kVoSkip, 480000);
    EXPECT_EQ(FindChange(silent, TakeRow("shapeeditor", row)).second, -1);
    EXPECT_EQ(FindChange(reduction, TakeRow("gainreduction", 4)).second, -1);
}

TEST_F(CompressorPanel, IsUsedWhileSoundRuns) {
    const Meddler audio([this](std::mt19937& random) {
        plugin.Call(kVoSetEffectFormat, 2, 44100 + static_cast<int>(random() % 2));
        Play({0.5f, 0.7f});
    });
    const Meddler host([this](std::mt19937& random) {
        for (const char* const name : {"customshape", "linkchannels"})
            plugin.FindParameter(VoString::FromLiteral(name))->SetInteger(static_cast<int>(random() % 2));
        plugin.FindParameter("threshold")->SetReal(static_cast<double>(random() % 100) / 100);
        plugin.Call(kVoUpdateParameters, 0);
    });
    for (int i = 0; i < 50; ++i) {
        hands.Drag({At(0.5, 0.5), At(0.6, 0.2)});
        hands.Drag({At(0, 0), At(1, 1)});
        Click("highpass");
        if (i % 10 == 9) {
            window.ClosePanel();
            window.OpenPanel();
            desktop.Settle();
        }
    }
}
