#include "plugins/plugin_table.h"
#include "support/allocation_counter.h"
#include "support/random_host.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

// Tests that a plug-in stays unchanged if its settings can't be loaded.

namespace {

std::string Save(VoHostPlugin& plugin) {
    VoXMLItem settings("settings");
    plugin.Call(kVoSaveSettings, &settings);
    return FormatXML(settings);
}

/// Returns whether the plug-in can load the settings with at most `blocks` allocations. -1 means no limit.
bool LoadWithin(long blocks, VoHostPlugin& plugin, VoXMLItem& settings) {
    VoServiceArgs args(&settings);
    const VoAllocationLimit limit(blocks);
    try {
        plugin.CallWithArgs(12, std::move(args));
        return true;
    } catch (...) { // without memory, the exception may have any type
        return false;
    }
}

class AnyPlugin : public testing::TestWithParam<VoPluginDescriptor> {};

TEST_P(AnyPlugin, LoadsSettingsCompletelyOrNotAtAll) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    const VoPluginEntryFunction entry = library.FindEntryFunction(GetParam().GetEntryFunctionName().ToUTF8());
    VoHostPlugin plugin(entry), other(entry);
    const std::string before = Save(plugin);
    std::string expected = before;
    VoXMLItem settings = ParseXML(before);
    std::mt19937 random(5);
    while (expected == before) {
        for (int i = 0; i < 20; ++i)
            RandomizeSettings(settings, random);
        if (LoadWithin(-1, other, settings))
            expected = Save(other);
    }

    long blocks = 0;
    while (!LoadWithin(blocks, plugin, settings)) {
        ASSERT_EQ(Save(plugin), before) << "with " << blocks << " allocations";
        blocks += 1 + blocks / 50;
    }
    EXPECT_EQ(Save(plugin), expected);
}

INSTANTIATE_TEST_SUITE_P(All, AnyPlugin, testing::ValuesIn(kVoPlugins),
                         [](const auto& test) { return std::string(test.param.shortName); });

} // namespace
