#include "audio/library/plugin_system.h"

#include "core/files/copy_file.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/text/formatter.h"
#include "platform/file_system.h"

#include <algorithm>

namespace {

VoString GetPluginName(const VoXMLItem& plugin) {
    return plugin.GetAttribute("name", "Invalid plugin");
}

} // namespace

VoPluginSystem::VoPluginSystem(const VoString& name)
    : path_(VoJoinPath(VoGetSystemPath(VoSystemFolder::kData), name + ".vops")) {
    Load();
    VoXMLItemIterator<const VoXMLItem> plugins(document_, "plugin");
    while (const VoXMLItem* plugin = plugins.Next())
        names_.push_back(GetPluginName(*plugin));
    std::ranges::sort(names_, VoNameLess());
}

bool VoPluginSystem::Load() {
    try {
        document_.LoadFromFile(path_);
        return true;
    } catch (const VoException&) {
        return false; // the first registration makes a new one
    }
}

VoXMLItem* VoPluginSystem::FindPlugin(const VoString& name) {
    VoXMLItemIterator<VoXMLItem> plugins(document_, "plugin");
    while (VoXMLItem* plugin = plugins.Next())
        if (VoSameName(GetPluginName(*plugin), name))
            return plugin;
    return nullptr;
}

void VoPluginSystem::Register(std::span<const VoPluginRegistration> plugins, const VoFolderLock&) {
    // Other programs may have registered theirs. What they wrote and nobody can read isn't lost either.
    if (!Load() && VoPathExists(path_)) {
        if (const std::error_code error = VoTestReading(path_.ToUTF8()))
            VoThrowSystemError(VoFormat(VoTranslate("\"{0}\" can't be read:"), path_), error);
        VoString kept = path_ + ".damaged";
        for (int i = 2; VoPathExists(kept); ++i)
            kept = VoFormat("{0}.damaged{1}", path_, i);
        VoCopyFile(path_, kept);
        VoWarn(
            VoFormat(VoTranslate("\"{0}\" can't be read and is made anew. What it held is kept in \"{1}\"."),
                     path_, kept));
    }
    for (const VoPluginRegistration& plugin : plugins) {
        VoXMLItem* known = FindPlugin(plugin.name);
        VoXMLItem& element = known ? *known : document_.AppendSubItem("plugin");
        element.SetAttribute("name", plugin.name);
        element.SetAttribute("library", plugin.library);
        element.SetAttribute("interfacefname", plugin.interfaceFunction);
        element.SetAttribute("description", plugin.description);
    }
    document_.SaveToFile(path_);
}
