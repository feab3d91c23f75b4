#pragma once

#include "core/text/string.h"

#include <algorithm>

/// Finds names among thousands. Built once, it answers each time in a few comparisons.
class VoNameIndex {
public:
    /// `getName(place)` answers the name of each place from 0 on.
    template <class GetName>
    VoNameIndex(int count, GetName getName) {
        entries_.reserve(static_cast<std::size_t>(count));
        for (int place = 0; place < count; ++place)
            entries_.push_back({getName(place), place});
        std::ranges::stable_sort(entries_, IsBefore, &Entry::name);
    }

    /// The first place of exactly that name, or else one whose name differs only in case and accents; or -1.
    int Find(const VoString& name) const {
        if (name.IsEmpty())
            return -1;
        const auto exact = std::ranges::lower_bound(entries_, name, IsBefore, &Entry::name);
        if (exact != entries_.end() && exact->name == name)
            return exact->place;
        const auto similar = std::ranges::lower_bound(entries_, name, VoNameLess(), &Entry::name);
        return similar != entries_.end() && VoSameName(similar->name, name) ? similar->place : -1;
    }

private:
    struct Entry {
        VoString name;
        int place;
    };
    static bool IsBefore(const VoString& a, const VoString& b) {
        const int order = VoCompareNames(a, b);
        return order != 0 ? order < 0 : a < b;
    }

    VoVector<Entry> entries_;
};
