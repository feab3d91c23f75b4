#include "host/look/host_style.h"
#include "support/environment.h"
#include "support/gui_test.h"
#include "support/random_window.h"
#include "support/temporary_folder.h"

// What ends, opens or moves at any time leaves nothing behind that is used later. The sanitizers watch.
TEST_F(GuiTest, ControlsSurviveWhateverIsDoneToThem) {
    const VoTemporaryFolder folder;
    const VoEnvironmentVariable config("XDG_CONFIG_HOME", folder.GetPath());
    for (std::uint32_t seed = 0; seed < 12; ++seed) {
        SCOPED_TRACE(seed);
        if (seed % 4 == 3)
            windows.SetDefaultStyle(std::make_unique<VoHostStyle>(1));
        RandomPerson person(windows, Choices(seed, 1500));
        person.Run();
        if (seed % 4 == 3)
            desktop.TakePicture(desktop.GetShownRect());
    }
}
