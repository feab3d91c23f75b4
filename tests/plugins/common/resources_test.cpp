#include "core/stream/file_stream.h"
#include "data/resources/resource_pack.h"
#include "plugins/common/resources.h"

#include <gtest/gtest.h>

#include <filesystem>

TEST(Resources, HoldAnIconForEveryFilterTypeOfTheEqualizer) {
    for (const char* type : {"Peak", "LowShelf", "HighShelf", "LowPass", "HighPass", "BandPass", "Notch"}) {
        VoMemoryStream icon = VoGetResources().FindResource("eq" + VoString::FromLiteral(type)).Open();
        EXPECT_EQ(icon.GetSize(), 1708) << type;
        icon.Seek(12);
        EXPECT_EQ(icon.ReadNumber<std::uint16_t>(), 26) << type;
        EXPECT_EQ(icon.ReadNumber<std::uint16_t>(), 16) << type;
    }
    EXPECT_EQ(VoGetResourcePack().size(), 12440U);
}

TEST(Resources, ComeFromTheFileBesideTheModuleWhenThePackHasNone) {
    const std::string folder = testing::TempDir() + "resources_test/";
    std::filesystem::create_directory(folder);
    const VoString module = VoString::FromUTF8(folder + "Plugins.so");
    EXPECT_TRUE(VoLoadResources({}, module).IsEmpty());

    VoFileStream file(VoString::FromUTF8(folder + "Plugins.vorf"), VoOpenMode::kCreate);
    file.Write(VoGetResourcePack());
    file.Close();
    EXPECT_EQ(VoLoadResources({}, module).FindResource("eqPeak").Open().GetSize(), 1708);
    std::filesystem::remove_all(folder);
}
