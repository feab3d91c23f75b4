/*
 * Checks that the settings of linked generator objects survive saving, loading and copying, and
 * that changes are reported to the root. Save and Load are called on the last object of a chain
 * and also reach the inputs behind it. Load only prepares the values and returns a function that
 * applies them, hence the second pair of parentheses after most calls. Whole trees are compared by
 * their XML text.
 */
#include "audio/generators/band_pass_filter.h"
#include "audio/generators/envelope_filter.h"
#include "audio/generators/mixer.h"
#include "audio/generators/noise_source.h"
#include "audio/generators/oscillator_source.h"
#include "data/xml/item.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

#include <string>

namespace {

/// A mixer with two chains of objects, as in the synthesizer.
struct Tree {
    // The objects point to one another inside the struct, so a copied Tree would still refer to
    // the members of the original.
    VoOscillatorAudioSource oscillator;
    VoBandPassAudioFilter oscillatorFilter;
    VoEnvelopeAudioFilter oscillatorEnvelope;
    VoNoiseGeneratorAudioSource noise;
    VoEnvelopeAudioFilter noiseEnvelope;
    VoMixerAudioFilter mixer;

    Tree() {
        oscillatorFilter.input = &oscillator;
        oscillatorEnvelope.input = &oscillatorFilter;
        noiseEnvelope.input = &noise;
        // The two envelopes have the same class. The type name separates the settings of the noise
        // chain from those of the oscillator chain.
        noiseEnvelope.typeName = "noise";
        mixer.inputs = {&oscillatorEnvelope, &noiseEnvelope};
        mixer.SetFormat(2, 44100);
    }
};

} // namespace

TEST(GeneratorSettings, RootReportsChangesOfAllObjects) {
    Tree tree;
    VoEventTarget listener;
    int changes = 0;
    tree.mixer.SubscribeChanged({&listener, [&changes](VoOnNotifyParams&) { ++changes; }});
    tree.mixer.changed.CallHandlersNow({});
    tree.oscillator.changed.CallHandlersNow({});
    tree.noise.changed.CallHandlersNow({});
    // One notification for each of the three calls: an input's change must reach the root exactly
    // once.
    EXPECT_EQ(changes, 3);
}

TEST(GeneratorSettings, AreRestored) {
    Tree tree;
    // The values differ from the defaults, so a setting that is not saved or loaded shows up as a
    // difference in the text.
    tree.oscillator.length = 0.25;
    tree.oscillator.phase = 0.5;
    tree.oscillator.generator.position = 3;
    tree.oscillator.frequency.points.insert(tree.oscillator.frequency.points.begin() + 1, {.x = 0.5, .y = 3});
    tree.oscillatorFilter.settings = {1, 300, 1, 200, 0.75};
    tree.oscillatorEnvelope.volume.points[0].c = 0.5;
    tree.noise.length = 2;
    tree.noiseEnvelope.mixerInput = {0, 0.5, -0.25, VoMixerMode::kModulateDelay};
    VoXMLItem saved("settings");
    tree.mixer.Save(saved);

    Tree other;
    VoXMLItem again("settings");
    other.mixer.Save(again); // writes settings that the second `Save` must replace
    other.mixer.Load(saved)();
    other.mixer.Save(again);
    EXPECT_EQ(FormatXML(again), FormatXML(saved));

    std::string attributes;
    // The oscillator, its filter and its envelope write their attributes to one shared item. The
    // expected text fixes the attribute names and the four decimals, on which saved files depend.
    for (const VoAttribute& attribute : saved.GetSubItems()[0]->GetAttributes())
        attributes += (attribute.name + "=" + attribute.value + " ").ToUTF8();
    EXPECT_EQ(attributes, "enabled=1 hpcutoff=200.0000 hpenable=1 length=0.2500 lpcutoff=300.0000 lpenable=1 "
                          "mixermode=0 pan=0.0000 phase=0.5000 resonance=0.7500 shape=3.0000 volume=1.0000 ");
}

TEST(GeneratorSettings, FiltersOfTheSameClassHaveSeparateSettings) {
    struct Chain {
        VoBandPassAudioFilter bands[2];
        VoEnvelopeAudioFilter envelopes[4];
        VoMixerAudioFilter mixer;
        VoOscillatorAudioSource source;

        // From the root to the source: band 0, envelope 0, mixer, envelope 1, band 1, envelopes 2
        // and 3, source. This places objects of the same class on both sides of the mixer and
        // directly next to each other.
        Chain() {
            bands[0].input = &envelopes[0];
            envelopes[0].input = &mixer;
            mixer.inputs = {&envelopes[1]};
            envelopes[1].input = &bands[1];
            bands[1].input = &envelopes[2];
            envelopes[2].input = &envelopes[3];
            envelopes[3].input = &source;
        }
    } chain, other;
    // The envelopes get 0, 0.25, 0.5 and 0.75, so swapped or shared settings are noticed.
    for (int i = 0; i < 4; ++i)
        chain.envelopes[i].volume.points[0].y = 0.25 * i;
    chain.bands[0].settings.lowPassCutOff = 500;
    chain.source.length = 0.5;
    VoXMLItem saved("settings");
    chain.bands[0].Save(saved);
    other.bands[0].Load(saved)();
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(other.envelopes[i].volume.points[0].y, 0.25 * i);
    EXPECT_EQ(other.bands[0].settings.lowPassCutOff, 500);
    // The second band keeps its default, so the 500 saved for the first one must not reach it.
    EXPECT_EQ(other.bands[1].settings.lowPassCutOff, 2000);
    EXPECT_EQ(other.source.length, 0.5);
}

TEST(GeneratorSettings, CopyFromKeepsThePan) {
    Tree tree, other;
    tree.oscillator.length = 0.25;
    tree.oscillator.phase = 0.5;
    tree.oscillator.generator.position = 3;
    tree.oscillator.frequency.points[0].y = 2;
    tree.oscillatorFilter.settings = {1, 300, 1, 200, 0.75};
    tree.oscillatorEnvelope.volume.points[0].c = 0.5;
    tree.oscillatorEnvelope.mixerInput = {0, 0.5, 0, VoMixerMode::kMultiply};
    other.oscillator.CopyFrom(tree.oscillator);
    other.oscillatorFilter.CopyFrom(tree.oscillatorFilter);
    // CopyFrom must keep this pan but take over the other mixer settings.
    other.oscillatorEnvelope.mixerInput.pan = -0.25;
    other.oscillatorEnvelope.CopyFrom(tree.oscillatorEnvelope);
    EXPECT_EQ(other.oscillatorEnvelope.mixerInput.pan, -0.25);
    // Matches the pan of the original tree again, so that the whole XML texts can be compared.
    other.oscillatorEnvelope.mixerInput.pan = 0;

    VoXMLItem expected("settings"), copied("settings");
    tree.mixer.Save(expected);
    other.mixer.Save(copied);
    EXPECT_EQ(FormatXML(copied), FormatXML(expected));
}

TEST(GeneratorSettings, OldFormatsAndInvalidValuesAreLoaded) {
    Tree tree;
    // Values outside their range are moved to the nearest limit: length 20 becomes 10 and cutoff 5
    // becomes 20. When both `resonance` and `res` are present, `resonance` wins. Missing curves
    // keep their default points.
    const VoXMLItem limits = ParseXML(
        R"(<settings><envelope lpcutoff="5" hpcutoff="50000" resonance="0.3" res="1" length="20" phase="-1"
            enabled="7" volume="3" pan="-5" mixermode="7"><volume><Point x="0.5"/></volume></envelope></settings>)");
    const auto commit = tree.mixer.Load(limits);
    EXPECT_EQ(tree.oscillator.length, 0.1); // unchanged until `commit` is called
    commit();
    EXPECT_EQ(tree.oscillator.length, 10);
    EXPECT_EQ(tree.oscillator.phase, 0);
    EXPECT_EQ(tree.oscillator.frequency.points.size(), 2U);
    EXPECT_EQ(tree.oscillatorFilter.settings.lowPassCutOff, 20);
    EXPECT_EQ(tree.oscillatorFilter.settings.highPassCutOff, 20000);
    EXPECT_EQ(tree.oscillatorFilter.settings.resonance, 0.3);
    EXPECT_EQ(tree.oscillatorEnvelope.volume.points.size(), 2U);
    // The loaded curve replaces the default one, which falls from 1 to 0 and would give 0.3 here.
    EXPECT_EQ(tree.oscillatorEnvelope.volume.ValueAt(0.7), 1);
    const VoMixerInputSettings& input = tree.oscillatorEnvelope.mixerInput;
    // Unlike the other values, `enabled` is not limited.
    EXPECT_EQ(input.enabled, 7);
    EXPECT_EQ(input.volume, 2);
    EXPECT_EQ(input.pan, -1);
    EXPECT_EQ(input.mode, VoMixerMode::kModulateDelay);

    // In the old format the attributes belong to the root and start with the type name of their
    // chain, `envelope` or `noise`. The old `res` is the reverse of resonance: 0.2 is loaded as 1
    // - 0.2 = 0.8. An empty curve element removes the points.
    tree.mixer.Load(
        ParseXML(R"(<settings envelopelength="0.5" envelopeshape="2" enveloperes="0.2" envelopepan="0.5"
        noiselength="0.25"><envelopefrequency/></settings>)"))();
    EXPECT_EQ(tree.oscillator.length, 0.5);
    EXPECT_EQ(tree.oscillator.generator.position, 2);
    EXPECT_EQ(tree.oscillator.frequency.points.size(), 0U);
    EXPECT_EQ(tree.oscillatorFilter.settings.resonance, 0.8);
    EXPECT_EQ(input.pan, 0.5);
    EXPECT_EQ(tree.noise.length, 0.25);
}
