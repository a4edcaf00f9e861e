#pragma once

#include "Framework/Events/Observer.h"
#include "Game/Events/TowerEvents.h"

#include <cstdint>
#include <map>
#include <vector>

struct CGameSystemPointers;

// The abilities of the local player's towers, for the bar that offers them.
class CManualWeaponManager
    : public CObservers<CTowerAddedManualWeaponEvent, CTowerRemovedEvent, CTowerRemovedManualWeaponEvent>
{
public:
    void SetGameSystemPointers(CGameSystemPointers* systems) { GameSystems = systems; }
    void Subscribe();

    CGameSystemPointers* GameSystems = nullptr;
    // By weapon type; each weapon once, in the order of their towers' ids. A list that runs empty stays.
    std::map<uint32_t, std::vector<CWeapon*>> ManualWeapons;

private:
    void HandleEvent(const CTowerAddedManualWeaponEvent& event) override;
    void HandleEvent(const CTowerRemovedEvent& event) override;
    void HandleEvent(const CTowerRemovedManualWeaponEvent& event) override;
};
