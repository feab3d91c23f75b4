#pragma once

#include "core/memory/memory_hooks.h"

#include <forward_list>
#include <memory>
#include <utility>

/// Makes what blocks use, and frees it when they don't any more: so no block ever frees memory.
template <class T>
class VoSharedObjects {
public:
    template <class... Arguments>
    std::shared_ptr<const T> Make(Arguments&&... arguments) {
        FreeUnused();
        return objects_.emplace_front(
            std::allocate_shared<const T>(VoAllocator<T>(), std::forward<Arguments>(arguments)...));
    }
    /// Frees, from now on, what others have made, too.
    void TakeOver(VoSharedObjects& others) noexcept {
        FreeUnused();
        objects_.splice_after(objects_.before_begin(), others.objects_);
    }

private:
    void FreeUnused() noexcept {
        std::erase_if(objects_, [](const auto& object) { return object.use_count() == 1; });
    }

    std::forward_list<std::shared_ptr<const T>, VoAllocator<std::shared_ptr<const T>>> objects_;
};
