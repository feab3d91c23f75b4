#pragma once

#include "audio/dsp/channels.h"
#include "audio/dsp/sample_pair.h"
#include "core/simd.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <type_traits>

/// A value far below any audible level. Filters add it to their coefficients to prevent denormal numbers,
/// which are many times slower to process.
constexpr float kVoAntiDenormal = 1e-25f;

/// The highest level that counts as silence. It is well above the traces that `kVoAntiDenormal` leaves in the
/// output of filters.
constexpr float kVoSilenceThreshold = 1e-12f;

/// The smallest change of a filter that counts as abrupt, in octaves. Smaller changes count as gradual.
constexpr double kVoAbruptChange = 0.35;

/// The state of a second-order filter: its last two inputs and outputs. `Sample` is a number for one channel,
/// or a SIMD vector for several channels, such as `VoSamplePair`.
template <class Sample>
struct VoFilterState {
    /// Sets the last outputs to 0 if they are inaudible, so that the filter becomes exactly silent. If the
    /// last output is infinite or NaN, clears the whole state.
    void SnapToZero() {
        if (!std::isfinite(y1))
            *this = {};
        else if (std::abs(y1) < kVoAntiDenormal && std::abs(y2) < kVoAntiDenormal)
            y1 = y2 = 0;
    }

    bool IsSilent() const {
        return std::max({std::abs(x1), std::abs(x2), std::abs(y1), std::abs(y2)}) <= kVoSilenceThreshold;
    }

    Sample x1 = {}, x2 = {}, y1 = {}, y2 = {};
};

/// The difference equation of a second-order filter:
///
///     y = b0 x + b1 x1 + b2 x2 + a1 y1 + a2 y2
///
/// x1 and y1 are the input and the output of the previous sample, x2 and y2 those of the sample before it.
///
/// The calculation uses double precision. With 32-bit floats, filters at very low or very high frequencies
/// would hum or become unstable. `Factor` is a `double`, or a SIMD vector for several filters at once.
template <class Factor>
struct VoDifferenceEquation {
    template <class Sample>
    VO_ALWAYS_INLINE Sample ProcessSample(VoFilterState<Sample>& state,
                                          std::type_identity_t<Sample> x) const {
        // Adds the term with y1 last, because y1 is the previous output. The processor can compute all other
        // terms before the previous output is ready.
        const Sample y = (b0 * x + b1 * state.x1 + b2 * state.x2 + offset + a2 * state.y2) + a1 * state.y1;
        state = {x, state.x1, y, state.y1};
        return y;
    }

    bool operator==(const VoDifferenceEquation&) const = default;

    Factor b0 = 1, b1 = 0, b2 = 0, a1 = 0, a2 = 0;
    Factor offset = 0; ///< constant that is added to the output
};

struct VoFilterCoefficients : VoDifferenceEquation<double> {
    /// Converts `state`, the state of the filter `other`, into a state for this filter. The sound then
    /// continues smoothly when a filter changes. Without the conversion, a filter with a low cutoff frequency
    /// could cause a loud burst.
    VoFilterState<double> ConvertState(const VoFilterCoefficients& other,
                                       const VoFilterState<double>& state) const;
    /// Returns how much this filter differs from another one, in octaves: the difference of their frequencies
    /// plus the difference of their bandwidths.
    ///
    /// A filter without effect has no frequency or bandwidth to compare. In this case, returns infinity if
    /// the other filter changes the level by more than about 2 dB, and 0 otherwise.
    double GetDistanceInOctaves(const VoFilterCoefficients& other) const;

    bool operator==(const VoFilterCoefficients&) const = default;
};

/// Clamps a filter frequency to less than half the sample rate. Second-order filters are unstable at higher
/// frequencies.
constexpr double VoClampFilterFrequency(double frequency, double sampleRate) {
    return std::min(frequency, std::max((sampleRate - 2) / 2, sampleRate / 4));
}

inline VoFilterState<VoSamplePair> VoCombineStates(const VoFilterState<double>& a,
                                                   const VoFilterState<double>& b) {
    return {VoSamplePair{a.x1, b.x1}, VoSamplePair{a.x2, b.x2}, VoSamplePair{a.y1, b.y1},
            VoSamplePair{a.y2, b.y2}};
}

/// Returns the state of one channel (`index` 0 or 1) from a state that `VoCombineStates` has created.
inline VoFilterState<double> VoExtractState(const VoFilterState<VoSamplePair>& pair, int index) {
    return {pair.x1[index], pair.x2[index], pair.y1[index], pair.y2[index]};
}

/// Filters all channels, each with its own state.
void VoFilterChannels(const VoFilterCoefficients& filter, VoFilterState<double>* states, VoChannels sound);
/// Filters all channels with two filters, one after the other. This is faster than two separate calls.
void VoFilterChannels(const std::array<VoFilterCoefficients, 2>& filters,
                      const std::array<VoFilterState<double>*, 2>& states, VoChannels sound);

template <class Filter>
void VoFilterChannels(const Filter& filter, VoFilterState<double>* states, VoChannels sound) {
    VoFilterChannels(filter.GetCoefficients(), states, sound);
}
