#include "plugins/effects/phaser/phaser.h"

#include "audio/dsp/two_pole.h"
#include "core/wide.h"

#include <algorithm>
#include <cmath>
#include <emmintrin.h>

namespace {

/// With nearly full feedback, a wave that jumps would make the sound louder and louder without end.
VoSamplePair LimitFeedback(VoSamplePair samples) {
    constexpr double kLoudest = 1000.0; // far above any sound
    return _mm_max_pd(_mm_min_pd(samples, _mm_set1_pd(kLoudest)), _mm_set1_pd(-kLoudest));
}

/// Sends a sample through the stages. Two at once take no longer than one, which is all that the next sample
/// waits for.
VoSamplePair TurnPhases(VoSamplePair sample, VoSamplePair coefficient, VoSamplePair* stages, int count) {
    const VoSamplePair square = coefficient * coefficient;
    for (; count >= 2; count -= 2, stages += 2) {
        const VoSamplePair between = stages[0] - coefficient * sample;
        const VoSamplePair next = (stages[1] - coefficient * stages[0]) + square * sample;
        stages[0] = sample + coefficient * between;
        stages[1] = between + coefficient * next;
        sample = next;
    }
    if (count == 0)
        return sample;
    const VoSamplePair next = stages[0] - coefficient * sample;
    stages[0] = sample + coefficient * next;
    return next;
}

} // namespace

void VoPhaser::Process(const VoChannels& input, VoChannels output, const VoSignalGenerator& shape,
                       const Settings& settings) {
    const auto exchange = [&] {
        if (settings != row_.settings)
            Exchange(settings);
    };
    const auto playOld = [&](const VoChannels& in, VoChannels out) {
        before_.Process(in, out, shape, phase);
    };
    const auto play = [&](const VoChannels& in, VoChannels out) {
        row_.Process(in, out, shape, phase);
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

VO_WIDE void VoPhaser::Row::Process(const VoChannels& input, VoChannels output,
                                    const VoSignalGenerator& shape, const VoPhase& begin) {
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
        VoPhase now = begin;
        constexpr int kPart = 64;
        double waves[2][kPart];
        for (int done = 0; done < input.GetLength(); done += kPart) {
            const int frames = std::min(input.GetLength() - done, kPart);
            now.Read(shape, channel * settings.phaseDifference, waves[0], frames);
            now.Read(shape, neighbour * settings.phaseDifference, waves[1], frames);
            now.Advance(frames);
            const float* const inA = input[channel] + done;
            const float* const inB = input[neighbour] + done;
            float* const outA = output[channel] + done;
            float* const outB = output[neighbour] + done;
            for (int i = 0; i < frames; ++i) {
                const VoSamplePair wave = {waves[0][i], waves[1][i]};
                const VoSamplePair corner =
                    settings.lowest + (wave + 1.0) * (0.5 * (settings.highest - settings.lowest));
                const VoSamplePair dry = VoLoadPair(inA + i, inB + i) + double{kVoInaudible};
                turned = TurnPhases(dry + settings.feedback * LimitFeedback(turned),
                                    (1.0 - corner) / (1.0 + corner), stages.data(), settings.stages);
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
