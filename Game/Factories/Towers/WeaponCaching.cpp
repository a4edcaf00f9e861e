#include "Game/Factories/Towers/WeaponCaching.h"

#include "Platform/system_info.h"

#include <utility>

void CWeaponCaching::Start(std::function<void()> work)
{
    Stop(); // an earlier thread has finished, but was never joined
    m_stopRequested = false;
    m_working = true;
    BeginMainTurn();
    m_thread = std::thread(
        [this, work = std::move(work)]
        {
            SetThreadName("Weapon Caching");
            work();
            m_working = false;
        });
}

void CWeaponCaching::Stop()
{
    m_stopRequested = true;
    EndMainTurn();
    if (m_thread.joinable())
        m_thread.join();
}

void CWeaponCaching::BeginMainTurn()
{
    if (!m_working || m_mainHasTurn)
        return;
    m_mainIsAsking = true;
    m_workMutex.lock();
    m_mainHasTurn = true;
    m_mainIsAsking = false;
    m_mainIsAsking.notify_one();
}

void CWeaponCaching::EndMainTurn()
{
    if (std::exchange(m_mainHasTurn, false))
        m_workMutex.unlock();
}

bool CWeaponCaching::TakeTurn(const std::function<void()>& step)
{
    m_mainIsAsking.wait(true); // a mutex alone would go straight back to the thread that has just freed it
    const std::lock_guard turn(m_workMutex);
    if (m_stopRequested)
        return false;
    step();
    return true;
}
