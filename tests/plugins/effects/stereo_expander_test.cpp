/*
 * Checks the StereoExpander plug-in with impulses that differ between the two channels in level
 * and time. What the effect adds to one channel, it takes from the other, so the sum of both stays
 * the same. Other tests add a delayed copy of the difference, or send sound that must come out
 * exactly as it went in.
 */
#include "support/effect_test.h"

#include <cmath>

namespace {

struct StereoExpander : EffectTest {
    StereoExpander() : EffectTest("StereoExpander") {}

    void Set(const VoString& parameter, double value) { plugin.FindParameter(parameter)->SetReal(value); }
};

TEST_F(StereoExpander, AmplifiesTheDifferenceBetweenTheChannels) {
    plugin.Call(kVoSetEffectFormat, 2, 44100);
    for (const int block : {1, 7, 512, 10000}) {
        // The sound ends with silence, so that the filters are silent when the next sound starts.
        const Sound sound = Process({MakeImpulse(9000), MakeImpulse(9000, 2, 0.5f)}, block);
        // The changes mirror each other: the sum is 1.0750 - 0.0750 = 1 in frame 0, and 0.0471 +
        // 0.4529 = 0.5 in frame 2, as in the input.
        ExpectSamples(sound[0], {{0, 1.0749757f}, {1, 0.1613479f}, {2, 0.0471402f}, {100, -0.0005798f}});
        ExpectSamples(sound[1], {{0, -0.0749757f}, {1, -0.1613479f}, {2, 0.4528598f}, {100, 0.0005798f}});
    }
}

TEST_F(StereoExpander, AddsTheDelayedDifference) {
    Set("depth", -0.5);
    Set("lowpassfrequency", std::log10(5000.0));
    Set("highpassfrequency", std::log10(300.0));
    Set("resonance", 0.25);
    // 0.001 seconds are 44.1 frames, so the impulses of frames 0 and 2 return around frames 44 and
    // 46.
    Set("delay", 0.001);
    Set("delaydepth", 0.75);
    for (const int block : {1, 7, 512, 10000}) {
        plugin.Call(kVoSetEffectFormat, 2, 44100);
        EXPECT_EQ(plugin.Call(kVoIsSilent), 1);
        const Sound sound = Process({MakeImpulse(9000), MakeImpulse(9000, 2, 0.5f)}, block);
        ExpectSamples(
            sound[0],
            {{0, 0.9470543f}, {2, -0.2166485f}, {44, 0.0852442f}, {46, 0.3296975f}, {100, -0.0084605f}});
        ExpectSamples(
            sound[1],
            {{0, 0.0529458f}, {2, 0.7166485f}, {44, -0.0852442f}, {46, -0.3296975f}, {100, 0.0084605f}});
        EXPECT_EQ(plugin.Call(kVoIsSilent), 1);
    }
    Process({{1.0f}, {0.0f}}, 1);
    EXPECT_EQ(plugin.Call(kVoIsSilent), 0);
    Set("delaydepth", 0.0);
    Process({std::vector<float>(1000), std::vector<float>(1000)}, 1000);
    EXPECT_EQ(plugin.Call(kVoIsSilent), 1) << "without a delay depth, the delay line is inaudible";
}

TEST_F(StereoExpander, LeavesMonoAndSurroundSoundUnchanged) {
    Set("delaydepth", 1.0);
    for (const std::size_t channels : {1u, 2u, 6u}) {
        plugin.Call(kVoSetEffectFormat, static_cast<int>(channels), 44100);
        Sound sound(channels, MakeImpulse(300));
        // In surround sound, this creates a difference that must be ignored. The stereo channels
        // stay equal instead, so that there is no difference to amplify.
        if (channels != 2)
            sound.front() = MakeImpulse(300, 7);
        EXPECT_EQ(Process(sound, 64), sound) << channels << " channels";
    }
}

} // namespace
