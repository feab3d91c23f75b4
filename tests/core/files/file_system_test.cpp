/*
 * Checks searching, creating, renaming and deleting in real temporary folders, and the folders
 * that depend on environment variables. The fixture creates small files, and Find and FormatTree
 * turn search results into short strings for comparison. Symbolic links, missing permissions and
 * invalid names get most of the attention, because a mistake there could make a search endless or
 * delete files outside the given tree. Tests that need another user or another root folder run in
 * a child process and report their result as its exit code.
 */
#include "core/files/file_finder.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "platform/file_system.h"
#include "support/environment.h"
#include "support/expect_error.h"
#include "support/temporary_folder.h"

#include <algorithm>
#include <cerrno>
#include <tuple>

namespace {

class FileSystem : public testing::Test {
protected:
    // An empty name means the folder itself, without the slash at the end that appending an empty
    // name to a path would add.
    VoString GetPath(const std::string& name = {}) const {
        return VoString::FromUTF8((name.empty() ? folder_.GetPath() : folder_ / name).string());
    }
    void MakeFiles(std::initializer_list<const char*> names) const {
        for (const char* name : names) {
            std::filesystem::create_directories((folder_ / name).parent_path());
            WriteWholeFile(folder_ / name, "x");
        }
    }
    bool Exists(const std::string& name) const {
        // Looks at a link itself, so a link whose target is missing still exists.
        return std::filesystem::exists(std::filesystem::symlink_status(folder_ / name));
    }
    /// Returns the sorted results of a search, separated by spaces.
    std::string Find(VoFindOptions options, const std::string& name = {}) const {
        // The results are relative to the first path, while the second says where to search.
        // Sorting is needed because the file system may list names in any order.
        VoStringList found = VoFindFiles(GetPath(), GetPath(name), options);
        VoSortNames(found);
        return VoJoinStrings(found, " ").ToUTF8();
    }

    VoTemporaryFolder folder_;
};

std::string FormatTree(const std::vector<VoFileTreeEntry>& entries) {
    std::string text;
    // A file becomes its name and a space, a folder its name with the content in parentheses: "a(x
    // )".
    for (const VoFileTreeEntry& entry : entries)
        text += entry.name.ToUTF8() + (entry.isFile ? " " : "(" + FormatTree(entry.children) + ")");
    return text;
}

} // namespace

TEST_F(FileSystem, FindsFiles) {
    MakeFiles({"a.wav", "b.WAV", "c.txt", "noext", ".d", "..e", "sub/f.wav", "sub/deep/g.txt"});
    EXPECT_EQ(Find({.files = true}), "..e .d a.wav b.WAV c.txt noext");
    EXPECT_EQ(Find({.directories = true}), "sub");
    // The filter ignores case, so "wav" also finds b.WAV.
    const VoFileFilterList sounds = {{"Sounds", {"wav", "vaf"}}};
    EXPECT_EQ(Find({.files = true, .recursive = true, .filters = sounds}), "a.wav b.WAV sub/f.wav");
    EXPECT_EQ(Find({.directories = true, .files = true, .recursive = true}, "sub"),
              "sub/deep sub/deep/g.txt sub/f.wav");
    const auto skipsDeepFolder = [](const VoString& folder) { return VoGetPathFileName(folder) != "deep"; };
    EXPECT_EQ(Find({.files = true, .recursive = true, .shouldEnterFolder = skipsDeepFolder}, "sub"),
              "sub/f.wav");
    // A path to a file finds this file. A missing path finds nothing, whereas VoFileFinder reports
    // it as an error.
    EXPECT_EQ(Find({.files = true}, "c.txt"), "c.txt");
    EXPECT_EQ(Find({.files = true}, "missing"), "");
    // Without a base folder, the results are full paths.
    EXPECT_EQ(VoFindFiles({}, GetPath("sub"), {.files = true}).at(0), GetPath("sub/f.wav"));
    ExpectError([&] { VoFileFinder(GetPath("missing"), true, true); },
                "Could not access path \"" + GetPath("missing").ToUTF8() +
                    "\" to get file list. No such file or directory");
}

TEST_F(FileSystem, DistinguishesMissingFilesFromUnreadableOnes) {
    MakeFiles({"file"});
    // A link to itself can't be resolved and gives ELOOP.
    std::filesystem::create_symlink("loop", folder_ / "loop");
    // Each case has a path, whether it counts as missing, and the expected read error. ENOTDIR
    // means missing, because nothing can exist below a file. The looping link isn't missing, since
    // there is something at that path.
    const std::tuple<std::string, bool, int> cases[] = {
        {folder_ / "file", false, 0},
        {folder_.GetPath(), false, 0},
        {folder_ / "gone", true, ENOENT},
        {folder_ / "file/below", true, ENOTDIR},
        {folder_ / "loop", false, ELOOP},
        {"/proc/self/mem", false, EIO}, // can be opened, but its first byte can't be read
    };
    for (const auto& [path, isMissing, error] : cases) {
        EXPECT_EQ(VoIsMissing(path), isMissing) << path;
        EXPECT_EQ(VoTestReadAccess(path).value(), error) << path;
    }
}

TEST_F(FileSystem, SkipsNamesWithInvalidUTF8) {
    // 80 can't begin a character in UTF-8, and E4 begins a character of three bytes that is cut
    // off here.
    MakeFiles({"a",
               "\x80"
               "a",
               "b\xE4"});
    EXPECT_EQ(Find({.files = true}), "a");
}

TEST_F(FileSystem, DoesntFollowLinksToParentFolders) {
    MakeFiles({"a/b/file", "c/file"});
    // `up` leads to a and `top` to the temporary folder, both of which contain the links, so
    // following them would never end. `c/a` leads to a different branch.
    for (const char* link : {"a/b/up", "a/b/top", "c/a"})
        std::filesystem::create_directory_symlink(folder_ / (link == std::string("a/b/top") ? "." : "a"),
                                                  folder_ / link);
    EXPECT_EQ(Find({.files = true, .recursive = true}), "a/b/file c/a/b/file c/file");
    // `c/a` is entered, but the links below it lead back to folders already being searched. The
    // tree still lists them, with no content.
    EXPECT_EQ(FormatTree(VoFindFilesInTree(GetPath(), false)), "a(b(top()up()))c(a(b(top()up())))");
}

TEST_F(FileSystem, TreesAreSortedByName) {
    MakeFiles({"b/x", "A/x", "C/x", "a/x", "file"});
    // Case only matters between equal names: "A" comes before "a", but "b" before "C".
    EXPECT_EQ(FormatTree(VoFindFilesInTree(GetPath(), true)), "A(x )a(x )b(x )C(x )file ");
}

TEST_F(FileSystem, UnreadableSubfoldersCountAsEmpty) {
    MakeFiles({"a/x", "locked/x"});
    std::filesystem::permissions(folder_ / "locked", std::filesystem::perms::none);
    // The other user must be able to pass through the temporary folder, so that only `locked` is
    // unreadable.
    std::filesystem::permissions(folder_.GetPath(), std::filesystem::perms::all);
    const auto listAsAnyUser = [&] {
        // The root user may read all folders, so run the search as another user.
        if (::geteuid() == 0 && ::seteuid(65534) != 0)
            std::_Exit(1);
        // _Exit skips destructors and leaves the temporary folder to the parent process. Code 1
        // means that the user couldn't be changed, 2 that the result was wrong.
        std::_Exit(Find({.files = true, .recursive = true}) == "a/x" &&
                           FormatTree(VoFindFilesInTree(GetPath(), true)) == "a(x )locked()"
                       ? 0
                       : 2);
    };
    EXPECT_EXIT(listAsAnyUser(), testing::ExitedWithCode(0), "");
    // Without its permissions, the folder couldn't be cleaned up by an ordinary user.
    std::filesystem::permissions(folder_ / "locked", std::filesystem::perms::owner_all);
}

TEST_F(FileSystem, CreatesPaths) {
    VoCreatePath(GetPath("a/b/c"));
    // An existing path is no error.
    VoCreatePath(GetPath("a/b/c"));
    EXPECT_TRUE(VoDirectoryExists(GetPath("a/b/c")));
    EXPECT_TRUE(VoDirectoryExists(""));
    MakeFiles({"file"});
    // The message names the first part that can't be created, not the whole path.
    ExpectError([&] { VoCreatePath(GetPath("file/a/b")); },
                "Could not create path \"" + GetPath("file").ToUTF8() + "\". File exists");
}

TEST_F(FileSystem, RenamingNeverReplacesAFile) {
    MakeFiles({"a", "b"});
    ExpectError([&] { VoRenameFile(GetPath("a"), GetPath("b")); },
                "Could not rename file \"" + GetPath("a").ToUTF8() + "\" to \"" + GetPath("b").ToUTF8() +
                    "\". File exists");
    // A file may be renamed to its own name, although that name exists.
    VoRenameFile(GetPath("a"), GetPath("a"));
    VoRenameFile(GetPath("a"), GetPath("c"));
    EXPECT_FALSE(Exists("a"));
    EXPECT_TRUE(Exists("c"));
}

TEST_F(FileSystem, WalksTreesBottomUpWithoutFollowingLinks) {
    MakeFiles({"tree/a/b", "other/kept"});
    std::filesystem::create_directory_symlink(folder_ / "other", folder_ / "tree/a/link");
    VoStringList walked;
    VoWalkTree(GetPath("tree"), [&](const VoString& path, bool isDirectory) {
        walked.push_back(VoGetPathFileName(path) + (isDirectory ? VoString("/") : VoString()));
    });
    ASSERT_EQ(walked.size(), 4u);
    // Only the order within a folder is open, so just the two entries of `a` are sorted. Folders
    // must follow their content, and the link counts as an entry that isn't a directory.
    std::sort(walked.begin(), walked.begin() + 2);
    EXPECT_EQ(VoJoinStrings(walked, " ").ToUTF8(), "b link a/ tree/");
}

TEST_F(FileSystem, DeletesATreeAndNothingElse) {
    MakeFiles({"tree/a/b", "tree/c", "other/kept", "file"});
    std::filesystem::create_directory_symlink(folder_ / "other", folder_ / "tree/link");
    std::filesystem::create_directory_symlink(folder_ / "other", folder_ / "link");
    // Deleting this must remove only the link. The same goes for "link/", although the slash at
    // the end would normally make the system follow it.
    std::filesystem::create_directory_symlink("/", folder_ / "root");
    for (const char* name : {"tree", "link/", "root", "file"})
        VoDeleteTree(VoString::FromUTF8(GetPath().ToUTF8() + "/" + name));
    EXPECT_EQ(Find({.directories = true, .files = true, .recursive = true}), "other other/kept");
    ExpectError([&] { VoDeleteTree(GetPath("file")); },
                "Could not delete file \"" + GetPath("file").ToUTF8() + "\". No such file or directory");
}

TEST_F(FileSystem, ReportsTheFileThatCantBeDeleted) {
    MakeFiles({"tree/locked/x"});
    // The folder can be listed and entered but not written to, so its file can't be removed.
    std::filesystem::permissions(folder_ / "tree/locked", std::filesystem::perms(0555));
    // Opens the temporary folder and `tree` to the other user, which leaves `locked` as the only
    // obstacle.
    for (const char* open : {"", "tree"})
        std::filesystem::permissions(folder_ / open, std::filesystem::perms::all);
    const auto deleteAsAnyUser = [&] {
        if (::geteuid() == 0 && ::seteuid(65534) != 0)
            std::_Exit(1);
        ExpectError([&] { VoDeleteTree(GetPath("tree")); },
                    "Could not delete file \"" + GetPath("tree/locked/x").ToUTF8() + "\". Permission denied");
        // The parent doesn't see expectations that fail in the child, so they are turned into an
        // exit code.
        std::_Exit(HasFailure() ? 2 : 0);
    };
    EXPECT_EXIT(deleteAsAnyUser(), testing::ExitedWithCode(0), "");
    std::filesystem::permissions(folder_ / "tree/locked", std::filesystem::perms::all);
}

// This test runs in a child process whose root folder is the temporary folder. So it does no harm if the
// deletion succeeds by mistake.
TEST_F(FileSystem, NeverDeletesTheRoot) {
    if (::geteuid() != 0)
        GTEST_SKIP() << "only the root user can enter another root";
    MakeFiles({"folder/kept"});
    const auto deleteRoots = [&] {
        // From /folder, "." is that folder and ".." is the new root.
        if (::chroot(folder_.GetPath().c_str()) != 0 || ::chdir("/folder") != 0)
            std::_Exit(1);
        for (const VoString& root : {VoString(""), VoString("/"), VoString("//"), VoString("/folder/.."),
                                     VoString("."), VoString("..")}) {
            try {
                VoDeleteTree(root);
                // Code 2 means that the deletion succeeded, 3 that it failed with an unexpected
                // message.
                std::_Exit(2);
            } catch (const VoException& error) {
                if (!error.GetMessage().StartsWithName("Could not remove directory"))
                    std::_Exit(3);
            }
        }
        std::_Exit(0);
    };
    EXPECT_EXIT(deleteRoots(), testing::ExitedWithCode(0), "");
    // The error alone isn't enough: the content must not have been deleted before it occurred.
    EXPECT_TRUE(Exists("folder/kept"));
}

TEST_F(FileSystem, SystemFoldersFollowTheEnvironment) {
    const VoEnvironmentVariable home("HOME", folder_ / "home");
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder_ / "data");
    // A relative path is ignored, so the user data falls back to .config in the home folder. The
    // empty TMPDIR likewise leads to /tmp.
    const VoEnvironmentVariable config("XDG_CONFIG_HOME", "relative/counts/not");
    const VoEnvironmentVariable temp("TMPDIR", "");
    EXPECT_EQ(VoGetSystemPath(VoSystemFolder::kData), GetPath("data"));
    EXPECT_EQ(VoGetSystemPath(VoSystemFolder::kUserData), GetPath("home/.config"));
    EXPECT_EQ(VoGetSystemPath(VoSystemFolder::kFonts), GetPath("data/fonts"));
    EXPECT_EQ(VoGetSystemPath(VoSystemFolder::kTemp), "/tmp");
    // Nothing in this test creates these folders, so asking for their paths must have done it.
    EXPECT_TRUE(Exists("data"));
    EXPECT_TRUE(Exists("home/.config"));
}
