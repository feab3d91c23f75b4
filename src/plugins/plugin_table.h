#pragma once

#include "core/text/string.h"

/// The files that an instrument plays; each kind has a folder of its own.
enum class VoSoundKind { kNone, kSample, kMultiSample, kSubSampleLibrary };

/// One of the library's plug-ins, as hosts find it.
struct VoPluginListing {
    const char* shortName;      ///< names its entry function
    const char* registeredName; ///< null for the one that isn't registered
    bool isInstrument;
    const char* description;
    VoSoundKind sound = VoSoundKind::kNone; ///< of an instrument
    /// To be laid over its initial settings: so one hears what it does, once an instrument has its file.
    const char* audibleSettings = "<settings/>";
    bool needsTwoChannels = false; ///< an effect that leaves a mono sound as it is

    /// As it is called among other libraries' plug-ins.
    VoString GetName() const { return "Vo" + VoString::FromLiteral(shortName); }
    VoString GetEntryFunction() const {
        return GetName() + (isInstrument ? VoString("AudioStreamPluginInterface")
                                         : VoString("AudioEffectPluginInterface"));
    }
};

/// In the order of their registration.
inline constexpr VoPluginListing kVoPlugins[] = {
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
     // The root of the gain over the decimal logarithm of the frequency.
     R"(<settings><graph><Point fixed="1" x="1" y="1"/><Point x="2" y="0.7"/><Point x="2.6" y="1.1"/>)"
     R"(<Point x="3.2" y="1.8"/><Point x="3.8" y="0.9"/><Point fixed="1" x="4.301" y="1"/></graph></settings>)"},
};
