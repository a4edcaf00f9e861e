/*
 * Watches one side's game through its events and sums up what it saw. Round events and Plimb
 * events count into m_round, which each round's start empties; won and lost games count into
 * m_game, which TakeGameNote hands over and empties. MakeNote joins the round's counts with the
 * state of the game at that moment. Tower times gather in m_times from two sources, waiting towers
 * and spawn events, and MakeNote matches them by id with the towers that still stand.
 */
#include "Tools/CoopTrial/Witness.h"

#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"

#include <algorithm>
#include <utility>

CWitness::CWitness(CGameSystemPointers& systems) : m_systems(systems), m_paidBefore(systems.profile->ZoderiVerur)
{
    SubscribeAll(systems.eventManager);
}

void CWitness::NoteWaitingTowers()
{
    for (const auto& [startTime, tower] : m_systems.towerManager->PendingTowers)
        m_times[tower->UniqueId].agreedTime = startTime;
}

void CWitness::HandleEvent(const CRoundStartedEvent& event)
{
    m_round = {};
    m_round.round = event.round;
    m_roundStart = m_systems.currentGame->TimePlayed;
}

void CWitness::HandleEvent(const CRoundEndedEvent&)
{
    m_round.seconds = m_systems.currentGame->TimePlayed - m_roundStart;
}

void CWitness::HandleEvent(const CTowerSpawnedEvent& event)
{
    if (event.Tower->IsTaskCreated)
        m_round.made.Add(event.Tower->GetXY());
    else
        m_times[event.Tower->UniqueId].trueTime = m_systems.currentGame->TimePlayed;
}

SGameNote CWitness::TakeGameNote()
{
    const uint64_t paid = m_systems.profile->ZoderiVerur;
    // With 500 paid before and 650 now, pay is 150, and 650 becomes the base of the next call.
    m_game.pay = paid - std::exchange(m_paidBefore, paid);
    return std::exchange(m_game, {});
}

SRoundNote CWitness::MakeNote() const
{
    SRoundNote note = m_round;
    note.lives = m_systems.currentGame->Health;
    note.ping = GetAverageLatency();
    const auto isStrayFruit = [](const CWeaponTask* task)
    { return task->TaskType == TASK_COLLECTABLE && !task->IsExpired && task->Tower && !task->Tower->IsLocal(); };
    note.strayFruit = static_cast<int>(std::ranges::count_if(m_systems.weaponTaskManager->GetObjects(), isStrayFruit));
    for (const auto& [id, times] : m_times)
    {
        const CBaseTower* const tower = m_systems.towerManager->FindTowerById(id);
        // m_times keeps the ids of towers that are gone, so each is looked up afresh; task-created
        // ones are noted by place in m_round.made instead.
        if (!tower || tower->IsExpired || tower->IsTaskCreated)
            continue;
        STowerNote& placed = note.placed.Add(times);
        placed.id = id;
        placed.type = tower->Type;
        placed.owner = tower->OwnerId;
        placed.place = tower->GetXY();
        placed.levels = {tower->UpgradePathA, tower->UpgradePathB};
    }
    return note;
}
