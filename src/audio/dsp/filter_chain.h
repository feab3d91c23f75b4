#pragma once

#include "audio/dsp/two_pole.h"

#include <array>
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

    /// Goes on with what sounds in other filters on that channel. Where there was none, a filter begins from nothing.
    void TakeOver(const VoFilterChain& other, int channel);
    bool IsSilent(int channel) const;
    /// For how many frames one hears it ring since others were switched on or off: `most` at most.
    int GetRinging(const VoFilterChain& before, int most) const;
    /// Whether there is no filter.
    bool IsEmpty() const {
        return std::none_of(filters_.begin(), filters_.end(),
                            [](const auto& filter) { return filter.has_value(); });
    }

private:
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
void VoFilterChain<Filter, kCount>::TakeOver(const VoFilterChain& other, int channel) {
    for (int i = 0; i < kCount; ++i)
        if (filters_[i] && other.filters_[i])
            states_[i][channel] = filters_[i]->GetRecursion().TakeOver(other.filters_[i]->GetRecursion(),
                                                                       other.states_[i][channel]);
}

template <class Filter, int kCount>
int VoFilterChain<Filter, kCount>::GetRinging(const VoFilterChain& before, int most) const {
    bool isSwitched = false;
    double kept = 0.0; // of the energy, by a frame
    for (int i = 0; i < kCount; ++i) {
        isSwitched |= filters_[i].has_value() != before.filters_[i].has_value();
        if (filters_[i])
            kept = std::max(kept, -filters_[i]->GetRecursion().a2);
    }
    if (!isSwitched || kept <= 0.0)
        return 0;
    const double frames = std::log(1e-4) / std::log(kept);
    return frames >= 0.0 && frames < most ? static_cast<int>(frames) : most;
}

template <class Filter, int kCount>
bool VoFilterChain<Filter, kCount>::IsSilent(int channel) const {
    for (int i = 0; i < kCount; ++i)
        if (filters_[i] && !states_[i][channel].IsSilent())
            return false;
    return true;
}
