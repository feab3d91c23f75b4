#include "plugins/effects/phaser/phaser.h"

#include "audio/dsp/parts.h"
#include "audio/dsp/two_pole.h"
#include "core/wide.h"

#include <algorithm>
#include <cmath>

namespace {

/// Turns the wave into what the stages do with it: their coefficients. Inlined, it would take registers from the loop
/// that follows.
[[gnu::noinline]] VO_WIDE void FindCoefficients(double* waves, int frames, double lowest, double highest) {
    const double halfRange = 0.5 * (highest - lowest);
    for (int i = 0; i < frames; ++i) {
        const double corner = lowest + (waves[i] + 1.0) * halfRange;
        waves[i] = (1.0 - corner) / (1.0 + corner);
    }
}

/// Sends a sample through the stages, three at a time. Whatever these hold and put out is a sum: what it would be
/// without the sample, which nobody has to wait for, and the sample's share.
template <std::size_t kStages>
VO_INLINED inline VoSamplePair TurnPhases(VoSamplePair sample, VoSamplePair coefficient,
                                          std::array<VoSamplePair, kStages>& stages) {
    const VoSamplePair squared = coefficient * coefficient, rest = 1.0 - squared;
    const VoSamplePair shares[] = {{1.0, 1.0}, -coefficient, squared, -coefficient * squared};
    for (std::size_t first = 0; first < kStages; first += 3) {
        const std::size_t count = std::min<std::size_t>(3, kStages - first);
        VoSamplePair without = stages[first];
        stages[first] = coefficient * without;
        for (std::size_t i = 1; i < count; ++i) {
            const VoSamplePair next = stages[first + i] - coefficient * without;
            stages[first + i] = without + coefficient * next;
            without = next;
        }
        const VoSamplePair before = sample;
        sample = without + shares[count] * before;
        for (std::size_t i = 0; i < count; ++i)
            stages[first + i] += rest * shares[i] * before;
    }
    return sample;
}

} // namespace

void VoPhaser::Process(const VoChannels& input, VoChannels output, const Settings& settings) {
    const auto exchange = [&] {
        if (settings != row_.settings)
            Exchange(settings);
    };
    const auto playOld = [&](const VoChannels& in, VoChannels out) { before_.Process(in, out, phase); };
    const auto play = [&](const VoChannels& in, VoChannels out) {
        row_.Process(in, out, phase);
        phase.Advance(in.GetLength());
    };
    fade_.Process(input, output, exchange, playOld, play);
}

void VoPhaser::Clear(int sampleRate) {
    row_.channels = {};
    fade_ = VoFade(sampleRate);
}

bool VoPhaser::IsSilent() const {
    const auto isSilent = [](double sample) { return std::abs(sample) <= kVoSilence; };
    return std::ranges::all_of(row_.channels, [&](const Channel& channel) {
        return isSilent(channel.last) && std::ranges::all_of(channel.stages, isSilent);
    });
}

void VoPhaser::Exchange(Settings settings) {
    if (!IsSilent()) {
        before_ = row_;
        fade_.Start();
        // With nearly full feedback, a jump to it would ring for long: it gets there by steps.
        constexpr double kLargestStep = 0.05;
        settings.feedback = std::min(settings.feedback, row_.settings.feedback + kLargestStep);
    }
    // Stages that join in start silent.
    for (Channel& channel : row_.channels)
        for (int stage = row_.settings.stages; stage < settings.stages; ++stage)
            channel.stages[stage] = 0.0;
    row_.settings = settings;
}

template <int kStages>
void VoPhaser::Row::Process(const VoChannels& input, VoChannels output, const VoPhase& begin) {
    // Every number of stages has a loop of its own, which keeps them in registers.
    if constexpr (kStages > 0)
        if (settings.stages < kStages)
            return Process<kStages - 1>(input, output, begin);
    const int last = input.GetChannelCount() - 1;
    // Two channels side by side take no longer than one. A channel without a neighbour goes with itself.
    for (int channel = 0; channel <= last; channel += 2) {
        const int neighbour = std::min(channel + 1, last);
        Channel& a = channels[channel];
        Channel& b = channels[neighbour];
        std::array<VoSamplePair, kStages> stages;
        for (std::size_t i = 0; i < stages.size(); ++i)
            stages[i] = VoSamplePair{a.stages[i], b.stages[i]};
        VoSamplePair turned = {a.last, b.last};
        constexpr double kLoudest = 1000.0; // far above any sound
        const VoSamplePair fullFeedback = {settings.feedback, settings.feedback};
        VoSamplePair feedback = fullFeedback;
        const double depth = settings.depth;
        VoPhase now = begin;
        VoForEachPart(input.GetLength(), [&](int done, int frames) VO_INLINED {
            double coefficients[2][kVoPartFrames];
            now.Read(*settings.wave, channel * settings.phaseDifference, coefficients[0], frames);
            now.Read(*settings.wave, neighbour * settings.phaseDifference, coefficients[1], frames);
            for (double* const waves : coefficients)
                FindCoefficients(waves, frames, settings.lowest, settings.highest);
            now.Advance(frames);
            const float* const inA = input[channel] + done;
            const float* const inB = input[neighbour] + done;
            float* const outA = output[channel] + done;
            float* const outB = output[neighbour] + done;
            for (int i = 0; i < frames; ++i) {
                const VoSamplePair dry = VoLoadPair(inA + i, inB + i) + double{kVoInaudible};
                const VoSamplePair sample = dry + feedback * turned;
                // With nearly full feedback, a wave that jumps would make the sound louder and louder.
                const auto isLoud = turned * turned > kLoudest * kLoudest;
                turned = TurnPhases(sample, VoSamplePair{coefficients[0][i], coefficients[1][i]}, stages);
                feedback = isLoud ? VoSamplePair{} : fullFeedback;
                VoStorePair(dry * (1.0 - depth) + turned * depth, outA + i, outB + i);
            }
        });
        for (std::size_t i = 0; i < stages.size(); ++i) {
            a.stages[i] = stages[i][0];
            b.stages[i] = stages[i][1];
        }
        a.last = turned[0];
        b.last = turned[1];
        // What is no number would go round for ever.
        for (Channel* state : {&a, &b})
            if (!std::isfinite(state->last))
                *state = {};
    }
}
