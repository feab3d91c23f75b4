/*
 * Checks two kinds of audio filter by sending tones, impulses, constant signals and NaN through
 * them, then comparing the output with known gains, a hand-calculated recursion or a second run
 * that must match. A filter object holds only the design, while the memory of past samples lives
 * in a separate state that the caller passes in and must keep from one block to the next. The
 * helpers build a sine and filter a whole vector in place, beginning with a new state on every
 * call. Several comparisons demand exact equality, so even a rounding difference between two
 * processing paths makes a test fail.
 */
#include "audio/dsp/biquad_filter.h"
#include "audio/dsp/resonant_filter.h"
#include "audio/dsp/vector_ops.h"
#include "core/error/exception.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace {

constexpr double kRate = 48000;

// The phase is calculated from the frame index in double precision, so rounding errors don't add
// up over a long tone.
std::vector<float> MakeTone(double frequency, double sampleRate, int frames) {
    std::vector<float> tone(static_cast<std::size_t>(frames));
    for (int i = 0; i < frames; ++i)
        tone[i] = static_cast<float>(std::sin(2 * std::numbers::pi * frequency * i / sampleRate));
    return tone;
}

// One state serves all blocks, which is what makes the result independent of the block size. The
// last block may be shorter: 4800 frames in blocks of 7 end with one of 5. The block size must not
// be zero, or the loop would never advance.
template <class Filter>
void ProcessAll(const Filter& filter, std::vector<float>& sound, std::size_t blockSize) {
    typename Filter::State state;
    for (std::size_t i = 0; i < sound.size(); i += blockSize)
        filter.Process(state, &sound[i], &sound[i], static_cast<int>(std::min(blockSize, sound.size() - i)));
}

// Overload resolution prefers this non-template function for resonant filters, which are run
// through the channel interface with one channel and therefore one state.
void ProcessAll(const VoResonantFilter& filter, std::vector<float>& sound, std::size_t blockSize) {
    VoResonantFilter::State state;
    for (std::size_t i = 0; i < sound.size(); i += blockSize) {
        float* const block = &sound[i];
        VoFilterChannels(filter, &state,
                         VoChannels(&block, 1, static_cast<int>(std::min(blockSize, sound.size() - i))));
    }
}

} // namespace

TEST(BiquadFilter, HasExpectedFrequencyResponse) {
    // 6 dB as a factor, about 1.995. The shelves reach half of the decibels at their own
    // frequency, hence the square root, about 1.413.
    const double boost = std::pow(10, 6.0 / 20);
    struct {
        VoFilterType type;
        double low, center, high; // expected gain at 1 Hz, at the filter frequency and at 23999 Hz
    } const cases[] = {
        {VoFilterType::kPeak, 1, boost, 1}, {VoFilterType::kLowShelf, boost, std::sqrt(boost), 1},
        {VoFilterType::kLowPass, 1, 2, 0},  {VoFilterType::kHighShelf, 1, std::sqrt(boost), boost},
        {VoFilterType::kHighPass, 0, 2, 1}, {VoFilterType::kBandPass, 0, 1, 0},
        {VoFilterType::kNotch, 1, 0, 1},
    };
    for (const auto& [type, low, center, high] : cases) {
        SCOPED_TRACE(VoGetName(type).ToUTF8());
        VoBiquadFilter filter;
        // With a Q of 2, low-pass and high-pass have a gain of 2 at their frequency; the 6 dB must
        // affect only the peak and the shelves.
        filter.Design(type, 6, 1000, kRate, 2);
        EXPECT_NEAR(filter.MagnitudeAt(1), low, 1e-3);
        EXPECT_NEAR(filter.MagnitudeAt(1000), center, 1e-9);
        EXPECT_NEAR(filter.MagnitudeAt(23999), high, 1e-3);
    }
    // A peak of 0 dB must return every sample unchanged, not just nearly so.
    VoBiquadFilter flat;
    flat.Design(VoFilterType::kPeak, 0, 1000, kRate, 1);
    std::vector<float> tone = MakeTone(997, kRate, 500);
    const std::vector<float> before = tone;
    ProcessAll(flat, tone, 500);
    EXPECT_EQ(tone, before);
}

TEST(BiquadFilter, OutputMatchesMagnitudeWithAnyBlockSize) {
    VoBiquadFilter filter;
    filter.Design(VoFilterType::kHighPass, 0, 3000, kRate, 1);
    std::vector<float> whole = MakeTone(2000, kRate, 4800);
    std::vector<float> blocks = whole;
    ProcessAll(filter, whole, whole.size());
    ProcessAll(filter, blocks, 7);
    EXPECT_EQ(blocks, whole);
    // Skips the first hundred periods, in which the filter settles.
    const double power = VoVectorSumOfSquares(&whole[2400], 2400) / 2400;
    // A sine of amplitude A has a mean square of A² / 2 over whole periods. One period is 48000 /
    // 2000 = 24 frames, so the 2400 frames measured are exactly 100 periods, and as the input
    // amplitude is 1, A is the gain.
    EXPECT_NEAR(std::sqrt(2 * power), filter.MagnitudeAt(2000), 1e-6);
}

TEST(BiquadFilter, UnknownTypeChangesNothing) {
    VoBiquadFilter filter;
    filter.Design(VoFilterType::kLowPass, 0, 1000, kRate, 2);
    // The values just outside the valid range of 0 to 6.
    for (int type : {-1, 7}) {
        try {
            filter.Design(static_cast<VoFilterType>(type), 0, 5000, kRate, 1);
            FAIL();
        } catch (const VoException& failure) {
            EXPECT_EQ(failure.GetMessage(), "Invalid filter type.");
            EXPECT_EQ(failure.GetCode(), kVoInvalidArgument);
        }
    }
    // The gain of 2 comes from the first design, so the failed calls left the coefficients alone.
    EXPECT_NEAR(filter.MagnitudeAt(1000), 2, 1e-9);
}

TEST(BiquadFilter, BecomesExactlySilent) {
    VoBiquadFilter filter;
    filter.Design(VoFilterType::kHighPass, 0, 1000, kRate, 1);
    VoBiquadFilter::State state;
    std::vector<float> sound(48000);
    sound[0] = 1;
    for (std::size_t i = 0; i < sound.size(); i += 480)
        filter.Process(state, &sound[i], &sound[i], 480);
    EXPECT_EQ(sound.back(), 0);
    // The state is checked too, because a silent output alone doesn't prove that the feedback has
    // died out.
    EXPECT_EQ(state.y1, 0);
}

TEST(Filters, RecoverFromNaN) {
    VoBiquadFilter filter;
    filter.Design(VoFilterType::kLowPass, 0, 1000, kRate, 1);
    std::vector<float> sound = MakeTone(500, kRate, 960), clean = sound;
    // The NaNs fill exactly the first block of 480. Feedback would carry them on forever, so the
    // output can match the clean run only if the next block starts as if from a new state.
    sound.insert(sound.begin(), 480, NAN);
    ProcessAll(filter, sound, 480);
    ProcessAll(filter, clean, 480);
    EXPECT_TRUE(std::equal(clean.begin(), clean.end(), sound.begin() + 480));
}

TEST(Filters, TwoFiltersInOneCallEqualTwoCalls) {
    VoResonantFilter low, high;
    low.DesignLowPass(2000, 0.2, kRate);
    high.DesignHighPass(1000, 0.2, kRate);
    for (const int channelCount : {1, 2, 3})
        for (const int frames : {1, 7, 8, 9, 100}) {
            // Three channels of 100 frames lie one after another in each vector. The first vector
            // goes through the combined call, the second through two separate calls.
            std::vector<float> sounds[] = {MakeTone(700, kRate, 3 * 100), {}};
            sounds[1] = sounds[0];
            VoResonantFilter::State states[2][2][3];
            // The blocks reuse the same memory, so each one filters the previous output while the
            // states carry on.
            for (int block = 0; block < 5; ++block) {
                for (int i = 0; i < 2; ++i) {
                    float* const channels[] = {&sounds[i][0], &sounds[i][100], &sounds[i][200]};
                    const VoChannels sound(channels, channelCount, frames);
                    // Each name refers to an array with one state per channel.
                    auto& [first, second] = states[i];
                    if (i == 0) {
                        VoFilterChannels({low.GetCoefficients(), high.GetCoefficients()}, {first, second},
                                         sound);
                    } else {
                        VoFilterChannels(low, first, sound);
                        VoFilterChannels(high, second, sound);
                    }
                }
                // Compares the whole buffers, including channels and frames outside the processed
                // range, so a stray write by one path shows up as well.
                ASSERT_EQ(sounds[0], sounds[1]) << channelCount << " channels, " << frames << " frames";
            }
        }
}

TEST(Filters, ConvertedStateContinuesTheSound) {
    const std::vector<float> tone = MakeTone(700, kRate, 2000);
    for (int type = 0; type < 7; ++type)
        for (const double frequency : {20.0, 1000.0, 20000.0})
            for (const double q : {0.05, 1.0, 20.0}) {
                VoBiquadFilter filter;
                filter.Design(static_cast<VoFilterType>(type), 6, frequency, kRate, q);
                VoBiquadFilter::State state;
                for (const float sample : tone)
                    filter.ProcessSample(state, sample);
                // A filter with almost the same frequency must continue with almost the same sound.
                VoBiquadFilter similarFilter;
                similarFilter.Design(static_cast<VoFilterType>(type), 6, frequency * 1.0001, kRate, q);
                // Converting to identical coefficients must not alter the state at all, as the
                // exact comparison below requires.
                auto sameState = filter.GetCoefficients().ConvertState(filter.GetCoefficients(), state);
                auto similarState =
                    similarFilter.GetCoefficients().ConvertState(filter.GetCoefficients(), state);
                const double tolerance = frequency < 20000 ? 0.02 : 0.5;
                for (const float sample : tone) {
                    // Processing advances the state, so each of the three states must take every
                    // sample exactly once to stay in step.
                    const double expected = filter.ProcessSample(state, sample);
                    ASSERT_EQ(filter.ProcessSample(sameState, sample), expected);
                    ASSERT_NEAR(similarFilter.ProcessSample(similarState, sample), expected, tolerance)
                        << type << ", " << frequency << " Hz, " << q;
                }
            }
}

// Feeds in a single 1 followed by zeros and works out the first three outputs by hand: about
// 0.00481, 0.01866 and 0.03556. Each later output adds the feedback of the earlier ones to its
// input coefficient.
TEST(ResonantFilter, LowPassHasExpectedCoefficients) {
    VoResonantFilter filter;
    filter.DesignLowPass(1000, 0.5, 44100);
    constexpr double kInput = 0.0048101; // b0 and b2 of the difference equation; b1 is twice as large
    constexpr double kFirst = kInput;
    constexpr double kSecond = 2 * kInput + 1.87965 * kFirst;
    constexpr double kThird = kInput + 1.87965 * kSecond - 0.89889 * kFirst;
    VoResonantFilter::State state;
    EXPECT_NEAR(filter.ProcessSample(state, 1), kFirst, 1e-7);
    EXPECT_NEAR(filter.ProcessSample(state, 0), kSecond, 1e-6);
    EXPECT_NEAR(filter.ProcessSample(state, 0), kThird, 1e-6);
}

TEST(ResonantFilter, HighPassRemovesLowFrequencies) {
    VoResonantFilter filter;
    filter.DesignHighPass(1000, 0.2, 44100);
    // Alternating signs form a tone at half the sample rate, which must pass at full level, while
    // the constant signal is 0 Hz and must vanish. Only the last sample is checked, after the
    // filter has settled.
    std::vector<float> top(4410);
    for (std::size_t i = 0; i < top.size(); ++i)
        top[i] = i % 2 == 0 ? 1.0f : -1.0f;
    std::vector<float> bottom(top.size(), 1.0f);
    ProcessAll(filter, top, 100);
    ProcessAll(filter, bottom, top.size());
    EXPECT_NEAR(std::abs(top.back()), 1, 1e-6);
    EXPECT_NEAR(bottom.back(), 0, 1e-6);
}

// Half the sample rate is 8000 Hz here, so the designs lie at or beyond the limit. The filters run
// in series, and the loose bound of 20, against a shelf boost of about 4, is there to catch
// runaway growth rather than to measure gain.
TEST(Filters, StayStableAboveHalfTheSampleRate) {
    constexpr double kLowRate = 16000;
    VoBiquadFilter shelf, lowPass;
    VoResonantFilter resonant;
    shelf.Design(VoFilterType::kHighShelf, 12, 15500, kLowRate, 1);
    lowPass.Design(VoFilterType::kLowPass, 0, 8000, kLowRate, 1);
    for (bool highPass : {false, true}) {
        if (highPass)
            resonant.DesignHighPass(20000, 0, kLowRate);
        else
            resonant.DesignLowPass(20000, 0, kLowRate);
        std::vector<float> sound = MakeTone(440, kLowRate, 16000);
        ProcessAll(shelf, sound, 512);
        ProcessAll(lowPass, sound, 512);
        ProcessAll(resonant, sound, 512);
        EXPECT_LT(VoVectorPeak(sound.data(), static_cast<int>(sound.size())), 20);
    }
}
