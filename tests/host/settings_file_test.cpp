/*
 * Checks which XML documents a plug-in accepts as settings and which warnings it raises. Each
 * document goes through a real file into a newly created plug-in, so one case can't influence the
 * settings of the next. Warnings arrive through a listener that appends them to a static string,
 * and tests take them with std::exchange, which also empties the string for the next case.
 */
#include "host/settings_file.h"

#include "host/plugins.h"
#include "support/random_host.h"
#include "support/temporary_folder.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

namespace {

struct SettingsFile : testing::Test {
    SettingsFile() {
        // The lambda captures nothing; it reaches `warnings` only because that member is static.
        VoInstallFailureListener([](const char* report) { warnings += report; });
    }
    ~SettingsFile() override { VoInstallFailureListener(nullptr); }

    static std::string Save(VoHostPlugin& plugin) {
        VoXMLItem settings("settings");
        plugin.Call(kVoSaveSettings, &settings);
        return FormatXML(settings);
    }
    /// Loads the document into a new plug-in. Returns the plug-in's settings, or nothing if it can't load the
    /// document. Then its settings must stay unchanged.
    std::optional<std::string> TryLoad(const VoPluginDescriptor& descriptor, const std::string& document) {
        const auto plugin = VoCreatePlugin(library, descriptor);
        // Kept so that a rejected document can be shown to have changed nothing.
        const std::string before = Save(*plugin);
        WriteWholeFile(folder / "file.xml", document);
        try {
            VoLoadSettingsFile(*plugin, descriptor.GetName(), ToVoPath(folder / "file.xml"));
            return Save(*plugin);
        } catch (const VoException&) {
            EXPECT_EQ(Save(*plugin), before);
            return std::nullopt;
        }
    }

    // Shared by all tests of the process, so a test that causes warnings must empty it.
    static inline std::string warnings;
    const VoTemporaryFolder folder;
    const VoHostLibrary library{VO_LIBRARY_PATH};
};

} // namespace

TEST_F(SettingsFile, LoadsSavedSettingsWithAnyRootElement) {
    // The fixed seed repeats the same values in every run. One generator serves all plug-ins, so
    // the values also depend on their order.
    std::mt19937 random(3);
    for (const VoPluginDescriptor& descriptor : kVoPlugins) {
        SCOPED_TRACE(descriptor.shortName);
        const auto plugin = VoCreatePlugin(library, descriptor);
        const std::string initial = Save(*plugin);
        RandomizeParameters(*plugin, random);
        const std::string saved = Save(*plugin);
        // TryLoad uses another instance than `plugin`, so the texts can match only if the values
        // passed through the file.
        EXPECT_EQ(TryLoad(descriptor, saved), saved);
        // An optional is true if it has a value, so this checks acceptance, not the settings.
        EXPECT_TRUE(TryLoad(descriptor, "<settings/>"));
        EXPECT_TRUE(TryLoad(descriptor, "<Preset plugin=\"" + descriptor.GetName().ToUTF8() + "\"/>"));

        // A document with a single attribute or sub-item must be accepted, even if it contains only initial
        // values.
        const VoXMLItem settings = ParseXML(initial);
        for (const VoAttribute& attribute : settings.GetAttributes()) {
            VoXMLItem partialSettings("Preset");
            partialSettings.SetAttribute(attribute.name, attribute.value);
            EXPECT_TRUE(TryLoad(descriptor, FormatXML(partialSettings))) << attribute.name.ToUTF8();
        }
        for (const VoXMLItem* item : settings.GetSubItems())
            EXPECT_TRUE(TryLoad(descriptor, "<Preset>" + FormatXML(*item) + "</Preset>"))
                << item->GetName().ToUTF8();
        // Checked once per plug-in, while SCOPED_TRACE still names the one that caused a warning.
        EXPECT_EQ(std::exchange(warnings, {}), "");
    }
}

TEST_F(SettingsFile, LoadsSettingsOfEarlierVersions) {
    const std::pair<const char*, const char*> cases[] = {
        {"Tremolo", R"(<settings shape="2"/>)"},
        {"BandPass", R"(<settings parameterhighres="0.3"/>)"},
        {"Equalizer", R"(<Preset parameterhighfreq="3" parameterhighgain="6"/>)"},
        {"MultiSampler", R"(<settings volume0="1"/>)"},
        {"Synthesizer4NN", R"(<settings envelope1volume="0.5"/>)"},
        {"Tremolo", R"(<settings parameterdepth="0.5" parameterrate="1"/>)"}, // saved by Autopan
    };
    // Comparing with an empty document shows that the old name has an effect and isn't merely
    // tolerated. Each value must therefore differ from the initial one. value() throws if the
    // document was rejected; without it, an empty optional would count as different and pass.
    for (const auto& [plugin, document] : cases)
        EXPECT_NE(TryLoad(VoFindPlugin(plugin), document).value(),
                  TryLoad(VoFindPlugin(plugin), "<settings/>"))
            << document;
    EXPECT_EQ(std::exchange(warnings, {}), "");
}

TEST_F(SettingsFile, WarnsAboutUnknownNamesDecimalCommasAndUnits) {
    // The first expected text ends right after `delay`, so the known `parameterfeedback` must not
    // be listed. The second shows that one report joins several names.
    const std::pair<const char*, const char*> cases[] = {
        {R"(<settings delay="0.35" parameterfeedback="0.4"/>)", "VoDelay: delay."},
        {R"(<settings parameterdepth="0.5" parameterrate="1"/>)", "VoDelay: parameterdepth, parameterrate."},
        {R"(<settings parameterdelay="0,2"/>)", "parameterdelay=\"0,2\". Use a plain number"},
        {R"(<settings parameterdelay="350 ms"/>)",
         "parameterdelay=\"350 ms\". Use a plain number with a decimal point, as in saved settings."},
    };
    for (const auto& [document, warning] : cases) {
        // A warning doesn't reject the document.
        EXPECT_TRUE(TryLoad(VoFindPlugin("Delay"), document));
        EXPECT_NE(std::exchange(warnings, {}).find(warning), std::string::npos);
    }
}

TEST_F(SettingsFile, RejectsOtherDocuments) {
    // The last document has attributes and a sub-item, as settings do, but none that a plug-in
    // knows.
    for (const char* document :
         {"<html/>", "<html lang=\"en\"><head/><body/></html>",
          "<vowindow name=\"main\" caption=\"Hello\"><vobutton name=\"ok\"/></vowindow>"})
        for (const VoPluginDescriptor& descriptor : kVoPlugins)
            EXPECT_FALSE(TryLoad(descriptor, document)) << descriptor.shortName << " " << document;
}
