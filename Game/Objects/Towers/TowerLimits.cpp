/*
 * Decides whether one more tower of a type may be placed and whether it is free. Both caps add the
 * pending towers to those in play, because the manager counts a tower only once it is added. With
 * a cap of 3, two in play and one pending give 2 + 1 >= 3, and the next is refused.
 */
#include "Game/Objects/Towers/TowerLimits.h"

#include "Game/Factories/Rules/GameRules.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"

#include <algorithm>

namespace
{

constexpr int32_t c_noTowerLimit = -1;
constexpr uint64_t c_everyTowerType = ~uint64_t{0};

// An expired one mustn't use up a place, as the manager's next update discards it.
int64_t CountPendingTowers(const CTowerManager& towers, uint64_t types)
{
    return std::ranges::count_if(towers.PendingTowers, [types](const CTowerManager::SPendingTower& pending)
                                 { return (pending.Tower->Type & types) && !pending.Tower->IsExpired; });
}

} // namespace

bool IsTowerAllowedHere(const CGameSystemPointers& systems, uint64_t type)
{
    const CGameRules& rules = *systems.gameRules;
    const CTowerManager& towers = *systems.towerManager;
    if (type & (rules.lockedTowers | rules.disallowedTowers))
        return false;
    if (rules.maxNumberOfEachTower != c_noTowerLimit &&
        towers.CountTowersOfType(type) + CountPendingTowers(towers, type) >= rules.maxNumberOfEachTower)
        return false;
    if (rules.maxNumberOfTotalTowers != c_noTowerLimit &&
        towers.CountTopLevelTowers() + CountPendingTowers(towers, c_everyTowerType) >= rules.maxNumberOfTotalTowers)
        return false;
    // Under this rule only the game's own stock counts; the profile's doesn't help.
    return !rules.freeTowersSecondRound || systems.currentGame->GetInventoryAmount(type) != 0;
}

bool IsTowerInStock(const CGameSystemPointers& systems, uint64_t type)
{
    const CGameProfile& game = *systems.currentGame;
    return game.Mode == eGameMode::Sandbox || game.GetInventoryAmount(type) != 0 ||
           systems.profile->GetTowerInventoryAmount(type) != 0;
}
