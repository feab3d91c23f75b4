#pragma once

#include "audio/dsp/fade.h"
#include "audio/dsp/two_pole.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>

/// Second-order filters that sound passes one after the other.
template <class Filter, int kCount>
class VoFilterChain {
public:
    /// Where there is none, the sound passes.
    using Filters = std::array<std::optional<Filter>, kCount>;

    VoFilterChain() = default;
    explicit VoFilterChain(const Filters& filters) : filters_(filters) {}
    const Filters& GetFilters() const { return filters_; }

    void Process(VoChannels sound) { Process(sound, 0, kCount); }

    /// Whether a filter was switched on or off, or moved by so many octaves.
    bool HasJumped(const VoFilterChain& before, double octaves) const;
    /// Goes on with what sounds in other filters on that channel.
    void TakeOver(const VoFilterChain& other, int channel);
    /// The same, but filters from the first to the last one that differ begin from nothing. They are led over as one:
    /// what one of them raises, another may lower.
    void TakeOverSame(const VoFilterChain& other, int channel);
    /// `Process` after that, while `fade` lasts: sound is led over from the old filters to those that have begun. So
    /// neither are struck.
    void Replace(VoFilterChain& old, VoChannels sound, const VoFade& fade);
    bool IsSilent(int channel) const;
    /// Whether there is no filter.
    bool IsEmpty() const {
        return std::none_of(filters_.begin(), filters_.end(),
                            [](const auto& filter) { return filter.has_value(); });
    }

private:
    /// Only those from `begin` to the one before `end`.
    void Process(VoChannels sound, int begin, int end);
    /// The first one that differs, and the one behind the last.
    std::pair<int, int> FindDifference(const VoFilterChain& other) const;

    /// Where there is no filter, that of one that changes nothing.
    VoTwoPole GetRecursion(int index) const {
        return filters_[index] ? filters_[index]->GetRecursion() : VoTwoPole();
    }

    Filters filters_;
    VoTwoPoleState<double> states_[kCount][kVoMaxChannels];
};

template <class Filter, int kCount>
void VoFilterChain<Filter, kCount>::Process(VoChannels sound, int begin, int end) {
    int waiting = -1; // for a second one
    for (int i = begin; i < end; ++i) {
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
bool VoFilterChain<Filter, kCount>::HasJumped(const VoFilterChain& before, double octaves) const {
    for (int i = 0; i < kCount; ++i)
        if (filters_[i].has_value() != before.filters_[i].has_value() ||
            GetRecursion(i).GetDistance(before.GetRecursion(i)) >= octaves)
            return true;
    return false;
}

template <class Filter, int kCount>
std::pair<int, int> VoFilterChain<Filter, kCount>::FindDifference(const VoFilterChain& other) const {
    int begin = 0, end = kCount;
    while (begin < end && filters_[begin] == other.filters_[begin])
        ++begin;
    while (begin < end && filters_[end - 1] == other.filters_[end - 1])
        --end;
    return {begin, end};
}

template <class Filter, int kCount>
void VoFilterChain<Filter, kCount>::TakeOver(const VoFilterChain& other, int channel) {
    for (int i = 0; i < kCount; ++i)
        if (filters_[i] && other.filters_[i])
            states_[i][channel] = filters_[i]->GetRecursion().TakeOver(other.filters_[i]->GetRecursion(),
                                                                       other.states_[i][channel]);
}

template <class Filter, int kCount>
void VoFilterChain<Filter, kCount>::TakeOverSame(const VoFilterChain& other, int channel) {
    const auto [begin, end] = FindDifference(other);
    for (int i = 0; i < kCount; ++i)
        if (i < begin || i >= end)
            states_[i][channel] = other.states_[i][channel];
}

template <class Filter, int kCount>
void VoFilterChain<Filter, kCount>::Replace(VoFilterChain& old, VoChannels sound, const VoFade& fade) {
    const auto [begin, end] = FindDifference(old);
    const VoLocalBlock<kVoPartFrames> memory(sound.GetChannelCount(), sound.GetLength());
    VoChannels leaving = memory;
    double shares[kVoPartFrames];
    fade.GetOldShares(shares, sound.GetLength());
    const auto forEachSample = [&](auto act) {
        for (int channel = 0; channel < sound.GetChannelCount(); ++channel)
            for (int i = 0; i < sound.GetLength(); ++i)
                act(leaving[channel][i], sound[channel][i], static_cast<float>(shares[i]));
    };
    Process(sound, 0, begin);
    forEachSample([](float& before, float& now, float share) {
        before = now * share;
        now *= 1.0f - share * share;
    });
    old.Process(leaving, begin, end);
    Process(sound, begin, end);
    // What still rings in the old ones fades, too.
    forEachSample([](float before, float& now, float share) { now += before * share; });
    Process(sound, end, kCount);
}

template <class Filter, int kCount>
bool VoFilterChain<Filter, kCount>::IsSilent(int channel) const {
    for (int i = 0; i < kCount; ++i)
        if (filters_[i] && !states_[i][channel].IsSilent())
            return false;
    return true;
}
