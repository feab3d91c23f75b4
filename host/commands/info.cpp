#include "audio/plugin/written_parameter.h"
#include "host/commands/commands.h"
#include "host/commands/settings.h"
#include "host/commands/table.h"
#include "host/plugins.h"

namespace {

/// The words of a help text, without its mark-up.
std::string GetPlainText(const VoString& help) {
    std::string text;
    bool isInTag = false;
    for (const char letter : help.ToUTF8()) {
        isInTag |= letter == '<';
        if (!isInTag)
            text += letter;
        isInTag &= letter != '>';
    }
    return text;
}

std::string GetChoices(const VoParameterDescriptor& parameter) {
    std::string names;
    for (int i = 0; parameter.kind == VoParameterKind::kChoice && i < parameter.values.choice.count; ++i)
        names += std::string(i == 0 ? "" : ", ") + parameter.values.choice.names[i];
    return names;
}

void ShowPlugin(const VoCommandLine& line) {
    const VoPluginListing& listing = VoFindPlugin(line.GetArguments()[0]);
    const VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    const auto plugin = VoCreatePlugin(library, listing);
    if (std::ranges::none_of(plugin->GetParameters(), VoHoldsValue)) {
        std::printf("%s is set in its panel: %s panel %s\n", listing.GetName().ToUTF8().c_str(),
                    VoGetProgramName().ToUTF8().c_str(), listing.shortName);
        return;
    }
    VoTextTable table;
    for (VoParameterDescriptor& parameter : plugin->GetParameters()) {
        if (parameter.kind == VoParameterKind::kHeading)
            table.AddTitle(parameter.caption.ToUTF8());
        if (!VoHoldsValue(parameter))
            continue;
        const VoWrittenParameter written(parameter);
        const auto number = [&](double value) { return VoGetStoredText(parameter, value); };
        table.AddRow(
            {parameter.identifier.ToUTF8(), parameter.caption.ToUTF8(), number(written.GetMinimum()),
             number(parameter.GetInitial()), number(written.GetMaximum()), number(parameter.GetValue()),
             written.GetText().ToUTF8()},
            {GetChoices(parameter), plugin->FindHeading(parameter).ToUTF8(), GetPlainText(parameter.help)});
    }
    table.Print();
}

} // namespace

const VoCommand kVoInfoCommand = {"info",
                                  "PLUGIN",
                                  "its parameters: identifier, caption, minimum, default, maximum, current "
                                  "value and its text; then choices, "
                                  "heading and help",
                                  {},
                                  ShowPlugin};
