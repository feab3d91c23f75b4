#pragma once

#include "core/event/event_lock.h"
#include "core/memory/fifo.h"

#include <thread>

class VoEventBase;

/// Base of every object that receives events, and of the dispatchers that deliver them. Its end unsubscribes
/// it everywhere.
class VoEventTarget : public VoObject {
public:
    VoEventTarget() = default;
    /// Subscriptions belong to one object: a copy has none.
    VoEventTarget(const VoEventTarget&) : VoEventTarget() {}
    VoEventTarget& operator=(const VoEventTarget&) { return *this; }
    ~VoEventTarget() override { StopReceiving(); }

    /// Unsubscribes from every event, drops the records posted here, and waits until no other thread is
    /// inside a handler of this object. An object that may be destroyed while another thread delivers calls
    /// this first in its own destructor, without holding a lock that its handlers take.
    void StopReceiving() noexcept;

    /// For dispatchers: delivers the oldest record posted here to its handlers, on this thread. False when
    /// there was none.
    bool DeliverNext();
    /// For dispatchers: how many records wait.
    int CountPending();
    /// For dispatchers: drops the records that name an object which is about to end, as their sender or in
    /// any other place.
    void WithdrawRecordsOf(const VoObject& object);
    /// For dispatchers: a record was posted; any thread calls this.
    virtual void WakeUp() {}

private:
    friend class VoEventBase;
    friend class VoRunningHandler;

    VoVector<VoEventBase*> subscriptions_; ///< events with a handler of this object, each once
    VoFifo<VoEventBase*> pending_;         ///< events with records posted here, once a record, oldest first
    class VoRunningHandler* running_ = nullptr;
};

/// A call of a target's handler that is under way. Made and destroyed under the event lock.
class VoRunningHandler {
public:
    explicit VoRunningHandler(VoEventTarget& target)
        : target_(&target), thread_(std::this_thread::get_id()), next_(target.running_) {
        target.running_ = this;
    }
    ~VoRunningHandler();
    VoRunningHandler(const VoRunningHandler&) = delete;
    VoRunningHandler& operator=(const VoRunningHandler&) = delete;

private:
    friend class VoEventTarget;

    VoEventTarget* target_; ///< null when its own handler destroyed it
    std::thread::id thread_;
    VoRunningHandler* next_;
};
