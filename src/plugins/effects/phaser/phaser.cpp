#include "plugins/effects/phaser/phaser.h"

#include "audio/dsp/parts.h"
#include "audio/dsp/two_pole.h"
#include "core/wide.h"

#include <algorithm>
#include <cmath>

namespace {

/// Sends a sample through some stages. Whatever they hold and put out is a sum: what it would be without the
/// sample, which nobody has to wait for, and the sample's share.
template <int kCount>
[[gnu::always_inline]] inline VoSamplePair TurnPhases(VoSamplePair sample, VoSamplePair coefficient,
                                                      VoSamplePair* stages) {
    const VoSamplePair rest = 1.0 - coefficient * coefficient;
    VoSamplePair without = stages[0], share = -coefficient;
    stages[0] = coefficient * without + rest * sample;
    for (int i = 1; i < kCount; ++i) {
        const VoSamplePair next = stages[i] - coefficient * without;
        stages[i] = (without + coefficient * next) + rest * share * sample;
        without = next;
        share = -coefficient * share;
    }
    return without + share * sample;
}

[[gnu::always_inline]] inline VoSamplePair TurnPhases(VoSamplePair sample, VoSamplePair coefficient,
                                                      VoSamplePair* stages, int count) {
    for (; count >= 3; count -= 3, stages += 3)
        sample = TurnPhases<3>(sample, coefficient, stages);
    return count == 2   ? TurnPhases<2>(sample, coefficient, stages)
           : count == 1 ? TurnPhases<1>(sample, coefficient, stages)
                        : sample;
}

} // namespace

void VoPhaser::Process(const VoChannels& input, VoChannels output, const VoSignalGenerator& shape,
                       const Settings& settings) {
    const auto exchange = [&] {
        if (settings != row_.settings)
            Exchange(settings);
    };
    const auto playOld = [&](const VoChannels& in, VoChannels out) {
        before_.Process(in, out, shape.GetWave(before_.settings.wave), phase);
    };
    const auto play = [&](const VoChannels& in, VoChannels out) {
        row_.Process(in, out, shape.GetWave(row_.settings.wave), phase);
        phase.Advance(in.GetLength());
    };
    fade_.Process(input, output, exchange, playOld, play);
}

void VoPhaser::Clear() {
    row_.channels = {};
    fade_.Stop();
}

bool VoPhaser::IsSilent() const {
    const auto isSilent = [](double sample) { return std::abs(sample) <= kVoSilence; };
    return std::ranges::all_of(row_.channels, [&](const Channel& channel) {
        return isSilent(channel.last) && std::ranges::all_of(channel.stages, isSilent);
    });
}

void VoPhaser::Exchange(const Settings& settings) {
    if (!IsSilent()) {
        before_ = row_;
        fade_.Start();
    }
    // Stages that join in start silent.
    for (Channel& channel : row_.channels)
        for (int stage = row_.settings.stages; stage < settings.stages; ++stage)
            channel.stages[static_cast<std::size_t>(stage)] = 0.0;
    row_.settings = settings;
}

VO_WIDE void VoPhaser::Row::Process(const VoChannels& input, VoChannels output, const VoWave& wave,
                                    const VoPhase& begin) {
    const int last = input.GetChannelCount() - 1;
    // Two channels side by side take no longer than one. A channel without a neighbour goes with itself.
    for (int channel = 0; channel <= last; channel += 2) {
        const int neighbour = std::min(channel + 1, last);
        Channel& a = channels[static_cast<std::size_t>(channel)];
        Channel& b = channels[static_cast<std::size_t>(neighbour)];
        std::array<VoSamplePair, kMostStages> stages;
        for (std::size_t i = 0; i < stages.size(); ++i)
            stages[i] = VoSamplePair{a.stages[i], b.stages[i]};
        VoSamplePair turned = {a.last, b.last};
        constexpr double kLoudest = 1000.0; // far above any sound
        const VoSamplePair fullFeedback = {settings.feedback, settings.feedback};
        VoSamplePair feedback = fullFeedback;
        const double lowest = settings.lowest, halfRange = 0.5 * (settings.highest - settings.lowest);
        VoPhase now = begin;
        double waves[2][kVoPartFrames];
        for (int done = 0; done < input.GetLength(); done += kVoPartFrames) {
            const int frames = std::min(input.GetLength() - done, kVoPartFrames);
            now.Read(wave, channel * settings.phaseDifference, waves[0], frames);
            now.Read(wave, neighbour * settings.phaseDifference, waves[1], frames);
            now.Advance(frames);
            // How the stages turn the phases.
            for (double* const coefficients : waves)
                for (int i = 0; i < frames; ++i) {
                    const double corner = lowest + (coefficients[i] + 1.0) * halfRange;
                    coefficients[i] = (1.0 - corner) / (1.0 + corner);
                }
            const float* const inA = input[channel] + done;
            const float* const inB = input[neighbour] + done;
            float* const outA = output[channel] + done;
            float* const outB = output[neighbour] + done;
            for (int i = 0; i < frames; ++i) {
                const VoSamplePair dry = VoLoadPair(inA + i, inB + i) + double{kVoInaudible};
                const VoSamplePair sample = dry + feedback * turned;
                // With nearly full feedback, a wave that jumps would make the sound louder and louder.
                const auto isLoud = (turned > kLoudest) | (turned < -kLoudest);
                feedback = isLoud ? VoSamplePair{} : fullFeedback;
                turned = TurnPhases(sample, VoSamplePair{waves[0][i], waves[1][i]}, stages.data(),
                                    settings.stages);
                const VoSamplePair mixed = dry * (1.0 - settings.depth) + turned * settings.depth;
                VoStorePair(mixed, outA + i, outB + i);
            }
        }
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
