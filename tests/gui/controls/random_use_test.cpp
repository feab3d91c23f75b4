#include "host/look/host_style.h"
#include "support/environment.h"
#include "support/gui_test.h"
#include "support/random_window.h"
#include "support/temporary_folder.h"

// Creates, moves and destroys controls at random times. The sanitizers report a control that is used after it
// was destroyed.
TEST_F(GuiTest, ControlsSurviveRandomUse) {
    const VoTemporaryFolder folder;
    const VoEnvironmentVariable config("XDG_CONFIG_HOME", folder.GetPath());
    for (std::uint32_t seed = 0; seed < 12; ++seed) {
        SCOPED_TRACE(seed);
        if (seed % 4 == 3)
            windows.SetDefaultStyle(std::make_unique<VoHostStyle>(1));
        RandomUser randomUser(windows, RandomChoices(seed, 1500));
        randomUser.Run();
        if (seed % 4 == 3)
            desktop.TakeScreenshot(desktop.GetVisibleWindowBounds());
    }
}
