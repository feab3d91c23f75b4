/*
 * Loads bands into the Equalizer plugin, then checks either its output for an impulse or the bands
 * that it saves. Bands are written as lines of text, which Append turns into XML for loading and
 * Save turns back from XML, so that whole configurations can be compared as strings. A load
 * changes only what it mentions, with few exceptions, so later steps of a test depend on the
 * earlier ones.
 */
#include "data/xml/item.h"
#include "support/effect_test.h"

#include <cmath>
#include <numeric>
#include <sstream>

namespace {

/// A band as text. For example, "2.8010 0.0000 1 0.6000 Peak" is an enabled peak filter at 632 Hz, with a
/// gain of 0 dB and a Q factor of 0.6.
using Band = std::string;

struct Equalizer : EffectTest {
    Equalizer() : EffectTest("Equalizer") {}

    static void Append(VoXMLItem& settings, std::initializer_list<Band> bands) {
        VoXMLItem& graph = settings.AppendSubItem("graph");
        for (const Band& band : bands) {
            VoXMLItem& point = graph.AppendSubItem("point");
            std::istringstream words(band);
            // A dash skips an attribute, and a band that ends early omits the rest: "3 - 1 1" sets
            // x, enabled and q, but neither y nor type.
            for (const char* name : {"x", "y", "enabled", "q", "type"})
                if (std::string word; words >> word && word != "-")
                    point.SetAttribute(VoString::FromUTF8(name), VoString::FromUTF8(word));
        }
    }

    /// Loads bands from settings in the current format.
    void Load(std::initializer_list<Band> bands) {
        VoXMLItem settings("settings");
        Append(settings, bands);
        // Without this mark, the plugin would take the settings for older ones and double the
        // gains.
        settings.SetInteger("halfgain", 0);
        plugin.Call(kVoLoadSettings, &settings);
    }

    std::vector<Band> Save() {
        VoXMLItem settings("settings");
        plugin.Call(kVoSaveSettings, &settings);
        // The default of 1 makes the check fail if the attribute is missing as well.
        EXPECT_EQ(settings.GetInteger("halfgain", 1), 0);
        std::vector<Band> bands;
        for (const VoXMLItem* point : settings.FindSubItem("graph")->GetSubItems())
            bands.push_back((point->GetAttribute("x") + " " + point->GetAttribute("y") + " " +
                             point->GetAttribute("enabled", "1") + " " + point->GetAttribute("q") + " " +
                             point->GetAttribute("type"))
                                .ToUTF8());
        return bands;
    }
};

// Only the fourth band is enabled, and its gain of 0 dB leaves the sound unchanged.
const std::vector<Band> kInitialBands = {
    "1.6760 6.0000 0 0.6000 Peak", "2.0510 -6.0000 0 0.6000 Peak", "2.4260 6.0000 0 0.6000 Peak",
    "2.8010 0.0000 1 0.6000 Peak", "3.1760 6.0000 0 0.6000 Peak",  "3.5510 -6.0000 0 0.6000 Peak",
};

TEST_F(Equalizer, StartsNeutral) {
    plugin.Call(kVoSetEffectFormat, 2, 48000);
    EXPECT_EQ(Save(), kInitialBands);
    const Sound sound = Process(Sound(2, MakeImpulse(1000)), 64);
    ExpectSamples(sound[1], {{0, 1.0f}, {1, 0.0f}, {10, 0.0f}});
}

TEST_F(Equalizer, AppliesAllEnabledBands) {
    plugin.Call(kVoSetEffectFormat, 2, 48000);
    for (const int block : {1, 7, 512, 10000}) {
        Load({"2.0 6 1 0.7 LowShelf", "2.7 -12 1 2 Peak", "3.2 3 1 5 Notch", "3.5 0 1 0.05 BandPass",
              "3.9 -9 1 1 HighShelf", "1.6 0 1 0.6 HighPass"});
        // The sound ends with silence, so that the filters are silent when the next sound starts.
        ExpectSamples(
            Process(Sound(2, MakeImpulse(48000)), block)[1],
            {{0, 0.3801416f}, {1, 0.3294476f}, {10, -0.0001197f}, {100, -0.0041935f}, {1000, -0.0000783f}});
        // The five disabled bands are needed, because bands that a load leaves out would keep the
        // filters from above.
        Load({"3.5 0 1 0.6 LowPass", "3 6 0", "3 6 0", "3 6 0", "3 6 0", "3 6 0"});
        ExpectSamples(Process(Sound(2, MakeImpulse(48000)), block)[0],
                      {{0, 0.0316276f}, {1, 0.1066296f}, {10, 0.0169656f}, {20, -0.0007234f}});
    }
}

TEST_F(Equalizer, OutputStaysFiniteAtAnySampleRate) {
    for (const int rate : {32000, 48000, 192000})
        for (const std::string type :
             {"Peak", "LowShelf", "HighShelf", "LowPass", "HighPass", "BandPass", "Notch"})
            for (const std::string pitch : {"-1e300 ", "3 ", "1e300 "})
                for (const std::string q : {" 1 0 ", " 1 20 "}) {
                    const Band band = pitch + "1e300" + q + type;
                    plugin.Call(kVoSetEffectFormat, 1, rate);
                    Load({band, band, band, band, band, band});
                    const Sound sound = Process({MakeImpulse(20000)}, 512);
                    // One infinite or undefined sample is enough to make the whole sum so.
                    ASSERT_TRUE(std::isfinite(std::accumulate(sound[0].begin(), sound[0].end(), 0.0)))
                        << band << " at " << rate << " Hz";
                }
}

TEST_F(Equalizer, KeepsValuesThatSettingsOmit) {
    Load({"3 -48 1 20 lowshelf", "- - 1 1 Shelf"});
    std::vector<Band> bands = kInitialBands;
    bands[0] = "3.0000 -48.0000 1 20.0000 LowShelf";
    bands[1] = "2.0510 -6.0000 1 1.0000 Peak";
    EXPECT_EQ(Save(), bands);
    // Frequencies are limited to 1.3010 and 4.3010, which is 20 Hz to 20 kHz. The word "true"
    // doesn't enable a band, whereas a missing value does. A missing or unreadable Q factor
    // becomes 0.05, and the two bands after the sixth are ignored.
    Load({"1 0 1 1 Notch", "5 0 true 1 Notch", "3", "3 0 1 x", "3 0 1 1", "3 0 1 1", "3 0 1 1", "3 0 1 1"});
    EXPECT_EQ(Save(), (std::vector<Band>{"1.3010 0.0000 1 1.0000 Notch", "4.3010 0.0000 0 1.0000 Notch",
                                         "3.0000 6.0000 1 0.0500 Peak", "3.0000 0.0000 1 0.0500 Peak",
                                         "3.0000 0.0000 1 1.0000 Peak", "3.0000 0.0000 1 1.0000 Peak"}));
}

TEST_F(Equalizer, DoublesTheHalvedGainsOfOlderSettings) {
    VoXMLItem settings("settings");
    Append(settings, {"3 12 1 1", "3 -15 1 1", "3 - 1 1"});
    std::vector<Band> bands = kInitialBands;
    bands[0] = "3.0000 24.0000 1 1.0000 Peak";
    bands[1] = "3.0000 -30.0000 1 1.0000 Peak";
    bands[2] = "3.0000 6.0000 1 1.0000 Peak";
    // The second load shows that gains are doubled from the settings and not from the current
    // state: 12 gives 24 again, not 48. The third band has no gain in the settings, so its current
    // 6 stays as it is.
    for (int time = 0; time < 2; ++time) {
        plugin.Call(kVoLoadSettings, &settings);
        EXPECT_EQ(Save(), bands);
    }
    // Saving into the same item must replace the old gains and mark them as full, or this load
    // would double them again.
    plugin.Call(kVoSaveSettings, &settings);
    plugin.Call(kVoLoadSettings, &settings);
    EXPECT_EQ(Save(), bands);
}

TEST_F(Equalizer, ConvertsTheThreeBandsOfTheOldestSettings) {
    std::vector<Band> bands = kInitialBands;
    VoXMLItem settings("settings");
    settings.SetAttribute("parameterlowgain", "5");
    plugin.Call(kVoLoadSettings, &settings);
    EXPECT_EQ(Save(), bands) << "settings without the frequency of the high band must be ignored";

    // This attribute triggers the conversion, which fills bands 0, 3 and 5 and leaves the others
    // alone. The low gain of 5 from above is still in the item and becomes 10, and missing values
    // become 3.0000 for the frequency, 0 for the gain and 1 for the Q factor.
    settings.SetAttribute("parameterhighfreq", "3.3010");
    plugin.Call(kVoLoadSettings, &settings);
    bands[0] = "3.0000 10.0000 1 1.0000 Peak";
    bands[3] = "3.0000 0.0000 1 1.0000 Peak";
    bands[5] = "3.3010 0.0000 1 1.0000 Peak";
    EXPECT_EQ(Save(), bands);

    settings.SetAttribute("parameterlowshelf", "1");
    // Values out of range are limited in the old settings too: 150 becomes 4.3010, and the Q
    // factor of -3 becomes 0.0500.
    settings.SetAttribute("parameterlowfreq", "150");
    settings.SetAttribute("parameterlowq", "-3");
    settings.SetAttribute("parametermidfreq", "2");
    settings.SetAttribute("parametermiddlegain", "-3");
    settings.SetAttribute("parametermiddleq", "2");
    settings.SetAttribute("parameterhighshelf", "1");
    settings.SetAttribute("parameterhighgain", "1.5");
    settings.SetAttribute("parameterhighq", "0.7");
    plugin.Call(kVoLoadSettings, &settings);
    bands[0] = "4.3010 10.0000 1 0.0500 LowShelf";
    bands[3] = "2.0000 -6.0000 1 2.0000 Peak";
    bands[5] = "3.3010 3.0000 1 0.7000 HighShelf";
    EXPECT_EQ(Save(), bands);

    Load({"2 0 1 1 Peak"});
    bands[0] = "2.0000 0.0000 1 1.0000 Peak";
    // The item still holds the old attributes. If they survived saving, the next load could
    // convert them again and overwrite the band that was just set.
    plugin.Call(kVoSaveSettings, &settings);
    plugin.Call(kVoLoadSettings, &settings);
    EXPECT_EQ(Save(), bands);
    EXPECT_EQ(settings.GetAttributes().size(), 1u) << "saving must remove the attributes of older settings";
}

} // namespace
