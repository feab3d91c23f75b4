/*
 * Runs a script with an unknown command and checks how the failure ends it and is reported.
 */
#include "host/window/script.h"
#include "support/expect_error.h"
#include "support/gui_test.h"

struct ScriptTest : GuiTest {};

TEST_F(ScriptTest, ReportsTheLineOfAnUnknownCommand) {
    std::istringstream lines("\xEF\xBB\xBF# A typing mistake\r\n\r\nklick\r\nclose");
    VoHostScript script(desktop, lines, "script");
    bool isFinished = false;
    script.SetFinishHandler([&] { isFinished = true; });
    while (script.HandleNextInput()) {
    }
    EXPECT_FALSE(script.HandleNextInput());
    EXPECT_FALSE(isFinished) << "the finish handler must not be called after an error";
    ExpectError(
        [&] { script.ThrowIfFailed(); },
        "script:3: There is no command \"klick\", only click, close, doubleclick, hold, key, keydown, "
        "keyup, letgo, move, picture, press, release, resize, tree, type, wait, wheel.");
}
