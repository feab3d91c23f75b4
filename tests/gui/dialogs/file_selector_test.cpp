/*
 * Checks the file list, the folder tree and the selector that combines them, on real files that
 * the `Files` fixture creates anew for each test. Typically a test sets a path from code, then
 * clicks or changes the disk, and compares what is listed and selected. Paths are relative to the
 * root folder if one was given. Setting a path or a file from code causes no change event, while a
 * user's choice does. Some names differ only in case, so the file system must tell upper and lower
 * case apart.
 */
#include "graphics/icons.h"
#include "gui/dialogs/file_selector.h"

#include "gui/dialogs/file_icon.h"
#include "gui/dialogs/file_test.h"
#include "host/window/png_file.h"

namespace {

// "Song.WAV" matches this filter too, and the list then shows the names without their ending.
const VoFileFilterList kWave = {{"Wave", {"wav"}}};

} // namespace

TEST_F(Files, AreListedByName) {
    VoFileListBox& list = Show<VoFileListBox>(true, false);
    EXPECT_EQ(list.GetSelectedFile(), nullptr);
    EXPECT_EQ(list.GetSelectedFilePath(), "");
    list.SetDirectory(root);
    // Folders come first, including the link to a folder, and both groups are sorted without
    // regard to case.
    EXPECT_EQ(GetTexts(list),
              VoString::FromUTF8("drum|Drums|Ete|Été|link|a.xml|b.wav|Ete.wav|Été.wav|Song.WAV"));
    EXPECT_EQ(list.GetSelectedText(), "drum");
    EXPECT_EQ(list.GetSelectedFileName(), "") << "a folder is selected";
    // Row 9 is "Song.WAV". The filter removes "a.xml", which moves the file to row 8, so the
    // selection has to follow the file and not the row.
    list.SetSelected(9, VoNotify::kNo);
    list.SetDirectory(root, kWave);
    EXPECT_EQ(GetTexts(list), VoString::FromUTF8("drum|Drums|Ete|Été|link|b|Ete|Été|Song"));
    EXPECT_EQ(list.GetSelectedText(), "Song") << "the last file stays selected";
    EXPECT_EQ(list.GetSelectedFilePath(), root + "/Song.WAV");
}

TEST_F(Files, AreFoundByTheirExactNamesBeforeSimilarNames) {
    VoFileListBox& list = Show<VoFileListBox>(true, false);
    list.SetDirectory(root);
    const auto find = [&](const char* name) {
        const int index = list.FindItem(VoString::FromUTF8(name));
        return index < 0 ? "" : list.GetItem(index).GetName().ToUTF8();
    };
    EXPECT_EQ(find("Ete"), "Ete");
    EXPECT_EQ(find("Été"), "Été");
    // A name that differs only in case is accepted if there is no exact match. The beginning of a
    // name, as in the next line, is not enough.
    EXPECT_EQ(find("SONG.wav"), "Song.WAV");
    EXPECT_EQ(find("son"), "");

    VoDirectoryTreeControl& tree = window->Add<VoDirectoryTreeControl>("tree", root);
    for (const char* path : {"Ete", "Été", "Drums/Kicks"}) {
        tree.SelectPath(VoString::FromUTF8(path), VoNotify::kNo);
        EXPECT_EQ(tree.GetSelectedRelativePath(), VoString::FromUTF8(path));
    }
    tree.SelectPath("DRUMS/kicks", VoNotify::kNo);
    EXPECT_EQ(tree.GetSelectedPath(), root + "/Drums/Kicks");
    // Neither a missing folder nor one outside of the root may move the selection.
    tree.SelectPath("Drums/None", VoNotify::kNo);
    tree.SelectAbsolutePath(ToVoPath(folder / "outside"), VoNotify::kNo);
    EXPECT_EQ(tree.GetSelectedRelativePath(), "Drums/Kicks") << "the selection stays the same";
    tree.SelectAbsolutePath(root, VoNotify::kNo);
    EXPECT_EQ(tree.GetSelectedRelativePath(), "");
}

TEST_F(Files, HaveAbsolutePathsIfNoRootIsGiven) {
    VoFileSelector& selector = Show<VoFileSelector>();
    EXPECT_EQ(selector.GetRootPath(), "/");
    // With "/" as the root, the path keeps its leading slash. Below a given root it would be
    // relative.
    selector.SetPath(root + "/Drums", "Song.wav");
    EXPECT_EQ(selector.GetPath(), root + "/Drums");
    EXPECT_EQ(selector.GetDirectoryPath(), root + "/Drums");
    EXPECT_EQ(selector.GetSelectedFileName(), "Song.wav");
}

TEST_F(Files, AreThoseOfTheSelectedFolder) {
    VoFileSelector& selector = Show<VoFileSelector>(root, kWave, std::uint8_t{0x70});
    VoStringList seen;
    selector.GetChangeEvent().Connect(
        *window, [&] { seen.push_back(selector.GetPath() + ":" + selector.GetSelectedFileName()); });
    int chosen = 0;
    selector.GetFileDoubleClickEvent().Connect(*window, [&] { ++chosen; });
    // Set from code, so `seen` must stay empty even after the events were processed.
    selector.SetPath("Drums", "Song.wav");
    desktop.ProcessEvents();
    EXPECT_EQ(GetTexts(selector.GetFileList()), "kick|Song");
    EXPECT_TRUE(seen.empty());

    // The click selects another file, and the double click then hits the file that is already
    // selected. This makes one entry in `seen` and one choice.
    RunScript("move \"kick\"\nclick\ndoubleclick");
    EXPECT_EQ(chosen, 1);
    selector.SelectFile("Song.wav");
    RunScript("move \"Root\"\nclick"); // also selects the first file of the folder
    // `SelectFile` has left no entry. The second entry starts with a colon because the root's
    // relative path is empty, and the filter hides "a.xml", so "b.wav" is the first file.
    EXPECT_EQ(VoJoinStrings(seen, " "), "Drums:kick.wav :b.wav");

    selector.SetPath({}, "Song.WAV");
    selector.SetFilters({{"All", {}}});
    EXPECT_EQ(selector.GetSelectedFileName(), "Song.WAV");
    // These are the files directly in "root". The selector shows folders only in its tree.
    EXPECT_EQ(selector.GetFileList().GetItemCount(), 5);
}

TEST_F(Files, StayListedWhenAParentFolderIsClosed) {
    WriteWholeFile(folder / "root/Drums/Kicks/deep.wav", "");
    VoFileSelector& selector = Show<VoFileSelector>(root);
    int changes = 0;
    selector.GetChangeEvent().Connect(*window, [&] { ++changes; });
    selector.SetPath("Drums/Kicks", "deep.wav");
    VoDirectoryTreeControl& tree = selector.GetTree();
    const auto toggle = [&](const char* path) {
        // Closes an open folder and opens a closed one. The path must belong to an item, because
        // the result is used directly.
        tree.ToggleOpen(*tree.FindItemByPath(VoString::FromLiteral(path)));
        desktop.ProcessEvents();
    };
    // Closes "Drums" first and then the root. The tree marks the folder that was just closed,
    // while the selector keeps "Drums/Kicks" and its file.
    for (const char* const path : {"Drums", ""}) {
        toggle(path);
        EXPECT_EQ(tree.GetSelectedRelativePath().ToUTF8(), path);
        // New filters need a new listing, which must come from the remembered folder and not from
        // the one that the tree marks.
        selector.SetFilters({});
        EXPECT_EQ(selector.GetPath(), "Drums/Kicks");
        EXPECT_EQ(selector.GetFileList().GetSelectedFilePath(), root + "/Drums/Kicks/deep.wav");
    }
    // Opens only the root. "Drums" is still closed and hides "Kicks".
    toggle("");
    EXPECT_EQ(tree.GetSelectedRelativePath(), "Drums") << "the nearest visible parent is selected";
    toggle("Drums");
    EXPECT_EQ(tree.GetSelectedRelativePath(), "Drums/Kicks");
    EXPECT_EQ(changes, 0);
    // The tree marks "Drums" again while the selector is still at "Drums/Kicks", so the click has
    // to count as a change.
    toggle("Drums");
    RunScript("move \"Drums\"\nclick");
    EXPECT_EQ(selector.GetPath(), "Drums") << "a click selects the folder itself";
    EXPECT_EQ(changes, 1);
}

TEST_F(Files, AppearIfTheyAreNewerThanTheListing) {
    // Only "takes" exists at the first listing. "Takes" comes later and must not be mistaken for
    // it.
    fs::create_directories(folder / "root/takes");
    VoFileSelector& selector = Show<VoFileSelector>(root);
    int changes = 0;
    selector.GetChangeEvent().Connect(*window, [&] { ++changes; });
    selector.SetPath("Drums/Kicks", {});
    selector.SetPath({}, "b.wav");
    // From here on the disk changes without notice to the selector. A click on the folder that is
    // already selected makes it look again.
    fs::create_directories(folder / "root/Takes");
    fs::remove(folder / "root/drum");
    WriteWholeFile(folder / "root/Takes/1.wav", "");
    WriteWholeFile(folder / "root/a.wav", "");
    RunScript("move \"Root\"\nclick");
    EXPECT_EQ(selector.GetSelectedFileName(), "b.wav") << "the file stays selected";
    // Three names of five characters and two separators make 17.
    EXPECT_EQ(GetTexts(selector.GetFileList()).Substring(0, 17), "a.wav|a.xml|b.wav");
    EXPECT_EQ(GetTexts(selector.GetTree()), VoString::FromUTF8("Root|Drums|Kicks|Ete|Été|link|Takes|takes"));
    fs::remove(folder / "root/b.wav");
    RunScript("move \"Root\"\nclick");
    EXPECT_EQ(changes, 0) << "a deleted file must not cause a change event";
    // The selector has remembered the name while the file was gone. Its return counts as the one
    // change.
    WriteWholeFile(folder / "root/b.wav", "");
    RunScript("move \"Root\"\nclick");
    EXPECT_EQ(selector.GetSelectedFileName(), "b.wav") << "the file is selected again";
    EXPECT_EQ(changes, 1);

    // The selector also finds folders that were created after it had listed their parent.
    fs::create_directories(folder / "root/Late/Later");
    WriteWholeFile(folder / "root/Late/Later/b.wav", "");
    selector.SetPath("Late/Later", "b.wav");
    EXPECT_EQ(selector.GetFileList().GetSelectedFilePath(), root + "/Late/Later/b.wav");
    fs::create_directories(folder / "root/late");
    selector.SetPath("late", {});
    EXPECT_EQ(selector.GetPath(), "late") << "an exact name is preferred to similar ones";
    // A path that leads out of the root is ignored.
    selector.SetPath("../outside", {});
    EXPECT_EQ(selector.GetPath(), "late");
}

TEST_F(Files, ReportKeysThatSelectTheSameFileAgain) {
    VoFileSelector& selector = Show<VoFileSelector>(root);
    selector.SetPath("Drums", "gone.wav"); // the file doesn't exist, so another one is selected
    selector.GetFileList().SetFocus();
    int choices = 0;
    selector.GetUserSelectionEvent().Connect(*window, [&] { ++choices; });
    // "Drums" has two files. PageUp after Up, and Down and PageDown after End, can't move any
    // further, but each key still counts as a choice.
    RunScript("key Up\nkey PageUp\nkey End\nkey Down\nkey PageDown");
    EXPECT_EQ(choices, 5);
}

TEST_F(Files, AreEmptyAndDisabledIfTheFolderCannotBeRead) {
    // A missing root folder is created together with its parent "new".
    VoFileSelector& selector = Show<VoFileSelector>(root + "/new/one");
    EXPECT_TRUE(fs::is_directory(folder / "root/new/one"));
    selector.SetRootPath(root);
    selector.SetPath("new", {});
    fs::remove_all(folder / "root/new");
    selector.Refresh({});
    EXPECT_FALSE(selector.GetFileList().IsEnabled());
    EXPECT_EQ(selector.GetFileList().GetItemCount(), 0);
    selector.SetPath("Drums", {});
    EXPECT_TRUE(selector.GetFileList().IsEnabled());
    // A file can't contain a folder.
    selector.GetParent()->Remove(selector);
    // "a.xml" is a file, so this root can't be created. Setting a path must still be possible.
    VoFileSelector& broken = Show<VoFileSelector>(root + "/a.xml/below");
    broken.SetPath("x", "y");
    EXPECT_FALSE(broken.GetFileList().IsEnabled());
}

TEST_F(Files, AreSelectedByASavedState) {
    VoFileSelector& selector = Show<VoFileSelector>(root);
    selector.SetPath("Drums", "Song.wav");
    VoXMLItem state("state");
    selector.SaveState(state);
    // Selects another folder and file, so that loading has to restore both.
    selector.SetPath({}, "a.xml");
    selector.LoadState(state);
    desktop.ProcessEvents();
    EXPECT_EQ(selector.GetPath(), "Drums");
    EXPECT_EQ(selector.GetSelectedFileName(), "Song.wav");
}

TEST_F(Files, UseTheIconOfTheNearestParentFolder) {
    VoBitmap picture(16, 16);
    picture.Fill(VoColor{0xff102030});
    VoWritePNGFile(folder / "root/.directoryicon", picture);
    // This icon can't be read, so the search that starts at "Kicks" must pass "Drums" and go on to
    // the root.
    WriteWholeFile(folder / "root/Drums/.directoryicon", "no picture");
    const auto image = VoLoadFileIcon(root + "/Drums/Kicks");
    const auto* const icon = std::get_if<std::shared_ptr<const VoBitmap>>(&image);
    ASSERT_TRUE(icon);
    EXPECT_EQ((*icon)->GetPixel(8, 4).ToARGB(), 0xff102030);
    // "outside" lies beside "root" and not below it, so the picture doesn't apply.
    EXPECT_EQ(std::get<VoStdIcon>(VoLoadFileIcon(ToVoPath(folder / "outside"))), VoStdIcon::kDirectory);
}
