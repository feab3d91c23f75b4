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
#include <sys/wait.h>
#include <unistd.h>

namespace {

bool Replace(const std::string& path, std::string_view content, bool waitsForDisk = true) {
    VoFileReplacement replacement;
    VoSystemFile file = replacement.Begin(path);
    return file.IsOpen() && file.Write(std::as_bytes(std::span(content))) &&
           replacement.Commit(file, waitsForDisk);
}

/// As if it failed behind that. Answers where it is.
std::string Keep(const std::string& path, std::string_view content) {
    VoFileReplacement replacement;
    VoSystemFile file = replacement.Begin(path);
    replacement.Keep(file);
    file.Write(std::as_bytes(std::span(content)));
    return replacement.GetTemporaryPath();
}

/// Somebody who uses the machine, with one more group at most.
struct Person {
    const char* name;
    uid_t user;
    gid_t group;
    gid_t friends;
};

/// Does something as another person, in a process of its own, and answers its result.
int DoAs(const Person& person, const std::function<int()>& work) {
    const pid_t child = ::fork();
    if (child == 0)
        ::_exit(::setgroups(1, &person.friends) == 0 && ::setgid(person.group) == 0 &&
                        ::setuid(person.user) == 0
                    ? work()
                    : 99);
    int status = 0;
    ::waitpid(child, &status, 0);
    return WEXITSTATUS(status);
}

} // namespace

TEST(FileReplacement, WorksForNamesOfAnyLength) {
    const VoTemporaryFolder folder;
    for (const std::size_t length : {1, 255}) {
        const std::filesystem::path path = folder / std::string(length, 'n');
        EXPECT_TRUE(Replace(path, "one"));
        EXPECT_TRUE(Replace(path, "two"));
        EXPECT_EQ(ReadWholeFile(path), "two");
    }
    // The longest path that the system takes: no room for another name beside this one.
    std::filesystem::path deep = folder.GetPath();
    while (deep.native().size() < 3900)
        deep /= std::string(100, 'd');
    deep /= std::string(4092 - deep.native().size(), 'd');
    std::filesystem::create_directories(deep);
    ASSERT_EQ((deep / "x").native().size(), 4095u);
    EXPECT_TRUE(Replace(deep / "x", "deep"));
    EXPECT_EQ(ReadWholeFile(deep / "x"), "deep");
}

TEST(FileReplacement, GoesThroughLinksAndIntoDevices) {
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "real", "old");
    std::filesystem::create_symlink("real", folder / "link");
    EXPECT_TRUE(Replace(folder / "link", "new"));
    EXPECT_TRUE(std::filesystem::is_symlink(folder / "link"));
    EXPECT_EQ(ReadWholeFile(folder / "real"), "new");
    std::filesystem::create_directory(folder / "sub");
    std::filesystem::create_symlink("sub/first", folder / "to first");
    std::filesystem::create_symlink("to first", folder / "to nothing yet");
    EXPECT_TRUE(Replace(folder / "to nothing yet", "made"));
    EXPECT_EQ(ReadWholeFile(folder / "sub/first"), "made");
    EXPECT_TRUE(std::filesystem::is_symlink(folder / "to nothing yet"));
    std::filesystem::create_symlink("circle", folder / "circle");
    EXPECT_FALSE(Replace(folder / "circle", "lost"));
    EXPECT_TRUE(Replace("/dev/null", "gone"));
    EXPECT_TRUE(std::filesystem::is_character_file("/dev/null"));
}

TEST(FileReplacement, KeepsWhatCantBeMadeAgainBesideTheOldFile) {
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "empty.wav", "");
    std::filesystem::create_directory(folder / "disk");
    std::filesystem::create_symlink("disk/take.wav", folder / "link.wav");
    const std::pair<std::string, std::string> cases[] = {
        {"take.wav", "take.wav"},      {"take.wav", "take 2.wav"},      {"take.wav", "take 3.wav"},
        {"link.wav", "disk/take.wav"}, {"link.wav", "disk/take 2.wav"}, {"empty.wav", "empty.wav"},
    };
    for (const auto& [path, place] : cases)
        EXPECT_EQ(Keep(folder / path, place), folder / place);
    for (const auto& [path, place] : cases)
        EXPECT_EQ(ReadWholeFile(folder / place), place);
    // The complete one takes its place, if nothing else does.
    for (const bool isFree : {true, false}) {
        {
            VoFileReplacement replacement;
            VoSystemFile file = replacement.Begin(folder / "take.wav");
            file.Write(std::as_bytes(std::span("complete", 8)));
            replacement.Keep(file);
            if (!isFree) {
                std::filesystem::remove(folder / "take.wav");
                std::filesystem::create_directory(folder / "take.wav");
            }
            EXPECT_EQ(replacement.Commit(file), isFree);
        }
        EXPECT_EQ(ReadWholeFile(folder / (isFree ? "take.wav" : "take 4.wav")), "complete");
        EXPECT_EQ(std::filesystem::exists(folder / "take 4.wav"), !isFree);
    }
}

TEST(FileReplacementDeathTest, RefusesAWriteProtectedFile) {
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "locked", "old");
    ::chmod((folder / "locked").c_str(), 0444);
    ::chmod(folder.GetPath().c_str(), 0777);
    const auto replaceAsAnyUser = [&] {
        // Nothing is write-protected for the root user.
        if (::geteuid() == 0 && ::seteuid(65534) != 0)
            std::_Exit(1);
        std::_Exit(Replace(folder / "locked", "new") ? 2 : 0);
    };
    EXPECT_EXIT(replaceAsAnyUser(), testing::ExitedWithCode(0), "");
    EXPECT_EQ(ReadWholeFile(folder / "locked"), "old");
}

TEST(FileReplacementDeathTest, WritesOverAFileWhoseFolderLetsNobodyReplaceIt) {
    const std::string older(100'000, 'o'), newer(200'000, 'n');
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "open", older);
    ::chown((folder / "open").c_str(), 65533, 65533); // as in /tmp: neither the folder's owner nor who saves
    ::chmod((folder / "open").c_str(), 0666);
    ::chmod(folder.GetPath().c_str(), 01777);
    const auto replaceAsAnyUser = [&] {
        if (::geteuid() == 0 && ::seteuid(65534) != 0)
            std::_Exit(1);
        {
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
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.GetPath()), {}), 1);
}

TEST(FileReplacement, LosesNothingWhereItEndsWhileItWritesOverAFile) {
    if (::geteuid() != 0)
        GTEST_SKIP() << "only the root user can be others";
    const std::string newer(20'000'000, 'n');
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "open", "old");
    ::chmod((folder / "open").c_str(), 0666);
    ::chmod(folder.GetPath().c_str(), 01777);
    const pid_t child = ::fork();
    if (child == 0)
        ::_exit(::seteuid(65534) == 0 && Replace(folder / "open", newer) ? 0 : 1);
    while (std::ifstream(folder / "open").peek() == 'o' && ::kill(child, 0) == 0) {
    }
    ::kill(child, SIGKILL);
    ::waitpid(child, nullptr, 0);
    EXPECT_TRUE(ReadWholeFile(folder / "open") == newer || ReadWholeFile(folder / "open 2") == newer);
}

TEST(FileReplacementDeathTest, LeavesWhatAnotherProgramIsStillWriting) {
    const VoTemporaryFolder folder;
    VoFileReplacement recording;
    VoSystemFile take = recording.Begin(folder / "take.wav");
    take.Write(std::as_bytes(std::span("one", 3)));
    recording.Keep(take);
    const auto recordToo = [&] {
        if (Replace(folder / "take.wav", "two") || errno != EBUSY)
            std::_Exit(1);
        std::_Exit(0);
    };
    EXPECT_EXIT(recordToo(), testing::ExitedWithCode(0), "");
    // Somebody deletes it meanwhile.
    std::filesystem::remove(folder / "take.wav");
    EXPECT_TRUE(recording.Commit(take));
    EXPECT_EQ(ReadWholeFile(folder / "take.wav"), "one");
}

TEST(FileReplacement, LeavesWhatAnotherProgramCompletesMeanwhile) {
    const VoTemporaryFolder folder;
    const auto keep = [&](VoFileReplacement& replacement, std::string_view content) {
        VoSystemFile file = replacement.Begin(folder / "take.wav");
        file.Write(std::as_bytes(std::span(content)));
        replacement.Keep(file);
        return file;
    };
    const auto waitFor = [&](const char* name) {
        while (!std::filesystem::exists(folder / name))
            ::usleep(100);
    };
    VoFileReplacement recording;
    const pid_t other = ::fork();
    VoSystemFile take;
    if (other == 0) {
        take = keep(recording, "first");
        waitFor("take 2.wav");
        ::_exit(recording.Commit(take) ? 0 : 1);
    }
    waitFor("take.wav");
    take = keep(recording, "second");
    int status = 1;
    ::waitpid(other, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_FALSE(recording.Commit(take));
    EXPECT_EQ(ReadWholeFile(folder / "take.wav"), "first");
    EXPECT_EQ(ReadWholeFile(folder / "take 2.wav"), "second");
}

TEST(FileReplacement, LeavesWhatIsMovedThereMeanwhile) {
    constexpr struct {
        const char* old;
        const char* moved;
        const char* place; ///< of the take in the end
    } kCases[] = {{"none", "take.wav", "take 2.wav"},
                  {"take.wav", "take.wav", "take 2.wav"}, // as by another program that completes its own
                  {"take.wav", "take 2.wav", "take.wav"}};
    for (const auto& test : kCases) {
        const VoTemporaryFolder folder;
        WriteWholeFile(folder / test.old, "old");
        WriteWholeFile(folder / "song.wav", "song");
        std::filesystem::last_write_time(folder / "song.wav", std::filesystem::file_time_type::clock::now() -
                                                                  std::chrono::hours(1));
        VoFileReplacement recording;
        VoSystemFile take = recording.Begin(folder / "take.wav");
        recording.Keep(take);
        take.Write(std::as_bytes(std::span("take", 4)));
        std::filesystem::rename(folder / "song.wav", folder / test.moved);
        EXPECT_EQ(recording.Commit(take), test.place == std::string("take.wav"));
        EXPECT_EQ(ReadWholeFile(folder / test.moved), "song");
        EXPECT_EQ(ReadWholeFile(folder / test.place), "take");
    }
}

TEST(FileReplacement, LetsTheSamePeopleReadAndWrite) {
    const passwd* const daemon = ::getpwnam("daemon");
    if (::geteuid() != 0 || !daemon)
        GTEST_SKIP() << "only the root user can be others";
    constexpr gid_t kBand = 70001;
    const Person ann{"ann", 70010, 70010, kBand}, ben{"ben", 70011, 70011, kBand},
        cat{"cat", 70012, 70012, 0}, dan{"a friend of ben's", 70013, 70011, 0}, eve{"eve", 70014, 70014, 0},
        system{"a member of the group", daemon->pw_uid, daemon->pw_gid, 0};
    struct {
        const char* name;
        Person owner;
        gid_t group;
        mode_t mode;
        const char* list; ///< for setfacl
        Person saver;
    } const cases[] = {
        {"shared by a group", ann, kBand, 0660, "", ben},
        {"the owner is no member", cat, kBand, 0664, "", ben},
        {"the owner is a member", system, daemon->pw_gid, 0660, "", {"", 70015, 70015, daemon->pw_gid}},
        {"read by a group, written by one", ann, kBand, 0640, "u:70011:rw", ben},
        {"lent to one person", ann, 70010, 0600, "u:70011:rw", ben},
        {"lent to one, limited for another", ann, 70010, 0640, "u:70011:rw,u:70012:rwx,g:70014:r,m::rw", ben},
        {"written by all but a group", ann, kBand, 0646, "", cat},
        {"one's own", ben, kBand, 0640, "u:70012:r", ben},
        {"kept by the root user", ann, kBand, 0640, "u:70012:r", {"root", 0, 0, 0}},
    };
    const VoTemporaryFolder folder;
    ::chmod(folder.GetPath().c_str(), 0777);
    // New files there let cat in, whom nobody asked.
    const bool hasLists =
        std::system(("setfacl -d -m u:70012:rw '" + folder.GetPath().string() + "' 2>/dev/null").c_str()) ==
        0;
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        const std::string path = folder / "file";
        std::filesystem::remove(path);
        WriteWholeFile(path, "old");
        std::system(("setfacl -b '" + path + "' 2>/dev/null").c_str());
        ::chown(path.c_str(), test.owner.user, test.group);
        ::chmod(path.c_str(), test.mode);
        if (*test.list != '\0' &&
            (!hasLists ||
             std::system(("setfacl -m " + std::string(test.list) + " '" + path + "'").c_str()) != 0))
            continue;
        const auto describe = [&] {
            std::string rights;
            for (const Person& person : {ann, ben, cat, dan, eve, system, test.owner})
                rights += std::string(person.name) +
                          std::to_string(DoAs(person,
                                              [&] {
                                                  return (::access(path.c_str(), R_OK) == 0 ? 4 : 0) +
                                                         (::access(path.c_str(), W_OK) == 0 ? 2 : 0);
                                              })) +
                          " ";
            return rights;
        };
        const std::string before = describe();
        std::filesystem::remove(folder / "old");
        std::filesystem::create_hard_link(path, folder / "old");
        EXPECT_EQ(DoAs(test.saver, [&] { return Replace(path, "new") ? 0 : 1; }), 0);
        EXPECT_EQ(ReadWholeFile(path), "new");
        EXPECT_EQ(describe(), before);
        const bool mayReplace = test.saver.user == test.owner.user || test.saver.user == 0;
        EXPECT_EQ(ReadWholeFile(folder / "old"), mayReplace ? "old" : "new"); // which was written over
    }
}

TEST(FileReplacement, FailsWhenTheFolderHasGone) {
    const VoTemporaryFolder folder;
    for (const bool waitsForDisk : {false, true}) {
        std::filesystem::create_directory(folder / "drive");
        VoFileReplacement replacement;
        VoSystemFile file = replacement.Begin(folder / "drive/file");
        std::filesystem::remove_all(folder / "drive");
        EXPECT_FALSE(replacement.Commit(file, waitsForDisk));
        EXPECT_EQ(errno, ENOENT);
    }
}

// File systems without nameless files, and places without /proc, take a named file until it is complete.
TEST(FileReplacementDeathTest, WorksWithoutNamelessFiles) {
    if (::geteuid() != 0)
        GTEST_SKIP() << "only the root user can hide /proc";
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "file", "old");
    const auto replaceWithoutProc = [&] {
        if (::chroot(folder.GetPath().c_str()) != 0 || ::chdir("/") != 0)
            std::_Exit(1);
        {
            VoFileReplacement dropped;
            VoSystemFile file = dropped.Begin("/file");
            if (!file.IsOpen() || std::distance(std::filesystem::directory_iterator("/"), {}) != 2)
                std::_Exit(2);
        }
        if (Keep("/file", "part") != "/file 2" || ReadWholeFile("/file 2") != "part" ||
            !std::filesystem::remove("/file 2") || !Replace("/file", "new"))
            std::_Exit(3);
        // Anybody may write this one, but only its owner may put another in its place.
        ::chmod("/", 01777);
        ::chmod("/file", 0666);
        if (::seteuid(65534) != 0)
            std::_Exit(4);
        std::_Exit(Replace("/file", "newer", false) ? 0 : 5);
    };
    EXPECT_EXIT(replaceWithoutProc(), testing::ExitedWithCode(0), "");
    EXPECT_EQ(ReadWholeFile(folder / "file"), "newer");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.GetPath()), {}), 1);
}
