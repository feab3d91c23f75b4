/*
 * Checks that copying replaces the target's content, that a failed copy leaves the target alone,
 * and that copying a file onto itself does no damage.
 */
#include "core/files/copy_file.h"

#include "core/error/exception.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

namespace {

class CopyFile : public testing::Test {
protected:
    VoString GetPath(const std::string& name) const { return ToVoPath(folder_ / name); }

    VoTemporaryFolder folder_;
};

} // namespace

TEST_F(CopyFile, ReplacesAnExistingFile) {
    const std::string content(100'000, 'a');
    WriteWholeFile(folder_ / "original", content);
    WriteWholeFile(folder_ / "copy", "old");
    VoCopyFile(GetPath("original"), GetPath("copy"));
    EXPECT_EQ(ReadWholeFile(folder_ / "copy"), content);
    EXPECT_THROW(VoCopyFile(GetPath("missing"), GetPath("copy")), VoException);
    EXPECT_EQ(ReadWholeFile(folder_ / "copy"), content);
}

TEST_F(CopyFile, CopyingAFileOntoItselfChangesNothing) {
    WriteWholeFile(folder_ / "original", "sound");
    // Both names belong to the same file, so emptying the target before reading would destroy the
    // source too. Comparing the paths as text wouldn't reveal this.
    std::filesystem::create_hard_link(folder_ / "original", folder_ / "other name");
    VoCopyFile(GetPath("original"), GetPath("other name"));
    VoCopyFile(GetPath("original"), GetPath("./original"));
    EXPECT_EQ(ReadWholeFile(folder_ / "original"), "sound");
    // The link must survive, so the target may not be replaced by a new file.
    EXPECT_TRUE(std::filesystem::equivalent(folder_ / "original", folder_ / "other name"));
}
