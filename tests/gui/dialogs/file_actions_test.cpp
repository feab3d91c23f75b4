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
    fs::rename(folder / "root/Chant.wav", folder / "root/two.wav.wav");
    selector.SetPath({}, "two.wav.wav");
    Use("move FileList/rename\nclick\nkey Enter");
    EXPECT_EQ(selector.GetSelectedFileName(), "two.wav.wav") << "as it was";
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
