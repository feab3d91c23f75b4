/*
 * Checks that a file gets a complete new version or keeps its old one. `Begin` opens the new
 * version, `Commit` gives it the wanted name, and `KeepUnfinishedFile` makes it visible under a
 * free name before it is complete. The tests vary what happens around these calls: links, devices,
 * missing rights, deleted folders, and other processes that write or move files meanwhile. Work
 * that changes the user or the root folder, or that gets killed, runs in child processes, so that
 * the test program itself isn't affected. `fsync` is replaced for the whole program and reports to
 * `onSync`.
 */
#include "platform/file_replacement.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <csignal>
#include <fstream>
#include <functional>
#include <grp.h>
#include <pwd.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

namespace {

// Returns false at the first step that fails, so `Commit` is reached only after the whole content
// was written. Otherwise `replacement` is destroyed without a commit, which has to leave the old
// file as it was.
bool Replace(const std::string& path, std::string_view content, bool waitsForDisk = true) {
    VoFileReplacement replacement;
    VoSystemFile file = replacement.Begin(path);
    return file.IsOpen() && file.Write(std::as_bytes(std::span(content))) &&
           replacement.Commit(file, waitsForDisk);
}

/// Writes a new version of a file, but never completes it. Returns the path under which it is kept.
std::string KeepUnfinished(const std::string& path, std::string_view content) {
    VoFileReplacement replacement;
    VoSystemFile file = replacement.Begin(path);
    // The file gets its visible name while it is still empty. The content follows through the same
    // open file.
    replacement.KeepUnfinishedFile(file);
    file.Write(std::as_bytes(std::span(content)));
    return replacement.GetTemporaryPath();
}

/// A user with at most one additional group. `name` is only used in failure messages.
struct UserAccount {
    const char* name;
    uid_t user;
    gid_t group;
    gid_t extraGroup;
};

/// Calls a function in a child process that runs as another user. Returns its result.
int RunAs(const UserAccount& account, const std::function<int()>& work) {
    // The groups must be set first, because after `setuid` the process no longer has the right to
    // change them. 99 means that the switch failed, so `work` shouldn't return it. `_exit` skips
    // the exit handlers and buffered output that the child has inherited from the test program.
    const pid_t child = ::fork();
    if (child == 0)
        ::_exit(::setgroups(1, &account.extraGroup) == 0 && ::setgid(account.group) == 0 &&
                        ::setuid(account.user) == 0
                    ? work()
                    : 99);
    int status = 0;
    ::waitpid(child, &status, 0);
    // An exit status has 8 bits, so `work` must return a value from 0 to 255.
    return WEXITSTATUS(status);
}

/// Called by `fsync`, which this file replaces.
std::function<void()> onSync;

} // namespace

// The linker prefers this definition to that of the C library, so calls of `fsync` in the tested
// code arrive here. It has to use the system call directly, since calling `fsync` would call this
// function again.
extern "C" int fsync(int descriptor) {
    if (onSync)
        onSync();
    return static_cast<int>(::syscall(SYS_fsync, descriptor));
}

// A power failure can't be simulated here. So check that the disk is asked to write the data before the file
// gets its name, and the name before `Commit` returns.
TEST(FileReplacement, WaitsForTheDataAndForTheName) {
    const VoTemporaryFolder folder;
    std::vector<bool> hadName;
    // Notes at each `fsync` whether the file already has its name. The first call must come before
    // that, the other two after it.
    onSync = [&] { hadName.push_back(std::filesystem::exists(folder / "file")); };
    EXPECT_TRUE(Replace(folder / "file", "new"));
    // The function refers to local variables, so it must not stay set when this test ends.
    onSync = nullptr;
    EXPECT_EQ(hadName, (std::vector<bool>{false, true, true})) << "data, then folder and file";
}

TEST(FileReplacement, WorksForNamesOfAnyLength) {
    const VoTemporaryFolder folder;
    // 255 bytes is the usual limit for a name on Linux. A temporary name made by appending
    // something to it would be too long.
    for (const std::size_t length : {1, 255}) {
        const std::filesystem::path path = folder / std::string(length, 'n');
        EXPECT_TRUE(Replace(path, "one"));
        EXPECT_TRUE(Replace(path, "two"));
        EXPECT_EQ(ReadWholeFile(path), "two");
    }
    // This path has the maximum length. So the test fails if the path of the temporary file is longer.
    std::filesystem::path deep = folder.GetPath();
    // Each round adds 101 characters, so the loop ends with 3900 to 4000. The last folder fills
    // this up to 4093 including its slash, and "/x" makes 4095, which is the limit of 4096 without
    // the terminating null character.
    while (deep.native().size() < 3900)
        deep /= std::string(100, 'd');
    deep /= std::string(4092 - deep.native().size(), 'd');
    std::filesystem::create_directories(deep);
    ASSERT_EQ((deep / "x").native().size(), 4095u);
    EXPECT_TRUE(Replace(deep / "x", "deep"));
    EXPECT_EQ(ReadWholeFile(deep / "x"), "deep");
}

TEST(FileReplacement, FollowsLinksAndWritesToDevices) {
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "real", "old");
    std::filesystem::create_symlink("real", folder / "link");
    EXPECT_TRUE(Replace(folder / "link", "new"));
    EXPECT_TRUE(std::filesystem::is_symlink(folder / "link"));
    EXPECT_EQ(ReadWholeFile(folder / "real"), "new");
    std::filesystem::create_directory(folder / "sub");
    std::filesystem::create_symlink("sub/first", folder / "to first");
    std::filesystem::create_symlink("to first", folder / "to nothing yet");
    // Two links have to be followed here, and the file at their end doesn't exist yet. It must be
    // created in "sub", and the links must remain.
    EXPECT_TRUE(Replace(folder / "to nothing yet", "made"));
    EXPECT_EQ(ReadWholeFile(folder / "sub/first"), "made");
    EXPECT_TRUE(std::filesystem::is_symlink(folder / "to nothing yet"));
    // This link points to itself, so there is no file to replace and `Begin` or a later step must
    // fail.
    std::filesystem::create_symlink("circle", folder / "circle");
    EXPECT_FALSE(Replace(folder / "circle", "lost"));
    // A device must be written to directly. Renaming a new file over it would, for the root user,
    // turn /dev/null into an ordinary file.
    EXPECT_TRUE(Replace("/dev/null", "gone"));
    EXPECT_TRUE(std::filesystem::is_character_file("/dev/null"));
}

TEST(FileReplacement, KeepsRecordingsOnFailure) {
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "empty.wav", "");
    std::filesystem::create_directory(folder / "disk");
    std::filesystem::create_symlink("disk/take.wav", folder / "link.wav");
    // The order matters, as the files of earlier cases take up names for later ones: "take.wav" is
    // free at first, then come the numbers 2 and 3. For a link, the number is counted beside its
    // target. An existing file without content doesn't block its name, so "empty.wav" is used
    // again.
    const std::pair<std::string, std::string> cases[] = {
        {"take.wav", "take.wav"},      {"take.wav", "take 2.wav"},      {"take.wav", "take 3.wav"},
        {"link.wav", "disk/take.wav"}, {"link.wav", "disk/take 2.wav"}, {"empty.wav", "empty.wav"},
    };
    for (const auto& [path, expectedName] : cases)
        EXPECT_EQ(KeepUnfinished(folder / path, expectedName), folder / expectedName);
    // Read only after the last case, so that a file overwritten by a later case would be noticed.
    for (const auto& [path, expectedName] : cases)
        EXPECT_EQ(ReadWholeFile(folder / expectedName), expectedName);
    // When the new version is complete, `Commit` gives it the wanted name, unless a folder has this name.
    for (const bool isFree : {true, false}) {
        {
            VoFileReplacement replacement;
            VoSystemFile file = replacement.Begin(folder / "take.wav");
            // The 8 leaves out the terminating null character of the literal.
            file.Write(std::as_bytes(std::span("complete", 8)));
            // "take.wav" to "take 3.wav" exist by now, so the file is kept as "take 4.wav". The
            // first round moves it away from there, which frees the name for the second.
            replacement.KeepUnfinishedFile(file);
            if (!isFree) {
                std::filesystem::remove(folder / "take.wav");
                // A file can't be renamed over a folder, so `Commit` has to fail and leave the
                // recording under its number.
                std::filesystem::create_directory(folder / "take.wav");
            }
            EXPECT_EQ(replacement.Commit(file), isFree);
        }
        // `replacement` has been destroyed by now, which must not delete a kept file even after a
        // failed `Commit`.
        EXPECT_EQ(ReadWholeFile(folder / (isFree ? "take.wav" : "take 4.wav")), "complete");
        EXPECT_EQ(std::filesystem::exists(folder / "take 4.wav"), !isFree);
    }
}

TEST(FileReplacementDeathTest, RefusesAWriteProtectedFile) {
    const VoTemporaryFolder folder;
    // The folder gets rights for everyone, so a new file could be renamed over this one. The
    // refusal must therefore come from the mode of the file itself.
    WriteWholeFile(folder / "locked", "old");
    ::chmod((folder / "locked").c_str(), 0444);
    ::chmod(folder.GetPath().c_str(), 0777);
    const auto replaceAsAnyUser = [&] {
        // The root user may write to all files, so run the test as another user.
        if (::geteuid() == 0 && ::seteuid(65534) != 0)
            std::_Exit(1);
        std::_Exit(Replace(folder / "locked", "new") ? 2 : 0);
    };
    // `EXPECT_EXIT` runs the function in a child process, so the change of user needs no undoing.
    // An exit code of 2 would mean that the file was replaced.
    EXPECT_EXIT(replaceAsAnyUser(), testing::ExitedWithCode(0), "");
    EXPECT_EQ(ReadWholeFile(folder / "locked"), "old");
}

TEST(FileReplacementDeathTest, OverwritesFilesThatCantBeReplaced) {
    // The new content is longer than the old one, and "short" comes last, so that remains of a
    // longer version would be noticed at the end.
    const std::string older(100'000, 'o'), newer(200'000, 'n');
    const VoTemporaryFolder folder;
    // In a folder with the sticky bit (01777), only the owner of the file or of the folder may
    // rename or delete a file. Mode 0666 still allows writing, so overwriting is the way left.
    WriteWholeFile(folder / "open", older);
    // As in /tmp, the current user owns neither the folder nor the file.
    ::chown((folder / "open").c_str(), 65533, 65533);
    ::chmod((folder / "open").c_str(), 0666);
    ::chmod(folder.GetPath().c_str(), 01777);
    const auto replaceAsAnyUser = [&] {
        if (::geteuid() == 0 && ::seteuid(65534) != 0)
            std::_Exit(1);
        {
            // This version is written but never committed. The old content must still be there
            // afterwards, so overwriting may not begin before `Commit`.
            VoFileReplacement dropped;
            VoSystemFile file = dropped.Begin(folder / "open");
            file.Write(std::as_bytes(std::span(newer)));
        }
        if (ReadWholeFile(folder / "open") != older)
            std::_Exit(2);
        std::_Exit(Replace(folder / "open", newer) && Replace(folder / "open", "short") ? 0 : 3);
    };
    EXPECT_EXIT(replaceAsAnyUser(), testing::ExitedWithCode(0), "");
    EXPECT_EQ(ReadWholeFile(folder / "open"), "short");
    // Only "open" itself may remain, without temporary files or copies.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.GetPath()), {}), 1);
}

TEST(FileReplacement, KeepsOneCompleteVersionIfKilledWhileOverwriting) {
    if (::geteuid() != 0)
        GTEST_SKIP() << "only the root user can be others";
    // The content is this large so that overwriting takes long enough to be interrupted.
    const std::string newer(20'000'000, 'n');
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "open", "old");
    ::chmod((folder / "open").c_str(), 0666);
    ::chmod(folder.GetPath().c_str(), 01777);
    const pid_t child = ::fork();
    if (child == 0)
        ::_exit(::seteuid(65534) == 0 && Replace(folder / "open", newer) ? 0 : 1);
    // As soon as the first byte is no longer the "o" of "old", overwriting has begun and the child
    // is killed at an arbitrary point.
    while (std::ifstream(folder / "open").peek() == 'o' && ::kill(child, 0) == 0) {
    }
    ::kill(child, SIGKILL);
    ::waitpid(child, nullptr, 0);
    // If the child was killed halfway, "open" may be incomplete, and then "open 2" must hold the
    // whole new version. If it had finished, "open" does.
    EXPECT_TRUE(ReadWholeFile(folder / "open") == newer || ReadWholeFile(folder / "open 2") == newer);
}

TEST(FileReplacementDeathTest, DoesntReplaceFilesThatAreStillBeingWritten) {
    const VoTemporaryFolder folder;
    VoFileReplacement recording;
    VoSystemFile take = recording.Begin(folder / "take.wav");
    take.Write(std::as_bytes(std::span("one", 3)));
    recording.KeepUnfinishedFile(take);
    const auto recordToo = [&] {
        // `Replace` must also leave EBUSY in `errno`, which distinguishes a file that is in use
        // from other failures.
        if (Replace(folder / "take.wav", "two") || errno != EBUSY)
            std::_Exit(1);
        std::_Exit(0);
    };
    EXPECT_EXIT(recordToo(), testing::ExitedWithCode(0), "");
    // Another program deletes the file before the recording is complete.
    std::filesystem::remove(folder / "take.wav");
    // The open file still holds the data after its name was deleted, so `Commit` can give it the
    // name again.
    EXPECT_TRUE(recording.Commit(take));
    EXPECT_EQ(ReadWholeFile(folder / "take.wav"), "one");
}

TEST(FileReplacement, DoesntReplaceRecordingsOfOtherPrograms) {
    const VoTemporaryFolder folder;
    // Returns the file still open, because the caller needs it for `Commit`.
    const auto keep = [&](VoFileReplacement& replacement, std::string_view content) {
        VoSystemFile file = replacement.Begin(folder / "take.wav");
        file.Write(std::as_bytes(std::span(content)));
        replacement.KeepUnfinishedFile(file);
        return file;
    };
    const auto waitFor = [&](const char* name) {
        while (!std::filesystem::exists(folder / name))
            ::usleep(100);
    };
    VoFileReplacement recording;
    // From here on, each process has its own copy of `recording`. They learn of each other only
    // through the files in the folder.
    const pid_t other = ::fork();
    VoSystemFile take;
    if (other == 0) {
        take = keep(recording, "first");
        // Waits until both recordings exist, so that this `Commit` happens while the other process
        // is still recording.
        waitFor("take 2.wav");
        ::_exit(recording.Commit(take) ? 0 : 1);
    }
    // The child must get "take.wav" first. Without this wait, either process could be the first.
    waitFor("take.wav");
    take = keep(recording, "second");
    int status = 1;
    ::waitpid(other, &status, 0);
    EXPECT_EQ(status, 0);
    // "take.wav" is now a complete recording of the other process. It must not be replaced, so
    // this one stays "take 2.wav".
    EXPECT_FALSE(recording.Commit(take));
    EXPECT_EQ(ReadWholeFile(folder / "take.wav"), "first");
    EXPECT_EQ(ReadWholeFile(folder / "take 2.wav"), "second");
}

TEST(FileReplacement, DoesntReplaceFilesThatWereMovedThere) {
    // In the first case, "take.wav" is free, the recording gets this name, and the song is moved
    // over it. In the second, the recording is kept as "take 2.wav" while the song replaces the
    // old "take.wav", so it stays there. In the third, the song takes "take 2.wav" from the
    // recording, which can still replace the old "take.wav".
    constexpr struct {
        const char* old;          ///< name of a file that exists before the recording
        const char* moved;        ///< name to which "song.wav" is moved during the recording
        const char* expectedName; ///< name of the recording after `Commit`
    } kCases[] = {{"none", "take.wav", "take 2.wav"},
                  {"take.wav", "take.wav", "take 2.wav"}, // another program replaces the old file
                  {"take.wav", "take 2.wav", "take.wav"}};
    for (const auto& test : kCases) {
        const VoTemporaryFolder folder;
        WriteWholeFile(folder / test.old, "old");
        WriteWholeFile(folder / "song.wav", "song");
        // Moving a file preserves its modification time. The song thus seems older than the
        // recording, and its time doesn't show that it has just arrived.
        std::filesystem::last_write_time(folder / "song.wav", std::filesystem::file_time_type::clock::now() -
                                                                  std::chrono::hours(1));
        VoFileReplacement recording;
        VoSystemFile take = recording.Begin(folder / "take.wav");
        recording.KeepUnfinishedFile(take);
        take.Write(std::as_bytes(std::span("take", 4)));
        std::filesystem::rename(folder / "song.wav", folder / test.moved);
        // `Commit` returns true only if the recording got the name that was asked for.
        EXPECT_EQ(recording.Commit(take), test.expectedName == std::string("take.wav"));
        EXPECT_EQ(ReadWholeFile(folder / test.moved), "song");
        EXPECT_EQ(ReadWholeFile(folder / test.expectedName), "take");
    }
}

TEST(FileReplacement, PreservesAccessRights) {
    const passwd* const daemon = ::getpwnam("daemon");
    if (::geteuid() != 0 || !daemon)
        GTEST_SKIP() << "only the root user can be others";
    constexpr gid_t kSharedGroup = 70001;
    // Processes and files accept any numbers as users and groups, so these need no accounts on the
    // system.
    const UserAccount ann{"ann", 70010, 70010, kSharedGroup}, ben{"ben", 70011, 70011, kSharedGroup},
        cat{"cat", 70012, 70012, 0}, dan{"a friend of ben's", 70013, 70011, 0}, eve{"eve", 70014, 70014, 0},
        system{"a member of the group", daemon->pw_uid, daemon->pw_gid, 0};
    struct {
        const char* name;
        UserAccount owner;
        gid_t group;
        mode_t mode;
        const char* accessList; ///< argument of `setfacl -m`
        UserAccount saver;
    } const cases[] = {
        {"shared by a group", ann, kSharedGroup, 0660, "", ben},
        {"the owner is no member", cat, kSharedGroup, 0664, "", ben},
        {"the owner is a member", system, daemon->pw_gid, 0660, "", {"", 70015, 70015, daemon->pw_gid}},
        {"read by a group, written by one", ann, kSharedGroup, 0640, "u:70011:rw", ben},
        {"lent to one person", ann, 70010, 0600, "u:70011:rw", ben},
        {"lent to one, limited for another", ann, 70010, 0640, "u:70011:rw,u:70012:rwx,g:70014:r,m::rw", ben},
        {"written by all but a group", ann, kSharedGroup, 0646, "", cat},
        {"one's own", ben, kSharedGroup, 0640, "u:70012:r", ben},
        {"kept by the root user", ann, kSharedGroup, 0640, "u:70012:r", {"root", 0, 0, 0}},
    };
    const VoTemporaryFolder folder;
    ::chmod(folder.GetPath().c_str(), 0777);
    // New files in this folder inherit access rights for the user `cat`. The new version must not keep them.
    const bool hasLists =
        std::system(("setfacl -d -m u:70012:rw '" + folder.GetPath().string() + "' 2>/dev/null").c_str()) ==
        0;
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        const std::string path = folder / "file";
        std::filesystem::remove(path);
        WriteWholeFile(path, "old");
        // Removes what the file has inherited from the folder, so that a case begins with nothing
        // but its mode.
        std::system(("setfacl -b '" + path + "' 2>/dev/null").c_str());
        ::chown(path.c_str(), test.owner.user, test.group);
        ::chmod(path.c_str(), test.mode);
        if (*test.accessList != '\0' &&
            (!hasLists ||
             std::system(("setfacl -m " + std::string(test.accessList) + " '" + path + "'").c_str()) != 0))
            continue;
        // Lists for each account 4 for reading plus 2 for writing. For "shared by a group" with
        // mode 0660, this begins with "ann6 ben6 cat0". Comparing what users can do, instead of
        // modes and lists, allows the rights to be expressed in another way.
        const auto describe = [&] {
            std::string rights;
            for (const UserAccount& account : {ann, ben, cat, dan, eve, system, test.owner})
                rights += std::string(account.name) +
                          std::to_string(RunAs(account,
                                               [&] {
                                                   // `access` checks the real user, which `RunAs` has
                                                   // changed along with the effective one.
                                                   return (::access(path.c_str(), R_OK) == 0 ? 4 : 0) +
                                                          (::access(path.c_str(), W_OK) == 0 ? 2 : 0);
                                               })) +
                          " ";
            return rights;
        };
        const std::string before = describe();
        std::filesystem::remove(folder / "old");
        std::filesystem::create_hard_link(path, folder / "old");
        EXPECT_EQ(RunAs(test.saver, [&] { return Replace(path, "new") ? 0 : 1; }), 0);
        EXPECT_EQ(ReadWholeFile(path), "new");
        EXPECT_EQ(describe(), before);
        // A new file belongs to the user who creates it, and only the root user can give it to
        // another. For other savers, the existing file must therefore be overwritten to keep its
        // owner.
        const bool mayReplace = test.saver.user == test.owner.user || test.saver.user == 0;
        // If the file itself was replaced, its hard link still has the old content.
        EXPECT_EQ(ReadWholeFile(folder / "old"), mayReplace ? "old" : "new");
    }
}

TEST(FileReplacement, FailsIfTheFolderWasDeleted) {
    const VoTemporaryFolder folder;
    // The failure must be reported whether or not `Commit` waits for the disk.
    for (const bool waitsForDisk : {false, true}) {
        std::filesystem::create_directory(folder / "drive");
        VoFileReplacement replacement;
        VoSystemFile file = replacement.Begin(folder / "drive/file");
        std::filesystem::remove_all(folder / "drive");
        EXPECT_FALSE(replacement.Commit(file, waitsForDisk));
        EXPECT_EQ(errno, ENOENT);
    }
}

// Some file systems don't support files without a name. Without /proc, such files can't get a name later. In
// both cases, the new version must get a temporary name at once.
TEST(FileReplacementDeathTest, WorksWithoutUnnamedFiles) {
    if (::geteuid() != 0)
        GTEST_SKIP() << "only the root user can hide /proc";
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "file", "old");
    const auto replaceWithoutProc = [&] {
        // The temporary folder becomes the root folder, and it contains no /proc. Without `chdir`,
        // the working folder would remain outside of it.
        if (::chroot(folder.GetPath().c_str()) != 0 || ::chdir("/") != 0)
            std::_Exit(1);
        {
            VoFileReplacement dropped;
            VoSystemFile file = dropped.Begin("/file");
            // Two entries are "file" and the temporary file, which shows that the new version has
            // a name from the beginning.
            if (!file.IsOpen() || std::distance(std::filesystem::directory_iterator("/"), {}) != 2)
                std::_Exit(2);
        }
        // The kept version is deleted again, so that the count at the end shows only what the
        // other steps leave behind.
        if (KeepUnfinished("/file", "part") != "/file 2" || ReadWholeFile("/file 2") != "part" ||
            !std::filesystem::remove("/file 2") || !Replace("/file", "new"))
            std::_Exit(3);
        // Every user may write this file, but only its owner may replace it.
        ::chmod("/", 01777);
        ::chmod("/file", 0666);
        if (::seteuid(65534) != 0)
            std::_Exit(4);
        // The folder belongs to another user and has the sticky bit, so the file has to be
        // overwritten here, this time without waiting for the disk.
        std::_Exit(Replace("/file", "newer", false) ? 0 : 5);
    };
    EXPECT_EXIT(replaceWithoutProc(), testing::ExitedWithCode(0), "");
    EXPECT_EQ(ReadWholeFile(folder / "file"), "newer");
    // The temporary files of the dropped version and of both replacements must be gone.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.GetPath()), {}), 1);
}
