/*
 * Checks a real FFT, computed in place, against spectra that are summed directly from a few
 * clicks. A spectrum has as many floats as the signal: element 0 is the sum of the samples,
 * element 1 the bin at half the sample rate, and each further pair holds the cosine and sine sums
 * of one bin. The inverse transform must then restore the signal.
 */
#include "audio/dsp/real_fft.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <vector>

namespace {

struct Click {
    int position;
    float level;
};

/// Returns the expected spectrum of a signal that is silent except for `clicks`. Computes it from the
/// definition of the Fourier transform.
std::vector<float> GetSpectrum(int size, const std::vector<Click>& clicks) {
    std::vector<double> spectrum(static_cast<std::size_t>(size));
    for (const Click& click : clicks) {
        spectrum[0] += click.level;
        // At half the sample rate the cosine alternates between 1 and -1, so a click at an odd
        // position counts negatively.
        spectrum[1] += click.position % 2 == 0 ? click.level : -click.level;
        for (int bin = 1; bin < size / 2; ++bin) {
            const double angle = 2 * std::numbers::pi * bin * click.position / size;
            spectrum[2 * bin] += click.level * std::cos(angle);
            spectrum[2 * bin + 1] += click.level * std::sin(angle);
        }
    }
    return {spectrum.begin(), spectrum.end()};
}

void ExpectNear(const std::vector<float>& actual, const std::vector<float>& expected, float tolerance) {
    for (std::size_t i = 0; i < expected.size(); ++i)
        ASSERT_NEAR(actual[i], expected[i], tolerance) << "element " << i;
}

} // namespace

TEST(RealFFT, TransformsAndInvertsEverySize) {
    for (int size = 2; size <= kVoMaxFFTSize; size *= 2) {
        SCOPED_TRACE(size);
        // For small sizes the positions coincide: with size 2, all but the first click fall on
        // frame 1. The levels are therefore added up below, not assigned.
        const std::vector<Click> clicks = {
            {0, 0.3f}, {1, -0.7f}, {size / 2, 0.2f}, {size * 5 / 8, 0.6f}, {size - 1, 0.9f}};
        std::vector<float> samples(static_cast<std::size_t>(size));
        for (const Click& click : clicks)
            samples[click.position] += click.level;

        std::vector<float> data = samples;
        VoRealFFTForward(size, data.data());
        ExpectNear(data, GetSpectrum(size, clicks), 1e-6f);

        VoRealFFTInverse(size, data.data());
        // A forward and an inverse transform together multiply the signal by size / 2.
        for (float& sample : data)
            sample *= 2.0f / static_cast<float>(size);
        ExpectNear(data, samples, 3e-7f);
    }
}

TEST(RealFFT, WaveOnlyAppearsInItsBin) {
    for (bool sine : {false, true}) {
        std::vector<float> data(64);
        for (int i = 0; i < 64; ++i) {
            const double angle = 2 * std::numbers::pi * 3 * i / 64;
            data[i] = static_cast<float>(sine ? std::sin(angle) : std::cos(angle));
        }
        VoRealFFTForward(64, data.data());
        std::vector<float> expected(64);
        // Three periods belong to bin 3, with the cosine in element 6 and the sine in element 7.
        // The squares of the 64 samples add up to 64 / 2 = 32.
        expected[sine ? 7 : 6] = 32;
        ExpectNear(data, expected, 1e-5f);
    }
}
