#include "support/environment.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

/// Runs all tests with temporary folders for data and settings, so that they don't use those of the current
/// user.
int main(int argumentCount, char** arguments) {
    testing::InitGoogleTest(&argumentCount, arguments);
    const VoTemporaryFolder folder;
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder / "data");
    const VoEnvironmentVariable settings("XDG_CONFIG_HOME", folder / "settings");
    return RUN_ALL_TESTS();
}
