#include "support/panel_test.h"

#include <random>

namespace {

struct CurveCase {
    std::string plugin;
    VoString graph; ///< name of the graph editor
};

/// Tests the panels that consist of a drawn curve.
class CurvePanel : public PanelTest, public testing::WithParamInterface<CurveCase> {
protected:
    CurvePanel() : PanelTest("Vo" + GetParam().plugin + "AudioEffectPluginInterface") {}

    /// Plays a second of noise, and returns the last part of the output, when the effect has settled.
    static std::vector<float> Play(VoHostPlugin& player) {
        std::mt19937 random(1);
        std::vector<float> sound(48000);
        for (float& sample : sound)
            sample = static_cast<float>(random() % 2000) / 1000 - 1;
        float* channel = sound.data();
        player.Call(kVoSetEffectFormat, 1, 48000);
        player.Call(kVoProcess, &channel, &channel, 48000);
        sound.erase(sound.begin(), sound.end() - 4800);
        return sound;
    }
    /// Loads the saved settings of the plug-in into a new one, and plays the same sound.
    std::vector<float> PlaySavedSettings() {
        const VoXMLItem settings = Save();
        VoHostPlugin another(
            library.FindEntryFunction("Vo" + GetParam().plugin + "AudioEffectPluginInterface"));
        another.Call(kVoLoadSettings, &settings);
        return Play(another);
    }
    static double GetDistance(const std::vector<float>& a, const std::vector<float>& b) {
        double distance = 0;
        for (std::size_t i = 0; i < a.size(); ++i)
            distance = std::max(distance, std::abs(double{a[i]} - b[i]));
        return distance;
    }
};

INSTANTIATE_TEST_SUITE_P(All, CurvePanel,
                         testing::Values(CurveCase{"WaveShaper", "shapeeditor"},
                                         CurveCase{"Convolver", "shapeeditor"},
                                         CurveCase{"GraphicalEqualizer", "frequencyresponse"}),
                         [](const auto& panel) { return panel.param.plugin; });

} // namespace

TEST_P(CurvePanel, AppliesAndSavesTheDrawnCurve) {
    const std::vector<float> before = Play(plugin);
    plugin.TakeNotifications();
    const auto& editor = Get<VoGraphEditor>(GetParam().graph);
    const VoRect& area = editor.GetGraphArea();
    user.DoubleClick(GetOrigin(editor) + VoPoint{area.left + area.GetWidth() / 3, area.top + 20});
    EXPECT_FALSE(plugin.TakeNotifications().empty());

    ASSERT_EQ(Save().FindSubItem("graph")->GetSubItems().size(), 3u);
    const std::vector<float> drawn = Play(plugin);
    EXPECT_GT(GetDistance(drawn, before), 0.05);
    EXPECT_LT(GetDistance(drawn, PlaySavedSettings()), 1e-3)
        << "the saved settings must produce the same sound";

    // The panel shows loaded settings at once.
    const VoPoint origin = GetOrigin(editor);
    const auto take = [&] {
        return desktop.TakeScreenshot(
            {origin.x + area.left, origin.y + area.top, origin.x + area.right, origin.y + area.bottom});
    };
    desktop.MoveMouse({0, 0});
    const VoBitmap picture = take();
    Load("<settings/>");
    const VoBitmap loaded = take();
    int changed = 0;
    for (int x = 0; x < picture.GetWidth(); ++x)
        changed += picture.GetPixel(x, 30) != loaded.GetPixel(x, 30);
    EXPECT_GT(changed, 10);
}

/// Draws a vertical step at the start of the curve. If the wave shaper lost the value before the step,
/// silence would become a loud constant signal.
TEST_P(CurvePanel, SavesAStepAtTheStartOfTheCurve) {
    const auto& editor = Get<VoGraphEditor>(GetParam().graph);
    const VoRect& area = editor.GetGraphArea();
    user.DoubleClick(GetOrigin(editor) + VoPoint{area.left, area.top + 20});
    ASSERT_EQ(Save().FindSubItem("graph")->GetSubItems().size(), 3u);
    EXPECT_LT(GetDistance(Play(plugin), PlaySavedSettings()), 1e-3);
}
