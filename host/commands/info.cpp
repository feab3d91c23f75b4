/*
 * Creates the plug-in that the first argument names and prints a table row for each settable
 * parameter. The plug-in is created from the library, so the library comes first and outlives it.
 * Minimum, default, maximum and value go through the same conversion for stored numbers, while the
 * "Shown as" column takes its text from the formatter.
 */
#include "audio/plugin/parameter_formatter.h"
#include "host/commands/commands.h"
#include "host/commands/help.h"
#include "host/commands/settings.h"
#include "host/commands/table.h"
#include "host/plugins.h"

namespace {

/// Returns a help text without its tags, such as "<name>".
std::string RemoveTags(const VoString& help) {
    std::string text;
    bool isInTag = false;
    for (const char character : help.ToUTF8()) {
        // The flag is set before the test and cleared after it, so both brackets are dropped with
        // the tag: "a <b>c" becomes "a c". A "<" that no ">" follows drops the rest of the text.
        isInTag |= character == '<';
        if (!isInTag)
            text += character;
        isInTag &= character != '>';
    }
    return text;
}

std::string FormatChoices(const VoParameterDescriptor& parameter) {
    std::string names;
    // The kind is tested before `values.choice` is read, so a parameter of another kind gives an
    // empty string.
    for (int i = 0; parameter.kind == VoParameterKind::kChoice && i < parameter.values.choice.count; ++i)
        names += std::string(i == 0 ? "" : ", ") + parameter.values.choice.names[i];
    return names;
}

void PrintParameters(const VoCommandLine& commandLine) {
    const VoPluginDescriptor& descriptor = VoFindPlugin(commandLine.GetArguments()[0]);
    const VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    const auto plugin = VoCreatePlugin(library, descriptor);
    // With nothing to list, the user gets a hint that names the panel command instead of an empty
    // table.
    if (std::ranges::none_of(plugin->GetParameters(), VoIsSettable)) {
        std::printf("%s is set in its panel: %s panel %s\n", descriptor.GetName().ToUTF8().c_str(),
                    VoGetProgramName().ToUTF8().c_str(), descriptor.shortName);
        return;
    }
    VoTextTable table({"ID", "Name", "Minimum", "Default", "Maximum", "Value", "Shown as"});
    for (VoParameterDescriptor& parameter : plugin->GetParameters()) {
        // A heading adds its title before the filter below, so it doesn't need to be settable
        // itself.
        if (parameter.kind == VoParameterKind::kHeading)
            table.AddSectionTitle(parameter.caption.ToUTF8());
        if (!VoIsSettable(parameter))
            continue;
        const VoParameterFormatter formatter(parameter);
        const auto formatValue = [&](double value) { return VoFormatStoredValue(parameter, value); };
        // The first list fills the seven titled columns. The second holds the three further fields
        // that the command's description names for pipes and files: choices, section and
        // description.
        table.AddRow({parameter.identifier.ToUTF8(), parameter.caption.ToUTF8(),
                      formatValue(formatter.GetMinimum()), formatValue(parameter.GetInitialValue()),
                      formatValue(formatter.GetMaximum()), formatValue(parameter.GetValue()),
                      formatter.GetText().ToUTF8()},
                     {FormatChoices(parameter), plugin->FindHeadingCaption(parameter).ToUTF8(),
                      RemoveTags(parameter.help)});
    }
    table.Print();
}

} // namespace

const VoCommand kVoInfoCommand = {
    .name = "info",
    .argumentNames = "PLUGIN",
    .summary = "lists the parameters of a plug-in",
    .description =
        "Lists the parameters of a plug-in. The last column shows the value as a text, as the option "
        "--text of other commands accepts it. Minimum, Default, Maximum and Value are the numbers that "
        "the plug-in stores, and that the option --set accepts. Frequencies are stored as logarithms: 3 "
        "is 1000 Hz. If the output goes to a pipe or a file, each parameter is one line with these "
        "fields, separated by tabs: ID, name, minimum, default, maximum, value, value as shown, choices, "
        "section and description.",
    .run = PrintParameters,
};
