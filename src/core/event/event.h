#pragma once

#include "core/error/exception.h"
#include "core/event/event_target.h"

#include <algorithm>
#include <cstdint>
#include <functional>

/// What targets and dispatchers know of an event.
class VoEventBase : public VoEventTarget {
public:
    /// Delivers the oldest record posted to `dispatcher`. Raises "Index out of range." when there is none.
    virtual void Dispatch(VoEventTarget& dispatcher, VoScopedEventLock& lock) = 0;
    /// Drops every record that waits for delivery.
    virtual void CancelPending() = 0;
    /// Drops the waiting records that name an object which is about to end.
    virtual void Withdraw(const VoObject& object) = 0;
    /// Removes every handler of the target.
    virtual void Unsubscribe(VoEventTarget& target) = 0;

protected:
    friend class VoEventTarget;

    /// Drops the records posted to a dispatcher that is about to end.
    virtual void ForgetDispatcher(VoEventTarget& dispatcher) = 0;

    /// A delivery under way, on the stack of its thread. Made and destroyed under the event lock.
    class Delivery {
    public:
        explicit Delivery(VoEventBase& event);
        ~Delivery();
        Delivery(const Delivery&) = delete;
        Delivery& operator=(const Delivery&) = delete;

        bool HasEventEnded() const { return !event_; }

    private:
        friend class VoEventBase;

        VoEventBase* event_;
        Delivery* outer_;
    };
    /// An event that ends tells the deliveries on all threads.
    void EndDeliveries() noexcept;

    // The references that targets and dispatchers keep to this event; all under the event lock.
    void AddSubscription(VoEventTarget& target);
    void RemoveSubscription(VoEventTarget& target) noexcept;
    void AddPending(VoEventTarget& dispatcher) { dispatcher.pending_.Push(this); }
    /// As many references as records.
    void RemovePending(VoEventTarget& dispatcher) noexcept {
        dispatcher.pending_.EraseIf([this](VoEventBase* event) { return event == this; });
    }

private:
    Delivery* deliveries_ = nullptr;
};

/// Something that is called with the parameters of an event, for as long as its target lives.
template <class Params>
struct VoHandler {
    VoEventTarget* target;
    std::function<void(Params&)> call;

    bool Matches(const Params&) const { return true; }
    void Call(Params& params) const { call(params); }
};

/// A typed source of notifications. `Fire` only queues a record; the dispatcher that it names delivers it
/// later on its own thread. `Params` begins with a `VoEventTarget* dispatcher`, which posting fills.
///
/// A handler that is subscribed when a delivery starts, and still is when its turn comes, is called exactly
/// once. Handlers run without the event lock: they may post, subscribe, unsubscribe and destroy the event.
template <class Params, class Handler = VoHandler<Params>>
class VoEvent final : public VoEventBase {
public:
    VoEvent() = default;
    VoEvent(const VoEvent&) : VoEvent() {}
    VoEvent& operator=(const VoEvent&) { return *this; }

    ~VoEvent() override {
        const VoScopedEventLock lock;
        EndDeliveries();
        CancelPending();
        while (!handlers_.empty())
            Unsubscribe(*handlers_.back().handler.target);
    }

    /// Posts a record. False when nobody listens; the record is dropped then.
    bool Fire(VoEventTarget& dispatcher, Params params) {
        {
            const VoScopedEventLock lock;
            if (handlers_.empty())
                return false;
            params.dispatcher = &dispatcher;
            queue_.Push({params});
            try {
                AddPending(dispatcher);
            } catch (...) {
                queue_.Unpush();
                throw;
            }
        }
        dispatcher.WakeUp();
        return true;
    }

    /// Calls every handler at once on this thread. False when nobody listens.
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

    /// Subscribes a method: `event.AddMemberHandler<&Panel::OnChange>(panel)`.
    template <auto Method, class Target>
    void AddMemberHandler(Target& target) {
        AddHandler({&target, [&target](Params& params) { (target.*Method)(params); }});
    }
    /// Subscribes a function that needs no parameters: `event.Connect(panel, [&panel] { panel.Close(); })`.
    /// It is called for as long as the target lives.
    template <class Function>
    void Connect(VoEventTarget& target, Function function) {
        AddHandler({&target, [function = std::move(function)](Params&) mutable { function(); }});
    }

    /// Whether a handler would be called with these parameters.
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
        if (std::none_of(handlers_.begin(), handlers_.end(), IsOf(target)))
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
        Record record = *oldest;
        queue_.Erase(oldest);
        if (!record.isWithdrawn)
            CallHandlers(record.params, lock);
    }

    void CancelPending() override {
        const VoScopedEventLock lock;
        while (!queue_.IsEmpty())
            ForgetDispatcher(*queue_.begin()->params.dispatcher);
    }

    void Withdraw(const VoObject& object) override {
        if constexpr (requires(const Params& params) { params.Names(object); }) {
            const VoScopedEventLock lock;
            for (Record& record : queue_)
                record.isWithdrawn = record.isWithdrawn || record.params.Names(object);
        }
    }

    void Unsubscribe(VoEventTarget& target) override {
        Subscription removed{};
        const VoScopedEventLock lock;
        const auto handler = std::find_if(handlers_.begin(), handlers_.end(), IsOf(target));
        if (handler == handlers_.end())
            return;
        std::swap(removed, *handler);
        handlers_.erase(handler);
        if (std::none_of(handlers_.begin(), handlers_.end(), IsOf(target)))
            RemoveSubscription(target);
        else
            Unsubscribe(target); // the next one, while this one still is
    }

private:
    /// One that is removed ends last: it may own the event itself, or others that unsubscribe from it then.
    struct Subscription {
        std::uint64_t serial; ///< grows from handler to handler: a delivery finds its place by it
        Handler handler;
    };
    struct Record {
        Params params;
        bool isWithdrawn = false; ///< keeps its place in the dispatcher's queue, but nobody hears of it
    };
    static auto IsOf(const VoEventTarget& target) {
        return [&target](const Subscription& subscription) { return subscription.handler.target == &target; };
    }
    static auto IsPostedTo(const VoEventTarget& dispatcher) {
        return [&dispatcher](const Record& record) { return record.params.dispatcher == &dispatcher; };
    }

    void ForgetDispatcher(VoEventTarget& dispatcher) override {
        queue_.EraseIf(IsPostedTo(dispatcher));
        RemovePending(dispatcher);
    }

    void CallHandlers(Params& params, VoScopedEventLock& lock) {
        const Delivery delivery(*this);
        const std::uint64_t end = nextSerial_;
        for (std::uint64_t serial = 0; !delivery.HasEventEnded();) {
            const auto next = std::find_if(handlers_.begin(), handlers_.end(),
                                           [&](const Subscription& s) { return s.serial >= serial; });
            if (next == handlers_.end() || next->serial >= end)
                return;
            serial = next->serial + 1;
            const Handler handler = next->handler;
            if (!handler.Matches(params))
                continue;
            const VoRunningHandler running(*handler.target);
            const VoScopedEventLock::Pause pause(lock);
            handler.Call(params);
        }
    }

    VoVector<Subscription> handlers_;
    VoFifo<Record> queue_;
    std::uint64_t nextSerial_ = 0;
};

/// An event that is never posted: its owner calls the handlers at once, by `CallHandlersNow`.
template <class Params, class Handler = VoHandler<Params>>
using VoCallback = VoEvent<Params, Handler>;

/// Something about the sender changed.
struct VoOnNotifyParams {
    VoEventTarget* dispatcher = nullptr;
    VoObject* sender = nullptr;

    bool Names(const VoObject& object) const { return sender == &object; }
};
using VoNotifyEvent = VoEvent<VoOnNotifyParams>;

/// Lets `target` pass on what `source` tells, with the sender that it had: posted on what was posted, and at
/// once what was called at once.
void VoForwardNotification(VoNotifyEvent& source, VoNotifyEvent& target);
