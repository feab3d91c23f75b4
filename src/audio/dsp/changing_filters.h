#pragma once

#include "audio/dsp/fade.h"
#include "audio/dsp/filter_chain.h"

/// Filters that may change while sound passes: what comes out then fades from the old ones to the new ones.
/// What begins after silence has the new ones from its first sample. Those that are dragged are heard at once; those that
/// jump settle first, or they would thump.
template <class Filter, int kCount>
class VoChangingFilters {
public:
    using Chain = VoFilterChain<Filter, kCount>;
    using Filters = typename Chain::Filters;

    /// Takes effect with the next block, or once an earlier change has faded in.
    void Set(const Filters& filters) { next_ = filters; }
    void Process(VoChannels sound);
    /// Goes on from silence, at that rate.
    void Clear(int sampleRate);
    /// Whether all sound passes as it is.
    bool IsEmpty() const { return fade_.IsOver() && chain_.IsEmpty() && next_ == chain_.GetFilters(); }

private:
    /// From so many octaves on, a filter jumps and isn't just dragged. A hand that drags already may be faster.
    static constexpr double kJump = 0.7, kJumpInDrag = 1.6;

    void Exchange(int channelCount);

    Filters next_;
    Chain chain_, before_;
    VoFade fade_; ///< from `before_` to `chain_`
    int sampleRate_ = 0;
    int drag_ = 0;                    ///< frames in which another change belongs to the same drag
    float last_[kVoMaxChannels] = {}; ///< samples that came out
};

template <class Filter, int kCount>
void VoChangingFilters<Filter, kCount>::Process(VoChannels sound) {
    const auto exchange = [&] {
        if (next_ != chain_.GetFilters())
            Exchange(sound.GetChannelCount());
    };
    const auto playOld = [&](const VoChannels& in, VoChannels out) {
        in.CopyTo(0, in.GetLength(), out, 0);
        before_.Process(out);
    };
    const auto play = [&](const VoChannels&, VoChannels out) {
        chain_.Process(out);
        for (int channel = 0; channel < out.GetChannelCount(); ++channel)
            last_[channel] = out[channel][out.GetLength() - 1];
        drag_ = std::max(drag_ - out.GetLength(), 0);
    };
    fade_.Process(sound, sound, exchange, playOld, play);
}

template <class Filter, int kCount>
void VoChangingFilters<Filter, kCount>::Clear(int sampleRate) {
    chain_ = Chain(next_);
    fade_ = VoFade(sampleRate);
    sampleRate_ = sampleRate;
    drag_ = 0;
    std::fill(std::begin(last_), std::end(last_), 0.0f);
}

template <class Filter, int kCount>
void VoChangingFilters<Filter, kCount>::Exchange(int channelCount) {
    before_ = chain_;
    chain_ = Chain(next_);
    const auto jumps = chain_.FindJumps(before_, drag_ > 0 ? kJumpInDrag : kJump);
    bool isSounding = false;
    for (int channel = 0; channel < channelCount; ++channel)
        if (std::abs(last_[channel]) > kVoSilence || !before_.IsSilent(channel)) {
            chain_.TakeOver(before_, channel, jumps);
            isSounding = true;
        }
    if (!isSounding)
        return;
    drag_ = sampleRate_ / 5;
    if (jumps.any())
        fade_.Start(chain_.GetSettling(sampleRate_ / 10), sampleRate_ / 50);
    else
        fade_.Start();
}
