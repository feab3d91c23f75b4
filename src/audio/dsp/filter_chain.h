#pragma once

#include "audio/dsp/two_pole.h"

#include <array>
#include <bitset>
#include <optional>

/// Second-order filters that sound passes one after the other.
template <class Filter, int kCount>
class VoFilterChain {
public:
    /// Where there is none, the sound passes.
    using Filters = std::array<std::optional<Filter>, kCount>;

    VoFilterChain() = default;
    explicit VoFilterChain(const Filters& filters) : filters_(filters) {}
    const Filters& GetFilters() const { return filters_; }

    void Process(VoChannels sound);

    /// Which filters were switched on or off, or moved by so many octaves.
    using Jumps = std::bitset<kCount>;
    Jumps FindJumps(const VoFilterChain& before, double octaves) const;
    /// Goes on with what sounds in other filters on that channel. What has jumped begins from nothing.
    void TakeOver(const VoFilterChain& other, int channel, const Jumps& jumps);
    /// For how many frames one hears that a filter has begun from nothing: `most` at most.
    int GetSettling(int most) const;
    bool IsSilent(int channel) const;
    /// Whether there is no filter.
    bool IsEmpty() const {
        return std::none_of(filters_.begin(), filters_.end(),
                            [](const auto& filter) { return filter.has_value(); });
    }

private:
    /// Where there is no filter, that of one that changes nothing.
    VoTwoPole GetRecursion(int index) const {
        return filters_[index] ? filters_[index]->GetRecursion() : VoTwoPole();
    }

    Filters filters_;
    VoTwoPoleState<double> states_[kCount][kVoMaxChannels];
};

template <class Filter, int kCount>
void VoFilterChain<Filter, kCount>::Process(VoChannels sound) {
    int waiting = -1; // for a second one
    for (int i = 0; i < kCount; ++i) {
        if (!filters_[i])
            continue;
        if (waiting < 0) {
            waiting = i;
            continue;
        }
        VoFilterChannels({filters_[waiting]->GetRecursion(), filters_[i]->GetRecursion()},
                         {states_[waiting], states_[i]}, sound);
        waiting = -1;
    }
    if (waiting >= 0)
        VoFilterChannels(*filters_[waiting], states_[waiting], sound);
}

template <class Filter, int kCount>
auto VoFilterChain<Filter, kCount>::FindJumps(const VoFilterChain& before, double octaves) const -> Jumps {
    Jumps jumps;
    for (int i = 0; i < kCount; ++i)
        jumps[i] = filters_[i].has_value() != before.filters_[i].has_value() ||
                   GetRecursion(i).GetDistance(before.GetRecursion(i)) >= octaves;
    return jumps;
}

template <class Filter, int kCount>
void VoFilterChain<Filter, kCount>::TakeOver(const VoFilterChain& other, int channel, const Jumps& jumps) {
    for (int i = 0; i < kCount; ++i)
        if (filters_[i] && other.filters_[i] && !jumps[i])
            states_[i][channel] = filters_[i]->GetRecursion().TakeOver(other.filters_[i]->GetRecursion(),
                                                                       other.states_[i][channel]);
}

template <class Filter, int kCount>
int VoFilterChain<Filter, kCount>::GetSettling(int most) const {
    int frames = 0;
    for (int i = 0; i < kCount; ++i)
        frames = std::max(frames, GetRecursion(i).GetSettling(most));
    return frames;
}

template <class Filter, int kCount>
bool VoFilterChain<Filter, kCount>::IsSilent(int channel) const {
    for (int i = 0; i < kCount; ++i)
        if (filters_[i] && !states_[i][channel].IsSilent())
            return false;
    return true;
}
