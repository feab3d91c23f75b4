#include "core/files/file_operations.h"
#include "gui/dialogs/file_selector.h"
#include "gui/dialogs/files.h"

namespace {

/// A selector over "root" with all its buttons.
class FileActions : public Files {
protected:
    VoFileSelector& selector = Show<VoFileSelector>(root);
    VoDirectoryTreeControl& tree = selector.GetTree();
    VoFileListBox& list = selector.GetFileList();
};

/// Several files are marked, checked and dragged.
class MarkedFiles : public FileActions {
protected:
    MarkedFiles() {
        VoListOptions& options = list.ListOptions();
        options.isMultiSelect = options.hasItemChecks = options.isItemMovable = true;
        selector.SetFilters({});
    }

    /// The files in their order: [selected], and checked+.
    std::string GetFiles() {
        std::string files;
        for (int index = 0; index < list.GetItemCount(); ++index) {
            const VoListItem& item = list.GetItem(index);
            const std::string name =
                item.GetName().ToUTF8() + (item.check == VoCheckBoxState::kOn ? "+" : "");
            files += (index > 0 ? " " : "") + (list.IsItemSelected(index) ? "[" + name + "]" : name);
        }
        return files;
    }
    void Check(const char* name) {
        list.SetItemCheck(list.FindItem(VoString::FromLiteral(name)), VoCheckBoxState::kOn, VoNotify::kYes);
    }
    /// Fails unless the file is what the question names and what goes.
    void ExpectToDelete(const std::string& name) {
        const auto count = [this] { return std::distance(fs::directory_iterator(folder / "root"), {}); };
        const auto before = count();
        Use("move FileList/delete\nclick\nasks \"" + name + "\"\nmove \"Yes\"\nclick");
        EXPECT_FALSE(fs::exists(folder / "root" / name)) << name;
        EXPECT_EQ(count(), before - 1);
    }
};

} // namespace

TEST_F(FileActions, RenameFiles) {
    selector.SetPath({}, "b.wav");
    Use("move FileList/rename\nclick\ntype  Tune.wav \nkey Enter");
    EXPECT_TRUE(fs::exists(folder / "root/Tune.wav"));
    EXPECT_EQ(selector.GetSelectedFileName(), "Tune.wav");

    // Without their extension, which they keep.
    selector.SetFilters({{"Wave", {"wav"}}});
    selector.SelectFile("Song.WAV");
    Use("move FileList/rename\nclick\ntype Chant\nkey Enter");
    EXPECT_TRUE(fs::exists(folder / "root/Chant.WAV"));
    EXPECT_EQ(list.GetSelectedText(), "Chant");
    Use("move FileList/rename\nclick\ntype Chant.wav\nkey Enter");
    EXPECT_EQ(selector.GetSelectedFileName(), "Chant.wav") << "typed all the same";
}

TEST_F(FileActions, RefuseNamesThatLeadElsewhereOrAreTaken) {
    selector.SetPath({}, "a.xml");
    // Each is told, and what was typed is still there to be mended.
    Use("move FileList/rename\nclick\nreads a.xml\nkey Home\ntype ../\n"
        "key Enter\nmove \"Close\"\nclick\nreads ../a.xml\n"
        "type b.wav\nkey Enter\nkey Enter\nreads b.wav\n"
        "type ..\nkey Enter\nkey Enter\nreads ..\n"
        "type  \nkey Enter\nkey Enter\nreads  \n"
        "type x\\y\nkey Enter\nkey Enter\nreads x\\y\n"
        "key Escape");
    EXPECT_EQ(selector.GetSelectedFileName(), "a.xml");
    for (const char* name : {"root/a.xml", "root/b.wav"})
        EXPECT_EQ(ReadWholeFile(folder / name), name);
    EXPECT_FALSE(fs::exists(folder / "a.xml"));
}

TEST_F(FileActions, DeleteFilesOnlyWhenThatWasAnswered) {
    selector.SetPath({}, "a.xml");
    Use("move FileList/delete\nclick\nkey Enter");
    EXPECT_TRUE(fs::exists(folder / "root/a.xml")) << "the default is no";
    Use("move FileList/delete\nclick\nmove \"Yes\"\nclick");
    EXPECT_FALSE(fs::exists(folder / "root/a.xml"));
    EXPECT_EQ(selector.GetSelectedFileName(), "b.wav") << "the next one";
    Use("move FileList/delete\nclick\nswap b.wav\nmove \"Yes\"\nclick\nmove \"Close\"\nclick");
    EXPECT_TRUE(fs::is_directory(folder / "root/b.wav")) << "nobody asked about a folder";
}

TEST_F(MarkedFiles, AreThoseThatGo) {
    for (const char* name : {"1", "2", "3", "4", "5", "6", "7"})
        WriteWholeFile(folder / "root" / name, name);
    selector.SetPath("Drums", "kick.wav");
    EXPECT_EQ(GetFiles(), "[kick.wav] Song.wav");
    selector.SetPath({}, "3");
    ExpectToDelete("3");
    Use("move \"5\"\npress\nmove \"1\"\nrelease");
    EXPECT_EQ(GetFiles().substr(0, 11), "[5] 1 2 4 6");
    ExpectToDelete("5");
    // Of several, first the one that was clicked last, unless that took its mark away.
    Use("move \"6\"\nclick\nhold Ctrl\nmove \"2\"\nclick\nmove \"4\"\nclick\nclick\nmove \"1\"\nclick\nletgo "
        "Ctrl");
    EXPECT_EQ(GetFiles().substr(0, 15), "[1] [2] 4 [6] 7");
    WriteWholeFile(folder / "root/0", "");
    selector.Refresh({});
    ExpectToDelete("1");
    ExpectToDelete("2");
    Use("move FileList/rename\nclick\nreads 6\ntype 9\nkey Enter");
    EXPECT_EQ(GetFiles().substr(0, 9), "0 4 7 [9]");
    ExpectToDelete("9");
}

TEST_F(MarkedFiles, KeepTheirMarksWhenTheyAreListedAnew) {
    int notices = 0;
    list.GetCheckEvent().Connect(*window, [&] { ++notices; });
    Use("move \"a.xml\"\nclick\nhold Ctrl\nmove \"Song.WAV\"\nclick\nletgo Ctrl");
    Check("b.wav");
    Check("Ete.wav");
    WriteWholeFile(folder / "root/A.wav", "");
    fs::remove(folder / "root/Ete.wav");
    selector.Refresh({});
    EXPECT_EQ(GetFiles(), "A.wav [a.xml] b.wav+ Été.wav [Song.WAV]");
    desktop.Settle();
    EXPECT_EQ(notices, 1) << "of the one that is still there";
    selector.SetFilters({{"Wave", {"wav"}}});
    EXPECT_EQ(GetFiles(), "A.wav b.wav+ Été.wav [Song.WAV]");
    EXPECT_EQ(list.GetRows()[1].text, "b");
    Use("move \"b\"\nclick\nmove FileList/rename\nclick\ntype Tune\nkey Enter");
    EXPECT_EQ(GetFiles(), "A.wav Été.wav Song.WAV [Tune.wav+]");
    selector.SetPath("Drums", {});
    EXPECT_EQ(GetFiles(), "[kick.wav] Song.wav") << "others, though of the same name";
}

TEST_F(FileActions, LeaveFoldersOpenWhenNoneIsMade) {
    selector.SetPath("Drums/Kicks", {});
    selector.SetPath({}, {});
    Use("move create\nclick\nkey Escape");
    EXPECT_TRUE(tree.FindItemByPath("Drums")->isOpen);
}

TEST_F(FileActions, MakeRenameAndDeleteFolders) {
    selector.SetPath("Drums", {});
    Use("move create\nclick\ntype Toms\nkey Enter");
    EXPECT_TRUE(fs::is_directory(folder / "root/Drums/Toms"));
    EXPECT_EQ(selector.GetPath(), "Drums/Toms");
    Use("move DirectoryTree/rename\nclick\nreads Toms\ntype Kicks\nkey Enter\nkey Enter\ntype Bells\nkey "
        "Enter");
    EXPECT_TRUE(fs::is_directory(folder / "root/Drums/Kicks"));
    EXPECT_EQ(selector.GetPath(), "Drums/Bells");
    EXPECT_EQ(list.GetDirectory(), root + "/Drums/Bells");
    selector.SetPath("Drums", {});
    Use("move DirectoryTree/delete\nclick\nmove \"Yes\"\nclick");
    EXPECT_FALSE(fs::exists(folder / "root/Drums"));
    EXPECT_TRUE(VoDirectoryExists(list.GetDirectory())) << "the files are those of the folder above it";
}

TEST_F(FileActions, LeaveTheRootAndWhatLiesOutsideOfIt) {
    selector.SetPath({}, {});
    Use("move DirectoryTree/delete\nclick\nmove DirectoryTree/rename\nclick"); // no window opens
    selector.SetPath("link/inner", {});
    Use("move DirectoryTree/delete\nclick\nmove \"Yes\"\nclick\nmove \"Close\"\nclick");
    selector.SetPath("link", "keep.wav");
    Use("move FileList/delete\nclick\nmove \"Yes\"\nclick\nmove \"Close\"\nclick");
    Use("move create\nclick\ntype new\nkey Enter\nkey Enter\nkey Escape");
    EXPECT_EQ(std::distance(fs::directory_iterator(folder / "outside"), {}), 2);
    EXPECT_TRUE(fs::exists(folder / "outside/inner"));
    EXPECT_TRUE(fs::exists(folder / "outside/keep.wav"));
    // The link itself may go.
    Use("move DirectoryTree/delete\nclick\nmove \"Yes\"\nclick");
    EXPECT_FALSE(fs::is_symlink(folder / "root/link"));
    EXPECT_TRUE(fs::exists(folder / "outside/keep.wav"));
}
