/*
 * Checks that the panel of the multisampler, its saved settings and the files on disk stay
 * consistent. The tests load multisamples, click in the mixer and the file list, or overwrite a
 * file that is in use. They read the result from the controls, the saved settings, the first
 * sample of a rendered note and the notifications of the host. Taking the notifications also
 * empties their list, so tests do this before the steps whose notifications they compare.
 */
#include "gui/controls/button.h"
#include "host/plugins.h"
#include "support/instrument_test.h"
#include "support/panel_test.h"
#include "support/pixels.h"
#include "tests/audio/samples/multisample_file.h"

namespace {

/// Creates a multisample with two velocity layers and three tracks, each louder than the previous one. A
/// second file has only one track.
struct Kit {
    Kit() {
        MultiSampleFile file(3);
        file.index.GetSubItems()[1]->SetAttribute("name", "<b>Room");
        file.AddSample(1, 1000, 10);
        file.AddSample(2, 1000, 20);
        folder.AddFile("MultiSamples/Drums/kit.kdMultiSample", GetStreamText(*file.Make()));
        MultiSampleFile single;
        single.AddSample(1, 500, 50);
        folder.AddFile("MultiSamples/single.kdMultiSample", GetStreamText(*single.Make()));
    }
    const SoundFolder folder;
};

// Kit must be the first base class: bases are constructed in this order, so the files exist before
// the plug-in looks for them, and are destroyed after it.
struct MultiSamplerPanel : Kit, PanelTest {
    MultiSamplerPanel() : PanelTest("VoMultiSamplerAudioStreamPluginInterface", {600, 900}) {}

    /// Returns the first sample of a note in the left channel, in the units of the file's 8-bit samples.
    double GetLevel() {
        VoNote note;
        note.sampleRate = 1000;
        return VoRenderNote(plugin, note).value()[0][0] * 127;
    }
    void Write(const std::string& name, const MultiSampleFile& file) {
        folder.AddFile("MultiSamples/" + name + ".kdMultiSample", GetStreamText(*file.Make()));
    }
    void LoadKit(const std::string& attributes = "") {
        Load(R"(<settings subpath="Drums" filename="kit.kdMultiSample" )" + attributes + "/>");
    }
};

} // namespace

TEST_F(MultiSamplerPanel, PlaysTheSelectedFileAndShowsItsTracks) {
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("single.kdMultiSample"))
        << "a new instrument must load the first file";
    EXPECT_FALSE(Get("panel0").IsVisible()) << "a single track needs no mixer";
    plugin.TakeNotifications();

    LoadKit();
    EXPECT_EQ(plugin.TakeNotifications(), (std::vector<std::int32_t>{kVoSettingsChanged, kVoPanelChanged}))
        << "the host must be notified of the new size";
    EXPECT_TRUE(Get("panel2").IsVisible());
    EXPECT_FALSE(Get("panel3").IsVisible());
    // The volume of a track is 0.5 unless the settings contain another: 20 * log10(0.5) = -6.02
    // dB.
    EXPECT_EQ(Get("panel1").GetCaption(), VoString("<b>Room (-6.02 dB)"));
    EXPECT_EQ(Get("panel1").GetHelp().ToUTF8().find("<b>"), std::string::npos);

    const VoRect chosen = VoMakeRectAt({-100, 200}, {700, 1000});
    window.SetWindowRect(chosen);
    desktop.ProcessEvents();
    LoadKit();
    EXPECT_EQ(plugin.TakeNotifications(), (std::vector<std::int32_t>{kVoSettingsChanged, kVoPanelChanged}))
        << "the host must be notified even if the number of tracks is the same";
    EXPECT_EQ(desktop.GetWindowRect(window), chosen)
        << "the window must keep the size that the user has chosen";

    window.ClosePanel();
    plugin.TakeNotifications();
    window.OpenPanel();
    desktop.ProcessEvents();
    EXPECT_TRUE(Get("panel2").IsVisible());
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>());
}

TEST_F(MultiSamplerPanel, EditsTheTrackMix) {
    MultiSampleFile other(3);
    other.AddSample(1, 1000, 10);
    Write("Drums/other", other);
    // GetLevel reads only the left channel, so all tracks are panned there at full volume. Their
    // levels have the ratio 1 : 2 : 3, which makes the first track a sixth of the sum. Without it,
    // five sixths remain.
    LoadKit(R"(pan0="-1" pan1="-1" pan2="-1" volume0="1" volume1="1" volume2="1")");
    plugin.TakeNotifications();
    const double all = GetLevel(), first = all / 6;
    const auto click = [this](const char* panel, const char* name) {
        user.Click(GetCenter(*Get(VoString::FromUTF8(panel)).Find(VoString::FromUTF8(name))));
    };
    click("panel0", "enabling");
    EXPECT_NEAR(GetLevel(), 5 * first, 0.01);
    EXPECT_FALSE(Get("panel0").Find("volume")->IsEnabled());
    EXPECT_TRUE(Get("panel0").Find("enabling")->IsEnabled());
    click("panel0", "solo");
    EXPECT_NEAR(GetLevel(), first, 0.01) << "solo must also work for a disabled track";
    EXPECT_TRUE(Get("panel0").Find("volume")->IsEnabled());
    EXPECT_FALSE(Get("panel1").Find("volume")->IsEnabled());
    // A solo of -1 means that no track is solo. The default passed to GetInteger differs from the
    // expected value, so a missing attribute can't pass the check.
    EXPECT_EQ(Save().GetInteger("solo", -1), 0);
    click("panel0", "solo");
    EXPECT_EQ(Save().GetInteger("solo", 0), -1);

    // The first track is still disabled after its solo has ended, so only the second and third are
    // heard. With a volume of 0.5, they give 2 + 3 * 0.5 = 3.5 times the first.
    click("panel2", "volume"); // clicks the middle of the slider
    const double volume = Save().GetNumber("volume2", 0);
    EXPECT_NEAR(volume, 0.5, 0.1);
    EXPECT_NEAR(GetLevel(), (2 + 3 * volume) * first, 0.01);
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>(4, kVoSettingsChanged))
        << "the host must be notified of each change";

    LoadKit(R"(solo="1" volume2="0")");
    EXPECT_EQ(Get("panel2").Find("volume")->GetDisplayText(), VoString("silence"));
    EXPECT_FALSE(Get("panel2").Find("volume")->IsEnabled());
    // The rows of the list are 20 pixels high, so this hits the second file. It has three tracks
    // too, so a solo of track 1 would be possible there and has to be reset explicitly.
    user.Click(GetOrigin(Get("FileList")) + VoPoint{20, 30});
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("other.kdMultiSample"));
    EXPECT_EQ(Save().GetInteger("solo", 0), -1) << "the solo must not apply to another multisample";
}

TEST_F(MultiSamplerPanel, ShowsAReloadedFile) {
    LoadKit();
    // Replaces the file in use by one with fewer tracks. Its recordings have 2000 and 500 samples
    // at 1000 Hz, so the longer one lasts 2 seconds.
    MultiSampleFile file(2);
    file.index.GetSubItems()[1]->SetAttribute("name", VoString::FromUTF8(std::string(1000, 'W')));
    file.AddSample(1, 2000, 10);
    file.AddSample(2, 500, 20);
    Write("Drums/kit", file);
    plugin.Call(kVoUpdateParameters, 1);
    desktop.ProcessEvents();
    EXPECT_FALSE(Get("panel2").IsVisible());
    EXPECT_LT(Get("panel1").GetCaption().GetLength(), 60) << "a long track name would widen the window";
    EXPECT_EQ(Get<VoGraphEditor>("Envelope").GetRange(VoAxis::kHorizontal).last, 2)
        << "a note must be as long as the longest recording";

    user.Click(GetCenter(*Get("panel0").Find("enabling")));
    EXPECT_EQ(Save().GetInteger("enabling0", 1), 0) << "the panel must edit the reloaded file";
    file.AddSample(3, 3000, 30);
    Write("Drums/kit", file);
    user.Click(GetOrigin(Get("FileList")) + VoPoint{20, 10});
    EXPECT_EQ(Get<VoGraphEditor>("Envelope").GetRange(VoAxis::kHorizontal).last, 3)
        << "a click must load the new version of the file";
    EXPECT_EQ(Save().GetInteger("enabling0", 1), 0) << "a new version of the same file must keep the mix";

    // Both updates arrive before the events are processed, and the panel must end up with the
    // second length, not with 2. The lengths 1, 1.25, 1.5 and 1.75 are exact in binary, so they
    // can be compared for equality.
    for (int i = 0; i < 50; ++i) {
        const double seconds = 1.0 + 0.25 * (i % 4);
        for (const double length : {2.0, seconds}) { // two changes before the panel is notified
            plugin.FindParameter("maxlength")->SetReal(length);
            plugin.Call(kVoUpdateParameters, 0);
        }
        desktop.ProcessEvents();
        EXPECT_EQ(Get<VoGraphEditor>("Envelope").GetRange(VoAxis::kHorizontal).last, seconds);
    }
    // The update is still waiting to be shown when the click arrives. The track was disabled
    // above, so the click must enable it.
    plugin.FindParameter("maxlength")->SetReal(4);
    plugin.Call(kVoUpdateParameters, 0);
    user.Click(GetCenter(*Get("panel0").Find("enabling")));
    EXPECT_EQ(Save().GetInteger("enabling0", 0), 1) << "the update must not undo the click";

    MultiSampleFile larger(4);
    larger.AddSample(1, 2000, 10);
    Write("Drums/kit", larger);
    plugin.TakeNotifications();
    // The press and release are sent without processing events in between, so the click and the
    // update to a file with four tracks are handled together. The panel must then show the fourth
    // track with its default volume.
    desktop.MoveMouse(GetCenter(*Get("panel1").Find("enabling")));
    desktop.PressButton(VoClick::kLeft);
    desktop.ReleaseButton(VoClick::kLeft);
    plugin.FindParameter("maxlength")->SetReal(5);
    plugin.Call(kVoUpdateParameters, 0);
    desktop.ProcessEvents();
    EXPECT_TRUE(Get("panel3").IsVisible());
    EXPECT_EQ(Get("panel3").Find("volume")->GetDisplayText(), VoString("-6.02 dB"));
    EXPECT_EQ(plugin.TakeNotifications(), (std::vector<std::int32_t>{kVoSettingsChanged, kVoPanelChanged}))
        << "the host must be notified of the new size";

    desktop.MoveMouse(GetOrigin(Get("DirectoryTree")) + VoPoint{60, 10});
    desktop.PressButton(VoClick::kLeft);
    // The update comes between the press and the release on another folder, when the panel could
    // still return to the old one.
    plugin.FindParameter("maxlength")->SetReal(4);
    plugin.Call(kVoUpdateParameters, 0);
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.ProcessEvents();
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("single.kdMultiSample"))
        << "the update must not undo the selection of another folder";
}

TEST_F(MultiSamplerPanel, ShadesEveryOtherVelocityLayer) {
    const auto& editor = Get<VoGraphEditor>("Velocity");
    const VoRect& area = editor.GetGraphArea();
    const int height = area.bottom - area.top;
    const auto getColumn = [&] {
        // The edges belong to the rectangle, so this takes a column one pixel wide with height + 1
        // rows. The loop below relies on the additional row.
        const VoPoint top = GetOrigin(editor) + VoPoint{area.left + 5, area.top};
        return GetPixels(desktop.TakeScreenshot({top.x, top.y, top.x, top.y + height}));
    };
    const std::vector<std::uint32_t> background = getColumn(); // a single layer isn't shaded
    MultiSampleFile file;
    int group = 0;
    for (const int level : {0, 0, 3, 17, 31, 47, 50, 50}) // the layers at 0 and 50 have no height
        file.AddSample(++group, 100, level);
    Write("layers", file);
    Load(R"(<settings filename="layers.kdMultiSample"/>)");
    const std::vector<std::uint32_t> column = getColumn();
    // Level 0 is at the bottom and 50 at the top, rounded to whole rows. With a height of 100,
    // level 3 is in row 94 and level 17 in row 66, so rows 66 to 94 are shaded, including both
    // ends.
    const auto getRow = [&](int level) { return std::floor(height - height * level / 50.0 + 0.5); };
    for (int row = 0; row <= height; ++row) {
        const bool isShaded =
            (getRow(17) <= row && row <= getRow(3)) || (getRow(47) <= row && row <= getRow(31));
        EXPECT_EQ(column.at(row) != background.at(row), isShaded) << "row " << row << " of " << height;
    }
}

TEST_F(MultiSamplerPanel, OpensForDamagedFiles) {
    MultiSampleFile file(2);
    file.AddSample(1, 1000, 10);
    // This recording starts far beyond the end of the data, while the first one remains intact.
    file.AddSample(1, 1000, 10).GetSubItems()[1]->SetInteger("filestart", 1000000);
    Write("Drums/kit", file);
    LoadKit();
    EXPECT_TRUE(Get("panel1").IsVisible()) << "the undamaged recording must still be usable";
    EXPECT_GT(GetLevel(), 0);
    window.ClosePanel();
    window.OpenPanel();
    desktop.ProcessEvents();
    EXPECT_TRUE(Get("Envelope").IsEnabled());

    folder.AddFile("MultiSamples/broken.kdMultiSample", "nonsense");
    // These settings name no file, so the first in the list is chosen, which is the unreadable
    // one. Opening the panel then reports changed settings, unlike reopening it with a readable
    // file, which reports nothing.
    Load("<settings/>");
    window.ClosePanel();
    plugin.TakeNotifications();
    window.OpenPanel();
    desktop.ProcessEvents();
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoSettingsChanged});
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("broken.kdMultiSample"));
    EXPECT_FALSE(Get("Envelope").IsEnabled());
    // Moves to the readable file and back, so that the unreadable one is also selected by a click.
    user.Click(GetOrigin(Get("FileList")) + VoPoint{20, 30});
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("single.kdMultiSample"));
    plugin.TakeNotifications();
    user.Click(GetOrigin(Get("FileList")) + VoPoint{20, 10});
    EXPECT_EQ(plugin.TakeNotifications(), (std::vector<std::int32_t>{kVoSettingsChanged, kVoPanelChanged}))
        << "the host must be notified once";
}
