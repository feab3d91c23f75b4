#include "core/event/event_target.h"

#include "core/event/event.h"

#include <new>

namespace {

/// Returns the lock that is used until the host installs another one. It has no destructor, so it can be used
/// until the library is unloaded.
VoLock& GetDefaultLock() {
    static VoLock lock;
    static_assert(std::is_trivially_destructible_v<VoLock>);
    return lock;
}

VoSynchronizer* installedLock = nullptr;

} // namespace

VoSynchronizer& VoGetEventLock() {
    return installedLock ? *installedLock : GetDefaultLock();
}

void VoInstallEventLock(VoSynchronizer* lock) {
    installedLock = lock;
}

void VoEventTarget::StopReceiving() noexcept {
    VoScopedEventLock lock;
    const auto isHandlerRunningOnOtherThread = [this] {
        for (const VoRunningHandler* handler = runningHandlers_; handler; handler = handler->next_)
            if (handler->thread_ != std::this_thread::get_id())
                return true;
        return false;
    };
    for (;;) {
        while (!subscriptions_.empty())
            subscriptions_.back()->Unsubscribe(*this);
        while (!pending_.IsEmpty())
            (*pending_.begin())->CancelNotificationsPostedTo(*this);
        if (!isHandlerRunningOnOtherThread())
            break;
        const VoScopedEventLock::ScopedUnlock unlock(lock);
        std::this_thread::yield();
    }
    for (VoRunningHandler* handler = runningHandlers_; handler; handler = handler->next_)
        handler->target_ = nullptr;
    runningHandlers_ = nullptr;
}

bool VoEventTarget::DeliverNextEvent() {
    VoScopedEventLock lock;
    if (pending_.IsEmpty())
        return false;
    pending_.Pop()->Dispatch(*this, lock);
    return true;
}

int VoEventTarget::CountPendingEvents() {
    const VoScopedEventLock lock;
    return static_cast<int>(pending_.end() - pending_.begin());
}

void VoEventTarget::CancelEventsReferringTo(const VoObject& object) {
    const VoScopedEventLock lock;
    const VoEventBase* previous = nullptr;
    for (VoEventBase* event : pending_) {
        if (event != previous)
            event->CancelNotificationsReferringTo(object);
        previous = event;
    }
}

void VoForwardNotification(VoNotifyEvent& source, VoNotifyEvent& target) {
    source.AddHandler({&target, [&target](VoOnNotifyParams& params) {
                           if (params.dispatcher)
                               target.Fire(*params.dispatcher, params);
                           else
                               target.CallHandlersNow(params);
                       }});
}

VoRunningHandler::~VoRunningHandler() {
    if (!target_)
        return;
    VoRunningHandler** link = &target_->runningHandlers_;
    while (*link != this)
        link = &(*link)->next_;
    *link = next_;
}

void VoEventBase::AddSubscription(VoEventTarget& target) {
    if (std::find(target.subscriptions_.begin(), target.subscriptions_.end(), this) ==
        target.subscriptions_.end())
        target.subscriptions_.push_back(this);
}

void VoEventBase::RemoveSubscription(VoEventTarget& target) noexcept {
    std::erase(target.subscriptions_, this);
}

VoEventBase::Delivery::Delivery(VoEventBase& event) : event_(&event), next_(event.deliveries_) {
    event.deliveries_ = std::launder(this); // `launder` prevents a false warning of g++ 13 and later
}

VoEventBase::Delivery::~Delivery() {
    if (!event_)
        return;
    Delivery** link = &event_->deliveries_;
    while (*link != this)
        link = &(*link)->next_;
    *link = next_;
}

void VoEventBase::AbortDeliveries() noexcept {
    for (Delivery* delivery = deliveries_; delivery; delivery = delivery->next_)
        delivery->event_ = nullptr;
}
