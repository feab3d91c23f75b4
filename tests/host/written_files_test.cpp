/*
 * Updates a folder from newly made files and checks which existing files are overwritten. Each
 * update constructs its own `VoWrittenFiles`, so no object carries knowledge from one update to
 * the next. The first test updates repeatedly with the same record, while the second has no record
 * and depends on file times.
 */
#include "host/written_files.h"

#include "support/temporary_folder.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

TEST(WrittenFiles, ReplaceOnlyWhatIsTheirOwnToTheByte) {
    const VoTemporaryFolder folder;
    const std::filesystem::path made = folder / "made", place = folder / "place";
    std::filesystem::create_directories(made / "sounds");
    std::filesystem::create_directories(place / "sounds");
    WriteWholeFile(place / "sounds/string", "mine");
    const auto update = [&](const std::string& content) {
        for (const char* name : {"sounds/string", "sounds/bell", "picture"})
            WriteWholeFile(made / name, content);
        VoWrittenFiles(place, folder / "record").Update(made, "none");
        return ReadWholeFile(place / "sounds/string") + " " + ReadWholeFile(place / "sounds/bell") + " " +
               ReadWholeFile(place / "picture");
    };
    EXPECT_EQ(update("one"), "mine one one");
    EXPECT_EQ(update("two"), "mine two two");
    // This differs from "two" only in the case of one letter. The size stays the same, so
    // comparing sizes wouldn't reveal the change.
    WriteWholeFile(place / "picture", "Two");
    EXPECT_EQ(update("three"), "mine three Two");
    // Once the foreign file is gone, its name is free and the next update fills it.
    std::filesystem::remove(place / "sounds/string");
    EXPECT_EQ(update("four"), "four four Two");
}

TEST(WrittenFiles, KnowThoseOfAnEarlierVersionAlsoWhenTheyWereCopied) {
    const VoTemporaryFolder folder;
    const std::filesystem::path made = folder / "made", place = folder / "place";
    const auto now = std::filesystem::file_time_type::clock::now();
    struct {
        const char* name;
        int age; ///< seconds when the last file was written
        const char* content;
    } const files[] = {{"bell", 3, "new"},
                       {"recorded before", 3600, "old"},
                       {"changed since", -3, "old"},
                       {"last", 0, "new"}};
    for (const auto& path : {made, place})
        std::filesystem::create_directory(path);
    for (const auto& file : files) {
        WriteWholeFile(made / file.name, "new");
        WriteWholeFile(place / file.name, "old");
        // With the 10 seconds added, "last" is 10 seconds old, "bell" 13 and "changed since" 7,
        // which makes it newer than "last".
        std::filesystem::last_write_time(place / file.name, now - std::chrono::seconds(file.age + 10));
    }
    VoWrittenFiles(place, folder / "record").Update(made, "last");
    for (const auto& file : files)
        EXPECT_EQ(ReadWholeFile(place / file.name), file.content) << file.name;

    // What somebody has moved there may be as old as the others.
    std::filesystem::remove(folder / "record");
    for (const char* name : {"last", "bell"}) {
        WriteWholeFile(place / name, "old");
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    // This makes "bell" look older than "last", although it was written later. It must be kept
    // nonetheless.
    std::filesystem::last_write_time(place / "bell", now - std::chrono::seconds(1));
    VoWrittenFiles(place, folder / "record").Update(made, "last");
    EXPECT_EQ(ReadWholeFile(place / "bell") + ReadWholeFile(place / "last"), "oldnew");
}
