// Tests of the classes that convert sound to spectra and back.
#include "audio/dsp/fft_crossfade_processor.h"
#include "audio/dsp/fft_reader.h"
#include "audio/dsp/spectral_synthesis.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

namespace {

// Returns the same noise on each call, so a shorter result is the beginning of a longer one. The
// top 24 bits of the generator fit into a float exactly; dividing by 2^23 and subtracting 1 maps
// them to the range from -1 up to, but not including, 1.
std::vector<float> MakeNoise(int frames) {
    std::vector<float> noise(static_cast<std::size_t>(frames));
    unsigned random = 1;
    for (float& sample : noise) {
        random = random * 1664525 + 1013904223;
        sample = static_cast<float>(random >> 8) / (1 << 23) - 1;
    }
    return noise;
}

// Keeps a copy of each spectrum, in the order of the callbacks, so that the tests can compare them
// afterwards.
class Reader : public VoAudioFFTReader {
public:
    void SetWindow(int length, VoSignalWindowType type = VoSignalWindowType::kHann) {
        VoSignalWindow window(length, type);
        SwapWindow(window);
    }

    std::vector<std::vector<float>> spectra;

protected:
    void OnSpectrum(int size, const float* spectrum) override {
        spectra.emplace_back(spectrum, spectrum + size);
    }
};

} // namespace

TEST(FFTReader, FramesDoNotDependOnBlockSize) {
    const std::vector<float> noise = MakeNoise(10000);
    Reader whole;
    Reader blocks;
    whole.SetOverlap(0.5);
    blocks.SetOverlap(0.5);
    whole.Feed(noise.data(), 10000);
    for (int i = 0; i < 10000; i += 1000)
        blocks.Feed(noise.data() + i, 1000);
    // Frames of 4096 samples start every 2048 samples. The third ends at 8192; the fourth starts
    // at 6144, has 3856 samples so far and lacks 240.
    ASSERT_EQ(whole.spectra.size(), 3U);
    EXPECT_EQ(blocks.spectra, whole.spectra);

    Reader second;
    // The second frame of the first reader starts at sample 2048, so a new reader that is fed from
    // there must give the same spectrum.
    second.Feed(noise.data() + 2048, 4096);
    EXPECT_EQ(second.spectra[0], whole.spectra[1]);

    whole.FeedSilence(239); // the frame now contains 4095 of 4096 samples
    EXPECT_EQ(whole.spectra.size(), 3U);
    whole.FeedSilence(1);
    EXPECT_EQ(whole.spectra.size(), 4U);
}

TEST(FFTReader, AppliesTheWindow) {
    Reader reader;
    reader.SetWindow(64, VoSignalWindowType::kRectangular);
    const std::vector<float> level(64, 0.5f);
    reader.Feed(level.data(), 64);
    reader.SetWindow(64);
    reader.Feed(level.data(), 64);
    // Element 0 is the sum of the windowed samples: 64 * 0.5 for the rectangular window, and half
    // the sum of the window for the other.
    EXPECT_FLOAT_EQ(reader.spectra[0][0], 32);
    EXPECT_FLOAT_EQ(reader.spectra[1][0], reader.GetWindow().GetSum() / 2);
}

TEST(FFTReader, ShorterWindowKeepsBufferedSamples) {
    Reader reader;
    const std::vector<float> noise = MakeNoise(5000);
    reader.Feed(noise.data(), 4000);
    reader.SetWindow(64);
    EXPECT_EQ(reader.GetFFTSize(), 64);
    // The 4000 samples were waiting for a frame of 4096. They must now give a single spectrum of
    // the new size, not one for every 64 samples.
    reader.Feed(noise.data(), 1);
    EXPECT_EQ(reader.spectra.size(), 1U);
}

TEST(FFTReader, InvalidOverlapIsClamped) {
    Reader reader;
    reader.SetWindow(4);
    // There is nothing to compare; the test passes if Feed returns. An overlap of 1 taken
    // literally would start each frame where the last one started and never use up the input.
    for (double overlap : {-1.0, 1.0, 7.0, std::numeric_limits<double>::quiet_NaN()}) {
        reader.SetOverlap(overlap);
        reader.Feed(MakeNoise(100).data(), 100);
    }
}

TEST(FFTProcessorCrossFade, UnchangedSpectrumOnlyDelaysTheSound) {
    constexpr int kFrames = 20000;
    const std::vector<float> left = MakeNoise(kFrames);
    // Reversed noise differs from the left channel, so mixed up channels would show.
    const std::vector<float> right(left.rbegin(), left.rend());
    VoAudioFFTProcessorCrossFade processor(512, [](int, float*, int) {});
    EXPECT_EQ(processor.GetLatency(), 768);
    for (int blockSize : {1, 100, 256, kFrames}) {
        SCOPED_TRACE(blockSize);
        // Setting the format also drops the sound left over from the previous block size, so each
        // round starts silent.
        processor.SetFormat(2);
        EXPECT_TRUE(processor.IsSilent());
        VoSampleBuffer sound;
        sound.Allocate(2, kFrames);
        std::copy(left.begin(), left.end(), sound[0]);
        std::copy(right.begin(), right.end(), sound[1]);
        float* const channels[] = {sound[0], sound[1]};
        for (int i = 0; i < kFrames; i += blockSize) {
            const VoChannels block(channels, 2, std::min(blockSize, kFrames - i), i);
            processor.Process(block, block);
        }
        for (int i = 0; i < kFrames; ++i) {
            ASSERT_NEAR(sound[0][i], i < 768 ? 0 : left[i - 768], 1e-6) << i;
            ASSERT_NEAR(sound[1][i], i < 768 ? 0 : right[i - 768], 1e-6) << i;
        }
        // The last 768 frames of the input are still inside the processor.
        EXPECT_FALSE(processor.IsSilent());
    }
}

TEST(FFTProcessorCrossFade, StartsAsAfterSilence) {
    constexpr int kFrames = 4000, kSilence = 512;
    VoAudioFFTProcessorCrossFade processor(512, [](int, float* spectrum, int size) {
        std::fill(spectrum + size / 8, spectrum + size, 0.0f); // a steep low-pass filter, which rings
    });
    // Plays the same noise after `silence` silent frames and returns the part from the noise on,
    // so that both results line up.
    const auto play = [&](int silence) {
        processor.SetFormat(1);
        VoSampleBuffer sound;
        sound.Allocate(1, silence + kFrames);
        sound.Clear();
        std::ranges::copy(MakeNoise(kFrames), sound[0] + silence);
        processor.Process(sound, sound);
        return std::vector<float>(sound[0] + silence, sound[0] + silence + kFrames);
    };
    const std::vector<float> sound = play(0);
    EXPECT_EQ(sound, play(kSilence));
    // With the latency of 768 frames, the noise itself starts later than both of these frames.
    EXPECT_EQ(sound[512], 0);
    EXPECT_NE(sound[600], 0) << "a steep filter also rings before the sound";
}

TEST(FFTProcessorCrossFade, ChangesASingleChannel) {
    VoAudioFFTProcessorCrossFade processor(64, [](int channel, float* spectrum, int size) {
        if (channel == 1)
            std::transform(spectrum, spectrum + size, spectrum, [](float value) { return value / 2; });
    });
    processor.SetFormat(2);
    VoSampleBuffer sound;
    sound.Allocate(2, 960);
    std::fill_n(sound[0], 960, 1.0f);
    std::fill_n(sound[1], 960, 1.0f);
    processor.Process(sound, sound);
    // For a size of 64, the latency is 64 * 3 / 2 = 96 frames. The constant level would also
    // reveal a ripple where neighbouring frames are blended.
    EXPECT_NEAR(sound[1][95], 0, 1e-6);
    for (int i = 96; i < 960; ++i) {
        ASSERT_NEAR(sound[0][i], 1, 1e-6);
        ASSERT_NEAR(sound[1][i], 0.5, 1e-6);
    }
}

TEST(SpectralSynthesis, CrossfadesConsecutiveSpectra) {
    constexpr int kSize = 64;
    // The extra element keeps its -1 if nothing is written past the end.
    std::vector<float> sound(kSize * 2 + 1, -1.0f);
    VoSynthesizeFromSpectra(sound.data(), kSize * 2, kSize, [](int index, float* spectrum) {
        std::fill_n(spectrum, kSize, 0.0f);
        spectrum[0] = static_cast<float>(kSize * (index + 1)); // a constant level of 1, 2 and 3
    });
    EXPECT_EQ(sound[0], 0);
    // The sound fades in from silence and reaches half the first level at 8. The changes from 1 to
    // 2 and from 2 to 3 are halfway at 48 and 80, so the spectra follow each other at half their
    // size, 32 frames.
    EXPECT_FLOAT_EQ(sound[8], 0.5f);
    EXPECT_FLOAT_EQ(sound[16], 1);
    EXPECT_FLOAT_EQ(sound[32], 1);
    EXPECT_FLOAT_EQ(sound[48], 1.5f);
    EXPECT_FLOAT_EQ(sound[80], 2.5f);
    EXPECT_FLOAT_EQ(sound[96], 3);
    EXPECT_FLOAT_EQ(sound[127], 3);
    EXPECT_EQ(sound[128], -1);
}
