#include "audio/files/audio_file.h"
#include "core/error/exception.h"
#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "core/text/formatter.h"
#include "data/xml/item.h"
#include "host/demonstration.h"
#include "host/session.h"
#include "host/table.h"
#include "host/wave_file.h"
#include "host/window/window_command.h"

#include <cstdio>
#include <cstring>
#include <filesystem>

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

bool IsParameter(const VoParameterDescriptor& parameter) {
    return parameter.kind != VoParameterKind::kNone && parameter.kind != VoParameterKind::kHeading;
}

void ListPlugins(const VoHostLibrary& library) {
    VoTextTable table;
    for (const VoPluginListing& listing : kVoPlugins) {
        const char* name = listing.registeredName ? listing.registeredName : listing.shortName;
        const auto plugin = VoCreatePlugin(library, listing);
        const auto parameters = plugin->GetParameters();
        table.AddRow({name, listing.isInstrument ? "instrument" : "effect",
                      std::to_string(std::count_if(parameters.begin(), parameters.end(), IsParameter)),
                      listing.description});
    }
    table.Print();
}

void ShowPlugin(VoHostPlugin& plugin) {
    VoTextTable table;
    for (VoParameterDescriptor& parameter : plugin.GetParameters()) {
        if (!IsParameter(parameter))
            continue;
        std::vector<std::string> row{parameter.identifier.ToUTF8(), parameter.caption.ToUTF8()};
        for (std::string& value : GetValues(parameter))
            row.push_back(std::move(value));
        row.push_back(GetDisplayText(parameter).ToUTF8());
        table.AddRow(std::move(row));
    }
    table.Print();
}

VoParameterDescriptor& GetParameter(VoHostPlugin& plugin, const std::string& identifier) {
    VoParameterDescriptor* parameter = plugin.FindParameter(VoString::FromUTF8(identifier));
    if (!parameter || !IsParameter(*parameter))
        VoThrow(VoFormat("The plug-in has no parameter \"{0}\": \"vohost info\" names them.",
                         VoString::FromUTF8(identifier)));
    return *parameter;
}

/// Settings first, then single parameters.
void Prepare(VoHostPlugin& plugin, const VoCommandLine& options) {
    if (options.load) {
        VoXMLItem settings;
        settings.LoadFromFile(VoString::FromUTF8(*options.load));
        plugin.Call(12, &settings);
    }
    for (const auto& [identifier, number] : options.numbers) {
        VoParameterDescriptor& parameter = GetParameter(plugin, identifier);
        if (parameter.kind == VoParameterKind::kReal)
            parameter.SetReal(number);
        else
            parameter.SetInteger(static_cast<std::int32_t>(std::clamp(number, -2147483648.0, 2147483647.0)));
    }
    for (const auto& [identifier, text] : options.texts) {
        VoParameterDescriptor& parameter = GetParameter(plugin, identifier);
        if (!parameter.text || text.empty())
            VoThrow(
                VoFormat("The parameter \"{0}\" doesn't read such a text: use --set.", parameter.identifier));
        parameter.text(parameter, VoString::FromUTF8(text));
    }
    plugin.Call(4, 0);
}

void SaveSettings(VoHostPlugin& plugin, const VoCommandLine& options) {
    if (!options.save)
        return;
    VoXMLItem settings("settings");
    plugin.Call(11, &settings);
    settings.SaveToFile(VoString::FromUTF8(*options.save));
}

void Process(const VoHostLibrary& library, const VoCommandLine& options) {
    const VoPluginListing& listing = VoFindPlugin(options.names[0]);
    if (listing.isInstrument)
        VoThrow("An instrument doesn't process sound: use \"vohost play\".");
    const auto effect = VoCreatePlugin(library, listing);
    VoSampleBuffer sound = VoLoadAudioFile(VoString::FromUTF8(options.names[1]));
    const double frames = sound.GetLength() + options.tail * sound.GetSampleRate();
    VoCheckWaveLength(sound.GetChannelCount(), frames);
    sound.Resize(static_cast<int>(frames), true);
    Prepare(*effect, options);
    VoProcessSound(*effect, sound, sound.GetSampleRate(), options.block);
    VoWriteWaveFile(VoString::FromUTF8(options.names[2]), sound, sound.GetSampleRate());
    SaveSettings(*effect, options);
}

void Play(const VoHostLibrary& library, const VoCommandLine& options) {
    const VoPluginListing& listing = VoFindPlugin(options.names[0]);
    if (!listing.isInstrument)
        VoThrow("An effect doesn't play: use \"vohost process\".");
    const auto instrument = VoCreatePlugin(library, listing);
    Prepare(*instrument, options);
    const bool isInTime = std::string_view(listing.shortName) == "MultiSampler";
    const VoSampleBuffer sound = VoPlayVoice(*instrument, options, isInTime);
    VoWriteWaveFile(VoString::FromUTF8(options.names[1]), sound, options.rate);
    SaveSettings(*instrument, options);
}

void Register(VoHostLibrary& library, const VoCommandLine& options) {
    // Hosts look for it from elsewhere.
    const std::string path = options.names.empty()
                                 ? VoHostLibrary::GetDefaultPath()
                                 : std::filesystem::absolute(options.names[0]).lexically_normal().string();
    VoServiceArgs args(path.c_str());
    library.CallService("VoRegisterAllPlugins", &args);
    for (const VoString& file : {VoString("VoAudioEffects.vops"), VoString("VoAudioStreams.vops")})
        std::puts(VoJoinPath(VoGetSystemPath(VoSystemFolder::kData), file).ToUTF8().c_str());
}

bool AsksForHelp(int count, char** arguments) {
    return count == 1 || std::strcmp(arguments[1], "help") == 0 ||
           std::any_of(arguments + 1, arguments + count, [](const char* argument) {
               return std::strcmp(argument, "--help") == 0 || std::strcmp(argument, "-h") == 0;
           });
}

void Run(const VoCommandLine& options) {
    if (options.command == "demo") {
        VoPlayDemonstration(options.names[0]);
        return;
    }
    VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    if (options.command == "list")
        ListPlugins(library);
    else if (options.command == "info")
        ShowPlugin(*VoCreatePlugin(library, VoFindPlugin(options.names[0])));
    else if (options.command == "process")
        Process(library, options);
    else if (options.command == "play")
        Play(library, options);
    else
        Register(library, options);
}

} // namespace

int main(int count, char** arguments) {
    try {
        VoOnlyVoExceptions([&] {
            const std::string_view command = count > 1 ? arguments[1] : "";
            if (AsksForHelp(count, arguments))
                std::fputs(kVoUsage, stdout);
            else if (command == "window" || command == "panel")
                VoRunWindowCommand({arguments + 1, arguments + count});
            else
                Run(VoParseCommandLine(count, arguments));
        });
        if (std::fflush(stdout) != 0 || std::ferror(stdout))
            VoThrow("The output can't be written.");
        return 0;
    } catch (const VoException& failure) {
        std::fprintf(stderr, "vohost: %s\n", failure.GetMessage().ToUTF8().c_str());
        return 1;
    }
}
