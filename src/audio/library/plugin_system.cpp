/*
 * Keeps a list of plug-ins in an XML file in the system's data folder. The constructor reads the
 * file and collects the sorted names. Registration reads the file again, updates or appends
 * entries by name and writes everything back, but doesn't refresh the collected names.
 */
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
        return false; // `Register` creates a new document
    }
}

// Returns a pointer into `document_`, or null if no name matches.
VoXMLItem* VoPluginSystem::FindPlugin(const VoString& name) {
    VoXMLItemIterator<VoXMLItem> plugins(document_, "plugin");
    while (VoXMLItem* plugin = plugins.Next())
        if (VoNamesMatch(GetPluginName(*plugin), name))
            return plugin;
    return nullptr;
}

// The unnamed lock parameter makes the caller show a folder lock, which has to cover everything
// from reading to saving.
void VoPluginSystem::Register(std::span<const VoPluginRegistration> plugins, const VoFolderLock&) {
    // Reads the document again, because other programs may have registered plug-ins. If the document is
    // damaged, keeps a copy of it.
    if (!Load() && !VoIsMissing(path_.ToUTF8())) {
        // Tells an unreadable file from a damaged one. Without access, the exception leaves the
        // file as it is.
        if (const std::error_code error = VoTestReadAccess(path_.ToUTF8()))
            VoThrowSystemError(VoFormat(VoTranslate("\"{0}\" can't be read:"), path_), error);
        VoString copyPath = path_ + ".damaged";
        // Looks for a free name: first ".damaged", then ".damaged2", ".damaged3" and so on.
        for (int i = 2; VoPathExists(copyPath); ++i)
            copyPath = VoFormat("{0}.damaged{1}", path_, i);
        VoCopyFile(path_, copyPath);
        VoWarn(
            VoFormat(VoTranslate("\"{0}\" can't be read and is replaced. The old file is kept as \"{1}\"."),
                     path_, copyPath));
    }
    for (const VoPluginRegistration& plugin : plugins) {
        // Also finds entries appended earlier in this loop, so if a name occurs twice, the last
        // registration wins.
        VoXMLItem* existing = FindPlugin(plugin.name);
        VoXMLItem& element = existing ? *existing : document_.AppendSubItem("plugin");
        element.SetAttribute("name", plugin.name);
        element.SetAttribute("library", plugin.library);
        element.SetAttribute("interfacefname", plugin.interfaceFunction);
        element.SetAttribute("description", plugin.description);
    }
    document_.SaveToFile(path_);
}
