#pragma once

#include "audio/library/disposer.h"
#include "core/error/exception.h"
#include "core/thread/lock.h"

#include <algorithm>
#include <utility>
#include <vector>

/// A cache that shares the objects that were created from files, so that each file is in memory only once.
/// The cache doesn't keep objects alive: when an object isn't used any more, it is destroyed.
template <class Object, class Key = VoString>
class VoSharedCache {
public:
    explicit VoSharedCache(VoDisposer& disposer) : disposer_(disposer) {}

    /// Returns the object with this key if it is in use. Otherwise creates it with `load`, and returns null
    /// if that fails. If another thread is already loading the object, waits for it.
    template <class Load>
    std::shared_ptr<Object> Acquire(const Key& key, Load&& load) {
        std::unique_lock guard(lock_);
        loadingFinished_.wait(guard, [&] { return FindLoadingKey(key) == loadingKeys_.end(); });
        std::erase_if(objects_, [](const auto& entry) { return entry.second.expired(); });
        for (const auto& [existingKey, weakObject] : objects_)
            if (existingKey == key)
                if (std::shared_ptr<Object> object = weakObject.lock())
                    return object;

        loadingKeys_.push_back(key);
        guard.unlock();
        std::shared_ptr<Object> object;
        try {
            // Waits until the memory of unused objects is free, because the new object may need it.
            disposer_.WaitUntilDestroyed();
            object = disposer_.MakeShared<Object>(load);
        } catch (const VoException&) {
            // Returns null without reporting the error, because the plug-in shows the user what is wrong with
            // the file.
        } catch (...) {
            VoReportFailure("VoSharedCache::Acquire");
        }
        guard.lock();
        loadingKeys_.erase(FindLoadingKey(key));
        loadingFinished_.notify_all();
        if (object)
            objects_.emplace(objects_.begin(), key, object);
        return object;
    }

    /// Returns the newest object that is in use and whose key satisfies `matches`. Returns null if no object
    /// meets both conditions.
    template <class Test>
    std::shared_ptr<Object> Find(Test matches) {
        const std::scoped_lock guard(lock_);
        for (const auto& [key, weakObject] : objects_)
            if (matches(key))
                if (std::shared_ptr<Object> object = weakObject.lock())
                    return object;
        return nullptr;
    }

    /// Returns all objects that are in use.
    std::vector<std::shared_ptr<Object>> GetLiveObjects() {
        std::vector<std::shared_ptr<Object>> objects;
        const std::scoped_lock guard(lock_);
        for (const auto& entry : objects_)
            if (std::shared_ptr<Object> object = entry.second.lock())
                objects.push_back(std::move(object));
        return objects;
    }

private:
    auto FindLoadingKey(const Key& key) { return std::ranges::find(loadingKeys_, key); }

    VoDisposer& disposer_;
    VoLock lock_{VoLockRank::kCache};
    std::condition_variable_any loadingFinished_;
    std::vector<Key> loadingKeys_;
    std::vector<std::pair<Key, std::weak_ptr<Object>>> objects_; ///< newest first
};
