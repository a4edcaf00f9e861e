/*
 * Supplies the crucible event's cycles and rewards on top of the shared reward cycle manager, and
 * lends a dragged tower the plinth's boost. Tower events reach it only after SetupSKUData has
 * found reward selectors and subscribed. One tower at a time holds the preview; its modifier id
 * and slot are remembered with it, because both are needed to take the modifier off again.
 */
#include "Game/Managers/SpecialEvents/TheCrucibleManager.h"

#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Rules/ModeFileList.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameScreenInterface.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/GameScreenPacket.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Weapons/Tasks/ApplyTowerModifierTask.h"
#include "Game/Objects/Weapons/Weapon.h"

CTheCrucibleManager::CTheCrucibleManager(CGameSystemPointers& systems)
    : CRewardCycleManager(
          systems, {TheCrucibleEvent::c_type, "the crucible event", "Cycle count for the Viroduze is <=0. Returning...",
                    "The Viroduze current cycle is larger than the last cycle that the rewards have been assigned to."})
{
}

void CTheCrucibleManager::SetupSKUData()
{
    const bool usable = ReadRewardSelectors();
    SetSetUp(usable);
    // Without selectors nothing is subscribed, so the preview stays off as well.
    if (usable)
        SubscribeAll(m_systems.eventManager);
    else
        QZLog("THE CRUCIBLE MANAGER : Reward selector is empty... events aint gonna work!!!");
}

std::string CTheCrucibleManager::GetProfileEvent() const
{
    return m_systems.profile->GetCurrentTheCrucibleEvent();
}

void CTheCrucibleManager::StartProfileEvent(const std::string& id)
{
    // A cycle of it may have been won while the server's time was not known.
    if (m_systems.profile->TheCrucible.last_completed_the_crucible_event != id)
        m_systems.profile->TheCrucible = {};
    m_systems.profile->SetCurrentTheCrucibleEvent(id);
}

const TheCrucibleEvent* CTheCrucibleManager::GetCurrentEvent(const std::string& id) const
{
    // The cast relies on FindEvent returning only events of the type that the constructor gave to
    // the base.
    return static_cast<const TheCrucibleEvent*>(FindEvent(id));
}

CTheCrucibleInfo CTheCrucibleManager::GetTheCrucibleInfo(uint64_t time, const std::string& id) const
{
    CTheCrucibleInfo info;
    if (FillCycle(info, time, id))
        info.rewards = GetRewardDataForJustCompletedCycle(info.cycle);
    return info;
}

CTheCrucibleInfo CTheCrucibleManager::GetTheCrucibleInfoForCycle(int32_t cycle, const std::string& id) const
{
    const uint64_t start = GetCycleStart(cycle, id);
    // A start of 0 must be caught here: passed on as a time it would mean now, and the running
    // cycle would come back instead of an empty info.
    return start == 0 ? CTheCrucibleInfo() : GetTheCrucibleInfo(start, id);
}

CGameRewardData CTheCrucibleManager::GetRewardDataForJustCompletedCycle(int32_t cycle) const
{
    // The assert's result is also the test, so an unknown cycle yields empty reward data.
    const bool known = QZAssert(IsKnownCycle(cycle), "Reward data requested for that cycle hasnt been completed");
    return known ? GetCycleReward(cycle) : CGameRewardData();
}

CGameRewardData CTheCrucibleManager::GetRewardDataForCompletedGame() const
{
    const CTheCrucibleInfo kept = m_systems.currentGame ? m_systems.currentGame->m_theCrucibleInfo : CTheCrucibleInfo();
    // Rewards kept in the game take precedence. If they pay nothing, they are looked up by the
    // kept cycle, or by -1, the current one, when the game holds no event id.
    return PaysNothing(kept.rewards) ? GetRewardDataForJustCompletedCycle(kept.eventId.empty() ? -1 : kept.cycle)
                                     : kept.rewards;
}

SGameScreenPacket CTheCrucibleManager::CreateGamePacket(int32_t cycle, const std::string& mapName)
{
    SGameScreenPacket packet = CreatePacket(ModeFileList::ForTheCrucible(), mapName);
    packet.gameType = eGameType::TheCrucible;
    // The id is that of the event active at the time of the call, while the cycle is the caller's,
    // so the two must belong together.
    packet.theCrucibleEventId = SpecialTimedEventHelper::GetActiveEventID(TheCrucibleEvent::c_type);
    packet.theCrucibleEventCycle = cycle;
    return packet;
}

void CTheCrucibleManager::HandleEvent(const CTowerMovedEvent& event)
{
    if (event.ByAircraft || !m_systems.gameRules || !m_systems.gameRules->waterToCrucible || !m_systems.currentMap)
        return;
    if (!m_systems.currentMap->GetMaskFlagsUnderTower(event.Tower))
        RemovePreview(event.Tower);
    else if (!m_previewTower)
        AddPreview(*event.Tower);
}

// The boost is the first modifier that the game's own weapon would fire.
void CTheCrucibleManager::AddPreview(CBaseTower& tower)
{
    const CBaseTower* const dummy = m_systems.gameScreen ? m_systems.gameScreen->GetDummyTower() : nullptr;
    CWeaponFactory::TaskList tasks;
    // The slots are walked up to the first missing one. Without a dummy tower the task list stays
    // empty and no preview is added.
    for (int32_t slot = 0; dummy && dummy->GetWeaponSlot(slot); ++slot)
        if (const CWeapon* const weapon = dummy->GetWeapon(slot); weapon && weapon->Type == WEAPON_CRUCIBLE_BOOST)
            m_systems.weaponFactories[0]->CloneWeaponTasks(*weapon, tasks);
    for (const auto& task : tasks)
    {
        if (const auto* const boost = dynamic_cast<const CApplyTowerModifierTask*>(task.get()))
        {
            m_appliedSlot = std::max(boost->PriorityLevel, c_loadoutSlot); // the one below is rebuilt by others
            m_appliedModifierId = tower.Modifiers.AddModifier(boost->Modifier, m_appliedSlot);
            m_previewTower = &tower;
            // Further modifier tasks are ignored, as only one id and slot can be remembered.
            return;
        }
    }
}

void CTheCrucibleManager::RemovePreview(const CBaseTower* tower)
{
    // The null test matters even though the pointers are compared: without a preview both would be
    // null, count as equal, and the next line would use a null tower.
    if (!tower || m_previewTower.Get() != tower)
        return;
    m_previewTower->Modifiers.RemoveModifier(m_appliedModifierId, m_appliedSlot);
    m_previewTower = nullptr;
}
