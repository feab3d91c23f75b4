#pragma once

#include "audio/plugin/plugin.h"
#include "core/error/exception.h"

/// The body of every entry function: makes a plug-in when the host has none yet, and hands it the command.
template <class Plugin>
std::intptr_t VoCallPlugin(VoPlugin* plugin, std::int32_t command, VoServiceArgs* args) {
    return VoOnlyVoExceptions([&] {
        // A null plug-in is made for any command: the host may ask it for `kVoDescribe` and read the answer for
        // good.
        const bool isNothingToDelete = !plugin && command == kVoDestroy;
        return isNothingToDelete ? 0 : (plugin ? plugin : new Plugin())->Dispatch(command, args);
    });
}

/// Exports the entry function of a plug-in class: `VO_PLUGIN_ENTRY(Delay, AudioEffect)` for
/// `VoDelayAudioEffectPlugin`.
#define VO_PLUGIN_ENTRY(name, kind)                                                                          \
    extern "C" __attribute__((visibility("default"))) std::intptr_t Vo##name##kind##PluginInterface(         \
        VoPlugin* plugin, std::int32_t command, VoServiceArgs* args);                                        \
    std::intptr_t Vo##name##kind##PluginInterface(VoPlugin* plugin, std::int32_t command,                    \
                                                  VoServiceArgs* args) {                                     \
        return VoCallPlugin<Vo##name##kind##Plugin>(plugin, command, args);                                  \
    }
