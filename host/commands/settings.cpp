#include "host/commands/settings.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "data/xml/item.h"
#include "host/session.h"

namespace {

VoParameterDescriptor& GetParameter(VoHostPlugin& plugin, const std::string& identifier) {
    VoParameterDescriptor* parameter = plugin.FindParameter(VoString::FromUTF8(identifier));
    if (!parameter || !VoHoldsValue(*parameter))
        VoThrow(VoFormat("The plug-in has no parameter \"{0}\": \"{1} info\" names them.",
                         VoString::FromUTF8(identifier), VoGetProgramName()));
    return *parameter;
}

void SetNumber(VoParameterDescriptor& parameter, const std::string& text) {
    const double number = VoCommandLine::ParseNumber("--set", text, -1e300, 1e300);
    if (parameter.kind == VoParameterKind::kReal)
        parameter.SetReal(number);
    else
        parameter.SetInteger(static_cast<std::int32_t>(std::clamp(number, -2147483648.0, 2147483647.0)));
}

void SetText(VoParameterDescriptor& parameter, const std::string& text) {
    if (!parameter.text || text.empty())
        VoThrow(VoFormat("The parameter \"{0}\" doesn't read such a text: use --set.", parameter.identifier));
    parameter.text(parameter, VoString::FromUTF8(text));
}

} // namespace

void VoApplySettings(VoHostPlugin& plugin, const VoCommandLine& line) {
    if (const std::string* file = line.Find("--load")) {
        VoXMLItem settings;
        settings.LoadFromFile(VoString::FromUTF8(*file));
        plugin.Call(12, &settings);
    }
    for (const auto& [option, value] : line.GetOptions()) {
        if (option != "--set" && option != "--text")
            continue;
        const std::size_t sign = value.find('=');
        if (sign == std::string::npos)
            VoThrow(VoFormat("{0} wants an identifier, \"=\" and a value, not \"{1}\".",
                             VoString::FromUTF8(option), VoString::FromUTF8(value)));
        VoParameterDescriptor& parameter = GetParameter(plugin, value.substr(0, sign));
        (option == "--set" ? SetNumber : SetText)(parameter, value.substr(sign + 1));
    }
    plugin.Call(4, 0);
}

void VoSaveSettings(VoHostPlugin& plugin, const VoCommandLine& line) {
    const std::string* file = line.Find("--save");
    if (!file)
        return;
    VoXMLItem settings("settings");
    plugin.Call(11, &settings);
    settings.SaveToFile(VoString::FromUTF8(*file));
}
