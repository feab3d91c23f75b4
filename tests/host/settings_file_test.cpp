#include "host/settings_file.h"

#include "host/plugins.h"
#include "support/any_host.h"
#include "support/temporary_folder.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

namespace {

struct SettingsFile : testing::Test {
    SettingsFile() {
        VoInstallFailureListener([](const char* report) { warnings += report; });
    }
    ~SettingsFile() override { VoInstallFailureListener(nullptr); }

    static std::string Save(VoHostPlugin& plugin) {
        VoXMLItem settings("settings");
        plugin.Call(kVoSaveSettings, &settings);
        return ContentOf(settings);
    }
    /// Whether a new plug-in takes the document. It changes nothing where it doesn't.
    bool Accepts(const VoPluginListing& listing, const std::string& document) {
        const auto plugin = VoCreatePlugin(library, listing);
        const std::string before = Save(*plugin);
        WriteWholeFile(folder / "file.xml", document);
        try {
            VoLoadSettingsFile(*plugin, listing.GetName(), PathOf(folder / "file.xml"));
            return true;
        } catch (const VoException&) {
            EXPECT_EQ(Save(*plugin), before);
            return false;
        }
    }

    static inline std::string warnings;
    const VoTemporaryFolder folder;
    const VoHostLibrary library{VO_LIBRARY_PATH};
};

} // namespace

TEST_F(SettingsFile, TakesWhatEveryPluginHasSavedWhateverItsRoot) {
    std::mt19937 random(3);
    for (const VoPluginListing& listing : kVoPlugins) {
        SCOPED_TRACE(listing.shortName);
        const auto plugin = VoCreatePlugin(library, listing);
        const std::string initial = Save(*plugin);
        MeddleWithParameters(*plugin, random);
        EXPECT_TRUE(Accepts(listing, Save(*plugin)));
        EXPECT_TRUE(Accepts(listing, "<settings/>"));
        EXPECT_TRUE(Accepts(listing, "<Preset plugin=\"" + listing.GetName().ToUTF8() + "\"/>"));

        // Any part alone will do, and all that it says may be what a new plug-in has.
        const VoXMLItem settings = ItemOf(initial);
        for (const VoAttribute& attribute : settings.GetAttributes()) {
            VoXMLItem part("Preset");
            part.SetAttribute(attribute.name, attribute.value);
            EXPECT_TRUE(Accepts(listing, ContentOf(part))) << attribute.name.ToUTF8();
        }
        for (const VoXMLItem* item : settings.GetSubItems())
            EXPECT_TRUE(Accepts(listing, "<Preset>" + ContentOf(*item) + "</Preset>"))
                << item->GetName().ToUTF8();
        EXPECT_EQ(std::exchange(warnings, {}), "");
    }
}

TEST_F(SettingsFile, TakesOldSettings) {
    const std::pair<const char*, const char*> cases[] = {
        {"Tremolo", R"(<settings shape="5"/>)"},
        {"BandPass", R"(<settings parameterhighres="0.5"/>)"},
        {"Equalizer", R"(<Preset parameterhighfreq="3" parameterhighgain="6"/>)"},
        {"MultiSampler", R"(<settings volume0="1"/>)"},
        {"Synthesizer4NN", R"(<settings envelope1volume="1"/>)"},
        {"Tremolo", R"(<settings parameterdepth="0.5" parameterrate="1"/>)"}, // those of an autopan
    };
    for (const auto& [plugin, document] : cases)
        EXPECT_TRUE(Accepts(VoFindPlugin(plugin), document)) << document;
    EXPECT_EQ(std::exchange(warnings, {}), "");
}

TEST_F(SettingsFile, TellsNamesThatMeanNothing) {
    const std::pair<const char*, const char*> cases[] = {
        {R"(<settings delay="0.35" parameterfeedback="0.4"/>)", "VoDelay: delay."},
        {R"(<settings parameterdepth="0.5" parameterrate="1"/>)", "VoDelay: parameterdepth, parameterrate."},
    };
    for (const auto& [document, warning] : cases) {
        EXPECT_TRUE(Accepts(VoFindPlugin("Delay"), document));
        EXPECT_NE(std::exchange(warnings, {}).find(warning), std::string::npos);
    }
}

TEST_F(SettingsFile, RefusesWhatHasNothingForThePlugin) {
    for (const char* document :
         {"<html/>", "<html lang=\"en\"><head/><body/></html>",
          "<vowindow name=\"main\" caption=\"Hello\"><vobutton name=\"ok\"/></vowindow>"})
        for (const VoPluginListing& listing : kVoPlugins)
            EXPECT_FALSE(Accepts(listing, document)) << listing.shortName << " " << document;
}
