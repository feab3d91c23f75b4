/*
 * Checks that the graph, the text controls, the saved settings and the sound of an equalizer
 * agree. The tests drag points to positions given as a logarithmic frequency and a gain in dB,
 * then read the result from the saved settings, the controls, the drawn curve or a filtered tone.
 * Input sent directly to the desktop is followed by processing its events before the result is
 * read. Several tests interrupt a drag or an open menu by loading settings, opening a menu or
 * closing the panel.
 */
#include "data/values/unit_text.h"
#include "host/look/host_style.h"
#include "support/desktop_actions.h"
#include "support/panel_test.h"
#include "support/pixels.h"

namespace {

/// The panel of a new equalizer, in which only the fourth of six bands is enabled.
class EqualizerPanel : public PanelTest {
protected:
    EqualizerPanel() : PanelTest("VoEqualizerAudioEffectPluginInterface", {700, 500}) {
        plugin.TakeNotifications();
    }

    // Bands count from 0 here, whereas the names of the controls count from 1: band 3 belongs to
    // "freq4". A missing attribute reads as 0.
    double GetSaved(int band, const VoString& attribute) {
        const VoXMLItem settings = Save();
        return settings.FindSubItem("graph")->GetSubItems()[band]->GetNumber(attribute, 0);
    }
    std::string GetText(const VoString& name) { return Get(name).GetDisplayText().ToUTF8(); }
    /// Returns the gain of a tone at 1 kHz.
    double GetLevel() {
        // The tone lasts 100 ms, and only the peak of its second half counts, when the filter has
        // settled. With 48 samples per period, some sample lies within half a step of the crest,
        // so the peak is at most about 0.2 % too low.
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

// The initial frequency of the fourth band.
const double kLogFrequency = std::lerp(std::log10(20.0), std::log10(20000.0), 0.5);

} // namespace

TEST_F(EqualizerPanel, EditsBandsInTheGraph) {
    EXPECT_NEAR(GetLevel(), 1, 0.01);
    // The horizontal axis is a base-10 logarithm, so 3 means 1000 Hz, the tone of GetLevel. There,
    // 12 dB multiply the amplitude by about 3.98.
    user.Drag({GetGraphPosition(kLogFrequency, 0), GetGraphPosition(3, 12)});
    EXPECT_NEAR(GetSaved(3, "x"), 3, 0.02);
    EXPECT_NEAR(GetSaved(3, "y"), 12, 0.2);
    EXPECT_NEAR(GetLevel(), std::pow(10, 12 / 20.0), 0.1);
    EXPECT_EQ(GetText("freq4"), VoFrequencyLogText(GetSaved(3, "x")).ToUTF8())
        << "the slider must show the new value";
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoSettingsChanged});

    desktop.MoveMouse(GetGraphPosition(3, 12));
    // The wheel changes a width between 0 and 1, from which q follows as 20 - 19.95 * width^0.25.
    // The band starts at q = 0.6, a width of 0.894. The first turn makes it 0.844 (q = 0.877), the
    // finer one with Control held 0.843 (q = 0.883).
    double width = std::pow(19.4 / 19.95, 4);
    for (const auto& [held, widthChange] :
         {std::pair<std::uint8_t, double>{0, 0.05}, {kVoControlHeld, 0.001}}) {
        desktop.SetModifierKeys(held);
        desktop.TurnWheel(-240);
        desktop.SetModifierKeys(0);
        desktop.ProcessEvents();
        width -= widthChange;
        EXPECT_NEAR(GetSaved(3, "q"), 20 - 19.95 * std::pow(width, 0.25), 0.002);
    }
    desktop.PressButtonForDoubleClick(VoClick::kLeft);
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.ProcessEvents();
    EXPECT_NEAR(GetLevel(), 1, 0.01) << "the double click must disable the band";
}

TEST_F(EqualizerPanel, ShowsTheValuesOfAPressedBand) {
    const auto takeScreenshot = [&] {
        return GetPixels(desktop.TakeScreenshot(desktop.GetWindowRect(window)));
    };
    user.Click(GetGraphPosition(kLogFrequency, 0)); // the first press also moves the focus, which repaints
    const auto before = takeScreenshot();
    desktop.PressButton(VoClick::kLeft);
    EXPECT_TRUE(takeScreenshot() != before);
}

TEST_F(EqualizerPanel, DrawsTheResponseForTheCurrentSampleRate) {
    user.Drag({GetGraphPosition(kLogFrequency, 0), GetGraphPosition(3, 12)});
    // The position of 7 kHz on an axis from 20 Hz to 20 kHz: (log10(7000) - log10(20)) / 3.
    constexpr double kSevenKHz = 0.848;
    const auto expectCurve = [&](double height) {
        // The curve may change some time after the call, so this polls for up to 5 seconds. The
        // check below reports the height if it never arrives.
        for (int i = 0; i < 500 && std::abs(FindCurveHeight(kSevenKHz) - height) > 0.02; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            desktop.ProcessEvents();
        }
        EXPECT_NEAR(FindCurveHeight(kSevenKHz), height, 0.02);
    };
    const double height = FindCurveHeight(kSevenKHz);
    // The curve must show the 12 dB of the band's centre here. On a scale from -24 to 24 dB, this
    // is 36 / 48 = 0.75.
    plugin.Call(kVoSetEffectFormat, 2, 8000);
    expectCurve(0.75);                     // at this sample rate, 7 kHz is mirrored to 1 kHz
    plugin.Call(kVoSetEffectFormat, 0, 0); // restores the state without a format
    expectCurve(height);
}

TEST_F(EqualizerPanel, ShowsLoadedSettings) {
    // The host loads settings while the user drags a point. This ends the drag, so it can't change the loaded
    // settings.
    desktop.MoveMouse(GetGraphPosition(kLogFrequency, 0));
    desktop.PressButton(VoClick::kLeft);
    // Sets two of the six bands; x = 2 means 10^2 = 100 Hz. If the drag went on, the movement
    // below would raise band 3 to about 20 dB.
    Load(
        R"(<settings halfgain="0"><graph><point x="2" y="-3" q="2" type="Notch"/><point x="2.5"/></graph></settings>)");
    desktop.MoveMouse(GetGraphPosition(3, 20));
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.ProcessEvents();
    EXPECT_EQ(GetText("freq1"), "100Hz");
    EXPECT_EQ(GetText("q1"), "Q = 2.00");
    EXPECT_EQ(GetText("gain1"), "-3.00dB");
    EXPECT_EQ(GetSaved(3, "y"), 0);
}

TEST_F(EqualizerPanel, AppliesTheRestoredStateOfTheGraph) {
    auto& editor = Get<VoGraphEditor>("shapeeditor");
    VoXMLItem state("state");
    editor.SaveState(state);
    editor.SaveState(state); // replaces the first state
    user.Drag({GetGraphPosition(kLogFrequency, 0), GetGraphPosition(3, 12)});
    plugin.TakeNotifications();
    editor.LoadState(state);
    desktop.ProcessEvents();
    EXPECT_EQ(GetText("gain4"), "0.00dB");
    EXPECT_EQ(GetSaved(3, "y"), 0);
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoSettingsChanged});
    editor.LoadState(ParseXML(R"(<state><graph1><point y="99"/></graph1></state>)"));
    desktop.ProcessEvents();
    EXPECT_EQ(GetSaved(0, "y"), 24);
    EXPECT_EQ(GetSaved(5, "y"), -6) << "bands without a saved point must not change";
}

TEST_F(EqualizerPanel, SetsTheFilterTypeEvenIfThePanelIsClosed) {
    const auto choose = [&] {
        desktop.PressKey(kVoKeyEnd);
        user.Press(kVoKeyEnter);
    };
    {
        const DesktopActions input(desktop, {choose});
        user.Click(GetGraphPosition(kLogFrequency, 0), 0, VoClick::kRight);
    }
    const auto getType = [&](std::size_t band) {
        return Save().FindSubItem("graph")->GetSubItems()[band]->GetAttribute("type").ToUTF8();
    };
    EXPECT_EQ(getType(3), "Notch");
    // Closes the panel under the open menu. The choice must still reach the plug-in, whose saved
    // settings can be read without a panel.
    const DesktopActions input(desktop, {[&] {
                                   window.ClosePanel();
                                   choose();
                               }});
    Click("type1");
    EXPECT_EQ(getType(0), "Notch");
}

TEST_F(EqualizerPanel, OpeningAMenuEndsTheDrag) {
    desktop.MoveMouse(GetGraphPosition(kLogFrequency, 0));
    desktop.PressButton(VoClick::kLeft);
    {
        // The button is released while the menu is open. If the drag had survived this, the
        // movement below would still pull the point up.
        const DesktopActions input(desktop, {[&] {
                                       desktop.ReleaseButton(VoClick::kLeft);
                                       desktop.PressKey(kVoKeyEscape);
                                   }});
        user.Click(GetGraphPosition(kLogFrequency, 0), 0, VoClick::kRight);
    }
    desktop.MoveMouse(GetGraphPosition(3, 20));
    desktop.ProcessEvents();
    EXPECT_NEAR(GetSaved(3, "y"), 0, 0.2);
}

TEST_F(EqualizerPanel, NumbersOfBandsAreReadable) {
    EXPECT_GT(GetPixel(GetCenter(Get("label"))).green, 200);
}

TEST_F(EqualizerPanel, PointsScaleWithTheScreen) {
    library.GetWindowSystem().SetDefaultStyle(std::make_unique<VoHostStyle>(2));
    window.SetSize({1400, 1000});
    desktop.ProcessEvents();
    user.Drag({GetGraphPosition(kLogFrequency, 0) - VoPoint{12, 12}, GetGraphPosition(3, 12)});
    EXPECT_NEAR(GetSaved(3, "x"), 3, 0.02);
    // Dragging beside the point changes the width. A width of 0.5 gives q = 20 - 19.95 * 0.841 =
    // 3.22.
    user.Drag({GetGraphPosition(3, 12) + VoPoint{40, 0}, GetGraphPosition(3, 12) + VoPoint{60, 0}});
    EXPECT_NEAR(GetSaved(3, "q"), 20 - 19.95 * std::pow(0.5, 0.25), 0.2)
        << "60 pixels are halfway between the narrowest and the widest band";
}
