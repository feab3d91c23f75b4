#pragma once

#include "audio/plugin/command.h"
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
// `VoHostLibrary` (host/library.h) does all of this and brings a heap, a lock and windows along; `VoDynamicLibrary`
// does it with what your copy has (`VoSetWindowsConfiguration`). One thread at a time loads or ends libraries.
// The service "VoRegisterAllPlugins" (argument: the library's path in UTF-8) writes down which plug-ins there
// are, in VoAudioEffects.vops and VoAudioStreams.vops in the folder of application data.
//
// BUILDS. g++ from 12 and clang from 14 on, with C++20. Clang from 17 on needs `-fno-assume-unique-vtables`, or
// `dynamic_cast` answers null for the controls of a panel; the CMake package passes it.
// Objects cross the boundary as classes that both sides have compiled: build your host anew with the headers of each
// version. `VoHostLibrary` and `VoDynamicLibrary` refuse a library whose classes differ from yours. With
// `-D_GLIBCXX_DEBUG` containers are larger, and a `static_assert` stops your build: leave it out.
//
// TEXTS are `VoString`s. "Literals" become one by themselves, others by `VoString::FromUTF8`.
//
// PLUG-INS. Each has an entry function:
//   std::intptr_t entry(VoPlugin* plugin, std::int32_t command, VoServiceArgs* args);
// `kVoAttach` with a null plug-in makes one and answers its address, which every later command passes. The
// arguments are up to four numbers or pointers.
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
// COMMANDS stand in audio/plugin/command.h, with their arguments and answers.
//
// BLOCKS. Channels are arrays of pointers to 32-bit float samples; input and output may be the same buffers.
// Plug-ins process eight channels; further ones pass through. An effect that has no format yet leaves the output as it
// is. `kVoSkip` may stand for a block while the input is silent, the last output was silent, too, and `kVoIsSilent`
// answers 1: filters ring on in spite of that answer.
// `VoReadSoundFile` (host/sound/sound_reader.h) and `VoWriteWaveFile` (host/sound/wave_writer.h) bring whole
// sounds; `VoProcessSound` (host/plugins.h) sends one through an effect and leaves out what would make it late.
//
// A TAKE begins with `kVoSetEffectFormat`, also when the format stays: nothing that an effect heard before
// comes out after it, and all settings count from the first sample. Those that change while sound passes fade
// in. A format that raises an exception doesn't count: the one before it stays. Only the oscillators of tremolo,
// autopan, phaser, vibrato and ring modulator go on where the last take has left them: new plug-ins give the same bits.
//
// A VOICE is the handle that `kVoStartVoice` writes to `stream`, where a request names it. This one asks for the sound
// as it is: `VoStreamRequest request{.layerGain = {1, 1}, .gain = 1, .pitch = 1, .stream = &voice}`. Every voice that
// was started is ended by `kVoEndVoice`, also one that has ended by itself. End them all before `kVoSetVoiceFormat`:
// they would go on at the old rate. `kVoRenderVoice` fills a block with one voice, and you add them up. While the voice
// has not begun, it leaves the block as it was. There is no release: to end a note early, fade its next block out, then
// send `kVoEndVoice`.
//
// AN EXPORT renders as fast as it can, but for the multisampler. Of a long recording that has the first 2.4 seconds at
// once and loads the rest while they sound; no block waits for the disk, and a voice that is rendered faster than one
// would listen ends in silence. `VoPlayNote` (host/plugins.h) takes its time with `isInTime`. What has sounded once is
// there for as long as the settings name that file. The synthesizer's noise is another one in every take: two exports of
// a song differ, too, where it plays.
//
// SOUNDS. All instruments but the synthesizer play a file, which "filename" and "subpath" in their settings name. They
// look for it in `Samples`, `MultiSamples` and `SubSampleLibraries` below `VoAudioPlugins` in the folder of application
// data, or where `GlobalPath` in VoAudioPluginsConfiguration.cfg there says; a `VoAudioPluginsConfiguration` of your
// own (audio/library/audio_plugins_configuration.h) tells. `VoHostLibrary` writes that path on the first start. Without
// it, call `VoGiveSoundsAHome` (host/sound_home.h) before you load the library, which else writes down the current
// folder. The sampler plays a file from anywhere:
//   VoServiceArgs file("Drums", "/home/me/kit", "snare.wav"); // in UTF-8
//   sampler.Call(kVoCallOperation, "ImportSample", &file);    // 0, or 1 where that is no sound and nothing plays
// One that lies elsewhere is copied to `Imported/Drums` in the folder of samples first. `kVoImportSample` adds the file
// that the sampler or the scratcher plays to a `VoImportRecord` (plugins/common/sample_import.h), so that a project can
// take it along. A file that is missing is looked for again when settings are loaded or the panel opens.
//
// PARAMETERS lie in `VoPluginInfo::parameters`. Write their current values in place, at any time and on any
// thread, and send `kVoUpdateParameters` afterwards. Where your audio thread writes them, another one sends that soon
// after, since the command may wait. A parameter's text function shows its value and reads it as people write it. It
// may be null: then `format` is the pattern of the text ("{0} samples"; when it is empty too, the number itself),
// choices show their names, and switches "on" and "off". `VoWrittenParameter` (audio/plugin/written_parameter.h) does
// all of this for every kind, and refuses what a parameter would misunderstand.
//
// SETTINGS are all that a plug-in keeps, parameters included. `kVoSaveSettings` writes them into a `VoXMLItem` named
// "settings", and `kVoLoadSettings` reads them there. `SaveToFile` and `LoadFromFile` of that class make files of them.
// Numbers have four decimals there. What is loaded may differ in the fifth from what was saved, also from the values
// that a new plug-in starts with.
//
// PANELS. `kVoOpenPanel` fills an empty control of yours with the plug-in's panel. This shows one in a window
// until somebody closes it (with host/library.h, host/look/host_style.h and host/window/screen.h):
//
//   VoHostLibrary library(VO_LIBRARY_PATH);
//   VoHostDesktop& desktop = library.GetWindows().GetDesktop();
//   VoHostScreen screen(desktop);
//   library.GetWindows().SetDefaultStyle(std::make_unique<VoHostStyle>(screen.GetScale()));
//   VoHostPlugin equalizer(library.FindEntry("VoEqualizerAudioEffectPluginInterface"));
//   VoWindow window(nullptr, "equalizer", "Equalizer", {800, 600});
//   equalizer.Call(kVoOpenPanel, static_cast<VoControl*>(&window));
//   window.Show();
//   desktop.SetInput(&screen);
//   desktop.Run();
//   equalizer.Call(kVoClosePanel, static_cast<VoControl*>(&window));
//
// In this order: without windows and a style, a window can't be made. `VoHostScreen` takes all events of SDL: where you
// use it yourself, show panels in a window of your own. Regular work of your host goes into a `VoHostInput` around the
// screen: its `HandleNext` does that work and answers what the screen's does, some sixty times a second, also while a
// dialog is open.
//
// A LOOK OF YOUR OWN is a `VoStyle` (gui/control/style.h) in place of the `VoHostStyle`. Derived from `VoHostStyleBase`
// (host/look/style_base.h), it has captions whose buttons work.
//
// A WINDOW OF YOUR OWN, made by any toolkit, shows a panel as well. The desktop is a picture in memory: your events
// move it, and you paint what changed. In place of the lines with `screen`, and without `Run` where you have a loop of
// your own:
//
//   library.GetWindows().SetDefaultStyle(std::make_unique<VoHostStyle>(1)); // first of all; 2 is twice as large
//   desktop.Embed(window, VoRectAt({0, 0}, {width, height}));               // with its panel open; at each size anew
//   window.Show();
//   desktop.SetInput(&events);                    // your `VoHostInput`: hands on one event after the other
//
//   desktop.MoveMouse({x, y});                    // what they do; host/window/desktop.h has keys, wheel and more
//   desktop.PressButton(VoClick::kLeft, clicks);  // 2: it is the second of a double click
//   desktop.PassTime(milliseconds);               // since the last call, some fifty times a second
//   desktop.Settle();
//   for (const VoRect& part : desktop.TakeChanges(window))
//       Paint(desktop.GetPicture(window), part);  // yours
//
// Menus and dialogs are windows on the same desktop, of which `GetShownWindows` tells; `TakePicture` shows all as they
// lie over one another. While one is open, the desktop asks `events` for more by itself. Several windows of yours show
// different places of the desktop.
//
// The panel has what can't be set by parameters alone, and is empty where they are all. `VoHostPluginWindow`
// (host/window/plugin_window.h) is a window with both, and scrolls where it is too small for them. Others grow to what
// their panel needs. What can't stretch leaves a part of your window free. `GetWindowRect` tells. Parameters that you
// write or load yourself, as automation and undo do, a `VoHostPluginWindow` shows after `ShowParameters`.
//
// A plug-in has one panel at a time: send `kVoClosePanel` before you end that control, and end it before you
// open another or send `kVoDestroy`, because the plug-in owns the curves that it paints. A panel keeps
// nothing in the state of your window (it switches `saveSubControlState` off): what a person sets are the
// plug-in's settings. The callback's codes say what happened: `kVoSettingsChanged`, they are others, and worth
// saving; `kVoPanelChanged`, the panel has other controls, and may need more room. `VoHostPlugin` keeps them for you
// (`TakeNotifications`) and tells of them (`GetNotifiedEvent`), also of what a person sets in the other controls of a
// `VoHostPluginWindow`. The parameters that you write yourself send none. Instruments with files send the first also
// while you load their settings: mark a song as unchanged only after that was delivered.
//
// LIFETIMES. Nothing that comes from the library outlives it: plug-ins, voices, descriptors, texts (which may
// lie in its own memory: `VoString::ToOwned` copies them) and exceptions. End them before you unload it.
//
// THREADS. The commands from `kVoSetEffectFormat` to `kVoSkip` and from `kVoSetVoiceFormat` to `kVoEndVoice`
// belong to your audio thread, or to that of an export; a block waits for nothing and allocates nothing. All others
// come from the user-interface thread, and `kVoUpdateParameters` also from any that may wait, as an export's may. The
// callback is called on the thread that gave the command.
//
// FAILURES. Entry functions and "VoRegisterAllPlugins" raise `VoException`, a `std::exception` whose message
// is for the user, and nothing else. Everything else answers a failure value and raises nothing. Such an
// exception ends with the library: `VoCallLibrary` turns it into one of your own. What is swallowed where
// nothing may be raised is told to your `VoFailureListener`: install it (`VoInstallFailureListener`) before you
// load the library, or hand it to the service of that name. A sound that is missing is no such failure: an
// instrument has nothing to play then, and its panel says why.

/// Starts the library. Later calls exchange memory table and lock and answer the same module.
extern "C" __attribute__((visibility("default"))) VoModule*
VoLibraryDLLInitialize(const VoLibraryInitBlock* block);
