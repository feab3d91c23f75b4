#include "host/look/host_style.h"
#include "host/sound/note_loop.h"
#include "support/desktop_actions.h"
#include "support/panel_test.h"

namespace {

/// In the host's own look: check boxes without a text have no height in the plain one.
struct SynthesizerPanel : PanelTest {
    SynthesizerPanel() : PanelTest("VoSynthesizer4NNAudioStreamPluginInterface") {
        window.SetStyle(&style);
        desktop.Settle();
        plugin.TakeNotifications();
    }
    ~SynthesizerPanel() override { window.SetStyle(nullptr); }

    VoHostStyle style{1};

    /// The settings of one input of the mixer, without its name.
    std::string GetSaved(const VoString& input) {
        VoXMLItem own = Save().CopySubItem(input);
        own.SetName("input");
        return ContentOf(own);
    }
    double GetLength(const VoString& input) { return Save().FindSubItem(input)->GetNumber("length", 0); }
};

} // namespace

TEST_F(SynthesizerPanel, ShowsTheChainWhoseEyeIsOpen) {
    EXPECT_TRUE(Get("Oscillator1signal").IsShowing());
    VoHostNoteLoop loop(plugin);
    loop.Play(0.01);
    Click("Mixervisibility5");
    EXPECT_GT(loop.Play(0.05)[0][500], 0.4F) << "the note goes on";
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoPanelChanged});
    const auto expectNoise = [this] {
        EXPECT_TRUE(Get("NoiseGen2length").IsShowing());
        EXPECT_FALSE(Get("Oscillator1signal").IsShowing());
        EXPECT_FALSE(Get("BandPassoscillator1trackerpanel").IsShowing());
    };
    expectNoise();
    window.ClosePanel();
    window.OpenPanel();
    desktop.Settle();
    expectNoise();

    Click("NoiseGen2length"); // its middle, a quarter of the range
    EXPECT_NEAR(GetLength("BandPass2"), 2.5, 0.2);
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoSettingsChanged});
}

TEST_F(SynthesizerPanel, CopiesAWholeRowToAnother) {
    const std::string initial = GetSaved("envelope3");
    {
        const DesktopActions person(desktop, {[&] { hands.Press(kVoKeyEnter); }});
        Click("Mixerpaste2");
    }
    EXPECT_EQ(GetSaved("envelope3"), initial) << "there is nothing to paste";
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>());

    Click("Mixervisibility1");
    Click("Oscillator2phase");
    Click("Mixerpan1");
    Click("Mixerenable1");
    {
        const DesktopActions person(desktop, {[&] {
                                        desktop.PressKey(kVoKeyEnd);
                                        hands.Press(kVoKeyEnter);
                                    }});
        Click("Mixermode1");
    }
    Click("Mixercopy1");
    plugin.TakeNotifications();
    Click("Mixerpaste2");
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoSettingsChanged});
    EXPECT_NE(GetSaved("envelope3"), initial);
    EXPECT_EQ(GetSaved("envelope3"), GetSaved("envelope2"));
    EXPECT_EQ(Get("Mixermode2").GetShownText(), VoString("Freq"));
    Click("Mixervisibility2");
    EXPECT_EQ(Get("Oscillator3phase").GetShownText(), Get("Oscillator2phase").GetShownText());

    Load(R"(<settings><envelope3 mixermode="1" phase="0.25"/></settings>)");
    EXPECT_EQ(Get("Mixermode2").GetShownText(), VoString("Ring"));
    EXPECT_EQ(Get("Oscillator3phase").GetShownText(), VoString("25%"));
}
