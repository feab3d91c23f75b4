#pragma once

#include "audio/dsp/fade.h"
#include "audio/dsp/filter_chain.h"
#include "audio/dsp/local_block.h"

/// Filters that may change while sound passes: what comes out then fades from the old ones to the new ones.
/// What begins after silence has the new ones from its first sample.
template <class Filter, int kCount>
class VoChangingFilters {
public:
    using Chain = VoFilterChain<Filter, kCount>;
    using Filters = typename Chain::Filters;

    /// Takes effect with the next block, or once an earlier change has faded in.
    void Set(const Filters& filters);
    void Process(VoChannels sound);
    /// Forgets what rings in the filters.
    void Clear();
    /// Whether all sound passes as it is.
    bool IsEmpty() const { return !isChanged_ && fade_.GetLeft() == 0 && chain_.IsEmpty(); }

private:
    static constexpr int kLongestPart = 256; ///< frames that fade at once

    void Exchange(int channelCount);
    void Fade(VoChannels sound);

    Filters next_;
    bool isChanged_ = false; ///< whether `next_` isn't heard yet
    Chain chain_, before_;
    VoFade fade_;                     ///< from `before_` to `chain_`
    float last_[kVoMaxChannels] = {}; ///< samples that came out
};

template <class Filter, int kCount>
void VoChangingFilters<Filter, kCount>::Set(const Filters& filters) {
    if (filters == next_)
        return;
    next_ = filters;
    isChanged_ = true;
}

template <class Filter, int kCount>
void VoChangingFilters<Filter, kCount>::Process(VoChannels sound) {
    if (isChanged_ && fade_.GetLeft() == 0)
        Exchange(sound.GetChannelCount());
    if (fade_.GetLeft() == 0)
        chain_.Process(sound);
    else
        Fade(sound);
    for (int channel = 0; channel < sound.GetChannelCount(); ++channel)
        last_[channel] = sound[channel][sound.GetLength() - 1];
}

template <class Filter, int kCount>
void VoChangingFilters<Filter, kCount>::Clear() {
    chain_ = Chain(next_);
    isChanged_ = false;
    fade_.Stop();
    std::fill(std::begin(last_), std::end(last_), 0.0f);
}

template <class Filter, int kCount>
void VoChangingFilters<Filter, kCount>::Exchange(int channelCount) {
    before_ = chain_;
    chain_ = Chain(next_);
    isChanged_ = false;
    for (int channel = 0; channel < channelCount; ++channel)
        if (std::abs(last_[channel]) > kVoSilence || !before_.IsSilent(channel)) {
            chain_.TakeOver(before_, channel, last_[channel]);
            fade_.Start();
        }
}

template <class Filter, int kCount>
void VoChangingFilters<Filter, kCount>::Fade(VoChannels sound) {
    int done = 0;
    while (fade_.GetLeft() > 0 && done < sound.GetLength()) {
        VoChannels now = sound.GetPart(done, std::min(fade_.GetLeft(), kLongestPart));
        const int frames = now.GetLength();
        VoLocalBlock<kLongestPart> old(now.GetChannelCount(), frames);
        now.CopyTo(0, frames, old, 0);
        before_.Process(old);
        chain_.Process(now);
        fade_.Mix(old, now);
        done += frames;
    }
    chain_.Process(sound.GetPart(done, sound.GetLength() - done));
}
