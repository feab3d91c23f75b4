#include "audio/plugin/written_parameter.h"
#include "host/session.h"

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
