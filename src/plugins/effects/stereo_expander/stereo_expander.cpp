#include "plugins/effects/stereo_expander/stereo_expander.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kNoDelay = 1e-20f;

using State = VoTwoPoleState<VoSamplePair>;

State TakeOver(const VoResonantFilter& filter, const VoResonantFilter& other, const State& state) {
    const auto takeOver = [&](int side) {
        return filter.GetRecursion().TakeOver(other.GetRecursion(), VoSplit(state, side));
    };
    return VoJoin(takeOver(0), takeOver(1));
}

void Widen(VoSamplePair sides, double difference, VoChannels& output, int frame) {
    VoStorePair(sides + VoSamplePair{difference, -difference}, output[0] + frame, output[1] + frame);
}

} // namespace

void VoStereoExpander::SetLongestDelay(int frames) {
    line_.Allocate(2, frames);
    line_.Clear();
    position_ = 0;
    band_.mix.delayDepth = before_.mix.delayDepth = 0.0f;
}

void VoStereoExpander::SetFilters(const Filters& filters) {
    isChanged_ |= filters != next_;
    next_ = filters;
}

void VoStereoExpander::Process(const VoChannels& input, VoChannels output, const Mix& mix) {
    if (fade_.GetLeft() == 0 && (isChanged_ || mix != band_.mix))
        Exchange(mix);
    const int faded = fade_.GetLeft() > 0 ? Fade(input, output) : 0;

    Band band = band_;
    const auto widen = [&](auto getDifference) {
        for (int i = faded; i < input.GetLength(); ++i) {
            const VoSamplePair sides = VoLoadPair(input[0] + i, input[1] + i);
            Widen(sides, getDifference(band.Next(sides)), output, i);
        }
    };
    if (band.mix.delayDepth <= kNoDelay)
        widen([depth = band.mix.depth](VoSamplePair heard) { return (heard[0] - heard[1]) * depth; });
    else
        widen([&](VoSamplePair heard) {
            const double difference = GetDifference(band.mix, heard);
            Remember(heard);
            return difference;
        });
    // What is no number would stay in the filters for ever.
    const bool isNumber = std::isfinite(band.highState.y1[0] + band.highState.y1[1]);
    band_.lowState = isNumber ? band.lowState : State();
    band_.highState = isNumber ? band.highState : State();
}

int VoStereoExpander::Fade(const VoChannels& input, VoChannels output) {
    const int frames = std::min(fade_.GetLeft(), input.GetLength());
    const bool isLineNew = before_.mix.delayDepth <= kNoDelay;
    for (int i = 0; i < frames; ++i) {
        const VoSamplePair sides = VoLoadPair(input[0] + i, input[1] + i);
        const VoSamplePair heard = band_.Next(sides), before = before_.Next(sides);
        const double share = fade_.GetOldShare(i);
        Widen(sides, std::lerp(GetDifference(band_.mix, heard), GetDifference(before_.mix, before), share),
              output, i);
        Remember((heard + (before - heard) * share) * (isLineNew ? 1.0 - share : 1.0));
    }
    fade_.Advance(frames);
    return frames;
}

double VoStereoExpander::GetDifference(const Mix& mix, VoSamplePair heard) const {
    double difference = (heard[0] - heard[1]) * mix.depth;
    if (mix.delayDepth > kNoDelay) {
        const int place = position_ - mix.delay;
        const int frame = place < 0 ? place + line_.GetLength() : place;
        difference += (double{line_[0][frame]} - line_[1][frame]) * mix.delayDepth;
    }
    return difference;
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
    isChanged_ = false;
    if (before_.IsSilent() && IsSilent())
        return;
    band_.lowState = TakeOver(next_.lowPass, before_.filters.lowPass, before_.lowState);
    band_.highState = TakeOver(next_.highPass, before_.filters.highPass, before_.highState);
    fade_.Start();
}
