#include "audio/library/disposer.h"

#include "core/thread/lock.h"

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
    std::unique_lock guard(queue_->mutex);
    for (;;) {
        queue_->hasWork.wait(guard, [&] { return queue_->first || queue_->isClosed; });
        Item* item = std::exchange(queue_->first, nullptr);
        if (!item)
            return 0;
        const std::uint64_t added = queue_->added;
        guard.unlock();
        while (item)
            delete std::exchange(item, item->next);
        guard.lock();
        queue_->destroyed = added;
        guard.unlock();
        queue_->isDone.notify_all();
        guard.lock();
    }
}
