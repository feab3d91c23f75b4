/*
 * Varies the pitch by reading each channel from a delay line whose delay follows a wave. SetFormat
 * must come first, as it sets up the delays for the channel count. When settings change while
 * sound is in the delay, Process copies the current reader to previous_ and crossfades between the
 * two.
 */
#include "plugins/effects/vibrato/vibrato.h"

#include "audio/dsp/for_each_block.h"

void VoVibrato::SetFormat(int channelCount, int sampleRate) {
    // Both delays are prepared completely before they replace the members, so an exception in
    // between leaves the old ones intact.
    VoModulatedDelay currentDelay, previousDelay;
    currentDelay.SetChannelCount(channelCount);
    previousDelay.SetChannelCount(channelCount);
    current_.delay = std::move(currentDelay);
    previous_.delay = std::move(previousDelay);
    crossfade_ = VoCrossfade(sampleRate);
}

void VoVibrato::Process(const VoChannels& input, VoChannels output, const Settings& settings) {
    const auto applyChanges = [&] {
        if (settings == current_.settings)
            return;
        // An empty delay has nothing to fade out, so new settings then apply at once.
        if (!current_.delay.IsSilent(0.0f)) {
            previous_.settings = current_.settings;
            // Must happen before the new phase step is set below, so that the old reader goes on
            // at the old rate.
            previous_.phase = current_.phase;
            previous_.delay.CopyStateFrom(current_.delay);
            crossfade_.StartImmediately();
        }
        current_.settings = settings;
        current_.phase.SetPhaseStep(settings.phaseStep);
    };
    const auto processOld = [&](const VoChannels& in, VoChannels out) { previous_.Process(in, out); };
    const auto processNew = [&](const VoChannels& in, VoChannels out) { current_.Process(in, out); };
    crossfade_.Process(input, output, applyChanges, processOld, processNew);
}

// Leaves the stored settings alone, so the next Process still notices a change.
void VoVibrato::Skip(int frames, const Settings& settings) {
    current_.phase.SetPhaseStep(settings.phaseStep);
    current_.phase.Advance(frames);
}

void VoVibrato::DelayReader::Process(const VoChannels& input, VoChannels output) {
    constexpr double kMeanDelay = 4 + kMaxDepth; // frames; at the maximum depth, the delay falls to 4
    // The phase offset of a channel is its index times the phase difference. If the phase difference is
    // negative, shift all offsets by the same amount, so that none of them is negative.
    const int first = settings.phaseDifference < 0.0 ? -kVoMaxChannels : 0;
    VoForEachBlock(input, output, [&](const VoChannels& in, VoChannels out) {
        double delays[kVoMaxBlockFrames];
        for (int channel = 0; channel < in.GetChannelCount(); ++channel) {
            phase.RenderWave(*settings.wave, (first + channel) * settings.phaseDifference, delays,
                             in.GetLength());
            // Turns the wave into delays in frames, in place. Positive wave values shorten the
            // delay, and negative ones lengthen it.
            for (int i = 0; i < in.GetLength(); ++i)
                delays[i] = kMeanDelay - delays[i] * settings.depth;
            delay.Process(channel, in[channel], out[channel], in.GetLength(), delays);
        }
        phase.Advance(in.GetLength());
    });
}
