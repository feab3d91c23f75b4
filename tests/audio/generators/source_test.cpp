/*
 * Renders oscillator and noise voices into buffers and compares them with values computed from the
 * same wave generator or random sequence. Both sources last 0.1 seconds by default, which is 4410
 * frames at this sample rate, and several block sizes and frame counts below follow from that. A
 * playing oscillator voice picks up a rebuilt wave, so some tests change the generator between
 * Render calls.
 */
#include "audio/dsp/sample_buffer.h"
#include "audio/generators/noise_source.h"
#include "audio/generators/oscillator_source.h"
#include "core/random.h"

#include <gtest/gtest.h>

#include <cmath>
#include <span>
#include <thread>
#include <utility>

namespace {

constexpr int kSampleRate = 44100;

template <class Source>
Source MakeSource() {
    Source source;
    source.SetFormat(2, kSampleRate);
    return source;
}

} // namespace

TEST(OscillatorSource, PlaysTheWaveForTheSetLength) {
    VoOscillatorAudioSource oscillator = MakeSource<VoOscillatorAudioSource>();
    oscillator.phase = 0.25;
    const auto voice = oscillator.CreateVoice(0.5, 2);
    VoSampleBuffer block;
    block.Allocate(2, 4096);
    // `first` is the position of the block within the note. At pitch 2 the default frequency is
    // 600 Hz. The wave is read when the lambda is called, so after a rebuild it expects the new
    // shape.
    const auto expectWave = [&](int first, int frames, int begin = 0) {
        for (int i = begin; i < frames; ++i) {
            const double phase = 0.25 + (first + i) * 600.0 / kSampleRate;
            ASSERT_NEAR(block[0][i], 0.5 * oscillator.generator.ValueAtPhase(phase), 1e-7) << i;
            ASSERT_EQ(block[1][i], block[0][i]);
        }
    };
    EXPECT_TRUE(voice->Render(block));
    expectWave(0, 4096);
    // The old wave must crossfade to the new one.
    const double before = 0.5 * oscillator.generator.ValueAtPhase(0.25 + 4096 * 600.0 / kSampleRate);
    oscillator.generator.position = VoSignalShapes::kSine - 1;
    oscillator.generator.Rebuild();
    // Only 4410 - 4096 = 314 frames are left, so the voice ends in this block.
    EXPECT_FALSE(voice->Render(block));
    EXPECT_NEAR(block[0][0], before, 1e-7);
    for (int i = 1; i < 314; ++i)
        ASSERT_NEAR(block[0][i], block[0][i - 1], 0.05) << i;
    // The first 256 frames are a mixture of both waves, so only the rest can be compared with the
    // new one.
    expectWave(4096, 314, 256);
    EXPECT_TRUE(block.GetBlock(314, 4096).IsSilent(0));
    EXPECT_FALSE(voice->Render(block));
    EXPECT_TRUE(block.IsSilent(0));
}

TEST(OscillatorSource, FollowsItsFrequencyCurve) {
    VoOscillatorAudioSource oscillator = MakeSource<VoOscillatorAudioSource>();
    // The curve holds powers of ten: 2 means 100 Hz and 3 means 1000 Hz. Halfway, at frame 2205,
    // the frequency is about 316 Hz.
    oscillator.frequency.points[0].y = 2;
    oscillator.frequency.points[1].y = 3;
    const auto voice = oscillator.CreateVoice(1, 1);
    VoSampleBuffer block;
    block.Allocate(1, 100);
    double phase = 0;
    for (int i = 0; i < 4400; ++i) {
        if (i % 100 == 0)
            voice->Render(block);
        ASSERT_NEAR(block[0][i % 100], oscillator.generator.ValueAtPhase(phase), 1e-7) << i;
        // Added after the comparison, since the first frame plays at phase 0. The frequency must
        // rise within a block too, not only between blocks.
        phase += std::pow(10, 2 + i / 4410.0) / kSampleRate;
    }
}

TEST(OscillatorSource, CrossfadesFrequentWaveChanges) {
    VoOscillatorAudioSource oscillator = MakeSource<VoOscillatorAudioSource>();
    for (VoEnvelopePoint& point : oscillator.frequency.points)
        point.y = 1;
    // At 10 Hz the wave itself moves slowly, so large steps can only come from switching waves.
    const auto voice = oscillator.CreateVoice(1, 1);
    VoSampleBuffer block;
    block.Allocate(1, 49);
    float last = 0;
    for (int i = 0; i < 90; ++i) {
        // Rebuilds the wave one to four times before a block. Blocks of 49 frames are shorter than
        // a crossfade, so new waves arrive while an earlier change is still fading.
        for (int shape = 0; shape <= i % 4; ++shape) {
            oscillator.generator.position = (5 * i + shape) % 7;
            oscillator.generator.Rebuild();
        }
        VoSampleBuffer other = block;
        // A second voice that uses the latest wave must not disturb the one already playing.
        oscillator.CreateVoice(1, 1)->Render(other);
        voice->Render(block);
        for (const float sample : std::span(block[0], 49))
            ASSERT_NEAR(sample, std::exchange(last, sample), 0.015) << i;
    }
}

TEST(OscillatorSource, IsSilentWithoutAFormat) {
    VoSampleBuffer block;
    block.Allocate(2, 64);
    EXPECT_FALSE(VoOscillatorAudioSource().CreateVoice(1, 1)->Render(block));
    EXPECT_TRUE(block.IsSilent(0));
}

TEST(NoiseSource, PlaysTheSharedSequence) {
    VoNoiseGeneratorAudioSource noise = MakeSource<VoNoiseGeneratorAudioSource>();
    const auto voice = noise.CreateVoice(2, 1);
    // Taken before rendering, because the voice draws its numbers from the same sequence.
    VoRandom expected = VoTakeSharedRandom(0);
    VoSampleBuffer block;
    block.Allocate(2, 5000);
    EXPECT_FALSE(voice->Render(block));
    for (int i = 0; i < 4410; ++i) {
        // The lowest 15 bits are used. At gain 2, a value of 0 becomes -1 and 32767 becomes 1.
        ASSERT_FLOAT_EQ(block[0][i], static_cast<float>((expected.NextInteger() & 0x7FFF) / 32767.0 * 2 - 1))
            << i;
        ASSERT_EQ(block[1][i], block[0][i]);
    }
    EXPECT_TRUE(block.GetBlock(4410, 5000).IsSilent(0));

    VoRandom fixed(0);
    EXPECT_EQ(fixed.NextInteger(), 38);
}

TEST(NoiseSource, PlaysOnSeveralThreads) {
    VoNoiseGeneratorAudioSource noise = MakeSource<VoNoiseGeneratorAudioSource>();
    const auto play = [&] {
        VoSampleBuffer block;
        block.Allocate(2, 64);
        const auto voice = noise.CreateVoice(1, 1);
        while (voice->Render(block))
            EXPECT_FALSE(block.IsSilent(0));
    };
    // Declared last, so it is joined before the source and the lambda it uses are destroyed.
    const std::jthread other(play);
    play();
}
