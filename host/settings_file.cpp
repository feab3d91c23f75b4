#include "host/settings_file.h"

#include "core/error/exception.h"
#include "core/stream/file_stream.h"
#include "core/text/formatter.h"
#include "host/output_file.h"

#include <algorithm>

namespace {

/// Raises for a document that isn't the plug-in's, and tells which names in it mean nothing to the plug-in.
void CheckOwner(VoHostPlugin& plugin, const VoString& name, const VoString& path, const VoXMLItem& document) {
    const VoString owner = document.GetAttribute("plugin");
    if (!owner.IsEmpty() && !VoSameName(owner, name))
        VoThrow(VoFormat("\"{0}\" has the settings of {1}, not of {2}.", path, owner, name), kVoBadData);

    VoXMLItem own("settings"), replaced(document);
    own.SetAttribute("plugin", name);
    plugin.Call(kVoSaveSettings, &own);
    plugin.Call(kVoSaveSettings, &replaced); // leaves out what stood for something in earlier versions
    // Those kept what lies in an item beside it, under names that begin with the item's.
    const auto isOwn = [&](const VoString& found) {
        return own.FindAttribute(found) || std::ranges::any_of(own.GetSubItems(), [&](const VoXMLItem* item) {
                   return found.StartsWithName(item->GetName());
               });
    };
    VoStringList foreign;
    for (const VoAttribute& attribute : document.GetAttributes())
        if (!isOwn(attribute.name) && replaced.FindAttribute(attribute.name))
            foreign.push_back(attribute.name);
    const bool isSettings =
        VoSameName(document.GetName(), own.GetName()) || // other hosts may call them anything
        foreign.size() < document.GetAttributes().size() ||
        std::ranges::any_of(document.GetSubItems(), isOwn, &VoXMLItem::GetName);
    if (!isSettings)
        VoThrow(VoFormat("\"{0}\" has no settings of {1}.", path, name), kVoBadData);
    if (!foreign.empty())
        VoWarn(
            VoFormat("\"{0}\" has names that mean nothing to {1}: {2}. Saved settings show the right ones.",
                     path, name, VoJoinStrings(foreign, ", ")));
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
