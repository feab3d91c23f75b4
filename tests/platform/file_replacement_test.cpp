#include "platform/file_replacement.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

#include <sys/stat.h>
#include <unistd.h>

namespace {

bool Replace(const std::string& path, std::string_view content) {
    VoFileReplacement replacement;
    VoSystemFile file = replacement.Begin(path);
    return file.IsOpen() && file.Write(std::as_bytes(std::span(content))) && replacement.Commit(file);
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

TEST(FileReplacementDeathTest, WritesOverAFileWhoseFolderTakesNoOther) {
    const std::string older(100'000, 'o'), newer(200'000, 'n');
    // Not to be written by others, and to be written but not to be cleaned up.
    for (const mode_t mode : {0755, 01777}) {
        const VoTemporaryFolder folder;
        WriteWholeFile(folder / "open", older);
        ::chmod((folder / "open").c_str(), 0666);
        ::chmod(folder.GetPath().c_str(), mode);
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
        std::_Exit(Replace("/file", "new") ? 0 : 3);
    };
    EXPECT_EXIT(replaceWithoutProc(), testing::ExitedWithCode(0), "");
    EXPECT_EQ(ReadWholeFile(folder / "file"), "new");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.GetPath()), {}), 1);
}
