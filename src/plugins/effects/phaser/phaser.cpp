#include "plugins/effects/phaser/phaser.h"

#include "audio/dsp/filter_coefficients.h"
#include "audio/dsp/for_each_block.h"
#include "core/simd.h"

#include <algorithm>
#include <cmath>

namespace {

/// Converts values of the wave to coefficients of the all-pass stages. This function isn't inlined, because
/// it would take registers from the loop that uses the coefficients.
[[gnu::noinline]] VO_VECTORIZED void
ConvertWavesToCoefficients(double* waves, int frames, double minCornerFrequency, double maxCornerFrequency) {
    const double halfRange = 0.5 * (maxCornerFrequency - minCornerFrequency);
    for (int i = 0; i < frames; ++i) {
        const double corner = minCornerFrequency + (waves[i] + 1.0) * halfRange;
        waves[i] = (1.0 - corner) / (1.0 + corner);
    }
}

/// Processes a sample with all stages, in groups of three. The output of a group is the sum of two terms: its
/// output for a silent input, and the contribution of the actual input. The CPU can compute the first term
/// while the previous group is still being processed.
template <std::size_t kStageCount>
VO_ALWAYS_INLINE inline VoSamplePair ProcessAllPassStages(VoSamplePair sample, VoSamplePair coefficient,
                                                          std::array<VoSamplePair, kStageCount>& stages) {
    const VoSamplePair squared = coefficient * coefficient, stateGain = 1.0 - squared;
    const VoSamplePair inputGains[] = {{1.0, 1.0}, -coefficient, squared, -coefficient * squared};
    for (std::size_t first = 0; first < kStageCount; first += 3) {
        const std::size_t count = std::min<std::size_t>(3, kStageCount - first);
        VoSamplePair outputForSilence = stages[first];
        stages[first] = coefficient * outputForSilence;
        for (std::size_t i = 1; i < count; ++i) {
            const VoSamplePair nextOutputForSilence = stages[first + i] - coefficient * outputForSilence;
            stages[first + i] = outputForSilence + coefficient * nextOutputForSilence;
            outputForSilence = nextOutputForSilence;
        }
        const VoSamplePair input = sample;
        sample = outputForSilence + inputGains[count] * input;
        for (std::size_t i = 0; i < count; ++i)
            stages[first + i] += stateGain * inputGains[i] * input;
    }
    return sample;
}

} // namespace

void VoPhaser::Process(const VoChannels& input, VoChannels output, const Settings& settings) {
    const auto applyChanges = [&] {
        if (settings != current_.settings)
            ApplySettings(settings);
    };
    const auto processOld = [&](const VoChannels& in, VoChannels out) { previous_.Process(in, out, phase); };
    const auto processNew = [&](const VoChannels& in, VoChannels out) {
        current_.Process(in, out, phase);
        phase.Advance(in.GetLength());
    };
    crossfade_.Process(input, output, applyChanges, processOld, processNew);
}

void VoPhaser::Clear(int sampleRate) {
    current_.channels = {};
    crossfade_ = VoCrossfade(sampleRate);
}

bool VoPhaser::IsSilent() const {
    const auto isSilent = [](double sample) { return std::abs(sample) <= kVoSilenceThreshold; };
    return std::ranges::all_of(current_.channels, [&](const ChannelState& channel) {
        return isSilent(channel.lastOutput) && std::ranges::all_of(channel.stages, isSilent);
    });
}

void VoPhaser::ApplySettings(Settings settings) {
    if (!IsSilent()) {
        previous_ = current_;
        crossfade_.Start();
        // A large jump of the feedback excites a resonance, which rings for a long time if the feedback is
        // nearly 1. So increase the feedback in small steps, each with its own crossfade.
        constexpr double kMaxFeedbackIncrease = 0.05;
        settings.feedback = std::min(settings.feedback, current_.settings.feedback + kMaxFeedbackIncrease);
    }
    // Additional stages start silent.
    for (ChannelState& channel : current_.channels)
        for (int stage = current_.settings.stageCount; stage < settings.stageCount; ++stage)
            channel.stages[stage] = 0.0;
    current_.settings = settings;
}

template <int kStageCount>
void VoPhaser::AllPassChain::Process(const VoChannels& input, VoChannels output,
                                     const VoOscillatorPhase& startPhase) {
    // Each number of stages has its own version of the loop, so that the compiler can keep the stages in
    // registers.
    if constexpr (kStageCount > 0)
        if (settings.stageCount < kStageCount)
            return Process<kStageCount - 1>(input, output, startPhase);
    const int lastChannel = input.GetChannelCount() - 1;
    // Process two channels at once, because SIMD instructions need no more time for two channels than for
    // one. A channel without a neighbor is processed twice.
    for (int channel = 0; channel <= lastChannel; channel += 2) {
        const int neighbor = std::min(channel + 1, lastChannel);
        ChannelState& a = channels[channel];
        ChannelState& b = channels[neighbor];
        std::array<VoSamplePair, kStageCount> stages;
        for (std::size_t i = 0; i < stages.size(); ++i)
            stages[i] = VoSamplePair{a.stages[i], b.stages[i]};
        VoSamplePair shifted = {a.lastOutput, b.lastOutput};
        constexpr double kMaxLevel = 1000.0; // far above any real sound
        const VoSamplePair fullFeedback = {settings.feedback, settings.feedback};
        VoSamplePair feedback = fullFeedback;
        const double depth = settings.depth;
        VoOscillatorPhase blockPhase = startPhase;
        VoForEachBlock(input.GetLength(), [&](int begin, int frames) VO_ALWAYS_INLINE {
            double coefficients[2][kVoMaxBlockFrames];
            blockPhase.RenderWave(*settings.wave, channel * settings.phaseDifference, coefficients[0],
                                  frames);
            blockPhase.RenderWave(*settings.wave, neighbor * settings.phaseDifference, coefficients[1],
                                  frames);
            for (double* const waves : coefficients)
                ConvertWavesToCoefficients(waves, frames, settings.minCornerFrequency,
                                           settings.maxCornerFrequency);
            blockPhase.Advance(frames);
            const float* const inA = input[channel] + begin;
            const float* const inB = input[neighbor] + begin;
            float* const outA = output[channel] + begin;
            float* const outB = output[neighbor] + begin;
            for (int i = 0; i < frames; ++i) {
                const VoSamplePair dry = VoLoadPair(inA + i, inB + i) + double{kVoAntiDenormal};
                const VoSamplePair sample = dry + feedback * shifted;
                // If the wave jumps while the feedback is nearly 1, the sound could get louder and louder. So
                // interrupt the feedback above `kMaxLevel`.
                const auto isLoud = shifted * shifted > kMaxLevel * kMaxLevel;
                shifted = ProcessAllPassStages(sample, VoSamplePair{coefficients[0][i], coefficients[1][i]},
                                               stages);
                feedback = isLoud ? VoSamplePair{} : fullFeedback;
                VoStorePair(dry * (1.0 - depth) + shifted * depth, outA + i, outB + i);
            }
        });
        for (std::size_t i = 0; i < stages.size(); ++i) {
            a.stages[i] = stages[i][0];
            b.stages[i] = stages[i][1];
        }
        a.lastOutput = shifted[0];
        b.lastOutput = shifted[1];
        // Reset a channel with infinite or invalid values, because the feedback would keep them forever.
        for (ChannelState* state : {&a, &b})
            if (!std::isfinite(state->lastOutput))
                *state = {};
    }
}
