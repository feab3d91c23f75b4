#include "core/clipboard/clipboard.h"
#include "host/window/script.h"
#include "support/expect_error.h"
#include "support/gui_test.h"
#include "support/temporary_folder.h"

namespace {

struct ScriptTest : GuiTest {
    void Run(const std::string& lines) {
        std::istringstream stream(lines);
        VoHostScript script(desktop, stream, "script");
        while (script.HandleNext())
            ;
        script.ThrowFailure();
    }
};

} // namespace

TEST_F(ScriptTest, PutsFilesOnTheClipboardAndWritesOutWhatWasCopied) {
    const VoTemporaryFolder folder;
    const std::string given = folder / "given file", taken = folder / "taken file";
    WriteWholeFile(given, "<sine/>");
    Run("clipboard vomixersource " + given + "\ncopied vomixersource " + taken);
    EXPECT_EQ(ReadWholeFile(taken), "<sine/>");

    VoClipboard::SetText("other");
    ExpectError([&] { Run("copied vomixersource " + taken); }, "script:1: No data present in clipboard. ");
    EXPECT_EQ(ReadWholeFile(taken), "<sine/>");
}

TEST_F(ScriptTest, EndsWhereALineDoesnt) {
    Run("# short\n\n#" + std::string(1000, '!'));
    ExpectError([&] { Run("\n#" + std::string(2 << 20, '!')); },
                "script:2: This is no script: the line doesn't end.");
}
