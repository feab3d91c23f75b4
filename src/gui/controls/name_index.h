#pragma once

#include "core/text/string.h"

#include <algorithm>

/// A sorted index of names, for fast searches in long lists.
class VoNameIndex {
public:
    /// `getName(position)` returns the name at each position from 0 to `count` - 1.
    template <class GetName>
    VoNameIndex(int count, GetName getName) {
        entries_.reserve(static_cast<std::size_t>(count));
        for (int position = 0; position < count; ++position)
            entries_.push_back({getName(position), position});
        std::ranges::stable_sort(entries_, IsBefore, &Entry::name);
    }

    /// Returns the first position of exactly this name. If it doesn't exist, returns the position of a name
    /// that differs only in case and accents, or -1.
    int Find(const VoString& name) const {
        if (name.IsEmpty())
            return -1;
        const auto exact = std::ranges::lower_bound(entries_, name, IsBefore, &Entry::name);
        if (exact != entries_.end() && exact->name == name)
            return exact->position;
        const auto similar = std::ranges::lower_bound(entries_, name, VoNameLess(), &Entry::name);
        return similar != entries_.end() && VoNamesMatch(similar->name, name) ? similar->position : -1;
    }

private:
    struct Entry {
        VoString name;
        int position;
    };
    static bool IsBefore(const VoString& a, const VoString& b) {
        const int order = VoCompareNames(a, b);
        return order != 0 ? order < 0 : a < b;
    }

    VoVector<Entry> entries_;
};
