#pragma once

#include "audio/dsp/channels.h"

#include <algorithm>
#include <cmath>
#include <type_traits>

/// Far below any sound, yet large enough to keep what rings in a filter away from the denormal numbers, on
/// which processors are many times slower.
constexpr float kVoInaudible = 1e-25f;

/// What sound has left in a second-order filter. It outlives a change of the coefficients, so that the sound
/// goes on without a click. `Sample` is one channel's, or a `VoSamplePair`.
template <class Sample>
struct VoTwoPoleState {
    /// True silence follows what has become inaudible, and what was no number.
    void DropInaudible() {
        if (!std::isfinite(y1))
            *this = {};
        else if (std::abs(y1) < kVoInaudible && std::abs(y2) < kVoInaudible)
            y1 = y2 = 0;
    }

    Sample x1 = {}, x2 = {}, y1 = {}, y2 = {};
};

/// What every second-order filter does with a sample:
///
///     y = b0 x + b1 x1 + b2 x2 + a1 y1 + a2 y2
///
/// x1 and y1 are the input and the output of the sample before, x2 and y2 those of the one before that.
/// In 32-bit arithmetic, a filter near either end of the spectrum would hum or grow without end.
struct VoTwoPole {
    /// `offset` is added to the output.
    template <class Sample>
    Sample Next(VoTwoPoleState<Sample>& state, std::type_identity_t<Sample> x, double offset = 0) const {
        // The last output comes last: only this sum has to wait for the sample before.
        const Sample y = (b0 * x + b1 * state.x1 + b2 * state.x2 + offset + a2 * state.y2) + a1 * state.y1;
        state = {x, state.x1, y, state.y1};
        return y;
    }

    double b0 = 1, b1 = 0, b2 = 0, a1 = 0, a2 = 0;
};

/// From half the sample rate on, a second-order filter gets louder with every sample.
constexpr double VoLimitFilterFrequency(double frequency, double sampleRate) {
    return std::min(frequency, (sampleRate - 2) / 2);
}

/// The samples of two channels side by side. A filter takes no longer for both than for one.
using VoSamplePair = double __attribute__((vector_size(16)));

/// Filters all channels, each with its own state.
template <class Filter>
void VoFilterChannels(const Filter& filter, VoTwoPoleState<double>* states, VoChannels sound) {
    const int last = sound.GetChannelCount() - 1;
    for (int channel = 0; channel <= last; channel += 2) {
        // A channel without a neighbour goes with itself.
        const int neighbour = std::min(channel + 1, last);
        float* const left = sound[channel];
        float* const right = sound[neighbour];
        VoTwoPoleState<double>&a = states[channel], &b = states[neighbour];
        VoTwoPoleState<VoSamplePair> both = {{a.x1, b.x1}, {a.x2, b.x2}, {a.y1, b.y1}, {a.y2, b.y2}};
        for (int i = 0; i < sound.GetLength(); ++i) {
            const VoSamplePair filtered = filter.Next(both, VoSamplePair{left[i], right[i]});
            left[i] = static_cast<float>(filtered[0]);
            right[i] = static_cast<float>(filtered[1]);
        }
        a = {both.x1[0], both.x2[0], both.y1[0], both.y2[0]};
        b = {both.x1[1], both.x2[1], both.y1[1], both.y2[1]};
        a.DropInaudible();
        b.DropInaudible();
    }
}
