#include "audio/dsp/two_pole.h"

#include "core/wide.h"

#include <limits>

// A filter that sounds is a biquad in direct form I. One that changes is translated into a state variable filter with
// trapezoidal integrators, and back by other numbers.
//
// Every second-order filter is such a circuit of two integrators, which turns the sound into three parts:
//
//     high = x - damping * band - low
//     band = the integral of high, low = the integral of band, both times `speed`
//
// and mixes them. What the integrators hold is sound, whatever the speed, so they can go on with it through
// any change.

namespace {

struct Circuit {
    explicit Circuit(const VoTwoPole& filter) {
        // What is left of the recursion at 0 Hz and at half the sample rate.
        const double slow = 1 - filter.a1 - filter.a2;
        const double fast = 1 + filter.a1 - filter.a2;
        speed = std::sqrt(slow / fast);
        damping = 2 * (1 + filter.a2) / (fast * speed);
        high = (filter.b0 - filter.b1 + filter.b2) / fast;
        band = 2 * (filter.b0 - filter.b2) / (fast * speed);
        low = (filter.b0 + filter.b1 + filter.b2) / slow;
    }

    /// How much louder or softer than the highest ones other tones become: not at all where the filter changes nothing.
    double GetEffect() const { return std::max(std::abs(low - high), std::abs(band / damping - high)); }

    /// Where it damps little, it takes time to die away, and how little makes no difference at first.
    double GetWidth() const { return std::max(damping, 0.5); }

    double speed, damping;
    double high, band, low; ///< how much of each part is heard
};

struct Integrators {
    double band, low;
    double notHigh; ///< all that the input has beside `high`
};

/// Finds what has led from the last two inputs to the last two outputs.
Integrators Read(const Circuit& circuit, const VoTwoPoleState<double>& state) {
    const auto [speed, damping, high, band, low] = circuit;
    // What the outputs hold beside `high` times the input.
    const double bandShare = band - high * damping;
    const double lowShare = low - high;
    const double sum = state.y1 + state.y2 - high * (state.x1 + state.x2);
    const double difference = state.y1 - state.y2 - high * (state.x1 - state.x2);
    const double determinant = bandShare * (bandShare - lowShare * damping) + lowShare * lowShare;
    // A filter that changes nothing tells nothing: what comes after it begins as if it hadn't been there.
    if (!(std::abs(determinant) > 1e-12))
        return {};
    const double rest = sum - lowShare * (state.x1 + state.x2);
    const double bandSum = (bandShare * rest + lowShare / speed * difference) / determinant;
    const double bandDifference =
        ((bandShare - lowShare * damping) * difference - lowShare * speed * rest) / determinant;
    const double lowSum = state.x1 + state.x2 - damping * bandSum - bandDifference / speed;
    const double lastBand = (bandSum + bandDifference) / 2;
    const double lastLow = (lowSum + speed * bandSum) / 2;
    const double lastHigh = state.x1 - damping * lastBand - lastLow;
    // The faster they are, the more they hold of what alternates from sample to sample. Nobody hears it there, but
    // in another filter it would burst. Between the last two samples there is nothing of it.
    const double slowness = 1 / (1 + speed * speed);
    const double heldBand = std::lerp(bandSum / 2, lastBand + speed * lastHigh, slowness);
    const double heldLow = std::lerp(lowSum / 2, lastLow + speed * lastBand, slowness);
    return {heldBand, heldLow, heldLow + damping * heldBand};
}

/// The inputs and outputs of a straight line that has led there.
VoTwoPoleState<double> Write(const Circuit& circuit, const Integrators& held) {
    // Another damping moves `high` or `low`: the one that is heard less.
    const double heldLow = circuit.high > circuit.low ? held.notHigh - circuit.damping * held.band : held.low;
    const double low = heldLow - circuit.speed * held.band;
    const double input = low + circuit.damping * held.band;
    const double output = circuit.band * held.band + circuit.low * low;
    const double step = 2 * circuit.speed * held.band;
    return {input, input - step, output, output - circuit.low * step};
}

/// A channel and the next one, which go through filters side by side. The last one without a neighbour goes with
/// itself.
struct Neighbours {
    Neighbours(VoChannels sound, int first)
        : channels{first, std::min(first + 1, sound.GetChannelCount() - 1)}, left(sound[channels[0]]),
          right(sound[channels[1]]) {}

    VO_INLINED VoSamplePair Load(int frame) const { return VoLoadPair(left + frame, right + frame); }
    VO_INLINED void Store(VoSamplePair samples, int frame) const {
        VoStorePair(samples, left + frame, right + frame);
    }
    VoTwoPoleState<VoSamplePair> Join(const VoTwoPoleState<double>* states) const {
        return VoJoin(states[channels[0]], states[channels[1]]);
    }
    void Split(const VoTwoPoleState<VoSamplePair>& both, VoTwoPoleState<double>* states) const {
        for (const int channel : channels) {
            states[channel] = VoSplit(both, channel - channels[0]);
            states[channel].DropInaudible();
        }
    }

    int channels[2];
    float* left;
    float* right;
};

VO_INLINED inline void Filter(const VoTwoPole& filter, VoTwoPoleState<VoSamplePair>& state,
                              const Neighbours& sound, int begin, int end) {
    for (int i = begin; i < end; ++i)
        sound.Store(filter.Next(state, sound.Load(i)), i);
}

/// Two pairs in one vector, which take the same steps at once. All functions that pass it are inlined, so how that
/// would be done doesn't matter (-Wno-psabi).
using Quad = double __attribute__((vector_size(32)));

VO_INLINED inline Quad Join(VoSamplePair low, VoSamplePair high) {
    return __builtin_shufflevector(low, high, 0, 1, 2, 3);
}
VO_INLINED inline VoSamplePair GetLow(Quad quad) {
    return __builtin_shufflevector(quad, quad, 0, 1);
}
VO_INLINED inline VoSamplePair GetHigh(Quad quad) {
    return __builtin_shufflevector(quad, quad, 2, 3);
}

/// So many frames behind the first filter, the second one never waits for it.
constexpr int kDistance = 8;

VO_INLINED inline void FilterByFours(const std::array<VoTwoPole, 2>& filters,
                                     std::array<VoTwoPoleState<VoSamplePair>, 2>& states,
                                     const Neighbours& sound, int frames) {
    const auto& [a, b] = filters;
    const auto spread = [](double low, double high) VO_INLINED { return Quad{low, low, high, high}; };
    const VoRecursion<Quad> both = {spread(a.b0, b.b0), spread(a.b1, b.b1), spread(a.b2, b.b2),
                                    spread(a.a1, b.a1), spread(a.a2, b.a2), spread(a.offset, b.offset)};
    auto& [first, second] = states;
    Filter(a, first, sound, 0, kDistance);
    VoTwoPoleState<Quad> state = {Join(first.x1, second.x1), Join(first.x2, second.x2),
                                  Join(first.y1, second.y1), Join(first.y2, second.y2)};
    for (int i = kDistance; i < frames; ++i) {
        const Quad samples = both.Next(state, Join(sound.Load(i), sound.Load(i - kDistance)));
        sound.Store(GetLow(samples), i);
        sound.Store(GetHigh(samples), i - kDistance);
    }
    first = {GetLow(state.x1), GetLow(state.x2), GetLow(state.y1), GetLow(state.y2)};
    second = {GetHigh(state.x1), GetHigh(state.x2), GetHigh(state.y1), GetHigh(state.y2)};
    Filter(b, second, sound, frames - kDistance, frames);
}

VO_TAKES_EIGHTS void FilterBoth(const std::array<VoTwoPole, 2>& filters,
                                std::array<VoTwoPoleState<VoSamplePair>, 2>& states, const Neighbours& sound,
                                int frames) {
    FilterByFours(filters, states, sound, frames);
}

} // namespace

VO_WIDE void VoFilterChannels(const VoTwoPole& filter, VoTwoPoleState<double>* states, VoChannels sound) {
    for (int channel = 0; channel < sound.GetChannelCount(); channel += 2) {
        const Neighbours neighbours(sound, channel);
        VoTwoPoleState<VoSamplePair> both = neighbours.Join(states);
        Filter(filter, both, neighbours, 0, sound.GetLength());
        neighbours.Split(both, states);
    }
}

void VoFilterChannels(const std::array<VoTwoPole, 2>& filters,
                      const std::array<VoTwoPoleState<double>*, 2>& states, VoChannels sound) {
    for (int channel = 0; channel < sound.GetChannelCount(); channel += 2) {
        const Neighbours neighbours(sound, channel);
        std::array both = {neighbours.Join(states[0]), neighbours.Join(states[1])};
        if (sound.GetLength() >= kDistance && VoCanTakeEights())
            FilterBoth(filters, both, neighbours, sound.GetLength());
        else
            for (int i = 0; i < sound.GetLength(); ++i) {
                const VoSamplePair samples = filters[0].Next(both[0], neighbours.Load(i));
                neighbours.Store(filters[1].Next(both[1], VoRoundPair(samples)), i);
            }
        neighbours.Split(both[0], states[0]);
        neighbours.Split(both[1], states[1]);
    }
}

VoTwoPoleState<double> VoTwoPole::TakeOver(const VoTwoPole& other,
                                           const VoTwoPoleState<double>& state) const {
    if (*this == other)
        return state;
    const Circuit now(*this), before(other);
    Integrators held = Read(before, state);
    // The more a filter damps, the less swings in it. What is missing at once would ring.
    held.band *= std::min(1.0, before.GetWidth() / now.GetWidth());
    return Write(now, held);
}

double VoTwoPole::GetDistance(const VoTwoPole& other) const {
    const Circuit now(*this), before(other);
    const auto [least, most] = std::minmax({now.GetEffect(), before.GetEffect()});
    if (least < 1e-6)
        return most > 0.25 ? std::numeric_limits<double>::infinity() : 0.0; // 2 dB
    return std::abs(std::log2(std::atan(now.speed) / std::atan(before.speed))) +
           std::abs(std::log2(now.GetWidth() / before.GetWidth()));
}
