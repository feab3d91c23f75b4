#include "host/commands/settings.h"

#include "audio/plugin/written_parameter.h"
#include "core/error/exception.h"
#include "core/files/path.h"
#include "core/text/formatter.h"
#include "host/plugins.h"
#include "host/settings_file.h"
#include "plugins/vo_audio_plugins.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace {

VoString GetPluginName(const VoCommandLine& line) {
    return VoFindPlugin(line.GetArguments()[0]).GetName();
}

VoParameterDescriptor& GetParameter(VoHostPlugin& plugin, const VoCommandLine& line,
                                    const std::string& identifier) {
    if (std::ranges::none_of(plugin.GetParameters(), VoHoldsValue))
        VoThrow(VoFormat("{0} has no parameters, it is set in its panel: {1} panel {2}", GetPluginName(line),
                         VoGetProgramName(), VoString::FromUTF8(line.GetArguments()[0])));
    VoString name = VoString::FromUTF8(identifier);
    name.Trim();
    VoParameterDescriptor* parameter = plugin.FindParameter(name);
    if (!parameter || !VoHoldsValue(*parameter))
        VoThrow(VoFormat("The plug-in has no parameter \"{0}\": \"{1} info {2}\" names them.", name,
                         VoGetProgramName(), VoString::FromUTF8(line.GetArguments()[0])));
    return *parameter;
}

/// The value that a text stands for, as it is stored or as people write it.
double ReadValue(const VoParameterDescriptor& parameter, const std::string& option, const VoString& text) {
    const VoWrittenParameter written(parameter);
    if (option != "--set")
        return written.Read(text);
    const double least = written.GetMinimum(), most = written.GetMaximum();
    const bool isWhole = parameter.kind != VoParameterKind::kReal;
    const double value = VoCommandLine::ParseNumber(option, text.ToUTF8(), kVoAnyNumber, -kVoAnyNumber);
    const double limited = std::clamp(value, least, most);
    // A limit that `info` shows rounded may lie a little within.
    const bool isWithin = value == limited || (!isWhole && VoGetStoredText(parameter, value) ==
                                                               VoGetStoredText(parameter, limited));
    if (!isWithin || (isWhole && value != std::floor(value)))
        VoThrow(VoFormat("{0} takes {1}, which {2} writes as {3}{4} to {5}, not {6}.", parameter.caption,
                         written.GetRangeText(), VoString::FromUTF8(option),
                         VoString::FromLiteral(isWhole ? "the whole numbers " : ""), VoWriteNumber(least),
                         VoWriteNumber(most), text));
    return limited;
}

/// Sets a parameter from "delay=350 ms".
void Assign(VoHostPlugin& plugin, const VoCommandLine& line, const std::string& option,
            const std::string& value) {
    const std::size_t sign = value.find('=');
    if (sign == std::string::npos)
        VoThrow(VoFormat("{0} wants an identifier, \"=\" and a value, not \"{1}\".",
                         VoString::FromUTF8(option), VoString::FromUTF8(value)));
    const std::string text = value.substr(sign + 1);
    VoParameterDescriptor& parameter = GetParameter(plugin, line, value.substr(0, sign));
    parameter.SetValue(ReadValue(parameter, option, VoString::FromUTF8(text)));
}

} // namespace

std::string VoGetStoredText(const VoParameterDescriptor& parameter, double value) {
    if (parameter.kind != VoParameterKind::kReal)
        return std::to_string(static_cast<std::int64_t>(value));
    std::string text = VoString::FromDouble(value).ToUTF8();
    text.erase(text.find_last_not_of('0') + 1);
    return text.ends_with('.') ? text.substr(0, text.size() - 1) : text;
}

void VoApplySettings(VoHostPlugin& plugin, const VoCommandLine& line) {
    if (const std::string* file = line.Find("--save"))
        VoCheckSettingsFile(VoGetPathText(*file));
    if (const std::string* file = line.Find("--load"))
        VoLoadSettingsFile(plugin, GetPluginName(line), VoGetPathText(*file));
    for (const auto& [option, value] : line.GetOptions())
        if (option == "--set" || option == "--text")
            Assign(plugin, line, option, value);
    plugin.Call(kVoUpdateParameters, 0);
}

void VoShowSettings(VoHostPlugin& plugin, const VoCommandLine& line) {
    std::vector<const VoParameterDescriptor*> changed;
    for (const auto& [option, value] : line.GetOptions())
        if (option == "--set" || option == "--text")
            changed.push_back(&GetParameter(plugin, line, value.substr(0, value.find('='))));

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
    if (const std::string* file = line.Find("--save"))
        VoSaveSettingsFile(plugin, GetPluginName(line), VoGetPathText(*file));
}
