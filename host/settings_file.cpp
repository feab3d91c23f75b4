#include "host/settings_file.h"

#include "core/error/exception.h"
#include "core/stream/file_stream.h"
#include "core/text/formatter.h"
#include "host/output_file.h"
#include "plugins/vo_audio_plugins.h"

namespace {

/// Settings that another host has saved don't say whose they are, but their parameters do.
void CheckOwner(VoHostPlugin& plugin, const VoString& name, const VoString& path, const VoXMLItem& settings) {
    const VoString owner = settings.GetAttribute("plugin"), parameter = "parameter";
    if (!owner.IsEmpty() && !VoSameName(owner, name))
        VoThrow(VoFormat("\"{0}\" has the settings of {1}, not of {2}.", path, owner, name), kVoBadData);
    for (const VoAttribute& attribute : settings.GetAttributes()) {
        const int length = parameter.GetLength();
        const VoString identifier = attribute.name.Substring(length);
        if (VoSameName(attribute.name.Substring(0, length), parameter) && !plugin.FindParameter(identifier))
            VoThrow(VoFormat("\"{0}\" has the settings of another plug-in: {1} has no parameter \"{2}\".",
                             path, name, identifier),
                    kVoBadData);
    }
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
    VoXMLLines lines;
    VoXMLItem settings = VoLoadDocument(path, lines);
    CheckOwner(plugin, name, path, settings);
    try {
        plugin.Call(kVoLoadSettings, &settings);
    } catch (const VoException& failure) {
        VoThrow(VoFormat("{0}: {1}", path, failure.GetMessage()), failure.GetCode());
    }
}

void VoSaveSettingsFile(VoHostPlugin& plugin, const VoString& name, const VoString& path) {
    VoXMLItem settings("settings");
    settings.SetAttribute("plugin", name);
    plugin.Call(kVoSaveSettings, &settings);
    settings.SaveToFile(path);
}
