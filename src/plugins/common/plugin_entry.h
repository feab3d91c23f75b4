#pragma once

#include "audio/plugin/plugin.h"
#include "core/error/exception.h"

/// Executes a command for an entry function. Creates a new plug-in if `plugin` is null.
template <class Plugin>
std::intptr_t VoCallPlugin(VoPlugin* plugin, std::int32_t command, VoServiceArgs* args) {
    return VoConvertExceptions([&] {
        // Every command except `kVoDestroy` creates a plug-in if `plugin` is null. Only `kVoAttach` returns
        // the new plug-in. After other commands, it is never destroyed, so the host can keep the description
        // that `kVoDescribe` returns.
        const bool isNothingToDelete = !plugin && command == kVoDestroy;
        return isNothingToDelete ? 0 : (plugin ? plugin : new Plugin())->Dispatch(command, args);
    });
}

/// Defines and exports the entry function of a plug-in. For example, `VO_PLUGIN_ENTRY(Delay, AudioEffect)` is
/// for the class `VoDelayAudioEffectPlugin`.
#define VO_PLUGIN_ENTRY(name, kind)                                                                          \
    extern "C" __attribute__((visibility("default"))) std::intptr_t Vo##name##kind##PluginInterface(         \
        VoPlugin* plugin, std::int32_t command, VoServiceArgs* args);                                        \
    std::intptr_t Vo##name##kind##PluginInterface(VoPlugin* plugin, std::int32_t command,                    \
                                                  VoServiceArgs* args) {                                     \
        return VoCallPlugin<Vo##name##kind##Plugin>(plugin, command, args);                                  \
    }
