#pragma once

#include "audio/library/disposer.h"
#include "core/error/exception.h"
#include "core/thread/lock.h"

#include <algorithm>
#include <utility>
#include <vector>

/// Shares what is made from a file among all who ask for it, so that no file is held in memory twice. When
/// nobody holds the object any more, the file is read again for the next who asks.
template <class Object, class Key = VoString>
class VoSharedCache {
public:
    explicit VoSharedCache(VoDisposer& disposer) : disposer_(disposer) {}

    /// The object that somebody else holds already, else a new one from `load`; null when that fails. Whoever
    /// asks for the same object while it is loaded waits for it.
    template <class Load>
    std::shared_ptr<Object> Acquire(const Key& key, Load&& load) {
        std::unique_lock guard(lock_);
        loaded_.wait(guard, [&] { return FindLoading(key) == loading_.end(); });
        std::erase_if(objects_, [](const auto& entry) { return entry.second.expired(); });
        for (const auto& [known, held] : objects_)
            if (known == key)
                if (std::shared_ptr<Object> object = held.lock())
                    return object;

        loading_.push_back(key);
        guard.unlock();
        std::shared_ptr<Object> object;
        try {
            disposer_.Finish(); // what was let go of for the new object makes room for it first
            object = disposer_.Share<Object>(load);
        } catch (const VoException&) {
            // Whoever has nothing to play says what is wrong with the file.
        } catch (...) {
            VoReportFailure("VoSharedCache::Acquire");
        }
        guard.lock();
        loading_.erase(FindLoading(key));
        loaded_.notify_all();
        if (object)
            objects_.emplace(objects_.begin(), key, object);
        return object;
    }

    /// The last that was loaded by such a key, of those that somebody holds; null without one.
    template <class Test>
    std::shared_ptr<Object> Find(Test isMeant) {
        const std::scoped_lock guard(lock_);
        for (const auto& [key, held] : objects_)
            if (isMeant(key))
                if (std::shared_ptr<Object> object = held.lock())
                    return object;
        return nullptr;
    }

    /// Everything that somebody holds.
    std::vector<std::shared_ptr<Object>> GetObjects() {
        std::vector<std::shared_ptr<Object>> objects;
        const std::scoped_lock guard(lock_);
        for (const auto& entry : objects_)
            if (std::shared_ptr<Object> object = entry.second.lock())
                objects.push_back(std::move(object));
        return objects;
    }

private:
    auto FindLoading(const Key& key) { return std::ranges::find(loading_, key); }

    VoDisposer& disposer_;
    VoLock lock_{VoLockRank::kCache};
    std::condition_variable_any loaded_;
    std::vector<Key> loading_;
    std::vector<std::pair<Key, std::weak_ptr<Object>>> objects_; ///< the last that was loaded is the first
};
