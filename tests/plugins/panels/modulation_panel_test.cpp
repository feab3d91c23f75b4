/*
 * Checks that the wave editors of the tremolo and the ring modulator agree with the saved settings
 * and the sound. A new shape arrives through a click, loaded settings or the slider, and the tests
 * then compare played sound, pixels or saved values. The harder cases change the wave while a
 * second thread plays it, close the panel during a click that has opened another window, and
 * reopen the panel while the host holds the list of its editors.
 */
#include "gui/controls/tracker.h"
#include "gui/editors/signal_editor.h"
#include "support/desktop_actions.h"
#include "support/panel_test.h"

#include <atomic>
#include <thread>

namespace {

struct TremoloPanel : PanelTest {
    TremoloPanel() : PanelTest("VoTremoloAudioEffectPluginInterface") {}

    /// Plays a second of a constant sound, whose volume follows the wave.
    static std::vector<float> Play(VoHostPlugin& player) {
        std::vector<float> sound(48000, 0.5f);
        float* channel = sound.data();
        player.Call(kVoSetEffectFormat, 1, 48000);
        player.Call(kVoProcess, &channel, &channel, 48000);
        return sound;
    }
};

struct RingModulatorPanel : PanelTest {
    RingModulatorPanel() : PanelTest("VoRingModulatorAudioEffectPluginInterface", {600, 700}) {}
};

} // namespace

TEST_F(TremoloPanel, AppliesAndSavesTheEditedWave) {
    // Both plug-ins load the same settings and play equally often, so their sounds can be compared
    // for exact equality, even if something carried over from one second to the next.
    VoHostPlugin another(library.FindEntryFunction("VoTremoloAudioEffectPluginInterface"));
    const VoXMLItem initial = Save(); // contains rounded values, which both plug-ins load
    plugin.Call(kVoLoadSettings, &initial);
    another.Call(kVoLoadSettings, &initial);
    desktop.ProcessEvents();
    const std::vector<float> sine = Play(plugin);
    EXPECT_EQ(Play(another), sine);

    Click("Shape"); // the middle of the slider selects the middle shape
    EXPECT_EQ(plugin.TakeNotifications(), std::vector{1}) << "the host must be notified once";
    const VoXMLItem settings = Save();
    EXPECT_NEAR(settings.FindSubItem("shape")->GetNumber("value", 0), 7.5, 0.2);

    const std::vector<float> changed = Play(plugin);
    EXPECT_NE(changed, sine);
    another.Call(kVoLoadSettings, &settings);
    EXPECT_EQ(Play(another), changed) << "the saved settings must produce the same sound";
}

TEST_F(TremoloPanel, ShowsLoadedSettings) {
    const auto& editor = Get<VoSignalGeneratorEditor>("signaleditor");
    const VoRect picture = editor.GetControlRect();
    // This point lies inside the filled area of the initial wave. The checks below look a tenth of
    // the width further left, where a thin peak leaves the background visible but a rectangle is
    // filled.
    const VoPoint crest = GetOrigin(editor) + VoPoint{picture.left + picture.GetWidth() / 4,
                                                      picture.top + picture.GetHeight() / 5};
    const VoColor filled = GetPixel(crest);
    Load(R"(<settings><shape value="0"/></settings>)"); // a wave with thin peaks
    EXPECT_EQ(Get("Shape").GetDisplayText(), VoString("Exponencial"));
    EXPECT_NE(GetPixel(crest - VoPoint{picture.GetWidth() / 10, 0}), filled);
    EXPECT_TRUE(plugin.TakeNotifications().empty());
    // The shape can also be given as an attribute of the settings instead of a separate item.
    Load(R"(<settings shape="11"/>)");
    EXPECT_EQ(Get("Shape").GetDisplayText(), VoString("Rectangle"));
    EXPECT_EQ(GetPixel(crest - VoPoint{picture.GetWidth() / 10, 0}), filled);
}

TEST_F(TremoloPanel, NeverPlaysAnIncompleteWave) {
    plugin.FindParameter("depth")->SetReal(1.0);
    std::atomic<bool> isDone = false;
    std::thread audio([&] {
        while (!isDone) {
            const std::vector<float> sound = Play(plugin); // four periods of the wave
            // A period has 12000 samples, so this compares the first period with the fourth, 36000
            // samples later. A new shape may begin with the next call of Play, but not within one.
            // After a failure the thread ends early, and can still be joined.
            for (std::size_t i = 0; i < 12000; ++i)
                if (std::abs(sound[i] - sound[i + 36000]) > 1e-3f)
                    return ADD_FAILURE() << "the wave has changed while it was playing";
        }
    });
    auto& shape = Get<VoTracker>("Shape");
    for (int i = 0; i < 100; ++i) {
        shape.SetNormalizedValue(i % 25 / 25.0);
        desktop.ProcessEvents();
    }
    isDone = true;
    audio.join();
}

TEST_F(TremoloPanel, CanBeClosedWhileAnotherWindowIsOpen) {
    const auto closePanelDuringClick = [&](VoPoint position) {
        window.OpenPanel();
        desktop.ProcessEvents();
        const std::size_t open = desktop.GetVisibleWindows().size();
        std::size_t openDuringClick = 0;
        // The action runs during the click, when the other window is already open, and closes the
        // panel beneath it. Afterwards the number of windows must be back at its first value, so
        // the other window has to disappear with the panel.
        const DesktopActions actions(desktop, {[&] {
                                         openDuringClick = desktop.GetVisibleWindows().size();
                                         window.ClosePanel();
                                     }});
        user.Click(position);
        EXPECT_EQ(openDuringClick, open + 1);
        EXPECT_EQ(desktop.GetVisibleWindows().size(), open);
    };
    closePanelDuringClick(GetCenter(Get("edit")));
    // The panel must be open before the next line, which looks up the control before the lambda
    // can open the panel.
    window.OpenPanel();
    desktop.ProcessEvents();
    closePanelDuringClick(GetCenter(Get("signaleditor"))); // opens the menu of shapes
    EXPECT_TRUE(plugin.TakeNotifications().empty());
}

TEST_F(RingModulatorPanel, ShowsAWaveForEachOscillator) {
    const VoControl &first = Get("signaleditor0"), &second = Get("signaleditor1");
    EXPECT_GT(GetOrigin(second).y, GetOrigin(first).y);
    const auto getEnd = [&](const VoControl& control) {
        return GetOrigin(control).y + control.GetCurrentSize().y;
    };
    EXPECT_NEAR(getEnd(second), getEnd(Get("editor")), 1) << "the editors must fill the height of the panel";
    EXPECT_EQ(first.GetCaption(), VoString("Oscillator 1 shape"));
    // Only the second oscillator is clicked, so the first must keep its shape.
    user.Click(GetCenter(*second.Find("Shape")));
    const VoXMLItem settings = Save();
    EXPECT_EQ(settings.FindSubItem("Shape0")->GetNumber("value", 0), 5);
    EXPECT_NEAR(settings.FindSubItem("Shape1")->GetNumber("value", 0), 7.5, 0.2);

    // The host can access the editors through the list of generators.
    const std::span entries(plugin.GetInfo().generators, 2);
    EXPECT_EQ(entries[0].editor, &first);
    EXPECT_EQ(entries[1].editor, &second);
    // Closing the panel clears the editors in the host's list, and opening it fills them in again.
    // The references from above belong to the closed panel, so the editor has to be looked up
    // anew.
    window.ClosePanel();
    EXPECT_EQ(entries[1].editor, nullptr);
    window.OpenPanel();
    EXPECT_EQ(entries[1].editor, &Get("signaleditor1"));
    EXPECT_NE(Get("signaleditor1").Find("Shape")->GetDisplayText(), VoString("Sine"));
}
