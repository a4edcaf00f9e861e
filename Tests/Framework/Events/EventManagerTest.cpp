/*
 * Sends and queues small events through a CEventManager and counts what recorders receive.
 * SendEvent dispatches at once, while QueueEvent keeps an event for ProcessQueue. A recorder can
 * run a reaction in the middle of a dispatch, which lets the tests change the observers, nest a
 * dispatch or queue more events from inside a handler. The last tests cover lifetimes and threads.
 */
#include "Framework/Events/EventManager.h"
#include "Framework/Events/Observer.h"

#include <gmock/gmock.h>

#include <functional>
#include <optional>
#include <thread>

namespace
{

struct SPlainEvent : IEvent
{
    explicit SPlainEvent(int value) : value(value) {}
    int value;
};

struct SDerivedEvent : SPlainEvent
{
    using SPlainEvent::SPlainEvent;
};

struct SPatientEvent : IEvent
{
    // Lets a queued event stay in the queue while it has no observer.
    bool KeepIfUnhandled() const override { return true; }
};

template <typename T> struct CRecorder : CObserver<T>
{
    // The base depends on T, so its Subscribe is found only through this->. Without a manager the
    // recorder starts unsubscribed.
    explicit CRecorder(CEventManager* manager = nullptr) { this->Subscribe(manager); }
    void HandleEvent(const T& event, bool& consumed) override
    {
        ++count;
        if (react)
            react(event, consumed);
    }
    int count = 0;
    std::function<void(const T&, bool&)> react;
};

using CPlainRecorder = CRecorder<SPlainEvent>;

void Send(CEventManager& manager, int value = 0)
{
    manager.SendEvent(std::make_unique<SPlainEvent>(value));
}

} // namespace

TEST(EventManager, DeliversToTheExactClassInOrderUntilConsumed)
{
    CEventManager manager;
    std::vector<int> order;
    CPlainRecorder first(&manager), second(&manager), third(&manager);
    first.react = [&](const SPlainEvent&, bool&) { order.push_back(1); };
    second.react = [&](const SPlainEvent& event, bool& consumed)
    {
        order.push_back(2);
        // Only 7 is consumed, so third sees nothing of the first event: 1, 2. For 8 all three run:
        // 1, 2, 3.
        consumed = event.value == 7;
    };
    third.react = [&](const SPlainEvent&, bool&) { order.push_back(3); };

    Send(manager, 7);
    Send(manager, 8);
    // Observers of SPlainEvent do not get a derived event, although it is one in C++. The null
    // event after it is ignored.
    manager.SendEvent(std::make_unique<SDerivedEvent>(0));
    manager.SendEvent(nullptr);

    EXPECT_THAT(order, testing::ElementsAre(1, 2, 1, 2, 3));
}

TEST(EventManager, ObserversComeAndGoDuringADispatch)
{
    CEventManager manager;
    CPlainRecorder leaver(&manager);
    auto dying = std::make_unique<CPlainRecorder>(&manager);
    CPlainRecorder joiner;
    CPlainRecorder returner;
    leaver.react = [&](const SPlainEvent&, bool&)
    {
        // Must take effect at once: if leaver still got events, the Send below would call it again
        // and recurse without end.
        leaver.Unsubscribe(&manager);
        dying.reset(); // later in the list: must not be called any more
        // Takes effect after the outermost dispatch, so neither the nested event nor the running
        // one reaches joiner.
        joiner.Subscribe(&manager);
        returner.Unsubscribe(&manager);
        returner.Subscribe(&manager);
        Send(manager); // the changes wait for the outermost dispatch
    };
    returner.Subscribe(&manager);

    Send(manager);
    EXPECT_EQ(leaver.count, 1);
    EXPECT_EQ(joiner.count, 0);
    // Once from the nested Send and once from the outer dispatch, which goes on afterwards.
    // Leaving and coming back did not cost it its place.
    EXPECT_EQ(returner.count, 2);

    Send(manager);
    EXPECT_EQ(leaver.count, 1);
    EXPECT_EQ(joiner.count, 1);
    EXPECT_EQ(returner.count, 3); // once: it has a single entry

    // An observer that joins and leaves within one dispatch was never there.
    joiner.react = [&](const SPlainEvent&, bool&)
    {
        leaver.Subscribe(&manager);
        leaver.Unsubscribe(&manager);
    };
    // The first event makes the change, the second shows that no entry of leaver was left behind.
    Send(manager);
    Send(manager);
    EXPECT_EQ(leaver.count, 1);
}

TEST(EventManager, ANewObserverInheritsNothingFromTheOneThatLayThere)
{
    CEventManager manager;
    CPlainRecorder first(&manager);
    // std::optional holds its object in place, so emplace destroys the old recorder and builds the
    // new one at the same address.
    std::optional<CPlainRecorder> place(&manager);
    first.react = [&](const SPlainEvent&, bool&) { place.emplace(&manager); };
    Send(manager);
    // The running dispatch still has the old recorder's entry ahead of it; the new one at that
    // address must not be called through it.
    EXPECT_EQ(place->count, 0);

    first.react = nullptr;
    // A copy is an observer of its own and does not take over the subscription.
    const CPlainRecorder copy(*place);
    Send(manager);
    EXPECT_EQ(place->count, 1);
    EXPECT_FALSE(copy.IsSubscribed());
}

TEST(EventManager, QueuedEventsWaitForTheirTurn)
{
    CEventManager manager;
    CPlainRecorder echo(&manager);
    echo.react = [&](const SPlainEvent& event, bool&)
    {
        // 1 queues 0 and 0 queues nothing, so the chain ends after two events. What a handler
        // queues waits for the next ProcessQueue, otherwise the first call would already count 2.
        if (event.value > 0)
            manager.QueueEvent(std::make_unique<SPlainEvent>(event.value - 1));
    };
    manager.QueueEvent(std::make_unique<SPlainEvent>(1));
    EXPECT_EQ(echo.count, 0);
    manager.ProcessQueue();
    EXPECT_EQ(echo.count, 1);
    manager.ProcessQueue();
    manager.ProcessQueue();
    EXPECT_EQ(echo.count, 2);

    // A patient event waits in the queue for its first observer; sent directly, it is gone.
    manager.SendEvent(std::make_unique<SPatientEvent>());
    manager.QueueEvent(std::make_unique<SPatientEvent>());
    manager.ProcessQueue();
    manager.ProcessQueue();
    CRecorder<SPatientEvent> late(&manager);
    manager.ProcessQueue();
    manager.ProcessQueue();
    // The event sent directly was dropped, and the queued one left the queue once it was
    // delivered, so the last ProcessQueue adds nothing.
    EXPECT_EQ(late.count, 1);
}

TEST(EventManager, EitherSideMayDieFirst)
{
    CPlainRecorder survivor;
    {
        CEventManager manager;
        survivor.Subscribe(&manager);
        manager.QueueEvent(std::make_unique<SPlainEvent>(0));
    }
    // The manager's end has to release its observers, or survivor would go on pointing to a dead
    // manager.
    EXPECT_FALSE(survivor.IsSubscribed());

    CEventManager next;
    survivor.Subscribe(&next);
    Send(next);
    // This is the event of the second manager; the one still queued when the first died was not
    // delivered.
    EXPECT_EQ(survivor.count, 1);
}

TEST(EventManager, OtherThreadsQueueWhileTheMainThreadDispatches)
{
    CEventManager manager;
    std::mutex work; // a handler and a queuing thread may want the same lock
    CPlainRecorder counter(&manager);
    counter.react = [&](const SPlainEvent&, bool&) { const std::lock_guard lock(work); };

    constexpr int c_events = 5000;
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 3; ++thread)
        threads.emplace_back(
            [&]
            {
                for (int i = 0; i < c_events; ++i)
                {
                    // Held while queuing, and the handler takes it too. If ProcessQueue kept a
                    // lock of the queue while calling handlers, the two threads could wait for
                    // each other for ever.
                    const std::lock_guard lock(work);
                    manager.QueueEvent(std::make_unique<SPlainEvent>(i));
                }
            });
    // Only this thread runs the handler, so count needs no lock. The loop ends after 15000 events;
    // a lost one would leave it running.
    while (counter.count < 3 * c_events)
        manager.ProcessQueue();
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(counter.count, 3 * c_events);
}
