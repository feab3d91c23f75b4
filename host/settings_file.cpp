#include "host/settings_file.h"

#include "core/error/exception.h"
#include "core/stream/file_stream.h"
#include "core/stream/memory_stream.h"
#include "core/text/formatter.h"
#include "host/end_signals.h"
#include "host/output_file.h"
#include "host/session.h"
#include "plugins/vo_audio_plugins.h"

#include <algorithm>

namespace {

/// Names of parameters in settings that mean nothing to a plug-in.
VoStringList FindForeignParameters(VoHostPlugin& plugin, const VoXMLItem& settings) {
    constexpr VoString kParameter = "parameter";
    VoStringList names;
    for (const VoAttribute& attribute : settings.GetAttributes())
        if (attribute.name.StartsWithName(kParameter) &&
            !plugin.FindParameter(attribute.name.Substring(kParameter.GetLength())))
            names.push_back(attribute.name.Substring(kParameter.GetLength()));
    if (names.empty())
        return names;
    // What stood for something in earlier versions is left out when the plug-in saves over it.
    VoXMLItem saved(settings);
    plugin.Call(kVoSaveSettings, &saved);
    std::erase_if(names, [&](const VoString& name) { return !saved.FindAttribute(kParameter + name); });
    return names;
}

/// Whether another plug-in of the same library knows all parameters in the settings.
bool BelongToAnother(const VoHostPlugin& plugin, const VoString& name, const VoXMLItem& settings) {
    const VoHostLibrary* const library = plugin.GetLibrary();
    return library && std::ranges::any_of(kVoPlugins, [&](const VoPluginListing& listing) {
               return !VoSameName(listing.GetName(), name) &&
                      FindForeignParameters(*VoCreatePlugin(*library, listing), settings).empty();
           });
}

/// What a new plug-in saves after it has loaded a document.
VoByteBuffer SaveLoaded(const VoHostLibrary& library, const VoPluginListing& listing, VoXMLItem document) {
    const auto plugin = VoCreatePlugin(library, listing);
    plugin->Call(kVoLoadSettings, &document);
    VoXMLItem settings("settings");
    plugin->Call(kVoSaveSettings, &settings);
    VoMemoryStream text;
    settings.Write(text);
    return text.GetBlock();
}

/// Whether a plug-in finds anything of its own in a document, by names of today or earlier ones. All may hold what a new
/// plug-in starts with.
bool FindsSettings(VoHostPlugin& plugin, const VoString& name, const VoXMLItem& document) {
    VoXMLItem own("settings"), replaced(document);
    plugin.Call(kVoSaveSettings, &own);
    plugin.Call(kVoSaveSettings, &replaced);
    // In old documents, what lies within an element now stands beside it under names that begin with its own.
    const auto isOwn = [&](const VoString& found) {
        return std::ranges::any_of(own.GetAttributes(),
                                   [&](const VoAttribute& known) { return VoSameName(known.name, found); }) ||
               std::ranges::any_of(own.GetSubItems(), [&](const VoXMLItem* known) {
                   return found.StartsWithName(known->GetName());
               });
    };
    for (const VoAttribute& attribute : document.GetAttributes())
        if (isOwn(attribute.name) || !replaced.FindAttribute(attribute.name))
            return true;
    for (const VoXMLItem* item : document.GetSubItems())
        if (isOwn(item->GetName()) || !replaced.FindSubItem(item->GetName()))
            return true;
    const VoHostLibrary* const library = plugin.GetLibrary();
    return !library || std::ranges::any_of(kVoPlugins, [&](const VoPluginListing& listing) {
        return VoSameName(listing.GetName(), name) &&
               SaveLoaded(*library, listing, document) !=
                   SaveLoaded(*library, listing, VoXMLItem("settings"));
    });
}

/// Settings that another host has saved don't say whose they are, but their parameters may.
void CheckOwner(VoHostPlugin& plugin, const VoString& name, const VoString& path, const VoXMLItem& settings) {
    const VoString owner = settings.GetAttribute("plugin");
    if (!owner.IsEmpty() && !VoSameName(owner, name))
        VoThrow(VoFormat("\"{0}\" has the settings of {1}, not of {2}.", path, owner, name), kVoBadData);
    const VoStringList foreign = FindForeignParameters(plugin, settings);
    if (owner.IsEmpty() && !foreign.empty() && BelongToAnother(plugin, name, settings))
        VoThrow(VoFormat("\"{0}\" has the settings of another plug-in: {1} has no parameter \"{2}\".", path,
                         name, foreign[0]),
                kVoBadData);
    const bool isEmpty = VoSameName(settings.GetName(), "settings") && settings.GetAttributes().empty() &&
                         settings.GetSubItems().empty();
    if (owner.IsEmpty() && !isEmpty && !FindsSettings(plugin, name, settings))
        VoThrow(VoFormat("\"{0}\" has no settings of {1}.", path, name), kVoBadData);
    if (!foreign.empty())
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
    const VoSignalPause leavesNothing(path.ToUTF8());
    settings.SaveToFile(path);
}
