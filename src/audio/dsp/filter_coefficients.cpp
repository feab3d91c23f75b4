#include "audio/dsp/filter_coefficients.h"

#include "core/simd.h"

#include <limits>

// Filters process sound as biquads in direct form I. When a filter changes, the old state doesn't fit the new
// coefficients, so it is converted in two steps:
//
// 1. `ComputeIntegrators` computes the state of an equivalent state variable filter from the old biquad's
//    state.
// 2. `ComputeState` computes the new biquad's state from the state variable filter.
//
// The state variable filter contains two integrators. Their contents stay valid when the coefficients change.
// The filter splits its input x into a high-pass, a band-pass and a low-pass part, and its output is a mix of
// these parts:
//
//     high = x - damping * band - low
//     band = cutoff * integral of high
//     low = cutoff * integral of band

namespace {

struct StateVariableFilter {
    explicit StateVariableFilter(const VoFilterCoefficients& filter) {
        // The denominator of the transfer function, at 0 Hz and at half the sample rate.
        const double atZero = 1 - filter.a1 - filter.a2;
        const double atNyquist = 1 + filter.a1 - filter.a2;
        cutoff = std::sqrt(atZero / atNyquist);
        damping = 2 * (1 + filter.a2) / (atNyquist * cutoff);
        high = (filter.b0 - filter.b1 + filter.b2) / atNyquist;
        band = 2 * (filter.b0 - filter.b2) / (atNyquist * cutoff);
        low = (filter.b0 + filter.b1 + filter.b2) / atZero;
    }

    /// Returns how much the filter's gain varies with the frequency. The result is 0 for a filter without
    /// effect.
    double GetGainVariation() const {
        return std::max(std::abs(low - high), std::abs(band / damping - high));
    }

    /// Returns the damping, which determines the bandwidth, but at least 0.5. Less damping mainly makes a
    /// filter ring longer, which makes no difference in the first moments after the filter has changed.
    double GetEffectiveDamping() const { return std::max(damping, 0.5); }

    double cutoff, damping;
    double high, band, low; ///< gains of the high-pass, band-pass and low-pass parts in the output
};

struct Integrators {
    double band, low;
    double inputWithoutHigh; ///< the filter's input minus its high-pass part
};

/// Computes the contents of the integrators from the last two inputs and outputs of a filter.
Integrators ComputeIntegrators(const StateVariableFilter& filter, const VoFilterState<double>& state) {
    const auto [cutoff, damping, high, band, low] = filter;
    // Replaces the high-pass part by its formula, so that only two parts of the output are unknown: `output =
    // high * input + bandGain * (band-pass part) + lowGain * (low-pass part)`.
    const double bandGain = band - high * damping;
    const double lowGain = low - high;
    const double sum = state.y1 + state.y2 - high * (state.x1 + state.x2);
    const double difference = state.y1 - state.y2 - high * (state.x1 - state.x2);
    const double determinant = bandGain * (bandGain - lowGain * damping) + lowGain * lowGain;
    // If the filter doesn't change the sound, its output says nothing about the integrators. They are then
    // assumed to be empty.
    if (!(std::abs(determinant) > 1e-12))
        return {};
    const double rest = sum - lowGain * (state.x1 + state.x2);
    const double bandSum = (bandGain * rest + lowGain / cutoff * difference) / determinant;
    const double bandDifference =
        ((bandGain - lowGain * damping) * difference - lowGain * cutoff * rest) / determinant;
    const double lowSum = state.x1 + state.x2 - damping * bandSum - bandDifference / cutoff;
    const double lastBand = (bandSum + bandDifference) / 2;
    const double lastLow = (lowSum + cutoff * bandSum) / 2;
    const double lastHigh = state.x1 - damping * lastBand - lastLow;
    // Removes a component at half the sample rate from the integrators. The old filter suppresses this
    // component, but the new filter could turn it into a loud burst. The average of two consecutive samples
    // doesn't contain the component. A higher `cutoff` makes the component louder, and therefore gives the
    // average more weight.
    const double lastSampleWeight = 1 / (1 + cutoff * cutoff);
    const double bandIntegrator = std::lerp(bandSum / 2, lastBand + cutoff * lastHigh, lastSampleWeight);
    const double lowIntegrator = std::lerp(lowSum / 2, lastLow + cutoff * lastBand, lastSampleWeight);
    return {bandIntegrator, lowIntegrator, lowIntegrator + damping * bandIntegrator};
}

/// Computes the last two inputs and outputs of a filter from the contents of its integrators. Assumes that
/// the input and the output have changed linearly.
VoFilterState<double> ComputeState(const StateVariableFilter& filter, const Integrators& integrators) {
    // If the damping has changed, the high-pass and the low-pass part can't both keep their values. Keeps the
    // part that is louder in the output.
    const double lowIntegrator = filter.high > filter.low
                                     ? integrators.inputWithoutHigh - filter.damping * integrators.band
                                     : integrators.low;
    const double low = lowIntegrator - filter.cutoff * integrators.band;
    const double input = low + filter.damping * integrators.band;
    const double output = filter.band * integrators.band + filter.low * low;
    const double step = 2 * filter.cutoff * integrators.band;
    return {input, input - step, output, output - filter.low * step};
}

/// Two neighboring channels, which are filtered at the same time. If the number of channels is odd, the last
/// channel is paired with itself.
struct ChannelPair {
    ChannelPair(VoChannels sound, int first)
        : channels{first, std::min(first + 1, sound.GetChannelCount() - 1)}, left(sound[channels[0]]),
          right(sound[channels[1]]) {}

    VO_ALWAYS_INLINE VoSamplePair Load(int frame) const { return VoLoadPair(left + frame, right + frame); }
    VO_ALWAYS_INLINE void Store(VoSamplePair samples, int frame) const {
        VoStorePair(samples, left + frame, right + frame);
    }
    VoFilterState<VoSamplePair> LoadStates(const VoFilterState<double>* states) const {
        return VoCombineStates(states[channels[0]], states[channels[1]]);
    }
    void StoreStates(const VoFilterState<VoSamplePair>& both, VoFilterState<double>* states) const {
        for (const int channel : channels) {
            states[channel] = VoExtractState(both, channel - channels[0]);
            states[channel].SnapToZero();
        }
    }

    int channels[2];
    float* left;
    float* right;
};

VO_ALWAYS_INLINE inline void FilterChannelPair(const VoFilterCoefficients& filter,
                                               VoFilterState<VoSamplePair>& state, const ChannelPair& sound,
                                               int begin, int end) {
    for (int i = begin; i < end; ++i)
        sound.Store(filter.ProcessSample(state, sound.Load(i)), i);
}

/// A SIMD vector with two sample pairs. This file is compiled with -Wno-psabi, which disables a warning about
/// passing such vectors to functions. This is safe, because all these functions are inlined.
using Quad = double __attribute__((vector_size(32)));

VO_ALWAYS_INLINE inline Quad Join(VoSamplePair low, VoSamplePair high) {
    return __builtin_shufflevector(low, high, 0, 1, 2, 3);
}
VO_ALWAYS_INLINE inline VoSamplePair GetLow(Quad quad) {
    return __builtin_shufflevector(quad, quad, 0, 1);
}
VO_ALWAYS_INLINE inline VoSamplePair GetHigh(Quad quad) {
    return __builtin_shufflevector(quad, quad, 2, 3);
}

/// The number of frames by which the second of two filters is behind the first one. Because of this lag, both
/// filters can run at the same time: the second one never has to wait for a result of the first one.
constexpr int kSecondFilterLag = 8;

VO_ALWAYS_INLINE inline void FilterWithQuads(const std::array<VoFilterCoefficients, 2>& filters,
                                             std::array<VoFilterState<VoSamplePair>, 2>& states,
                                             const ChannelPair& sound, int frames) {
    const auto& [a, b] = filters;
    const auto duplicate = [](double low, double high) VO_ALWAYS_INLINE {
        return Quad{low, low, high, high};
    };
    const VoDifferenceEquation<Quad> both = {duplicate(a.b0, b.b0), duplicate(a.b1, b.b1),
                                             duplicate(a.b2, b.b2), duplicate(a.a1, b.a1),
                                             duplicate(a.a2, b.a2), duplicate(a.offset, b.offset)};
    auto& [first, second] = states;
    FilterChannelPair(a, first, sound, 0, kSecondFilterLag);
    VoFilterState<Quad> state = {Join(first.x1, second.x1), Join(first.x2, second.x2),
                                 Join(first.y1, second.y1), Join(first.y2, second.y2)};
    for (int i = kSecondFilterLag; i < frames; ++i) {
        const Quad samples = both.ProcessSample(state, Join(sound.Load(i), sound.Load(i - kSecondFilterLag)));
        sound.Store(GetLow(samples), i);
        sound.Store(GetHigh(samples), i - kSecondFilterLag);
    }
    first = {GetLow(state.x1), GetLow(state.x2), GetLow(state.y1), GetLow(state.y2)};
    second = {GetHigh(state.x1), GetHigh(state.x2), GetHigh(state.y1), GetHigh(state.y2)};
    FilterChannelPair(b, second, sound, frames - kSecondFilterLag, frames);
}

VO_AVX2 void FilterWithAVX2(const std::array<VoFilterCoefficients, 2>& filters,
                            std::array<VoFilterState<VoSamplePair>, 2>& states, const ChannelPair& sound,
                            int frames) {
    FilterWithQuads(filters, states, sound, frames);
}

} // namespace

VO_VECTORIZED void VoFilterChannels(const VoFilterCoefficients& filter, VoFilterState<double>* states,
                                    VoChannels sound) {
    for (int channel = 0; channel < sound.GetChannelCount(); channel += 2) {
        const ChannelPair channelPair(sound, channel);
        VoFilterState<VoSamplePair> both = channelPair.LoadStates(states);
        FilterChannelPair(filter, both, channelPair, 0, sound.GetLength());
        channelPair.StoreStates(both, states);
    }
}

void VoFilterChannels(const std::array<VoFilterCoefficients, 2>& filters,
                      const std::array<VoFilterState<double>*, 2>& states, VoChannels sound) {
    for (int channel = 0; channel < sound.GetChannelCount(); channel += 2) {
        const ChannelPair channelPair(sound, channel);
        std::array both = {channelPair.LoadStates(states[0]), channelPair.LoadStates(states[1])};
        if (sound.GetLength() >= kSecondFilterLag && VoHasAVX2())
            FilterWithAVX2(filters, both, channelPair, sound.GetLength());
        else
            for (int i = 0; i < sound.GetLength(); ++i) {
                const VoSamplePair samples = filters[0].ProcessSample(both[0], channelPair.Load(i));
                channelPair.Store(filters[1].ProcessSample(both[1], VoRoundPairToFloat(samples)), i);
            }
        channelPair.StoreStates(both[0], states[0]);
        channelPair.StoreStates(both[1], states[1]);
    }
}

VoFilterState<double> VoFilterCoefficients::ConvertState(const VoFilterCoefficients& other,
                                                         const VoFilterState<double>& state) const {
    if (*this == other)
        return state;
    const StateVariableFilter newFilter(*this), oldFilter(other);
    Integrators integrators = ComputeIntegrators(oldFilter, state);
    // Reduces the content of the band integrator if the new filter has more damping. Otherwise the surplus
    // would be audible as ringing.
    integrators.band *= std::min(1.0, oldFilter.GetEffectiveDamping() / newFilter.GetEffectiveDamping());
    return ComputeState(newFilter, integrators);
}

double VoFilterCoefficients::GetDistanceInOctaves(const VoFilterCoefficients& other) const {
    const StateVariableFilter newFilter(*this), oldFilter(other);
    const auto [smallerVariation, largerVariation] =
        std::minmax({newFilter.GetGainVariation(), oldFilter.GetGainVariation()});
    if (smallerVariation < 1e-6)
        return largerVariation > 0.25 ? std::numeric_limits<double>::infinity() : 0.0; // 0.25 is about 2 dB
    return std::abs(std::log2(std::atan(newFilter.cutoff) / std::atan(oldFilter.cutoff))) +
           std::abs(std::log2(newFilter.GetEffectiveDamping() / oldFilter.GetEffectiveDamping()));
}
