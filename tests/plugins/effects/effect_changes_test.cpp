/*
 * Changes the settings of running effects and measures the transition. Play sends a second of a
 * tone or of noise through an effect, and the tests load other settings between two such calls.
 * The output is then compared with that of an instance that used the new or old settings all
 * along, or with fixed limits for peaks, jumps, offsets and delays. Settings travel as XML text
 * that is parsed right before it is loaded. The input must be identical and continuous across
 * calls, since a jump in it would look like a fault of the effect.
 */
#include "support/random_host.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <numbers>
#include <numeric>

// Tests that changed settings cause no bursts and clicks in the output of effects.

namespace {

constexpr int kSecond = 48000; ///< a second at 48 kHz, in frames; some cases use another sample rate

struct Change {
    const char* effect;
    std::string from, to; ///< settings before and after the change
    // This is only the rate that the effect is told. Play still computes its tones for 48 kHz, so
    // at 16000 a tone of 1000 Hz is one of 333 Hz to the effect.
    int rate = kSecond;

    // GoogleTest finds this function through the type of its argument and uses it to describe the
    // parameter. Without it, the bytes of the struct would be printed.
    friend void PrintTo(const Change& change, std::ostream* out) { *out << change.effect; }
};

// The attribute halfgain="0" marks the gains in `points` as full decibels. Without it, the
// equalizer would double them as it does for older settings.
std::string Equalize(const std::string& points) {
    return R"(<s halfgain="0"><graph>)" + points + "</graph></s>";
}

std::string PlaySideChain(int minimum, int maximum) {
    return R"(<s halfgain="0" SideChainEnable="1" SideChainPlay="1" SideChainMinFrequency=")" +
           std::to_string(minimum) + R"(" SideChainMaxFrequency=")" + std::to_string(maximum) + R"("/>)";
}

// CausesNoBurstOrClick runs each row in both directions, so a row needs no mirrored twin. The
// filter frequencies of the first effects are base 10 logarithms: 4.30103 stands for 20000 Hz and
// 1.30103 for 20 Hz. Rows with a lower rate put such a frequency above half the sample rate, for
// example 20000 Hz at a rate of 32000. StartsAfterThePreviousCrossfadeEvenWithinABlock ignores the
// rate.
const Change kChanges[] = {
    {"BandPass", R"(<s parameterhighfreq="4.30103"/>)", R"(<s parameterhighfreq="1.30103"/>)"},
    {"BandPass", R"(<s parameterhighfreq="3"/>)", R"(<s parameterhighfreq="4.30103"/>)", 32000},
    {"BandPass", R"(<s parameterhighfreq="4.30103" parameterlowfreq="4.30103"/>)",
     R"(<s parameterhighfreq="1.4" parameterlowfreq="4.30103"/>)", 16000},
    {"BandPass", R"(<s parameterlowfreq="4.30103"/>)", R"(<s parameterlowfreq="1.30103"/>)"},
    {"BandPass", R"(<s parameterlowresonance="0"/>)", R"(<s parameterlowresonance="1"/>)"},
    {"BandPass", R"(<s parameterhighresonance="0"/>)", R"(<s parameterhighresonance="1"/>)"},
    {"BandPass", R"(<s parameterlowenable="0"/>)", "<s/>"},
    {"BandPass", R"(<s parameterlowenable="0" parameterhighenable="0"/>)", R"(<s parameterlowenable="0"/>)"},
    {"Equalizer", Equalize(R"(<point x="4.3" q="1" type="HighPass"/>)"),
     Equalize(R"(<point x="1.3" q="1" type="HighPass"/>)")},
    {"Equalizer", Equalize(R"(<point x="4.3" q="6" type="BandPass"/>)"),
     Equalize(R"(<point x="2" y="6" q="1"/>)"), 32000},
    {"Equalizer", Equalize(R"(<point x="3" y="-24" q="0.5"/>)"),
     Equalize(R"(<point x="3" y="24" q="0.5"/>)")},
    {"Equalizer", Equalize(R"(<point x="2" q="4" type="LowPass"/>)"),
     Equalize(R"(<point x="2" q="4" type="Notch"/><point x="3.5" y="12" q="1" type="HighShelf"/>)")},
    {"StereoExpander", R"(<s parameterhighpassfrequency="1.30103"/>)",
     R"(<s parameterhighpassfrequency="4.30103"/>)"},
    {"StereoExpander",
     R"(<s parameterhighpassfrequency="4.30103" parameterlowpassfrequency="4.30103" parameterresonance="0"/>)",
     R"(<s parameterhighpassfrequency="1.30103" parameterlowpassfrequency="2.2" parameterresonance="0"/>)",
     16000},
    {"StereoExpander", R"(<s parameterdepth="-1"/>)", R"(<s parameterdepth="1"/>)"},
    {"StereoExpander", R"(<s parameterdelaydepth="1" parameterdelay="0.001"/>)",
     R"(<s parameterdelaydepth="1" parameterdelay="0.01"/>)"},
    {"StereoExpander", R"(<s parameterdelaydepth="0"/>)", R"(<s parameterdelaydepth="1"/>)"},
    {"Convolver", R"(<s parameterlength="2"/>)", R"(<s parameterlength="500"/>)"},
    {"Convolver", R"(<s><graph><Point y="1"/><Point x="1" y="1"/></graph></s>)",
     R"(<s><graph><Point y="-1"/><Point x="1" y="-1"/></graph></s>)"},
    {"Phaser", R"(<s parameterMinFreq="2" parameterDepth="1"/>)",
     R"(<s parameterMinFreq="4" parameterDepth="1"/>)"},
    {"Phaser", R"(<s parameterdelays="1" parameterDepth="0.5"/>)",
     R"(<s parameterdelays="10" parameterDepth="0.5"/>)"},
    {"Phaser", R"(<s parameterfeedback="0"/>)", R"(<s parameterfeedback="0.9" parameterDepth="1"/>)"},
    {"Compressor", PlaySideChain(20, 1000), PlaySideChain(10000, 20000)},
    {"Compressor", PlaySideChain(50, 20000), PlaySideChain(5000, 20000)},
    {"Compressor", R"(<s halfgain="0" parametergain="0"/>)", R"(<s halfgain="0" parametergain="12"/>)"},
    {"Compressor", R"(<s parameterratio="1" parameteroutputgain="-24"/>)",
     R"(<s parameterratio="1" parameteroutputgain="0"/>)"},
    {"Compressor", R"(<s amplituderatio="0" parameterratio="4"/>)",
     R"(<s amplituderatio="0" parameterratio="4" parameterlinkchannels="0"/>)"},
    {"Compressor", R"(<s amplituderatio="0" parameterratio="1"/>)",
     R"(<s amplituderatio="0" parameterratio="4" parameterthreshold="0.2"/>)"},
    {"Limiter", R"(<s halfgain="0" parametergain="-12"/>)", R"(<s halfgain="0" parametergain="0"/>)"},
    {"Limiter", R"(<s parameterthreshold="0.1"/>)", R"(<s parameterthreshold="1"/>)"},
    {"Delay", R"(<s parameterfeedback="0"/>)", R"(<s parameterfeedback="0.8"/>)"},
    {"WaveShaper", R"(<s parameterDepth="1"/>)",
     R"(<s parameterDepth="1"><graph><Point/><Point x="1" y="0.5"/></graph></s>)"},
    {"Autopan", R"(<s parameterdepth="0" parameterrate="0.5"/>)",
     R"(<s parameterdepth="1" parameterrate="0.5"/>)"},
    {"Tremolo", R"(<s parameterdepth="0"/>)", R"(<s parameterdepth="1" parameterphasediff="0.5"/>)"},
    {"RingModulator", R"(<s parameterenable0="0"/>)", "<s/>"},
    {"Vibrato", R"(<s parameterdepth="1" parameterrate="-2"/>)", R"(<s parameterdepth="0"/>)"},
    {"Autopan", R"(<s parameterdepth="1" parameterrate="0.7"><shape value="5"/></s>)",
     R"(<s parameterdepth="1" parameterrate="0.7"><shape value="11"/></s>)"},
    {"Tremolo", R"(<s parameterdepth="1"><shape value="5"/></s>)",
     R"(<s parameterdepth="1"><shape value="8"/></s>)"},
    {"Vibrato", R"(<s parameterdepth="1"><shape value="5"/></s>)",
     R"(<s parameterdepth="1"><shape value="3"/></s>)"},
    {"Phaser", R"(<s parameterDepth="0.5" parameterrate="0.5"><shape value="5"/></s>)",
     R"(<s parameterDepth="0.5" parameterrate="0.5"><shape value="3"/></s>)"},
    {"RingModulator", R"(<s><Shape0 value="5"/></s>)", R"(<s><Shape0 value="3"/></s>)"},
};

/// Plays a second of a tone, or of noise if `frequency` is 0. Returns all samples of the first channel,
/// followed by all samples of the second channel.
std::vector<float> Play(VoHostPlugin& effect, double frequency, int start, int block = 480) {
    // All calls share this noise, so that two effects played from the same start get the same
    // input and their outputs can be compared. Its four seconds limit `start` to three seconds.
    static Noise noise(2, 4 * kSecond);
    std::vector<float> sound(2 * kSecond);
    for (int i = 0; i < kSecond; ++i)
        for (int channel = 0; channel < 2; ++channel)
            sound[channel * kSecond + i] =
                frequency > 0
                    ? static_cast<float>(
                          0.5 * std::sin(2 * std::numbers::pi * frequency * (start + i) / kSecond + channel))
                    : noise.GetChannels(start)[channel][i];
    // The block must divide a second evenly. Otherwise the last call would run past the end of the
    // first channel into the second one, and past the end of the vector.
    for (int i = 0; i < kSecond; i += block) {
        float* channels[] = {&sound[i], &sound[kSecond + i]};
        effect.Call(kVoProcess, channels, channels, block);
    }
    return sound;
}

float GetPeak(const std::vector<float>& sound) {
    return std::abs(*std::ranges::max_element(sound, {}, [](float sample) { return std::abs(sample); }));
}

/// Returns the largest difference between a sample and the value that a parabola through the three previous
/// samples predicts. It is small for slow waves and large for clicks.
double GetRoughness(const std::vector<float>& sound, const std::vector<float>& before = {}) {
    // The prediction error is the third difference of the samples. For a jump from 0 to h it is h,
    // -2h and h in turn, so a click of 0.01 yields 0.02. A tone of 1000 Hz with an amplitude of
    // 0.5 yields only about 0.0011.
    double maxRoughness = 0;
    for (const int channel : {0, kSecond}) {
        const auto at = [&](int i) {
            // Negative indexes continue into the end of `before`, within the same channel: -1 is
            // its last frame. This is how a click exactly at the border of two calls is found.
            return double{i < 0 ? before[channel + kSecond + i] : sound[channel + i]};
        };
        // Without earlier sound, the first three frames have too few predecessors for a
        // prediction.
        for (int i = before.empty() ? 3 : 0; i < kSecond; ++i)
            maxRoughness =
                std::max(maxRoughness, std::abs(at(i) - 3.0 * at(i - 1) + 3.0 * at(i - 2) - at(i - 3)));
    }
    return maxRoughness;
}

class EffectChange : public testing::TestWithParam<Change> {};

// Plays one effect through the change and a second one that has the new settings from the start.
// Both first run for a second, so that the effects of starting up have passed. The changed effect
// may then be at most twice as loud and, for tones, about twice as rough as the louder or rougher
// of the two steady states.
TEST_P(EffectChange, CausesNoBurstOrClick) {
    // The library is declared before the plugins and therefore destroyed after them, while their
    // functions come from it.
    const VoHostLibrary library(VO_LIBRARY_PATH);
    const VoPluginEntryFunction entry =
        library.FindEntryFunction("Vo" + std::string(GetParam().effect) + "AudioEffectPluginInterface");
    const auto load = [](VoHostPlugin& effect, const std::string& settings) {
        VoXMLItem item = ParseXML(settings);
        effect.Call(kVoLoadSettings, &item);
    };
    for (const bool isReversed : {false, true})
        for (const double frequency : {0.0, 100.0, 1000.0}) {
            SCOPED_TRACE(std::to_string(frequency) + (isReversed ? " Hz, reversed" : " Hz"));
            Change change = GetParam();
            if (isReversed)
                std::swap(change.from, change.to);
            VoHostPlugin effect(entry), settled(entry);
            load(effect, change.from);
            load(settled, change.to);
            effect.Call(kVoSetEffectFormat, 2, change.rate);
            settled.Call(kVoSetEffectFormat, 2, change.rate);
            Play(effect, frequency, 0);
            Play(settled, frequency, 0);
            const std::vector<float> before = Play(effect, frequency, kSecond);
            load(effect, change.to);
            // The start continues where `before` ended, so the input itself has no jump at the
            // moment of the change.
            const std::vector<float> after = Play(effect, frequency, 2 * kSecond);
            const std::vector<float> expected = Play(settled, frequency, kSecond);
            EXPECT_LE(GetPeak(after), 2 * std::max(GetPeak(before), GetPeak(expected)));
            // Noise is itself as rough as a click, so only tones can reveal one. The extra 0.002
            // tolerates a jump of about 0.001 where both steady sounds are very smooth.
            if (frequency > 0) {
                EXPECT_LT(GetRoughness(after, before),
                          2 * std::max(GetRoughness(before), GetRoughness(expected)) + 0.002);
            }
        }
}

// Loads three settings with only 100 frames after each, which is less than the 256 frames that
// CrossfadeLengthFollowsTheSampleRate expects of a crossfade at this rate. So changes are still
// waiting when the long sound begins. Playing it as a single block or as 100 blocks must give the
// same samples, which fails if a waiting change starts only at the next block border.
TEST_P(EffectChange, StartsAfterThePreviousCrossfadeEvenWithinABlock) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    const auto play = [&](int block) {
        VoHostPlugin effect(
            library.FindEntryFunction("Vo" + std::string(GetParam().effect) + "AudioEffectPluginInterface"));
        effect.Call(kVoSetEffectFormat, 2, kSecond);
        for (const std::string& settings : {GetParam().from, GetParam().to, GetParam().from}) {
            VoXMLItem item = ParseXML(settings);
            effect.Call(kVoLoadSettings, &item);
            Noise shortNoise(2, 100);
            effect.Call(kVoProcess, shortNoise.GetChannels(), shortNoise.GetChannels(), 100);
        }
        return Play(effect, 0, 0, block);
    };
    const std::vector<float> sound = play(kSecond), expected = play(480);
    for (std::size_t i = 0; i < sound.size(); ++i)
        ASSERT_NEAR(sound[i], expected[i], 1e-5) << "frame " << i;
}

// Switches on or moves filters during a tone of 1000 Hz. A filter whose memory doesn't match the
// running sound can answer with a slow swing, which the roughness measure would miss because it
// has no sharp edge.
TEST(EffectChanges, AbruptFilterChangesCauseNoThump) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    const std::string shelf = R"(<point x="1.6" y="12" q="0.7" type="LowShelf"/>)";
    const std::string bothDisabled = R"(<s parameterlowenable="0" parameterhighenable="0"/>)";
    const Change changes[] = {
        {"Equalizer", Equalize(R"(<point enabled="0"/>)"), Equalize(shelf)},
        {"Equalizer", Equalize(R"(<point x="1.6" y="0" q="0.7" type="LowShelf"/>)"), Equalize(shelf)},
        {"BandPass", bothDisabled, R"(<s parameterlowenable="0" parameterhighfreq="1.5"/>)"},
        {"BandPass", bothDisabled, R"(<s parameterhighenable="0" parameterlowfreq="1.8"/>)"},
        {"BandPass", R"(<s parameterlowenable="0"/>)",
         R"(<s parameterlowenable="0" parameterhighfreq="1.4"/>)"},
        {"Equalizer", Equalize(R"(<point x="3" y="12" q="0.7"/>)"),
         Equalize(R"(<point x="1.4" y="12" q="0.7"/>)")},
        {"Equalizer", Equalize(R"(<point x="3" y="12" q="0.7" type="HighShelf"/>)"),
         Equalize(R"(<point x="2" y="12" q="0.7" type="HighShelf"/>)")},
        {"Equalizer", Equalize(R"(<point x="3" y="12" q="4"/>)"),
         Equalize(R"(<point x="2.85" y="12" q="4"/>)")},
        {"StereoExpander", R"(<s parameterhighpassfrequency="3" parameterresonance="0.5"/>)",
         R"(<s parameterhighpassfrequency="1.4" parameterresonance="0.5"/>)"},
    };
    for (const Change& change : changes) {
        VoHostPlugin effect(
            library.FindEntryFunction("Vo" + std::string(change.effect) + "AudioEffectPluginInterface"));
        VoXMLItem from = ParseXML(change.from), to = ParseXML(change.to);
        effect.Call(kVoLoadSettings, &from);
        effect.Call(kVoSetEffectFormat, 2, kSecond);
        Play(effect, 1000, 0);
        effect.Call(kVoLoadSettings, &to);
        // Starting at 0 again is seamless, because a second holds exactly 1000 periods of the
        // tone.
        const std::vector<float> sound = Play(effect, 1000, 0);
        // A period is 48 frames, over which the tone averages to zero whatever its phase, so the
        // average shows just the slow offset. As 48 also divides a second, no window mixes the two
        // channels.
        constexpr int kPeriod = kSecond / 1000;
        for (std::size_t i = 0; i < sound.size(); i += kPeriod)
            ASSERT_NEAR(std::accumulate(&sound[i], &sound[i] + kPeriod, 0.0) / kPeriod, 0.0, 0.03)
                << change.to << ", sample " << i;
    }
}

// Each case has its own fixed limit, because a ringing resonance would be hidden by a limit
// relative to the new steady sound. For scale, the unfiltered tone of 100 Hz has a roughness of
// about 1.1e-6.
TEST(EffectChanges, ResonancesAreNotExcited) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    // The tag is left open, so that each use can add attributes before closing it.
    const std::string whistle =
        R"(<s parameterhighfreq="3.3" parameterhighresonance="0" parameterlowfreq="1.9")";
    const std::pair<Change, double> changes[] = {
        {{"BandPass", R"(<s parameterhighresonance="0"/>)", R"(<s parameterhighresonance="0.01"/>)"}, 1e-6},
        {{"BandPass", whistle + "/>", whistle + R"( parameterlowenable="0"/>)"}, 2e-4},
        {{"Phaser", R"(<s parameterfeedback="0"/>)", R"(<s parameterfeedback="1"/>)"}, 2e-4},
        {{"Equalizer", Equalize(R"(<point x="2.5" y="0" q="2"/>)"),
          Equalize(R"(<point x="2.5" y="24" q="2"/>)")},
         5e-6},
        {{"Equalizer", Equalize(R"(<point enabled="0"/>)"),
          Equalize(R"(<point y="1.9" q="20" type="HighShelf"/>)")},
         5e-6},
    };
    for (const auto& [change, maxRoughness] : changes) {
        VoHostPlugin effect(
            library.FindEntryFunction("Vo" + std::string(change.effect) + "AudioEffectPluginInterface"));
        VoXMLItem from = ParseXML(change.from), to = ParseXML(change.to);
        effect.Call(kVoLoadSettings, &from);
        effect.Call(kVoSetEffectFormat, 2, kSecond);
        const std::vector<float> before = Play(effect, 100, 0);
        effect.Call(kVoLoadSettings, &to);
        EXPECT_LT(GetRoughness(Play(effect, 100, 0), before), maxRoughness) << change.to;
    }
}

// Imitates dragging a band: each step loads a new frequency and plays 1000 frames. The two drags
// in a comparison differ only in their last step, so the first differing sample of that step tells
// when the change becomes audible.
TEST(EffectChanges, DraggedFiltersTakeEffectQuickly) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    constexpr int kStep = 1000; // frames
    const auto drag = [&](std::initializer_list<double> logFrequencies) {
        VoHostPlugin effect(library.FindEntryFunction("VoEqualizerAudioEffectPluginInterface"));
        effect.Call(kVoSetEffectFormat, 1, kSecond);
        Noise sound(1, kStep);
        for (const double pitch : logFrequencies) {
            VoXMLItem settings =
                ParseXML(Equalize(R"(<point y="12" q="0.7" x=")" + std::to_string(pitch) + R"("/>)"));
            effect.Call(kVoLoadSettings, &settings);
            // Processing has overwritten the buffer with output, so each step needs fresh input.
            // The comparison of two drags relies on equal samples in each new Noise of this size.
            sound = Noise(1, kStep);
            effect.Call(kVoProcess, sound.GetChannels(), sound.GetChannels(), kStep);
        }
        return std::vector<float>(*sound.GetChannels(), *sound.GetChannels() + kStep);
    };
    const auto getDelay = [](const std::vector<float>& sound, const std::vector<float>& without) {
        const auto isSame = [](float a, float b) { return std::abs(a - b) < 1e-4; };
        // If the sounds never differ, the result is 1000, which fails the limit of 400 as it
        // should.
        return std::ranges::mismatch(sound, without, isSame).in1 - sound.begin();
    };
    EXPECT_LT(getDelay(drag({1.7, 1.8}), drag({1.7, 1.7})), 400);
    // A larger step must also take effect quickly, because the user may drag faster after the first step.
    EXPECT_LT(getDelay(drag({1.7, 1.8, 2.1}), drag({1.7, 1.8, 1.8})), 400);
}

TEST(EffectChanges, AbruptFilterChangesTakeEffectQuickly) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    constexpr int kMaxInaudibleDelay = kSecond / 40; // 25 ms; a shorter delay isn't noticeable
    const std::string bass = R"(<point x="1.8" y="12" q="4"/>)";
    const std::string sharp = R"(<s parameterhighenable="0" parameterlowresonance="0.1" parameterlowfreq=")";
    const Change changes[] = {
        {"Equalizer", Equalize(R"(<point x="3.2" y="12" q="4"/>)"),
         Equalize(R"(<point x="2" y="12" q="4"/>)")},
        {"Equalizer", Equalize(bass + R"(<point x="3.5" y="12" q="4"/>)"),
         Equalize(bass + R"(<point x="2.7" y="12" q="4"/>)")},
        {"BandPass", sharp + R"(3.2"/>)", sharp + R"(2"/>)"},
    };
    for (const Change& change : changes)
        for (const bool isAfterPause : {false, true}) {
            // The references use this function too, with the same settings before and after. They
            // thus go through the same reloading and pause as the changed effect, and only the
            // settings differ.
            const auto play = [&](const std::string& from, const std::string& to) {
                VoHostPlugin effect(library.FindEntryFunction("Vo" + std::string(change.effect) +
                                                              "AudioEffectPluginInterface"));
                VoXMLItem before = ParseXML(from), after = ParseXML(to);
                effect.Call(kVoLoadSettings, &before);
                effect.Call(kVoSetEffectFormat, 2, kSecond);
                Play(effect, 0, 0);
                effect.Call(kVoLoadSettings, &after);
                if (isAfterPause) {
                    // These 20 ms of silence give the effect time to adopt the new settings
                    // unheard.
                    std::vector<float> pause(kSecond / 50);
                    float* channels[] = {pause.data(), pause.data()};
                    effect.Call(kVoProcess, channels, channels, kSecond / 50);
                }
                return Play(effect, 0, kSecond);
            };
            const std::vector<float> sound = play(change.from, change.to);
            const auto getDistance = [&](const std::vector<float>& other) {
                // After the pause the new settings must apply from the first frame. Otherwise
                // frames 0 to 1199 are exempt and frames 1200 to 2399 are compared, all in the
                // first channel.
                const int begin = isAfterPause ? 0 : kMaxInaudibleDelay;
                // The distance is a sum of squares, so a quarter of it, as demanded below, means
                // half the difference in amplitude.
                return std::transform_reduce(&sound[begin], &sound[begin + kMaxInaudibleDelay], &other[begin],
                                             0.0, std::plus(),
                                             [](float a, float b) { return (a - b) * (a - b); });
            };
            // The sound is already much closer to the new settings than to the old ones.
            EXPECT_LT(getDistance(play(change.to, change.to)),
                      getDistance(play(change.from, change.from)) / 4)
                << change.from << (isAfterPause ? " after a pause" : "");
        }
}

// Announces a parameter update to one of two equal effects although nothing has changed. The
// outputs must match exactly, so even a crossfade between equal settings that alters the rounding
// would fail.
TEST(EffectChanges, UnchangedSettingsDoNotAffectTheSound) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    for (const std::string effect :
         {"BandPass", "Equalizer", "StereoExpander", "Compressor", "Phaser", "Convolver", "Vibrato"}) {
        const VoPluginEntryFunction entry =
            library.FindEntryFunction("Vo" + effect + "AudioEffectPluginInterface");
        VoHostPlugin notified(entry), untouched(entry);
        notified.Call(kVoSetEffectFormat, 2, kSecond);
        untouched.Call(kVoSetEffectFormat, 2, kSecond);
        Play(notified, 0, 0);
        Play(untouched, 0, 0);
        notified.Call(kVoUpdateParameters, 0);
        EXPECT_EQ(Play(notified, 0, kSecond), Play(untouched, 0, kSecond)) << effect;
    }
}

// Feeds a constant 0.1, so that the output is constant too once the new settings have fully taken
// over. The expected length grows in proportion above 48 kHz, with 256 * 384000 / 48000 = 2048
// frames at the highest rate, but stays 256 at 8 kHz instead of shrinking to 43.
TEST(EffectChanges, CrossfadeLengthFollowsTheSampleRate) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    const std::pair<std::string, std::string> gains[] = {
        {"Limiter", R"(<s halfgain="0" parametergain="-12"/>)"},
        {"Compressor", R"(<s halfgain="0" parameterratio="1" parameteroutputgain="-12"/>)"},
        {"Convolver", R"(<s parameterlength="2"><graph><Point y="-1"/><Point x="1" y="-1"/></graph></s>)"},
    };
    for (const auto& [name, settings] : gains)
        for (const auto& [rate, expected] :
             {std::pair(8000, 256), {48000, 256}, {96000, 512}, {384000, 2048}}) {
            VoHostPlugin effect(library.FindEntryFunction("Vo" + name + "AudioEffectPluginInterface"));
            effect.Call(kVoSetEffectFormat, 1, rate);
            std::vector<float> sound(10000, 0.1f);
            // The format has one channel, so these are not left and right but the halves before
            // and after the change. The second call passes the array from its second pointer on.
            float* channels[] = {sound.data(), sound.data() + 5000};
            effect.Call(kVoProcess, channels, channels, 5000);
            VoXMLItem item = ParseXML(settings);
            effect.Call(kVoLoadSettings, &item);
            effect.Call(kVoProcess, channels + 1, channels + 1, 5000);
            // The last sample counts as the settled value. That holds because 5000 frames exceed
            // the longest expected transition, 2 * 2048 = 4096 frames for the convolver.
            const auto isNew = [&](float sample) { return std::abs(sample - sound.back()) < 1e-6f; };
            const auto end = std::find_if(sound.begin() + 5000, sound.end(), isNew);
            // The convolver needs the same time again to settle before the crossfade.
            EXPECT_NEAR(static_cast<double>(end - sound.begin() - 5000),
                        name == "Convolver" ? 2 * expected : expected, 5)
                << name << " at " << rate << " Hz";
        }
}

// Test names must be unique, and several rows share an effect, so the index is appended, as in
// BandPass0 and BandPass1.
INSTANTIATE_TEST_SUITE_P(All, EffectChange, testing::ValuesIn(kChanges),
                         [](const auto& test) { return test.param.effect + std::to_string(test.index); });

} // namespace
