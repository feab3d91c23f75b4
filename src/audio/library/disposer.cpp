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

void VoDisposer::Finish() {
    std::unique_lock guard(queue_->mutex);
    queue_->isDone.wait(guard, [&, last = queue_->added] { return queue_->destroyed >= last; });
}

void VoDisposer::Queue::Add(Item* item) noexcept {
    VoLockOrder::Check(VoLockRank::kEdit); // under a plug-in lock, the audio thread would wait, too
    std::unique_lock guard(mutex);
    if (isClosed) {
        guard.unlock();
        delete item;
        return;
    }
    item->next = std::exchange(first, item);
    ++added;
    guard.unlock(); // whoever wakes may take this thread's processor at once
    hasWork.notify_one();
}

std::uint32_t VoDisposer::Run() {
    using Clock = std::chrono::steady_clock;
    using Milliseconds = std::chrono::milliseconds;
    constexpr Milliseconds kPatience(300); // with loaders: a disk may stand still
    Item* busy = nullptr;                  // those for which that wasn't enough
    const auto destroy = [&](Item* items, Milliseconds patience) {
        for (Item* item = items; item; item = item->next)
            item->End(0); // all at once
        while (items) {
            Item* const item = std::exchange(items, items->next);
            const Clock::time_point start = Clock::now();
            const bool hasEnded = item->End(static_cast<std::uint32_t>(patience.count()));
            patience -= std::min(patience, std::chrono::duration_cast<Milliseconds>(Clock::now() - start));
            if (hasEnded)
                delete item;
            else
                item->next = std::exchange(busy, item);
        }
    };
    std::unique_lock guard(queue_->mutex);
    const auto hasWork = [&] { return queue_->first || queue_->isClosed; };
    while (queue_->first || !queue_->isClosed) {
        if (busy)
            queue_->hasWork.wait_for(guard, kPatience, hasWork);
        else
            queue_->hasWork.wait(guard, hasWork);
        Item* const items = std::exchange(queue_->first, nullptr);
        const std::uint64_t added = queue_->added;
        guard.unlock();
        destroy(std::exchange(busy, nullptr), Milliseconds(0));
        destroy(items, kPatience);
        guard.lock();
        queue_->destroyed = added;
        guard.unlock();
        queue_->isDone.notify_all();
        guard.lock();
    }
    guard.unlock();
    while (busy)
        delete std::exchange(busy, busy->next); // however long it takes: their loaders run the library's code
    return 0;
}
