#pragma once

#include <algorithm>

/// What every second-order filter does with a sample, in 64-bit or 32-bit arithmetic:
///
///     y = b0 x + b1 x1 + b2 x2 + a1 y1 + a2 y2
///
/// x1 and y1 are the input and the output of the sample before, x2 and y2 those of the one before that.
template <class Real>
struct VoTwoPole {
    /// What one channel's sound has left in the filter. It outlives a change of the coefficients, so that the
    /// sound goes on without a click.
    struct State {
        Real x1 = 0, x2 = 0, y1 = 0, y2 = 0;
    };

    Real Next(State& state, Real x) const {
        // The last output comes last: only this sum has to wait for the sample before.
        const Real y = (b0 * x + b1 * state.x1 + b2 * state.x2 + a2 * state.y2) + a1 * state.y1;
        state = {x, state.x1, y, state.y1};
        return y;
    }

    Real b0 = 1, b1 = 0, b2 = 0, a1 = 0, a2 = 0;
};

/// Far below any sound, yet large enough to keep what rings in a filter away from the denormal numbers, on
/// which processors are many times slower.
constexpr float kVoInaudible = 1e-25f;

/// From half the sample rate on, a second-order filter gets louder with every sample.
constexpr double VoLimitFilterFrequency(double frequency, double sampleRate) {
    return std::min(frequency, (sampleRate - 2) / 2);
}
