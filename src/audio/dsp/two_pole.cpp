#include "audio/dsp/two_pole.h"

#include "core/wide.h"

// Every second-order filter is a circuit of two integrators, which turns the sound into three parts:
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
    // A filter that changes nothing only tells where the sound is.
    if (!(std::abs(determinant) > 1e-12)) {
        const double place = (state.x1 + state.x2) / 2;
        return {0, place, place};
    }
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

template <std::size_t kCount>
[[gnu::always_inline]] inline void FilterChannels(const std::array<VoTwoPole, kCount>& filters,
                                                  const std::array<VoTwoPoleState<double>*, kCount>& states,
                                                  VoChannels sound) {
    const int last = sound.GetChannelCount() - 1;
    for (int channel = 0; channel <= last; channel += 2) {
        // A channel without a neighbour goes with itself.
        const int neighbour = std::min(channel + 1, last);
        float* const left = sound[channel];
        float* const right = sound[neighbour];
        std::array<VoTwoPoleState<VoSamplePair>, kCount> both;
        for (std::size_t filter = 0; filter < kCount; ++filter)
            both[filter] = VoJoin(states[filter][channel], states[filter][neighbour]);
        for (int i = 0; i < sound.GetLength(); ++i) {
            VoSamplePair samples = filters[0].Next(both[0], VoLoadPair(left + i, right + i));
            for (std::size_t filter = 1; filter < kCount; ++filter)
                samples = filters[filter].Next(both[filter], VoRoundPair(samples));
            VoStorePair(samples, left + i, right + i);
        }
        for (std::size_t filter = 0; filter < kCount; ++filter)
            for (const int i : {channel, neighbour}) {
                states[filter][i] = VoSplit(both[filter], i - channel);
                states[filter][i].DropInaudible();
            }
    }
}

} // namespace

VO_WIDE void VoFilterChannels(const VoTwoPole& filter, VoTwoPoleState<double>* states, VoChannels sound) {
    FilterChannels(std::array{filter}, std::array{states}, sound);
}

VO_WIDE void VoFilterChannels(const std::array<VoTwoPole, 2>& filters,
                              const std::array<VoTwoPoleState<double>*, 2>& states, VoChannels sound) {
    FilterChannels(filters, states, sound);
}

VoTwoPoleState<double> VoTwoPole::TakeOver(const VoTwoPole& other,
                                           const VoTwoPoleState<double>& state) const {
    if (*this == other)
        return state;
    const Circuit now(*this), before(other);
    Integrators held = Read(before, state);
    // The more a filter damps, the less swings in it.
    held.band *= std::min(1.0, before.damping / now.damping);
    return Write(now, held);
}
