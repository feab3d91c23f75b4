#pragma once

#include <cstdint>

/// What a host tells a plug-in to do: with its arguments and, behind the arrow, the answer. Where none stands, it is 0.
/// Unknown ones answer -1.
enum VoPluginCommand : std::int32_t {
    kVoAttach = 0,           // context, VoHostCallback -> the plug-in
    kVoDestroy = 1,          // the plug-in ends
    kVoDescribe = 2,         // -> VoPluginInfo*, valid until kVoDestroy
    kVoReserved = 3,         // nothing happens
    kVoUpdateParameters = 4, // code (0): you have written parameters
    kVoOpenPanel = 5,        // parent VoControl*
    kVoClosePanel = 6,       // parent VoControl*
    kVoSaveSettings = 11,    // VoXMLItem*
    kVoLoadSettings = 12,    // VoXMLItem*
    kVoRegenerate = 13,      // makes anew what is random
    kVoCallOperation = 20,   // name (const char*), VoServiceArgs* -> its result; -1 for an unknown name

    // Effects
    kVoSetEffectFormat = 100, // channels, samples a second
    kVoProcess = 101,         // input channels, output channels, frames
    kVoIsSilent = 102,        // -> 1 when nothing sounds on
    kVoGetLatency = 103,      // -> frames; settings change it
    kVoSkip = 104,            // frames: they are left out

    // Instruments
    kVoSetVoiceFormat = 200, // channels, samples a second
    kVoStartVoice = 201,     // VoStreamRequest* -> 0, or 1 when there is nothing to play
    kVoRenderVoice = 202,    // channels, frames, address of the handle -> 0 sounds on, 1 ended, 2 not begun
    kVoReservedForVoices = 203, // nothing happens
    kVoEndVoice = 204,          // address of the handle
    kVoImportSample = 205,      // record of 256 VoString and a count
};
