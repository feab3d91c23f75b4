#include "plugins/plugin_table.h"
#include "support/allocation_counter.h"
#include "support/any_host.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

// Settings that can't be loaded, for whatever reason, change nothing.

namespace {

std::string Save(VoHostPlugin& plugin) {
    VoXMLItem settings("settings");
    plugin.Call(kVoSaveSettings, &settings);
    return ContentOf(settings);
}

/// Whether the plug-in took the settings with only so many blocks of memory left.
bool LoadWithin(long blocks, VoHostPlugin& plugin, VoXMLItem& settings) {
    VoServiceArgs args(&settings);
    const VoAllocationLimit limit(blocks);
    try {
        plugin.CallWith(12, std::move(args));
        return true;
    } catch (...) { // there may be no memory for a good one
        return false;
    }
}

class AnyPlugin : public testing::TestWithParam<VoPluginListing> {};

TEST_P(AnyPlugin, LoadsAllOrNothing) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    const VoPluginEntryFunction entry = library.FindEntry(GetParam().GetEntryFunction().ToUTF8());
    VoHostPlugin plugin(entry), other(entry);
    const std::string before = Save(plugin);
    std::string expected = before;
    VoXMLItem settings = ItemOf(before);
    std::mt19937 random(5);
    while (expected == before) {
        for (int i = 0; i < 20; ++i)
            MeddleWithSettings(settings, random);
        if (LoadWithin(-1, other, settings))
            expected = Save(other);
    }

    long blocks = 0;
    while (!LoadWithin(blocks, plugin, settings)) {
        ASSERT_EQ(Save(plugin), before) << "after " << blocks << " blocks";
        blocks += 1 + blocks / 50;
    }
    EXPECT_EQ(Save(plugin), expected);
}

INSTANTIATE_TEST_SUITE_P(All, AnyPlugin, testing::ValuesIn(kVoPlugins),
                         [](const auto& test) { return std::string(test.param.shortName); });

} // namespace
