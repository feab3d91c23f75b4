/*
 * Plays tones through the compressor and compares samples, mostly between two ways that must lead
 * to the same level. The plugin keeps its measured level between calls, so tests that need a fresh
 * start skip a very long silence or set the format again. Settings are loaded as XML, where two
 * attributes tell the current format from older ones, whose gain and ratio are converted. The
 * remaining tests cover extreme parameters, invalid samples, saving and display.
 */
#include "support/effect_test.h"

#include <cmath>

namespace {

struct Compressor : EffectTest {
    Compressor() : EffectTest("Compressor") { plugin.Call(kVoSetEffectFormat, 2, 48000); }

    /// Returns two tones that get softer after half of their length.
    static Sound MakeTones() {
        // Right has half the level of left, so linked and separate channels give different
        // results. The phase of 1.0 makes left start at 0.9 * sin(1) = 0.757 rather than at zero,
        // so the first frame already shows the gain.
        Sound tones(2, std::vector<float>(3000));
        for (std::size_t i = 0; i < 3000; ++i) {
            const double level = i < 1500 ? 0.9 : 0.05;
            const double time = static_cast<double>(i);
            tones[0][i] = static_cast<float>(level * std::sin(0.05 * time + 1.0));
            tones[1][i] = static_cast<float>(0.5 * level * std::cos(0.2 * time));
        }
        return tones;
    }

    /// Loads settings in the current format.
    void LoadCurrentFormat(const std::string& attributes, const std::string& content = "") {
        // Without these two attributes the settings count as older ones, and loading would double
        // the gain and convert the ratio.
        Load(R"(<settings halfgain="0" amplituderatio="0" )" + attributes + ">" + content + "</settings>");
    }

    double GetValue(const VoString& parameter) { return plugin.FindParameter(parameter)->GetReal(); }
};

TEST_F(Compressor, ChangesTheGainWithTheLevel) {
    // In the first case, both channels start with the same gain, as they are linked: 1.4024 /
    // 0.7573 = 0.8333 / 0.45 = 1.852. With ratio 1, only the two gains remain: -6 + 2 = -4 dB, a
    // factor of 0.631, turns 0.7573 into 0.4778.
    const struct {
        std::string settings, content;
        std::vector<ExpectedSample> left, right;
    } cases[] = {
        {"",
         "",
         {{0, 1.4023740f}, {100, -0.4656668f}, {1499, 0.6169979f}, {1600, -0.0415070f}, {2999, 0.0132864f}},
         {{0, 0.8332872f}, {100, 0.3400496f}, {1499, -0.1296358f}, {1600, 0.0297752f}, {2999, -0.0421453f}}},
        {R"(parameterratio="4" parameterthreshold="0.3" parameterattack="-0" parameterrelease="0.003"
            parameterrmslength="0")",
         "",
         {{0, 0.9879232f}, {100, -0.3133524f}, {1499, 0.6125020f}, {1600, -0.0642757f}, {2999, 0.0465412f}},
         {{0, 0.5870216f}, {100, 0.2288232f}, {1499, -0.1286912f}, {1600, 0.0461084f}, {2999, -0.1476313f}}},
        {R"(parameterratio="20" parameterkneemode="1" parameterkneesize="1" parameterlinkchannels="0")",
         "",
         {{0, 2.8264326f}, {100, -0.7990357f}, {1499, 0.7491406f}, {1600, -0.0508476f}, {2999, 0.0156209f}},
         {{0, 1.6794593f}, {100, 0.6853573f}, {1499, -0.2095074f}, {1600, 0.0479203f}, {2999, -0.0602673f}}},
        {R"(parameterratio="6" parameterkneemode="2" parameterkneesize="0.8" parametergain="3"
            parameteroutputgain="-6" parametermaximize="0")",
         "",
         {{0, 0.5361442f}, {100, -0.1780291f}, {1499, 0.1414627f}, {1600, -0.0095719f}, {2999, 0.0035761f}},
         {{0, 0.3185756f}, {100, 0.1300044f}, {1499, -0.0297224f}, {1600, 0.0068664f}, {2999, -0.0113435f}}},
        {R"(parameterthreshold="0.1" parameterkneemode="2" parameterkneesize="1")",
         "",
         {{0, 5.8261946f}, {100, -0.4562376f}, {1499, 0.5066162f}, {1600, -0.0338963f}, {2999, 0.0090002f}},
         {{0, 3.4619106f}, {100, 0.3331640f}, {1499, -0.1064438f}, {1600, 0.0243156f}, {2999, -0.0285491f}}},
        {R"(parameterratio="1" parametergain="-6" parameteroutputgain="2" SideChainEnable="1"
            SideChainMaxFrequency="50" SideChainPlay="1")",
         "",
         {{0, 0.4778391f}, {100, -0.1586693f}, {1499, 0.2976735f}, {1600, -0.0198716f}, {2999, 0.0048252f}},
         {{0, 0.2839308f}, {100, 0.1158671f}, {1499, -0.0625434f}, {1600, 0.0142550f}, {2999, -0.0153059f}}},
        {R"(parameterratio="1" parametercustomshape="1")",
         R"(<graph><Point x="0" y="0"/><Point x="0.5" y="0.7"/><Point x="1" y="0.6"/></graph>)",
         {{0, 1.4843548f}, {100, -0.4928890f}, {1499, 0.4302085f}, {1600, -0.0293132f}, {2999, 0.0132701f}},
         {{0, 0.8820000f}, {100, 0.3599284f}, {1499, -0.0903900f}, {1600, 0.0210279f}, {2999, -0.0420937f}}},
        {R"(parameterratio="10" SideChainEnable="1" SideChainMinFrequency="500" SideChainMaxFrequency="2000")",
         "",
         {{0, 2.6371549f}, {100, -0.8756832f}, {1499, 1.0804515f}, {1600, -0.0726171f}, {2999, 0.0266301f}},
         {{0, 1.5669910f}, {100, 0.6394609f}, {1499, -0.2270109f}, {1600, 0.0520922f}, {2999, -0.0844723f}}},
        {R"(SideChainEnable="1" SideChainMinFrequency="500" SideChainPlay="1")",
         "",
         {{0, 0.7325573f}, {100, 0.6003208f}, {1499, 0.2997487f}, {1600, 0.0403148f}, {2999, 0.0266348f}},
         {{0, 0.4352838f}, {100, 0.0318327f}, {1499, 0.0603890f}, {1600, 0.0293764f}, {2999, -0.0261339f}}},
    };
    for (const auto& [settings, content, left, right] : cases)
        for (const int block : {1, 7, 512, 10000}) {
            SCOPED_TRACE(settings + ", blocks of " + std::to_string(block));
            LoadCurrentFormat(settings, content);
            const Sound sound = Process(MakeTones(), block);
            ExpectSamples(sound[0], left);
            ExpectSamples(sound[1], right);
            // Each run has to start without a level from the run before, or the first samples
            // would depend on the order of the cases.
            plugin.Call(kVoSkip, 2000000000); // resets the level
        }
}

TEST_F(Compressor, OutputStaysFiniteIfTheCurveIsAlmostStraight) {
    // The ratio next to 1 differs from it by about 2e-16. Formulas that divide by the distance of
    // the ratio or the threshold from 1, or by the knee size, come close to a division by zero
    // here.
    for (const double ratio : {0.0, 1.0, std::nextafter(1.0, 2.0), 1.0 + 1e-10, 20.0})
        for (const double threshold : {0.0, std::nextafter(1.0, 0.0), 1.0, 2.0})
            for (const double kneeSize : {1e-300, 1e-16, 1.0})
                for (const int kneeMode : {0, 1, 2, 3}) {
                    plugin.FindParameter("ratio")->SetReal(ratio);
                    plugin.FindParameter("threshold")->SetReal(threshold);
                    plugin.FindParameter("kneesize")->SetReal(kneeSize);
                    plugin.FindParameter("kneemode")->SetInteger(kneeMode);
                    plugin.Call(kVoUpdateParameters, 0);
                    const float last = Process(Sound(2, std::vector<float>(300, 0.99f)), 300)[0].back();
                    // Comparisons with NaN are false, so this refuses NaN as well as infinity.
                    ASSERT_TRUE(last > 0.8f && last < 1e4f)
                        << "ratio " << ratio << ", threshold " << threshold << ", knee size " << kneeSize;
                }
}

TEST_F(Compressor, RecoversFromInvalidSamples) {
    // Blocks of one frame make the compressor take in NaN and infinity one after the other. The
    // tones that follow must sound as in a new compressor, so the numbers are those of the first
    // case above.
    Process({{NAN, INFINITY}, {1.0f, 1.0f}}, 1);
    ExpectSamples(Process(MakeTones(), 512)[0], {{0, 1.4023740f}, {2999, 0.0132864f}});
}

TEST_F(Compressor, StartsCompressionWithTheCurrentLevel) {
    // Plays a quiet passage with the settings loaded before, then switches to a high ratio and
    // plays the tones. The result shows which level the compression starts with.
    const auto switchToHighRatio = [&] {
        Process(Sound(2, std::vector<float>(300, 0.01f)), 100);
        LoadCurrentFormat(R"(parameterratio="10" parameterthreshold="0.1")");
        return Process(MakeTones(), 100);
    };
    // With ratio 1 the level doesn't affect the sound, but it must still be right when the ratio
    // changes.
    LoadCurrentFormat(R"(parameterratio="1")");
    const Sound expected = switchToHighRatio();
    LoadCurrentFormat(R"(parameterratio="1")");
    Process(Sound(2, std::vector<float>(300, 100.0f)), 100);
    plugin.Call(kVoSkip, 48000);
    EXPECT_EQ(switchToHighRatio(), expected) << "sound before a skipped silence must not affect the level";
    LoadCurrentFormat(R"(parameterratio="1")");
    // No silence is skipped this time: the 300 quiet frames alone have to follow the infinite
    // ones.
    Process(Sound(2, std::vector<float>(300, INFINITY)), 100);
    EXPECT_EQ(switchToHighRatio(), expected) << "invalid samples must not affect the level";

    Sound tone(2, std::vector<float>(4800));
    for (std::size_t i = 0; i < 4800; ++i)
        tone[0][i] = tone[1][i] = static_cast<float>(0.5 * std::sin(0.1 * static_cast<double>(i)));
    // Each call plays 4800 frames, a tenth of a second, with slow attack and release. A level that
    // started from zero would still be far too low at frame 4700.
    const auto compress = [&] {
        LoadCurrentFormat(
            R"(parameterratio="10" parameterthreshold="0.1" parameterattack="1" parameterrelease="1")");
        return Process(tone, 480)[0][4700];
    };
    LoadCurrentFormat(R"(parameterratio="1")");
    Process(tone, 480);
    const float first = compress();
    // After 50 more passes the level has settled. The first pass must already be within 5 percent
    // of that.
    for (int i = 0; i < 50; ++i)
        compress();
    EXPECT_NEAR(first / compress(), 1, 0.05)
        << "the level must be the same as if it had always been measured";
}

TEST_F(Compressor, SideChainFilterIsStableAboveTheNyquistFrequency) {
    // Half of this rate is 18900 Hz, which is below the filter's frequency of 19999 Hz.
    plugin.Call(kVoSetEffectFormat, 1, 37800);
    LoadCurrentFormat(R"(SideChainEnable="1" SideChainMaxFrequency="19999" SideChainPlay="1")");
    // Samples that alternate between -1 and 1 are the highest frequency the rate can hold. An
    // unstable filter would grow over the 40000 frames, and NaN would fail the check below too.
    Sound highest(1, std::vector<float>(40000, 1.0f));
    for (std::size_t i = 0; i < 40000; i += 2)
        highest[0][i] = -1.0f;
    const Sound filtered = Process(highest, 512);
    for (const float sample : filtered[0])
        ASSERT_LT(std::abs(sample), 1.5f);
}

TEST_F(Compressor, SkippingEqualsProcessingSilence) {
    for (const int pause : {2000, 20000})
        for (
            const std::string settings :
            {"", R"(parameterlinkchannels="0")",
             // With these settings, the level keeps rising for a while after the sound.
             R"(parameterattack="0.2" parameterrmslength="0.1" parameterthreshold="0.1" parameterratio="20")"}) {
            LoadCurrentFormat(settings);
            Process(MakeTones(), 512);
            Process(Sound(2, std::vector<float>(static_cast<std::size_t>(pause))), 512);
            const Sound afterSilence = Process(MakeTones(), 512);
            // Clears the level, so that the second round starts like the first and differs only in
            // skipping the pause instead of playing it.
            plugin.Call(kVoSkip, 2000000000);
            Process(MakeTones(), 512);
            plugin.Call(kVoSkip, pause);
            // Exact equality is required, so a skip may take a shortcut only where it gives the
            // very same level as processing zeros.
            EXPECT_EQ(Process(MakeTones(), 512), afterSilence) << pause << " frames, " << settings;
            plugin.Call(kVoSkip, 2000000000);
        }
}

TEST_F(Compressor, AppliesNewSettingsToSkippedSilence) {
    // Plays the same steps twice. Only the last 4800 frames of silence are either skipped or
    // processed.
    const auto play = [&](bool isSkipped) {
        LoadCurrentFormat(R"(parameterrelease="1")");
        plugin.Call(kVoSetEffectFormat, 2, 48000);
        Process(MakeTones(), 512);
        Process(Sound(2, std::vector<float>(512)), 512);
        // The new release has to apply to the silence that follows. With the old one, the level
        // would fall much more slowly and the next tones would start too quietly.
        LoadCurrentFormat(R"(parameterrelease="0.01")");
        if (isSkipped)
            plugin.Call(kVoSkip, 4800);
        else
            Process(Sound(2, std::vector<float>(4800)), 512);
        return Process(MakeTones(), 512);
    };
    const Sound expected = play(false);
    EXPECT_NEAR(play(true)[0][20], expected[0][20], 1e-4);
}

TEST_F(Compressor, SavesWhatItLoads) {
    VoXMLItem settings("settings");
    // Saves into the same element each time, so old values must be overwritten. The text depends
    // on the order of the attributes and on four decimals.
    const auto describe = [&] {
        plugin.Call(kVoSaveSettings, &settings);
        std::string text;
        for (const VoAttribute& attribute : settings.GetAttributes())
            text += (attribute.name + "=" + attribute.value + " ").ToUTF8();
        return text + std::to_string(settings.FindSubItem("graph")->GetSubItems().size()) + " points";
    };
    const std::string initial =
        "amplituderatio=0 halfgain=0 parameterattack=0.0100 parametercustomshape=0 parametergain=0.0000 "
        "parameterkneemode=0 parameterkneesize=0.2500 parameterlinkchannels=1 parametermaximize=1 "
        "parameteroutputgain=0.0000 parameterratio=1.8000 parameterrelease=0.0500 "
        "parameterrmslength=0.0010 parameterthreshold=0.5000 SideChainEnable=0 "
        "SideChainMaxFrequency=20000.0000 SideChainMinFrequency=20.0000 SideChainPlay=0 3 points";
    EXPECT_EQ(describe(), initial);
    LoadCurrentFormat(
        R"(SideChainEnable="1" SideChainMinFrequency="-5" SideChainMaxFrequency="99999" SideChainPlay="1")",
        R"(<graph><Point/><Point x="1"/></graph>)");
    const std::string changed = describe();
    // Both frequencies are saved as they were loaded, even outside the range of the defaults.
    EXPECT_NE(changed.find("SideChainEnable=1 SideChainMaxFrequency=99999.0000 SideChainMinFrequency=-5.0000 "
                           "SideChainPlay=1 2 points"),
              std::string::npos)
        << changed;
    // One point is too few for a curve, so the three initial points return, as do the defaults of
    // the attributes left out.
    LoadCurrentFormat("", "<graph><Point/></graph>");
    EXPECT_EQ(describe(), initial);
}

TEST_F(Compressor, ConvertsTheGainAndTheRatioOfOlderSettings) {
    const auto load = [&](const std::string& attributes) { Load("<settings " + attributes + "/>"); };
    load(R"(parametergain="6" parameterratio="2")");
    EXPECT_EQ(GetValue("gain"), 12.0);
    // The numbers belong to the default threshold of 0.5: 0.25 is its square, and 0.625 is 0.25 +
    // 0.75 / 2 for the ratio 2. The result is about 1.513.
    EXPECT_NEAR(GetValue("ratio"), 1.0 / (1.0 - std::log(0.625) / std::log(0.25)), 1e-12);
    // Each attribute turns off one conversion only: halfgain that of the gain, amplituderatio that
    // of the ratio.
    load(R"(parametergain="6" parameterratio="2" halfgain="0")");
    EXPECT_EQ(GetValue("gain"), 6.0);
    // With a threshold of 1 the formula would divide by log(1) = 0, so the ratio has to stay as it
    // is.
    load(R"(parameterratio="3" parameterthreshold="1")");
    EXPECT_EQ(GetValue("ratio"), 3.0);
    load(R"(parametergain="6" parameterratio="2" amplituderatio="0")");
    EXPECT_EQ(GetValue("gain"), 12.0);
    EXPECT_EQ(GetValue("ratio"), 2.0);
    load("");
    // A missing ratio is converted as well: the default 1.8 gives 0.25 + 0.75 / 1.8 = 0.667, and
    // from that 1.4134.
    EXPECT_NEAR(GetValue("ratio"), 1.4134, 1e-4);
}

TEST_F(Compressor, DisplaysAnRMSLengthOfZeroAsPeak) {
    VoParameterDescriptor& length = *plugin.FindParameter("rmslength");
    // Input is in milliseconds. A length as short as 0.01 also counts as peak, and the displayed
    // word can be entered again.
    for (const auto& [input, text] :
         {std::pair("0", "Peak"), {"0.01", "Peak"}, {"1", "1.0 ms"}, {"Peak", "Peak"}}) {
        EXPECT_EQ(length.text(length, VoString::FromLiteral(input)), "");
        EXPECT_EQ(length.text(length, {}), VoString::FromLiteral(text));
    }
}

} // namespace
