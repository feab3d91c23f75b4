#include "gui/dialogs/directory_dialog.h"
#include "gui/editors/graph_editor.h"
#include "host/plugins.h"
#include "plugins/common/sample_import.h"
#include "support/allocation_counter.h"
#include "support/instrument_test.h"
#include "support/panel_test.h"

namespace {

struct Samples {
    Samples() {
        folder.AddSample("Samples/half.wav", Steady(0.5F, 22050));
        folder.AddSample("own/quarter.wav", Steady(0.25F, 11025));
        folder.AddSample("other/eighth.wav", Steady(0.125F, 11025));
    }
    static VoSampleBuffer Steady(float level, int frames) {
        VoSampleBuffer sound;
        sound.SetFormat(1, 44100, frames, true);
        std::fill_n(sound[0], frames, level);
        return sound;
    }
    const SoundFolder folder;
};

struct SamplerPanel : Samples, PanelTest {
    SamplerPanel() : PanelTest("VoSamplerAudioStreamPluginInterface") {}

    /// And goes on after `rest` milliseconds.
    void TypeFolder(const std::string& path, int rest = 1000) {
        Click("CustomSamplePathEdit");
        hands.Press('A', kVoControlHeld);
        hands.Type(path);
        desktop.PassTime(rest);
    }

    /// Another panel, which browses the user's own folder, too.
    struct Neighbour {
        explicit Neighbour(SamplerPanel& test, const std::string& file = "quarter.wav")
            : plugin(test.library.FindEntry("VoScratcherAudioStreamPluginInterface")) {
            VoXMLItem settings = ItemOf("<settings CustomSamplePath=\"1\" FileName=\"" + file + "\"/>");
            plugin.Call(kVoLoadSettings, &settings);
            window.Options().autoSaveState = false;
            window.OpenPanel();
        }
        void ChooseFolder(const std::filesystem::path& path) {
            auto& edit = dynamic_cast<VoDirectoryEdit&>(*window.Find("CustomSamplePathEdit"));
            edit.SetFullPath(PathOf(path));
            edit.OnTimer();
        }
        VoHostPlugin plugin;
        VoHostPluginWindow window{plugin, "neighbour", {600, 600}};
    };

    double GetLevel() {
        const auto note = VoPlayNote(plugin, {});
        return note ? (*note)[0][1000] : 0;
    }
};

struct ScratcherPanel : Samples, PanelTest {
    ScratcherPanel() : PanelTest("VoScratcherAudioStreamPluginInterface", {600, 900}) {}
};

} // namespace

TEST_F(SamplerPanel, BrowsesTheLibraryAndTheFolderOfTheUser) {
    EXPECT_NEAR(GetLevel(), 0.5, 1e-3) << "what is selected first";
    EXPECT_EQ(Get<VoGraphEditor>("envelope").GetRange(VoAxis::kHorizontal).last, 0.5) << "seconds";
    EXPECT_FALSE(Get("CustomSamplePathEdit").IsEnabled());
    plugin.TakeNotifications();

    Click("customsamplepath");
    EXPECT_TRUE(Get("CustomSamplePathEdit").IsEnabled());
    EXPECT_NEAR(GetLevel(), 0.25, 1e-3);
    EXPECT_EQ(Get<VoGraphEditor>("envelope").GetRange(VoAxis::kHorizontal).last, 0.25);
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoSettingsChanged});

    Neighbour neighbour(*this);
    neighbour.window.Show();
    neighbour.window.SetWindowPosition({}); // beside the other one

    TypeFolder((folder / "other").string());
    EXPECT_FALSE(std::filesystem::exists(folder / "othe")) << "a folder that nobody wanted";
    EXPECT_EQ(neighbour.window.Find("FileList")->GetRows().at(0).text, VoString("eighth.wav"));
    hands.Click(GetOrigin(Get("FileList")) + VoPoint{20, 10});
    EXPECT_NEAR(GetLevel(), 0.125, 1e-3);

    Click("customsamplepath");
    EXPECT_NEAR(GetLevel(), 0.5, 1e-3);

    Click("customsamplepath");
    TypeFolder((folder / "own").string(), 0);
    window.ClosePanel();
    neighbour.window.ClosePanel(); // has heard of nothing yet
    window.OpenPanel();
    EXPECT_EQ(Get("CustomSamplePathEdit").Find("path")->GetShownText(), PathOf(folder / "own"));
}

TEST_F(SamplerPanel, KeepsTheChosenSampleWhenSomebodyCorrectsItsFolder) {
    folder.AddSample("own/a.wav", Steady(0.75F, 11025));
    folder.AddSample("own2/a.wav", Steady(0.75F, 11025));
    folder.AddSample("own2/quarter.wav", Steady(0.375F, 11025));
    folder.AddSample("quarter.wav", Steady(0.5F, 11025));
    Load(R"(<settings CustomSamplePath="1" filename="quarter.wav"/>)");
    plugin.TakeNotifications();

    TypeFolder((folder / "own2").string(), 0);
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>()) << "no sound of a folder on the way";
    desktop.PassTime(1000);
    EXPECT_NEAR(GetLevel(), 0.375, 1e-3);
    TypeFolder((folder / "other").string(), 0);
    hands.Press(kVoKeyEnter);
    EXPECT_EQ(GetLevel(), 0);
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("quarter.wav")) << "until another one is chosen";

    std::filesystem::remove(folder / "quarter.wav");
    const VoEnvironmentVariable home("HOME", folder.GetPath().string());
    TypeFolder("~/own");
    EXPECT_NEAR(GetLevel(), 0.25, 1e-3) << "it is there again";
    EXPECT_EQ(Get("CustomSamplePathEdit").Find("path")->GetShownText(), VoString("~/own"));

    std::filesystem::rename(folder / "own", folder / "away");
    Click("customsamplepath");
    EXPECT_NEAR(GetLevel(), 0.5, 1e-3);
    Click("customsamplepath");
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("quarter.wav"));
    Click("customsamplepath");
    EXPECT_NEAR(GetLevel(), 0.5, 1e-3) << "the library is there all the same";
    Load(R"(<settings CustomSamplePath="1" filename="quarter.wav"/>)");
    window.ClosePanel();
    window.OpenPanel();
    EXPECT_FALSE(std::filesystem::exists(folder / "own")) << "in the way of a disk that is to come back";
}

TEST_F(SamplerPanel, TakesTheFirstSampleOfTheFirstFolderThatSomebodyTypes) {
    folder.AddSample("a.wav", Steady(0.75F, 11025));
    auto& edit = Get<VoDirectoryEdit>("CustomSamplePathEdit");
    edit.SetFullPath({});
    edit.OnTimer();
    desktop.Settle();
    Click("customsamplepath");
    window.ClosePanel();
    window.OpenPanel();
    EXPECT_EQ(Save().GetAttribute("filename"), VoString()) << "nothing of the system's";
    Neighbour neighbour(*this, "");
    neighbour.plugin.TakeNotifications();
    TypeFolder((folder / "own").string(), 0);
    EXPECT_EQ(GetLevel(), 0) << "it may be a folder on the way";
    desktop.PassTime(1000);
    EXPECT_EQ(neighbour.plugin.TakeNotifications(), std::vector<std::int32_t>())
        << "nobody chose anything there";
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("quarter.wav"));
    EXPECT_NEAR(GetLevel(), 0.25, 1e-3);

    folder.AddSample("other/quarter.wav", Steady(0.375F, 11025));
    TypeFolder((folder / "other").string(), 0);
    window.ClosePanel();
    EXPECT_NEAR(GetLevel(), 0.375, 1e-3) << "nobody types on";
    window.OpenPanel();
    Load(R"(<settings CustomSamplePath="1"/>)");
    TypeFolder((folder / "own").string(), 0);
    window.ClosePanel();
    EXPECT_NEAR(GetLevel(), 0.25, 1e-3);
}

TEST_F(SamplerPanel, KeepsTheNameOfAMissingFileUntilAnotherIsChosen) {
    Load(R"(<settings filename="gone.wav"/>)");
    EXPECT_FALSE(Get("envelope").IsEnabled());
    window.ClosePanel();
    window.OpenPanel();
    desktop.Settle();
    EXPECT_EQ(GetLevel(), 0);
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("gone.wav"));
    hands.Click(GetOrigin(*Get("sampleselector").Find("FileList")) + VoPoint{20, 10});
    EXPECT_NEAR(GetLevel(), 0.5, 1e-3);
    EXPECT_TRUE(Get("envelope").IsEnabled());

    Load("<settings CustomSamplePath=\"1\" filename=\"late.wav\" subpath=\"" + (folder / "own").string() +
         "\"/>");
    folder.AddSample("own/late.wav", Steady(0.375F, 11025));
    const std::string settings = ContentOf(Save());
    window.ClosePanel();
    window.OpenPanel();
    EXPECT_NEAR(GetLevel(), 0.375, 1e-3);
    EXPECT_EQ(ContentOf(Save()), settings) << "nobody chose anything";
}

TEST_F(SamplerPanel, ForgetsNoMissingSampleWhileSomebodyLooksAround) {
    const auto click = [this](const char* list, int row) {
        const VoVector<VoControlRow> rows = Get(VoString::FromUTF8(list)).GetRows();
        const VoRect& place = rows.at(static_cast<std::size_t>(row)).rectangle;
        hands.Click(GetOrigin(Get(VoString::FromUTF8(list))) + VoPoint{60, (place.top + place.bottom) / 2});
    };
    folder.AddSample("Samples/Drums/snare.wav", Steady(0.25F, 11025));
    const std::string missing =
        ContentOf(ItemOf(R"(<settings subpath="Disk/Kit" filename="kick.wav" CustomSamplePath="0"/>)"));
    const auto getNames = [this] {
        const VoXMLItem saved = Save();
        VoXMLItem names("settings");
        for (const char* const name : {"subpath", "filename", "CustomSamplePath"})
            names.SetAttribute(VoString::FromUTF8(name), saved.GetAttribute(VoString::FromUTF8(name)));
        return ContentOf(names);
    };
    Load(missing);
    window.ClosePanel();
    window.OpenPanel();
    click("DirectoryTree", 1);
    EXPECT_EQ(Get("FileList").GetRows().at(0).text, VoString("snare.wav"));
    hands.Press(kVoKeyPageDown);
    EXPECT_EQ(getNames(), missing);

    Click("customsamplepath");
    EXPECT_EQ(GetLevel(), 0) << "it isn't there, either";
    Click("customsamplepath");
    EXPECT_EQ(getNames(), missing);
    folder.AddSample("own/Disk/Kit/kick.wav", Steady(0.125F, 11025));
    Click("customsamplepath");
    EXPECT_NEAR(GetLevel(), 0.125, 1e-3) << "somebody has moved it";
    Load(missing);

    folder.AddSample("Samples/Disk/loop.wav", Steady(0.625F, 11025));
    folder.AddSample("Samples/Disk/Kit/crash.wav", Steady(0.75F, 11025));
    folder.AddSample("Samples/Disk/Kit/kick.wav", Steady(0.375F, 11025));
    for (const double before : {0.0, 0.375}) { // the second time it plays from memory
        click("DirectoryTree", 0);
        click("DirectoryTree", 1);
        EXPECT_NEAR(GetLevel(), before, 1e-3) << "there is another one on the way";
        hands.Press(kVoKeySpace);
        click("DirectoryTree", 2);
        EXPECT_NEAR(GetLevel(), 0.375, 1e-3);
        EXPECT_EQ(getNames(), missing);
        window.ClosePanel();
        std::filesystem::rename(folder / "Samples/Disk", folder / "away");
        window.OpenPanel();
        std::filesystem::rename(folder / "away", folder / "Samples/Disk");
    }
    window.ClosePanel();
    window.OpenPanel();
    Click("customsamplepath");
    EXPECT_NEAR(GetLevel(), 0.25, 1e-3) << "nobody looks for what plays";
    Load(missing);
    click("DirectoryTree", 1);
    EXPECT_NEAR(GetLevel(), 0.625, 1e-3) << "now nothing is missing";

    Load(R"(<settings filename="gone.wav"/>)");
    click("FileList", 0);
    EXPECT_NEAR(GetLevel(), 0.5, 1e-3) << "it is chosen";
}

TEST_F(SamplerPanel, RemembersTheLastFileOfEachFolder) {
    folder.AddSample("Samples/Drums/snare.wav", Steady(0.75F, 11025));
    folder.AddSample("own/a.wav", Steady(0.375F, 11025));
    for (const char* const settings :
         {R"(subpath="Drums" filename="snare.wav")", R"(filename="gone.wav")",
          R"(CustomSamplePath="1" filename="quarter.wav")", R"(CustomSamplePath="1" filename="half.wav")",
          R"(CustomSamplePath="1" subpath="Disk" filename="gone.wav")"}) {
        Load("<settings " + std::string(settings) + "/>");
        const std::string before = ContentOf(Save());
        for (int i = 0; i < 2; ++i) {
            Click("customsamplepath");
            Click("customsamplepath");
            EXPECT_EQ(ContentOf(Save()), before);
        }
    }

    const auto getName = [this] { return Save().GetAttribute("filename"); };
    Load(R"(<settings filename="gone.wav"/>)");
    EXPECT_EQ(getName(), VoString("gone.wav"));
    Click("customsamplepath");
    EXPECT_EQ(getName(), VoString("gone.wav")) << "the missing file may be here";
    Click("customsamplepath");
    hands.Click(GetOrigin(Get("FileList")) + VoPoint{20, 10});
    Click("customsamplepath");
    EXPECT_EQ(getName(), VoString("a.wav")) << "the missing file was never in this folder";
    hands.DoubleClick(GetPlace(Get("customsamplepath")));
    EXPECT_EQ(getName(), VoString("a.wav"));
    Load(R"(<settings CustomSamplePath="1" filename="quarter.wav"/>)");
    Click("customsamplepath");
    Load(R"(<settings subpath="Drums" filename="snare.wav"/>)");
    Click("customsamplepath");
    EXPECT_EQ(getName(), VoString("a.wav")) << "the last file belonged to other settings";
}

TEST_F(SamplerPanel, PlaysTheMarkedFileInPlaceOfOneThatHasGone) {
    const auto click = [this] {
        hands.Click(GetOrigin(*Get("sampleselector").Find("FileList")) + VoPoint{20, 10});
    };
    std::filesystem::rename(folder / "Samples/half.wav", folder / "Samples/renamed.wav");
    window.ClosePanel();
    window.OpenPanel();
    desktop.Settle();
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("half.wav")) << "it plays still";
    click();
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("renamed.wav"));

    // Of the same name, in another folder that somebody else has chosen.
    folder.AddSample("other/quarter.wav", Steady(0.125F, 11025));
    std::filesystem::remove(folder / "other/eighth.wav");
    Click("customsamplepath");
    EXPECT_NEAR(GetLevel(), 0.25, 1e-3);
    Neighbour neighbour(*this);
    neighbour.ChooseFolder(folder / "other");
    desktop.Settle();
    EXPECT_NEAR(GetLevel(), 0.25, 1e-3) << "what plays goes on";
    const auto files = std::make_unique<VoImportRecord>();
    plugin.Call(kVoImportSample, files.get());
    EXPECT_EQ(ReadWholeFile(files->paths[0].ToUTF8()), ReadWholeFile(folder / "own/quarter.wav"))
        << "and a project keeps it";
    Save(); // the settings that name the copy
    click();
    EXPECT_NEAR(GetLevel(), 0.125, 1e-3);
}

TEST_F(SamplerPanel, PlaysWhatHasComeSinceItWasMissing) {
    const auto click = [this](const VoString& list) {
        hands.Click(GetOrigin(*Get("sampleselector").Find(list)) + VoPoint{60, 10});
    };
    const auto reopen = [this] {
        window.ClosePanel();
        window.OpenPanel();
        desktop.Settle();
    };
    folder.AddSample("Samples/early.wav", Steady(0.25F, 11025));
    reopen();
    std::filesystem::rename(folder / "Samples/early.wav", folder / "early.wav");
    click("FileList");
    EXPECT_EQ(GetLevel(), 0);
    std::filesystem::rename(folder / "early.wav", folder / "Samples/early.wav");
    click("FileList");
    EXPECT_NEAR(GetLevel(), 0.25, 1e-3);
    folder.AddSample("Samples/early.wav", Steady(0.375F, 11025));
    click("FileList");
    EXPECT_NEAR(GetLevel(), 0.375, 1e-3) << "exported again";

    std::filesystem::remove(folder / "Samples/early.wav");
    std::filesystem::remove(folder / "Samples/half.wav");
    reopen();
    folder.AddSample("Samples/new.wav", Steady(0.75F, 11025));
    click("DirectoryTree");
    EXPECT_NEAR(GetLevel(), 0.375, 1e-3) << "nobody has chosen another one";
    click("FileList");
    EXPECT_NEAR(GetLevel(), 0.75, 1e-3);
    folder.AddSample("Samples/early.wav", Steady(0.375F, 11025));
    click("DirectoryTree");
    EXPECT_NEAR(GetLevel(), 0.75, 1e-3) << "another one is chosen by now";

    Load(R"(<settings filename="late.wav"/>)");
    folder.AddSample("Samples/late.wav", Steady(0.625F, 11025));
    click("DirectoryTree");
    EXPECT_NEAR(GetLevel(), 0.625, 1e-3) << "as the panel says";
}

TEST_F(SamplerPanel, PlaysOnWhileItsFileIsAway) {
    Neighbour neighbour(*this);
    folder.AddSample("own/quarter.wav", Steady(0.75F, 11025)); // while the neighbour plays what it was
    Load(R"(<settings CustomSamplePath="1" filename="quarter.wav"/>)");
    window.ClosePanel();
    std::filesystem::remove(folder / "own/quarter.wav");
    Load(ContentOf(Save())); // as when the host takes something back
    EXPECT_NEAR(GetLevel(), 0.75, 1e-3);
}

TEST_F(SamplerPanel, TakesNoPartInAnythingWhenItIsClosed) {
    constexpr int kFrames = 1'000'000;
    folder.AddSample("Samples/long.wav", Steady(0.25F, kFrames));
    const long before = VoGetUsedMemory();
    Load(R"(<settings filename="long.wav"/>)");
    plugin.Call(kVoClosePanel); // its controls are still there
    Load(R"(<settings CustomSamplePath="1" filename="quarter.wav"/>)");
    EXPECT_LT(VoGetUsedMemory(), before + kFrames) << "the long recording has gone";

    folder.AddSample("other/quarter.wav", Steady(0.125F, 11025));
    Neighbour neighbour(*this);
    neighbour.ChooseFolder(folder / "other");
    desktop.Settle();
    EXPECT_NEAR(GetLevel(), 0.25, 1e-3) << "what plays goes on";
}

TEST_F(SamplerPanel, MarksWhatWasImportedWhileItIsOpen) {
    folder.AddSample("Samples/Imported/1/half.wav", Steady(0.25F, 11025));
    Load(R"(<settings subpath="Imported/1" filename="half.wav"/>)");
    hands.Click(GetOrigin(*Get("sampleselector").Find("FileList")) + VoPoint{60, 10});
    EXPECT_NEAR(GetLevel(), 0.25, 1e-3) << "another of that name took its place";
}

TEST_F(SamplerPanel, BeginsWithTheLineThatSoundsWhereSettingsHaveNoCurve) {
    Load(R"(<settings filename="half.wav"/>)");
    EXPECT_EQ(Save().FindSubItem("envelope")->GetSubItems().size(), 0u);
    const auto& editor = Get<VoGraphEditor>("envelope");
    const VoRect& area = editor.GetGraphArea();
    const VoPoint middle =
        GetOrigin(editor) + VoPoint{(area.left + area.right) / 2, (area.top + area.bottom) / 2};
    hands.DoubleClick(middle);
    EXPECT_EQ(Save().FindSubItem("envelope")->GetSubItems().size(), 3u) << "both ends and a new point";
    EXPECT_NEAR(GetLevel(), 0.5, 0.1) << "the sound begins as loud as before";
}

TEST_F(ScratcherPanel, PlaysASampleThatCameBackThoughItsLengthWasChangedMeanwhile) {
    folder.AddSample("Samples/Drums/kick.wav", Steady(0.25F, 11025));
    folder.AddSample("Samples/Drums/snare.wav", Steady(0.75F, 11025));
    Load(R"(<settings FileName="late.wav"/>)");
    const auto getFolderPlace = [this](std::size_t row) {
        const VoRect place = Get("DirectoryTree").GetRows().at(row).rectangle;
        return GetOrigin(Get("DirectoryTree")) + VoPoint{60, (place.top + place.bottom) / 2};
    };
    hands.Click(getFolderPlace(0));
    hands.Click(getFolderPlace(1));
    std::filesystem::rename(folder / "Samples/half.wav", folder / "Samples/late.wav");
    plugin.Call(kVoUpdateParameters, 0);
    desktop.Settle();
    EXPECT_FALSE(VoPlayNote(plugin, {}));
    EXPECT_EQ(Get("FileList").GetRows().at(0).text, VoString("kick.wav"))
        << "the user is still looking for it";
    hands.Click(getFolderPlace(0));
    EXPECT_TRUE(VoPlayNote(plugin, {}));

    desktop.MoveMouse(getFolderPlace(1));
    desktop.PressButton(VoClick::kLeft);
    plugin.Call(kVoUpdateParameters, 0);
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.Settle();
    EXPECT_EQ(Save().GetAttribute("FileName"), VoString("kick.wav"))
        << "the update undoes no click on a folder";
    plugin.Call(kVoUpdateParameters, 0);
    hands.Click(GetOrigin(Get("FileList")) + VoPoint{20, 30});
    EXPECT_EQ(Save().GetAttribute("FileName"), VoString("snare.wav")) << "nor one on a file";
}

TEST_F(ScratcherPanel, DrawsTheWayThroughTheSampleOverTheLengthOfTheNote) {
    const auto getRange = [this](const char* name, VoAxis axis) {
        return Get<VoGraphEditor>(VoString::FromUTF8(name)).GetRange(axis).last;
    };
    EXPECT_EQ(getRange("positionenvelope", VoAxis::kHorizontal), 1);
    EXPECT_EQ(getRange("positionenvelope", VoAxis::kVertical), 0.5) << "seconds of the sample";
    EXPECT_EQ(Get<VoGraphEditor>("positionenvelope").GetGraphArea().left,
              Get<VoGraphEditor>("envelope").GetGraphArea().left)
        << "one time, one place";
    VoParameterDescriptor& length = *plugin.FindParameter("length");
    length.values.real.current = 2;
    plugin.Call(kVoUpdateParameters, 0);
    desktop.Settle();
    for (const char* const name : {"positionenvelope", "envelope"})
        EXPECT_EQ(getRange(name, VoAxis::kHorizontal), 2) << name;
    EXPECT_EQ(getRange("positionenvelope", VoAxis::kVertical), 0.5);
}
