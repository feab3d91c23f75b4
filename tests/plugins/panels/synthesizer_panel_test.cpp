/*
 * Operates the synthesizer's panel with simulated clicks and keys, and compares the outcome in
 * three places: the controls on screen, the notifications of the plug-in, and the settings that it
 * saves. The fixture opens everything and the tests read single inputs back through its helpers.
 * Notifications are compared as exact lists, so a test first takes out those of earlier steps.
 */
#include "host/look/host_style.h"
#include "host/sound/instrument_player.h"
#include "support/desktop_actions.h"
#include "support/panel_test.h"

namespace {

/// Uses the host's own style, because check boxes without a text have no height in the plain style.
struct SynthesizerPanel : PanelTest {
    SynthesizerPanel() : PanelTest("VoSynthesizer4NNAudioStreamPluginInterface") {
        window.SetStyle(&style);
        desktop.ProcessEvents();
        // Discards what the setup has reported, so that tests see only the notifications of their
        // own actions.
        plugin.TakeNotifications();
    }
    // The style is destroyed before the window, which belongs to the base class, so the window has
    // to let go of it here.
    ~SynthesizerPanel() override { window.SetStyle(nullptr); }

    VoHostStyle style{1};

    /// Returns the saved settings of a mixer input. The element gets a common name, so that inputs can be
    /// compared.
    std::string GetSaved(const VoString& input) {
        VoXMLItem settings = Save().CopySubItem(input);
        settings.SetName("input");
        return FormatXML(settings);
    }
    double GetLength(const VoString& input) { return Save().FindSubItem(input)->GetNumber("length", 0); }
};

} // namespace

TEST_F(SynthesizerPanel, ShowsTheEditorsOfTheSelectedInput) {
    EXPECT_TRUE(Get("Oscillator1signal").IsShowing());
    VoHostInstrumentPlayer player(plugin);
    // The note must already sound before the click, because the next block shows whether it has
    // survived.
    player.Render(0.01);
    Click("Mixervisibility5");
    EXPECT_GT(player.Render(0.05)[0][500], 0.4F) << "selecting an input must not end the note";
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoPanelChanged});
    const auto expectNoise = [this] {
        EXPECT_TRUE(Get("NoiseGen2length").IsShowing());
        EXPECT_FALSE(Get("Oscillator1signal").IsShowing());
        EXPECT_FALSE(Get("BandPassoscillator1trackerpanel").IsShowing());
    };
    expectNoise();
    // The selection must outlast the panel, so the same checks are repeated on a newly opened one.
    window.ClosePanel();
    window.OpenPanel();
    desktop.ProcessEvents();
    expectNoise();

    Click("NoiseGen2length"); // clicks the middle of the slider, which is a quarter of the range
    // Panel and settings name this input differently: the control NoiseGen2length changes the
    // element BandPass2.
    EXPECT_NEAR(GetLength("BandPass2"), 2.5, 0.2);
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoSettingsChanged});
}

TEST_F(SynthesizerPanel, CopiesAndPastesAMixerInput) {
    // Mixer controls count from 0, but oscillators and saved elements from 1, so Mixerpaste2
    // changes envelope3.
    const std::string initial = GetSaved("envelope3");
    {
        // The key press must be prepared before the click, because it has to arrive while the
        // click is still being handled.
        const DesktopActions userInput(desktop, {[&] { user.Press(kVoKeyEnter); }});
        Click("Mixerpaste2");
    }
    EXPECT_EQ(GetSaved("envelope3"), initial) << "without data in the clipboard, pasting must change nothing";
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>());

    Click("Mixervisibility1");
    Click("Oscillator2phase");
    Click("Mixerpan1");
    Click("Mixerenable1");
    {
        const DesktopActions userInput(desktop, {[&] {
                                           desktop.PressKey(kVoKeyEnd);
                                           user.Press(kVoKeyEnter);
                                       }});
        Click("Mixermode1");
    }
    Click("Mixercopy1");
    plugin.TakeNotifications();
    Click("Mixerpaste2");
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoSettingsChanged});
    // Without this check, the next one could also pass if neither the edits nor the paste had any
    // effect.
    EXPECT_NE(GetSaved("envelope3"), initial);
    EXPECT_EQ(GetSaved("envelope3"), GetSaved("envelope2"));
    EXPECT_EQ(Get("Mixermode2").GetDisplayText(), VoString("Freq"));
    Click("Mixervisibility2");
    EXPECT_EQ(Get("Oscillator3phase").GetDisplayText(), Get("Oscillator2phase").GetDisplayText());

    // Loads settings without the panel's help, and the visible controls must follow: mode 1 is
    // shown as "Ring" and a phase of 0.25 as "25%".
    Load(R"(<settings><envelope3 mixermode="1" phase="0.25"/></settings>)");
    EXPECT_EQ(Get("Mixermode2").GetDisplayText(), VoString("Ring"));
    EXPECT_EQ(Get("Oscillator3phase").GetDisplayText(), VoString("25%"));
}
