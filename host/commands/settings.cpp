#include "host/commands/settings.h"

#include "audio/plugin/written_parameter.h"
#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "data/xml/item.h"
#include "host/session.h"

#include <algorithm>
#include <cstdio>

namespace {

VoParameterDescriptor& GetParameter(VoHostPlugin& plugin, const VoCommandLine& line,
                                    const std::string& identifier) {
    VoParameterDescriptor* parameter = plugin.FindParameter(VoString::FromUTF8(identifier));
    if (!parameter || !VoHoldsValue(*parameter))
        VoThrow(VoFormat("The plug-in has no parameter \"{0}\": \"{1} info {2}\" names them.",
                         VoString::FromUTF8(identifier), VoGetProgramName(),
                         VoString::FromUTF8(line.GetArguments()[0])));
    return *parameter;
}

/// Sets a parameter from "delay=350 ms" and answers it.
const VoParameterDescriptor& Assign(VoHostPlugin& plugin, const VoCommandLine& line,
                                    const std::string& option, const std::string& value) {
    const std::size_t sign = value.find('=');
    if (sign == std::string::npos)
        VoThrow(VoFormat("{0} wants an identifier, \"=\" and a value, not \"{1}\".",
                         VoString::FromUTF8(option), VoString::FromUTF8(value)));
    const std::string text = value.substr(sign + 1);
    VoParameterDescriptor& parameter = GetParameter(plugin, line, value.substr(0, sign));
    parameter.SetValue(option == "--set" ? VoCommandLine::ParseNumber(option, text, -1e300, 1e300)
                                         : VoWrittenParameter(parameter).Read(VoString::FromUTF8(text)));
    return parameter;
}

} // namespace

void VoApplySettings(VoHostPlugin& plugin, const VoCommandLine& line) {
    if (const std::string* file = line.Find("--load")) {
        VoXMLItem settings;
        settings.LoadFromFile(VoString::FromUTF8(*file));
        plugin.Call(12, &settings);
    }
    std::vector<const VoParameterDescriptor*> changed;
    for (const auto& [option, value] : line.GetOptions())
        if (option == "--set" || option == "--text")
            changed.push_back(&Assign(plugin, line, option, value));
    plugin.Call(4, 0);

    // Beside the sound, which may go to the standard output.
    std::ranges::sort(changed);
    changed.erase(std::unique(changed.begin(), changed.end()), changed.end());
    for (const VoParameterDescriptor* parameter : changed) {
        const VoString heading = plugin.FindHeading(*parameter);
        std::fprintf(stderr, "%s%s%s %s\n", heading.ToUTF8().c_str(), heading.IsEmpty() ? "" : ": ",
                     parameter->caption.ToUTF8().c_str(),
                     VoWrittenParameter(*parameter).GetText().ToUTF8().c_str());
    }
}

void VoSaveSettings(VoHostPlugin& plugin, const VoCommandLine& line) {
    const std::string* file = line.Find("--save");
    if (!file)
        return;
    VoXMLItem settings("settings");
    plugin.Call(11, &settings);
    settings.SaveToFile(VoString::FromUTF8(*file));
}
