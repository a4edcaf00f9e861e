#pragma once

#include "Framework/Events/EventManager.h"

#include <typeinfo>

// A receiver of events of exactly the class T. Derive from it once for each class of interest, override one HandleEvent
// and subscribe. It leaves its manager by itself when it is destroyed.
//
//     class CPopCounter : public CObserver<CPlimbPoppedEvent>
//     {
//         void HandleEvent(const CPlimbPoppedEvent&) override { ++m_count; }
//     };
template <typename T> class CObserver : public IObserver
{
public:
    CObserver() = default;
    // A subscription belongs to one object: a copy starts without, and an assignment keeps its own.
    CObserver(const CObserver&) : IObserver() {}
    CObserver& operator=(const CObserver&) { return *this; }
    ~CObserver() override { Unsubscribe(m_manager); }

    // Leaves the manager it was subscribed to. Null only leaves.
    void Subscribe(CEventManager* manager)
    {
        Unsubscribe(m_manager);
        if (manager)
            manager->Subscribe(this, typeid(T));
        m_manager = manager;
    }

    void Unsubscribe(CEventManager* manager)
    {
        if (!manager)
            return;
        if (m_manager && m_manager != manager)
        {
            CEventManager::ReportForeignManager();
            m_manager->Unsubscribe(this, typeid(T)); // it would go on calling this object
        }
        manager->Unsubscribe(this, typeid(T));
        m_manager = nullptr;
    }

    bool IsSubscribed() const { return m_manager != nullptr; }

    void OnEvent(const IEvent& event, bool& consumed) override
    {
        if (typeid(event) == typeid(T))
            HandleEvent(static_cast<const T&>(event), consumed);
    }

    void ClearManager() override { m_manager = nullptr; }

    virtual void HandleEvent(const T&) {}

    // Setting the flag keeps the event from the observers that subscribed later.
    virtual void HandleEvent(const T& event, bool&) { HandleEvent(event); }

private:
    CEventManager* m_manager = nullptr;
};

// A receiver of several classes of events, which it usually wants all at once.
template <typename... Events> class CObservers : public CObserver<Events>...
{
public:
    void SubscribeAll(CEventManager* manager) { (CObserver<Events>::Subscribe(manager), ...); }
    void UnsubscribeAll() { SubscribeAll(nullptr); }
};
