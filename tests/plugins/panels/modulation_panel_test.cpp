#include "gui/controls/tracker.h"
#include "gui/editors/signal_editor.h"
#include "support/desktop_actions.h"
#include "support/panel_test.h"

#include <atomic>
#include <thread>

namespace {

struct TremoloPanel : PanelTest {
    TremoloPanel() : PanelTest("VoTremoloAudioEffectPluginInterface") {}

    /// A second of steady sound, which the wave lets tremble.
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

TEST_F(TremoloPanel, BringsItsWaveToTheSoundAndToTheHost) {
    VoHostPlugin another(library.FindEntry("VoTremoloAudioEffectPluginInterface"));
    const VoXMLItem initial = Save(); // which rounds the rate
    plugin.Call(kVoLoadSettings, &initial);
    another.Call(kVoLoadSettings, &initial);
    desktop.Settle();
    const std::vector<float> sine = Play(plugin);
    EXPECT_EQ(Play(another), sine);

    Click("Shape"); // the middle of the shapes
    EXPECT_EQ(plugin.TakeNotifications(), std::vector{1}) << "told once";
    const VoXMLItem settings = Save();
    EXPECT_NEAR(settings.FindSubItem("shape")->GetNumber("value", 0), 7.5, 0.2);

    const std::vector<float> changed = Play(plugin);
    EXPECT_NE(changed, sine);
    another.Call(kVoLoadSettings, &settings);
    EXPECT_EQ(Play(another), changed) << "what is heard is what is saved";
}

TEST_F(TremoloPanel, ShowsWhatTheHostLoads) {
    const auto& editor = Get<VoSignalGeneratorEditor>("signaleditor");
    const VoRect picture = editor.GetControlRect();
    const VoPoint crest = GetOrigin(editor) + VoPoint{picture.left + picture.GetWidth() / 4,
                                                      picture.top + picture.GetHeight() / 5};
    const VoColor filled = GetPixel(crest);
    Load(R"(<settings><shape value="0"/></settings>)"); // thin peaks
    EXPECT_EQ(Get("Shape").GetShownText(), VoString("Exponencial"));
    EXPECT_NE(GetPixel(crest - VoPoint{picture.GetWidth() / 10, 0}), filled);
    EXPECT_TRUE(plugin.TakeNotifications().empty());
    Load(R"(<settings shape="11"/>)");
    EXPECT_EQ(Get("Shape").GetShownText(), VoString("Rectangle"));
    EXPECT_EQ(GetPixel(crest - VoPoint{picture.GetWidth() / 10, 0}), filled);
}

TEST_F(TremoloPanel, LetsNoHalfMadeWaveBeHeard) {
    plugin.FindParameter("depth")->SetReal(1.0);
    std::atomic<bool> isDone = false;
    std::thread audio([&] {
        while (!isDone)
            for (const float sample : Play(plugin))
                if (!(sample >= -1e-6f && sample <= 1.0f + 1e-6f))
                    return ADD_FAILURE() << sample << " is more than twice what went in, or inverted";
    });
    auto& shape = Get<VoTracker>("Shape");
    for (int i = 0; i < 100; ++i) {
        shape.SetNormalizedValue(i % 25 / 25.0);
        desktop.Settle();
    }
    isDone = true;
    audio.join();
}

TEST_F(TremoloPanel, MayEndWithAWindowOpen) {
    const auto closeMeanwhile = [&](VoPoint place) {
        window.OpenPanel();
        desktop.Settle();
        const std::size_t open = desktop.GetShownWindows().size();
        std::size_t openMeanwhile = 0;
        const DesktopActions actions(desktop, {[&] {
                                         openMeanwhile = desktop.GetShownWindows().size();
                                         window.ClosePanel();
                                     }});
        hands.Click(place);
        EXPECT_EQ(openMeanwhile, open + 1);
        EXPECT_EQ(desktop.GetShownWindows().size(), open);
    };
    closeMeanwhile(GetPlace(Get("edit")));
    window.OpenPanel();
    desktop.Settle();
    closeMeanwhile(GetPlace(Get("signaleditor"))); // the menu of shapes
    EXPECT_TRUE(plugin.TakeNotifications().empty());
}

TEST_F(RingModulatorPanel, HasAWaveForEachOscillator) {
    const VoControl &first = Get("signaleditor0"), &second = Get("signaleditor1");
    EXPECT_GT(GetOrigin(second).y, GetOrigin(first).y);
    const auto getEnd = [&](const VoControl& control) {
        return GetOrigin(control).y + control.GetShownSize().y;
    };
    EXPECT_NEAR(getEnd(second), getEnd(Get("editor")), 1) << "they share all the height";
    EXPECT_EQ(first.GetCaption(), VoString("Oscillator 1 shape"));
    hands.Click(GetPlace(*second.Find("Shape")));
    const VoXMLItem settings = Save();
    EXPECT_EQ(settings.FindSubItem("Shape0")->GetNumber("value", 0), 5);
    EXPECT_NEAR(settings.FindSubItem("Shape1")->GetNumber("value", 0), 7.5, 0.2);

    // The host finds them beside their generators.
    const std::span entries(plugin.GetInfo().generators, 2);
    EXPECT_EQ(entries[0].editor, &first);
    EXPECT_EQ(entries[1].editor, &second);
    window.ClosePanel();
    EXPECT_EQ(entries[1].editor, nullptr);
    window.OpenPanel();
    EXPECT_EQ(entries[1].editor, &Get("signaleditor1"));
    EXPECT_NE(Get("signaleditor1").Find("Shape")->GetShownText(), VoString("Sine"));
}
