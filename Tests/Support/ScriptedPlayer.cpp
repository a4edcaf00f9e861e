#include "Tests/Support/ScriptedPlayer.h"

#include "Framework/Utilities/Random.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/LabFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Paths/Path.h"
#include "Game/Objects/Paths/PathManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerLimits.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Weapons/FireAbilityWeapon.h"
#include "Game/Objects/Weapons/ManualWeaponManager.h"
#include "Game/Objects/Weapons/Tasks/CollectableTask.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"

#include <algorithm>
#include <map>
#include <sstream>

namespace
{

const std::map<char, std::string> c_listLetters = {
    {'T', "DiruRidaze"},       {'R', "TackTower"},      {'P', "BombTower"},    {'L', "SniperMonkey"},
    {'N', "NinjaMonkey"},      {'F', "SuperMonkey"},    {'E', "BananaFarm"},   {'G', "BoomerangThrower"},
    {'C', "MonkeyApprentice"}, {'W', "MonkeyEngineer"}, {'U', "TribalTurtle"}, {'B', "BeeKeeper"},
    {'H', "Radadactyl"},       {'S', "MeerkatSpy"},     {'D', "HeliPilot"},    {'M', "SpikeFactory"}};
constexpr const char* c_boat = "MonkeyBuccaneer";
constexpr int c_turnsOfTheList = 8;
constexpr float c_spotSpacing = 6.0f;
constexpr float c_routePointSpacing = 8.0f;
constexpr float c_usualRange = 70.0f;
// A route that towers reach for this long is worth a quarter of an unguarded one.
constexpr float c_wellGuarded = 150.0f;
// Land is short when the best spot on the water is worth this many times as much.
constexpr float c_boatAdvantage = 2.0f;

// They leave the good spots to those that need them.
bool StandsAside(const std::string& type)
{
    return type == "SniperMonkey" || type == "BananaFarm" || type == "HeliPilot";
}

float GetPlainRange(CGameSystemPointers& systems, const std::string& type)
{
    CBaseTower* const probe = systems.towerFactory->InstantiateTower(type + ".tower", 0).release();
    const float range = probe->GetEffectiveRange();
    systems.towerManager->DiscardTower(probe);
    return range;
}

CGameScreen* GetCoopGame(const CGameSystemPointers& systems)
{
    CGameScreen* const game = CGameScreen::GetRunning(systems);
    return game && game->IsCoop() ? game : nullptr;
}

float GetLengthInRange(const std::vector<CVec2>& points, CVec2 place, float range)
{
    const auto isInRange = [&](CVec2 point) { return (point - place).LengthSquared() <= range * range; };
    return c_routePointSpacing * float(std::ranges::count_if(points, isInRange));
}

std::vector<CVec2> ListPlaces(const SPlayArea& area)
{
    std::vector<CVec2> places;
    for (float y = area.minY; y < area.maxY; y += c_spotSpacing)
    {
        for (float x = area.minX; x < area.maxX; x += c_spotSpacing)
            places.push_back({x, y});
    }
    return places;
}

} // namespace

CScriptedPlayer::CScriptedPlayer(CGameSystemPointers& systems, const SShoppingList& list, uint32_t seed)
    : m_systems(systems), m_findsBestSpots(list.findsBestSpots), m_random(seed), m_places(list.places)
{
    AddWishes(list.first);
    for (int turn = 0; turn < c_turnsOfTheList; ++turn)
        AddWishes(list.thenInTurn);
}

void CScriptedPlayer::AddWishes(const std::string& words)
{
    std::istringstream stream(words);
    for (std::string word; stream >> word;)
    {
        const bool isNew = word.find(':') == std::string::npos;
        if (isNew)
            m_towers.push_back({c_listLetters.at(word.front()), std::nullopt});
        const std::string levels = word.size() > 1 ? word.substr(word.size() - 2) : "00";
        m_wishes.push_back({(isNew ? m_towers.size() : std::stoul(word)) - 1, {levels[0] - '0', levels[1] - '0'}});
    }
}

void CScriptedPlayer::Shop()
{
    if (m_routes.empty())
        SurveyRoutes();
    for (const SWish& wish : m_wishes)
    {
        SPlannedTower& planned = m_towers.at(wish.tower);
        if (!planned.place && !Buy(planned))
            return;
        if (CBaseTower* const tower = FindTower(planned); tower && !Raise(*tower, wish))
            return;
    }
}

void CScriptedPlayer::PickFruit() const
{
    // By index: what is picked leaves a text behind.
    const auto& tasks = m_systems.weaponTaskManager->GetObjects();
    for (size_t i = 0; i < tasks.size(); ++i)
    {
        if (tasks[i] && tasks[i]->TaskType == TASK_COLLECTABLE && !tasks[i]->IsExpired)
            static_cast<CCollectableTask*>(tasks[i])->Collect();
    }
}

void CScriptedPlayer::UseAbilities() const
{
    for (const auto& [type, weapons] : m_systems.manualWeaponManager->ManualWeapons)
    {
        for (CWeapon* const weapon : weapons)
        {
            if (weapon->State == WEAPON_STATE_READY && weapon->Tower->IsWeaponActive(weapon))
                FireAbilityWeapon(weapon, m_systems);
        }
    }
}

// Where to stand

void CScriptedPlayer::SurveyRoutes()
{
    for (const int start : m_systems.pathManager->GetSpawnNodes())
    {
        const CPath* const path = m_systems.pathManager->GetPath(start);
        SRoute& route = m_routes.emplace_back();
        for (float distance = 0.0f; path && distance < path->GetLength(); distance += c_routePointSpacing)
        {
            if (const SPathPosition point = path->GetPositionAtDistance(distance); !(point.flags & POSITION_HIDDEN))
                route.points.push_back(point.position);
        }
    }
}

// The length of road in range, where the least guarded route counts in full.
float CScriptedPlayer::GetWorth(CVec2 place, float range) const
{
    const float leastGuarded = std::ranges::min_element(m_routes, {}, &SRoute::guarded)->guarded;
    float worth = 0.0f;
    for (const SRoute& route : m_routes)
    {
        const float need = c_wellGuarded / (c_wellGuarded + route.guarded - leastGuarded);
        worth += need * need * GetLengthInRange(route.points, place, range);
    }
    return worth;
}

// All that are free, the best first.
std::vector<CScriptedPlayer::SSpot> CScriptedPlayer::RankSpots(const std::string& type, float range) const
{
    CBaseTower* const probe = m_systems.towerFactory->InstantiateTower(type + ".tower", 0).release();
    const SPlayArea area = m_systems.gameScreen->GetPlayerArea(m_systems.gameScreen->GetLocalPlayer());
    std::vector<SSpot> spots;
    for (const CVec2 place : m_places.empty() ? ListPlaces(area) : m_places)
    {
        probe->SetXY(place);
        if (m_systems.currentMap->CanPlaceTower(probe))
            spots.push_back({place, GetWorth(place, range)});
    }
    m_systems.towerManager->DiscardTower(probe);
    std::ranges::stable_sort(spots, std::greater(), &SSpot::worth);
    return spots;
}

// May turn the type into a boat.
std::optional<CScriptedPlayer::SSpot> CScriptedPlayer::ChooseSpot(std::string& type)
{
    const float range = StandsAside(type) ? c_usualRange : GetPlainRange(m_systems, type);
    std::vector<SSpot> spots = RankSpots(type, range);
    if (StandsAside(type) && !spots.empty())
        return spots.back();

    std::vector<SSpot> moorings = MayBuy(c_boat) ? RankSpots(c_boat, range) : std::vector<SSpot>();
    if (!moorings.empty() && (spots.empty() || moorings.front().worth > c_boatAdvantage * spots.front().worth))
    {
        type = c_boat;
        spots = std::move(moorings);
    }
    std::erase_if(spots, [](const SSpot& spot) { return spot.worth == 0.0f; });
    if (spots.empty())
        return std::nullopt;
    return spots[m_findsBestSpots ? 0 : m_random() % ((spots.size() + 1) / 2)];
}

// Buying

// By the rank, for no popup opens here to unlock anything.
bool CScriptedPlayer::MayBuy(const std::string& type) const
{
    const uint64_t flag = m_systems.towerFactory->GetTypeByName(type);
    const CPlayerProfileV1& profile = *m_systems.profile;
    return IsTowerAllowedHere(m_systems, flag) &&
           (profile.BypassRanks || profile.Rank >= m_systems.towerFactory->GetTowerInfo(flag)->rankToUnlock);
}

bool CScriptedPlayer::MayUpgrade(const CBaseTower& tower, uint32_t path) const
{
    CTowerFactory& factory = *m_systems.towerFactory;
    CPlayerProfileV1& profile = *m_systems.profile;
    const int32_t level = tower.GetUpgradeLevel(path);
    const SUpgradeGateway& gateway = factory.GetTowerInfo(tower.Type)->upgradeGateways[path].at(size_t(level));
    const int32_t otherLevel = tower.GetUpgradeLevel(path == UPGRADE_PATH_A ? UPGRADE_PATH_B : UPGRADE_PATH_A);
    return STowerInfo::CanCombineLevels(level + 1, otherLevel) &&
           level < m_systems.gameRules->GetUpgradeLimit(factory.GetTypeName(tower.Type), path) &&
           (profile.BypassRanks || (profile.Rank >= gateway.rank && profile.GetTowerXP(tower.Type) >= gateway.xp));
}

CBaseTower* CScriptedPlayer::FindTower(const SPlannedTower& planned) const
{
    for (CBaseTower* const tower : m_systems.towerManager->GetObjects())
    {
        if (planned.place && tower->IsLocal() && !tower->IsTaskCreated &&
            (tower->GetXY() - *planned.place).Length() < 1.0f)
            return tower;
    }
    return nullptr;
}

bool CScriptedPlayer::Buy(SPlannedTower& planned)
{
    std::string type = planned.type;
    const std::optional<SSpot> spot = MayBuy(type) ? ChooseSpot(type) : std::nullopt;
    if (!spot)
        return true;
    const int owner = m_systems.gameScreen->GetLocalPlayer();
    CBaseTower* const tower = m_systems.towerFactory->InstantiateTower(type + ".tower", owner).release();
    const int cost = m_systems.gameRules->GetTowerCost(*tower, *m_systems.towerFactory->GetTowerInfo(tower->Type));
    if (cost > m_systems.currentGame->Money)
    {
        m_systems.towerManager->DiscardTower(tower);
        return false;
    }
    m_systems.currentGame->SpendMoney(tower->MoneySpent = cost);
    tower->SetXY(*(planned.place = spot->place));
    tower->SetRandomSeed(uint32_t(EngineRand()));
    if (CGameScreen* const coop = GetCoopGame(m_systems))
        coop->QueueTowerForBothPlayers(tower);
    else
        m_systems.towerManager->Add(tower);
    for (SRoute& route : m_routes)
        route.guarded +=
            StandsAside(type) ? 0.0f : GetLengthInRange(route.points, spot->place, tower->GetEffectiveRange());
    return true;
}

bool CScriptedPlayer::Raise(CBaseTower& tower, const SWish& wish)
{
    const STowerInfo& info = *m_systems.towerFactory->GetTowerInfo(tower.Type);
    for (int32_t level = 0; level < c_maxUpgradeLevel; ++level)
    {
        for (const uint32_t path : {UPGRADE_PATH_A, UPGRADE_PATH_B})
        {
            if (tower.GetUpgradeLevel(path) != level || level >= wish.levels[path] || !MayUpgrade(tower, path))
                continue;
            const int cost = m_systems.gameRules->GetUpgradeCost(tower, info.upgradePrices[path][size_t(level)]);
            if (cost > m_systems.currentGame->Money)
                return false;
            m_systems.currentGame->SpendMoney(cost);
            m_systems.towerManager->UpgradeTower(&tower, path, true);
            if (CGameScreen* const coop = GetCoopGame(m_systems))
                coop->SendTowerUpgrade(&tower);
            else if (tower.Type == TOWER_SNIPER_MONKEY &&
                     path == UPGRADE_PATH_A) // its stones are now worth the biggest
                tower.TargetMode = TARGET_STRONG;
        }
    }
    return true;
}

void StockLab(CGameSystemPointers& systems, uint32_t level)
{
    for (const std::string item : {"StartingCash", "AttackSpeed", "DoublePierce", "BigPlimbSabotage"})
    {
        systems.profile->GetLabEntry(item) =
            float(systems.labFactory->GetInfo(item + ".json")->levelGateway[level - 1]);
        systems.profile->SetLabItem(item, true);
    }
    systems.towerFactory->needsRefresh = true;
}
