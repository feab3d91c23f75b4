#include "audio/library/plugin_system.h"

#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "platform/folder_lock.h"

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

void VoPluginSystem::Load() {
    try {
        document_.LoadFromFile(path_);
    } catch (const VoException&) {
        // The first registration makes a new one.
    }
}

VoXMLItem* VoPluginSystem::FindPlugin(const VoString& name) {
    VoXMLItemIterator<VoXMLItem> plugins(document_, "plugin");
    while (VoXMLItem* plugin = plugins.Next())
        if (VoSameName(GetPluginName(*plugin), name))
            return plugin;
    return nullptr;
}

void VoPluginSystem::Register(const VoString& name, const VoString& library,
                              const VoString& interfaceFunction, const VoString& description) {
    // Nobody listens meanwhile, and many programs may register many plug-ins each.
    constexpr std::chrono::seconds kPatience(20);
    const VoFolderLock lock(VoGetSystemPath(VoSystemFolder::kData).ToUTF8(), kPatience);
    Load(); // other programs may have registered theirs
    VoXMLItem* known = FindPlugin(name);
    VoXMLItem& plugin = known ? *known : document_.AppendSubItem("plugin");
    plugin.SetAttribute("name", name);
    plugin.SetAttribute("library", library);
    plugin.SetAttribute("interfacefname", interfaceFunction);
    plugin.SetAttribute("description", description);
    document_.SaveToFile(path_);
}
