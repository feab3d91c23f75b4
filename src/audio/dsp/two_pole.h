#pragma once

#include "audio/dsp/channels.h"
#include "audio/dsp/sample_pair.h"
#include "core/wide.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <type_traits>

/// Far below any sound, yet large enough to keep what rings in a filter away from the denormal numbers, on
/// which processors are many times slower.
constexpr float kVoInaudible = 1e-25f;

/// What nobody hears any more. It lies well above what `kVoInaudible` keeps up in a filter.
constexpr float kVoSilence = 1e-12f;

/// From so many octaves on, a filter jumps and isn't just dragged.
constexpr double kVoJump = 0.35;

/// What sound has left in a second-order filter. `Sample` is one channel's, or a `VoSamplePair`.
template <class Sample>
struct VoTwoPoleState {
    /// True silence follows what has become inaudible, and what was no number.
    void DropInaudible() {
        if (!std::isfinite(y1))
            *this = {};
        else if (std::abs(y1) < kVoInaudible && std::abs(y2) < kVoInaudible)
            y1 = y2 = 0;
    }

    bool IsSilent() const {
        return std::max({std::abs(x1), std::abs(x2), std::abs(y1), std::abs(y2)}) <= kVoSilence;
    }

    Sample x1 = {}, x2 = {}, y1 = {}, y2 = {};
};

/// What every second-order filter does with a sample:
///
///     y = b0 x + b1 x1 + b2 x2 + a1 y1 + a2 y2
///
/// x1 and y1 are the input and the output of the sample before, x2 and y2 those of the one before that.
/// In 32-bit arithmetic, a filter near either end of the spectrum would hum or grow without end.
/// `Factor` is a double, or a vector of them for filters side by side.
template <class Factor>
struct VoRecursion {
    template <class Sample>
    VO_INLINED Sample Next(VoTwoPoleState<Sample>& state, std::type_identity_t<Sample> x) const {
        // The last output comes last: only this sum has to wait for the sample before.
        const Sample y = (b0 * x + b1 * state.x1 + b2 * state.x2 + offset + a2 * state.y2) + a1 * state.y1;
        state = {x, state.x1, y, state.y1};
        return y;
    }

    bool operator==(const VoRecursion&) const = default;

    Factor b0 = 1, b1 = 0, b2 = 0, a1 = 0, a2 = 0;
    Factor offset = 0; ///< added to the output
};

struct VoTwoPole : VoRecursion<double> {
    /// What the sound in another filter is in this one. With the old state as it is, the sound would burst:
    /// where the cut-off is low, the least step between two outputs is the start of a long way up.
    VoTwoPoleState<double> TakeOver(const VoTwoPole& other, const VoTwoPoleState<double>& state) const;
    /// How many octaves it lies from another one, in frequency and width. Nothing is farther than one that changes nothing,
    /// unless this one hardly changes anything, either.
    double GetDistance(const VoTwoPole& other) const;

    bool operator==(const VoTwoPole&) const = default;
};

/// From half the sample rate on, a second-order filter gets louder with every sample.
constexpr double VoLimitFilterFrequency(double frequency, double sampleRate) {
    return std::min(frequency, std::max((sampleRate - 2) / 2, sampleRate / 4));
}

inline VoTwoPoleState<VoSamplePair> VoJoin(const VoTwoPoleState<double>& a, const VoTwoPoleState<double>& b) {
    return {VoSamplePair{a.x1, b.x1}, VoSamplePair{a.x2, b.x2}, VoSamplePair{a.y1, b.y1},
            VoSamplePair{a.y2, b.y2}};
}

/// One of the two that were joined.
inline VoTwoPoleState<double> VoSplit(const VoTwoPoleState<VoSamplePair>& pair, int index) {
    return {pair.x1[index], pair.x2[index], pair.y1[index], pair.y2[index]};
}

/// Filters all channels, each with its own state.
void VoFilterChannels(const VoTwoPole& filter, VoTwoPoleState<double>* states, VoChannels sound);
/// The same with two filters, one behind the other: it takes less time than one after the other.
void VoFilterChannels(const std::array<VoTwoPole, 2>& filters,
                      const std::array<VoTwoPoleState<double>*, 2>& states, VoChannels sound);

template <class Filter>
void VoFilterChannels(const Filter& filter, VoTwoPoleState<double>* states, VoChannels sound) {
    VoFilterChannels(filter.GetRecursion(), states, sound);
}
