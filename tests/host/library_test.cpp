#include "host/heap.h"
#include "host/library.h"

#include <gtest/gtest.h>

#include <dlfcn.h>

namespace {

const std::string kPath = VO_LIBRARY_PATH;

TEST(Library, LeavesNothingBehindHoweverOftenItIsLoaded) {
    const long blocks = VoHostHeap::GetLiveBlocks();
    for (int i = 0; i < 1000; ++i) {
        VoHostLibrary library(kPath);
        EXPECT_GT(VoHostHeap::GetLiveBlocks(), blocks);
    }
    EXPECT_EQ(VoHostHeap::GetLiveBlocks(), blocks);
    EXPECT_EQ(VoHostHeap::GetForeignBlocks(), 0);
    EXPECT_EQ(dlopen(kPath.c_str(), RTLD_NOW | RTLD_NOLOAD), nullptr) << "dlclose didn't unload it";
}

TEST(Library, AnswersServicesInAnyLetterCase) {
    VoHostLibrary library(kPath);
    EXPECT_EQ(library.GetModule().CallService("VOWINDOWSCREATESTYLE", nullptr), 0);
    EXPECT_EQ(library.GetModule().CallService("VoMakeCoffee", nullptr), -1);
}

TEST(Library, TellsWhatIsWrong) {
    EXPECT_THROW(VoHostLibrary("/nowhere.so"), VoException);
}

} // namespace
