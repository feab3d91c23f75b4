#pragma once

#include "core/files/folder_lock.h"
#include "core/files/system_folder.h"
#include "data/xml/item.h"

/// A plug-in's entry in the list of registered plug-ins, which hosts read.
struct VoPluginRegistration {
    VoString name;
    VoString library;
    VoString interfaceFunction;
    VoString description;
};

/// The registered plug-ins of one kind (effects or instruments), from all libraries on this computer. Hosts
/// find them in a document in the application data folder. If the document is damaged, it counts as empty,
/// and `Register` keeps a copy of it.
class VoPluginSystem {
public:
    explicit VoPluginSystem(const VoString& name);

    /// Returns null if there is no plug-in with this name.
    VoXMLItem* FindPlugin(const VoString& name);
    /// Registers plug-ins and saves the document. If a plug-in with the same name exists, it is replaced. The
    /// parameter `lock` ensures that the caller has locked the folder, so that no changes of other programs
    /// are lost.
    void Register(std::span<const VoPluginRegistration> plugins, const VoFolderLock& lock);
    /// Locks the folder that contains the documents of all kinds of plug-ins.
    static VoFolderLock LockDocumentFolder() { return VoFolderLock(VoGetSystemPath(VoSystemFolder::kData)); }
    /// Returns the sorted names of the plug-ins that were registered when this object was created.
    const VoStringList& GetPluginNames() const { return names_; }

private:
    bool Load();

    VoString path_;
    VoXMLItem document_{"pluginsystem"};
    VoStringList names_;
};

struct VoAudioEffectPluginSystem : VoPluginSystem {
    VoAudioEffectPluginSystem() : VoPluginSystem("VoAudioEffects") {}
};
struct VoAudioStreamPluginSystem : VoPluginSystem {
    VoAudioStreamPluginSystem() : VoPluginSystem("VoAudioStreams") {}
};
