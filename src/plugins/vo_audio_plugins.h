#pragma once

#include "audio/plugin/command.h"
#include "audio/plugin/parameter.h"
#include "audio/plugin/plugin.h"
#include "audio/plugin/stream_plugin.h"
#include "core/module/host_interface.h"
#include "core/module/module.h"
#include "data/xml/item.h"

// This is the manual for authors of hosts. Here is a short but complete host, which adds an echo to a sound:
//
//     #include "host/library.h"
//     #include "plugins/vo_audio_plugins.h"
//
//     int main() {
//         VoHostLibrary library(VO_LIBRARY_PATH);
//         VoHostPlugin delay(library.FindEntryFunction("VoDelayAudioEffectPluginInterface"));
//         float sound[48000] = {1.0f};
//         float* channels[] = {sound};
//         delay.Call(kVoSetEffectFormat, 1, 48000);          // one channel at 48 kHz
//         delay.Call(kVoProcess, channels, channels, 48000); // input, output and number of frames
//     }
//
// `VoHostLibrary` loads the library, and `VoHostPlugin` is a plug-in. Both classes are in host/library.h,
// which is installed together with the library.
//
// BUILDING A HOST
// README.md explains how to build the example. Use C++20 with g++ 12 or later, or with clang 14 or later.
//
// - Your host and the library exchange C++ objects. So build your host again with the headers of each new
//   version. `VoHostLibrary` refuses to load a library whose classes differ from those of your host.
// - Clang 17 and later need the option `-fno-assume-unique-vtables`. Otherwise `dynamic_cast` returns null
//   for the controls of a panel. The CMake package sets this option.
// - Don't define `_GLIBCXX_DEBUG`. It changes the size of containers, so the headers of the library wouldn't
//   compile. The address sanitizer and the undefined-behavior sanitizer work.
// - Only one module of a program may use the library: either the program itself or a single shared library.
//   If two modules use it, the program can crash as soon as one of them destroys its `VoHostLibrary`. So if
//   you wrap the plug-ins for another plug-in format, put all of them into one shared library.
// - The CMake package defines `VO_LIBRARY_PATH` as the path of the installed library. If you distribute your
//   program, put the library next to it, and use `VoHostLibrary::GetDefaultPath` instead.
//
// PLUG-INS AND COMMANDS
// A host controls a plug-in by commands, such as `kVoProcess`. `VoHostPlugin::Call` sends a command with up
// to four arguments, which are numbers or pointers. audio/plugin/command.h lists all commands with their
// arguments and results. Pass pointers with exactly the types in this list, because the plug-in can't check
// them.
//
// The library exports one function for each plug-in. Pass it to the constructor of `VoHostPlugin`:
//
//   Effects
//     VoTremoloAudioEffectPluginInterface              VoDelayAudioEffectPluginInterface
//     VoEqualizerAudioEffectPluginInterface            VoBandPassAudioEffectPluginInterface
//     VoAutopanAudioEffectPluginInterface              VoPhaserAudioEffectPluginInterface
//     VoVibratoAudioEffectPluginInterface              VoWaveShaperAudioEffectPluginInterface
//     VoStereoExpanderAudioEffectPluginInterface       VoRingModulatorAudioEffectPluginInterface
//     VoCompressorAudioEffectPluginInterface           VoConvolverAudioEffectPluginInterface
//     VoLimiterAudioEffectPluginInterface              VoAnalyzerAudioEffectPluginInterface
//     VoGraphicalEqualizerAudioEffectPluginInterface
//   Instruments
//     VoSamplerAudioStreamPluginInterface              VoMultiSamplerAudioStreamPluginInterface
//     VoSubSampleSynthesizerAudioStreamPluginInterface VoScratcherAudioStreamPluginInterface
//     VoSynthesizer4NNAudioStreamPluginInterface
//
// `kVoPlugins` (plugins/plugin_table.h) is a table of all plug-ins with their descriptions. `VoCreatePlugin`
// (host/plugins.h) creates a plug-in from a row of this table.
//
// TEXTS
// All texts are `VoString`s. String literals are converted automatically. For other texts, use
// `VoString::FromUTF8`.
//
// PARAMETERS
// `VoHostPlugin::GetParameters` returns the parameters of a plug-in, and `FindParameter` returns a single
// one. `vohost info PLUGIN` lists their identifiers and ranges. You can read and write their values at any
// time and on any thread. Afterwards, send `kVoUpdateParameters`, so that the plug-in applies the new values:
//
//     delay.FindParameter("delay")->SetReal(0.35); // seconds
//     delay.Call(kVoUpdateParameters, 0);          // 0: only parameters have changed
//
// Some values differ from the displayed ones. For example, a frequency is stored as its logarithm: 3 is 1000
// Hz. `VoParameterFormatter` (audio/plugin/parameter_formatter.h) converts a value to a text for the user,
// such as "350 ms", and parses a text that the user has typed:
//
//     VoParameterDescriptor& frequency = *bandPass.FindParameter("highfreq");
//     frequency.SetValue(VoParameterFormatter(frequency).Parse("300 Hz"));
//
// `kVoUpdateParameters` may wait for another thread that is loading settings. So don't send it on the audio
// thread, even if that thread writes the parameters.
//
// SETTINGS
// The settings of a plug-in are everything that it saves, such as parameters, drawn curves and the name of a
// sound file. `kVoSaveSettings` writes the settings to an XML element with the name "settings", and
// `kVoLoadSettings` reads them:
//
//     VoXMLItem settings("settings");
//     delay.Call(kVoSaveSettings, &settings);
//     settings.SaveToFile("delay.xml"); // `LoadFromFile` reads the file
//
// Numbers are saved with four decimals, so a loaded value may differ slightly from the saved one. If your
// host automates a parameter, the settings contain its current value, not the one that the user has set.
//
// To reset a plug-in, create a second one of the same type, and load the settings that it saves. Don't load
// an empty element instead: the equalizer would keep its bands, and Synthesizer4NN would play all its sources
// at full volume.
//
// PROCESSING SOUND
// Send `kVoSetEffectFormat` each time that playback, a recording or an export starts, even if the format is
// the same. This command clears all sound in the effect, such as echoes. Then send `kVoProcess` for each
// block.
//
// - The input and the output are arrays of pointers. Each pointer leads to the 32-bit float samples of one
//   channel. The input and the output may be the same array. But if an output channel uses the memory of an
//   input channel, both must have the same index. Otherwise the effect reads samples that it has already
//   replaced.
// - Blocks may have any length, and the length may change from block to block.
// - Effects process the first eight channels and copy all others.
// - If you change settings while sound is playing, the effect crossfades to them.
// - Before the first `kVoSetEffectFormat`, an effect doesn't write to the output.
// - `kVoSetEffectFormat` doesn't reset the oscillators of tremolo, autopan, phaser, vibrato and ring
//   modulator. If you need exactly the same samples each time, create new plug-ins.
//
// To save processor time during silence, you can send `kVoSkip` instead of `kVoProcess` for a block. This is
// allowed if the input of the block is silent, the output of the previous block was silent, and `kVoIsSilent`
// returns 1. Don't rely on `kVoIsSilent` alone, because it ignores the short tail of filters.
//
// Some effects have a latency: their output is late. `kVoGetLatency` returns it in frames. To keep several
// tracks in time, add up the latencies of the effects in each track, and delay the faster tracks. Ask after
// `kVoSetEffectFormat`, and again after each change of the settings.
//
// `VoReadSoundFile` (host/sound/sound_reader.h) and `VoWriteWaveFile` (host/sound/wave_writer.h) read and
// write whole sounds. `VoProcessSound` (host/plugins.h) sends a whole sound through an effect, and
// compensates the latency.
//
// PLAYING NOTES
// Send `kVoSetVoiceFormat` before the first note. `kVoStartVoice` starts a note, which is called a voice:
//
//     void* voice = nullptr; // receives the handle of the voice
//     VoStreamRequest request{.layerGain = {1, 1}, .gain = 1, .pitch = 1, .stream = &voice};
//     instrument.Call(kVoSetVoiceFormat, 2, 48000); // two channels at 48 kHz
//     bool isPlaying = instrument.Call(kVoStartVoice, &request) == 0; // 1: there is nothing to play
//     while (isPlaying) {
//         isPlaying = instrument.Call(kVoRenderVoice, channels, 512, &voice) != 1;
//         Play(channels); // your function
//     }
//     instrument.Call(kVoEndVoice, &voice);
//
// - A `pitch` of 1 plays a recording at its original pitch, and 2 plays it an octave higher. Only the
//   scratcher plays at the speed of its drawn curve, and a `pitch` of 2 makes it four times as fast. The
//   settings of Synthesizer4NN contain the frequency for a pitch of 1 and the length of a note. At first,
//   these are 300 Hz and 100 ms.
// - `gain` is the linear gain of the note. Only the multisampler ignores it, and uses `layerGain` instead:
//   the first value is the gain, and the second value is the velocity from 0 to 1.
// - `startDelay` is the number of frames after which the voice starts. In blocks before the start,
//   `kVoRenderVoice` writes nothing and returns 2. Don't mix these blocks.
// - `kVoRenderVoice` renders the next block of a single voice. Your host must mix the voices. The result is 1
//   if the voice has ended in this block.
// - Send `kVoEndVoice` for each voice, even if the voice has ended by itself.
// - Instruments have no release phase. To end a note early, fade out its next block, and then send
//   `kVoEndVoice`.
// - End all voices before you send `kVoSetVoiceFormat` again. Otherwise they continue at the old sample rate.
// - Also end all voices of an instrument before you destroy it. Another instrument can't continue them.
//
// SOUND FILES
// All instruments except Synthesizer4NN play a file. The attributes "filename" and "subpath" in their
// settings contain the name of the file and its subfolder. The sampler and the scratcher look for it in the
// folder `Samples`, the multisampler in `MultiSamples`, and the subsample synthesizer in
// `SubSampleLibraries`. README.md explains where these folders are. To get their paths, create an object of
// the class `VoAudioPluginsConfiguration` (audio/library/audio_plugins_configuration.h). Do this after you
// have created a `VoHostLibrary`, which sets up the folders. Otherwise, on a new computer, the library would
// expect the sound files in the current folder from then on.
//
// The sampler can also import a file from any folder. If the file isn't in `Samples`, the sampler copies it
// to a subfolder of `Samples/Imported`:
//
//     // copies /home/me/kit/snare.wav to the subfolder Samples/Imported/Drums
//     VoServiceArgs file("Drums", "/home/me/kit", "snare.wav");
//     sampler.Call(kVoCallOperation, "ImportSample", &file); // returns 1 if the file can't be played
//
// The copy replaces a file with the same name in this subfolder, also for other projects. So choose a
// different subfolder for each project and each source folder. Otherwise, if a project contains the
// `snare.wav` of two drum kits, both samplers play the same file when the project is loaded again.
//
// Your host can list the sound files that a project needs, for example to copy them to another computer.
// Create a `VoImportedFileList` (plugins/common/sample_import.h), and pass its address to each sampler and
// scratcher with the command `kVoImportSample`. In spite of its name, this command only adds the path of the
// instrument's file to the list. A full list (`IsFull`) stays unchanged.
//
// There is one exception: if the file is in the custom folder that the user has selected in the panel, the
// instrument first copies it to a subfolder of `Samples/Imported`. The list then contains the path of the
// copy, and the next `kVoSaveSettings` saves this path, too.
//
// If a file is missing, the instrument is silent. The sampler and the scratcher are also silent if the sound
// doesn't fit into the free memory of the computer. An instrument without a sound tries to load its file
// again when you load settings or open the panel.
//
// EXPORTING SOUND
// You can render faster than real time, except with the multisampler. It has only the first 2.5 seconds of
// long recordings in memory, and loads the rest while the note is playing. If you render too fast, this data
// arrives too late, and the note fades out early. `VoRenderNote` (host/plugins.h) renders in real time if
// `isRealTime` is true. Recordings that have been played once stay in memory as long as a multisampler uses
// their file with the same value of the parameter `maxlength`. So only the first export must be slow, unless
// you create new plug-ins for each export or change `maxlength`.
//
// Two exports may differ, because the noise of the synthesizer is random. The multisampler also selects
// random recordings if there are several for the same velocity.
//
// THREADS
// The user-interface thread is the thread that creates the first `VoHostLibrary`.
//
// - Send the commands that process or render sound on your audio thread, or on the thread of an export. These
//   are the commands from `kVoSetEffectFormat` to `kVoSkip` and from `kVoSetVoiceFormat` to `kVoEndVoice` in
//   audio/plugin/command.h.
// - Send `kVoUpdateParameters` on the user-interface thread, or on any other thread that may wait.
// - Send all other commands on the user-interface thread.
//
// While a plug-in processes a block, it allocates no memory and never waits for slow work of other threads.
// The stack of your audio thread must have at least 256 KB.
//
// If your host uses `fork` without `exec`, load the library after the call of `fork`. If it is loaded before,
// the new process can hang, because `fork` doesn't copy the library's threads.
//
// ERRORS
// Commands throw exceptions of the type `VoException` only. It is a `std::exception`, and its message is for
// the user.
//
// If `kVoSetEffectFormat` or `kVoSetVoiceFormat` fails, the plug-in keeps its previous format. But if the new
// format has fewer channels, the previous format doesn't fit your blocks any more. The plug-in then writes no
// output until you have set a format successfully.
//
// Some errors can't be thrown, for example because they happen on another thread of the library. To receive
// them, pass a function to `VoInstallFailureListener` before you create the first `VoHostLibrary`. If an
// instrument can't read its sound file, only the panel explains the reason.
//
// SHOWING A PANEL
// The panel of a plug-in contains drawn curves, level meters and everything else that isn't a parameter. Some
// plug-ins, such as the delay, have an empty panel. `VoHostPluginWindow` is a window that shows the
// parameters and the panel. If the window is too small for them, the user can scroll.
//
// This example shows a plug-in until the user closes the window. It needs host/look/host_style.h,
// host/window/plugin_window.h and host/window/screen.h:
//
//     VoHostLibrary library(VO_LIBRARY_PATH);
//     VoHostDesktop& desktop = library.GetWindowSystem().GetDesktop();
//     VoHostScreen screen(desktop);
//     library.GetWindowSystem().SetDefaultStyle(std::make_unique<VoHostStyle>(screen.GetScale()));
//     VoHostPlugin compressor(library.FindEntryFunction("VoCompressorAudioEffectPluginInterface"));
//     VoHostPluginWindow window(compressor, "Compressor");
//     window.OpenPanel();
//     window.Show();
//     desktop.SetInputSource(&screen);
//     desktop.Run();
//
// Set the style before you create the first window. The desktop (`VoHostDesktop`) draws all windows to
// memory, and the screen (`VoHostScreen`) displays them.
//
// - To show the panel alone, send `kVoOpenPanel` with the address of a `VoWindow` (gui/control/panel.h) or
//   another empty control, converted to `VoControl*`. A `VoWindow` doesn't scroll: it becomes larger if the
//   panel needs more space.
// - `VoHostScreen` receives all events of SDL. If your host uses SDL itself, show the panel in your own
//   window, as described below.
// - `Run` returns when the last window is closed. If your host has other work to do in the meantime, write a
//   `VoHostInputSource`, and pass it to `SetInputSource` instead of the screen. Its function
//   `HandleNextInput` does this work and then returns the result of `screen.HandleNextInput()`. The desktop
//   calls it about sixty times a second, even while a dialog is open.
// - For another appearance, write a `VoStyle` (gui/control/style.h). Derive it from `VoHostStyleBase`
//   (host/look/style_base.h), which handles clicks on the buttons in title bars.
//
// CHANGES IN A PANEL
// A plug-in notifies your host with these codes:
//
// - `kVoSettingsChanged`: the user has changed settings in the panel. Mark the project as changed.
// - `kVoPanelChanged`: the panel has other controls now, and may need more space. A `VoHostPluginWindow`
//   then becomes larger by itself. If you have sent `kVoOpenPanel` with a window of your own, call
//   `ResetStyleSizes` of this window.
//
// `VoHostPlugin::GetNotificationEvent` returns the event that is fired after each notification, and
// `TakeNotifications` returns the codes that were received since the last call. Insert the following lines
// before `desktop.Run()` in the example above. Your function is called until `window` is destroyed:
//
//     compressor.GetNotificationEvent().Connect(window, [&] {
//         for (const std::int32_t code : compressor.TakeNotifications())
//             if (code == kVoSettingsChanged)
//                 MarkProjectAsChanged(); // your function
//     });
//
// If the user changes a parameter in a `VoHostPluginWindow`, you also receive `kVoSettingsChanged`. You can
// also receive it when you open the panel of an instrument without a sound, because the panel then tries to
// load one.
//
// Instruments that play a file also send `kVoSettingsChanged` during `kVoLoadSettings`. When you load a
// project, call `TakeNotifications` directly after this command, and ignore the result. The event is
// delivered later, but your function then gets no codes and doesn't mark the project as changed.
//
// If your host writes parameters or loads settings while a `VoHostPluginWindow` is open, for example for
// automation or undo, call `UpdateParameterControls` of this window. Most plug-ins send no notification for
// such changes.
//
// CLOSING A PANEL
// A plug-in has only one panel at a time. The controls of the panel use data of the plug-in. So destroy a
// `VoHostPluginWindow` before its plug-in. This also closes the panel. If you have sent `kVoOpenPanel`
// yourself, close the panel in this order:
//
// 1. Send `kVoClosePanel` with the same control.
// 2. Destroy the control that contains the panel.
// 3. Now you can open another panel, or destroy the plug-in.
//
// SHOWING A PANEL IN YOUR OWN WINDOW
// A panel can also appear in a window of another toolkit. Without a `VoHostScreen`, the desktop draws only to
// memory. Your host copies the picture to its own window, and passes the user's input to the desktop. The
// following lines use `library`, `desktop` and `compressor` from the example above:
//
//     library.GetWindowSystem().SetDefaultStyle(std::make_unique<VoHostStyle>(1)); // 2 doubles all sizes
//     VoHostPluginWindow window(compressor, "Compressor");
//     window.OpenPanel();
//     desktop.EmbedWindow(window, VoMakeRectAt({0, 0}, {width, height})); // the size of your window
//     window.Show();
//     desktop.SetInputSource(&input); // your `VoHostInputSource`, see below
//
//     // when your window gets another size
//     desktop.EmbedWindow(window, VoMakeRectAt({0, 0}, {width, height}));
//
//     // when your window receives input
//     desktop.MoveMouse({x, y});
//     desktop.PressButton(VoClick::kLeft, clicks); // `clicks` is 2 for the second press of a double click
//
//     // about sixty times a second
//     desktop.AdvanceTime(milliseconds); // time since the last call
//     desktop.ProcessEvents();
//     for (const VoRect& part : desktop.TakePaintedRects(window))
//         Paint(desktop.GetWindowBitmap(window), part); // your function, which draws a part of a bitmap
//
// - host/window/desktop.h has further functions for input, such as `ReleaseButton`, `TurnWheel` and
//   `PressKey`. If a key types a character, call `TypeCharacter` after `PressKey`.
// - Menus and dialogs are separate windows on the same desktop, and your host must draw them, too.
//   `GetVisibleWindows` returns all windows, and `TakeScreenshot` returns a picture in which they overlap as
//   on a screen.
// - A menu or a dialog opens during a call of the desktop, such as `ProcessEvents`. This call returns when
//   the menu or dialog is closed. Until then, the desktop calls `HandleNextInput` of your `VoHostInputSource`
//   repeatedly. This function must do the same as your event loop: wait for input, pass it to the desktop,
//   call `AdvanceTime` and `ProcessEvents`, draw, and return true. If it returns false, menus and dialogs
//   close.
// - If the panel needs more space than your window has, its picture is larger than your window.
//   `GetWindowRect` returns the actual size. If the panel can't be stretched, a part of your window stays
//   empty.
// - To show panels in several windows, embed each of them in its own area of the desktop. For example, the
//   areas can start at {0, 0} and {5000, 0}. Mouse positions are relative to the desktop, not to an area.
//
// REGISTERING THE PLUG-INS
// Some hosts find plug-ins in the files VoAudioEffects.vops and VoAudioStreams.vops. These files are in the
// application data folder, which is `$XDG_DATA_HOME` or ~/.local/share. `vohost register` adds the plug-ins
// of the library to them, except GraphicalEqualizer. Your host can do the same with this service. Its
// argument is the path of the library in UTF-8:
//
//     VoServiceArgs path("/usr/lib/VoAudioPlugins.so");
//     library.CallService("VoRegisterAllPlugins", &path); // throws a `VoException` if it fails
//
// UNLOADING THE LIBRARY
// The destructor of `VoHostLibrary` unloads the library. Before that, destroy everything that comes from the
// library: plug-ins, voices and texts. The characters of a text may be in the memory of the library.
// `VoString::ToOwned` returns a copy that remains valid.
//
// Don't load or unload libraries on two threads at the same time.
//
// LOADING THE LIBRARY YOURSELF
// You need this section only if your host doesn't use the classes in host/library.h.
//
// The library and your host each contain a copy of the same framework, which has classes for texts, events
// and controls. Both copies must use the same memory functions and the same lock for events.
// `VoDynamicLibrary` (core/module/dynamic_library.h) loads the library and passes the memory functions and
// the lock of your host to it. Before you create this object:
//
// - If your host has memory functions of its own, pass them to `VoInstallMemoryTable` before you create the
//   first `VoString`. The library refuses a sound that doesn't fit into the free memory of the computer, even
//   if your functions have reserved enough memory for it.
// - If your host has windows, pass your `VoWindowsConfiguration` (core/module/host_interface.h) to
//   `VoSetWindowsConfiguration`. The library calls its function `WakeUp` when there are new events. Then call
//   `DeliverNextEvent` on the user-interface thread until it returns false.
// - Call `VoSetUpSoundFolder` (host/sound_folder.h). Otherwise the library expects sound files in the current
//   folder, and saves the path of this folder in its configuration file.
//
// The functions of the plug-ins have this type:
//
//     std::intptr_t entry(VoPlugin* plugin, std::int32_t command, VoServiceArgs* args);
//
// To create a plug-in, call its function with null for `plugin` and with the command `kVoAttach`. The result
// is the address of the new plug-in. Pass this address with all further commands, the last of which is
// `kVoDestroy`. `kVoDescribe` returns a `VoPluginInfo`, which contains the parameters.
//
// `kVoAttach` has two arguments: a number or pointer of your choice, and a `VoHostCallback`, which you must
// convert to `std::intptr_t`. The plug-in calls this function to notify your host of changes, and passes your
// number or pointer to it. For changes in the panel, the plug-in calls it on the user-interface thread,
// otherwise on the thread that has sent the current command.
//
// An exception of the library becomes invalid when the library is unloaded. `VoCallLibrary`
// (core/module/dynamic_library.h) converts it to an exception of your host.
//
// You can also load the library without `VoDynamicLibrary`. Then call its function `VoLibraryDLLInitialize`
// with a `VoLibraryInitBlock` (core/module/host_interface.h). This block contains the addresses of the
// objects that `VoGetMemoryTable` and `VoGetEventLock` return, and the path of the library. The function
// returns a `VoModule`, or null if the library can't start. Then call `VoModule::CallService` twice: with the
// name "VoWindowsConfiguration" and your `VoWindowsConfiguration`, and with the name "VoFailureListener" and
// your function for errors. The result is -1 if the call has failed.

/// Starts the library. Later calls replace the memory functions and the lock, and return the same module.
extern "C" __attribute__((visibility("default"))) VoModule*
VoLibraryDLLInitialize(const VoLibraryInitBlock* block);
