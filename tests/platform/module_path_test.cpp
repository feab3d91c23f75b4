#include "platform/module_path.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <unistd.h>

TEST(ModulePath, ReturnsThePathOfTheProgram) {
    EXPECT_EQ(VoGetOwnModulePath(), std::filesystem::canonical("/proc/self/exe"));
}

// `argv[0]` may not be the path of the program. For example, a shell that has found the program in `PATH`
// only passes its name.
TEST(ModulePathDeathTest, DoesntDependOnTheFirstArgument) {
    const auto callAgain = [] {
        ::execl("/proc/self/exe", "anything", "--gtest_filter=ModulePath.*", nullptr);
        std::_Exit(1);
    };
    EXPECT_EXIT(callAgain(), testing::ExitedWithCode(0), "");
}
