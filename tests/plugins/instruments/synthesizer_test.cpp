/*
 * Plays notes on a synthesizer plug-in and compares the sound with expected values, then checks
 * how its settings are written and read. The fixture supplies the plug-in; `Load` gives it
 * settings as XML, `Play` renders a note and `Save` returns the settings as text. The last test
 * needs no host, because it builds the synthesizer object with its own lock and counts how often a
 * rebuilt wave takes it.
 */
#include "audio/dsp/signal_generator.h"
#include "plugins/instruments/synthesizer/synthesizer.h"
#include "support/instrument_test.h"

namespace {

constexpr int kRate = 44100;
constexpr int kFrames = 4410; ///< initial length of a note

struct Synthesizer : InstrumentTest {
    Synthesizer() : InstrumentTest("Synthesizer4NN") {}
};

TEST_F(Synthesizer, InitiallyPlaysAFadingSineWave) {
    const VoSignalGenerator sine;
    for (const int block : {1, 100, 512, 10000}) {
        VoNote options;
        options.blockSize = block;
        const VoSampleBuffer sound = Play(options);
        ASSERT_GE(sound.GetLength(), kFrames);
        // The sound may run past the note by less than one block: exactly 4410 frames with blocks
        // of 1, at most 4509 with blocks of 100.
        ASSERT_LT(sound.GetLength(), kFrames + block);
        for (int i = 0; i < sound.GetLength(); ++i) {
            // A cycle takes 44100 / 300 = 147 frames, and the fade is linear: at frame 2205 the
            // factor is 0.5.
            const double expected =
                i < kFrames ? sine.ValueAtPhase(300.0 * i / kRate) * (1.0 - static_cast<double>(i) / kFrames)
                            : 0.0;
            ASSERT_NEAR(sound[0][i], expected, 1e-5) << i << ", blocks of " << block;
            ASSERT_EQ(sound[1][i], sound[0][i]);
        }
    }
}

TEST_F(Synthesizer, AppliesEnvelopesAfterOscillatorFiltersButBeforeNoiseFilters) {
    // All envelopes end in the middle of the note. Only a filter that comes after its envelope continues to
    // ring.
    const std::string filter = R"( lpenable="1" lpcutoff="200" resonance="1")";
    // Begins with the `>` that closes the start tag, so that attributes can be inserted before it.
    const std::string envelope =
        R"(><volume><Point y="1"/><Point x="0.4999" y="1"/><Point x="0.5"/><Point x="1"/>
                                      </volume>)";
    for (const std::string chain : {"envelope1", "envelope4", "BandPass1", "BandPass2"}) {
        std::string document = "<settings>";
        for (const std::string other :
             {"envelope1", "envelope2", "envelope3", "envelope4", "BandPass1", "BandPass2"})
            document += "<" + other + filter + (other == chain ? "" : R"( enabled="0")") + envelope + "</" +
                        other + ">";
        Load(document + "</settings>");
        const VoSampleBuffer sound = Play();
        EXPECT_FALSE(sound.GetBlock(kFrames / 2 - 200, 200).IsSilent(0)) << chain;
        // Starts just after the drop at frame 2205. Silence means that the filter came before the
        // envelope; a filter behind it would still be ringing.
        EXPECT_EQ(sound.GetBlock(kFrames / 2 + 1, 200).IsSilent(0), chain.starts_with("envelope")) << chain;
    }
}

TEST_F(Synthesizer, SavesOneElementForEachMixerInput) {
    VoXMLItem settings("settings");
    plugin.Call(kVoSaveSettings, &settings);
    std::string names;
    for (const VoXMLItem* chain : settings.GetSubItems())
        names += (chain->GetName() + "=" + chain->GetAttribute("enabled") + " ").ToUTF8();
    EXPECT_EQ(names, "envelope1=1 envelope2=0 envelope3=0 envelope4=0 BandPass1=0 BandPass2=0 ");

    // Older settings contain all values as attributes of one element.
    Load(R"(<settings envelope3enabled="1" envelope3BandPassoscillator3lpcutoff="50"
             envelope3BandPassoscillator3Oscillator3length="0.25" BandPass2pan="0.5"
             BandPass2envelopenoise2NoiseGen2length="2"/>)");
    const std::string saved = Save(plugin);
    for (const char* attribute :
         {R"(lpcutoff="50.0000")", R"(length="0.2500")", R"(pan="0.5000")", R"(length="2.0000")"})
        EXPECT_NE(saved.find(attribute), std::string::npos) << attribute << " in " << saved;

    VoHostPlugin other(entry);
    plugin.Call(kVoSaveSettings, &settings);
    other.Call(kVoLoadSettings, &settings);
    EXPECT_EQ(Save(other), saved);
}

TEST(SynthesizerWaves, ChangeUnderTheLock) {
    struct Counter final : VoSynchronizer {
        // Counts before it returns 0. `Unlock` does not lower the count, so it is the total of all
        // locks.
        std::uint32_t Lock(std::uint32_t) override { return locked++, 0; }
        void Unlock() override {}
        int locked = 0;
    } lock;
    VoSynthesizer synthesizer(lock);
    for (int i = 0; i < 4; ++i) {
        VoAudioGeneratorObject* object = synthesizer.mixer.inputs[i];
        // Walks back from the mixer input through any number of filters to the source. The
        // reference cast below throws if that is not an oscillator.
        while (const auto* filter = dynamic_cast<VoAudioFilter*>(object))
            object = filter->input;
        dynamic_cast<VoOscillatorAudioSource&>(*object).generator.Rebuild();
        // One lock for each rebuild, and none from the constructor, or the first count would
        // exceed 1.
        EXPECT_EQ(lock.locked, i + 1);
    }
}

} // namespace
