/*
 * Widens stereo sound by band-pass filtering both channels and adding their weighted difference to
 * the left channel and subtracting it from the right. An optional second difference comes from a
 * delay line that holds earlier filter output. SetFormat must run before Process, because it
 * allocates that line. Process compares the requested filters and mix with current_; on a change,
 * ApplyNextSettings moves the old band-pass with its state to previous_, and both run side by side
 * until the crossfade ends.
 */
#include "plugins/effects/stereo_expander/stereo_expander.h"

#include <algorithm>
#include <cmath>

namespace {

// A delay depth up to this value counts as off: the delayed difference is then 0, and outside
// crossfades the delay line is left alone.
constexpr float kMinDelayDepth = 1e-20f;

using State = VoFilterState<VoSamplePair>;

// A distance of exactly kVoAbruptChange already counts as abrupt.
bool IsAbruptChange(const VoResonantFilter& filter, const VoResonantFilter& previousFilter) {
    return filter.GetCoefficients().GetDistanceInOctaves(previousFilter.GetCoefficients()) >= kVoAbruptChange;
}

// Translates the state of previousFilter so that filter can continue from it. The coefficients
// convert one channel at a time, so the pair is split and then rejoined in the same order.
State ConvertState(const VoResonantFilter& filter, const VoResonantFilter& previousFilter,
                   const State& state) {
    const auto convertSide = [&](int side) {
        return filter.GetCoefficients().ConvertState(previousFilter.GetCoefficients(),
                                                     VoExtractState(state, side));
    };
    return VoCombineStates(convertSide(0), convertSide(1));
}

double GetWeightedDifference(const VoStereoExpander::Mix& mix, VoSamplePair filtered) {
    return (filtered[0] - filtered[1]) * mix.depth;
}

void WriteWidenedFrame(VoSamplePair sides, double difference, VoChannels& output, int frame) {
    VoStorePair(sides + VoSamplePair{difference, -difference}, output[0] + frame, output[1] + frame);
}

} // namespace

void VoStereoExpander::SetFormat(int sampleRate, int maxDelay) {
    delayLine_.Allocate(2, maxDelay);
    writePosition_ = 0;
    Clear(sampleRate);
}

// Keeps nextFilters_, so the next Process notices that current_ has default filters and applies
// the wanted ones again. previous_ may keep old content, because ApplyNextSettings overwrites it
// before starting a fade. The write position can stay too, since the whole line is cleared.
void VoStereoExpander::Clear(int sampleRate) {
    delayLine_.Clear();
    current_ = {};
    crossfade_ = VoCrossfade(sampleRate);
}

void VoStereoExpander::Process(const VoChannels& input, VoChannels output, const Mix& mix) {
    // Does nothing while filters and mix are unchanged, so it may be called repeatedly.
    const auto applyChanges = [&] {
        if (nextFilters_ != current_.filters || mix != current_.mix)
            ApplyNextSettings(mix);
    };
    const auto processFading = [&](int begin, int end) { ProcessCrossfade(input, output, begin, end); };
    const auto processNew = [&](int begin, int end) { ProcessWithoutCrossfade(input, output, begin, end); };
    crossfade_.ProcessSegments(input.GetLength(), applyChanges, processFading, processNew);
    // Reset filters whose state is infinite or invalid. Otherwise, they would never recover.
    for (BandPass* band : {&current_, &previous_})
        if (!std::isfinite(band->highState.y1[0] + band->highState.y1[1]))
            band->lowState = band->highState = {};
}

void VoStereoExpander::ProcessWithoutCrossfade(const VoChannels& input, VoChannels output, int begin,
                                               int end) {
    // Works on a copy, which must be stored back after the loop. Otherwise, the filters would
    // restart from an old state with the next segment.
    BandPass band = current_;
    const auto widen = [&](auto getDifference) {
        for (int i = begin; i < end; ++i) {
            const VoSamplePair sides = VoLoadPair(input[0] + i, input[1] + i);
            WriteWidenedFrame(sides, getDifference(band.ProcessFrame(sides)), output, i);
        }
    };
    if (band.mix.delayDepth <= kMinDelayDepth)
        widen(
            [depth = band.mix.depth](VoSamplePair filtered) { return (filtered[0] - filtered[1]) * depth; });
    else
        widen([&](VoSamplePair filtered) {
            // Read before writing. If the delay equals the length of the line, the frame to read
            // is the very one that WriteToDelayLine overwrites.
            const double difference =
                GetWeightedDifference(band.mix, filtered) + GetDelayedDifference(band.mix);
            WriteToDelayLine(filtered);
            return difference;
        });
    current_ = band;
}

// The segment must not exceed kVoMaxBlockFrames, the size of the gain buffer.
void VoStereoExpander::ProcessCrossfade(const VoChannels& input, VoChannels output, int begin, int end) {
    const bool isAbrupt = isAbrupt_, isDelayLineNew = previous_.mix.delayDepth <= kMinDelayDepth;
    double previousGains[kVoMaxBlockFrames];
    crossfade_.ComputeOldGains(previousGains, end - begin);
    for (int i = begin; i < end; ++i) {
        const VoSamplePair sides = VoLoadPair(input[0] + i, input[1] + i);
        const double previousGain = previousGains[i - begin], currentGain = 1.0 - previousGain;
        // After an abrupt change, fade in the input of the new filters instead of their output. So the new
        // filters start softly and need no settling time.
        const VoSamplePair filtered = isAbrupt
                                          ? current_.ProcessFrame(sides * (1.0 - previousGain * previousGain))
                                          : current_.ProcessFrame(sides) * currentGain;
        // After an abrupt change, the old gain applies to both input and output, so it is squared
        // in effect and complements the input gain of the new filters. An old gain of 0.5 gives
        // 0.25 for the old filters and 0.75 for the new ones.
        const VoSamplePair previousFiltered =
            previous_.ProcessFrame(isAbrupt ? sides * previousGain : sides) * previousGain;
        const double difference = GetWeightedDifference(current_.mix, filtered) +
                                  GetWeightedDifference(previous_.mix, previousFiltered);
        // The filtered pairs above already contain the fade gains, but the delay line is shared by
        // both mixes, so its two differences must be weighted here.
        const double delayed = GetDelayedDifference(current_.mix) * currentGain +
                               GetDelayedDifference(previous_.mix) * previousGain;
        WriteWidenedFrame(sides, difference + delayed, output, i);
        // If the delay was off before, the line starts empty. The extra gain lets its content
        // begin softly, so that no jump is heard one delay later.
        WriteToDelayLine((filtered + previousFiltered) * (isDelayLineNew ? currentGain : 1.0));
    }
}

// During a crossfade, the delay line counts as audible even if the current delay is off, because
// the previous mix may still read it.
bool VoStereoExpander::IsSilent() const {
    const bool isDelayHeard = current_.mix.delayDepth > kMinDelayDepth || !crossfade_.IsOver();
    return !isDelayHeard || delayLine_.IsSilent(0.0001f);
}

// The delay must be between 1 and the length of the line, as the position is wrapped only once.
// With a length of 5, write position 0 and a delay of 2, the position -2 becomes 3, the frame
// written two frames ago.
double VoStereoExpander::GetDelayedDifference(const Mix& mix) const {
    if (mix.delayDepth <= kMinDelayDepth)
        return 0.0;
    const int readPosition = writePosition_ - mix.delay;
    const int frame = readPosition < 0 ? readPosition + delayLine_.GetLength() : readPosition;
    return (double{delayLine_[0][frame]} - delayLine_[1][frame]) * mix.delayDepth;
}

void VoStereoExpander::WriteToDelayLine(VoSamplePair filtered) {
    VoStorePair(filtered, delayLine_[0] + writePosition_, delayLine_[1] + writePosition_);
    writePosition_ = writePosition_ + 1 < delayLine_.GetLength() ? writePosition_ + 1 : 0;
}

bool VoStereoExpander::BandPass::IsSilent() const {
    return VoExtractState(lowState, 0).IsSilent() && VoExtractState(lowState, 1).IsSilent() &&
           VoExtractState(highState, 0).IsSilent() && VoExtractState(highState, 1).IsSilent();
}

// The order matters: the delay line check needs the old mix, and previous_ must take over the old
// filter states before current_ is reset.
void VoStereoExpander::ApplyNextSettings(const Mix& mix) {
    // Remove outdated sound from the delay line, because nothing is written to it while the delay is off.
    if (current_.mix.delayDepth <= kMinDelayDepth)
        delayLine_.Clear();
    previous_ = current_;
    current_ = {.filters = nextFilters_, .mix = mix, .lowState = {}, .highState = {}};
    // Without sound there is nothing to fade, so the new filters just start from zero states.
    if (previous_.IsSilent() && IsSilent())
        return;
    isAbrupt_ = IsAbruptChange(nextFilters_.lowPass, previous_.filters.lowPass) ||
                IsAbruptChange(nextFilters_.highPass, previous_.filters.highPass);
    // The new filters keep their zero states here, because ProcessCrossfade fades in their input.
    // One abruptly changed filter is enough to treat both this way.
    if (isAbrupt_)
        return crossfade_.StartLongFade();
    // After a small change, the new filters continue from the converted old states, so they need
    // no settling time and the normal fade is enough.
    current_.lowState = ConvertState(nextFilters_.lowPass, previous_.filters.lowPass, previous_.lowState);
    current_.highState = ConvertState(nextFilters_.highPass, previous_.filters.highPass, previous_.highState);
    crossfade_.Start();
}
