/*
 * Tests the panels of two instruments that play sound files from a library folder or from a custom
 * folder that the instruments share. A fixture first fills a folder with sounds of distinct
 * constant levels, so the level of a rendered note tells which file is loaded. The tests then
 * drive the panel with simulated clicks, keys and clock time, and check the note, the saved
 * settings and the notifications. Timing matters throughout: a typed path stays pending until a
 * pause, Enter or the closing of the panel, and a folder's changes on disk only show after certain
 * actions.
 */
#include "gui/dialogs/directory_dialog.h"
#include "gui/editors/graph_editor.h"
#include "host/plugins.h"
#include "plugins/common/sample_import.h"
#include "support/allocation_counter.h"
#include "support/desktop_actions.h"
#include "support/instrument_test.h"
#include "support/panel_test.h"
#include "support/unresponsive_disk.h"

namespace {

// The base that puts the sound files on disk. The three initial files get the levels 1/32, 2/32
// and 3/32, because entry 0 of the list stands for silence.
struct Samples {
    Samples() {
        AddSample("Samples/half.wav", 22050);
        AddSample("own/quarter.wav");
        AddSample("other/eighth.wav");
    }
    /// Adds a file, or replaces it by a new version. Each file and each version has its own level, so that
    /// `GetPlayingFile` recognizes it.
    void AddSample(const std::string& path, int frames = 11025) {
        // The search uses the plain path, so a second version of "own/a.wav" is listed as "new
        // own/a.wav" while the old entry keeps its index. Sounds still held in memory therefore
        // remain recognizable.
        const bool isNew = std::ranges::find(files_, path) == files_.end();
        files_.push_back(isNew ? path : "new " + path);
        VoSampleBuffer sound;
        sound.SetFormat(1, 44100, frames, true);
        // The name has already been appended, so size() - 1 is its own index. The third file, for
        // example, is entry 3 and gets the level 3/32 = 0.09375 in all its frames.
        std::fill_n(sound[0], frames, static_cast<float>(files_.size() - 1) / kLevels);
        folder.AddSample(path, sound);
    }
    const SoundFolder folder;

protected:
    // A test must stay below 32 entries, or a level would reach 1. Because 32 is a power of two,
    // each index / 32 is exact as a float, which lets GetPlayingFile compare without a tolerance.
    static constexpr int kLevels = 32;
    std::vector<std::string> files_ = {"silence"}; ///< the index is the level, multiplied by `kLevels`
};

// Samples must stay the first base class: bases are constructed in the order of declaration, so
// the files exist before the plugin and its panel look for them, and the folder outlives both.
struct SamplerPanel : Samples, PanelTest {
    SamplerPanel() : PanelTest("VoSamplerAudioStreamPluginInterface") {}

    /// Types the path of the custom folder, and then waits for `pauseMilliseconds`.
    void TypeFolder(const std::string& path, int pauseMilliseconds = 1000) {
        // The click gives the field the focus, and Ctrl+A selects the old path so that the typing
        // replaces it. With a pause of 0, the new path is still pending when this returns.
        Click("CustomSamplePathEdit");
        user.Press('A', kVoControlHeld);
        user.Type(path);
        desktop.AdvanceTime(pauseMilliseconds);
    }

    /// Another instrument with an open panel, which also uses the custom folder.
    struct OtherPanel {
        explicit OtherPanel(SamplerPanel& test, const std::string& file = "quarter.wav")
            : plugin(test.library.FindEntryFunction("VoScratcherAudioStreamPluginInterface")) {
            VoXMLItem settings = ParseXML("<settings CustomSamplePath=\"1\" FileName=\"" + file + "\"/>");
            plugin.Call(kVoLoadSettings, &settings);
            window.GetOptions().autoSaveState = false;
            window.OpenPanel();
        }
        // Applies a path at once by calling the timer handler directly. The simulated clock
        // doesn't move, so nothing else that waits for time is triggered in the panel under test.
        void ChooseFolder(const std::filesystem::path& path) {
            auto& edit = dynamic_cast<VoDirectoryEdit&>(*window.Find("CustomSamplePathEdit"));
            edit.SetFullPath(ToVoPath(path));
            edit.OnTimer();
        }
        // The window is constructed with a reference to the plugin, so the plugin must be declared
        // before it.
        VoHostPlugin plugin;
        VoHostPluginWindow window{plugin, "neighbour", {600, 600}};
    };

    /// Plays a note. Returns the path of the file that it plays, or an empty string if there is nothing to
    /// play. The path of a new version starts with "new ".
    std::string GetPlayingFile() {
        const auto note = VoRenderNote(plugin, {});
        if (!note)
            return "";
        // Undoes the scaling of AddSample: a value of 0.0625 at frame 1000 gives 2, the index of
        // "own/quarter.wav". Even the default length of 11025 frames reaches well beyond this
        // position.
        const float level = (*note)[0][1000] * kLevels;
        EXPECT_EQ(level, std::round(level)) << "the note must have the volume of the file";
        return files_.at(static_cast<std::size_t>(std::lround(level)));
    }
};

struct ScratcherPanel : Samples, PanelTest {
    ScratcherPanel() : PanelTest("VoScratcherAudioStreamPluginInterface", {600, 900}) {}
};

} // namespace

TEST_F(SamplerPanel, PlaysFilesFromTheLibraryAndTheCustomFolder) {
    EXPECT_EQ(GetPlayingFile(), "Samples/half.wav") << "the first file must be loaded";
    EXPECT_EQ(Get<VoGraphEditor>("envelope").GetRange(VoAxis::kHorizontal).last, 0.5)
        << "the axis must show the length of the sample in seconds";
    EXPECT_FALSE(Get("CustomSamplePathEdit").IsEnabled());
    // Drops the notifications so far, so that the check below proves that switching the folder
    // sends exactly one.
    plugin.TakeNotifications();

    Click("customsamplepath");
    EXPECT_TRUE(Get("CustomSamplePathEdit").IsEnabled());
    EXPECT_EQ(GetPlayingFile(), "own/quarter.wav");
    EXPECT_EQ(Get<VoGraphEditor>("envelope").GetRange(VoAxis::kHorizontal).last, 0.25);
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoSettingsChanged});

    OtherPanel otherPanel(*this);
    otherPanel.window.Show();
    otherPanel.window.SetWindowPosition({}); // beside the first window

    // The folder "other" has no quarter.wav, so nothing from it is loaded by name. The other
    // instrument's list must follow the change too, and a click on the first row then loads
    // eighth.wav here.
    TypeFolder((folder / "other").string());
    EXPECT_FALSE(std::filesystem::exists(folder / "othe")) << "typing a path must not create folders";
    EXPECT_EQ(otherPanel.window.Find("FileList")->GetVisibleRows().at(0).text, VoString("eighth.wav"));
    user.Click(GetOrigin(Get("FileList")) + VoPoint{20, 10});
    EXPECT_EQ(GetPlayingFile(), "other/eighth.wav");
    EXPECT_FALSE(Get("missing").IsVisible());
    TypeFolder((folder / "othe").string());
    EXPECT_TRUE(Get("missing").IsVisible()) << "the panel must show that the folder doesn't exist";
    // Although the field now holds a path that doesn't exist, settings that refer to the custom
    // folder must still find their file in "other".
    Load(R"(<settings CustomSamplePath="1" filename="eighth.wav"/>)");
    EXPECT_EQ(GetPlayingFile(), "other/eighth.wav") << "a typing error must not affect other projects";

    Click("customsamplepath");
    EXPECT_EQ(GetPlayingFile(), "Samples/half.wav");

    Click("customsamplepath");
    // The path is still pending, so closing the panel has to apply it. The other panel closes
    // afterwards with the old folder and must not write that back.
    TypeFolder((folder / "own").string(), 0);
    window.ClosePanel();
    otherPanel.window.ClosePanel(); // the other panel hasn't been notified of the new path yet
    window.OpenPanel();
    EXPECT_EQ(Get("CustomSamplePathEdit").Find("path")->GetDisplayText(), ToVoPath(folder / "own"));
}

TEST_F(SamplerPanel, KeepsTheFileNameWhenTheCustomFolderChanges) {
    // In both folders, a.wav comes before quarter.wav. A panel that fell back to the first file
    // instead of keeping the name would therefore be noticed.
    AddSample("own/a.wav");
    AddSample("own2/a.wav");
    AddSample("own2/quarter.wav");
    AddSample("quarter.wav");
    Load(R"(<settings CustomSamplePath="1" filename="quarter.wav"/>)");
    plugin.TakeNotifications();

    // On the way to "own2", the typed text passes through the folder itself and through "own".
    // Both exist and contain quarter.wav, so a premature load would succeed and send a
    // notification.
    TypeFolder((folder / "own2").string(), 0);
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>())
        << "an incomplete path must not load a sound";
    desktop.AdvanceTime(1000);
    EXPECT_EQ(GetPlayingFile(), "own2/quarter.wav");
    TypeFolder((folder / "other").string(), 0);
    // Enter applies the path without the pause. The folder "other" lacks quarter.wav, so the
    // instrument falls silent but must keep the name.
    user.Press(kVoKeyEnter);
    EXPECT_EQ(GetPlayingFile(), "");
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("quarter.wav"))
        << "the name must stay until the user selects another file";

    std::filesystem::remove(folder / "quarter.wav");
    // With HOME set to the test folder, "~/own" leads to "own". The field must still show the path
    // as it was typed.
    const VoEnvironmentVariable home("HOME", folder.GetPath().string());
    TypeFolder("~/own");
    EXPECT_EQ(GetPlayingFile(), "own/quarter.wav") << "this folder contains the file again";
    EXPECT_EQ(Get("CustomSamplePathEdit").Find("path")->GetDisplayText(), VoString("~/own"));

    // Moving the folder away imitates a disk that is disconnected. Switching to the library and
    // back must neither lose the name of the file nor fail.
    std::filesystem::rename(folder / "own", folder / "away");
    Click("customsamplepath");
    EXPECT_EQ(GetPlayingFile(), "Samples/half.wav");
    Click("customsamplepath");
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("quarter.wav"));
    Click("customsamplepath");
    EXPECT_EQ(GetPlayingFile(), "Samples/half.wav") << "the library must work without the custom folder";
    Load(R"(<settings CustomSamplePath="1" filename="quarter.wav"/>)");
    window.ClosePanel();
    window.OpenPanel();
    EXPECT_FALSE(std::filesystem::exists(folder / "own"))
        << "the folder must not be created, because it may be on a disconnected disk";
    EXPECT_TRUE(Get("missing").IsVisible());
    // Confirms the unchanged path while its folder is missing. This must not discard the path, or
    // the click on the tree below couldn't find the file after the folder has returned.
    Click("CustomSamplePathEdit");
    user.Press(kVoKeyEnter);
    std::filesystem::rename(folder / "away", folder / "own");
    user.Click(GetOrigin(Get("DirectoryTree")) + VoPoint{60, 10});
    EXPECT_EQ(GetPlayingFile(), "own/quarter.wav") << "the disconnected folder must stay in use";
    EXPECT_FALSE(Get("missing").IsVisible());
}

TEST_F(SamplerPanel, LoadsTheFirstFileOfANewCustomFolder) {
    AddSample("a.wav");
    Click("customsamplepath");
    Click("CustomSamplePathEdit");
    user.Press('A', kVoControlHeld);
    // An empty path is special: unlike other paths, it isn't applied after the pause, only by
    // Enter.
    user.Press(kVoKeyDelete);
    desktop.AdvanceTime(1000);
    EXPECT_EQ(GetPlayingFile(), "own/quarter.wav") << "the user may be about to type another path";
    user.Press(kVoKeyEnter);
    EXPECT_EQ(GetPlayingFile(), "") << "Enter must remove the folder";
    Load("<settings/>");
    Click("customsamplepath");
    window.ClosePanel();
    window.OpenPanel();
    EXPECT_EQ(Save().GetAttribute("filename"), VoString())
        << "without a custom folder, no file must be selected";
    // This neighbour uses the custom folder but has no file selected. The new folder must only
    // make the panel in which the path is typed choose its first file.
    OtherPanel otherPanel(*this, "");
    otherPanel.plugin.TakeNotifications();
    TypeFolder((folder / "own").string(), 0);
    EXPECT_EQ(GetPlayingFile(), "") << "a path that may be incomplete must not load a sound";
    desktop.AdvanceTime(1000);
    EXPECT_EQ(otherPanel.plugin.TakeNotifications(), std::vector<std::int32_t>())
        << "the other panel must not select a file";
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("quarter.wav"));
    EXPECT_EQ(GetPlayingFile(), "own/quarter.wav");

    // Now "other" contains eighth.wav and quarter.wav. The name in use wins over the first file,
    // so quarter.wav must be loaded.
    AddSample("other/quarter.wav");
    TypeFolder((folder / "other").string(), 0);
    window.ClosePanel();
    EXPECT_EQ(GetPlayingFile(), "other/quarter.wav") << "closing the panel must apply the path";
    window.OpenPanel();
    // These settings name no file, so this time closing the panel must both apply the path and
    // load the first file of the folder.
    Load(R"(<settings CustomSamplePath="1"/>)");
    TypeFolder((folder / "own").string(), 0);
    window.ClosePanel();
    EXPECT_EQ(GetPlayingFile(), "own/quarter.wav");
}

TEST_F(SamplerPanel, KeepsTheCustomFolderIfTheNewOneCannotBeSaved) {
    Load(R"(<settings CustomSamplePath="1" filename="quarter.wav"/>)");
    AddSample("other/quarter.wav");
    const std::filesystem::path configuration = folder / "VoAudioPluginsConfiguration.cfg";
    const std::string saved = ReadWholeFile(configuration);
    // The damaged file makes saving the new folder fail. Its old content is kept in `saved` for
    // the second half of the test.
    WriteWholeFile(configuration, "<damaged");
    std::size_t windows = 0;
    {
        // The action must be registered before the path is typed, because the message appears
        // during the pause inside TypeFolder. It counts the windows while the message is open, and
        // then closes it with Enter. The count stays 0 if it never runs.
        const DesktopActions actions(desktop, {[&] {
                                         windows = desktop.GetVisibleWindows().size();
                                         user.Press(kVoKeyEnter);
                                     }});
        TypeFolder((folder / "other").string());
    }
    EXPECT_EQ(windows, 2u) << "a message must report the error";
    EXPECT_EQ(GetPlayingFile(), "own/quarter.wav");
    window.ClosePanel();
    window.OpenPanel();
    EXPECT_EQ(Get("CustomSamplePathEdit").Find("path")->GetDisplayText(), ToVoPath(folder / "own"));

    // With the intact file back, the same path must be accepted. The panel is still open during
    // the check of the file, so saving can't be left to the closing of the panel.
    WriteWholeFile(configuration, saved);
    TypeFolder((folder / "other").string());
    EXPECT_EQ(GetPlayingFile(), "other/quarter.wav");
    EXPECT_NE(ReadWholeFile(configuration).find((folder / "other").string()), std::string::npos)
        << "the folder must be saved at once, because the program may crash";
}

TEST_F(SamplerPanel, OpensWithoutAccessToACustomFolderThatIsNotInUse) {
    window.ClosePanel();
    // The disk is mounted while the panel is closed, so that opening the panel is the step under
    // test. The library is in use here, so nothing in "own" is needed.
    const UnresponsiveDisk disk(folder / "own");
    if (!disk.IsMounted())
        GTEST_SKIP() << "only the root user can mount a disk";
    window.OpenPanel();
    EXPECT_EQ(GetPlayingFile(), "Samples/half.wav");
}

TEST_F(SamplerPanel, KeepsTheNameOfAMissingFileUntilAnotherIsSelected) {
    // Neither loading these settings nor reopening the panel may replace the missing name by
    // half.wav, the first file of the library. Only the click on the list does that.
    Load(R"(<settings filename="gone.wav"/>)");
    EXPECT_FALSE(Get("envelope").IsEnabled());
    window.ClosePanel();
    window.OpenPanel();
    desktop.ProcessEvents();
    EXPECT_EQ(GetPlayingFile(), "");
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("gone.wav"));
    user.Click(GetOrigin(*Get("sampleselector").Find("FileList")) + VoPoint{20, 10});
    EXPECT_EQ(GetPlayingFile(), "Samples/half.wav");
    EXPECT_TRUE(Get("envelope").IsEnabled());

    // Here, the subpath is the full path of the folder. The file is created after the settings
    // have been loaded, so only reopening the panel can find it.
    Load("<settings CustomSamplePath=\"1\" filename=\"late.wav\" subpath=\"" + (folder / "own").string() +
         "\"/>");
    AddSample("own/late.wav");
    const std::string settings = FormatXML(Save());
    window.ClosePanel();
    window.OpenPanel();
    EXPECT_EQ(GetPlayingFile(), "own/late.wav");
    EXPECT_EQ(FormatXML(Save()), settings) << "opening the panel must not change the settings";
}

TEST_F(SamplerPanel, KeepsTheNameOfAMissingFileDuringASearch) {
    const auto click = [this](const char* list, int row) {
        // The rows are kept in a variable because `rowRect` refers into them. The click aims at
        // the vertical middle of the row, so it doesn't depend on the row height.
        const VoVector<VoControlRow> rows = Get(VoString::FromUTF8(list)).GetVisibleRows();
        const VoRect& rowRect = rows.at(static_cast<std::size_t>(row)).rectangle;
        user.Click(GetOrigin(Get(VoString::FromUTF8(list))) +
                   VoPoint{60, (rowRect.top + rowRect.bottom) / 2});
    };
    AddSample("Samples/Drums/snare.wav");
    // Parsing and formatting gives this text the same form as the result of `getNames`, so the two
    // can be compared as strings.
    const std::string missing =
        FormatXML(ParseXML(R"(<settings subpath="Disk/Kit" filename="kick.wav" CustomSamplePath="0"/>)"));
    const auto getNames = [this] {
        const VoXMLItem saved = Save();
        VoXMLItem names("settings");
        for (const char* const name : {"subpath", "filename", "CustomSamplePath"})
            names.SetAttribute(VoString::FromUTF8(name), saved.GetAttribute(VoString::FromUTF8(name)));
        return FormatXML(names);
    };
    Load(missing);
    window.ClosePanel();
    window.OpenPanel();
    // Row 1 is the folder "Drums" at this point. While a file is missing, the user may look into
    // other folders, and neither that nor a key in the tree may change the saved names.
    click("DirectoryTree", 1);
    EXPECT_EQ(Get("FileList").GetVisibleRows().at(0).text, VoString("snare.wav"));
    user.Press(kVoKeyPageDown);
    EXPECT_EQ(getNames(), missing);

    Click("customsamplepath");
    EXPECT_EQ(GetPlayingFile(), "") << "the custom folder doesn't contain the file, either";
    Click("customsamplepath");
    EXPECT_EQ(getNames(), missing);
    // The same relative path now exists in the custom folder, so the switch must find the missing
    // file there instead of choosing the first one.
    AddSample("own/Disk/Kit/kick.wav");
    Click("customsamplepath");
    EXPECT_EQ(GetPlayingFile(), "own/Disk/Kit/kick.wav") << "the custom folder now contains the file";
    Load(missing);

    AddSample("Samples/Disk/loop.wav");
    AddSample("Samples/Disk/Kit/crash.wav");
    AddSample("Samples/Disk/Kit/kick.wav");
    // Both passes search for the same file. "Disk" sorts before "Drums" and is therefore row 1,
    // and Space unfolds it so that "Kit" becomes row 2. In "Kit", kick.wav must be loaded although
    // crash.wav comes first.
    for (const char* const before :
         {"", "Samples/Disk/Kit/kick.wav"}) { // the second time, the file is still in memory
        click("DirectoryTree", 0);
        click("DirectoryTree", 1);
        EXPECT_EQ(GetPlayingFile(), before)
            << "opening a folder during the search must not load another file";
        user.Press(kVoKeySpace);
        click("DirectoryTree", 2);
        EXPECT_EQ(GetPlayingFile(), "Samples/Disk/Kit/kick.wav");
        EXPECT_EQ(getNames(), missing);
        window.ClosePanel();
        // The folder is away only while the panel opens. The panel thus starts another search for
        // the second pass, although the file is back before the next click.
        std::filesystem::rename(folder / "Samples/Disk", folder / "away");
        window.OpenPanel();
        std::filesystem::rename(folder / "away", folder / "Samples/Disk");
    }
    window.ClosePanel();
    window.OpenPanel();
    Click("customsamplepath");
    EXPECT_EQ(GetPlayingFile(), "own/quarter.wav") << "no file is missing, so the first file must be loaded";
    // The library contains this file now, so no search begins. The click on "Disk", which opened
    // the folder without loading anything in the loop, must load its first file this time.
    Load(missing);
    click("DirectoryTree", 1);
    EXPECT_EQ(GetPlayingFile(), "Samples/Disk/loop.wav")
        << "no file is missing, so the selected file must be loaded";

    Load(R"(<settings filename="gone.wav"/>)");
    click("FileList", 0);
    EXPECT_EQ(GetPlayingFile(), "Samples/half.wav") << "a click must load the file";
}

TEST_F(SamplerPanel, RemembersTheLastFileOfEachFolder) {
    AddSample("Samples/Drums/snare.wav");
    AddSample("own/a.wav");
    // The cases are a file in a subfolder, a missing library file, a custom file that isn't the
    // first, and two missing custom files. Switching to the other folder and back must restore the
    // settings exactly, also the second time.
    for (const char* const settings :
         {R"(subpath="Drums" filename="snare.wav")", R"(filename="gone.wav")",
          R"(CustomSamplePath="1" filename="quarter.wav")", R"(CustomSamplePath="1" filename="half.wav")",
          R"(CustomSamplePath="1" subpath="Disk" filename="gone.wav")"}) {
        Load("<settings " + std::string(settings) + "/>");
        const std::string before = FormatXML(Save());
        for (int i = 0; i < 2; ++i) {
            Click("customsamplepath");
            Click("customsamplepath");
            EXPECT_EQ(FormatXML(Save()), before);
        }
    }

    const auto getName = [this] { return Save().GetAttribute("filename"); };
    Load(R"(<settings filename="gone.wav"/>)");
    EXPECT_EQ(getName(), VoString("gone.wav"));
    Click("customsamplepath");
    EXPECT_EQ(getName(), VoString("gone.wav")) << "the missing file may be here";
    Click("customsamplepath");
    // Selecting a file ends the search for gone.wav. The custom folder then has no file to return
    // to and must offer its first one, a.wav.
    user.Click(GetOrigin(Get("FileList")) + VoPoint{20, 10});
    Click("customsamplepath");
    EXPECT_EQ(getName(), VoString("a.wav")) << "the missing file was never in this folder";
    // Two quick clicks switch to the library and back, so the custom file must be in use again.
    user.DoubleClick(GetCenter(Get("customsamplepath")));
    EXPECT_EQ(getName(), VoString("a.wav"));
    Load(R"(<settings CustomSamplePath="1" filename="quarter.wav"/>)");
    Click("customsamplepath");
    // Loading settings must clear what the panel remembers, or quarter.wav from the previous
    // settings would come back.
    Load(R"(<settings subpath="Drums" filename="snare.wav"/>)");
    Click("customsamplepath");
    EXPECT_EQ(getName(), VoString("a.wav")) << "the last file belonged to other settings";
}

TEST_F(SamplerPanel, ClickLoadsTheFileThatReplacesAMissingOne) {
    const auto click = [this] {
        user.Click(GetOrigin(*Get("sampleselector").Find("FileList")) + VoPoint{20, 10});
    };
    // The new name occupies the first row, where half.wav was. The click must load it even though
    // the position in the list is the same.
    std::filesystem::rename(folder / "Samples/half.wav", folder / "Samples/renamed.wav");
    window.ClosePanel();
    window.OpenPanel();
    desktop.ProcessEvents();
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("half.wav")) << "the missing file must stay in use";
    click();
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("renamed.wav"));

    // The other panel selects another folder, which contains a file of the same name.
    AddSample("other/quarter.wav");
    // Without eighth.wav, quarter.wav is the first row in "other" as well. The file name and the
    // row then stay the same when the folder changes, and only the folder tells the files apart.
    std::filesystem::remove(folder / "other/eighth.wav");
    Click("customsamplepath");
    EXPECT_EQ(GetPlayingFile(), "own/quarter.wav");
    OtherPanel otherPanel(*this);
    otherPanel.ChooseFolder(folder / "other");
    desktop.ProcessEvents();
    EXPECT_EQ(GetPlayingFile(), "own/quarter.wav") << "the current sample must keep playing";
    const auto files = std::make_unique<VoImportedFileList>();
    plugin.Call(kVoImportSample, files.get());
    EXPECT_EQ(ReadWholeFile(files->paths[0].ToUTF8()), ReadWholeFile(folder / "own/quarter.wav"))
        << "the import must copy the file that is playing";
    Save(); // the first settings after an import name the copy
    // The name and the row haven't changed, yet a click has to load the file from the folder that
    // the list shows now.
    click();
    EXPECT_EQ(GetPlayingFile(), "other/quarter.wav");
}

TEST_F(SamplerPanel, LoadsAMissingFileWhenItReturns) {
    const auto click = [this](const VoString& list) {
        user.Click(GetOrigin(*Get("sampleselector").Find(list)) + VoPoint{60, 10});
    };
    const auto reopen = [this] {
        window.ClosePanel();
        window.OpenPanel();
        desktop.ProcessEvents();
    };
    // This name sorts before half.wav, so the clicks on the first row hit it. It stays listed
    // after the file has been moved away, because the list isn't read again in between.
    AddSample("Samples/early.wav");
    reopen();
    std::filesystem::rename(folder / "Samples/early.wav", folder / "early.wav");
    click("FileList");
    EXPECT_EQ(GetPlayingFile(), "");
    std::filesystem::rename(folder / "early.wav", folder / "Samples/early.wav");
    click("FileList");
    EXPECT_EQ(GetPlayingFile(), "Samples/early.wav");
    AddSample("Samples/early.wav");
    click("FileList");
    EXPECT_EQ(GetPlayingFile(), "new Samples/early.wav") << "a click must load the new version of the file";

    std::filesystem::remove(folder / "Samples/early.wav");
    std::filesystem::remove(folder / "Samples/half.wav");
    reopen();
    // After the reopening, new.wav is the only file. A click on the folder must not select it,
    // while the sound of the removed file keeps playing from memory.
    AddSample("Samples/new.wav");
    click("DirectoryTree");
    EXPECT_EQ(GetPlayingFile(), "new Samples/early.wav")
        << "the missing file must stay in use until the user selects another one";
    click("FileList");
    EXPECT_EQ(GetPlayingFile(), "Samples/new.wav");
    // The earlier file is back in the first row, but the user has chosen new.wav since then, so
    // its return must have no effect.
    AddSample("Samples/early.wav");
    click("DirectoryTree");
    EXPECT_EQ(GetPlayingFile(), "Samples/new.wav") << "the selected file must stay in use";

    Load(R"(<settings filename="late.wav"/>)");
    AddSample("Samples/late.wav");
    click("DirectoryTree");
    EXPECT_EQ(GetPlayingFile(), "Samples/late.wav")
        << "a click on the folder must load the file, as the message in the panel says";
}

TEST_F(SamplerPanel, KeepsPlayingAMissingFile) {
    OtherPanel otherPanel(*this);
    // The other instrument still plays the old version of this file.
    AddSample("own/quarter.wav");
    // Two versions of the same path are now in memory. When the file is gone and the settings are
    // loaded again, the instrument must keep its own version rather than take the neighbour's.
    Load(R"(<settings CustomSamplePath="1" filename="quarter.wav"/>)");
    window.ClosePanel();
    std::filesystem::remove(folder / "own/quarter.wav");
    Load(FormatXML(Save())); // as if the user undoes a change in the host
    EXPECT_EQ(GetPlayingFile(), "new own/quarter.wav");
}

TEST_F(SamplerPanel, DoesNothingWhileItIsClosed) {
    constexpr int kFrames = 1'000'000;
    AddSample("Samples/long.wav", kFrames);
    // Measured after AddSample has freed its buffer. A million frames held as 4-byte floats take
    // 4,000,000 bytes, so a limit of one byte per frame clearly shows whether the recording is
    // still there.
    const long before = VoGetUsedMemory();
    Load(R"(<settings filename="long.wav"/>)");
    plugin.Call(kVoClosePanel); // the controls still exist
    Load(R"(<settings CustomSamplePath="1" filename="quarter.wav"/>)");
    EXPECT_LT(VoGetUsedMemory(), before + kFrames)
        << "the closed panel must not keep the long recording in memory";

    AddSample("other/quarter.wav");
    OtherPanel otherPanel(*this);
    otherPanel.ChooseFolder(folder / "other");
    desktop.ProcessEvents();
    EXPECT_EQ(GetPlayingFile(), "own/quarter.wav") << "the current sample must keep playing";
}

TEST_F(SamplerPanel, FreesTheOldSoundBeforeItLoadsAnother) {
    constexpr int kFrames = 1'000'000;
    AddSample("Samples/long.wav", kFrames);
    const long before = VoGetUsedMemory();
    Load(R"(<settings filename="long.wav"/>)");
    long maxMemory = 0;
    {
        // Measures the memory whenever a file is opened, which is the moment when the old sound
        // must already be gone. The block limits the hook to this one click, on half.wav in the
        // first row.
        const VoFileOpenHook reading([&] { maxMemory = std::max(maxMemory, VoGetUsedMemory()); });
        user.Click(GetOrigin(Get("FileList")) + VoPoint{20, 10});
    }
    EXPECT_EQ(GetPlayingFile(), "Samples/half.wav");
    EXPECT_LT(maxMemory, before + kFrames) << "otherwise, every other long recording is refused";
}

TEST_F(SamplerPanel, SelectsAnImportedFile) {
    AddSample("Samples/Imported/1/half.wav");
    // The library also has a half.wav at its top level, so the click must respect the subfolder
    // and not just the name.
    Load(R"(<settings subpath="Imported/1" filename="half.wav"/>)");
    user.Click(GetOrigin(*Get("sampleselector").Find("FileList")) + VoPoint{60, 10});
    EXPECT_EQ(GetPlayingFile(), "Samples/Imported/1/half.wav")
        << "the panel must not load another file with the same name";
}

TEST_F(SamplerPanel, ShowsALineIfTheVolumeCurveIsEmpty) {
    Load(R"(<settings filename="half.wav"/>)");
    EXPECT_EQ(Save().FindSubItem("envelope")->GetSubItems().size(), 0u);
    const auto& editor = Get<VoGraphEditor>("envelope");
    const VoRect& area = editor.GetGraphArea();
    // The graph area is relative to the editor, so the editor's origin is added to get a position
    // on the desktop.
    const VoPoint middle =
        GetOrigin(editor) + VoPoint{(area.left + area.right) / 2, (area.top + area.bottom) / 2};
    // Frame 1000 is close to the start of the 22050 frames, far from the new point in the middle.
    // The tolerance of 0.2 allows for the small influence that the point may have there.
    const auto getLevel = [this] { return VoRenderNote(plugin, {}).value()[0][1000]; };
    const float oldLevel = getLevel();
    user.DoubleClick(middle);
    EXPECT_EQ(Save().FindSubItem("envelope")->GetSubItems().size(), 3u)
        << "the curve must have two end points and the new point";
    EXPECT_NEAR(getLevel() / oldLevel, 1, 0.2) << "the volume at the start must not change";
}

TEST_F(ScratcherPanel, ParameterChangesDoNotInterruptASearch) {
    AddSample("Samples/Drums/kick.wav");
    AddSample("Samples/Drums/snare.wav");
    Load(R"(<settings FileName="late.wav"/>)");
    const auto getFolderPosition = [this](std::size_t row) {
        const VoRect rect = Get("DirectoryTree").GetVisibleRows().at(row).rectangle;
        return GetOrigin(Get("DirectoryTree")) + VoPoint{60, (rect.top + rect.bottom) / 2};
    };
    user.Click(getFolderPosition(0));
    user.Click(getFolderPosition(1));
    // The missing file now exists, but in the folder that the user has left. A parameter update
    // must not use this occasion to load it or to leave "Drums"; the click on row 0 does.
    std::filesystem::rename(folder / "Samples/half.wav", folder / "Samples/late.wav");
    plugin.Call(kVoUpdateParameters, 0);
    desktop.ProcessEvents();
    EXPECT_FALSE(VoRenderNote(plugin, {}));
    EXPECT_EQ(Get("FileList").GetVisibleRows().at(0).text, VoString("kick.wav"))
        << "the folder that the user has opened must stay open";
    user.Click(getFolderPosition(0));
    EXPECT_TRUE(VoRenderNote(plugin, {}));

    // The update arrives between pressing and releasing the button. Rebuilding the tree at that
    // moment could lose the click.
    desktop.MoveMouse(getFolderPosition(1));
    desktop.PressButton(VoClick::kLeft);
    plugin.Call(kVoUpdateParameters, 0);
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.ProcessEvents();
    EXPECT_EQ(Save().GetAttribute("FileName"), VoString("kick.wav"))
        << "the update must not undo a click on a folder";
    // No events are processed before the click, so the update may still be pending. The offset of
    // 30 reaches the second row, snare.wav.
    plugin.Call(kVoUpdateParameters, 0);
    user.Click(GetOrigin(Get("FileList")) + VoPoint{20, 30});
    EXPECT_EQ(Save().GetAttribute("FileName"), VoString("snare.wav"))
        << "the update must not undo a click on a file";
}

TEST_F(ScratcherPanel, PositionGraphCoversTheNoteAndTheSample) {
    const auto getRange = [this](const char* name, VoAxis axis) {
        return Get<VoGraphEditor>(VoString::FromUTF8(name)).GetRange(axis).last;
    };
    EXPECT_EQ(getRange("positionenvelope", VoAxis::kHorizontal), 1);
    EXPECT_EQ(getRange("positionenvelope", VoAxis::kVertical), 0.5)
        << "the axis must show the length of the sample in seconds";
    EXPECT_EQ(Get<VoGraphEditor>("positionenvelope").GetGraphArea().left,
              Get<VoGraphEditor>("envelope").GetGraphArea().left)
        << "both graphs must have the same time axis";
    VoParameterDescriptor& length = *plugin.FindParameter("length");
    // The value is written directly into the parameter, so the panel learns of it only through the
    // update and the processing of events. The note length changes both time axes, while the
    // vertical axis depends on the sample alone.
    length.values.real.current = 2;
    plugin.Call(kVoUpdateParameters, 0);
    desktop.ProcessEvents();
    for (const char* const name : {"positionenvelope", "envelope"})
        EXPECT_EQ(getRange(name, VoAxis::kHorizontal), 2) << name;
    EXPECT_EQ(getRange("positionenvelope", VoAxis::kVertical), 0.5);
}
