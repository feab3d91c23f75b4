#pragma once

#include "core/event/event_lock.h"
#include "core/memory/fifo.h"

#include <thread>

class VoEventBase;

/// Base class of objects that handle events, and of the dispatchers that deliver events. The destructor
/// removes all handlers of the object.
class VoEventTarget : public VoObject {
public:
    VoEventTarget() = default;
    /// A copy has no subscriptions, because each handler is bound to the original object.
    VoEventTarget(const VoEventTarget&) : VoEventTarget() {}
    VoEventTarget& operator=(const VoEventTarget&) { return *this; }
    ~VoEventTarget() override { StopReceiving(); }

    /// Unsubscribes from all events, removes the notifications posted to this object, and waits until no
    /// other thread runs a handler of this object.
    ///
    /// If another thread may deliver events while a subclass is destroyed, call this function at the start of
    /// the subclass's destructor. Otherwise a handler could access the partly destroyed object. Don't hold a
    /// lock that the handlers need, because this would cause a deadlock.
    void StopReceiving() noexcept;

    /// Dispatchers only: delivers the oldest pending event on this thread. Returns false if none is pending.
    bool DeliverNextEvent();
    int CountPendingEvents();
    /// Dispatchers only: cancels the pending events that refer to `object`, for example as their sender. Call
    /// this function before the object is destroyed.
    void CancelEventsReferringTo(const VoObject& object);
    /// Dispatchers only: called on any thread after an event was posted to this dispatcher.
    virtual void WakeUp() {}

private:
    friend class VoEventBase;
    friend class VoRunningHandler;

    VoVector<VoEventBase*> subscriptions_; ///< events with a handler of this object, without duplicates
    /// The events with notifications posted to this object, oldest first. There is one entry for each
    /// notification.
    VoFifo<VoEventBase*> pending_;
    class VoRunningHandler* runningHandlers_ = nullptr;
};

/// Registers a running handler with its target, so that `VoEventTarget::StopReceiving` can wait until the
/// handler returns. The event lock must be held when this object is created and destroyed.
class VoRunningHandler {
public:
    explicit VoRunningHandler(VoEventTarget& target)
        : target_(&target), thread_(std::this_thread::get_id()), next_(target.runningHandlers_) {
        target.runningHandlers_ = this;
    }
    ~VoRunningHandler();
    VoRunningHandler(const VoRunningHandler&) = delete;
    VoRunningHandler& operator=(const VoRunningHandler&) = delete;

private:
    friend class VoEventTarget;

    VoEventTarget* target_; ///< null if the handler has destroyed its target
    std::thread::id thread_;
    VoRunningHandler* next_;
};
