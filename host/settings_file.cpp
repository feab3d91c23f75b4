#include "host/settings_file.h"

#include "core/error/exception.h"
#include "core/stream/file_stream.h"
#include "core/text/formatter.h"
#include "host/output_file.h"

#include <algorithm>

namespace {

/// Throws if a document has the settings of another plug-in, or no settings at all. Warns the user about
/// names that the plug-in doesn't know.
void ValidateSettings(VoHostPlugin& plugin, const VoString& pluginName, const VoString& path,
                      const VoXMLItem& document) {
    const VoString ownerName = document.GetAttribute("plugin");
    if (!ownerName.IsEmpty() && !VoNamesMatch(ownerName, pluginName))
        VoThrow(VoFormat("\"{0}\" contains the settings of {1}, not of {2}.", path, ownerName, pluginName),
                kVoBadData);

    VoXMLItem pluginSettings("settings"), updatedDocument(document);
    pluginSettings.SetAttribute("plugin", pluginName);
    plugin.Call(kVoSaveSettings, &pluginSettings);
    // In `updatedDocument`, the plug-in also removes the attributes of earlier versions, so that they don't
    // count as unknown.
    plugin.Call(kVoSaveSettings, &updatedDocument);
    // Also accepts the attributes in which earlier versions stored the contents of a sub-item. Their names
    // begin with the name of the sub-item.
    const auto isKnownName = [&](const VoString& name) {
        return pluginSettings.FindAttribute(name) ||
               std::ranges::any_of(pluginSettings.GetSubItems(), [&](const VoXMLItem* item) {
                   return name.StartsWithName(item->GetName());
               });
    };
    VoStringList unknownNames;
    for (const VoAttribute& attribute : document.GetAttributes())
        if (!isKnownName(attribute.name) && updatedDocument.FindAttribute(attribute.name))
            unknownNames.push_back(attribute.name);
    // Other hosts may use another name for the root element. Then the plug-in must know at least one
    // attribute or sub-item of the document.
    const bool isSettings = VoNamesMatch(document.GetName(), pluginSettings.GetName()) ||
                            unknownNames.size() < document.GetAttributes().size() ||
                            std::ranges::any_of(document.GetSubItems(), isKnownName, &VoXMLItem::GetName);
    if (!isSettings)
        VoThrow(VoFormat("\"{0}\" contains no settings of {1}.", path, pluginName), kVoBadData);
    if (!unknownNames.empty())
        VoWarn(
            VoFormat("\"{0}\" contains names that are unknown to {1}: {2}. They are ignored. Saved settings "
                     "contain the valid names.",
                     path, pluginName, VoJoinStrings(unknownNames, ", ")));
    // Warns about decimal commas and units. Scripts may write "0,2" if the locale has a decimal comma, but
    // the plug-in reads this as 0. The plug-in also ignores units: "3.4 kHz" becomes 2512 Hz, because
    // frequencies are stored as logarithms.
    for (const VoAttribute& attribute : document.GetAttributes())
        if (attribute.name.StartsWithName("parameter") &&
            attribute.value.ToUTF8().find_first_not_of("0123456789.+-eE ") != std::string::npos)
            VoWarn(VoFormat("\"{0}\" contains {1}=\"{2}\". Use a plain number with a decimal point, "
                            "as in saved settings.",
                            path, attribute.name, attribute.value));
}

} // namespace

VoXMLItem VoLoadXMLDocument(const VoString& path, VoXMLLineNumbers& lineNumbers) {
    VoValidateInputFile(path.ToUTF8());
    VoFileStream file(path, VoOpenMode::kRead);
    VoXMLItem document;
    try {
        document.LoadFromStream(file, &lineNumbers);
    } catch (const VoException& failure) {
        VoThrow(VoFormat("{0}:{1}: {2}", path, lineNumbers.lastTag, failure.GetMessage()), kVoBadData);
    }
    return document;
}

void VoLoadSettingsFile(VoHostPlugin& plugin, const VoString& pluginName, const VoString& path) {
    if (VoDetectFileKind(path.ToUTF8()).value_or(VoFileKind::kSettings) != VoFileKind::kSettings)
        VoThrow(VoFormat("\"{0}\" isn't a settings file.", path), kVoBadData);
    VoXMLLineNumbers lineNumbers;
    VoXMLItem settings = VoLoadXMLDocument(path, lineNumbers);
    ValidateSettings(plugin, pluginName, path, settings);
    try {
        plugin.Call(kVoLoadSettings, &settings);
    } catch (const VoException& failure) {
        VoThrow(VoFormat("{0}: {1}", path, failure.GetMessage()), failure.GetCode());
    }
}

void VoValidateSettingsOutputFile(const VoString& path) {
    if (path == "-")
        VoThrow("Settings can't be written to standard output: name a file instead of \"-\".");
    VoValidateOutputFile(path.ToUTF8(), VoFileKind::kSettings);
}

void VoSaveSettingsFile(VoHostPlugin& plugin, const VoString& pluginName, const VoString& path) {
    VoValidateSettingsOutputFile(path);
    VoXMLItem settings("settings");
    settings.SetAttribute("plugin", pluginName);
    plugin.Call(kVoSaveSettings, &settings);
    settings.SaveToFile(path);
}
