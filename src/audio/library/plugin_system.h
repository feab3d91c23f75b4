#pragma once

#include "core/files/folder_lock.h"
#include "core/files/system_folder.h"
#include "data/xml/item.h"

/// What hosts are told of a plug-in.
struct VoPluginRegistration {
    VoString name;
    VoString library;
    VoString interfaceFunction;
    VoString description;
};

/// The plug-ins of one kind that hosts find on this machine, of whatever library. They stand in a document in
/// the common data folder. One that can't be read counts as empty, and is kept beside the new one.
class VoPluginSystem {
public:
    explicit VoPluginSystem(const VoString& name);

    /// Null when there is none of that name.
    VoXMLItem* FindPlugin(const VoString& name);
    /// Adds plug-ins, or takes the places of those with their names, and saves the document. Whoever holds the lock loses
    /// nothing that other programs register.
    void Register(std::span<const VoPluginRegistration> plugins, const VoFolderLock& lock);
    /// That of the folder where the documents stand.
    static VoFolderLock Lock() { return VoFolderLock(VoGetSystemPath(VoSystemFolder::kData)); }
    /// The plug-ins that were there at first, sorted.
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
