#pragma once

#include "core/text/string.h"

/// One of the library's plug-ins, as hosts find it.
struct VoPluginListing {
    const char* shortName;      ///< names its entry function
    const char* registeredName; ///< null for the one that isn't registered
    bool isInstrument;
    const char* description;

    /// As it is called among other libraries' plug-ins.
    VoString GetName() const { return "Vo" + VoString::FromLiteral(shortName); }
    VoString GetEntryFunction() const {
        return GetName() + (isInstrument ? VoString("AudioStreamPluginInterface")
                                         : VoString("AudioEffectPluginInterface"));
    }
};

/// In the order of their registration.
inline constexpr VoPluginListing kVoPlugins[] = {
    {"Sampler", "VoSampler", true, "Vornhold standard sampler plugin."},
    {"MultiSampler", "VoMultiSampler", true, "Vornhold multisampler plugin."},
    {"SubSampleSynthesizer", "VoSubSampleSynthesizer", true, "Vornhold subsample synthesizer."},
    {"Scratcher", "VoScratcher", true, "Vornhold scratching plugin."},
    {"Synthesizer4NN", "VoSynthesizer 4NN", true,
     "Vornhold standard synthesizer plugin containing 4 oscillators and 2 noise generators."},
    {"Tremolo", "VoTremolo", false, "Vornhold tremolo effect plugin."},
    {"Delay", "VoDelay", false, "Vornhold delay effect plugin."},
    {"Equalizer", "VoEqualizer", false, "Vornhold equalizer effect plugin."},
    {"BandPass", "VoBandPass", false, "Vornhold band pass plugin."},
    {"Autopan", "VoAutopan", false, "Vornhold autopan effect plugin."},
    {"Phaser", "VoPhaser", false, "Vornhold phaser effect plugin."},
    {"Vibrato", "VoVibrato", false, "Vornhold vibrato effect plugin."},
    {"WaveShaper", "VoWaveShaper", false, "Vornhold wave shaper effect plugin."},
    {"StereoExpander", "VoStereoExpander", false, "Vornhold stereo expander effect plugin."},
    {"RingModulator", "VoRingModulator", false, "Vornhold ring modulator effect plugin."},
    {"Compressor", "VoCompressor", false, "Vornhold compressor effect plugin."},
    {"Convolver", "VoConvolver", false, "Vornhold convolver effect plugin."},
    {"Limiter", "VoLimiter", false, "Vornhold limiter effect plugin."},
    {"Analyzer", "VoAnalyzer", false, "Vornhold audio analyzer plugin."},
    {"GraphicalEqualizer", nullptr, false, "Vornhold graphical equalizer effect plugin."},
};
