#pragma once

#include "audio/dsp/crossfade.h"
#include "audio/dsp/filter_chain.h"

/// A filter chain whose filters may change during playback. The output then crossfades from the old filters
/// to the new ones. After silence, the new filters apply from the first sample.
///
/// While the user drags a filter, its settings change gradually. The new filters then continue with the
/// filter states of the old ones. After an abrupt change, these states would cause a thump, so the changed
/// filters start with an empty state.
template <class Filter, int kCount>
class VoCrossfadingFilterChain {
public:
    using Chain = VoFilterChain<Filter, kCount>;
    using Filters = typename Chain::Filters;

    /// Sets the filters for the next block. If a crossfade is still running, the new filters apply when it
    /// has ended.
    void SetFilters(const Filters& filters) { pendingFilters_ = filters; }
    void Process(VoChannels sound);
    /// Clears all filter states and sets the sample rate, in Hz.
    void Reset(int sampleRate);
    /// Returns whether `Process` leaves all sound unchanged, because there are no filters.
    bool IsEmpty() const {
        return crossfade_.IsOver() && chain_.IsEmpty() && pendingFilters_ == chain_.GetFilters();
    }

private:
    /// The smallest change that counts as abrupt while the user drags a filter, in octaves. It is larger than
    /// the usual limit, `kVoAbruptChange`, because the user may drag quickly.
    static constexpr double kAbruptChangeInDrag = 1.6;

    void ApplyPendingFilters(int channelCount);

    Filters pendingFilters_;
    Chain chain_, previousChain_;
    VoCrossfade crossfade_; ///< from `previousChain_` to `chain_`
    int sampleRate_ = 0;
    bool isAbrupt_ = false;                 ///< whether the latest change of the filters was abrupt
    int remainingDragFrames_ = 0;           ///< frames until the user's drag counts as finished
    float lastOutput_[kVoMaxChannels] = {}; ///< latest output of each channel, to detect silence
};

template <class Filter, int kCount>
void VoCrossfadingFilterChain<Filter, kCount>::Process(VoChannels sound) {
    const auto applyChanges = [&] {
        if (pendingFilters_ != chain_.GetFilters())
            ApplyPendingFilters(sound.GetChannelCount());
    };
    const auto processSegment = [&](int begin, int end) {
        VoChannels block = sound.GetBlock(begin, end - begin);
        if (crossfade_.IsOver()) {
            chain_.Process(block);
        } else if (isAbrupt_) {
            chain_.CrossfadeFrom(previousChain_, block, crossfade_);
        } else {
            const VoLocalBlock<kVoMaxBlockFrames> oldSound(block.GetChannelCount(), block.GetLength());
            block.CopyTo(0, block.GetLength(), oldSound, 0);
            previousChain_.Process(oldSound);
            chain_.Process(block);
            crossfade_.Mix(oldSound, block);
        }
        for (int channel = 0; channel < block.GetChannelCount(); ++channel)
            lastOutput_[channel] = block[channel][block.GetLength() - 1];
        remainingDragFrames_ = std::max(remainingDragFrames_ - block.GetLength(), 0);
    };
    crossfade_.ProcessSegments(sound.GetLength(), applyChanges, processSegment, processSegment);
}

template <class Filter, int kCount>
void VoCrossfadingFilterChain<Filter, kCount>::Reset(int sampleRate) {
    chain_ = Chain(pendingFilters_);
    crossfade_ = VoCrossfade(sampleRate);
    sampleRate_ = sampleRate;
    remainingDragFrames_ = 0;
    std::fill(std::begin(lastOutput_), std::end(lastOutput_), 0.0f);
}

template <class Filter, int kCount>
void VoCrossfadingFilterChain<Filter, kCount>::ApplyPendingFilters(int channelCount) {
    previousChain_ = chain_;
    chain_ = Chain(pendingFilters_);
    isAbrupt_ = chain_.HasChangedAbruptly(previousChain_,
                                          remainingDragFrames_ > 0 ? kAbruptChangeInDrag : kVoAbruptChange);
    bool isAudible = false;
    for (int channel = 0; channel < channelCount; ++channel)
        if (std::abs(lastOutput_[channel]) > kVoSilenceThreshold || !previousChain_.IsSilent(channel)) {
            isAbrupt_ ? chain_.CopyUnchangedStateFrom(previousChain_, channel)
                      : chain_.ConvertStateFrom(previousChain_, channel);
            isAudible = true;
        }
    if (!isAudible)
        return;
    remainingDragFrames_ = sampleRate_ / 20;
    if (isAbrupt_)
        crossfade_.StartLongFade();
    else
        crossfade_.Start();
}
