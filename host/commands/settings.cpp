/*
 * Turns the options "--load", "--save", "--text" and "--set" into changes of a plug-in's
 * parameters, and reports or saves the result. `VoApplySettings` comes first: it checks the output
 * path, loads the file, sets single parameters and then notifies the plug-in once.
 * `VoPrintChangedParameters` and `VoSaveSettingsIfRequested` read the state that it leaves in the
 * plug-in, so they must be called later. All of them take the options from the same command line,
 * and the lookups by identifier go through `GetParameter`, which throws instead of returning null.
 */
#include "host/commands/settings.h"

#include "audio/plugin/parameter_formatter.h"
#include "core/error/exception.h"
#include "core/files/path.h"
#include "core/text/formatter.h"
#include "host/commands/help.h"
#include "host/plugins.h"
#include "host/settings_file.h"
#include "plugins/vo_audio_plugins.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace {

VoString GetPluginName(const VoCommandLine& commandLine) {
    return VoFindPlugin(commandLine.GetArguments()[0]).GetName();
}

VoParameterDescriptor& GetParameter(VoHostPlugin& plugin, const VoCommandLine& commandLine,
                                    const std::string& identifier) {
    // Checks this before the lookup, because the hint to use "info" would be useless for a plug-in
    // without a single settable parameter. The message names the panel instead.
    if (std::ranges::none_of(plugin.GetParameters(), VoIsSettable))
        VoThrow(VoFormat("{0} has no parameters. Use its panel: {1} panel {2}", GetPluginName(commandLine),
                         VoGetProgramName(), VoString::FromUTF8(commandLine.GetArguments()[0])));
    VoString name = VoString::FromUTF8(identifier);
    // Allows spaces around the identifier, so "delay =0.1" finds "delay".
    name.Trim();
    VoParameterDescriptor* parameter = plugin.FindParameter(name);
    if (!parameter || !VoIsSettable(*parameter))
        VoThrow(VoFormat("The plug-in has no parameter \"{0}\": \"{1} info {2}\" lists them.", name,
                         VoGetProgramName(), VoString::FromUTF8(commandLine.GetArguments()[0])));
    return *parameter;
}

/// Parses the value of a parameter: a text after "--text", such as "350 ms", or a number after "--set".
double ParseValue(const VoParameterDescriptor& parameter, const std::string& option, const VoString& text) {
    const VoParameterFormatter formatter(parameter);
    // Texts with units are left entirely to the formatter. The range check below applies only to
    // stored numbers.
    if (option != "--set")
        return formatter.Parse(text);
    const double minimum = formatter.GetMinimum(), maximum = formatter.GetMaximum();
    const bool isInteger = parameter.kind != VoParameterKind::kReal;
    const double value = VoCommandLine::ParseNumber<double>(option, text.ToUTF8());
    // If a maximum of 1.9999996 is printed as "2", the input 2 is clamped to 1.9999996. Both then
    // have the same text, so the input is accepted.
    const double clamped = std::clamp(value, minimum, maximum);
    // Accepts the limits as "info" prints them. They are rounded, so they may be slightly outside the range.
    const bool isInRange = value == clamped || (!isInteger && VoFormatStoredValue(parameter, value) ==
                                                                  VoFormatStoredValue(parameter, clamped));
    if (!isInRange || (isInteger && value != std::floor(value)))
        VoThrow(VoFormat("{0} takes {1} from {2} to {3} with --set ({4}), not {5}.", parameter.caption,
                         VoString::FromLiteral(isInteger ? "whole numbers" : "numbers"),
                         VoFormatNumber(minimum), VoFormatNumber(maximum), formatter.GetRangeText(), text));
    // Returns the clamped value, not the input, so that a rounded limit never puts the parameter
    // outside its range.
    return clamped;
}

/// Sets the parameter that the user has named with "--text" or "--set". `assignment` is the value of this
/// option, such as "delay=100 ms".
void SetParameter(VoHostPlugin& plugin, const VoCommandLine& commandLine, const std::string& option,
                  const std::string& assignment) {
    // Only the first "=" separates, so "a=b=c" sets the parameter "a" to the text "b=c".
    const std::size_t separator = assignment.find('=');
    if (separator == std::string::npos)
        VoThrow(VoFormat(
            "{0} takes a parameter and its value, such as \"{1}\", not \"{2}\".", VoString::FromUTF8(option),
            option == "--set" ? "delay=0.1" : VoString("delay=100 ms"), VoString::FromUTF8(assignment)));
    const std::string text = assignment.substr(separator + 1);
    VoParameterDescriptor& parameter = GetParameter(plugin, commandLine, assignment.substr(0, separator));
    parameter.SetValue(ParseValue(parameter, option, VoString::FromUTF8(text)));
}

} // namespace

std::string VoFormatStoredValue(const VoParameterDescriptor& parameter, double value) {
    // Parameters of the other kinds hold whole numbers, so they are printed without a decimal
    // point.
    if (parameter.kind != VoParameterKind::kReal)
        return std::to_string(static_cast<std::int64_t>(value));
    std::string text = VoString::FromDouble(value).ToUTF8();
    // Removes the zeros first and then a point that is left at the end: "0.500" becomes "0.5", and
    // "2.000" becomes "2." and then "2". This relies on a decimal point in the text, because "100"
    // would otherwise shrink to "1".
    text.erase(text.find_last_not_of('0') + 1);
    return text.ends_with('.') ? text.substr(0, text.size() - 1) : text;
}

void VoApplySettings(VoHostPlugin& plugin, const VoCommandLine& commandLine) {
    // Only checks the path here. A bad path is thus reported before the settings change and before
    // the command does its work.
    if (const std::string* file = commandLine.FindOptionValue("--save"))
        VoValidateSettingsOutputFile(VoDecodePath(*file));
    if (const std::string* file = commandLine.FindOptionValue("--load"))
        VoLoadSettingsFile(plugin, GetPluginName(commandLine), VoDecodePath(*file));
    // Runs after loading, so these options override the values from the file. If a parameter is
    // named twice, the last option wins. If an option throws, the earlier ones have already
    // changed their parameters.
    for (const auto& [option, value] : commandLine.GetOptions())
        if (option == "--set" || option == "--text")
            SetParameter(plugin, commandLine, option, value);
    // Notifies the plug-in once, after all values are set, rather than after each one. The call is
    // also made if no option has changed anything.
    plugin.Call(kVoUpdateParameters, 0);
}

void VoPrintChangedParameters(VoHostPlugin& plugin, const VoCommandLine& commandLine) {
    std::vector<const VoParameterDescriptor*> changed;
    for (const auto& [option, value] : commandLine.GetOptions())
        if (option == "--set" || option == "--text")
            changed.push_back(&GetParameter(plugin, commandLine, value.substr(0, value.find('='))));

    // Sorts by address, because `std::unique` removes only adjacent duplicates. A parameter that
    // is set twice is printed once, with its final value. The lines therefore don't follow the
    // order of the options.
    std::ranges::sort(changed);
    changed.erase(std::unique(changed.begin(), changed.end()), changed.end());
    // Prints to standard error, because standard output may contain the sound.
    for (const VoParameterDescriptor* parameter : changed) {
        const VoString heading = plugin.FindHeadingCaption(*parameter);
        std::fprintf(stderr, "%s%s%s %s\n", heading.ToUTF8().c_str(), heading.IsEmpty() ? "" : ": ",
                     parameter->caption.ToUTF8().c_str(),
                     VoParameterFormatter(*parameter).GetText().ToUTF8().c_str());
    }
}

void VoSaveSettingsIfRequested(VoHostPlugin& plugin, const VoCommandLine& commandLine) {
    if (const std::string* file = commandLine.FindOptionValue("--save"))
        VoSaveSettingsFile(plugin, GetPluginName(commandLine), VoDecodePath(*file));
}
