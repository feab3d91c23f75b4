#include "audio/plugin/written_parameter.h"
#include "host/commands/settings.h"
#include "host/plugins.h"

#include <gtest/gtest.h>

TEST(ParameterTexts, AreReadBackByEveryPlugin) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    for (const VoPluginListing& listing : kVoPlugins) {
        const auto plugin = VoCreatePlugin(library, listing);
        for (const VoParameterDescriptor& parameter : plugin->GetParameters()) {
            if (!VoHoldsValue(parameter))
                continue;
            const VoWrittenParameter written(parameter);
            for (const double value : {parameter.GetValue(), written.GetMinimum(), written.GetMaximum()}) {
                const VoString shown = written.GetText(value);
                EXPECT_FALSE(shown.IsEmpty());
                EXPECT_EQ(written.GetText(written.Read(shown)).ToUTF8(), shown.ToUTF8())
                    << listing.shortName << " " << parameter.identifier.ToUTF8();
            }
            for (const char* typed : {"", "-", "something", "5 !3", "{0}"})
                EXPECT_FALSE(written.Understand(VoString::FromUTF8(typed)))
                    << typed << " for " << parameter.identifier.ToUTF8();
        }
    }
}

TEST(ParameterTexts, AreTakenFromWhatTheHostPrints) {
    constexpr VoCommand kCommand = {"", "PLUGIN", "", kVoSettingsOptions, nullptr};
    const VoHostLibrary library(VO_LIBRARY_PATH);
    for (const VoPluginListing& listing : kVoPlugins) {
        const auto plugin = VoCreatePlugin(library, listing);
        for (VoParameterDescriptor& parameter : plugin->GetParameters()) {
            if (!VoHoldsValue(parameter))
                continue;
            const VoWrittenParameter written(parameter);
            for (const double value : {written.GetMinimum(), parameter.GetInitial(), written.GetMaximum()}) {
                const std::string stored = VoGetStoredText(parameter, value);
                for (const auto& [option, text] :
                     {std::pair{"--set", stored}, {"--text", written.GetText(value).ToUTF8()}}) {
                    const std::string assignment = parameter.identifier.ToUTF8() + "=" + text;
                    const char* const arguments[] = {listing.shortName, option, assignment.c_str()};
                    testing::internal::CaptureStderr(); // where it says what was set
                    EXPECT_NO_THROW(VoApplySettings(*plugin, VoCommandLine(kCommand, arguments)))
                        << listing.shortName << " " << assignment;
                    testing::internal::GetCapturedStderr();
                }
                EXPECT_EQ(written.GetText(), written.GetText(value));
            }
            const std::string beyond = parameter.identifier.ToUTF8() + "=1e300";
            const char* const arguments[] = {listing.shortName, "--set", beyond.c_str()};
            EXPECT_THROW(VoApplySettings(*plugin, VoCommandLine(kCommand, arguments)), VoException);
        }
    }
}
