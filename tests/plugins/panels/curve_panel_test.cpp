#include "support/panel_test.h"

#include <random>

namespace {

struct CurveCase {
    std::string plugin;
    VoString graph; ///< the control's name
};

/// The panels that are one drawn curve.
class CurvePanel : public PanelTest, public testing::WithParamInterface<CurveCase> {
protected:
    CurvePanel() : PanelTest("Vo" + GetParam().plugin + "AudioEffectPluginInterface") {}

    /// What becomes of noise, once the effect has got going.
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

TEST_P(CurvePanel, BringsWhatIsDrawnToTheSoundAndToTheHost) {
    const std::vector<float> before = Play(plugin);
    plugin.TakeNotifications();
    const auto& editor = Get<VoGraphEditor>(GetParam().graph);
    const VoRect& area = editor.GetGraphArea();
    hands.DoubleClick(GetOrigin(editor) + VoPoint{area.left + area.GetWidth() / 3, area.top + 20});
    EXPECT_FALSE(plugin.TakeNotifications().empty());

    const VoXMLItem settings = Save();
    ASSERT_EQ(settings.FindSubItem("graph")->GetSubItems().size(), 3u);
    const std::vector<float> drawn = Play(plugin);
    EXPECT_GT(GetDistance(drawn, before), 0.05);
    VoHostPlugin another(library.FindEntry("Vo" + GetParam().plugin + "AudioEffectPluginInterface"));
    another.Call(kVoLoadSettings, &settings);
    EXPECT_LT(GetDistance(drawn, Play(another)), 1e-3) << "what is heard is what is saved";

    // What the host loads shows at once.
    const VoPoint origin = GetOrigin(editor);
    const auto take = [&] {
        return desktop.TakePicture(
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
