#include "host/window/plugin_window.h"

#include "host/look/host_style.h"
#include "host/window/script.h"
#include "plugins/vo_audio_plugins.h"
#include "support/temporary_folder.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

namespace {

/// The panel of the synthesizer, which is the highest, on a small laptop.
struct LowScreen : testing::Test {
    LowScreen() {
        library.GetWindows().SetDefaultStyle(std::make_unique<VoHostStyle>(1));
        desktop.SetWorkAreas({{0, 0, 1365, 767}});
        window = std::make_unique<VoHostPluginWindow>(plugin, "window");
        window->Options().autoSaveState = false;
        window->OpenPanel();
        window->Show();
        desktop.Settle();
    }
    void Run(const std::string& lines) {
        std::istringstream stream(lines);
        VoHostScript script(desktop, stream, "script");
        desktop.SetInput(&script); // dialogs go on with it
        while (script.HandleNext())
            ;
        desktop.SetInput(nullptr);
        script.ThrowFailure();
    }
    /// What the mouse is on.
    VoString GetNameUnderMouse() {
        return window->DescendantAt(desktop.GetCursorWindowPosition(*window)).GetName();
    }
    int GetTop(const VoString& name) { return window->Find(name)->GetPositionInWindow().y; }

    VoHostLibrary library{VO_LIBRARY_PATH};
    VoHostDesktop& desktop = library.GetWindows().GetDesktop();
    VoHostPlugin plugin{library.FindEntry("VoSynthesizer4NNAudioStreamPluginInterface")};
    std::unique_ptr<VoHostPluginWindow> window;
};

} // namespace

TEST_F(LowScreen, ScrollsAPanelThatIsHigher) {
    const VoRect place = desktop.GetWindowRect(*window);
    EXPECT_EQ(place, (VoRect{place.left, 0, place.right, 767}));
    const VoString first = window->GetFocusedControl()->GetName(), last = "BandPassoscillator1resonance";
    const int start = GetTop(first);
    ASSERT_GT(GetTop(last), 767);

    Run("move BandPassoscillator1resonance\nclick");
    EXPECT_EQ(GetNameUnderMouse(), last) << "a script scrolls to what it names";
    EXPECT_LT(GetTop(first), 0);
    for (int y = 0; y < 30; ++y)
        EXPECT_EQ(&window->DescendantAt({100, y}), window.get()) << "the caption covers what lies behind it";

    Run("key Tab");
    EXPECT_EQ(window->GetFocusedControl()->GetName(), first);
    EXPECT_GT(GetTop(first), 0) << "who goes on by keyboard sees where";

    Run("move Oscillator1freqgraph 300 5"); // the caption of a graph, which the wheel enlarges elsewhere
    const int shown = GetTop(first);
    Run("wheel -120");
    EXPECT_LT(GetTop(first), shown);
    Run("key PageDown");
    EXPECT_LT(GetTop(last), 767);
    Run("move scroller 5 5\nclick");
    EXPECT_EQ(GetTop(first), start);

    desktop.SetWorkAreas({{0, 0, 1919, 1199}});
    window->ResetStyleSizes();
    desktop.Settle();
    EXPECT_FALSE(window->Find("scroller")->IsVisible());
    EXPECT_LT(GetTop(last), desktop.GetWindowRect(*window).GetHeight());
}

TEST_F(LowScreen, ScrollsPastTrackersWithoutTurningThem) {
    VoXMLItem before("settings"), after("settings");
    plugin.Call(kVoSaveSettings, &before);
    Run("move Oscillator1signal 300 100"); // a wave, which has no use for the wheel
    for (int i = 0; i < 20; ++i)
        Run("wheel -120");
    EXPECT_LT(GetTop("BandPassoscillator1resonance"), 767);
    for (int i = 0; i < 20; ++i)
        Run("wheel 120");
    plugin.Call(kVoSaveSettings, &after);
    EXPECT_EQ(ContentOf(after), ContentOf(before));
}

TEST_F(LowScreen, ChangesParametersAsTheirControlsSay) {
    VoHostPlugin compressor(library.FindEntry("VoCompressorAudioEffectPluginInterface"));
    VoParameterDescriptor& link = *compressor.FindParameter("linkchannels");
    link.SetInteger(5); // on, as some document says it
    VoHostPluginWindow panel(compressor, "compressor");
    panel.Options().autoSaveState = false;
    panel.Show();
    desktop.Settle();
    EXPECT_EQ(link.GetInteger(), 5);
    Run("move linkchannels 5 8\nclick");
    EXPECT_EQ(link.GetInteger(), 0);
    Run("click");
    EXPECT_EQ(link.GetInteger(), 1);
    link.SetInteger(0);
    panel.ShowParameters();
    Run("click");
    EXPECT_EQ(link.GetInteger(), 1);
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "off.xml", R"(<settings parameterlinkchannels="0"/>)");
    panel.LoadSettings(PathOf(folder / "off.xml"));
    EXPECT_EQ(link.GetInteger(), 0);
    Run("click");
    EXPECT_EQ(link.GetInteger(), 1) << "it had shown what was loaded";

    const VoParameterDescriptor& gain = *compressor.FindParameter("outputgain");
    const VoParameterDescriptor& attack = *compressor.FindParameter("attack");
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
        Run("move " + parameter.identifier.ToUTF8() + "\nhold Shift\nclick\nletgo Shift\nkey Delete\ntype " +
            typed + "\nkey Enter");
        EXPECT_DOUBLE_EQ(parameter.GetValue(), value) << typed;
    }
}

TEST_F(LowScreen, TellsOnceWhatAPersonChanges) {
    VoHostPlugin compressor(library.FindEntry("VoCompressorAudioEffectPluginInterface"));
    VoHostPluginWindow panel(compressor, "compressor");
    panel.Options().autoSaveState = false;
    panel.Show();
    desktop.Settle();
    const VoTemporaryFolder folder;
    const std::string file = folder / "slow.xml";
    WriteWholeFile(file, R"(<settings parameterattack="0.5"/>)");
    int heard = 0;
    compressor.GetNotifiedEvent().Connect(panel, [&] { ++heard; });
    const struct {
        std::string lines;
        int codes;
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
    for (const auto& [lines, codes] : cases) {
        heard = 0;
        Run(lines);
        EXPECT_EQ(compressor.TakeNotifications(), std::vector<std::int32_t>(codes, kVoSettingsChanged))
            << lines;
        EXPECT_EQ(heard, codes) << lines;
    }
    VoParameterDescriptor& attack = *compressor.FindParameter("attack");
    EXPECT_EQ(attack.GetReal(), 0.5);
    heard = 0;
    attack.SetReal(0.1); // as automation does
    compressor.Call(kVoUpdateParameters, 0);
    panel.ShowParameters();
    panel.LoadSettings(PathOf(file));
    desktop.Settle();
    EXPECT_EQ(heard, 0) << "its host knows what it does itself";
}

TEST_F(LowScreen, FitsIntoTheWindowOfItsHostAtEachSize) {
    for (const int height : {500, 250, 600, 250}) {
        const VoRect place = VoRectAt({0, 0}, {700, height});
        desktop.Embed(*window, place);
        desktop.Settle();
        EXPECT_EQ(desktop.GetWindowRect(*window), place);
        Run("move BandPassoscillator1resonance");
        EXPECT_EQ(GetNameUnderMouse(), "BandPassoscillator1resonance");
    }
}

TEST_F(LowScreen, OpensNoLargerThanTheScreen) {
    library.GetWindows().SetDefaultStyle(std::make_unique<VoHostStyle>(2));
    VoHostPlugin tremolo(library.FindEntry("VoTremoloAudioEffectPluginInterface"));
    VoHostPluginWindow panel(tremolo, "tremolo");
    panel.Options().autoSaveState = false;
    panel.OpenPanel();
    panel.Show();
    desktop.Settle();
    EXPECT_EQ(desktop.GetWindowRect(panel), VoRectAt({42, 0}, {1280, 768}));
}

TEST_F(LowScreen, KeepsAPanelThatGrowsOnTheScreen) {
    VoHostPlugin compressor(library.FindEntry("VoCompressorAudioEffectPluginInterface"));
    VoHostPluginWindow panel(compressor, "compressor");
    panel.Options().autoSaveState = false;
    panel.OpenPanel();
    panel.Show();
    panel.SetWindowPosition({100, 768 - panel.GetSize().y});
    desktop.Settle();
    const VoRect folded = desktop.GetWindowRect(panel);
    const VoRect& sideChain = panel.Find("sidechain")->GetOwnRect();
    const std::string unfold = "move sidechain " + std::to_string(sideChain.right - 10) + " 10\nclick";
    Run(unfold);
    const VoRect unfolded = desktop.GetWindowRect(panel);
    EXPECT_GT(unfolded.GetHeight(), folded.GetHeight());
    EXPECT_EQ(unfolded.bottom, 767);
}
