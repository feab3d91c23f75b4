#include "core/text/formatter.h"
#include "host/commands/commands.h"
#include "host/session.h"
#include "host/table.h"

namespace {

VoString GetDisplayText(VoParameterDescriptor& parameter) {
    if (parameter.text)
        return parameter.text(parameter, {});
    switch (parameter.kind) {
    case VoParameterKind::kReal:
        return VoFormat(parameter.format, parameter.GetReal());
    case VoParameterKind::kInteger:
        return VoFormat(parameter.format, parameter.GetInteger());
    case VoParameterKind::kChoice:
        return VoString::FromLiteral(parameter.values.choice.names[parameter.GetLimitedInteger()]);
    default:
        return parameter.IsOn() ? VoString("on") : VoString("off");
    }
}

/// Minimum, initial, maximum and current value.
std::vector<std::string> GetValues(const VoParameterDescriptor& parameter) {
    const auto real = [](double value) { return VoString::FromDouble(value).ToUTF8(); };
    const VoParameterValues& values = parameter.values;
    switch (parameter.kind) {
    case VoParameterKind::kReal:
        return {real(values.real.minimum), real(values.real.initial), real(values.real.maximum),
                real(parameter.GetReal())};
    case VoParameterKind::kInteger:
        return {std::to_string(values.integer.minimum), std::to_string(values.integer.initial),
                std::to_string(values.integer.maximum), std::to_string(parameter.GetInteger())};
    case VoParameterKind::kChoice:
        return {"0", std::to_string(values.choice.initial), std::to_string(values.choice.count - 1),
                std::to_string(parameter.GetInteger())};
    default:
        return {"0", std::to_string(values.onOff.initial), "1", std::to_string(parameter.GetInteger())};
    }
}

void ShowPlugin(const VoCommandLine& line) {
    const VoPluginListing& listing = VoFindPlugin(line.GetArguments()[0]);
    const VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    const auto plugin = VoCreatePlugin(library, listing);
    VoTextTable table;
    for (VoParameterDescriptor& parameter : plugin->GetParameters()) {
        if (!VoHoldsValue(parameter))
            continue;
        std::vector<std::string> row{parameter.identifier.ToUTF8(), parameter.caption.ToUTF8()};
        std::ranges::move(GetValues(parameter), std::back_inserter(row));
        row.push_back(GetDisplayText(parameter).ToUTF8());
        table.AddRow(std::move(row));
    }
    table.Print();
}

} // namespace

const VoCommand kVoInfoCommand = {
    "info",
    "PLUGIN",
    "its parameters: identifier, caption, minimum, default, maximum, current value, text",
    {},
    ShowPlugin};
