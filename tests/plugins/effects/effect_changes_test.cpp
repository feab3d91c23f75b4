#include "support/any_host.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <numbers>
#include <numeric>

// Whatever changes in an effect, the sound goes over to the new one without a burst or a click.

namespace {

constexpr int kSecond = 48000; ///< in frames; some cases play it a little slower

struct Change {
    const char* effect;
    std::string from, to; ///< settings
    int rate = kSecond;

    friend void PrintTo(const Change& change, std::ostream* out) { *out << change.effect; }
};

std::string Equalize(const std::string& points) {
    return R"(<s halfgain="0"><graph>)" + points + "</graph></s>";
}

std::string HearSideChain(int minimum, int maximum) {
    return R"(<s halfgain="0" SideChainEnable="1" SideChainPlay="1" SideChainMinFrequency=")" +
           std::to_string(minimum) + R"(" SideChainMaxFrequency=")" + std::to_string(maximum) + R"("/>)";
}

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
    {"Compressor", HearSideChain(20, 1000), HearSideChain(10000, 20000)},
    {"Compressor", HearSideChain(50, 20000), HearSideChain(5000, 20000)},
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
     R"(<s parameterDepth="1"><graph><Point y="1"/><Point x="1"/></graph></s>)"},
    {"Autopan", R"(<s parameterdepth="0"/>)", R"(<s parameterdepth="1"/>)"},
    {"Tremolo", R"(<s parameterdepth="0"/>)", R"(<s parameterdepth="1" parameterphasediff="0.5"/>)"},
    {"RingModulator", R"(<s parameterenable0="0"/>)", "<s/>"},
    {"Vibrato", R"(<s parameterdepth="1" parameterrate="-2"/>)", R"(<s parameterdepth="0"/>)"},
    {"Autopan", R"(<s parameterdepth="1"/>)", R"(<s parameterdepth="1"><shape value="11"/></s>)"},
    {"Tremolo", R"(<s parameterdepth="1"/>)", R"(<s parameterdepth="1"><shape value="8"/></s>)"},
    {"Vibrato", R"(<s parameterdepth="1"/>)", R"(<s parameterdepth="1"><shape value="3"/></s>)"},
    {"Phaser", R"(<s parameterDepth="0.5"/>)", R"(<s parameterDepth="0.5"><shape value="3"/></s>)"},
    {"RingModulator", "<s/>", R"(<s><Shape0 value="3"/></s>)"},
};

/// One channel after the other.
std::vector<float> Play(VoHostPlugin& effect, double frequency, int start, int block = 480) {
    static Noise noise(2, 4 * kSecond);
    std::vector<float> sound(2 * kSecond);
    for (int i = 0; i < kSecond; ++i)
        for (int channel = 0; channel < 2; ++channel)
            sound[channel * kSecond + i] =
                frequency > 0
                    ? static_cast<float>(
                          0.5 * std::sin(2 * std::numbers::pi * frequency * (start + i) / kSecond + channel))
                    : noise.GetChannels(start)[channel][i];
    for (int i = 0; i < kSecond; i += block) {
        float* channels[] = {&sound[i], &sound[kSecond + i]};
        effect.Call(kVoProcess, channels, channels, block);
    }
    return sound;
}

float GetPeak(const std::vector<float>& sound) {
    return std::abs(*std::ranges::max_element(sound, {}, [](float sample) { return std::abs(sample); }));
}

/// How far samples lie from the curve through those before. Slow waves have none of it, and a click is full of
/// it.
double GetRoughness(const std::vector<float>& sound, const std::vector<float>& before = {}) {
    double roughest = 0;
    for (const int channel : {0, kSecond}) {
        const auto at = [&](int i) {
            return double{i < 0 ? before[channel + kSecond + i] : sound[channel + i]};
        };
        for (int i = before.empty() ? 3 : 0; i < kSecond; ++i)
            roughest = std::max(roughest, std::abs(at(i) - 3.0 * at(i - 1) + 3.0 * at(i - 2) - at(i - 3)));
    }
    return roughest;
}

class EffectChange : public testing::TestWithParam<Change> {};

TEST_P(EffectChange, NeitherBurstsNorClicks) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    const VoPluginEntryFunction entry =
        library.FindEntry("Vo" + std::string(GetParam().effect) + "AudioEffectPluginInterface");
    const auto load = [](VoHostPlugin& effect, const std::string& settings) {
        VoXMLItem item = ItemOf(settings);
        effect.Call(kVoLoadSettings, &item);
    };
    for (const bool isBack : {false, true})
        for (const double frequency : {0.0, 100.0, 1000.0}) {
            SCOPED_TRACE(std::to_string(frequency) + (isBack ? " Hz, back" : " Hz"));
            Change change = GetParam();
            if (isBack)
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
            const std::vector<float> after = Play(effect, frequency, 2 * kSecond);
            const std::vector<float> expected = Play(settled, frequency, kSecond);
            EXPECT_LE(GetPeak(after), 2 * std::max(GetPeak(before), GetPeak(expected)));
            if (frequency > 0) {
                EXPECT_LT(GetRoughness(after, before),
                          2 * std::max(GetRoughness(before), GetRoughness(expected)) + 0.002);
            }
        }
}

TEST_P(EffectChange, WaitsForAnotherOneButNotForTheEndOfTheBlock) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    const auto play = [&](int block) {
        VoHostPlugin effect(
            library.FindEntry("Vo" + std::string(GetParam().effect) + "AudioEffectPluginInterface"));
        effect.Call(kVoSetEffectFormat, 2, kSecond);
        for (const std::string& settings : {GetParam().from, GetParam().to, GetParam().from}) {
            VoXMLItem item = ItemOf(settings);
            effect.Call(kVoLoadSettings, &item);
            Noise little(2, 100);
            effect.Call(kVoProcess, little.GetChannels(), little.GetChannels(), 100);
        }
        return Play(effect, 0, 0, block);
    };
    const std::vector<float> sound = play(kSecond), expected = play(480);
    for (std::size_t i = 0; i < sound.size(); ++i)
        ASSERT_NEAR(sound[i], expected[i], 1e-5) << "frame " << i;
}

TEST(EffectChanges, FiltersThatAreSwitchedOnOrJumpDontThump) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    const std::string shelf = R"(<point x="1.6" y="12" q="0.7" type="LowShelf"/>)";
    const std::string neither = R"(<s parameterlowenable="0" parameterhighenable="0"/>)";
    const Change changes[] = {
        {"Equalizer", Equalize(R"(<point enabled="0"/>)"), Equalize(shelf)},
        {"Equalizer", Equalize(R"(<point x="1.6" y="0" q="0.7" type="LowShelf"/>)"), Equalize(shelf)},
        {"BandPass", neither, R"(<s parameterlowenable="0" parameterhighfreq="1.5"/>)"},
        {"BandPass", neither, R"(<s parameterhighenable="0" parameterlowfreq="1.8"/>)"},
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
            library.FindEntry("Vo" + std::string(change.effect) + "AudioEffectPluginInterface"));
        VoXMLItem from = ItemOf(change.from), to = ItemOf(change.to);
        effect.Call(kVoLoadSettings, &from);
        effect.Call(kVoSetEffectFormat, 2, kSecond);
        Play(effect, 1000, 0);
        effect.Call(kVoLoadSettings, &to);
        const std::vector<float> sound = Play(effect, 1000, 0);
        constexpr int kPeriod = kSecond / 1000;
        for (std::size_t i = 0; i < sound.size(); i += kPeriod)
            ASSERT_NEAR(std::accumulate(&sound[i], &sound[i] + kPeriod, 0.0) / kPeriod, 0.0, 0.03)
                << change.to << i;
    }
}

TEST(EffectChanges, WhatIsSharpIsntStruck) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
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
    for (const auto& [change, roughest] : changes) {
        VoHostPlugin effect(
            library.FindEntry("Vo" + std::string(change.effect) + "AudioEffectPluginInterface"));
        VoXMLItem from = ItemOf(change.from), to = ItemOf(change.to);
        effect.Call(kVoLoadSettings, &from);
        effect.Call(kVoSetEffectFormat, 2, kSecond);
        const std::vector<float> before = Play(effect, 100, 0);
        effect.Call(kVoLoadSettings, &to);
        EXPECT_LT(GetRoughness(Play(effect, 100, 0), before), roughest) << change.to;
    }
}

TEST(EffectChanges, DraggedFiltersAreHeardAtOnce) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    constexpr int kStep = 1000; // frames
    const auto drag = [&](std::initializer_list<double> way) {
        VoHostPlugin effect(library.FindEntry("VoEqualizerAudioEffectPluginInterface"));
        effect.Call(kVoSetEffectFormat, 1, kSecond);
        Noise sound(1, kStep);
        for (const double pitch : way) {
            VoXMLItem settings =
                ItemOf(Equalize(R"(<point y="12" q="0.7" x=")" + std::to_string(pitch) + R"("/>)"));
            effect.Call(kVoLoadSettings, &settings);
            sound = Noise(1, kStep);
            effect.Call(kVoProcess, sound.GetChannels(), sound.GetChannels(), kStep);
        }
        return std::vector<float>(*sound.GetChannels(), *sound.GetChannels() + kStep);
    };
    const auto getDelay = [](const std::vector<float>& sound, const std::vector<float>& without) {
        const auto isSame = [](float a, float b) { return std::abs(a - b) < 1e-4; };
        return std::ranges::mismatch(sound, without, isSame).in1 - sound.begin();
    };
    EXPECT_LT(getDelay(drag({1.7, 1.8}), drag({1.7, 1.7})), 400);
    // Then the hand may be faster.
    EXPECT_LT(getDelay(drag({1.7, 1.8, 2.1}), drag({1.7, 1.8, 1.8})), 400);
}

TEST(EffectChanges, FiltersThatJumpAreHeardOnTheBeat) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    constexpr int kMoment = kSecond / 40; // in which nobody hears that they are late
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
            const auto play = [&](const std::string& from, const std::string& to) {
                VoHostPlugin effect(
                    library.FindEntry("Vo" + std::string(change.effect) + "AudioEffectPluginInterface"));
                VoXMLItem before = ItemOf(from), after = ItemOf(to);
                effect.Call(kVoLoadSettings, &before);
                effect.Call(kVoSetEffectFormat, 2, kSecond);
                Play(effect, 0, 0);
                effect.Call(kVoLoadSettings, &after);
                if (isAfterPause) {
                    std::vector<float> pause(kSecond / 50);
                    float* channels[] = {pause.data(), pause.data()};
                    effect.Call(kVoProcess, channels, channels, kSecond / 50);
                }
                return Play(effect, 0, kSecond);
            };
            const std::vector<float> sound = play(change.from, change.to);
            const auto getDistance = [&](const std::vector<float>& other) {
                const int begin = isAfterPause ? 0 : kMoment;
                return std::transform_reduce(&sound[begin], &sound[begin + kMoment], &other[begin], 0.0,
                                             std::plus(), [](float a, float b) { return (a - b) * (a - b); });
            };
            // More than half of the way is behind it.
            EXPECT_LT(getDistance(play(change.to, change.to)),
                      getDistance(play(change.from, change.from)) / 4)
                << change.from << (isAfterPause ? " after a pause" : "");
        }
}

TEST(EffectChanges, NothingIsHeardWhereNothingChanges) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    for (const std::string effect :
         {"BandPass", "Equalizer", "StereoExpander", "Compressor", "Phaser", "Convolver", "Vibrato"}) {
        const VoPluginEntryFunction entry = library.FindEntry("Vo" + effect + "AudioEffectPluginInterface");
        VoHostPlugin told(entry), left(entry);
        told.Call(kVoSetEffectFormat, 2, kSecond);
        left.Call(kVoSetEffectFormat, 2, kSecond);
        Play(told, 0, 0);
        Play(left, 0, 0);
        told.Call(kVoUpdateParameters, 0);
        EXPECT_EQ(Play(told, 0, kSecond), Play(left, 0, kSecond)) << effect;
    }
}

TEST(EffectChanges, FadeForAsLongAtEveryRate) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    const std::pair<std::string, std::string> gains[] = {
        {"Limiter", R"(<s halfgain="0" parametergain="-12"/>)"},
        {"Compressor", R"(<s halfgain="0" parameterratio="1" parameteroutputgain="-12"/>)"},
        {"Convolver", R"(<s parameterlength="2"><graph><Point y="-1"/><Point x="1" y="-1"/></graph></s>)"},
    };
    for (const auto& [name, settings] : gains)
        for (const auto& [rate, expected] :
             {std::pair(8000, 256), {48000, 256}, {96000, 512}, {384000, 2048}}) {
            VoHostPlugin effect(library.FindEntry("Vo" + name + "AudioEffectPluginInterface"));
            effect.Call(kVoSetEffectFormat, 1, rate);
            std::vector<float> sound(10000, 0.1f);
            float* channels[] = {sound.data(), sound.data() + 5000};
            effect.Call(kVoProcess, channels, channels, 5000);
            VoXMLItem item = ItemOf(settings);
            effect.Call(kVoLoadSettings, &item);
            effect.Call(kVoProcess, channels + 1, channels + 1, 5000);
            const auto isNew = [&](float sample) { return std::abs(sample - sound.back()) < 1e-6f; };
            const auto end = std::find_if(sound.begin() + 5000, sound.end(), isNew);
            // Convolvers settle as long before.
            EXPECT_NEAR(static_cast<double>(end - sound.begin() - 5000),
                        name == "Convolver" ? 2 * expected : expected, 5)
                << name << rate;
        }
}

INSTANTIATE_TEST_SUITE_P(All, EffectChange, testing::ValuesIn(kChanges),
                         [](const auto& test) { return test.param.effect + std::to_string(test.index); });

} // namespace
