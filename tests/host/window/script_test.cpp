#include "host/window/script.h"
#include "support/expect_error.h"
#include "support/gui_test.h"

struct ScriptTest : GuiTest {};

TEST_F(ScriptTest, SaysWhichLineItDoesntKnow) {
    std::istringstream lines("# A person's mistake\r\n\r\nklick\r\nclose");
    VoHostScript script(desktop, lines, "script");
    bool isFinished = false;
    script.SetFinish([&] { isFinished = true; });
    while (script.HandleNext()) {
    }
    EXPECT_FALSE(script.HandleNext());
    EXPECT_FALSE(isFinished) << "nothing is reported of it";
    ExpectError(
        [&] { script.ThrowFailure(); },
        "script:3: There is no command \"klick\", only click, close, doubleclick, hold, key, keydown, "
        "keyup, letgo, move, picture, press, release, resize, tree, type, wait, wheel.");
}
