#include "plugins/effects/stereo_expander/stereo_expander.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kNoDelay = 1e-20f;

using State = VoTwoPoleState<VoSamplePair>;

bool Jumps(const VoResonantFilter& filter, const VoResonantFilter& other) {
    return filter.GetRecursion().GetDistance(other.GetRecursion()) >= kVoJump;
}

State TakeOver(const VoResonantFilter& filter, const VoResonantFilter& other, const State& state) {
    const auto takeOver = [&](int side) {
        return filter.GetRecursion().TakeOver(other.GetRecursion(), VoSplit(state, side));
    };
    return VoJoin(takeOver(0), takeOver(1));
}

double GetDifference(const VoStereoExpander::Mix& mix, VoSamplePair heard) {
    return (heard[0] - heard[1]) * mix.depth;
}

void Widen(VoSamplePair sides, double difference, VoChannels& output, int frame) {
    VoStorePair(sides + VoSamplePair{difference, -difference}, output[0] + frame, output[1] + frame);
}

} // namespace

void VoStereoExpander::SetFormat(int sampleRate, int longestDelay) {
    line_.Allocate(2, longestDelay);
    position_ = 0;
    Clear(sampleRate);
}

void VoStereoExpander::Clear(int sampleRate) {
    line_.Clear();
    band_ = {};
    fade_ = VoFade(sampleRate);
}

void VoStereoExpander::Process(const VoChannels& input, VoChannels output, const Mix& mix) {
    const auto exchange = [&] {
        if (next_ != band_.filters || mix != band_.mix)
            Exchange(mix);
    };
    const auto fade = [&](int begin, int end) { Fade(input, output, begin, end); };
    const auto play = [&](int begin, int end) { Play(input, output, begin, end); };
    fade_.Walk(input.GetLength(), exchange, fade, play);
    // What is no number would stay in the filters for ever.
    for (Band* band : {&band_, &before_})
        if (!std::isfinite(band->highState.y1[0] + band->highState.y1[1]))
            band->lowState = band->highState = {};
}

void VoStereoExpander::Play(const VoChannels& input, VoChannels output, int begin, int end) {
    Band band = band_;
    const auto widen = [&](auto getDifference) {
        for (int i = begin; i < end; ++i) {
            const VoSamplePair sides = VoLoadPair(input[0] + i, input[1] + i);
            Widen(sides, getDifference(band.Next(sides)), output, i);
        }
    };
    if (band.mix.delayDepth <= kNoDelay)
        widen([depth = band.mix.depth](VoSamplePair heard) { return (heard[0] - heard[1]) * depth; });
    else
        widen([&](VoSamplePair heard) {
            const double difference = GetDifference(band.mix, heard) + GetDelayed(band.mix);
            Remember(heard);
            return difference;
        });
    band_ = band;
}

void VoStereoExpander::Fade(const VoChannels& input, VoChannels output, int begin, int end) {
    const bool jumps = jumps_, isLineNew = before_.mix.delayDepth <= kNoDelay;
    double shares[kVoPartFrames];
    fade_.GetOldShares(shares, end - begin);
    for (int i = begin; i < end; ++i) {
        const VoSamplePair sides = VoLoadPair(input[0] + i, input[1] + i);
        const double share = shares[i - begin], rest = 1.0 - share;
        // What jumps is led over where it enters the filters: neither are struck, so nothing has to settle.
        const VoSamplePair heard =
            jumps ? band_.Next(sides * (1.0 - share * share)) : band_.Next(sides) * rest;
        const VoSamplePair before = before_.Next(jumps ? sides * share : sides) * share;
        const double difference = GetDifference(band_.mix, heard) + GetDifference(before_.mix, before);
        const double delayed = GetDelayed(band_.mix) * rest + GetDelayed(before_.mix) * share;
        Widen(sides, difference + delayed, output, i);
        Remember((heard + before) * (isLineNew ? rest : 1.0));
    }
}

bool VoStereoExpander::IsSilent() const {
    const bool isDelayHeard = band_.mix.delayDepth > kNoDelay || !fade_.IsOver();
    return !isDelayHeard || line_.IsSilent(0.0001f);
}

double VoStereoExpander::GetDelayed(const Mix& mix) const {
    if (mix.delayDepth <= kNoDelay)
        return 0.0;
    const int place = position_ - mix.delay;
    const int frame = place < 0 ? place + line_.GetLength() : place;
    return (double{line_[0][frame]} - line_[1][frame]) * mix.delayDepth;
}

void VoStereoExpander::Remember(VoSamplePair heard) {
    VoStorePair(heard, line_[0] + position_, line_[1] + position_);
    position_ = position_ + 1 < line_.GetLength() ? position_ + 1 : 0;
}

bool VoStereoExpander::Band::IsSilent() const {
    return VoSplit(lowState, 0).IsSilent() && VoSplit(lowState, 1).IsSilent() &&
           VoSplit(highState, 0).IsSilent() && VoSplit(highState, 1).IsSilent();
}

void VoStereoExpander::Exchange(const Mix& mix) {
    // What was heard before there was a delay has no place in it.
    if (band_.mix.delayDepth <= kNoDelay)
        line_.Clear();
    before_ = band_;
    band_ = {.filters = next_, .mix = mix, .lowState = {}, .highState = {}};
    if (before_.IsSilent() && IsSilent())
        return;
    jumps_ = Jumps(next_.lowPass, before_.filters.lowPass) || Jumps(next_.highPass, before_.filters.highPass);
    if (jumps_)
        return fade_.StartSlowly();
    band_.lowState = TakeOver(next_.lowPass, before_.filters.lowPass, before_.lowState);
    band_.highState = TakeOver(next_.highPass, before_.filters.highPass, before_.highState);
    fade_.Start();
}
