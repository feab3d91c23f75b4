/*
 * Checks that values of settable parameters survive the way into text and back, for each plug-in
 * in the table. The first test uses the formatter alone. The second sends the texts through the
 * command line options, once as a stored value and once as the displayed text. Both include the
 * two ends of the range.
 */
#include "audio/plugin/parameter_formatter.h"
#include "host/commands/settings.h"
#include "host/plugins.h"

#include <gtest/gtest.h>

TEST(ParameterTexts, CanBeParsedByEveryPlugin) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    for (const VoPluginDescriptor& descriptor : kVoPlugins) {
        const auto plugin = VoCreatePlugin(library, descriptor);
        for (const VoParameterDescriptor& parameter : plugin->GetParameters()) {
            if (!VoIsSettable(parameter))
                continue;
            const VoParameterFormatter formatter(parameter);
            for (const double value :
                 {parameter.GetValue(), formatter.GetMinimum(), formatter.GetMaximum()}) {
                const VoString shown = formatter.GetText(value);
                EXPECT_FALSE(shown.IsEmpty());
                // Compares texts instead of numbers, because a text may be rounded. If 0.333 is
                // shown as 33%, parsing gives 0.33, which is another number with the same text.
                EXPECT_EQ(formatter.GetText(formatter.Parse(shown)).ToUTF8(), shown.ToUTF8())
                    << descriptor.shortName << " " << parameter.identifier.ToUTF8();
            }
            // One of these begins with a valid number, so a parser that stops at the first odd
            // character would wrongly accept it.
            for (const char* typed : {"", "-", "something", "5 !3", "{0}"})
                EXPECT_FALSE(formatter.TryParse(VoString::FromUTF8(typed)))
                    << typed << " for " << parameter.identifier.ToUTF8();
        }
    }
}

TEST(ParameterTexts, CanBeUsedOnTheCommandLine) {
    constexpr VoCommand kCommand = {
        .name = "",
        .argumentNames = "PLUGIN",
        .summary = "",
        .description = "",
        .options = kVoSettingsOptions,
        .run = nullptr,
    };
    const VoHostLibrary library(VO_LIBRARY_PATH);
    for (const VoPluginDescriptor& descriptor : kVoPlugins) {
        const auto plugin = VoCreatePlugin(library, descriptor);
        for (VoParameterDescriptor& parameter : plugin->GetParameters()) {
            if (!VoIsSettable(parameter))
                continue;
            const VoParameterFormatter formatter(parameter);
            for (const double value :
                 {formatter.GetMinimum(), parameter.GetInitialValue(), formatter.GetMaximum()}) {
                const std::string stored = VoFormatStoredValue(parameter, value);
                for (const auto& [option, text] :
                     {std::pair{"--set", stored}, {"--text", formatter.GetText(value).ToUTF8()}}) {
                    const std::string assignment = parameter.identifier.ToUTF8() + "=" + text;
                    const char* const arguments[] = {descriptor.shortName, option, assignment.c_str()};
                    // Moves the parameter to the mirror image of the value, so that an option
                    // without effect is noticed. In a range from 0 to 10, the value 10 is preceded
                    // by 0. Only the exact middle is its own mirror image.
                    parameter.SetValue(formatter.GetMinimum() + formatter.GetMaximum() - value);
                    testing::internal::CaptureStderr(); // hides the messages about the new values
                    EXPECT_NO_THROW(VoApplySettings(*plugin, VoCommandLine(kCommand, arguments)))
                        << descriptor.shortName << " " << assignment;
                    // Must run before the next round, because GoogleTest allows only one capture
                    // of this stream at a time.
                    testing::internal::GetCapturedStderr();
                    EXPECT_EQ(formatter.GetText(), formatter.GetText(value));
                }
            }
            // This is a valid finite number, so the error must come from the check of the range,
            // and the value must not be clamped silently.
            const std::string beyond = parameter.identifier.ToUTF8() + "=1e300";
            const char* const arguments[] = {descriptor.shortName, "--set", beyond.c_str()};
            EXPECT_THROW(VoApplySettings(*plugin, VoCommandLine(kCommand, arguments)), VoException);
        }
    }
}
