#include "core/files/folder_lock.h"
#include "support/expect_error.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

#include <thread>

TEST(FolderLock, LetsNobodyLoseWhatOthersWrite) {
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "count", "0");
    {
        std::vector<std::jthread> writers;
        for (int i = 0; i < 4; ++i)
            writers.emplace_back([&] {
                for (int j = 0; j < 25; ++j) {
                    const VoFolderLock lock(PathOf(folder.GetPath()));
                    const int count = std::stoi(ReadWholeFile(folder / "count"));
                    std::this_thread::yield();
                    WriteWholeFile(folder / "count", std::to_string(count + 1));
                }
            });
    }
    EXPECT_EQ(ReadWholeFile(folder / "count"), "100");
    const VoFolderLock none(PathOf(folder / "missing")); // waits for nobody
}

TEST(FolderLock, RefusesWhoWouldWriteWithoutIt) {
    const VoTemporaryFolder folder;
    const VoFolderLock lock(PathOf(folder.GetPath()));
    EXPECT_THROW(VoFolderLock(PathOf(folder.GetPath()), std::chrono::milliseconds(10)), VoException);
}
