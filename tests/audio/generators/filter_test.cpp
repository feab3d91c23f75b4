/*
 * Plays a known test source through the envelope and band-pass filters and compares the output
 * with a formula, with resonant filters designed directly, or with another run. Several tests
 * repeat a sound with different block sizes, because position and filter state must carry over
 * from one Render call to the next. A band-pass voice keeps the settings it was created with, so
 * each change of settings needs a new voice.
 */
#include "audio/dsp/resonant_filter.h"
#include "audio/generators/band_pass_filter.h"
#include "audio/generators/envelope_filter.h"
#include "audio/generators/oscillator_source.h"
#include "audio/generators/test_object.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

constexpr int kSampleRate = 44100;

class GeneratorFilter : public testing::Test {
protected:
    // The input is linked before the format is set, because nothing else here gives the source a
    // format, and its length in seconds depends on the sample rate.
    template <class Filter>
    void Connect(Filter& filter) {
        filter.input = &source_;
        filter.SetFormat(2, kSampleRate);
    }

    TestObject source_{"Test", 1000, [](int i) { return std::sin(0.1 * i * i); }};
};

} // namespace

// The default envelope falls in a straight line from 1 to 0 over the 1000 frames of the input. At
// frame 250 the factor is 0.5 * 0.75 = 0.375. The block sizes place the end of the input at a
// block border and inside a block.
TEST_F(GeneratorFilter, EnvelopeCoversTheLengthOfItsInput) {
    VoEnvelopeAudioFilter filter;
    Connect(filter);
    EXPECT_EQ(filter.GetDescription(), "Test");
    for (const int block : {1, 600, 1200}) {
        const VoSampleBuffer sound = PlayVoice(*filter.CreateVoice(0.5, 1), 2, 1200, block);
        for (int i = 0; i < 1200; ++i) {
            const double expected = i < 1000 ? 0.5 * source_.signal(i) * (1 - i / 1000.0) : 0;
            ASSERT_NEAR(sound[0][i], expected, 1e-7) << i;
            ASSERT_NEAR(sound[1][i], expected * 0.5, 1e-7) << i;
        }
    }
}

TEST_F(GeneratorFilter, BandPassFrequenciesFollowThePitch) {
    VoBandPassAudioFilter filter;
    Connect(filter);
    filter.settings = {.lowPassCutOff = 15000, .highPassCutOff = 30, .resonance = 0.2};
    // Both filters are disabled by default, so the source must pass through unchanged.
    const VoSampleBuffer plain = PlayVoice(*filter.CreateVoice(1, 1), 2, 1000, 1000);
    for (int i = 0; i < 1000; ++i)
        ASSERT_EQ(plain[0][i], static_cast<float>(source_.signal(i)));

    filter.settings.lowPassEnabled = filter.settings.highPassEnabled = 1;
    // Cutoffs are multiplied by the pitch and limited to 20 to 20000 Hz: at pitch 2, 15000 becomes
    // 30000 and is cut to 20000, and at pitch 0.1, 30 becomes 3 and is raised to 20.
    const struct {
        double pitch, lowPass, highPass;
    } cases[] = {{1, 15000, 30}, {2, 20000, 60}, {0.1, 1500, 20}};
    for (const auto& c : cases) {
        const auto voice = filter.CreateVoice(1, c.pitch);
        const VoSampleBuffer sound = PlayVoice(*voice, 2, 1000, 64);
        VoResonantFilter lowPass, highPass;
        // The filters are designed with 1 - resonance, here 1 - 0.2 = 0.8.
        lowPass.DesignLowPass(c.lowPass, 0.8, kSampleRate);
        highPass.DesignHighPass(c.highPass, 0.8, kSampleRate);
        VoSampleBuffer expected = plain;
        VoResonantFilter::State low[2], high[2];
        // The comparison is exact, so the order matters: low pass first, then high pass.
        VoFilterChannels(lowPass, low, expected);
        VoFilterChannels(highPass, high, expected);
        for (int channel = 0; channel < 2; ++channel)
            for (int i = 0; i < 1000; ++i)
                ASSERT_EQ(sound[channel][i], expected[channel][i]) << c.pitch << ", " << i;
    }
}

TEST_F(GeneratorFilter, BandPassTailDoesNotDependOnBlockSize) {
    VoBandPassAudioFilter filter;
    Connect(filter);
    // Higher resonance and lower cutoff lengthen the tail. The last case expects the tail to be
    // cut after about two seconds.
    const struct {
        double cutOff, resonance;
        int minTail, maxTail; // length of the filter tail in frames
    } cases[] = {
        {3000, 0, 10, 200}, {1000, 1, 5000, 20'000}, {50, 1, 2 * kSampleRate, 2 * kSampleRate + 500}};
    for (const auto& c : cases) {
        filter.settings = {1, c.cutOff, 1, c.cutOff, c.resonance};
        std::vector<float> expected;
        for (const int block : {7, 256, 4096}) {
            std::vector<float> sound = PlayToTheEnd(*filter.CreateVoice(1, 1), block);
            const auto length = std::ssize(sound);
            // Zeros at the end only fill up the last block and are not part of the tail.
            while (sound.back() == 0)
                sound.pop_back();
            EXPECT_LE(length - std::ssize(sound), block)
                << "the voice must end in the block in which the sound ends";
            if (expected.empty())
                expected = sound;
            EXPECT_TRUE(sound == expected) << c.cutOff << ", blocks of " << block;
        }
        const int tailLength = static_cast<int>(std::ssize(expected)) - source_.frames;
        EXPECT_GE(tailLength, c.minTail) << c.cutOff;
        EXPECT_LE(tailLength, c.maxTail) << c.cutOff;
        EXPECT_LT(std::abs(expected.back()), 1e-4);
    }
}

TEST_F(GeneratorFilter, EnvelopeKeepsTheTailUnlessItEndsAtZero) {
    VoBandPassAudioFilter filter;
    VoEnvelopeAudioFilter envelope;
    Connect(filter);
    envelope.input = &filter;
    filter.settings = {.lowPassEnabled = 1, .lowPassCutOff = 1000, .resonance = 1};
    EXPECT_EQ(PlayToTheEnd(*envelope.CreateVoice(1, 1), 100).size(), 1000U);
    // With both ends at 1 the envelope changes nothing, so the filter's tail must remain. When it
    // ends at 0, the tail would be silent and the voice stops with the source after 1000 frames.
    envelope.volume.points.back().y = 1;
    EXPECT_EQ(PlayToTheEnd(*envelope.CreateVoice(1, 1), 100), PlayToTheEnd(*filter.CreateVoice(1, 1), 100));
}

// No sample rate is set here. A NaN from the filter design would also fail the comparison.
TEST(BandPassFilter, IsSilentWithoutAFormat) {
    VoOscillatorAudioSource oscillator;
    VoBandPassAudioFilter filter;
    filter.input = &oscillator;
    filter.settings.lowPassEnabled = filter.settings.highPassEnabled = 1;
    const VoSampleBuffer sound = PlayVoice(*filter.CreateVoice(1, 1), 2, 10'000, 100);
    for (int i = 0; i < 10'000; ++i)
        ASSERT_NEAR(sound[0][i], 0, 1e-15) << i;
}

TEST_F(GeneratorFilter, BandPassChangesDoNotAffectPlayingVoices) {
    VoBandPassAudioFilter filter;
    Connect(filter);
    filter.settings.lowPassEnabled = 1;
    const VoSampleBuffer expected = PlayVoice(*filter.CreateVoice(1, 1), 2, 500, 100);
    const auto voice = filter.CreateVoice(1, 1);
    filter.settings.lowPassEnabled = 0;
    const VoSampleBuffer sound = PlayVoice(*voice, 2, 500, 100);
    EXPECT_TRUE(std::equal(sound[0], sound[0] + 500, expected[0]));
}
