/*
 * Creates each plug-in of the table, saves its untouched settings and collects the parameters in
 * one line per plug-in. The text is compared as a whole, so a renamed, added or removed parameter,
 * another initial value or another order of the plug-ins makes the test fail.
 */
#include "data/xml/item.h"
#include "host/library.h"
#include "plugins/plugin_table.h"

#include <gtest/gtest.h>

// Settings files contain the names of parameters, and may omit some parameters. So a plug-in sounds different
// with an old file if a parameter gets another name or another initial value.

namespace {

// The comparison is exact and includes the case of letters, as in Depth and depth. Real numbers
// have four decimals and integers none. The frequencies of RingModulator and the rates are
// logarithms: 3.0000 means 1000 Hz and 0.6021 means 4 Hz.
const char* const kExpected = R"(Sampler: delay=0.0000
MultiSampler: delay=0.0000 maxlength=20.0000 singlesample=0
SubSampleSynthesizer:
Scratcher: length=1.0000
Synthesizer4NN:
Tremolo: depth=0.4000 phasediff=0.0000 rate=0.6021
Delay: delay=0.1000 feedback=0.4000
Equalizer:
BandPass: highenable=1 highfreq=3.0000 highresonance=0.5000 lowenable=1 lowfreq=3.3010 lowresonance=0.5000
Autopan: depth=0.4000 rate=0.6021
Phaser: delays=6 Depth=0.4000 feedback=0.7000 MaxFreq=3.2041 MinFreq=2.6021 phasediff=0.5000 rate=0.3010
Vibrato: depth=0.4000 phasediff=0.5000 rate=0.6021
WaveShaper: Depth=0.5000
StereoExpander: delay=0.0020 delaydepth=0.0000 depth=0.3000 highpassfrequency=2.0000 lowpassfrequency=4.0000 resonance=1.0000
RingModulator: depth0=1.0000 depth1=1.0000 enable0=1 enable1=0 frequency0=3.0000 frequency1=3.0000 modulate=0 phase0=0.1000 phase1=0.1000
Compressor: attack=0.0100 customshape=0 gain=0.0000 kneemode=0 kneesize=0.2500 linkchannels=1 maximize=1 outputgain=0.0000 ratio=1.8000 release=0.0500 rmslength=0.0010 threshold=0.5000
Convolver: length=16
Limiter: evenharmonics=0.0000 gain=0.0000 mode=0 threshold=0.8000
Analyzer: average=0.1000 channelmode=2 fftsize=12 gain=0.0000 mode=0 overlap=0.5000 psychoacousticsimulation=0 slope=0.0000 smooth=0.0000 window=2
GraphicalEqualizer: depth=1.0000
)";

TEST(InitialSettings, MatchExistingFiles) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    std::string found;
    for (const VoPluginDescriptor& descriptor : kVoPlugins) {
        VoHostPlugin plugin(library.FindEntryFunction(descriptor.GetEntryFunctionName().ToUTF8()));
        VoXMLItem settings("settings");
        plugin.Call(kVoSaveSettings, &settings);
        found += std::string(descriptor.shortName) + ":";
        // Other attributes are skipped, and the nine letters of the prefix are cut off. A plug-in
        // without parameters still gets a line with its name and a colon.
        for (const VoAttribute& attribute : settings.GetAttributes())
            if (const std::string name = attribute.name.ToUTF8(); name.starts_with("parameter"))
                found += " " + name.substr(9) + "=" + attribute.value.ToUTF8();
        found += "\n";
    }
    EXPECT_EQ(found, kExpected);
}

} // namespace
