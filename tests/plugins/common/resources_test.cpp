/*
 * Checks the resources built into the program and the file that replaces them if they are absent.
 * The second test writes the built-in pack to a folder, so both ways must give the same icon.
 */
#include "data/resources/resource_pack.h"
#include "plugins/common/resources.h"
#include "tests/support/temporary_folder.h"

#include <gtest/gtest.h>

TEST(Resources, ContainIconsForAllFilterTypes) {
    for (const char* type : {"Peak", "LowShelf", "HighShelf", "LowPass", "HighPass", "BandPass", "Notch"}) {
        VoMemoryStream icon = VoGetGlobalResources().FindResource("eq" + VoString::FromLiteral(type)).Open();
        EXPECT_EQ(icon.GetSize(), 1708) << type;
        icon.Seek(12);
        // Each read moves on by two bytes, so the two numbers are at offsets 12 and 14.
        EXPECT_EQ(icon.ReadNumber<std::uint16_t>(), 26) << type;
        EXPECT_EQ(icon.ReadNumber<std::uint16_t>(), 16) << type;
    }
    EXPECT_EQ(VoGetResourcePack().size(), 12440U);
}

TEST(Resources, FallBackToTheFileNextToTheModule) {
    const VoTemporaryFolder folder;
    const VoString module = ToVoPath(folder / "Plugins.so");
    EXPECT_TRUE(VoLoadGlobalResources({}, module).IsEmpty());

    const auto pack = VoGetResourcePack();
    const std::string content(reinterpret_cast<const char*>(pack.data()), pack.size());
    // Only 500 of 12440 bytes: a truncated pack must count as no pack, not as a smaller one.
    WriteWholeFile(folder / "Plugins.vorf", content.substr(0, 500));
    EXPECT_TRUE(VoLoadGlobalResources({}, module).IsEmpty());
    WriteWholeFile(folder / "Plugins.vorf", content);
    EXPECT_EQ(VoLoadGlobalResources({}, module).FindResource("eqPeak").Open().GetSize(), 1708);
}
