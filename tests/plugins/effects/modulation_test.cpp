/*
 * Checks the Autopan, Tremolo, Vibrato, Phaser and RingModulator plug-ins, which change a sound
 * with waves. The tests feed steady levels, ramps, tones, impulses or noise; in the simple ones,
 * the output directly shows the gain, delay or phase shift of a frame. The phase of a wave carries
 * over from one call of Process() to the next, so tests process whole periods, skip the rest of a
 * period or create a new plug-in where they need a known phase. Rates and frequencies are
 * logarithmic parameters, where 1 means 10 Hz. The last test edits the waves themselves and passes
 * them on through saved settings.
 */
#include "audio/dsp/signal_generator.h"
#include "data/xml/item.h"
#include "support/effect_test.h"
#include "support/random_host.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace {

constexpr int kRate = 48000;
constexpr double kTwoPi = 2.0 * std::numbers::pi;

// The tone is a cosine, so it starts with its full level in frame 0.
std::vector<float> MakeTone(double frequency, int frames, float level = 1.0f) {
    std::vector<float> tone;
    for (int i = 0; i < frames; ++i)
        tone.push_back(level * static_cast<float>(std::cos(kTwoPi * frequency * i / kRate)));
    return tone;
}

struct AutopanTest : EffectTest {
    AutopanTest() : EffectTest("Autopan") {}
};
struct TremoloTest : EffectTest {
    TremoloTest() : EffectTest("Tremolo") {}
};
struct VibratoTest : EffectTest {
    VibratoTest() : EffectTest("Vibrato") {}
};
struct PhaserTest : EffectTest {
    PhaserTest() : EffectTest("Phaser") {}
};
struct RingModulatorTest : EffectTest {
    RingModulatorTest() : EffectTest("RingModulator") {}
};

constexpr int kPeriod = kRate / 4; // frames in a period of the initial 4 Hz
// A sine wave is highest after 3000 and lowest after 9000 of the 12000 frames.
constexpr std::size_t kCrest = kPeriod / 4, kTrough = 3 * kPeriod / 4;

TEST_F(AutopanTest, MovesSoundBetweenTheChannels) {
    plugin.FindParameter("depth")->SetReal(1.0);
    plugin.Call(kVoSetEffectFormat, 3, kRate);
    const std::vector<float> left(kPeriod, 0.5f), right(kPeriod, 0.25f), center(kPeriod, 0.125f);
    // Each pass lasts one whole period, so the next block size starts at phase 0 again without a
    // reset.
    for (const int block : {1, 100, kPeriod}) {
        const Sound sound = Process({left, right, center}, block);
        // At the crest, all of the left sound has moved to the right channel, which then has 0.25
        // + 0.5 = 0.75. In the trough, it is the other way round.
        ExpectSamples(sound[0], {{0, 0.5f}, {kCrest, 0.0f}, {kTrough, 0.75f}});
        ExpectSamples(sound[1], {{0, 0.25f}, {kCrest, 0.75f}, {kTrough, 0.0f}});
        EXPECT_EQ(sound[2], center);
    }
    plugin.Call(kVoSetEffectFormat, 1, kRate);
    const std::vector<float> mono(kCrest, 0.5f);
    EXPECT_EQ(Process({mono}, 64)[0], mono) << "mono sound must not change";
    plugin.Call(kVoSetEffectFormat, 2, kRate);
    // If the mono sound had moved the phase on by its quarter of a period, the left sample would
    // be 0 here, as in frame kCrest.
    EXPECT_EQ(Process({{0.5f}, {0.25f}}, 1)[0][0], 0.5f) << "mono sound must not advance the phase";
}

TEST_F(TremoloTest, AppliesThePhaseDifferenceBetweenTheChannels) {
    plugin.FindParameter("depth")->SetReal(1.0);
    plugin.FindParameter("phasediff")->SetReal(-0.5);
    plugin.Call(kVoSetEffectFormat, 2, kRate);
    const std::vector<float> steady(kPeriod, 0.5f);
    for (const int block : {1, 100, kPeriod}) {
        const Sound sound = Process({steady, steady}, block);
        // The gain swings between 0 and 2, and falls while the wave rises. The second channel is
        // half a period apart, hence the opposite values.
        ExpectSamples(sound[0], {{0, 0.5f}, {kCrest, 0.0f}, {kTrough, 1.0f}});
        ExpectSamples(sound[1], {{kCrest, 1.0f}, {kTrough, 0.0f}});
    }
    plugin.Call(kVoSkip, static_cast<int>(kCrest));
    // Without the skip, the phase would be 0 after three whole periods, and the sample 0.5.
    EXPECT_NEAR(Process({{0.5f}, {0.5f}}, 1)[1][0], 1.0f, 1e-5) << "skipped frames must advance the phase";
}

TEST_F(TremoloTest, CrossfadesSmoothlyIfTheWaveChangesOften) {
    plugin.Call(kVoSetEffectFormat, 1, kRate);
    // Lives on across blocks and block sizes, so the first sample of a block is compared with the
    // last one of the block before.
    float last = 0.5f;
    for (const int block : {64, 100, 1024})
        for (int i = 0; i < 100; ++i) {
            // Loads one to four waves between two blocks, so that some are replaced before any
            // sound was processed with them. For i = 3, the shapes are 1, 2, 3 and 4.
            for (int shape = 0; shape <= i % 4; ++shape)
                Load(R"(<s parameterdepth="1"><shape value=")" + std::to_string((5 * i + shape) % 7) +
                     R"("/></s>)");
            const Sound sound = Process({std::vector<float>(static_cast<std::size_t>(block), 0.5f)}, block);
            // A sine wave of 4 Hz changes the sample by less than 0.0003 per frame, while a hard
            // switch to another wave could cause a jump many times the limit of 0.005.
            for (const float sample : sound[0])
                ASSERT_NEAR(sample, std::exchange(last, sample), 0.005) << "block " << i << " of " << block;
        }
}

TEST_F(TremoloTest, LoadsOlderSettingsWithTheShapeInAnAttribute) {
    VoXMLItem older("settings");
    older.SetAttribute("Shape", "11"); // a rectangular wave
    older.SetAttribute("parameterdepth", "1");
    plugin.Call(kVoLoadSettings, &older);
    plugin.Call(kVoSetEffectFormat, 1, kRate);
    const Sound sound = Process({std::vector<float>(kPeriod, 0.5f)}, 512);
    // A rectangular wave has reached its full height in frame 100, where a sine wave would still
    // leave the sample close to 0.5.
    ExpectSamples(sound[0], {{100, 0.0f}, {kCrest, 0.0f}, {kTrough, 1.0f}});
    VoXMLItem saved("settings");
    plugin.Call(kVoSaveSettings, &saved);
    // The second call must replace the sub-item of the first one, not add another.
    plugin.Call(kVoSaveSettings, &saved);
    ASSERT_NE(saved.FindSubItem("shape"), nullptr);
    EXPECT_EQ(saved.GetSubItems().size(), 1u);
    EXPECT_EQ(saved.FindSubItem("shape")->GetNumber("value", 0.0), 11.0);
    EXPECT_EQ(older.GetAttributes().size(), 2u) << "loading must not change the host's element";
    plugin.Call(kVoSaveSettings, &older);
    EXPECT_EQ(older.FindAttribute("Shape"), nullptr) << "saving must remove the attributes of older settings";
}

TEST_F(VibratoTest, ModulatesTheDelayOfEachChannel) {
    // In a ramp, the value of a sample shows its position, and therefore its delay.
    constexpr float kSlope = 1.0f / 128.0f; // rise per frame
    constexpr int kWaveFrames = kRate / 10;
    std::vector<float> ramp;
    for (int i = 0; i < 2 * kWaveFrames; ++i)
        ramp.push_back(kSlope * static_cast<float>(i));
    const VoSignalGenerator sine;
    // The depth is the swing of the delay in frames, and also the expected latency. The phases are
    // the fractions of a period at which the two channels start.
    const struct {
        const char* settings;
        int depth;
        double secondPhase, firstPhase = 0.0;
    } cases[] = {
        {R"(<settings parameterrate="1"/>)", 80, 0.5},
        {R"(<settings parameterrate="1" parameterdepth="1" parameterphasediff="0.125"/>)", 200, 0.125},
        // With a negative phase difference, an imaginary ninth channel has a phase offset of 0.
        {R"(<settings parameterrate="1" parameterdepth="0" parameterphasediff="-0.3"/>)", 1, 0.1, 0.4},
    };
    // With the phase difference of -0.3, the first channel is eight steps away from the ninth and
    // starts at 8 * 0.3 = 2.4, which is a phase of 0.4. The second is seven steps away and starts
    // at 2.1, a phase of 0.1.
    for (const auto& [settings, depth, secondPhase, firstPhase] : cases)
        for (const int block : {1, 333, 2 * kWaveFrames}) {
            Load(settings);
            plugin.Call(kVoSetEffectFormat, 2, kRate);
            EXPECT_EQ(plugin.Call(kVoGetLatency), depth);
            const Sound sound = Process({ramp, ramp}, block);
            // The longest delay is 204 + 200 = 404 frames, so earlier frames may still contain the
            // silence from before the ramp.
            for (std::size_t i = 500; i < ramp.size(); ++i)
                for (const auto& [channel, phase] : {std::pair{0u, firstPhase}, {1u, secondPhase}}) {
                    const double phaseAtFrame = static_cast<double>(i) / kWaveFrames + phase;
                    // A rising wave shortens the delay. With a depth of 200, it goes from 404 down
                    // to 4 frames.
                    const double delay = 204.0 - depth * sine.ValueAtPhase(phaseAtFrame);
                    ASSERT_NEAR(sound[channel][i], kSlope * (static_cast<double>(i) - delay), 1e-5)
                        << settings << ", channel " << channel << ", frame " << i;
                }
        }
    EXPECT_EQ(plugin.Call(kVoIsSilent), 0);
    // 408 silent frames exceed the longest delay of 404, so nothing of the ramp can remain in the
    // delay line.
    Process(Sound(2, std::vector<float>(408)), 100);
    EXPECT_EQ(plugin.Call(kVoIsSilent), 1);
}

TEST_F(PhaserTest, CancelsTonesWithTheOppositePhase) {
    // With equal limits, the wave has no range in which it could move the stages, and the phase
    // shift stays constant.
    for (const char* frequency : {"MinFreq", "MaxFreq"})
        plugin.FindParameter(VoString::FromLiteral(frequency))->SetReal(3.0);
    plugin.FindParameter("feedback")->SetReal(0.0);
    plugin.FindParameter("delays")->SetInteger(2);
    plugin.Call(kVoSetEffectFormat, 3, kRate);
    // At the corner frequency, each stage shifts the phase by a quarter of a period.
    const double corner = kRate / std::numbers::pi * std::atan(2.0 * 1000.0 / kRate);
    // The condition tan(pi * f / 48000) = 2 * 1000 / 48000 = 0.0417 holds at about 636 Hz, so this
    // is the tone that fits a setting of 1000.
    const std::vector<float> tone = MakeTone(corner, 4800);
    // Two stages shift the tone by half a period. With a depth of 0.5, it cancels the equally loud
    // original; with 0 or 1, only one of the two is heard.
    for (const auto& [depth, level] : {std::pair{0.5, 0.0f}, std::pair{0.0, 1.0f}, std::pair{1.0, 1.0f}}) {
        plugin.FindParameter("depth")->SetReal(depth);
        // The last 480 frames span more than six periods of the tone, so their maximum is its
        // level once the start of the filters has died out.
        for (const auto& channel : Process({tone, tone, tone}, 100))
            EXPECT_NEAR(*std::max_element(channel.end() - 480, channel.end()), level, 1e-4) << depth;
    }
    // Far more stages than the ten that the next test goes up to. Here, the calls only have to get
    // through; their sound isn't compared.
    plugin.FindParameter("delays")->SetInteger(50);
    plugin.Call(kVoUpdateParameters, 0);
    Process({tone, tone, tone}, 512);
    plugin.Call(kVoSkip, 10);
    EXPECT_EQ(plugin.GetInfo().parameterCount, 10);
}

TEST_F(PhaserTest, ModeIsTheNumberOfStages) {
    Load(R"(<s parameterDepth="1" parameterMinFreq="3" parameterMaxFreq="3" parameterfeedback="0"/>)");
    // The coefficient is (1 - 0.04167) / (1 + 0.04167) = 0.92.
    const double corner = 2.0 * 1000.0 / kRate, coefficient = (1.0 - corner) / (1.0 + corner);
    std::vector<float> expected = MakeImpulse(1000, 600);
    // The expected sound is kept between the passes, and each pass sends it through one more
    // stage. The plug-in, however, gets the original impulse again and must apply all stages at
    // once.
    for (int stages = 1; stages <= 10; ++stages) {
        double state = 0.0;
        for (float& sample : expected) {
            // A first-order all-pass filter with a single state. The output needs the state of the
            // previous frame, so it must be calculated before the state is replaced.
            const double shifted = state - coefficient * sample;
            state = sample + coefficient * shifted;
            sample = static_cast<float>(shifted);
        }
        plugin.FindParameter("delays")->SetInteger(stages);
        plugin.Call(kVoUpdateParameters, 0);
        plugin.Call(kVoSetEffectFormat, 3, kRate);
        for (const auto& channel : Process(Sound(3, MakeImpulse(1000, 600)), 300))
            for (std::size_t i = 0; i < channel.size(); ++i)
                ASSERT_NEAR(channel[i], expected[i], 1e-6) << stages << " stages, frame " << i;
    }
}

TEST_F(PhaserTest, AppliesTheWaveAndTheFeedback) {
    Load(R"(<settings parameterDepth="0.9" parameterMinFreq="2" parameterMaxFreq="4" parameterrate="1"
                      parameterfeedback="0.9" parameterdelays="3" parameterphasediff="-0.3"/>)");
    for (const int block : {1, 100, 12000}) {
        plugin.Call(kVoSetEffectFormat, 3, kRate);
        const Sound sound = Process(Sound(3, MakeImpulse(12000, 1000)), block);
        ExpectSamples(sound[0], {{1000, 0.0338892f}, {1001, 0.3943733f}, {1020, 0.1264210f}});
        ExpectSamples(sound[1], {{1000, -0.3982906f}, {1001, 0.8158974f}, {1020, 0.1378010f}});
        ExpectSamples(sound[2], {{1000, -0.4542560f}, {1001, 0.8167709f}, {1500, 0.0083076f}});
        // Together with the 12000 processed frames, this makes 24000 frames, or five whole periods
        // of 4800 frames at 10 Hz.
        plugin.Call(kVoSkip, 12000); // continues at the start of the wave, with silent stages
    }
}

TEST_F(PhaserTest, LevelIsLimitedWithFullFeedback) {
    // With these settings, the level would rise endlessly if it weren't limited. Shape 14 is noise.
    Load(R"(<settings parameterrate="1" parameterfeedback="1" parameterMinFreq="4" parameterMaxFreq="2"
                      shape="14"/>)");
    plugin.Call(kVoSetEffectFormat, 1, kRate);
    constexpr int kFrames = 15 * kRate;
    Noise sound(1, kFrames);
    // Input and output share their buffers, so GetPeak() measures the output afterwards.
    plugin.Call(kVoProcess, sound.GetChannels(), sound.GetChannels(), kFrames);
    EXPECT_LT(sound.GetPeak(), 1e5f);
}

TEST_F(PhaserTest, SoundFadesOutEvenWithFullFeedback) {
    plugin.FindParameter("feedback")->SetReal(1.0);
    plugin.Call(kVoSetEffectFormat, 2, kRate);
    Noise noise(2, 5 * kRate);
    plugin.Call(kVoProcess, noise.GetChannels(), noise.GetChannels(), 5 * kRate);
    EXPECT_LT(noise.GetPeak(), 5.0f);
    const std::vector<float> silence(kRate);
    // The format isn't set again before this call, so the silence starts while the feedback of the
    // noise is still in the stages.
    EXPECT_LT(std::abs(Process({silence, silence}, 512)[0].back()), 1e-4f);
}

TEST_F(RingModulatorTest, MultipliesByEachWaveOrByTheirSum) {
    plugin.FindParameter("frequency1")->SetReal(std::log10(2000.0));
    const std::vector<float> steady(100, 0.5f);
    const VoSignalGenerator generator;
    // Phases are counted in periods: at 1000 Hz, frame 24 is half a period after frame 0.
    const auto sine = [&](double frequency, int i, double phase) {
        return generator.ValueAtPhase(frequency * i / kRate + phase);
    };
    // With one oscillator, the switch for the sum makes no difference. With none, the sound passes
    // unchanged.
    const struct {
        int first, second, sum;
        double (*expected)(double a, double b);
    } cases[] = {
        {1, 0, 0, [](double a, double) { return 0.5 * a; }},
        {1, 0, 1, [](double a, double) { return 0.5 * a; }},
        {1, 1, 0, [](double a, double b) { return 0.5 * a * b; }},
        {1, 1, 1, [](double a, double b) { return 0.5 * (a + b); }},
        {0, 0, 1, [](double, double) { return 0.5; }},
    };
    for (const auto& [first, second, sum, expected] : cases) {
        // A new plug-in for each case starts both oscillators at the beginning of their waves, as
        // the expected values assume.
        VoHostPlugin newPlugin(library.FindEntryFunction("VoRingModulatorAudioEffectPluginInterface"));
        newPlugin.FindParameter("frequency1")->SetReal(std::log10(2000.0));
        newPlugin.FindParameter("enable0")->SetInteger(first);
        newPlugin.FindParameter("enable1")->SetInteger(second);
        newPlugin.FindParameter("modulate")->SetInteger(sum);
        newPlugin.Call(kVoSetEffectFormat, 2, kRate);
        Sound sound = {steady, steady};
        float* channels[] = {sound[0].data(), sound[1].data()};
        newPlugin.Call(kVoProcess, channels, channels, 100);
        // The second channel is 0.1 of a period ahead, which is the initial value of phase0 and
        // phase1.
        for (int i = 0; i < 100; i += 7)
            for (int channel = 0; channel < 2; ++channel)
                EXPECT_NEAR(sound[channel][i],
                            expected(sine(1000, i, 0.1 * channel), sine(2000, i, 0.1 * channel)), 1e-5)
                    << "oscillators " << first << " and " << second << ", sum " << sum << ", frame " << i;
    }
}

TEST_F(RingModulatorTest, DisabledOscillatorsOnlyAdvanceDuringSkips) {
    plugin.Call(kVoSetEffectFormat, 1, kRate);
    const std::vector<float> quarter(12, 0.5f); // a quarter of a period at 1000 Hz
    const auto switchTo = [&](int oscillator) {
        plugin.FindParameter("enable0")->SetInteger(oscillator == 0);
        plugin.FindParameter("enable1")->SetInteger(oscillator == 1);
        plugin.Call(kVoSkip, 0); // otherwise, the oscillator would fade in
    };
    Process({quarter}, 12);
    switchTo(1);
    // The 12 frames of sound have only advanced the first oscillator. The second is still at phase
    // 0, where a sine wave is 0.
    EXPECT_NEAR(Process({{0.5f}}, 1)[0][0], 0.0f, 1e-5);
    switchTo(0);
    plugin.Call(kVoSkip, 11);
    switchTo(1);
    // For the second oscillator, one frame of sound and 11 skipped frames add up to 12, a quarter
    // of a period, where the sine wave is 1.
    EXPECT_NEAR(Process({{0.5f}}, 1)[0][0], 0.5f, 1e-5);
}

TEST_F(RingModulatorTest, SkipAdvancesThePhaseAtTheCurrentFrequency) {
    plugin.Call(kVoSetEffectFormat, 1, kRate);
    plugin.Call(kVoSkip, 12); // a quarter of a period at 1000 Hz
    EXPECT_NEAR(Process({std::vector<float>(12, 0.5f)}, 12)[0][0], 0.5f, 1e-5);
    plugin.FindParameter("frequency0")->SetReal(std::log10(2000.0));
    plugin.Call(kVoUpdateParameters, 0);
    plugin.Call(kVoSkip, 18); // three quarters of a period at 2000 Hz; the phase was 0.5 before
    // 0.5 + 0.75 = 1.25 periods is a crest again. With the former 1000 Hz, the 18 frames would
    // only add 0.375, and the sample would be about -0.35.
    EXPECT_NEAR(Process({{0.5f}}, 1)[0][0], 0.5f, 1e-5);
}

TEST(ModulationEffects, PublishAndSaveTheirWaves) {
    VoHostLibrary library(VO_LIBRARY_PATH);
    const struct {
        std::string effect;
        std::vector<VoString> waves, elements;
    } cases[] = {
        {"Autopan", {"Shape"}, {"shape"}},
        {"Tremolo", {"Shape"}, {"shape"}},
        {"Vibrato", {"Shape"}, {"shape"}},
        {"Phaser", {"Shape"}, {"shape"}},
        {"RingModulator", {"Oscillator 1 shape", "Oscillator 2 shape"}, {"Shape0", "Shape1"}},
    };
    for (const auto& [effect, waves, elements] : cases) {
        const VoPluginEntryFunction entry =
            library.FindEntryFunction("Vo" + effect + "AudioEffectPluginInterface");
        VoHostPlugin edited(entry), loaded(entry);
        // Refers to the generators of the plug-in itself, so the edits below take effect there
        // directly. The next line checks the count before an element is read.
        const std::span offered(edited.GetInfo().generators, waves.size());
        ASSERT_EQ(edited.GetInfo().generatorCount, std::ssize(waves)) << effect;
        for (std::size_t i = 0; i < waves.size(); ++i) {
            EXPECT_EQ(offered[i].name, waves[i]);
            // Each wave gets a different position, so that swapped waves of the two oscillators
            // would be noticed after loading.
            offered[i].generator->position = 3.5 + static_cast<double>(i);
            offered[i].generator->envelopeDepth = 0.25;
            offered[i].generator->Rebuild();
        }
        VoXMLItem settings;
        edited.Call(kVoSaveSettings, &settings);
        loaded.Call(kVoLoadSettings, &settings);
        for (std::size_t i = 0; i < waves.size(); ++i) {
            EXPECT_NE(settings.FindSubItem(elements[i]), nullptr) << effect;
            EXPECT_EQ(loaded.GetInfo().generators[i].generator->wave.table, offered[i].generator->wave.table)
                << effect;
        }
    }
}

} // namespace
