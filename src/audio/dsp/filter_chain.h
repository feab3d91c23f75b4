#pragma once

#include "audio/dsp/crossfade.h"
#include "audio/dsp/filter_coefficients.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>

/// A chain of second-order filters, which process the sound one after the other.
template <class Filter, int kCount>
class VoFilterChain {
public:
    /// The filters of the chain. An empty element passes the sound unchanged.
    using Filters = std::array<std::optional<Filter>, kCount>;

    VoFilterChain() = default;
    explicit VoFilterChain(const Filters& filters) : filters_(filters) {}
    const Filters& GetFilters() const { return filters_; }

    void Process(VoChannels sound) { Process(sound, 0, kCount); }

    /// Returns whether a filter has changed abruptly since `previous`: it was switched on or off, or has
    /// changed by at least `octaves`.
    bool HasChangedAbruptly(const VoFilterChain& previous, double octaves) const;
    /// Copies the filter states of one channel from `other`, and converts them for the filters of this chain.
    void ConvertStateFrom(const VoFilterChain& other, int channel);
    /// Copies the filter states of one channel from `other`, except for changed filters and all filters
    /// between them. These filters start with an empty state.
    ///
    /// `CrossfadeFrom` then crossfades these filters as a group. Separate crossfades aren't possible, because
    /// one filter may boost what another filter cuts.
    void CopyUnchangedStateFrom(const VoFilterChain& other, int channel);
    /// Processes the next frames of a crossfade from `oldChain` to this chain. Call `CopyUnchangedStateFrom`
    /// before the crossfade starts.
    ///
    /// Fades out the input of the old filters and fades in the input of the new ones, because filters ring
    /// audibly if their input starts or stops abruptly.
    void CrossfadeFrom(VoFilterChain& oldChain, VoChannels sound, const VoCrossfade& crossfade);
    bool IsSilent(int channel) const;
    bool IsEmpty() const {
        return std::none_of(filters_.begin(), filters_.end(),
                            [](const auto& filter) { return filter.has_value(); });
    }

private:
    /// Processes the sound with the filters from `begin` to `end` (exclusive) only.
    void Process(VoChannels sound, int begin, int end);
    /// Returns the range of filters from the first to the last difference between the chains. The end of the
    /// range is exclusive.
    std::pair<int, int> FindChangedRange(const VoFilterChain& other) const;

    /// Returns the coefficients of a filter. An empty element gets coefficients that leave the sound
    /// unchanged.
    VoFilterCoefficients GetCoefficients(int index) const {
        return filters_[index] ? filters_[index]->GetCoefficients() : VoFilterCoefficients();
    }

    Filters filters_;
    VoFilterState<double> states_[kCount][kVoMaxChannels];
};

template <class Filter, int kCount>
void VoFilterChain<Filter, kCount>::Process(VoChannels sound, int begin, int end) {
    // Processes the filters in pairs, which is faster than one by one. `unpaired` is the index of a filter
    // that still needs a partner, or -1.
    int unpaired = -1;
    for (int i = begin; i < end; ++i) {
        if (!filters_[i])
            continue;
        if (unpaired < 0) {
            unpaired = i;
            continue;
        }
        VoFilterChannels({filters_[unpaired]->GetCoefficients(), filters_[i]->GetCoefficients()},
                         {states_[unpaired], states_[i]}, sound);
        unpaired = -1;
    }
    if (unpaired >= 0)
        VoFilterChannels(*filters_[unpaired], states_[unpaired], sound);
}

template <class Filter, int kCount>
bool VoFilterChain<Filter, kCount>::HasChangedAbruptly(const VoFilterChain& previous, double octaves) const {
    for (int i = 0; i < kCount; ++i)
        if (filters_[i].has_value() != previous.filters_[i].has_value() ||
            GetCoefficients(i).GetDistanceInOctaves(previous.GetCoefficients(i)) >= octaves)
            return true;
    return false;
}

template <class Filter, int kCount>
std::pair<int, int> VoFilterChain<Filter, kCount>::FindChangedRange(const VoFilterChain& other) const {
    int begin = 0, end = kCount;
    while (begin < end && filters_[begin] == other.filters_[begin])
        ++begin;
    while (begin < end && filters_[end - 1] == other.filters_[end - 1])
        --end;
    return {begin, end};
}

template <class Filter, int kCount>
void VoFilterChain<Filter, kCount>::ConvertStateFrom(const VoFilterChain& other, int channel) {
    for (int i = 0; i < kCount; ++i)
        if (filters_[i] && other.filters_[i])
            states_[i][channel] = filters_[i]->GetCoefficients().ConvertState(
                other.filters_[i]->GetCoefficients(), other.states_[i][channel]);
}

template <class Filter, int kCount>
void VoFilterChain<Filter, kCount>::CopyUnchangedStateFrom(const VoFilterChain& other, int channel) {
    const auto [begin, end] = FindChangedRange(other);
    for (int i = 0; i < kCount; ++i)
        if (i < begin || i >= end)
            states_[i][channel] = other.states_[i][channel];
}

template <class Filter, int kCount>
void VoFilterChain<Filter, kCount>::CrossfadeFrom(VoFilterChain& oldChain, VoChannels sound,
                                                  const VoCrossfade& crossfade) {
    const auto [begin, end] = FindChangedRange(oldChain);
    const VoLocalBlock<kVoMaxBlockFrames> oldBlock(sound.GetChannelCount(), sound.GetLength());
    VoChannels oldSound = oldBlock;
    double oldGains[kVoMaxBlockFrames];
    crossfade.ComputeOldGains(oldGains, sound.GetLength());
    const auto forEachSample = [&](auto process) {
        for (int channel = 0; channel < sound.GetChannelCount(); ++channel)
            for (int i = 0; i < sound.GetLength(); ++i)
                process(oldSound[channel][i], sound[channel][i], static_cast<float>(oldGains[i]));
    };
    Process(sound, 0, begin);
    forEachSample([](float& oldSample, float& newSample, float oldGain) {
        oldSample = newSample * oldGain;
        newSample *= 1.0f - oldGain * oldGain;
    });
    oldChain.Process(oldSound, begin, end);
    Process(sound, begin, end);
    // Adds the output of the old filters. This output also fades out, because the filters would otherwise
    // continue to ring after the crossfade.
    forEachSample([](float oldSample, float& newSample, float oldGain) { newSample += oldSample * oldGain; });
    Process(sound, end, kCount);
}

template <class Filter, int kCount>
bool VoFilterChain<Filter, kCount>::IsSilent(int channel) const {
    for (int i = 0; i < kCount; ++i)
        if (filters_[i] && !states_[i][channel].IsSilent())
            return false;
    return true;
}
