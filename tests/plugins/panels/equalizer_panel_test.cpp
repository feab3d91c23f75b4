#include "data/values/unit_text.h"
#include "host/look/host_style.h"
#include "support/desktop_actions.h"
#include "support/panel_test.h"

namespace {

/// Six bands, of which the fourth is switched on: 1 kHz at 0 dB is in its point.
class EqualizerPanel : public PanelTest {
protected:
    EqualizerPanel() : PanelTest("VoEqualizerAudioEffectPluginInterface", {700, 500}) {
        plugin.TakeNotifications();
    }

    double GetSaved(int band, const VoString& attribute) {
        const VoXMLItem settings = Save();
        return settings.FindSubItem("graph")->GetSubItems()[band]->GetNumber(attribute, 0);
    }
    std::string GetText(const VoString& name) { return Get(name).GetShownText().ToUTF8(); }
    /// How loud a tone of 1 kHz comes out.
    double GetLevel() {
        std::vector<float> tone(4800);
        for (std::size_t i = 0; i < tone.size(); ++i)
            tone[i] =
                static_cast<float>(0.1 * std::sin(6.283185307179586 * 1000 * static_cast<double>(i) / 48000));
        std::vector<float> other = tone;
        float* channels[] = {tone.data(), other.data()};
        plugin.Call(kVoProcess, channels, channels, static_cast<int>(tone.size()));
        return *std::ranges::max_element(tone.begin() + 2400, tone.end()) / 0.1;
    }
};

const double kPitch = std::lerp(std::log10(20.0), std::log10(20000.0), 0.5); // of the fourth band

} // namespace

TEST_F(EqualizerPanel, MovesBandsByTheirPointsAndHearsThem) {
    EXPECT_NEAR(GetLevel(), 1, 0.01);
    hands.Drag({At(kPitch, 0), At(3, 12)});
    EXPECT_NEAR(GetSaved(3, "x"), 3, 0.02);
    EXPECT_NEAR(GetSaved(3, "y"), 12, 0.2);
    EXPECT_NEAR(GetLevel(), std::pow(10, 12 / 20.0), 0.1);
    EXPECT_EQ(GetText("freq4"), VoFrequencyLogText(GetSaved(3, "x")).ToUTF8()) << "the row follows";
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoSettingsChanged});

    desktop.MoveMouse(At(3, 12));
    double width = std::pow(19.4 / 19.95, 4);
    for (const auto& [held, taken] : {std::pair<std::uint8_t, double>{0, 0.05}, {kVoControlHeld, 0.001}}) {
        desktop.HoldKeys(held);
        desktop.TurnWheel(-240);
        desktop.HoldKeys(0);
        desktop.Settle();
        width -= taken;
        EXPECT_NEAR(GetSaved(3, "q"), 20 - 19.95 * std::pow(width, 0.25), 0.002);
    }
    desktop.DoubleClickButton(VoClick::kLeft);
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.Settle();
    EXPECT_NEAR(GetLevel(), 1, 0.01) << "switched off";
}

TEST_F(EqualizerPanel, DrawsItsCurveForTheRateOfTheSoundAsSoonAsThereIsOne) {
    hands.Drag({At(kPitch, 0), At(3, 12)});
    constexpr double kSevenKHz = 0.848;
    const auto expectCurve = [&](double height) {
        for (int i = 0; i < 500 && std::abs(FindCurve(kSevenKHz) - height) > 0.02; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            desktop.Settle();
        }
        EXPECT_NEAR(FindCurve(kSevenKHz), height, 0.02);
    };
    const double height = FindCurve(kSevenKHz);
    plugin.Call(kVoSetEffectFormat, 2, 8000);
    expectCurve(0.75);                     // the mirror of 1 kHz
    plugin.Call(kVoSetEffectFormat, 0, 0); // as before the first one
    expectCurve(height);
}

TEST_F(EqualizerPanel, FollowsWhatTheHostLoads) {
    // A drag goes on while the host loads a song: it ends, and doesn't change what was loaded.
    desktop.MoveMouse(At(kPitch, 0));
    desktop.PressButton(VoClick::kLeft);
    Load(
        R"(<settings halfgain="0"><graph><point x="2" y="-3" q="2" type="Notch"/><point x="2.5"/></graph></settings>)");
    desktop.MoveMouse(At(3, 20));
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.Settle();
    EXPECT_EQ(GetText("freq1"), "100Hz");
    EXPECT_EQ(GetText("q1"), "Q = 2.00");
    EXPECT_EQ(GetText("gain1"), "-3.00dB");
    EXPECT_EQ(GetSaved(3, "y"), 0);
}

TEST_F(EqualizerPanel, RestoresTheStateOfItsGraphIntoTheSound) {
    auto& editor = Get<VoGraphEditor>("shapeeditor");
    VoXMLItem state("state");
    editor.SaveState(state);
    editor.SaveState(state); // over the first
    hands.Drag({At(kPitch, 0), At(3, 12)});
    plugin.TakeNotifications();
    editor.LoadState(state);
    desktop.Settle();
    EXPECT_EQ(GetText("gain4"), "0.00dB");
    EXPECT_EQ(GetSaved(3, "y"), 0);
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoSettingsChanged});
    editor.LoadState(ItemOf(R"(<state><graph1><point y="99"/></graph1></state>)"));
    desktop.Settle();
    EXPECT_EQ(GetSaved(0, "y"), 24);
    EXPECT_EQ(GetSaved(5, "y"), -6) << "it has no point there";
}

TEST_F(EqualizerPanel, ChoosesTypesFromAMenuThatMayOutliveIt) {
    const auto choose = [&] {
        desktop.PressKey(kVoKeyEnd);
        hands.Press(kVoKeyEnter);
    };
    {
        const DesktopActions input(desktop, {choose});
        hands.Click(At(kPitch, 0), 0, VoClick::kRight);
    }
    const auto getType = [&](std::size_t band) {
        return Save().FindSubItem("graph")->GetSubItems()[band]->GetAttribute("type").ToUTF8();
    };
    EXPECT_EQ(getType(3), "Notch");
    const DesktopActions input(desktop, {[&] {
                                   window.ClosePanel();
                                   choose();
                               }});
    Click("type1");
    EXPECT_EQ(getType(0), "Notch");
}

TEST_F(EqualizerPanel, DragsNothingOnAfterAMenu) {
    desktop.MoveMouse(At(kPitch, 0));
    desktop.PressButton(VoClick::kLeft);
    {
        const DesktopActions input(desktop, {[&] {
                                       desktop.ReleaseButton(VoClick::kLeft);
                                       desktop.PressKey(kVoKeyEscape);
                                   }});
        hands.Click(At(kPitch, 0), 0, VoClick::kRight);
    }
    desktop.MoveMouse(At(3, 20));
    desktop.Settle();
    EXPECT_NEAR(GetSaved(3, "y"), 0, 0.2);
}

TEST_F(EqualizerPanel, NumbersItsDarkBandsInLightWhereTextsAreDark) {
    EXPECT_GT(GetPixel(GetPlace(Get("label"))).green, 200);
}

TEST_F(EqualizerPanel, HasPointsAsLargeAsTheScreenWantsThem) {
    library.GetWindows().SetDefaultStyle(std::make_unique<VoHostStyle>(2));
    window.SetSize({1400, 1000});
    desktop.Settle();
    hands.Drag({At(kPitch, 0) - VoPoint{12, 12}, At(3, 12)});
    EXPECT_NEAR(GetSaved(3, "x"), 3, 0.02);
    hands.Drag({At(3, 12) + VoPoint{40, 0}, At(3, 12) + VoPoint{60, 0}});
    EXPECT_NEAR(GetSaved(3, "q"), 20 - 19.95 * std::pow(0.5, 0.25), 0.2) << "halfway from 20 pixels to 100";
}
