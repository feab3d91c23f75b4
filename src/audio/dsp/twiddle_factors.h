#pragma once

#include "audio/dsp/real_fft.h"

#include <array>
#include <bit>
#include <numbers>

/// A twiddle factor of the FFT: the cosine and the sine of the angle by which it rotates a complex number. If
/// `Number` is a SIMD vector, this is a vector of twiddle factors.
template <class Number>
struct VoTwiddleFactor {
    Number cosine = 1;
    Number sine = 0;

    constexpr VoTwiddleFactor operator*(const VoTwiddleFactor& other) const {
        return {cosine * other.cosine - sine * other.sine, cosine * other.sine + sine * other.cosine};
    }
    constexpr operator VoTwiddleFactor<float>() const {
        return {static_cast<float>(cosine), static_cast<float>(sine)};
    }
};

/// Returns the twiddle factor for an angle of 90° / 2^`rightAngleHalvings`. Computes the sine and the cosine
/// from their Taylor series, because `std::sin` and `std::cos` aren't `constexpr`.
constexpr VoTwiddleFactor<double> VoComputeTwiddleFactor(int rightAngleHalvings) {
    const double angle = std::numbers::pi / 2 / static_cast<double>(1 << rightAngleHalvings);
    VoTwiddleFactor<double> factor;
    double term = 1;
    for (int i = 1; i < 24; i += 2) {
        term *= angle / i;
        factor.sine += term;
        term *= -angle / (i + 1);
        factor.cosine += term;
    }
    return factor;
}

/// Returns a table of twiddle factors. For every power of two n and every k below n, element n + k rotates by
/// 90° * k / n.
template <unsigned kCount>
constexpr std::array<VoTwiddleFactor<double>, kCount> VoMakeTwiddleFactorTable() {
    std::array<VoTwiddleFactor<double>, kCount> table;
    VoTwiddleFactor<double> stepFactor;
    for (unsigned i = 2; i < kCount; ++i) {
        if (std::has_single_bit(i))
            stepFactor = VoComputeTwiddleFactor(std::countr_zero(i));
        table[i] = i % 2 == 0 ? table[i / 2] : table[i / 2] * stepFactor;
    }
    return table;
}

/// The largest number of rows in a transform. A row has sixteen samples.
constexpr unsigned kVoMaxFFTRows = kVoMaxFFTSize / 16;

/// The twiddle factors of the radix-4 stages. For every power of two n and every k below n, `factors[n + k]`
/// has the factors for the angles a, 2a and 3a, where a is 90° * k / n.
struct VoRowTwiddleFactors {
    constexpr VoRowTwiddleFactors() {
        const auto table = VoMakeTwiddleFactorTable<kVoMaxFFTRows>();
        for (unsigned i = 0; i < kVoMaxFFTRows; ++i) {
            const VoTwiddleFactor<double> twice = table[i] * table[i];
            factors[i][0] = table[i];
            factors[i][1] = twice;
            factors[i][2] = twice * table[i];
        }
    }

    VoTwiddleFactor<float> factors[kVoMaxFFTRows][3];
};
constexpr VoRowTwiddleFactors kVoRowTwiddleFactors;

/// The twiddle factors for the end of the FFT, which joins the spectra of eight interleaved signals. Signal
/// s, with s from 0 to 7, consists of the samples s, s + 8, s + 16 and so on. It starts s samples after
/// signal 0, so its bin k must be rotated by 22.5° * s * k / n, where n is the number of rows.
///
/// The table is divided into groups of eight factors, so that a SIMD vector can load a whole group at once.
/// The factor for bin k of signal s is element i % 8 of `factors[i / 8][s - 1]`, where i is n + k - 1.
struct VoSignalTwiddleFactors {
    constexpr VoSignalTwiddleFactors() {
        const auto table = VoMakeTwiddleFactorTable<5 * kVoMaxFFTRows + 1>();
        for (unsigned n = 4; n <= kVoMaxFFTRows; n *= 2)
            for (unsigned k = 1; k <= n; ++k) {
                const unsigned index = n + k - 1;
                VoTwiddleFactor<double> factor;
                for (EightFactors& signal : factors[index / 8]) {
                    factor = factor * table[4 * n + k];
                    signal.cosine[index % 8] = static_cast<float>(factor.cosine);
                    signal.sine[index % 8] = static_cast<float>(factor.sine);
                }
            }
    }

    struct EightFactors {
        float cosine[8], sine[8];
    };
    alignas(64) EightFactors factors[kVoMaxFFTRows / 4][7] = {};
};
constexpr VoSignalTwiddleFactors kVoSignalTwiddleFactors;
