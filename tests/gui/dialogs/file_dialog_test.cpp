/*
 * Tests the dialogs that choose a file to load, a file to save or a folder. Most tests play a
 * script in a new dialog and compare the chosen path, relative to the folder "root", with the
 * expected one; an empty path means that the dialog was canceled. The typed path, the file name,
 * the filter, the tree and the list all influence the result, so many scripts use several of them
 * in a certain order. Other tests pass a saved state from one dialog to the next, or work without
 * a root.
 */
#include "gui/dialogs/file_dialog.h"

#include "core/clipboard/clipboard.h"
#include "core/files/path.h"
#include "gui/controls/edit.h"
#include "gui/dialogs/directory_dialog.h"
#include "gui/dialogs/file_test.h"
#include "support/environment.h"
#include "support/unresponsive_disk.h"

namespace {

// With this filter the list shows names without their extension, so scripts look for "Song"
// instead of "Song.wav".
const VoFileFilterList kWave = {{"Wave", {"wav"}}};
// Covers a filter with one extension, one with several and one without any, which differ in what
// is appended to a saved name.
const VoFileFilterList kKinds = {{"Wave", {"wav"}}, {"Audio", {"aif", "wav"}}, {"All", {}}};

class FileDialogs : public Files {
protected:
    /// Returns the path of the chosen file, relative to "root", or an empty string if the user canceled.
    std::string ChooseFile(const std::string& script, bool isSaving, const VoFileFilterList& filters = {}) {
        // Every call starts with a new dialog, so nothing that was typed or selected earlier can
        // influence the result.
        VoFileDialog dialog("files", isSaving, "Files", filters, root);
        // Tests that need a state hand it over themselves with SaveState and LoadState.
        dialog.GetOptions().autoSaveState = false;
        const int result = RunDialog(script, dialog);
        // The additional 1 skips the slash after the root, so a file "b.wav" directly in the root
        // gives "b.wav" and not "/b.wav".
        return result == 1 ? dialog.GetFilePath().Substring(root.GetLength() + 1).ToUTF8() : "";
    }
};

} // namespace

TEST_F(FileDialogs, ChooseFilesToLoad) {
    EXPECT_EQ(ChooseFile("move \"b.wav\"\nclick\nmove ok\nclick", false), "b.wav");
    EXPECT_EQ(ChooseFile("move \"b.wav\"\ndoubleclick", false), "b.wav");
    EXPECT_EQ(ChooseFile("move \"Drums\"\nclick\nmove \"Song\"\nclick\nkey Enter", false, kWave),
              "Drums/Song.wav");
    // The typed "drums" is corrected to the real name "Drums". "Ok" then takes the first file of
    // that folder without a click in the list.
    EXPECT_EQ(ChooseFile("move path\nclick\ntype drums\nkey Enter\nreads Drums\nmove ok\nclick", false),
              "Drums/kick.wav");
    // In a folder without files, nothing can be chosen.
    EXPECT_EQ(
        ChooseFile("move \"drum\"\nclick\nmove ok\nclick\nmove \"You have to select a file.\"\nkey Enter\n"
                   "key Escape",
                   false),
        "");
    // After the error the typed path stays in the edit, so that the user can correct it.
    EXPECT_EQ(
        ChooseFile("move path\nclick\ntype nowhere\nkey Enter\n"
                   "move \"Sorry, this directory is not accessible.\"\nkey Enter\nreads nowhere\nkey Escape",
                   false),
        "");
}

TEST_F(FileDialogs, AppendExtensionsToTheNamesOfSavedFiles) {
    EXPECT_EQ(ChooseFile("type song\nkey Enter", true, kWave), "song.wav");
    // An extension that matches the filter isn't appended twice, whatever its case.
    for (const char* whole : {"song.wav", "song.Wav"})
        EXPECT_EQ(ChooseFile("type " + std::string(whole) + "\nkey Enter", true, kWave), whole);
    EXPECT_EQ(ChooseFile("type  my song \nkey Enter", true, kWave), "my song.wav");
    EXPECT_EQ(ChooseFile("type song\nkey Enter", true, kKinds), "song.wav");
    // The filter "Audio" has two extensions. None of them is the obvious one, so the name stays as
    // it is.
    EXPECT_EQ(ChooseFile("move filter\nclick\nmove #1\nclick\nmove filename\nclick\ntype song\nkey Enter",
                         true, kKinds),
              "song");
    EXPECT_EQ(ChooseFile("move \"Drums\"\nclick\nmove filename\nclick\ntype song\nkey Enter", true),
              "Drums/song");
    // An empty name, a path that leaves the root and the name of an existing folder. The first
    // Enter submits the name, the second one closes the message, and the name must still be in the
    // edit.
    for (const char* bad : {"", "../song", "Drums"})
        EXPECT_EQ(
            ChooseFile("type " + std::string(bad) + "\nkey Enter\nkey Enter\nreads " + bad + "\nkey Escape",
                       true),
            "")
            << bad;
}

TEST_F(FileDialogs, AcceptATypedPathWithoutEnter) {
    // `accept` clicks "Ok" while the path is only typed, so the dialog has to evaluate the path at
    // that moment.
    const std::string type = "move path\nclick\ntype ", accept = "\nmove ok\nclick\n";
    EXPECT_EQ(ChooseFile(type + "Drums/Song.wav" + accept, false), "Drums/Song.wav");
    EXPECT_EQ(ChooseFile(type + "Drums" + accept + "key Escape", false), "")
        << "the files of the typed folder must be shown first";
    EXPECT_EQ(ChooseFile(type + "a.xml" + accept + "key Enter\nkey Escape", false, kWave), "")
        << "a file that the filter hides can't be chosen";
    // The first "Ok" only opens the folder, the second one chooses the file that was clicked in
    // between.
    EXPECT_EQ(ChooseFile(type + "Drums" + accept + "move \"Song.wav\"\nclick" + accept, false),
              "Drums/Song.wav");
    EXPECT_EQ(ChooseFile(type + "nowhere\nmove \"b.wav\"\nclick" + accept, false), "b.wav")
        << "the later click wins over the typed path";
    // When saving, the typed folder is combined with the name that was typed before, and the
    // extension is appended. Unlike loading, this needs no second "Ok", since the user has already
    // given a name.
    EXPECT_EQ(ChooseFile("type new\n" + type + "Drums" + accept, true, kWave), "Drums/new.wav");
    const std::string fail =
        accept + "move \"Sorry, this directory is not accessible.\"\nkey Enter\nkey Escape";
    for (const char* path : {"nowhere", "b"})
        EXPECT_EQ(ChooseFile("type new\n" + type + path + fail, true, kWave), "")
            << "a file can't be used as a folder";
    // Differs from the case above only in the spelling of the folder. It is found as "Drums",
    // which isn't what the user typed, so the dialog stays open and has to be canceled.
    EXPECT_EQ(ChooseFile("type new\n" + type + "DRUMS" + accept + "key Escape", true, kWave), "")
        << "the folder that was found must be shown first";
}

TEST_F(FileDialogs, AcceptAPathThatIsTypedOrPastedAfterOpening) {
    // Nothing is clicked first: in a dialog for loading, typing goes to the path as soon as the
    // dialog is open.
    EXPECT_EQ(ChooseFile("type Drums/Song.wav\nkey Enter", false), "Drums/Song.wav");
    VoClipboard::SetText("Drums/Song.wav");
    EXPECT_EQ(ChooseFile("key Ctrl+V\nkey Enter", false), "Drums/Song.wav");
    // The path counts from the root and not from the clicked folder, so the result isn't
    // "Drums/b.wav".
    EXPECT_EQ(ChooseFile("move \"Drums\"\nclick\nkey Space\ntype b.wav\nkey Enter", false), "b.wav");
}

TEST_F(FileDialogs, AcceptTypedNamesWithoutExtension) {
    // The first name has a dot before its real extension, and the second one competes with the
    // folder "Drums".
    for (const char* name : {"my.song.wav", "Drums.wav"})
        WriteWholeFile(folder / "root" / name, "");
    // The part after the last dot of "my.song" isn't an extension of the filter, so ".wav" still
    // has to be tried. "a" finds nothing, because the only candidate is "a.xml".
    const std::pair<std::string, const char*> cases[] = {
        {"b", "b.wav"}, {"Drums/kick", "Drums/kick.wav"}, {"my.song", "my.song.wav"},
        {"Drums", ""}, // the folder, not "Drums.wav"
        {"a", ""},
    };
    // The two Escapes close whatever is still open if no file was chosen.
    for (const auto& [typed, chosen] : cases)
        EXPECT_EQ(ChooseFile("type " + typed + "\nkey Enter\nkey Escape\nkey Escape", false, kWave), chosen)
            << typed;
}

TEST_F(FileDialogs, AreUsedByKeys) {
    EXPECT_EQ(ChooseFile("type song\nkey Tab\nkey Enter", true, kWave), "song.wav")
        << "Enter clicks the button that has the focus";
    // With several filters, one more Tab is needed to get from the name to the button.
    EXPECT_EQ(ChooseFile("type song\nkey Tab\nkey Tab\nkey Enter", true, kKinds), "song.wav");
    // A click or a key that selects a file in the list also puts its name into the edit.
    EXPECT_EQ(
        ChooseFile("move \"b\"\nclick\nkey Down\nmove filename\nclick\nreads Ete\nkey Escape", true, kWave),
        "");
    // Scrolling the list isn't a selection, so it must not replace the typed name.
    EXPECT_EQ(ChooseFile("type mine\nmove \"b\"\nwheel -120\nmove filename\nclick\nreads mine\nkey Escape",
                         true, kWave),
              "");
    // Changing the folder keeps the typed name, so a user can type first and choose the folder
    // afterwards.
    EXPECT_EQ(
        ChooseFile("type mine\nmove \"Drums\"\nclick\nmove filename\nclick\nreads mine\nkey Escape", true),
        "");
    EXPECT_EQ(
        ChooseFile(
            "type mine\nmove \"Drums\"\nclick\nmove FileList 20 100\ndoubleclick\nmove filename\nclick\n"
            "reads mine\nkey Escape",
            true),
        "")
        << "a double click beside the files does nothing";
}

TEST_F(FileDialogs, AskBeforeAFileIsReplaced) {
    // The list hides the extension, so the edit reads "Song" although the selected file is
    // "Song.WAV".
    const std::string choose = "move \"Song\"\nclick\nmove filename\nclick\nreads Song\n";
    // Now two files differ only in the case of their extension, and the dialog has to tell them
    // apart.
    WriteWholeFile(folder / "root/Song.wav", "");
    EXPECT_EQ(ChooseFile(choose + "key Enter\nkey Enter\nreads Song\nkey Escape", true, kWave), "")
        << "the default answer is no";
    // Just appending the filter's extension would give "Song.wav" and replace the wrong file.
    EXPECT_EQ(ChooseFile(choose + "key Enter\nmove \"Yes\"\nclick", true, kWave), "Song.WAV")
        << "the selected file is replaced";
    // A name that is typed in full is taken literally, even though a similar file exists.
    EXPECT_EQ(ChooseFile("type Song.wav\nkey Enter\nmove \"Yes\"\nclick", true, kWave), "Song.wav");
    fs::remove(folder / "root/Song.wav");
    // With "Song.wav" gone, "Song" can only mean "Song.WAV", so the user is asked about that file
    // and no second one is created beside it.
    EXPECT_EQ(ChooseFile("type Song\nkey Enter\nmove \"Yes\"\nclick", true, kWave), "Song.WAV")
        << "the only similar file is replaced";
    // A double click is no shortcut around the question. Enter answers no, and Escape then closes
    // the dialog.
    EXPECT_EQ(ChooseFile("move \"b\"\ndoubleclick\nkey Enter\nkey Escape", true, kWave), "");
}

TEST_F(FileDialogs, RestoreTheirPathNameAndFilter) {
    VoFileDialog dialog("files", true, "Files", kKinds, root);
    dialog.GetOptions().autoSaveState = false;
    dialog.GetSelector().SetPath("Drums", {});
    VoXMLItem state("state");
    // The dialog is canceled, but its path, name and filter are saved all the same.
    RunDialog("type kick\nmove filter\nclick\nmove #1\nclick\nkey Escape", dialog);
    dialog.SaveState(state);
    VoFileDialog next("files", true, "Files", kKinds, root);
    next.GetOptions().autoSaveState = false;
    next.LoadState(state);
    // No extension is added, because the restored filter "Audio" has more than one.
    EXPECT_EQ(next.GetFilePath(), root + "/Drums/kick");
    EXPECT_EQ(next.Find("path")->GetDisplayText(), "Drums");
    EXPECT_EQ(next.Find("filter")->GetDisplayText(), "Audio (aif;wav)");
    // kKinds has the indices 0 to 2. An index outside of this range must leave the current filter
    // alone.
    state.SetAttribute("filterindex", "5");
    next.LoadState(state);
    EXPECT_EQ(next.Find("filter")->GetDisplayText(), "Audio (aif;wav)");
}

TEST_F(FileDialogs, SelectTheFileThatWasSavedLast) {
    VoXMLItem state("state");
    {
        VoFileDialog dialog("files", true, "Files", kWave, root);
        dialog.GetOptions().autoSaveState = false;
        dialog.GetSelector().SetPath("Drums", {});
        // The click in the tree closes the folder "Root".
        RunDialog("type song 2\nmove DirectoryTree 14 9\nclick\nmove ok\nclick", dialog);
        // Saved before the file exists, as in a program that writes the file only after the dialog
        // has closed.
        dialog.SaveState(state);
        EXPECT_EQ(dialog.GetFilePath(), root + "/Drums/song 2.wav");
        WriteWholeFile(folder / "root/Drums/song 2.wav", "");
    }
    VoFileDialog next("files", false, "Files", kWave, root);
    next.GetOptions().autoSaveState = false;
    next.LoadState(state);
    // Only "Ok" is clicked, so the file must already be selected. Otherwise "kick.wav" could be
    // chosen, which comes first in the folder.
    EXPECT_EQ(RunDialog("move ok\nclick", next), 1);
    EXPECT_EQ(next.GetFilePath(), root + "/Drums/song 2.wav");
}

TEST_F(FileDialogs, ChooseFolders) {
    VoDirectoryEdit& edit = Show<VoDirectoryEdit>(root);
    int changes = 0;
    // Counts how often the user's choice is reported.
    edit.GetChangeEvent().Connect(*window, [&] { ++changes; });
    RunScript("move select\nclick\nmove \"Drums\"\nclick\nmove okbutton\nclick");
    EXPECT_EQ(edit.GetPath(), "Drums");
    EXPECT_EQ(edit.GetFullPath(), root + "/Drums");
    EXPECT_EQ(changes, 1);
    edit.SetFullPath(root + "/Drums/Kicks");
    // Moving the selection in the dialog must not change the edit until the dialog is accepted.
    RunScript("move select\nclick\nkey Up\nkey Escape");
    EXPECT_EQ(edit.GetPath(), "Drums/Kicks");
    RunScript(
        // Selects the parent folder, then the row above it.
        "move select\nclick\nkey Up\nkey Up\nmove okbutton\nclick");
    // From "Kicks", the first key leads to its parent "Drums" and the second one to "drum".
    EXPECT_EQ(edit.GetPath(), "drum");
    RunScript("move select\nclick\nmove \"Root\"\nclick\nmove okbutton\nclick");
    // The root itself is the empty path, because paths are relative to it.
    EXPECT_EQ(edit.GetPath(), "");
}

TEST_F(FileDialogs, DontAccessNetworkDisksThatTheUserHasntOpened) {
    fs::create_directory(folder / "root/disk");
    // The target is relative to the folder of the link, so this points to "root/disk".
    fs::create_symlink("disk", folder / "root/diskLink");
    const UnresponsiveDisk disk(folder / "root/disk");
    // Mounting needs special rights, so the test is skipped for other users instead of failing.
    if (!disk.IsMounted())
        GTEST_SKIP() << "only the root user can mount a disk";
    // Both rows have to appear and the dialog has to react to the mouse, although neither folder
    // has been opened.
    for (const bool isSaving : {false, true})
        EXPECT_EQ(ChooseFile("move \"disk\"\nmove \"diskLink\"\nkey Escape", isSaving), "");
}

TEST_F(FileDialogs, StartInTheCurrentFolderAndAcceptAnyPathWithoutARoot) {
    // Needed until the end of the test, because the paths with "~" below are resolved with it.
    const VoEnvironmentVariable home("HOME", (folder / "root").string());
    VoDirectoryEdit& edit = Show<VoDirectoryEdit>();
    RunScript("move select\nclick\nmove okbutton\nclick");
    // Without a root, GetPath returns the full path. An edit that is still empty starts in the
    // home folder.
    EXPECT_EQ(edit.GetPath(), root);

    // The current folder belongs to the whole process, so it is put back at the end for the tests
    // that follow.
    const fs::path before = fs::current_path();
    fs::current_path(folder / "root/Drums/Kicks");
    // A relative path is completed with the current folder right away. The folder "Loud" doesn't
    // have to exist.
    edit.SetFullPath("Loud");
    EXPECT_EQ(edit.GetFullPath(), root + "/Drums/Kicks/Loud")
        << "a saved path must not depend on the folder in which the program starts next time";
    // Returns the full path of the chosen file. The appended Escape cancels a dialog that the
    // script has left open, which gives an empty path.
    const auto choose = [&](bool isSaving, const std::string& script) {
        VoFileDialog dialog("files", isSaving, "Files", kWave);
        dialog.GetOptions().autoSaveState = false;
        EXPECT_EQ(dialog.GetSelector().GetDirectoryPath(), VoGetCurrentDirectory());
        return RunDialog(script + "\nkey Escape", dialog) == 1 ? dialog.GetFilePath() : VoString();
    };
    const std::string path = root.ToUTF8();
    // The path edit already contains the start folder, so its text is selected first and then
    // replaced.
    EXPECT_EQ(choose(false, "move path\nclick\nkey Ctrl+A\ntype " + path + "/Drums/kick.wav\nkey Enter"),
              root + "/Drums/kick.wav");
    // The extension of the filter is also tried for a full path.
    EXPECT_EQ(choose(false, "type " + path + "/Drums/kick\nkey Enter"), root + "/Drums/kick.wav");
    EXPECT_EQ(choose(false, "move path\nclick\nkey Ctrl+A\ntype ~/Drums\nkey Enter\nmove ok\nclick"),
              root + "/Drums/kick.wav");
    EXPECT_EQ(choose(true, "type ~/Drums/new.wav\nkey Enter"), root + "/Drums/new.wav");
    // The first name is an existing folder, so the dialog goes there instead of saving. The second
    // name is then used inside it.
    EXPECT_EQ(choose(true, "type ~/Drums\nkey Enter\ntype new\nkey Enter"), root + "/Drums/new.wav");
    // The dialog refuses to delete the current folder.
    EXPECT_EQ(choose(true, "move delete\nclick\nkey Tab\nkey Enter"), "");
    EXPECT_TRUE(fs::exists(folder / "root/Drums/Kicks"));
    fs::current_path(before);
}
