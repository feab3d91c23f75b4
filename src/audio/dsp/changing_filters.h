#pragma once

#include "audio/dsp/fade.h"
#include "audio/dsp/filter_chain.h"

/// Filters that may change while sound passes: what comes out then fades from the old ones to the new ones.
/// What begins after silence has the new ones from its first sample. Those that are dragged go on with what sounds; those
/// that jump would thump then, and begin from nothing.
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
    /// A hand that drags already may be faster than `kVoJump`.
    static constexpr double kJumpInDrag = 1.6;

    void Exchange(int channelCount);

    Filters next_;
    Chain chain_, before_;
    VoFade fade_; ///< from `before_` to `chain_`
    int sampleRate_ = 0;
    bool jumps_ = false;              ///< whether those that fade in have jumped
    int drag_ = 0;                    ///< frames in which another change belongs to the same drag
    float last_[kVoMaxChannels] = {}; ///< samples that came out
};

template <class Filter, int kCount>
void VoChangingFilters<Filter, kCount>::Process(VoChannels sound) {
    const auto exchange = [&] {
        if (next_ != chain_.GetFilters())
            Exchange(sound.GetChannelCount());
    };
    const auto play = [&](int begin, int end) {
        VoChannels part = sound.GetPart(begin, end - begin);
        if (fade_.IsOver()) {
            chain_.Process(part);
        } else if (jumps_) {
            chain_.Replace(before_, part, fade_);
        } else {
            const VoLocalBlock<kVoPartFrames> old(part.GetChannelCount(), part.GetLength());
            part.CopyTo(0, part.GetLength(), old, 0);
            before_.Process(old);
            chain_.Process(part);
            fade_.Mix(old, part);
        }
        for (int channel = 0; channel < part.GetChannelCount(); ++channel)
            last_[channel] = part[channel][part.GetLength() - 1];
        drag_ = std::max(drag_ - part.GetLength(), 0);
    };
    fade_.Walk(sound.GetLength(), exchange, play, play);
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
    jumps_ = chain_.HasJumped(before_, drag_ > 0 ? kJumpInDrag : kVoJump);
    bool isSounding = false;
    for (int channel = 0; channel < channelCount; ++channel)
        if (std::abs(last_[channel]) > kVoSilence || !before_.IsSilent(channel)) {
            jumps_ ? chain_.TakeOverSame(before_, channel) : chain_.TakeOver(before_, channel);
            isSounding = true;
        }
    if (!isSounding)
        return;
    drag_ = sampleRate_ / 20;
    if (jumps_)
        fade_.StartSlowly();
    else
        fade_.Start();
}
