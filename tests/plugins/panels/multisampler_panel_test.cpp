#include "gui/controls/button.h"
#include "host/plugins.h"
#include "support/instrument_test.h"
#include "support/panel_test.h"
#include "tests/audio/samples/multisample_file.h"

namespace {

/// Three tracks, of which each is louder than the one before it, in two layers.
struct Kit {
    Kit() {
        MultiSampleFile file(3);
        file.index.GetSubItems()[1]->SetAttribute("name", "<b>Room");
        file.AddSample(1, 1000, 10);
        file.AddSample(2, 1000, 20);
        folder.AddFile("MultiSamples/Drums/kit.kdMultiSample", ContentOf(*file.Make()));
        MultiSampleFile single;
        single.AddSample(1, 500, 50);
        folder.AddFile("MultiSamples/single.kdMultiSample", ContentOf(*single.Make()));
    }
    const SoundFolder folder;
};

struct MultiSamplerPanel : Kit, PanelTest {
    MultiSamplerPanel() : PanelTest("VoMultiSamplerAudioStreamPluginInterface", {600, 900}) {}

    /// How loud the left channel of a note begins, in steps of a file's samples.
    double GetLevel() {
        VoNote note;
        note.rate = 1000;
        return VoPlayNote(plugin, note).value()[0][0] * 127;
    }
    void Write(const std::string& name, const MultiSampleFile& file) {
        folder.AddFile("MultiSamples/" + name + ".kdMultiSample", ContentOf(*file.Make()));
    }
    void LoadKit(const std::string& attributes = "") {
        Load(R"(<settings subpath="Drums" filename="kit.kdMultiSample" )" + attributes + "/>");
    }
};

} // namespace

TEST_F(MultiSamplerPanel, PlaysWhatIsSelectedAndShowsItsTracks) {
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("single.kdMultiSample"))
        << "there was nothing to play";
    EXPECT_FALSE(Get("panel0").IsVisible()) << "one track has nothing to mix";
    plugin.TakeNotifications();

    LoadKit();
    EXPECT_EQ(plugin.TakeNotifications(), (std::vector<std::int32_t>{kVoSettingsChanged, kVoPanelChanged}))
        << "the panel has grown";
    EXPECT_TRUE(Get("panel2").IsVisible());
    EXPECT_FALSE(Get("panel3").IsVisible());
    EXPECT_EQ(Get("panel1").GetCaption(), VoString("<b>Room (-6.02 dB)"));
    EXPECT_EQ(Get("panel1").GetHelp().ToUTF8().find("<b>"), std::string::npos);

    const VoRect chosen = VoRectAt({-100, 200}, {700, 1000});
    window.SetWindowRect(chosen);
    desktop.Settle();
    LoadKit();
    EXPECT_EQ(plugin.TakeNotifications(), (std::vector<std::int32_t>{kVoSettingsChanged, kVoPanelChanged}))
        << "as many tracks are others all the same";
    EXPECT_EQ(desktop.GetWindowRect(window), chosen) << "what the user has chosen stays";

    window.ClosePanel();
    plugin.TakeNotifications();
    window.OpenPanel();
    desktop.Settle();
    EXPECT_TRUE(Get("panel2").IsVisible());
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>());
}

TEST_F(MultiSamplerPanel, MixesTracksByHand) {
    MultiSampleFile other(3);
    other.AddSample(1, 1000, 10);
    Write("Drums/other", other);
    LoadKit(R"(pan0="-1" pan1="-1" pan2="-1" volume0="1" volume1="1" volume2="1")");
    plugin.TakeNotifications();
    const double all = GetLevel(), first = all / 6;
    const auto click = [this](const char* panel, const char* name) {
        hands.Click(GetPlace(*Get(VoString::FromUTF8(panel)).Find(VoString::FromUTF8(name))));
    };
    click("panel0", "enabling");
    EXPECT_NEAR(GetLevel(), 5 * first, 0.01);
    EXPECT_FALSE(Get("panel0").Find("volume")->IsEnabled());
    EXPECT_TRUE(Get("panel0").Find("enabling")->IsEnabled());
    click("panel0", "solo");
    EXPECT_NEAR(GetLevel(), first, 0.01) << "also a track that was switched off";
    EXPECT_TRUE(Get("panel0").Find("volume")->IsEnabled());
    EXPECT_FALSE(Get("panel1").Find("volume")->IsEnabled());
    EXPECT_EQ(Save().GetInteger("solo", -1), 0);
    click("panel0", "solo");
    EXPECT_EQ(Save().GetInteger("solo", 0), -1);

    click("panel2", "volume"); // its middle
    const double volume = Save().GetNumber("volume2", 0);
    EXPECT_NEAR(volume, 0.5, 0.1);
    EXPECT_NEAR(GetLevel(), (2 + 3 * volume) * first, 0.01);
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>(4, kVoSettingsChanged))
        << "each is saved";

    LoadKit(R"(solo="1" volume2="0")");
    EXPECT_EQ(Get("panel2").Find("volume")->GetShownText(), VoString("silence"));
    EXPECT_FALSE(Get("panel2").Find("volume")->IsEnabled());
    hands.Click(GetOrigin(Get("FileList")) + VoPoint{20, 30});
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("other.kdMultiSample"));
    EXPECT_EQ(Save().GetInteger("solo", 0), -1) << "another multisample is heard whole";
}

TEST_F(MultiSamplerPanel, FollowsAFileThatTheHostHasReadAgain) {
    LoadKit();
    MultiSampleFile file(2);
    file.index.GetSubItems()[1]->SetAttribute("name", VoString::FromUTF8(std::string(1000, 'W')));
    file.AddSample(1, 2000, 10);
    file.AddSample(2, 500, 20);
    Write("Drums/kit", file);
    const int width = window.GetShownSize().x;
    plugin.Call(kVoUpdateParameters, 1);
    desktop.Settle();
    EXPECT_FALSE(Get("panel2").IsVisible());
    EXPECT_EQ(window.GetShownSize().x, width) << "a long name is cut";
    EXPECT_EQ(Get<VoGraphEditor>("Envelope").GetRange(VoAxis::kHorizontal).last, 2)
        << "a note is as long as the longest recording";

    hands.Click(GetPlace(*Get("panel0").Find("enabling")));
    EXPECT_EQ(Save().GetInteger("enabling0", 1), 0) << "the panel edits what there is now";
    file.AddSample(3, 3000, 30);
    Write("Drums/kit", file);
    hands.Click(GetOrigin(Get("FileList")) + VoPoint{20, 10});
    EXPECT_EQ(Get<VoGraphEditor>("Envelope").GetRange(VoAxis::kHorizontal).last, 3) << "exported again";
    EXPECT_EQ(Save().GetInteger("enabling0", 1), 0) << "it is the same file, which keeps its mix";

    for (int i = 0; i < 50; ++i) {
        const double seconds = 1.0 + 0.25 * (i % 4);
        for (const double length : {2.0, seconds}) { // faster than the panel hears of it
            plugin.FindParameter("maxlength")->SetReal(length);
            plugin.Call(kVoUpdateParameters, 0);
        }
        desktop.Settle();
        EXPECT_EQ(Get<VoGraphEditor>("Envelope").GetRange(VoAxis::kHorizontal).last, seconds);
    }
    plugin.FindParameter("maxlength")->SetReal(4);
    plugin.Call(kVoUpdateParameters, 0);
    hands.Click(GetPlace(*Get("panel0").Find("enabling")));
    EXPECT_EQ(Save().GetInteger("enabling0", 0), 1) << "the update doesn't undo the click";

    MultiSampleFile larger(4);
    larger.AddSample(1, 2000, 10);
    Write("Drums/kit", larger);
    plugin.TakeNotifications();
    desktop.MoveMouse(GetPlace(*Get("panel1").Find("enabling")));
    desktop.PressButton(VoClick::kLeft);
    desktop.ReleaseButton(VoClick::kLeft);
    plugin.FindParameter("maxlength")->SetReal(5);
    plugin.Call(kVoUpdateParameters, 0);
    desktop.Settle();
    EXPECT_TRUE(Get("panel3").IsVisible());
    EXPECT_EQ(Get("panel3").Find("volume")->GetShownText(), VoString("-6.02 dB"));
    EXPECT_EQ(plugin.TakeNotifications(), (std::vector<std::int32_t>{kVoSettingsChanged, kVoPanelChanged}))
        << "the panel has grown";

    desktop.MoveMouse(GetOrigin(Get("DirectoryTree")) + VoPoint{60, 10});
    desktop.PressButton(VoClick::kLeft);
    plugin.FindParameter("maxlength")->SetReal(4);
    plugin.Call(kVoUpdateParameters, 0);
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.Settle();
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("single.kdMultiSample"))
        << "another folder is chosen";
}

TEST_F(MultiSamplerPanel, OpensForDamagedFiles) {
    MultiSampleFile file(2);
    file.AddSample(1, 1000, 10);
    file.AddSample(1, 1000, 10).GetSubItems()[1]->SetInteger("filestart", 1000000);
    Write("Drums/kit", file);
    LoadKit();
    EXPECT_TRUE(Get("panel1").IsVisible()) << "the other recording plays";
    EXPECT_GT(GetLevel(), 0);
    window.ClosePanel();
    window.OpenPanel();
    desktop.Settle();
    EXPECT_TRUE(Get("Envelope").IsEnabled());

    folder.AddFile("MultiSamples/broken.kdMultiSample", "nonsense");
    Load("<settings/>");
    window.ClosePanel();
    plugin.TakeNotifications();
    window.OpenPanel();
    desktop.Settle();
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoSettingsChanged});
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("broken.kdMultiSample"));
    EXPECT_FALSE(Get("Envelope").IsEnabled());
    hands.Click(GetOrigin(Get("FileList")) + VoPoint{20, 30});
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("single.kdMultiSample"));
    plugin.TakeNotifications();
    hands.Click(GetOrigin(Get("FileList")) + VoPoint{20, 10});
    EXPECT_EQ(plugin.TakeNotifications(), (std::vector<std::int32_t>{kVoSettingsChanged, kVoPanelChanged}))
        << "told once";
}
