/*
 * Updates a folder repeatedly from a second one and checks which files are replaced. Each update
 * uses a new VoWrittenFiles, so what it knows of earlier updates must come from the record file.
 */
#include "host/demonstration/written_files.h"

#include "support/temporary_folder.h"

#include <gtest/gtest.h>

TEST(WrittenFiles, ReplaceOnlyWhatIsTheirOwnToTheByte) {
    const VoTemporaryFolder folder;
    const std::filesystem::path made = folder / "made", place = folder / "place";
    std::filesystem::create_directories(made / "sounds");
    std::filesystem::create_directories(place / "sounds");
    WriteWholeFile(place / "sounds/string", "mine");
    const auto update = [&](const std::string& content) {
        for (const char* name : {"sounds/string", "sounds/bell", "picture"})
            WriteWholeFile(made / name, content);
        VoWrittenFiles(place, folder / "record").Update(made);
        return ReadWholeFile(place / "sounds/string") + " " + ReadWholeFile(place / "sounds/bell") + " " +
               ReadWholeFile(place / "picture");
    };
    EXPECT_EQ(update("one"), "mine one one");
    EXPECT_EQ(update("two"), "mine two two");
    // Same length as "two" but another content, so comparing sizes wouldn't reveal the user's
    // change.
    WriteWholeFile(place / "picture", "Two");
    EXPECT_EQ(update("three"), "mine three Two");
    // Once the user's own file is gone, the name is free and the next update fills it.
    std::filesystem::remove(place / "sounds/string");
    EXPECT_EQ(update("four"), "four four Two");
}
