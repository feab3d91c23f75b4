#pragma once

#include "core/error/exception.h"
#include "core/event/event_target.h"

#include <algorithm>
#include <cstdint>
#include <functional>

/// The part of `VoEvent` that doesn't depend on the type of its parameters. A notification is an occurrence
/// of the event that waits in a queue until its dispatcher calls the handlers.
class VoEventBase : public VoEventTarget {
public:
    /// Delivers the oldest notification for `dispatcher`. Throws "Index out of range." if none is pending.
    virtual void Dispatch(VoEventTarget& dispatcher, VoScopedEventLock& lock) = 0;
    /// Removes all notifications that haven't been delivered.
    virtual void CancelPending() = 0;
    /// Cancels the pending notifications that refer to an object. Called before the object is destroyed.
    virtual void CancelNotificationsReferringTo(const VoObject& object) = 0;
    /// Removes all handlers of the target.
    virtual void Unsubscribe(VoEventTarget& target) = 0;

protected:
    friend class VoEventTarget;

    /// Removes the pending notifications of this event that were posted to `dispatcher`, also from the
    /// dispatcher's own queue.
    virtual void CancelNotificationsPostedTo(VoEventTarget& dispatcher) = 0;

    /// Detects whether the event is destroyed while it calls its handlers. Each delivery creates such an
    /// object on the stack of its thread. The event lock must be held when the object is created and
    /// destroyed.
    class Delivery {
    public:
        explicit Delivery(VoEventBase& event);
        ~Delivery();
        Delivery(const Delivery&) = delete;
        Delivery& operator=(const Delivery&) = delete;

        bool IsEventDestroyed() const { return !event_; }

    private:
        friend class VoEventBase;

        VoEventBase* event_;
        Delivery* next_;
    };
    /// Stops the deliveries on all threads, because this event is being destroyed.
    void AbortDeliveries() noexcept;

    // Each target and each dispatcher stores pointers to its events. The following functions add and remove
    // the pointers to this event. The event lock must be held.
    void AddSubscription(VoEventTarget& target);
    void RemoveSubscription(VoEventTarget& target) noexcept;
    void AddPendingNotification(VoEventTarget& dispatcher) { dispatcher.pending_.Push(this); }
    /// Removes all pointers to this event from `dispatcher`, which has one pointer for each pending
    /// notification.
    void RemovePendingNotifications(VoEventTarget& dispatcher) noexcept {
        dispatcher.pending_.EraseIf([this](VoEventBase* event) { return event == this; });
    }

private:
    Delivery* deliveries_ = nullptr;
};

/// A function that is called with the parameters of an event. When `target` is destroyed, the event removes
/// the handler.
template <class Params>
struct VoHandler {
    VoEventTarget* target;
    std::function<void(Params&)> call;

    bool Matches(const Params&) const { return true; }
    void Call(Params& params) const { call(params); }
};

/// A source of notifications of one type. `Fire` only adds a notification to a queue. The dispatcher that is
/// passed to `Fire` delivers the notification later on its own thread. The first member of `Params` must be
/// `VoEventTarget* dispatcher`, which `Fire` sets.
///
/// A delivery calls all handlers that were subscribed when it began, except handlers that are removed in the
/// meantime. Handlers run without the event lock, so they may fire events, subscribe, unsubscribe and destroy
/// the event.
template <class Params, class Handler = VoHandler<Params>>
class VoEvent final : public VoEventBase {
public:
    VoEvent() = default;
    VoEvent(const VoEvent&) : VoEvent() {}
    VoEvent& operator=(const VoEvent&) { return *this; }

    ~VoEvent() override {
        const VoScopedEventLock lock;
        AbortDeliveries();
        CancelPending();
        while (!handlers_.empty())
            Unsubscribe(*handlers_.back().handler.target);
    }

    /// Posts a notification to `dispatcher`. If the event has no handlers, posts nothing and returns false.
    bool Fire(VoEventTarget& dispatcher, Params params) {
        {
            const VoScopedEventLock lock;
            if (handlers_.empty())
                return false;
            params.dispatcher = &dispatcher;
            queue_.Push({params});
            try {
                AddPendingNotification(dispatcher);
            } catch (...) {
                queue_.RemoveLast();
                throw;
            }
        }
        dispatcher.WakeUp();
        return true;
    }

    /// Calls all handlers on this thread before it returns. Returns false if the event has no handlers.
    bool CallHandlersNow(Params params) {
        VoScopedEventLock lock;
        if (handlers_.empty())
            return false;
        params.dispatcher = nullptr;
        CallHandlers(params, lock);
        return true;
    }

    void AddHandler(const Handler& handler) {
        const VoScopedEventLock lock;
        handlers_.push_back({nextSerial_, handler});
        try {
            AddSubscription(*handler.target);
        } catch (...) {
            handlers_.pop_back();
            throw;
        }
        ++nextSerial_;
    }

    /// Subscribes a member function: `event.AddMemberHandler<&Panel::OnChange>(panel)`.
    template <auto Method, class Target>
    void AddMemberHandler(Target& target) {
        AddHandler({&target, [&target](Params& params) { (target.*Method)(params); }});
    }
    /// Subscribes a function without parameters: `event.Connect(panel, [&panel] { panel.Close(); })`. The
    /// subscription ends when the target is destroyed.
    template <class Function>
    void Connect(VoEventTarget& target, Function function) {
        AddHandler({&target, [function = std::move(function)](Params&) mutable { function(); }});
    }

    /// Returns true if the event has a handler that accepts these parameters.
    bool HasHandlerFor(const Params& params) const {
        const VoScopedEventLock lock;
        return std::ranges::any_of(handlers_,
                                   [&](const Subscription& s) { return s.handler.Matches(params); });
    }

    void RemoveHandlerAt(int index) {
        Subscription removed{};
        const VoScopedEventLock lock;
        if (index < 0 || index >= GetHandlerCount())
            VoThrowIndexOutOfRange();
        std::swap(removed, handlers_[index]);
        handlers_.erase(handlers_.begin() + index);
        VoEventTarget& target = *removed.handler.target;
        if (std::none_of(handlers_.begin(), handlers_.end(), HasTarget(target)))
            RemoveSubscription(target);
    }

    int GetHandlerCount() const {
        const VoScopedEventLock lock;
        return static_cast<int>(handlers_.size());
    }

    void Dispatch(VoEventTarget& dispatcher, VoScopedEventLock& lock) override {
        const auto oldest = std::find_if(queue_.begin(), queue_.end(), IsPostedTo(dispatcher));
        if (oldest == queue_.end())
            VoThrowIndexOutOfRange();
        Notification notification = *oldest;
        queue_.Erase(oldest);
        if (!notification.isCanceled)
            CallHandlers(notification.params, lock);
    }

    void CancelPending() override {
        const VoScopedEventLock lock;
        while (!queue_.IsEmpty())
            CancelNotificationsPostedTo(*queue_.begin()->params.dispatcher);
    }

    void CancelNotificationsReferringTo(const VoObject& object) override {
        if constexpr (requires(const Params& params) { params.RefersTo(object); }) {
            const VoScopedEventLock lock;
            for (Notification& notification : queue_)
                notification.isCanceled = notification.isCanceled || notification.params.RefersTo(object);
        }
    }

    void Unsubscribe(VoEventTarget& target) override {
        Subscription removed{};
        const VoScopedEventLock lock;
        const auto handler = std::find_if(handlers_.begin(), handlers_.end(), HasTarget(target));
        if (handler == handlers_.end())
            return;
        std::swap(removed, *handler);
        handlers_.erase(handler);
        if (std::none_of(handlers_.begin(), handlers_.end(), HasTarget(target)))
            RemoveSubscription(target);
        else
            Unsubscribe(target); // removes the next handler of the target
    }

private:
    /// A handler in the list. Move it out of the list before you destroy it, because its function may own
    /// this event or other targets, whose destructors change the list.
    struct Subscription {
        /// Increases with each new subscription. A handler may change the list during a delivery. The
        /// delivery then finds its position in the list again by this number.
        std::uint64_t serial;
        Handler handler;
    };
    struct Notification {
        Params params;
        bool isCanceled = false; ///< canceled notifications stay in the queue, but aren't delivered
    };
    static auto HasTarget(const VoEventTarget& target) {
        return [&target](const Subscription& subscription) { return subscription.handler.target == &target; };
    }
    static auto IsPostedTo(const VoEventTarget& dispatcher) {
        return [&dispatcher](const Notification& notification) {
            return notification.params.dispatcher == &dispatcher;
        };
    }

    void CancelNotificationsPostedTo(VoEventTarget& dispatcher) override {
        queue_.EraseIf(IsPostedTo(dispatcher));
        RemovePendingNotifications(dispatcher);
    }

    void CallHandlers(Params& params, VoScopedEventLock& lock) {
        const Delivery delivery(*this);
        const std::uint64_t endSerial = nextSerial_;
        for (std::uint64_t serial = 0; !delivery.IsEventDestroyed();) {
            const auto next = std::find_if(handlers_.begin(), handlers_.end(),
                                           [&](const Subscription& s) { return s.serial >= serial; });
            if (next == handlers_.end() || next->serial >= endSerial)
                return;
            serial = next->serial + 1;
            const Handler handler = next->handler;
            if (!handler.Matches(params))
                continue;
            const VoRunningHandler running(*handler.target);
            const VoScopedEventLock::ScopedUnlock unlock(lock);
            handler.Call(params);
        }
    }

    VoVector<Subscription> handlers_;
    VoFifo<Notification> queue_;
    std::uint64_t nextSerial_ = 0;
};

/// An event that is never posted: callers use `CallHandlersNow` instead of `Fire`.
template <class Params, class Handler = VoHandler<Params>>
using VoCallback = VoEvent<Params, Handler>;

/// The parameters of an event that has no data except its sender.
struct VoOnNotifyParams {
    VoEventTarget* dispatcher = nullptr;
    VoObject* sender = nullptr;

    bool RefersTo(const VoObject& object) const { return sender == &object; }
};
using VoNotifyEvent = VoEvent<VoOnNotifyParams>;

/// Makes `target` fire whenever `source` fires, with the same sender. If `source` calls its handlers
/// directly, `target` does, too.
void VoForwardNotification(VoNotifyEvent& source, VoNotifyEvent& target);
