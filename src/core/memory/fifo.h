#pragma once

#include "core/memory/memory_hooks.h"

#include <algorithm>

/// Items that leave in the order in which they came, however many wait. An empty one has no memory.
template <class T>
class VoFifo {
public:
    bool IsEmpty() const { return first_ == items_.size(); }
    void Push(const T& item) { items_.push_back(item); }
    /// Takes back what was pushed last.
    void Unpush() noexcept { items_.pop_back(); }
    T Pop() {
        T item = std::move(items_[first_]);
        Erase(begin());
        return item;
    }

    auto begin() { return items_.begin() + static_cast<std::ptrdiff_t>(first_); }
    auto end() { return items_.end(); }
    template <class Iterator>
    void Erase(Iterator item) noexcept {
        if (item == begin())
            ++first_;
        else
            items_.erase(item);
        // What is gone is given back once it is more than what waits: each item moves once on the average.
        if (IsEmpty() || first_ > items_.size() / 2) {
            items_.erase(items_.begin(), begin());
            first_ = 0;
        }
    }
    template <class Predicate>
    void EraseIf(Predicate predicate) noexcept {
        items_.erase(std::remove_if(begin(), end(), predicate), items_.end());
    }
    void Clear() noexcept {
        items_.clear();
        first_ = 0;
    }

private:
    VoVector<T> items_;
    std::size_t first_ = 0;
};
