/*
 * Tests exclusion between holders of a lock on one folder. Four threads raise a number in a file,
 * and then a second lock on a held folder has to give up with an exception.
 */
#include "core/files/folder_lock.h"
#include "support/expect_error.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

#include <thread>

TEST(FolderLock, PreventsLostUpdates) {
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "count", "0");
    {
        std::vector<std::jthread> writers;
        for (int i = 0; i < 4; ++i)
            writers.emplace_back([&] {
                for (int j = 0; j < 25; ++j) {
                    // The lock must cover both the read and the write. It ends with each pass of
                    // the loop, so the threads take turns.
                    const VoFolderLock lock(ToVoPath(folder.GetPath()));
                    const int count = std::stoi(ReadWholeFile(folder / "count"));
                    // Gives other threads a chance to run between read and write, where an update
                    // would get lost without the lock.
                    std::this_thread::yield();
                    WriteWholeFile(folder / "count", std::to_string(count + 1));
                }
            });
    }
    EXPECT_EQ(ReadWholeFile(folder / "count"), "100");
    const VoFolderLock none(ToVoPath(folder / "missing")); // doesn't throw if the folder is missing
}

TEST(FolderLock, ThrowsAfterTheTimeout) {
    const VoTemporaryFolder folder;
    const VoFolderLock lock(ToVoPath(folder.GetPath()));
    EXPECT_THROW(VoFolderLock(ToVoPath(folder.GetPath()), std::chrono::milliseconds(10)), VoException);
}
