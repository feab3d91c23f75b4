#include "plugins/effects/phaser/phaser.h"

#include "audio/dsp/two_pole.h"

#include <algorithm>
#include <cmath>
#include <emmintrin.h>

namespace {

/// With nearly full feedback, a wave that jumps would make the sound louder and louder without end.
VoSamplePair LimitFeedback(VoSamplePair samples) {
    constexpr double kLoudest = 1000.0; // far above any sound
    return _mm_max_pd(_mm_min_pd(samples, _mm_set1_pd(kLoudest)), _mm_set1_pd(-kLoudest));
}

} // namespace

void VoPhaser::Set(const Settings& settings) {
    for (Channel& channel : channels_)
        for (int stage = settings_.stages; stage < settings.stages; ++stage)
            channel.stages[static_cast<std::size_t>(stage)] = 0.0;
    settings_ = settings;
}

void VoPhaser::Process(const VoChannels& input, VoChannels output, const VoSignalGenerator& shape,
                       double depth) {
    const Settings settings = settings_;
    const int last = input.GetChannelCount() - 1;
    // Two channels side by side take no longer than one. A channel without a neighbour goes with itself.
    for (int channel = 0; channel <= last; channel += 2) {
        const int neighbour = std::min(channel + 1, last);
        Channel& a = channels_[static_cast<std::size_t>(channel)];
        Channel& b = channels_[static_cast<std::size_t>(neighbour)];
        std::array<VoSamplePair, kMostStages> stages;
        for (std::size_t i = 0; i < stages.size(); ++i)
            stages[i] = VoSamplePair{a.stages[i], b.stages[i]};
        VoSamplePair turned = {a.last, b.last};
        const VoSamplePair ahead = {channel * settings.phaseDifference, neighbour * settings.phaseDifference};
        for (int i = 0; i < input.GetLength(); ++i) {
            const VoSamplePair place = phase.GetAfter(i) + ahead;
            const VoSamplePair wave = {shape.ValueAtPhase(place[0]), shape.ValueAtPhase(place[1])};
            const VoSamplePair corner =
                settings.lowest + (wave + 1.0) * (0.5 * (settings.highest - settings.lowest));
            const VoSamplePair coefficient = (1.0 - corner) / (1.0 + corner);

            const VoSamplePair dry =
                VoSamplePair{input[channel][i], input[neighbour][i]} + double{kVoInaudible};
            turned = dry + settings.feedback * LimitFeedback(turned);
            for (int stage = 0; stage < settings.stages; ++stage) {
                VoSamplePair& state = stages[static_cast<std::size_t>(stage)];
                const VoSamplePair next = state - coefficient * turned;
                state = turned + coefficient * next;
                turned = next;
            }
            const VoSamplePair mixed = dry * (1.0 - depth) + turned * depth;
            output[channel][i] = static_cast<float>(mixed[0]);
            output[neighbour][i] = static_cast<float>(mixed[1]);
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
    phase.Advance(input.GetLength());
}
