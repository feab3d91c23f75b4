#pragma once

#include "core/memory/memory_hooks.h"

#include <algorithm>

/// A first-in, first-out queue. It allocates no memory before the first `Push`.
template <class T>
class VoFifo {
public:
    bool IsEmpty() const { return first_ == items_.size(); }
    void Push(const T& item) { items_.push_back(item); }
    /// Removes the newest item.
    void RemoveLast() noexcept { items_.pop_back(); }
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
        // Free the space of the removed items, which are before `first_`. Because this moves the remaining
        // items, do it only when more than half of all items are removed. Then each item is moved at most
        // once on average.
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
