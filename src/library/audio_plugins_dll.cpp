/*
 * Sets up the module with its panel factory and shared configuration, and registers the plug-ins
 * of a static table for a given library path, with instruments and effects going to separate
 * plug-in systems.
 */
#include "library/audio_plugins_dll.h"

#include "audio/library/plugin_system.h"
#include "plugins/panels/panels.h"
#include "plugins/plugin_table.h"

void VoAudioPluginsDLL::Initialize() {
    VoWindowsModule::Initialize();
    VoSetPanelFactory(VoCreatePluginPanel);
    SetName("Vornhold Kadenzo S");
    configuration_ = std::make_unique<VoAudioPluginsConfiguration>();
}

void VoAudioPluginsDLL::RegisterAllPlugins(const VoString& library) {
    if (library.IsEmpty()) // an empty path would replace a valid registration
        VoThrow(VoTranslate("The path of the library is missing."));
    std::vector<VoPluginRegistration> effects, instruments;
    // Entries without a registered name are skipped and never reach either system.
    for (const VoPluginDescriptor& plugin : kVoPlugins)
        if (plugin.registeredName)
            (plugin.isInstrument ? instruments : effects)
                .push_back({VoString::FromLiteral(plugin.registeredName), library,
                            plugin.GetEntryFunctionName(), VoString::FromLiteral(plugin.description)});
    // Taken after the lists are complete and passed to both calls, so one lock covers both
    // registrations.
    const VoFolderLock lock = VoPluginSystem::LockDocumentFolder();
    VoAudioStreamPluginSystem().Register(instruments, lock);
    VoAudioEffectPluginSystem().Register(effects, lock);
}
