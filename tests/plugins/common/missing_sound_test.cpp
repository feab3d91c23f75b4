/*
 * Checks the message for a sound that can't be played, with real files that fail in different
 * ways. If no file is given, the message is about the folder, otherwise about the file.
 */
#include "plugins/common/missing_sound.h"

#include "support/temporary_folder.h"

#include <gtest/gtest.h>

TEST(MissingSound, IsExplainedByTheRealReason) {
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "text", "text");
    // The link points to itself, so that following it fails with an error other than a missing
    // file.
    std::filesystem::create_symlink("loop", folder / "loop");
    const std::string path = folder.GetPath();
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {path, "", "There is no sample in \"" + path + "\" yet."},
        {path + "/gone", "", "\"" + path + "/gone\" doesn't exist."},
        {path + "/loop", "", "\"" + path + "/loop\" can't be read: Too many levels of symbolic links."},
        {path, path + "/gone", "\"" + path + "/gone\" doesn't exist."},
        {path, "/proc/self/mem", "\"/proc/self/mem\" can't be read: Input/output error."},
        {path, path + "/text",
         "\"" + path +
             "/text\" can't be played: it is no sample, or too long for the free memory. Convert it."},
    };
    for (const auto& [soundFolder, file, reason] : cases)
        EXPECT_EQ(VoExplainMissingSound(VoString::FromUTF8(soundFolder), VoString::FromUTF8(file), "sample",
                                        "Convert it.")
                      .ToUTF8(),
                  reason);
}
