/*
 * Delivers events to the observers registered under the event's exact dynamic class, either at
 * once or from a queue that other threads may fill. While a dispatch is on the stack the observer
 * lists keep their size: leaving only clears an entry's active flag, and joining goes to a pending
 * list. ApplyPendingChanges settles both once no dispatch is running. The mutex covers the queue
 * alone; the observer lists have no lock, so subscribing, sending and processing belong to one
 * thread.
 */
#include "Framework/Events/EventManager.h"

#include "Framework/Utilities/Assert.h"

#include <algorithm>
#include <atomic>
#include <iterator>

namespace
{

constinit std::atomic<uint64_t> s_observersMade = 0;

} // namespace

IObserver::IObserver() : m_identity(s_observersMade.fetch_add(1, std::memory_order_relaxed)) {}

CEventManager::CEventManager(bool dummy) : m_dummy(dummy) {}

CEventManager::~CEventManager()
{
    // Observers call Unsubscribe on their manager when they are destroyed, so those that outlive
    // it must drop the pointer, the pending ones included.
    for (const auto& [eventClass, observers] : m_observers)
        for (const SEntry& entry : observers)
            entry.observer->ClearManager();
    for (const auto& [observer, eventClass] : m_pendingSubscriptions)
        observer->ClearManager();
}

void CEventManager::Subscribe(IObserver* observer, std::type_index eventClass)
{
    QZAssert(!m_dummy, "Something has tried to subscribe to a dummy event manager");

    const auto found = m_observers.find(eventClass);
    if (found != m_observers.end())
    {
        // Compared by identity, since a new observer may lie at the address of one deleted in this
        // dispatch whose entry is still listed. One that left and came back within the dispatch
        // gets its old place again.
        const auto entry = std::ranges::find(found->second, observer->m_identity, &SEntry::identity);
        if (entry != found->second.end())
        {
            entry->active = true;
            return;
        }
    }
    // Appending now could reallocate the vector that Dispatch is iterating.
    if (m_dispatchDepth > 0)
        m_pendingSubscriptions.emplace_back(observer, eventClass);
    else
        m_observers[eventClass].push_back({observer, observer->m_identity, true});
}

void CEventManager::Unsubscribe(IObserver* observer, std::type_index eventClass)
{
    // Else ApplyPendingChanges would subscribe, and dereference, an observer that joined and was
    // deleted within one dispatch.
    std::erase(m_pendingSubscriptions, std::pair(observer, eventClass));

    const auto found = m_observers.find(eventClass);
    if (found == m_observers.end())
        return;
    Observers& observers = found->second;
    const auto entry = std::ranges::find(observers, observer, &SEntry::observer);
    if (entry == observers.end())
        return;
    if (m_dispatchDepth > 0)
    {
        entry->active = false;
        m_listsToTidy.push_back(eventClass);
    }
    else
        observers.erase(entry);
}

bool CEventManager::HasObservers(std::type_index eventClass) const
{
    const auto found = m_observers.find(eventClass);
    return found != m_observers.end() && !found->second.empty();
}

void CEventManager::SendEvent(std::unique_ptr<IEvent> event)
{
    if (event)
        SendEvent(*event);
}

void CEventManager::SendEvent(const IEvent& event)
{
    Dispatch(event);
    ApplyPendingChanges();
}

void CEventManager::QueueEvent(std::unique_ptr<IEvent> event)
{
    if (!event)
        return;
    const std::lock_guard lock(m_queueMutex);
    m_queue.push_back(std::move(event));
}

void CEventManager::ProcessQueue()
{
    Events events = std::move(m_spare);
    {
        const std::lock_guard lock(m_queueMutex);
        // What handlers queue from here on lands in m_queue and waits for the next call, so they
        // cannot keep this loop running.
        events.swap(m_queue);
    }
    Events kept;
    for (std::unique_ptr<IEvent>& event : events)
    {
        if (!Dispatch(*event) && event->KeepIfUnhandled())
            kept.push_back(std::move(event));
        event.reset();
    }
    if (!kept.empty())
    {
        const std::lock_guard lock(m_queueMutex);
        // Kept events line up behind those queued meanwhile.
        std::ranges::move(kept, std::back_inserter(m_queue));
    }
    events.clear();
    m_spare = std::move(events);
    ApplyPendingChanges();
}

// Whether anybody received it.
bool CEventManager::Dispatch(const IEvent& event)
{
    const auto found = m_observers.find(typeid(event));
    if (found == m_observers.end())
        return false;

    struct SDepth
    {
        int& depth;
        explicit SDepth(int& counter) : depth(counter) { ++depth; }
        ~SDepth() { --depth; }
    } const running(m_dispatchDepth);

    bool handled = false;
    bool consumed = false;
    for (const SEntry& entry : found->second) // stays as it is: changes wait for the end of the outermost dispatch
    {
        if (!entry.active)
            continue;
        entry.observer->OnEvent(event, consumed);
        handled = true;
        if (consumed)
            break;
    }
    return handled;
}

void CEventManager::ApplyPendingChanges()
{
    if (m_dispatchDepth > 0)
        return;
    for (const std::type_index eventClass : m_listsToTidy)
        std::erase_if(m_observers[eventClass], [](const SEntry& entry) { return !entry.active; });
    m_listsToTidy.clear();
    // The depth is 0 here, so Subscribe adds to the lists directly and leaves the vector being
    // walked alone.
    for (const auto& [observer, eventClass] : m_pendingSubscriptions)
        Subscribe(observer, eventClass);
    m_pendingSubscriptions.clear();
}

void CEventManager::ReportForeignManager()
{
    QZAssert(false, "Trying to unsubscribe from a different manager to our subscribed one");
}
