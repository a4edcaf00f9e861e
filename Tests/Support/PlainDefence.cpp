/*
 * Spends the running game's money on a simple defence. Towers come first, as many as the round
 * calls for, each on the first free ground beside the road. Then each tower standing may get one
 * early upgrade per path, out of what money is left. Nothing is remembered between calls: the
 * number of towers already standing decides which type comes next and where the search for its
 * place begins.
 */
#include "Tests/Support/PlainDefence.h"

#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Paths/Path.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Towers/TowerManager.h"

namespace
{

constexpr const char* c_plainDefence[] = {"DiruRidaze", "DiruRidaze", "TackTower", "BombTower", "SniperMonkey"};
constexpr CVec2 c_besideRoad[] = {{0.0f, 37.0f}, {0.0f, -37.0f}, {37.0f, 0.0f}, {-37.0f, 0.0f}};

// On the first free ground from that distance on.
bool BuyTowerBesideRoad(CGameSystemPointers& systems, const std::string& type, float distance)
{
    // The tower is held by a bare pointer from here on, so each way out must hand it to the tower
    // manager: Add when it stands, DiscardTower when it doesn't.
    CBaseTower* const tower = systems.towerFactory->InstantiateTower(type + ".tower", 0).release();
    const int cost = systems.gameRules->GetTowerCost(*tower, *systems.towerFactory->GetTowerInfo(tower->Type));
    const CPath& road = *systems.plimbManager->defaultSpawnPath;
    // A price above the cash skips the search altogether.
    for (; cost <= systems.currentGame->Money && distance < road.GetLength(); distance += 10.0f)
    {
        for (const CVec2 side : c_besideRoad)
        {
            tower->SetXY(road.GetPositionAtDistance(distance).position + side);
            if (!systems.currentMap->CanPlaceTower(tower))
                continue;
            // The price is also noted in the tower before it is added.
            systems.currentGame->SpendMoney(tower->MoneySpent = cost);
            systems.towerManager->Add(tower);
            return true;
        }
    }
    systems.towerManager->DiscardTower(tower);
    return false;
}

void BuyEarlyUpgrades(CGameSystemPointers& systems, CBaseTower& tower)
{
    const STowerInfo& info = *systems.towerFactory->GetTowerInfo(tower.Type);
    for (const UPGRADE_PATH path : {UPGRADE_PATH_A, UPGRADE_PATH_B})
    {
        // The level is the number of upgrades bought and so also the index of the next price. A
        // path with a single price ends at level 1.
        const auto level = static_cast<size_t>(tower.GetUpgradeLevel(path));
        if (level >= std::min<size_t>(2, info.upgradePrices[path].size()))
            continue;
        const int cost = systems.gameRules->GetUpgradeCost(tower, info.upgradePrices[path][level]);
        if (cost > systems.currentGame->Money)
            continue;
        systems.currentGame->SpendMoney(cost);
        systems.towerManager->UpgradeTower(&tower, path, true);
    }
}

} // namespace

void BuyPlainDefence(CGameSystemPointers& systems)
{
    const std::vector<CBaseTower*>& towers = systems.towerManager->GetObjects();
    // Round 7 wants 3 + 7 / 3 = 5 towers.
    const size_t wanted = 3 + static_cast<size_t>(systems.currentGame->CurrentRound) / 3;
    for (size_t next = towers.size(); next < wanted; ++next)
    {
        if (!BuyTowerBesideRoad(systems, c_plainDefence[next % std::size(c_plainDefence)],
                                150.0f + 50.0f * static_cast<float>(next)))
            break;
    }
    // Goes through a copy, so the loop doesn't depend on the manager's list staying as it is
    // during upgrades.
    for (CBaseTower* const tower : std::vector(towers))
        BuyEarlyUpgrades(systems, *tower);
}
