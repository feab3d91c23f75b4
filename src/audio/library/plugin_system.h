#pragma once

#include "data/xml/item.h"

/// The plug-ins of one kind that hosts find on this machine, of whatever library. They stand in a document in
/// the common data folder; a document that can't be read counts as empty.
class VoPluginSystem {
public:
    explicit VoPluginSystem(const VoString& name);

    /// Null when there is none of that name.
    VoXMLItem* FindPlugin(const VoString& name);
    /// Adds a plug-in, or takes the place of the one with that name, and saves the document.
    void Register(const VoString& name, const VoString& library, const VoString& interfaceFunction,
                  const VoString& description);
    /// The plug-ins that were there at first, sorted.
    const VoStringList& GetPluginNames() const { return names_; }

private:
    void Load();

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
