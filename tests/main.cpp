#include "support/environment.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

/// Tests neither read nor change the settings of whoever runs them.
int main(int argumentCount, char** arguments) {
    testing::InitGoogleTest(&argumentCount, arguments);
    const VoTemporaryFolder folder;
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder / "data");
    const VoEnvironmentVariable settings("XDG_CONFIG_HOME", folder / "settings");
    return RUN_ALL_TESTS();
}
