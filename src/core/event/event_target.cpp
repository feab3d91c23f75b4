#include "core/event/event_target.h"

#include "core/event/event.h"

#include <new>

namespace {

/// For as long as the program or library is there, and with it whoever got this lock from it.
VoLock& GetOwnLock() {
    static VoLock lock;
    static_assert(std::is_trivially_destructible_v<VoLock>);
    return lock;
}

VoSynchronizer* installedLock = nullptr;

} // namespace

VoSynchronizer& VoGetEventLock() {
    return installedLock ? *installedLock : GetOwnLock();
}

void VoInstallEventLock(VoSynchronizer* lock) {
    installedLock = lock;
}

void VoEventTarget::StopReceiving() noexcept {
    VoScopedEventLock lock;
    const auto isInHandlerElsewhere = [this] {
        for (const VoRunningHandler* handler = running_; handler; handler = handler->next_)
            if (handler->thread_ != std::this_thread::get_id())
                return true;
        return false;
    };
    for (;;) {
        while (!subscriptions_.empty())
            subscriptions_.back()->Unsubscribe(*this);
        while (!pending_.IsEmpty())
            (*pending_.begin())->ForgetDispatcher(*this);
        if (!isInHandlerElsewhere())
            break;
        const VoScopedEventLock::Pause pause(lock);
        std::this_thread::yield();
    }
    for (VoRunningHandler* handler = running_; handler; handler = handler->next_)
        handler->target_ = nullptr;
    running_ = nullptr;
}

bool VoEventTarget::DeliverNext() {
    VoScopedEventLock lock;
    if (pending_.IsEmpty())
        return false;
    pending_.Pop()->Dispatch(*this, lock);
    return true;
}

int VoEventTarget::CountPending() {
    const VoScopedEventLock lock;
    return static_cast<int>(pending_.end() - pending_.begin());
}

void VoEventTarget::WithdrawRecordsOf(const VoObject& object) {
    const VoScopedEventLock lock;
    const VoEventBase* previous = nullptr;
    for (VoEventBase* event : pending_) {
        if (event != previous)
            event->Withdraw(object);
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
    VoRunningHandler** link = &target_->running_;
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

VoEventBase::Delivery::Delivery(VoEventBase& event) : event_(&event), outer_(event.deliveries_) {
    event.deliveries_ = std::launder(this); // or g++ 13 and later warn, as if it stayed there
}

VoEventBase::Delivery::~Delivery() {
    if (!event_)
        return;
    Delivery** link = &event_->deliveries_;
    while (*link != this)
        link = &(*link)->outer_;
    *link = outer_;
}

void VoEventBase::EndDeliveries() noexcept {
    for (Delivery* delivery = deliveries_; delivery; delivery = delivery->outer_)
        delivery->event_ = nullptr;
}
