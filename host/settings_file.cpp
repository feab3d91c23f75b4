#include "host/settings_file.h"

#include "core/error/exception.h"
#include "core/stream/file_stream.h"
#include "core/text/formatter.h"
#include "host/output_file.h"

#include <algorithm>

namespace {

/// Names of parameters in settings that mean nothing to a plug-in.
VoStringList FindForeignParameters(VoHostPlugin& plugin, VoXMLItem settings) {
    constexpr VoString kParameter = "parameter";
    plugin.Call(kVoSaveSettings, &settings); // leaves out what stood for something in earlier versions
    VoStringList names;
    for (const VoAttribute& attribute : settings.GetAttributes())
        if (attribute.name.StartsWithName(kParameter) &&
            !plugin.FindParameter(attribute.name.Substring(kParameter.GetLength())))
            names.push_back(attribute.name.Substring(kParameter.GetLength()));
    return names;
}

/// Another host may have saved settings under any name, but then they hold something that the plug-in saves, too.
bool IsSettings(VoHostPlugin& plugin, const VoXMLItem& document) {
    VoXMLItem own("settings");
    plugin.Call(kVoSaveSettings, &own);
    return VoSameName(document.GetName(), own.GetName()) ||
           std::ranges::any_of(document.GetAttributes(),
                               [&](const VoAttribute& found) { return own.FindAttribute(found.name); }) ||
           std::ranges::any_of(document.GetSubItems(),
                               [&](const VoXMLItem* found) { return own.FindSubItem(found->GetName()); });
}

void CheckOwner(VoHostPlugin& plugin, const VoString& name, const VoString& path, const VoXMLItem& settings) {
    const VoString owner = settings.GetAttribute("plugin");
    if (!owner.IsEmpty() && !VoSameName(owner, name))
        VoThrow(VoFormat("\"{0}\" has the settings of {1}, not of {2}.", path, owner, name), kVoBadData);
    if (owner.IsEmpty() && !IsSettings(plugin, settings))
        VoThrow(VoFormat("\"{0}\" has no settings of {1}.", path, name), kVoBadData);
    if (const VoStringList foreign = FindForeignParameters(plugin, settings); !foreign.empty())
        VoWarn(
            VoFormat("\"{0}\" sets what {1} doesn't have: {2}.", path, name, VoJoinStrings(foreign, ", ")));
}

} // namespace

VoXMLItem VoLoadDocument(const VoString& path, VoXMLLines& lines) {
    VoCheckInput(path.ToUTF8());
    VoFileStream file(path, VoOpenMode::kRead);
    VoXMLItem document;
    try {
        document.LoadFromStream(file, &lines);
    } catch (const VoException& failure) {
        VoThrow(VoFormat("{0}:{1}: {2}", path, lines.last, failure.GetMessage()), kVoBadData);
    }
    return document;
}

void VoLoadSettingsFile(VoHostPlugin& plugin, const VoString& name, const VoString& path) {
    if (VoFindFileKind(path.ToUTF8()).value_or(VoFileKind::kSettings) != VoFileKind::kSettings)
        VoThrow(VoFormat("\"{0}\" is no settings file.", path), kVoBadData);
    VoXMLLines lines;
    VoXMLItem settings = VoLoadDocument(path, lines);
    CheckOwner(plugin, name, path, settings);
    try {
        plugin.Call(kVoLoadSettings, &settings);
    } catch (const VoException& failure) {
        VoThrow(VoFormat("{0}: {1}", path, failure.GetMessage()), failure.GetCode());
    }
}

void VoCheckSettingsFile(const VoString& path) {
    if (path == "-")
        VoThrow("Settings are kept in a file: name one in place of \"-\".");
    VoCheckOutput(path.ToUTF8(), VoFileKind::kSettings);
}

void VoSaveSettingsFile(VoHostPlugin& plugin, const VoString& name, const VoString& path) {
    VoCheckSettingsFile(path);
    VoXMLItem settings("settings");
    settings.SetAttribute("plugin", name);
    plugin.Call(kVoSaveSettings, &settings);
    settings.SaveToFile(path);
}
