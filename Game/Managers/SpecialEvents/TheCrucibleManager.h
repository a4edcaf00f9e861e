#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Utilities/TrackedPointer.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Managers/SpecialEvents/RewardCycleManager.h"
#include "Game/Objects/Towers/ModifierStack.h"

// The Two Stones, always on the same track. While a tower is dragged over a plinth it already shows the plinth's boost.
class CTheCrucibleManager : public CRewardCycleManager,
                            CObservers<CTowerMovedEvent, CTowerSpawnedEvent, CTowerRemovedEvent>
{
public:
    explicit CTheCrucibleManager(CGameSystemPointers& systems);

    void SetupSKUData();

    // An empty id is the running event, the time 0 is now, the cycle -1 the current one.
    const TheCrucibleEvent* GetCurrentEvent(const std::string& id = "") const;
    CTheCrucibleInfo GetTheCrucibleInfo(uint64_t time = 0, const std::string& id = "") const;
    CTheCrucibleInfo GetTheCrucibleInfoForCycle(int32_t cycle, const std::string& id) const;
    CGameRewardData GetRewardDataForJustCompletedCycle(int32_t cycle) const;
    CGameRewardData GetRewardDataForCompletedGame() const;

    static SGameScreenPacket CreateGamePacket(int32_t cycle, const std::string& mapName);

private:
    std::string GetProfileEvent() const override;
    void StartProfileEvent(const std::string& id) override;

    void HandleEvent(const CTowerMovedEvent& event) override;
    void HandleEvent(const CTowerSpawnedEvent& event) override { RemovePreview(event.Tower); }
    void HandleEvent(const CTowerRemovedEvent& event) override { RemovePreview(event.Tower); }
    void AddPreview(CBaseTower& tower);
    void RemovePreview(const CBaseTower* tower); // when it is the one that has it

    CTrackedPointer<CBaseTower> m_previewTower;
    eModifierId m_appliedModifierId = eModifierId::None;
    uint32_t m_appliedSlot = 0;
};
