#pragma once

#include <cstdint>

/// The commands that a host sends to a plug-in. The comment behind each command says what it does, with its
/// arguments in parentheses and its result after the arrow. Commands without an arrow return 0. Unknown
/// commands return -1.
enum VoPluginCommand : std::int32_t {
    kVoAttach = 0,           // connects the host (context, VoHostCallback) -> address of the plug-in
    kVoDestroy = 1,          // deletes the plug-in
    kVoDescribe = 2,         // describes the plug-in -> VoPluginInfo*, valid until kVoDestroy
    kVoReserved = 3,         // does nothing
    kVoUpdateParameters = 4, // applies changes (code, which is 0 if only parameters have changed)
    kVoOpenPanel = 5,        // opens the panel (parent VoControl*)
    kVoClosePanel = 6,       // closes the panel (parent VoControl*)
    kVoSaveSettings = 11,    // writes the settings to an element (VoXMLItem*)
    kVoLoadSettings = 12,    // reads the settings from an element (VoXMLItem*)
    kVoRegenerate = 13,      // creates a new random sound in the subsample synthesizer
    kVoCallOperation = 20,   // runs an operation (const char* name, VoServiceArgs*) -> result, -1 if unknown

    // Effects
    kVoSetEffectFormat = 100, // sets the format (channels, sample rate in Hz)
    kVoProcess = 101,         // processes a block (input channels, output channels, frames)
    kVoIsSilent = 102,        // asks whether the effect's tail has ended -> 1 if so, otherwise 0
    kVoGetLatency = 103,      // asks for the latency -> number of frames, which depends on the settings
    kVoSkip = 104,            // skips a silence instead of processing it (frames)

    // Instruments
    kVoSetVoiceFormat = 200, // sets the format (channels, sample rate in Hz)
    kVoStartVoice = 201,     // starts a voice (VoStreamRequest*) -> 0, or 1 if there is nothing to play
    kVoRenderVoice = 202,    // renders (channels, frames, void** voice) -> 0 playing, 1 ended, 2 not started
    kVoReservedForVoices = 203, // does nothing
    kVoEndVoice = 204,          // destroys a voice and sets its handle to null (void** voice)
    kVoImportSample = 205,      // adds the instrument's sound file to a list (VoImportedFileList*)
};
