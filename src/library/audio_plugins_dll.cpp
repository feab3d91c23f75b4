#include "library/audio_plugins_dll.h"

#include "audio/library/plugin_system.h"
#include "plugins/panels/panels.h"
#include "plugins/plugin_table.h"

void VoAudioPluginsDLL::Initialize() {
    VoWindowsModule::Initialize();
    VoInstallPanelFactory(VoMakePluginPanel);
    SetName("Vornhold Kadenzo S");
    configuration_ = std::make_unique<VoAudioPluginsConfiguration>();
}

void VoAudioPluginsDLL::RegisterAllPlugins(const VoString& library) {
    if (library.IsEmpty()) // it would take the place of a good one
        VoThrow(VoTranslate("The path of the library is missing."));
    std::vector<VoPluginRegistration> effects, instruments;
    for (const VoPluginListing& plugin : kVoPlugins)
        if (plugin.registeredName)
            (plugin.isInstrument ? instruments : effects)
                .push_back({VoString::FromLiteral(plugin.registeredName), library, plugin.GetEntryFunction(),
                            VoString::FromLiteral(plugin.description)});
    const VoFolderLock lock = VoPluginSystem::Lock();
    VoAudioStreamPluginSystem().Register(instruments, lock);
    VoAudioEffectPluginSystem().Register(effects, lock);
}
