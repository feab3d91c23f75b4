#include "platform/module_path.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <unistd.h>

TEST(ModulePath, IsThatOfTheProgram) {
    EXPECT_EQ(VoGetOwnModulePath(), std::filesystem::canonical("/proc/self/exe"));
}

// As the shell calls a program that it found by its name.
TEST(ModulePathDeathTest, DoesntDependOnWhatTheProgramWasCalled) {
    const auto callAgain = [] {
        ::execl("/proc/self/exe", "anything", "--gtest_filter=ModulePath.*", nullptr);
        std::_Exit(1);
    };
    EXPECT_EXIT(callAgain(), testing::ExitedWithCode(0), "");
}
