#pragma once

#include "audio/plugin/parameter.h"
#include "audio/plugin/plugin.h"
#include "audio/plugin/stream_plugin.h"
#include "core/module/host_interface.h"
#include "core/module/module.h"
#include "data/xml/item.h"

// The manual for those who write a host.
//
// START. Load `VoAudioPlugins.so`, find `VoLibraryDLLInitialize` and call it with
//   - a memory table: blocks cross the boundary in both directions, so your own copy of the framework uses the
//     same table (`VoInstallMemoryTable`) before it makes its first text;
//   - a re-entrant lock for events, which your copy uses as well (`VoInstallEventLock`) and which outlives the
//     library;
//   - the library's path.
// It answers the library's module, or null when the library can't start. Then hand over your windows
// configuration:
//   VoServiceArgs args(static_cast<VoWindowsConfiguration*>(&windows));
//   module->CallService("VoWindowsConfiguration", &args);
// `VoDynamicLibrary` does all of this with what your copy has (`VoSetWindowsConfiguration`).
// The service "VoRegisterAllPlugins" (argument: the library's path in UTF-8) writes down which plug-ins there
// are, in VoAudioEffects.vops and VoAudioStreams.vops in the folder of application data.
//
// PLUG-INS. Each has an entry function: entry(plugin, command, args). Command 0 with a null plug-in makes one
// and answers its address, which every later command passes. `args` holds up to four numbers or pointers.
//
//   effects
//     VoTremoloAudioEffectPluginInterface              VoDelayAudioEffectPluginInterface
//     VoEqualizerAudioEffectPluginInterface            VoBandPassAudioEffectPluginInterface
//     VoAutopanAudioEffectPluginInterface              VoPhaserAudioEffectPluginInterface
//     VoVibratoAudioEffectPluginInterface              VoWaveShaperAudioEffectPluginInterface
//     VoStereoExpanderAudioEffectPluginInterface       VoRingModulatorAudioEffectPluginInterface
//     VoCompressorAudioEffectPluginInterface           VoConvolverAudioEffectPluginInterface
//     VoLimiterAudioEffectPluginInterface              VoAnalyzerAudioEffectPluginInterface
//     VoGraphicalEqualizerAudioEffectPluginInterface
//   instruments
//     VoSamplerAudioStreamPluginInterface              VoMultiSamplerAudioStreamPluginInterface
//     VoSubSampleSynthesizerAudioStreamPluginInterface VoScratcherAudioStreamPluginInterface
//     VoSynthesizer4NNAudioStreamPluginInterface
//
// `kVoPlugins` (plugins/plugin_table.h) has them as a table.
//
//   command                       arguments                                answer
//     0  attach                   context, VoHostCallback                  the plug-in
//     1  destroy                                                           0
//     2  describe                                                          VoPluginInfo*, valid until command 1
//     4  parameters were changed  code (0)                                 0
//     5  open the panel           parent control                           0
//     6  close the panel          parent control                           0
//    11  save the settings        VoXMLItem*                               0
//    12  load the settings        VoXMLItem*                               0
//    13  make anew what is random                                          0
//    20  named operation          name, VoServiceArgs*                     its result; -1 for an unknown name
//
//   effects
//   100  format                   channels, samples a second               0
//   101  process a block          input and output channels, frames        0
//   102  is it silent?                                                     1 when nothing sounds on
//   103  latency                                                           frames
//   104  leave out                frames                                   0
//
//   instruments
//   200  format                   channels, samples a second               0
//   201  start a voice            VoStreamRequest*                         0, or 1 when there is nothing to play
//   202  render a block           channels, frames, address of the handle  0 sounds on, 1 has ended, 2 not yet begun
//   204  end a voice              address of the handle                    0
//   205  import the sample        record of 256 VoString and a count       0
//
// Any other command answers -1. Channels are arrays of pointers to 32-bit float samples; input and output may
// be the same buffers. Plug-ins process eight channels; further ones pass through.
//
// A TAKE begins with command 100, also when the format stays: nothing that an effect heard before comes out after
// it, and all settings count from the first sample. Those that change while sound passes fade in.
//
// PARAMETERS lie in `VoPluginInfo::parameters`. Write their current values in place, at any time and on any
// thread, and send command 4 afterwards. A parameter's text function shows its value and reads it as people
// write it. It may be null: then `format` is the pattern of the text ("{0} samples"; when it is empty too, the
// number itself), choices show their names, and switches "on" and "off". `VoWrittenParameter`
// (audio/plugin/written_parameter.h) does all of this for every kind, and refuses what a parameter would
// misunderstand.
//
// PANELS. Command 5 fills an empty control of yours with the plug-in's panel. A plug-in has one panel at a time:
// send command 6 before you end that control, and end it before you open another or send command 1, because the
// plug-in owns the curves that it paints. A panel keeps nothing in the state of your window (it switches
// `saveSubControlState` off): what a person sets are the plug-in's settings. The callback's codes say what
// happened: 1, the settings are others, and worth saving; 2, the panel has other controls, and may need more room.
//
// LIFETIMES. Nothing that comes from the library outlives it: plug-ins, voices, descriptors, texts (which may lie
// in its own memory: `VoString::ToOwned` copies them) and exceptions. End them before you unload it.
//
// THREADS. Commands 100 to 104 and 200 to 204 belong to your audio thread; a block waits for nothing and
// allocates nothing. All others come from the user-interface thread. The callback is called on the thread
// that gave the command.
//
// FAILURES. Entry functions and "VoRegisterAllPlugins" raise `VoException`, a `std::exception` whose message is
// for the user, and nothing else. Everything else answers a failure value and raises nothing. Such an exception
// ends with the library: `VoCallLibrary` turns it into one of your own.

/// Starts the library. Later calls exchange memory table and lock and answer the same module.
extern "C" __attribute__((visibility("default"))) VoModule*
VoLibraryDLLInitialize(const VoLibraryInitBlock* block);
