#pragma once

#include "core/text/string.h"

/// The kind of file that an instrument plays. Each kind has its own folder.
enum class VoSoundKind { kNone, kSample, kMultiSample, kSubSampleLibrary };

struct VoPluginDescriptor {
    const char* shortName;      ///< part of the entry function's name
    const char* registeredName; ///< name in the list that hosts read (`VoPluginSystem`); null if not listed
    bool isInstrument;
    const char* description;
    VoSoundKind soundKind = VoSoundKind::kNone; ///< only for instruments
    /// Changes to the initial settings, with which the plug-in has an audible effect. Demonstrations and
    /// tests use them. If `soundKind` isn't `kNone`, the plug-in also needs a file of this kind.
    const char* audibleSettings = "<settings/>";
    bool needsStereo = false; ///< the effect doesn't change mono sound

    /// Returns a name that is also unique among the plug-ins of other libraries.
    VoString GetName() const { return "Vo" + VoString::FromLiteral(shortName); }
    VoString GetEntryFunctionName() const {
        return GetName() + (isInstrument ? VoString("AudioStreamPluginInterface")
                                         : VoString("AudioEffectPluginInterface"));
    }
};

/// All plug-ins, in the order of their registration.
inline constexpr VoPluginDescriptor kVoPlugins[] = {
    {"Sampler", "VoSampler", true, "Vornhold standard sampler plugin.", VoSoundKind::kSample},
    {"MultiSampler", "VoMultiSampler", true, "Vornhold multisampler plugin.", VoSoundKind::kMultiSample},
    {"SubSampleSynthesizer", "VoSubSampleSynthesizer", true, "Vornhold subsample synthesizer.",
     VoSoundKind::kSubSampleLibrary},
    {"Scratcher", "VoScratcher", true, "Vornhold scratching plugin.", VoSoundKind::kSample,
     R"(<settings><Scratch><Point fixed="1"/><Point x="0.2" y="0.15"/><Point x="0.35" y="0.02"/>)"
     R"(<Point x="0.6" y="0.3"/><Point x="0.8" y="0.1"/><Point fixed="1" x="1" y="1"/></Scratch></settings>)"},
    {"Synthesizer4NN", "VoSynthesizer 4NN", true,
     "Vornhold standard synthesizer plugin containing 4 oscillators and 2 noise generators.",
     VoSoundKind::kNone,
     R"(<settings><envelope1 length="1.2"><frequency><Point fixed="1" y="2.342"/>)"
     R"(<Point fixed="1" x="1" y="2.342"/></frequency></envelope1><envelope2 enabled="1" length="1.2">)"
     R"(<frequency><Point fixed="1" y="2.345"/><Point fixed="1" x="1" y="2.345"/></frequency></envelope2>)"
     "</settings>"},
    {"Tremolo", "VoTremolo", false, "Vornhold tremolo effect plugin."},
    {"Delay", "VoDelay", false, "Vornhold delay effect plugin."},
    {"Equalizer", "VoEqualizer", false, "Vornhold equalizer effect plugin.", VoSoundKind::kNone,
     R"(<settings><graph><point q="0.6"/><point q="0.6"/><point q="0.6"/><point q="0.6"/><point q="0.6"/>)"
     R"(<point q="0.6"/></graph></settings>)"},
    {"BandPass", "VoBandPass", false, "Vornhold band pass plugin."},
    {"Autopan", "VoAutopan", false, "Vornhold autopan effect plugin.", VoSoundKind::kNone, "<settings/>",
     true},
    {"Phaser", "VoPhaser", false, "Vornhold phaser effect plugin."},
    {"Vibrato", "VoVibrato", false, "Vornhold vibrato effect plugin."},
    {"WaveShaper", "VoWaveShaper", false, "Vornhold wave shaper effect plugin.", VoSoundKind::kNone,
     R"(<settings><graph><Point fixed="1"/><Point x="0.3" y="0.6"/><Point fixed="1" x="1" y="1"/></graph>)"
     "</settings>"},
    {"StereoExpander", "VoStereoExpander", false, "Vornhold stereo expander effect plugin.",
     VoSoundKind::kNone, "<settings/>", true},
    {"RingModulator", "VoRingModulator", false, "Vornhold ring modulator effect plugin."},
    {"Compressor", "VoCompressor", false, "Vornhold compressor effect plugin."},
    {"Convolver", "VoConvolver", false, "Vornhold convolver effect plugin."},
    {"Limiter", "VoLimiter", false, "Vornhold limiter effect plugin."},
    {"Analyzer", "VoAnalyzer", false, "Vornhold audio analyzer plugin."},
    {"GraphicalEqualizer", nullptr, false, "Vornhold graphical equalizer effect plugin.", VoSoundKind::kNone,
     // In this curve, x is the base-10 logarithm of a frequency in Hz, and y is the square root of a gain.
     R"(<settings><graph><Point fixed="1" x="1" y="1"/><Point x="2" y="0.7"/><Point x="2.6" y="1.1"/>)"
     R"(<Point x="3.2" y="1.8"/><Point x="3.8" y="0.9"/><Point fixed="1" x="4.301" y="1"/></graph></settings>)"},
};
