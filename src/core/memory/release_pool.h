#pragma once

#include "core/memory/memory_hooks.h"

#include <forward_list>
#include <memory>
#include <utility>

/// A pool of objects that the audio thread uses. The pool keeps a reference to each object, so that the audio
/// thread never has to delete an object, which could take too long. The pool deletes unused objects when it
/// creates a new one.
template <class T>
class VoReleasePool {
public:
    template <class... Arguments>
    std::shared_ptr<const T> Create(Arguments&&... arguments) {
        FreeUnused();
        return objects_.emplace_front(
            std::allocate_shared<const T>(VoAllocator<T>(), std::forward<Arguments>(arguments)...));
    }
    void TakeObjectsFrom(VoReleasePool& other) noexcept {
        FreeUnused();
        objects_.splice_after(objects_.before_begin(), other.objects_);
    }

private:
    void FreeUnused() noexcept {
        std::erase_if(objects_, [](const auto& object) { return object.use_count() == 1; });
    }

    std::forward_list<std::shared_ptr<const T>, VoAllocator<std::shared_ptr<const T>>> objects_;
};
