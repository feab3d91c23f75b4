/*
 * Tests how files and folders are renamed, created, deleted, selected and checked in a file
 * selector. Scripts click the buttons and answer the dialogs, and the tests then compare the
 * selector with the real files on the disk. Both are checked because the list can be right while
 * the disk is wrong, or the other way round. Files that change behind the selector's back show up
 * after Refresh.
 */
#include "core/files/file_operations.h"
#include "gui/dialogs/file_selector.h"
#include "gui/dialogs/file_test.h"

namespace {

/// A file selector for the folder "root", with all its buttons.
class FileActions : public Files {
protected:
    // Must stay the first member, because the two references below are initialized from it.
    VoFileSelector& selector = Show<VoFileSelector>(root);
    VoDirectoryTreeControl& tree = selector.GetTree();
    VoFileListBox& list = selector.GetFileList();
};

/// A file list in which the user can select, check and drag several files.
class MarkedFiles : public FileActions {
protected:
    MarkedFiles() {
        VoListOptions& options = list.GetListOptions();
        options.isMultiSelect = options.hasCheckBoxes = options.areItemsMovable = true;
        selector.SetFilters({});
    }

    /// Returns the files in their order. Selected ones are in brackets, checked ones have a plus sign.
    std::string DescribeFiles() {
        // A checked and selected file has its plus sign inside the brackets, as in "[Tune.wav+]".
        std::string files;
        for (int index = 0; index < list.GetItemCount(); ++index) {
            const VoListItem& item = list.GetItem(index);
            const std::string name =
                item.GetName().ToUTF8() + (item.checkState == VoCheckBoxState::kOn ? "+" : "");
            files += (index > 0 ? " " : "") + (list.IsItemSelected(index) ? "[" + name + "]" : name);
        }
        return files;
    }
    void CheckFile(const char* name) {
        // Asks for a notification, so this counts as a check event like a click by the user.
        list.SetItemCheck(list.FindItem(VoString::FromLiteral(name)), VoCheckBoxState::kOn, VoNotify::kYes);
    }
    /// Clicks "Delete" and "Yes". Fails unless the question names this file and only this file is deleted.
    void ExpectToDelete(const std::string& name) {
        // Counts all entries of the folder, so deleting a second file by mistake is noticed too.
        const auto count = [this] { return std::distance(fs::directory_iterator(folder / "root"), {}); };
        const auto before = count();
        RunScript("move FileList/delete\nclick\nasks \"" + name + "\"\nmove \"Yes\"\nclick");
        EXPECT_FALSE(fs::exists(folder / "root" / name)) << name;
        EXPECT_EQ(count(), before - 1);
    }
};

} // namespace

TEST_F(FileActions, RenameFiles) {
    selector.SetPath({}, "b.wav");
    // The spaces around the typed name are part of the test: they must not get into the file name.
    RunScript("move FileList/rename\nclick\ntype  Tune.wav \nkey Enter");
    EXPECT_TRUE(fs::exists(folder / "root/Tune.wav"));
    EXPECT_EQ(selector.GetSelectedFileName(), "Tune.wav");

    // The list hides the extension, and renaming keeps it.
    selector.SetFilters({{"Wave", {"wav"}}});
    selector.SelectFile("Song.WAV");
    RunScript("move FileList/rename\nclick\ntype Chant\nkey Enter");
    EXPECT_TRUE(fs::exists(folder / "root/Chant.WAV"));
    EXPECT_EQ(list.GetSelectedText(), "Chant");
    // The result must not be "Chant.wav.WAV".
    RunScript("move FileList/rename\nclick\ntype Chant.wav\nkey Enter");
    EXPECT_EQ(selector.GetSelectedFileName(), "Chant.wav") << "a typed extension replaces the old one";
}

TEST_F(FileActions, RejectExistingNamesAndPaths) {
    // Wherever "key Enter" occurs twice, the first one submits the name and the second one closes
    // the error box. Typing then replaces the whole rejected name, except after "key Home", where
    // "../" is put in front of "a.xml".
    selector.SetPath({}, "a.xml");
    // Each of these names causes an error box. Afterwards the user can correct the typed name.
    RunScript("move FileList/rename\nclick\nreads a.xml\nkey Home\ntype ../\n"
              "key Enter\nmove \"Close\"\nclick\nreads ../a.xml\n"
              "type b.wav\nkey Enter\nkey Enter\nreads b.wav\n"
              "type ..\nkey Enter\nkey Enter\nreads ..\n"
              "type  \nkey Enter\nkey Enter\nreads  \n"
              "type x\\y\nkey Enter\nkey Enter\nreads x\\y\n"
              "key Escape");
    EXPECT_EQ(selector.GetSelectedFileName(), "a.xml");
    // Each file contains its own path, so this also detects that one file has overwritten the
    // other.
    for (const char* name : {"root/a.xml", "root/b.wav"})
        EXPECT_EQ(ReadWholeFile(folder / name), name);
    // This is where renaming to "../a.xml" would have moved the file.
    EXPECT_FALSE(fs::exists(folder / "a.xml"));
}

TEST_F(FileActions, DeleteFilesOnlyAfterConfirmation) {
    selector.SetPath({}, "a.xml");
    RunScript("move FileList/delete\nclick\nkey Enter");
    EXPECT_TRUE(fs::exists(folder / "root/a.xml")) << "the default answer is no";
    RunScript("move FileList/delete\nclick\nmove \"Yes\"\nclick");
    EXPECT_FALSE(fs::exists(folder / "root/a.xml"));
    EXPECT_EQ(selector.GetSelectedFileName(), "b.wav") << "the next file is selected";
    // While the question is open, "swap" puts a folder in the place of the file. Deleting then has
    // to fail with an error box, which the script closes.
    RunScript("move FileList/delete\nclick\nswap b.wav\nmove \"Yes\"\nclick\nmove \"Close\"\nclick");
    EXPECT_TRUE(fs::is_directory(folder / "root/b.wav"))
        << "the question was about a file, not about a folder";
}

TEST_F(MarkedFiles, AreTheFilesThatAreDeletedAndRenamed) {
    for (const char* name : {"1", "2", "3", "4", "5", "6", "7"})
        WriteWholeFile(folder / "root" / name, name);
    // Visits another folder first, so that the following steps also prove that no selection is
    // carried over from there.
    selector.SetPath("Drums", "kick.wav");
    EXPECT_EQ(DescribeFiles(), "[kick.wav] Song.wav");
    selector.SetPath({}, "3");
    ExpectToDelete("3");
    // Drags "5" above "1". The order in the list no longer follows the names, so deleting must not
    // rely on it.
    RunScript("move \"5\"\npress\nmove \"1\"\nrelease");
    // Only the beginning is compared, because the files of the fixture follow.
    EXPECT_EQ(DescribeFiles().substr(0, 11), "[5] 1 2 4 6");
    ExpectToDelete("5");
    // If several files are selected, "Delete" deletes the file that was clicked last, unless this click has
    // deselected it.
    RunScript(
        "move \"6\"\nclick\nhold Ctrl\nmove \"2\"\nclick\nmove \"4\"\nclick\nclick\nmove \"1\"\nclick\nletgo "
        "Ctrl");
    // "4" was clicked twice and is deselected again. "1" was clicked last.
    EXPECT_EQ(DescribeFiles().substr(0, 15), "[1] [2] 4 [6] 7");
    // The new file moves all others down by one row. The selector must still know which file was
    // clicked last, not just its row.
    WriteWholeFile(folder / "root/0", "");
    selector.Refresh({});
    ExpectToDelete("1");
    // After "1" is gone, the buttons go on with the files that are still selected: first "2", then
    // "6" for renaming.
    ExpectToDelete("2");
    RunScript("move FileList/rename\nclick\nreads 6\ntype 9\nkey Enter");
    EXPECT_EQ(DescribeFiles().substr(0, 9), "0 4 7 [9]");
    ExpectToDelete("9");
}

TEST_F(MarkedFiles, StaySelectedAndCheckedWhenTheListIsRefreshed) {
    int eventCount = 0;
    list.GetCheckEvent().Connect(*window, [&] { ++eventCount; });
    RunScript("move \"a.xml\"\nclick\nhold Ctrl\nmove \"Song.WAV\"\nclick\nletgo Ctrl");
    CheckFile("b.wav");
    CheckFile("Ete.wav");
    // Sorted to the top, so the selection and the check marks have to follow their files to new
    // rows.
    WriteWholeFile(folder / "root/A.wav", "");
    // Deleted before the events are processed, so the event for its check mark is still pending.
    fs::remove(folder / "root/Ete.wav");
    selector.Refresh({});
    EXPECT_EQ(DescribeFiles(), "A.wav [a.xml] b.wav+ Été.wav [Song.WAV]");
    desktop.ProcessEvents();
    EXPECT_EQ(eventCount, 1) << "only the file that still exists sends its event";
    selector.SetFilters({{"Wave", {"wav"}}});
    // "a.xml" is hidden by the filter and loses its place in the selection. The other marks stay.
    EXPECT_EQ(DescribeFiles(), "A.wav b.wav+ Été.wav [Song.WAV]");
    EXPECT_EQ(list.GetVisibleRows()[1].text, "b");
    RunScript("move \"b\"\nclick\nmove FileList/rename\nclick\ntype Tune\nkey Enter");
    // The check mark moves to the new name, and the file to its new place in the order.
    EXPECT_EQ(DescribeFiles(), "A.wav Été.wav Song.WAV [Tune.wav+]");
    selector.SetPath("Drums", {});
    EXPECT_EQ(DescribeFiles(), "[kick.wav] Song.wav")
        << "a file of the same name in another folder isn't selected";
}

TEST_F(FileActions, KeepFoldersOpenIfCreatingOneIsCanceled) {
    selector.SetPath("Drums/Kicks", {});
    // Going back to the root leaves "Drums" open in the tree, which is the state that must
    // survive.
    selector.SetPath({}, {});
    RunScript("move create\nclick\nkey Escape");
    EXPECT_TRUE(tree.FindItemByPath("Drums")->isOpen);
}

TEST_F(FileActions, CreateRenameAndDeleteFolders) {
    selector.SetPath("Drums", {});
    RunScript("move create\nclick\ntype Toms\nkey Enter");
    EXPECT_TRUE(fs::is_directory(folder / "root/Drums/Toms"));
    EXPECT_EQ(selector.GetPath(), "Drums/Toms");
    // "Kicks" already exists in "Drums", so the first name is refused. The second "key Enter"
    // closes the error box, and "Bells" is accepted.
    RunScript(
        "move DirectoryTree/rename\nclick\nreads Toms\ntype Kicks\nkey Enter\nkey Enter\ntype Bells\nkey "
        "Enter");
    EXPECT_TRUE(fs::is_directory(folder / "root/Drums/Kicks"));
    EXPECT_EQ(selector.GetPath(), "Drums/Bells");
    EXPECT_EQ(list.GetDirectory(), root + "/Drums/Bells");
    selector.SetPath("Drums", {});
    // "Drums" isn't empty, so this deletes its files and subfolders as well.
    RunScript("move DirectoryTree/delete\nclick\nmove \"Yes\"\nclick");
    EXPECT_FALSE(fs::exists(folder / "root/Drums"));
    EXPECT_TRUE(VoDirectoryExists(list.GetDirectory())) << "the list shows the parent folder";
}

TEST_F(FileActions, NeverChangeTheRootOrFilesOutsideOfIt) {
    selector.SetPath({}, {});
    RunScript("move DirectoryTree/delete\nclick\nmove DirectoryTree/rename\nclick"); // opens no dialog
    // "link" is a symbolic link in the root that leads to the folder "outside". Whatever is
    // reached through it doesn't belong to the root, so deleting and creating end with an error
    // box.
    selector.SetPath("link/inner", {});
    RunScript("move DirectoryTree/delete\nclick\nmove \"Yes\"\nclick\nmove \"Close\"\nclick");
    selector.SetPath("link", "keep.wav");
    RunScript("move FileList/delete\nclick\nmove \"Yes\"\nclick\nmove \"Close\"\nclick");
    RunScript("move create\nclick\ntype new\nkey Enter\nkey Enter\nkey Escape");
    // Exactly "inner" and "keep.wav", so the folder "new" wasn't created either.
    EXPECT_EQ(std::distance(fs::directory_iterator(folder / "outside"), {}), 2);
    EXPECT_TRUE(fs::exists(folder / "outside/inner"));
    EXPECT_TRUE(fs::exists(folder / "outside/keep.wav"));
    // The link itself can be deleted.
    RunScript("move DirectoryTree/delete\nclick\nmove \"Yes\"\nclick");
    // Looks at the link itself. fs::exists would follow it to its target.
    EXPECT_FALSE(fs::is_symlink(folder / "root/link"));
    EXPECT_TRUE(fs::exists(folder / "outside/keep.wav"));
}
