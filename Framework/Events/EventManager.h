#pragma once

#include "Framework/Events/Event.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>
#include <typeindex>
#include <unordered_map>
#include <utility>
#include <vector>

// The receiving end of the event manager; in practice a CObserver<T>.
class IObserver
{
public:
    IObserver();
    IObserver(const IObserver&) = delete;
    IObserver& operator=(const IObserver&) = delete;
    virtual ~IObserver() = default;
    virtual void OnEvent(const IEvent& event, bool& consumed) = 0;

    // The manager goes away: forget it without unsubscribing.
    virtual void ClearManager() = 0;

private:
    friend class CEventManager;
    const uint64_t m_identity; // tells it from a deleted observer that lay at the same address
};

// Hands events to the observers of exactly their class, in the order of subscription, on the main thread.
//
// SendEvent delivers at once. QueueEvent may be called from any thread; the main thread delivers what was queued with
// the next ProcessQueue, and what the handlers queue meanwhile with the one after. Observers may come and go while an
// event is being delivered: who leaves hears nothing more, who joins hears the next event.
class CEventManager
{
public:
    // A dummy stands where nobody should listen: subscribing to it is reported.
    explicit CEventManager(bool dummy = false);
    CEventManager(const CEventManager&) = delete;
    CEventManager& operator=(const CEventManager&) = delete;
    ~CEventManager();

    void Subscribe(IObserver* observer, std::type_index eventClass);
    void Unsubscribe(IObserver* observer, std::type_index eventClass);

    // For those who send an event every frame: whether it is worth making.
    bool HasObservers(std::type_index eventClass) const;
    void SendEvent(std::unique_ptr<IEvent> event);
    void SendEvent(const IEvent& event); // for what is sent so often that it should not be allocated
    void QueueEvent(std::unique_ptr<IEvent> event);
    void ProcessQueue();

    static void ReportForeignManager();

private:
    struct SEntry
    {
        IObserver* observer;
        uint64_t identity;
        bool active; // false: left during a dispatch, taken out after it
    };
    using Observers = std::vector<SEntry>;
    using Events = std::vector<std::unique_ptr<IEvent>>;

    bool Dispatch(const IEvent& event);
    void ApplyPendingChanges();

    std::unordered_map<std::type_index, Observers> m_observers;
    std::vector<std::pair<IObserver*, std::type_index>> m_pendingSubscriptions;
    std::vector<std::type_index> m_listsToTidy;
    int m_dispatchDepth = 0; // dispatches running on the stack
    bool m_dummy;

    std::mutex m_queueMutex; // guards m_queue alone, and is never held while an observer is called
    Events m_queue;
    Events m_spare; // the room of the last queue, used again
};
