/*
 * Runs plugin windows on a simulated desktop and drives them with short scripts of mouse and key
 * input. The tests check scrolling on a low screen, the protection of settings against input to
 * controls out of sight, the link between controls and parameters, the notifications to the host,
 * and the size and place of windows. Settings are compared as saved XML text, so a change of any
 * saved value is noticed. The mouse position, the focus and the scroll position survive from one
 * script to the next, so the order of the calls matters.
 */
#include "host/window/plugin_window.h"

#include "host/look/host_style.h"
#include "host/window/script.h"
#include "plugins/vo_audio_plugins.h"
#include "support/temporary_folder.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

namespace {

/// A small screen with the panel of the synthesizer, which is the tallest of all panels.
struct LowScreen : testing::Test {
    LowScreen() {
        library.GetWindowSystem().SetDefaultStyle(std::make_unique<VoHostStyle>(1));
        desktop.SetWorkAreas({{0, 0, 1365, 767}});
        window = std::make_unique<VoHostPluginWindow>(plugin, "window");
        Open(*window);
    }
    // Saving of the window state must be switched off before the panel opens, so that a test
    // doesn't depend on the state left by another. The pending events are processed, so that the
    // callers see the final layout.
    void Open(VoHostPluginWindow& panel) {
        panel.GetOptions().autoSaveState = false;
        panel.OpenPanel();
        panel.Show();
        desktop.ProcessEvents();
    }
    static std::string Save(VoHostPlugin& savedPlugin) {
        VoXMLItem settings("settings");
        savedPlugin.Call(kVoSaveSettings, &settings);
        return FormatXML(settings);
    }
    // The lines are separated by line breaks. An empty string does nothing. If a line fails, the
    // exception from ThrowIfFailed() ends the test.
    void RunScript(const std::string& lines) {
        std::istringstream stream(lines);
        VoHostScript script(desktop, stream, "script");
        desktop.SetInputSource(&script); // dialogs execute the next lines of the script
        while (script.HandleNextInput())
            ;
        // The script is a local variable, so the desktop must not keep a pointer to it.
        desktop.SetInputSource(nullptr);
        script.ThrowIfFailed();
    }
    /// Returns the name of the control under the mouse.
    VoString GetNameUnderMouse() {
        return window->DescendantAt(desktop.GetCursorWindowPosition(*window)).GetName();
    }
    // The position is relative to the window, so it is negative for a control that is scrolled out
    // above the top.
    int GetTop(const VoString& name) { return window->Find(name)->GetPositionInWindow().y; }

    VoHostLibrary library{VO_LIBRARY_PATH};
    VoHostDesktop& desktop = library.GetWindowSystem().GetDesktop();
    VoHostPlugin plugin{library.FindEntryFunction("VoSynthesizer4NNAudioStreamPluginInterface")};
    // Declared last, so that the window is destroyed before the plugin and the library that it
    // uses.
    std::unique_ptr<VoHostPluginWindow> window;
};

} // namespace

TEST_F(LowScreen, ScrollsAPanelThatIsHigherThanTheScreen) {
    const VoRect rectangle = desktop.GetWindowRect(*window);
    // The edges are inclusive: 0 to 767 is the whole height of 768 pixels.
    EXPECT_EQ(rectangle, (VoRect{rectangle.left, 0, rectangle.right, 767}));
    const VoString first = window->GetFocusedControl()->GetName(), last = "BandPassoscillator1resonance";
    const int start = GetTop(first);
    ASSERT_GT(GetTop(last), 767);

    RunScript("move BandPassoscillator1resonance\nclick");
    EXPECT_EQ(GetNameUnderMouse(), last) << "the script must scroll to the control";
    EXPECT_LT(GetTop(first), 0);
    // Controls that are scrolled up lie behind the caption. There the window itself must be found,
    // or else clicks on the caption would reach a hidden control.
    for (int y = 0; y < 30; ++y)
        EXPECT_EQ(&window->DescendantAt({100, y}), window.get())
            << "the caption must cover the scrolled controls";

    // The focus is on the last control after the click, so Tab wraps around to the first one,
    // which is above the visible area.
    RunScript("key Tab");
    EXPECT_EQ(window->GetFocusedControl()->GetName(), first);
    EXPECT_GT(GetTop(first), 0) << "the new focused control must be visible";

    RunScript("move Oscillator1freqgraph 300 5"); // the caption of a graph; inside the graph, the wheel zooms
    const int oldTop = GetTop(first);
    RunScript("wheel -120");
    EXPECT_LT(GetTop(first), oldTop);
    RunScript("key PageDown");
    EXPECT_LT(GetTop(last), 767);
    // A click near the top of the scroll bar leads back to the start.
    RunScript("move scroller 5 5\nclick");
    EXPECT_EQ(GetTop(first), start);

    desktop.SetWorkAreas({{0, 0, 1919, 1199}});
    // Makes the window compute its size again for the larger work area. It then has room for the
    // whole panel and needs no scroll bar.
    window->ResetStyleSizes();
    desktop.ProcessEvents();
    EXPECT_FALSE(window->Find("scroller")->IsVisible());
    EXPECT_LT(GetTop(last), desktop.GetWindowRect(*window).GetHeight());
}

TEST_F(LowScreen, DoesNotChangeSlidersWhenItScrolls) {
    const std::string settings = Save(plugin);
    RunScript("move Oscillator1signal 300 100"); // a waveform, which doesn't use the wheel
    // The mouse stays in its place while the panel moves, so other controls pass under it. None of
    // them may take a turn of the wheel as a change of its value.
    for (int i = 0; i < 20; ++i)
        RunScript("wheel -120");
    EXPECT_LT(GetTop("BandPassoscillator1resonance"), 767);
    for (int i = 0; i < 20; ++i)
        RunScript("wheel 120");
    EXPECT_EQ(Save(plugin), settings);
}

TEST_F(LowScreen, DoesNotChangeControlsOutOfSightByKeys) {
    const struct {
        VoString name;
        std::string setFocus, key;
    } cases[] = {
        {"Mixerenable0", "", "Space"},
        {"Mixervolume0", "move Mixervolume0 40 8\nclick", "Left"},
        // The graph deletes the selected points when the key is released.
        {"Oscillator1freqgraph", "move Oscillator1freqgraph 300 60\ndoubleclick\nkey Ctrl+A", "Delete"},
    };
    // The low window ensures that one PageDown moves each of the controls out of sight.
    desktop.EmbedWindow(*window, VoMakeRectAt({0, 0}, {700, 500}));
    for (const auto& [name, setFocus, key] : cases) {
        // A reference, not a copy: it follows the control when the panel scrolls.
        const VoRect& visibleRect = window->Find(name)->GetVisibleRect();
        RunScript(setFocus);
        // Saved after the focus was set, because those clicks may change settings themselves.
        const std::string settings = Save(plugin);
        RunScript("key PageDown");
        EXPECT_TRUE(visibleRect.IsEmpty());
        // The first press only brings the control back into sight. The second one, below, must
        // change the settings, which proves that the key works and was held back before.
        RunScript("key " + key);
        EXPECT_FALSE(visibleRect.IsEmpty()) << "the key scrolls back to the control with the focus";
        EXPECT_EQ(Save(plugin), settings) << key;
        RunScript("key " + key);
        EXPECT_NE(Save(plugin), settings) << key;
    }
}

TEST_F(LowScreen, DoesNotChangeAControlOfWhichOnlyTheEdgeIsVisible) {
    // A reference that follows scrolling, while `height` keeps the full height for the comparison
    // at the end.
    const VoRect& visibleRect = window->GetFocusedControl()->GetVisibleRect();
    const int height = visibleRect.GetHeight();
    auto& scrollBar = dynamic_cast<VoScrollBar&>(*window->Find("scroller"));
    // Scrolls by single positions until at most two pixel rows of the control are left. The scroll
    // bar must notify the window, which would not move its content otherwise.
    for (int position = 0; visibleRect.GetHeight() > 2; ++position) {
        scrollBar.SetPosition(position, VoNotify::kYes);
        desktop.ProcessEvents();
    }
    const std::string settings = Save(plugin);
    RunScript("key Space");
    EXPECT_EQ(Save(plugin), settings);
    EXPECT_EQ(visibleRect.GetHeight(), height);
}

TEST_F(LowScreen, ScrollsByPageKeysWhileAListIsOutOfSight) {
    // The tree needs a folder that can be selected, and it must exist before the panel opens.
    // XDG_DATA_HOME must be set, because a string can't be made from a null pointer.
    std::filesystem::create_directories(std::string(std::getenv("XDG_DATA_HOME")) +
                                        "/VoAudioPlugins/SubSampleLibraries/folder");
    VoHostPlugin synthesizer(library.FindEntryFunction("VoSubSampleSynthesizerAudioStreamPluginInterface"));
    VoHostPluginWindow panel(synthesizer, "subsamples");
    Open(panel);
    const VoControl& tree = *panel.GetFocusedControl();
    ASSERT_EQ(tree.GetName(), "DirectoryTree");
    const int top = tree.GetPositionInWindow().y;
    RunScript("key Down\nmove panel9"); // selects a folder, and scrolls to the end
    ASSERT_TRUE(tree.GetVisibleRect().IsEmpty());
    // Saved after a folder was selected, so that a move of the selection by the page key would
    // show up as a difference.
    const std::string settings = Save(synthesizer);
    // The user holds the key, so that it repeats after the list has become visible.
    for (const bool isRepeat : {false, true, true}) {
        // The first press scrolls the panel until the tree is visible again. The repeated ones
        // must not go to the tree, although it has the focus and could now handle them.
        desktop.PressKey(kVoKeyPageUp, isRepeat);
        desktop.ProcessEvents();
    }
    EXPECT_EQ(tree.GetPositionInWindow().y, top);
    EXPECT_EQ(Save(synthesizer), settings) << "the key must not select another folder";
}

TEST_F(LowScreen, ChangesParametersWithTheirControls) {
    VoHostPlugin compressor(library.FindEntryFunction("VoCompressorAudioEffectPluginInterface"));
    VoParameterDescriptor& link = *compressor.FindParameter("linkchannels");
    link.SetInteger(5); // a document may contain this value, which means "on" like 1
    VoHostPluginWindow panel(compressor, "compressor");
    panel.GetOptions().autoSaveState = false;
    panel.Show();
    desktop.ProcessEvents();
    // Opening the window must not replace the 5 by the 1 that the check box would write. The click
    // below treats 5 as "on" and switches to 0.
    EXPECT_EQ(link.GetInteger(), 5);
    RunScript("move linkchannels 5 8\nclick");
    EXPECT_EQ(link.GetInteger(), 0);
    RunScript("click");
    EXPECT_EQ(link.GetInteger(), 1);
    link.SetInteger(0);
    // Without this call, the check box would still show "on" after the change from outside, and
    // the click would write 0 instead of 1.
    panel.UpdateParameterControls();
    RunScript("click");
    EXPECT_EQ(link.GetInteger(), 1);
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "off.xml", R"(<settings parameterlinkchannels="0"/>)");
    // Loading updates the controls itself, so no call of UpdateParameterControls() follows.
    panel.LoadSettings(ToVoPath(folder / "off.xml"));
    EXPECT_EQ(link.GetInteger(), 0);
    RunScript("click");
    EXPECT_EQ(link.GetInteger(), 1) << "the check box must have shown the loaded value";

    const VoParameterDescriptor& gain = *compressor.FindParameter("outputgain");
    const VoParameterDescriptor& attack = *compressor.FindParameter("attack");
    // The cases depend on their order, because a text without a number keeps the previous value:
    // "" and "soft" leave the -24 to which "-40" was limited. A decimal comma is accepted, and
    // "inf" gives the maximum of 24. The attack is stored in seconds, but a number without a unit
    // means milliseconds: "20" gives 0.02.
    const struct {
        const VoParameterDescriptor& parameter;
        const char* typed;
        double value;
    } cases[] = {
        {gain, "-9,5 dB", -9.5}, {gain, "-40", -24},   {gain, "", -24},
        {gain, "soft", -24},     {gain, "+7", 7},      {gain, "inf", 24},
        {attack, "0.5 s", 0.5},  {attack, "20", 0.02}, {attack, "Peak", 0.02},
    };
    for (const auto& [parameter, typed, value] : cases) {
        // A click with Shift opens the text entry. Delete removes the old text, so that the typed
        // one replaces it, and Enter confirms.
        RunScript("move " + parameter.identifier.ToUTF8() +
                  "\nhold Shift\nclick\nletgo Shift\nkey Delete\ntype " + typed + "\nkey Enter");
        EXPECT_DOUBLE_EQ(parameter.GetValue(), value) << typed;
    }
}

TEST_F(LowScreen, NotifiesOnceForEachChangeByTheUser) {
    VoHostPlugin compressor(library.FindEntryFunction("VoCompressorAudioEffectPluginInterface"));
    VoHostPluginWindow panel(compressor, "compressor");
    panel.GetOptions().autoSaveState = false;
    panel.Show();
    desktop.ProcessEvents();
    const VoTemporaryFolder folder;
    const std::string file = folder / "slow.xml";
    WriteWholeFile(file, R"(<settings parameterattack="0.5"/>)");
    int eventCount = 0;
    compressor.GetNotificationEvent().Connect(panel, [&] { ++eventCount; });
    // The expected numbers count changes of values, not input events. The drag gives 3, for the
    // press and two moves, and nothing for the release. The second right click finds the value
    // that the first one has set, and a confirmed but unchanged text gives 0 too. Loading a file
    // counts once, however many values it contains.
    const struct {
        std::string lines;
        int expectedCount;
    } cases[] = {
        {"move gain\nwheel 120", 1},
        {"move gain 20 5\npress\nmove gain 30 5\nmove gain 40 5\nrelease", 3},
        {"click right", 1},
        {"click right", 0},
        {"hold Shift\nclick\nletgo Shift\nkey Enter", 0},
        {"hold Shift\nclick\nletgo Shift\nkey Delete\ntype 3\nkey Enter", 1},
        {"move linkchannels 5 8\nclick", 1},
        {"move compressor/load\nclick\ntype " + file + "\nkey Enter", 1},
    };
    for (const auto& [lines, expectedCount] : cases) {
        eventCount = 0;
        RunScript(lines);
        // Both ways of reporting must agree: the queue that the host takes and the event. For a
        // count of 0, the expected queue is empty.
        EXPECT_EQ(compressor.TakeNotifications(),
                  std::vector<std::int32_t>(expectedCount, kVoSettingsChanged))
            << lines;
        EXPECT_EQ(eventCount, expectedCount) << lines;
    }
    VoParameterDescriptor& attack = *compressor.FindParameter("attack");
    // The file loaded in the last case has set this value, which shows that the dialog has really
    // loaded it.
    EXPECT_EQ(attack.GetReal(), 0.5);
    eventCount = 0;
    attack.SetReal(0.1); // like automation by the host
    compressor.Call(kVoUpdateParameters, 0);
    panel.UpdateParameterControls();
    // The same file as in the last case above, but loaded by a call of the host instead of the
    // dialog, so it must not be reported.
    panel.LoadSettings(ToVoPath(file));
    desktop.ProcessEvents();
    EXPECT_EQ(eventCount, 0) << "changes by the host must not be reported to the host";
}

TEST_F(LowScreen, FitsIntoTheWindowInWhichItIsEmbedded) {
    // The heights go down, up and down again, so that the window must also shrink after it has
    // grown. At each height, the script must be able to scroll to the last control.
    for (const int height : {500, 250, 600, 250}) {
        const VoRect rectangle = VoMakeRectAt({0, 0}, {700, height});
        desktop.EmbedWindow(*window, rectangle);
        desktop.ProcessEvents();
        EXPECT_EQ(desktop.GetWindowRect(*window), rectangle);
        RunScript("move BandPassoscillator1resonance");
        EXPECT_EQ(GetNameUnderMouse(), "BandPassoscillator1resonance");
    }
}

TEST_F(LowScreen, OpensNoLargerThanTheScreen) {
    library.GetWindowSystem().SetDefaultStyle(std::make_unique<VoHostStyle>(2));
    VoHostPlugin tremolo(library.FindEntryFunction("VoTremoloAudioEffectPluginInterface"));
    VoHostPluginWindow panel(tremolo, "tremolo");
    Open(panel);
    // At scale 2, the usual width of 640 becomes 1280. The window is centered, (1365 - 1280) / 2 =
    // 42 rounded down, and its height is limited to the 768 pixels of the screen.
    EXPECT_EQ(desktop.GetWindowRect(panel), VoMakeRectAt({42, 0}, {1280, 768}));
}

TEST_F(LowScreen, MovesAGrowingPanelBackOntoTheScreen) {
    VoHostPlugin compressor(library.FindEntryFunction("VoCompressorAudioEffectPluginInterface"));
    VoHostPluginWindow panel(compressor, "compressor");
    Open(panel);
    // Puts the bottom edge exactly on the last row of the screen, 767, so that any growth
    // downwards would leave the screen.
    panel.SetWindowPosition({100, 768 - panel.GetSize().y});
    desktop.ProcessEvents();
    const VoRect collapsedRect = desktop.GetWindowRect(panel);
    const VoRect& sideChain = panel.Find("sidechain")->GetOwnRect();
    // The click goes to the right end of the caption, 10 pixels from the edge, and expands the
    // collapsed panel.
    const std::string expandScript = "move sidechain " + std::to_string(sideChain.right - 10) + " 10\nclick";
    RunScript(expandScript);
    const VoRect expandedRect = desktop.GetWindowRect(panel);
    EXPECT_GT(expandedRect.GetHeight(), collapsedRect.GetHeight());
    // The window has grown, but its bottom edge is where it was, so its top edge must have moved
    // up.
    EXPECT_EQ(expandedRect.bottom, 767);
}
