#include "audio/library/disposer.h"

#include "core/thread/lock.h"

#include <algorithm>
#include <chrono>
#include <utility>

VoDisposer::~VoDisposer() {
    const std::scoped_lock guard(queue_->mutex);
    queue_->isClosed = true;
    queue_->hasWork.notify_one();
}

void VoDisposer::Start() {
    const std::scoped_lock guard(queue_->mutex);
    thread_.Start();
}

void VoDisposer::WaitUntilDestroyed() {
    std::unique_lock guard(queue_->mutex);
    queue_->itemsDestroyed.wait(guard,
                                [&, last = queue_->addedCount] { return queue_->destroyedCount >= last; });
}

void VoDisposer::Queue::Add(Item* item) noexcept {
    // Asserts that the caller doesn't hold a plug-in lock. Otherwise the audio thread, which needs the
    // plug-in lock, could have to wait until `mutex` is free.
    VoLockOrder::AssertOrder(VoLockRank::kEdit);
    std::unique_lock guard(mutex);
    if (isClosed) {
        guard.unlock();
        delete item;
        return;
    }
    item->next = std::exchange(first, item);
    ++addedCount;
    // Unlocks the mutex before the notification, because the notified thread needs it immediately.
    guard.unlock();
    hasWork.notify_one();
}

std::uint32_t VoDisposer::Run() {
    using Clock = std::chrono::steady_clock;
    using Milliseconds = std::chrono::milliseconds;
    constexpr Milliseconds kMaxWait(300); // for all loader threads together
    Item* busyItems = nullptr;            // items whose loader thread was still running after `kMaxWait`
    const auto destroy = [&](Item* items, Milliseconds maxWait) {
        // Asks all loader threads to stop before waiting for the first one, so that they stop at the same
        // time.
        for (Item* item = items; item; item = item->next)
            item->StopWork(0);
        while (items) {
            Item* const item = std::exchange(items, items->next);
            const Clock::time_point start = Clock::now();
            const bool hasEnded = item->StopWork(static_cast<std::uint32_t>(maxWait.count()));
            maxWait -= std::min(maxWait, std::chrono::duration_cast<Milliseconds>(Clock::now() - start));
            if (hasEnded)
                delete item;
            else
                item->next = std::exchange(busyItems, item);
        }
    };
    std::unique_lock guard(queue_->mutex);
    const auto hasWork = [&] { return queue_->first || queue_->isClosed; };
    while (queue_->first || !queue_->isClosed) {
        if (busyItems)
            queue_->hasWork.wait_for(guard, kMaxWait, hasWork);
        else
            queue_->hasWork.wait(guard, hasWork);
        Item* const items = std::exchange(queue_->first, nullptr);
        const std::uint64_t addedCount = queue_->addedCount;
        guard.unlock();
        destroy(std::exchange(busyItems, nullptr), Milliseconds(0));
        destroy(items, kMaxWait);
        guard.lock();
        queue_->destroyedCount = addedCount;
        guard.unlock();
        queue_->itemsDestroyed.notify_all();
        guard.lock();
    }
    guard.unlock();
    // Deletes the remaining items, which waits until their loader threads have ended. The library that
    // contains the code of these threads may be unloaded next.
    while (busyItems)
        delete std::exchange(busyItems, busyItems->next);
    return 0;
}
