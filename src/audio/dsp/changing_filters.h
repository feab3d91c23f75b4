#pragma once

#include "audio/dsp/fade.h"
#include "audio/dsp/filter_chain.h"

/// Filters that may change while sound passes: what comes out then fades from the old ones to the new ones.
/// What begins after silence has the new ones from its first sample.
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
    void Exchange(int channelCount);

    Filters next_;
    Chain chain_, before_;
    VoFade fade_; ///< from `before_` to `chain_`
    int sampleRate_ = 0;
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
    };
    fade_.Process(sound, sound, exchange, playOld, play);
}

template <class Filter, int kCount>
void VoChangingFilters<Filter, kCount>::Clear(int sampleRate) {
    chain_ = Chain(next_);
    fade_ = VoFade(sampleRate);
    sampleRate_ = sampleRate;
    std::fill(std::begin(last_), std::end(last_), 0.0f);
}

template <class Filter, int kCount>
void VoChangingFilters<Filter, kCount>::Exchange(int channelCount) {
    before_ = chain_;
    chain_ = Chain(next_);
    for (int channel = 0; channel < channelCount; ++channel)
        if (std::abs(last_[channel]) > kVoSilence || !before_.IsSilent(channel)) {
            chain_.TakeOver(before_, channel);
            fade_.Start(chain_.GetRinging(before_, sampleRate_ / 10));
        }
}
