#pragma once

#include "audio/dsp/real_fft.h"

#include <array>
#include <bit>
#include <numbers>

/// A point of the unit circle, or several in vectors: what turns complex numbers.
template <class Number>
struct VoTurn {
    Number cosine = 1;
    Number sine = 0;

    constexpr VoTurn operator*(const VoTurn& other) const {
        return {cosine * other.cosine - sine * other.sine, cosine * other.sine + sine * other.cosine};
    }
    constexpr operator VoTurn<float>() const {
        return {static_cast<float>(cosine), static_cast<float>(sine)};
    }
};

/// A quarter turn divided by 2^halvings, by the sine and cosine series.
constexpr VoTurn<double> VoDivideQuarterTurn(int halvings) {
    const double angle = std::numbers::pi / 2 / static_cast<double>(1 << halvings);
    VoTurn<double> turn;
    double term = 1;
    for (int i = 1; i < 24; i += 2) {
        term *= angle / i;
        turn.sine += term;
        term *= -angle / (i + 1);
        turn.cosine += term;
    }
    return turn;
}

/// At n + k, for every power of two n: k / n of a quarter turn.
template <unsigned kCount>
constexpr std::array<VoTurn<double>, kCount> VoMakeTurns() {
    std::array<VoTurn<double>, kCount> turns;
    VoTurn<double> half;
    for (unsigned i = 2; i < kCount; ++i) {
        if (std::has_single_bit(i))
            half = VoDivideQuarterTurn(std::countr_zero(i));
        turns[i] = i % 2 == 0 ? turns[i / 2] : turns[i / 2] * half;
    }
    return turns;
}

/// The real transform takes sixteen samples as a row.
constexpr unsigned kVoMaxFFTRows = kVoMaxFFTSize / 16;

/// At n + k, for every power of two n: k / n of a quarter turn, twice and three times as much.
struct VoRowTurns {
    constexpr VoRowTurns() {
        const auto turns = VoMakeTurns<kVoMaxFFTRows>();
        for (unsigned i = 0; i < kVoMaxFFTRows; ++i) {
            const VoTurn<double> twice = turns[i] * turns[i];
            at[i][0] = turns[i];
            at[i][1] = twice;
            at[i][2] = twice * turns[i];
        }
    }

    VoTurn<float> at[kVoMaxFFTRows][3];
};
constexpr VoRowTurns kVoRowTurns;

/// The columns of the rows are eight signals. Each begins one sample after the last, in which bin k of n turns by k / n
/// of a sixteenth of a turn. These are the turns for the second to the eighth signal. Bin 1 has place n, the others
/// follow, and eight places lie side by side.
struct VoSignalTurns {
    constexpr VoSignalTurns() {
        const auto turns = VoMakeTurns<5 * kVoMaxFFTRows + 1>();
        for (unsigned n = 4; n <= kVoMaxFFTRows; n *= 2)
            for (unsigned k = 1; k <= n; ++k) {
                const unsigned place = n + k - 1;
                VoTurn<double> turn;
                for (Eight& signal : at[place / 8]) {
                    turn = turn * turns[4 * n + k];
                    signal.cosine[place % 8] = static_cast<float>(turn.cosine);
                    signal.sine[place % 8] = static_cast<float>(turn.sine);
                }
            }
    }

    struct Eight {
        float cosine[8], sine[8];
    };
    alignas(64) Eight at[kVoMaxFFTRows / 4][7] = {};
};
constexpr VoSignalTurns kVoSignalTurns;
