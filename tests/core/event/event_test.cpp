/*
 * Checks how events bring their parameters to handlers. Fire queues a record for a dispatcher, and
 * DeliverNextEvent later calls the handlers for the oldest record of that dispatcher, while
 * CallHandlersNow calls them at once without a queue. Listener writes each call to a shared log,
 * so that the order of calls can be compared as text. Much of the rest is about lifetime:
 * handlers, targets, dispatchers and events may disappear while records wait or are being
 * delivered, even on another thread.
 */
#include "core/event/event.h"
#include "core/event/keyboard_shortcut.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <memory>
#include <string>
#include <thread>

namespace {

struct Params {
    VoEventTarget* dispatcher = nullptr;
    int number = 0;
};

/// A target that adds the received numbers to a log, and then calls `reaction`.
class Listener : public VoEventTarget {
public:
    explicit Listener(
        std::string& log, std::string name = "", std::function<void()> reaction = [] {})
        : log_(log), name_(std::move(name)), reaction_(std::move(reaction)) {}
    // Ends the subscriptions while the members still exist. The base class destructor would run
    // only after they are destroyed.
    ~Listener() override { StopReceiving(); }

    void OnNumber(Params& params) {
        log_ += name_ + std::to_string(params.number) + " ";
        // The copy stays alive if the reaction destroys this listener.
        const auto reaction = reaction_;
        reaction();
    }

private:
    std::string& log_;
    std::string name_;
    std::function<void()> reaction_;
};

// Counts the delivered records, not the calls: one record with three handlers counts as 1.
int DeliverAll(VoEventTarget& dispatcher) {
    int count = 0;
    while (dispatcher.DeliverNextEvent())
        ++count;
    return count;
}

TEST(Event, EachDispatcherDeliversItsRecordsInOrder) {
    std::string log;
    VoEventTarget first, second;
    VoEvent<Params> event;
    // Without handlers nothing is queued, so this record is missing from the count of 2 below.
    EXPECT_FALSE(event.Fire(first, {nullptr, 0})) << "there are no handlers";
    Listener listener(log);
    event.AddMemberHandler<&Listener::OnNumber>(listener);
    event.Fire(first, {nullptr, 1});
    event.Fire(second, {nullptr, 2});
    event.Fire(first, {nullptr, 3});
    EXPECT_EQ(log, "");
    EXPECT_EQ(DeliverAll(first), 2);
    EXPECT_EQ(log, "1 3 ");
    VoScopedEventLock lock;
    // `first` has no records left. The one still waiting for `second` must not be taken instead,
    // so the call fails.
    EXPECT_THROW(event.Dispatch(first, lock), VoException);
    event.CancelPending();
    EXPECT_EQ(DeliverAll(second), 0);
}

TEST(Event, HandlersMaySubscribeAndUnsubscribeDuringDelivery) {
    std::string log;
    auto event = std::make_unique<VoEvent<Params>>();
    std::unique_ptr<Listener> c;
    Listener late(log, "late");
    // Runs during the first record, after "a1" was logged. `b` still gets the record, the
    // destroyed `c` is skipped, and `d` then destroys the event itself, so neither `e` nor `late`
    // is reached.
    Listener a(log, "a", [&] {
        event->Unsubscribe(a);
        c.reset();
        event->AddMemberHandler<&Listener::OnNumber>(late);
    });
    Listener b(log, "b");
    c = std::make_unique<Listener>(log, "c");
    Listener d(log, "d", [&] { event.reset(); });
    Listener e(log, "e");
    for (Listener* listener : {&a, &b, c.get(), &d, &e})
        event->AddMemberHandler<&Listener::OnNumber>(*listener);
    VoEventTarget dispatcher;
    event->Fire(dispatcher, {nullptr, 1});
    event->Fire(dispatcher, {nullptr, 2});
    EXPECT_EQ(DeliverAll(dispatcher), 1) << "the second record died with its event";
    EXPECT_EQ(log, "a1 b1 d1 ");
}

TEST(Event, DestroyedTargetsAndDispatchersAreRemoved) {
    std::string log;
    VoEvent<Params> event;
    auto both = std::make_unique<Listener>(log); // handles the events and is also their dispatcher
    event.AddMemberHandler<&Listener::OnNumber>(*both);
    // Adding the same method again makes a second handler. Both go away when the target is
    // destroyed.
    event.AddMemberHandler<&Listener::OnNumber>(*both);
    event.Fire(*both, {nullptr, 1});
    EXPECT_EQ(event.GetHandlerCount(), 2);
    both.reset();
    EXPECT_EQ(event.GetHandlerCount(), 0);
    EXPECT_FALSE(event.CallHandlersNow({}));
    EXPECT_THROW(event.RemoveHandlerAt(0), VoException);
}

TEST(Event, ShortcutsNeedTheirModifierKeys) {
    VoEventTarget target;
    VoOnKeyboardShortcut event;
    std::intptr_t calls = 0;
    const auto count = [&calls](VoOnKeyboardShortcutParams& params) { calls += params.userData[0]; };
    // The third value allows additional modifier keys. With true, 0x30 matches because it contains
    // 0x10; with false, the modifiers must be equal.
    event.AddHandler({65, 0x10, true, false, {1, 0}, &target, count});
    event.AddHandler({65, 0x10, false, false, {10, 0}, &target, count});
    event.CallHandlersNow({.keyCode = 65, .modifiers = 0x30});
    EXPECT_EQ(calls, 1);
    event.CallHandlersNow({.keyCode = 65, .modifiers = 0x10});
    // Now both handlers match, which adds 1 + 10 to the previous 1.
    EXPECT_EQ(calls, 12) << "each with its own words";
    // Neither another key nor a preview calls these handlers, so the sum stays the same.
    event.CallHandlersNow({.keyCode = 66, .modifiers = 0x10});
    event.CallHandlersNow({.keyCode = 65, .modifiers = 0x10, .isPreview = true});
    EXPECT_EQ(calls, 12);
}

TEST(Event, ForwardsNotificationsAndCancelsThoseOfDestroyedSenders) {
    VoEventTarget dispatcher, listener;
    VoNotifyEvent source, target;
    VoForwardNotification(source, target);
    VoObject first, second;
    std::vector<const VoObject*> senders;
    target.AddHandler({&listener, [&](VoOnNotifyParams& params) { senders.push_back(params.sender); }});
    // A direct call is also forwarded directly, without waiting for a dispatcher.
    source.CallHandlersNow({nullptr, &first});
    EXPECT_EQ(senders, std::vector<const VoObject*>{&first});

    senders.clear();
    for (VoObject* sender : {&first, &second, &first, &second})
        source.Fire(dispatcher, {nullptr, sender});
    dispatcher.CancelEventsReferringTo(first);
    // The two records of `first` still count as delivered but reach no handler. Those of `second`
    // are each forwarded as a new record, which makes 4 + 2 = 6.
    EXPECT_EQ(DeliverAll(dispatcher), 6) << "four records, of which two were passed on";
    EXPECT_EQ(senders, (std::vector<const VoObject*>{&second, &second}));
}

TEST(Event, DeliversManyRecordsInLinearTime) {
    constexpr int kRecords = 1'000'000; // with quadratic time, this would take minutes
    // The time covers both queuing and delivery, since either could become quadratic.
    const auto start = std::chrono::steady_clock::now();
    VoEventTarget dispatcher, listener;
    VoEvent<Params> event;
    int sum = 0;
    event.AddHandler({&listener, [&sum](Params& params) { sum += params.number; }});
    for (int i = 0; i < kRecords; ++i)
        event.Fire(dispatcher, {nullptr, 1});
    DeliverAll(dispatcher);
    EXPECT_EQ(sum, kRecords);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::minutes(1));
}

TEST(Event, WorksOnSeveralThreadsAtTheSameTime) {
    struct Counter : VoEventTarget {
        explicit Counter(std::atomic<int>& sum) : total(sum), ownCount(std::make_unique<int>(0)) {}
        // The delivering thread may be calling OnNumber at this moment, so receiving must stop
        // before `ownCount` is freed.
        ~Counter() override { StopReceiving(); }
        void OnNumber(Params&) {
            ++*ownCount; // needn't be atomic, because only one thread delivers events
            ++total;
        }
        std::atomic<int>& total;
        std::unique_ptr<int> ownCount;
    };
    constexpr int kRounds = 500;
    std::atomic<int> calls = 0;
    std::atomic<bool> done = false;
    VoEventTarget dispatcher;
    VoEvent<Params> lasting;
    Counter lastingCounter(calls);
    lasting.AddMemberHandler<&Counter::OnNumber>(lastingCounter);
    std::thread delivering([&] {
        while (!done)
            if (!dispatcher.DeliverNextEvent())
                std::this_thread::yield();
    });
    std::vector<std::thread> threads;
    for (int t = 0; t < 3; ++t)
        threads.emplace_back([&] {
            // Each round destroys its event and counter while their records may still be waiting
            // or being delivered. Every third round unsubscribes from `lasting` itself, the others
            // leave this to the destructor of the counter.
            for (int i = 0; i < kRounds; ++i) {
                VoEvent<Params> event;
                Counter counter(calls);
                event.AddMemberHandler<&Counter::OnNumber>(counter);
                lasting.AddMemberHandler<&Counter::OnNumber>(counter);
                event.Fire(dispatcher, {nullptr, i});
                lasting.Fire(dispatcher, {nullptr, i});
                if (i % 3 == 0)
                    lasting.Unsubscribe(counter);
            }
        });
    for (std::thread& thread : threads)
        thread.join();
    done = true;
    delivering.join();
    // Delivers what was still queued when the other thread ended.
    DeliverAll(dispatcher);
    // Only a lower bound is certain: each of the 3 * 500 records of `lasting` reaches at least
    // `lastingCounter`, but records of the short-lived events may vanish with them.
    EXPECT_GE(calls, 3 * kRounds);
    EXPECT_EQ(lasting.GetHandlerCount(), 1);
}

// Removing a handler destroys the objects that only this handler owns. Their destructors then remove other
// handlers from the same list.
TEST(Event, HandlersMayOwnListenersAndTheEventItself) {
    std::string log;
    auto event = std::make_shared<VoEvent<Params>>();
    VoEventTarget owner;
    Listener other(log);
    Listener* target = nullptr;
    {
        // After this block, both listeners are owned only by handlers in the event's list.
        const auto owned = std::make_shared<Listener>(log),
                   selfOwnedListener = std::make_shared<Listener>(log);
        target = selfOwnedListener.get();
        event->AddMemberHandler<&Listener::OnNumber>(*owned);
        event->Connect(owner, [owned] {});
        event->Connect(*selfOwnedListener, [selfOwnedListener] {});
        event->AddMemberHandler<&Listener::OnNumber>(other);
    }
    // Removes the handler that owns `owned`, whose destructor then removes its own handler: two of
    // four remain.
    event->Unsubscribe(owner);
    EXPECT_EQ(event->GetHandlerCount(), 2);
    // The target is destroyed during this call, because the removed handler was its last owner.
    event->Unsubscribe(*target);
    EXPECT_EQ(event->GetHandlerCount(), 1);
    event->CallHandlersNow({nullptr, 1});
    EXPECT_EQ(log, "1 ");

    event->Connect(owner, [event] {});
    const std::weak_ptr<VoEvent<Params>> end = event;
    VoEvent<Params>* const last = event.get();
    event.reset();
    // Index 0 is the handler of `other`. Index 1 holds the last reference to the event, which is
    // therefore destroyed while its own method is running.
    last->RemoveHandlerAt(1);
    EXPECT_TRUE(end.expired());
}

} // namespace
