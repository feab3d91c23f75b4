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
    VoAudioEffectPluginSystem effects;
    VoAudioStreamPluginSystem instruments;
    for (const VoPluginListing& plugin : kVoPlugins)
        if (plugin.registeredName) {
            VoPluginSystem& system =
                plugin.isInstrument ? static_cast<VoPluginSystem&>(instruments) : effects;
            system.Register(VoString::FromLiteral(plugin.registeredName), library, plugin.GetEntryFunction(),
                            VoString::FromLiteral(plugin.description));
        }
}
