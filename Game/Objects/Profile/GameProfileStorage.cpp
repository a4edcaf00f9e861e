// The game in progress and its file.

#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Events/WeaponEvents.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameScreenInterface.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/MixNMatchManager.h"
#include "Game/Managers/SpecialEvents/TeamEventManagers.h"
#include "Game/Managers/SpecialEvents/TheCrucibleManager.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Maps/MapMask.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Profile/SaveDocument.h"
#include "Game/Objects/Profile/SaveFiles.h"
#include "Game/Objects/Profile/SavedGames.h"
#include "Game/Objects/Profile/SavedTower.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Weapons/RBELimitedProjectile.h"
#include "Game/Objects/Weapons/Tasks/CollectableTask.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"

namespace
{
CVec2 GetTrackOffset(const CGameSystemPointers& systems)
{
    const CMapMask* const mask = systems.currentMap ? systems.currentMap->GetMask() : nullptr;
    return mask ? mask->origin : CVec2();
}

// What lies on the road is not saved, but for the heaps that a mill throws out anew. Others give back what they cost,
// or themselves, traps pay what they have caught, and pickups that would sell themselves are sold; the running game
// keeps them, and its cash is as it was.
struct SWorthOfRoad
{
    double cash = 0.0;
    int32_t freeHeaps = 0;
};

SWorthOfRoad ReckonRoad(const CGameSystemPointers& systems)
{
    SWorthOfRoad worth;
    const bool earns = systems.gameRules && systems.gameRules->canEarnMoney;
    for (const CWeaponTask* const task : systems.weaponTaskManager->GetObjects())
    {
        if (task->IsExpired) // as all heaps are that saw a round's end
            continue;
        if (task->TaskType == TASK_RBE_PROJECTILE && earns)
            worth.cash += c_cashFactor * static_cast<const CRBELimitedProjectile*>(task)->AbsorbedRBE;
        else if (task->TaskType == TASK_COLLECTABLE && earns)
        {
            const auto& pickup = static_cast<const CCollectableTask&>(*task);
            if (pickup.GivesCashWhenExpired)
                worth.cash += c_cashFactor * pickup.MoneyValue;
        }
        else if (task->TaskType == TASK_PROJECTILE && task->Tower && task->Tower->Type == TOWER_ROAD_SPIKES)
        {
            worth.cash += task->Tower->MoneySpent;
            worth.freeHeaps += task->Tower->MoneySpent == 0;
        }
    }
    return worth;
}
} // namespace

// All that the file holds. It is read whole before any of it is used.
struct CGameProfile::SSavedGame
{
    struct SFreeTowers
    {
        std::optional<std::string> Type;
        std::optional<int32_t> Amount;
    };
    struct SCycle
    {
        std::optional<std::string> eventId;
        std::optional<int32_t> cycle;
    };

    void Describe(CSaveDocument& file)
    {
        file.Object("Misc", CSaveDocument::REQUIRED, [this](CSaveDocument& inner) { Misc(inner); });
        file.Object("Level", CSaveDocument::REQUIRED, [this](CSaveDocument& inner) { Level(inner); });
        file.Object("Player", CSaveDocument::REQUIRED, [this](CSaveDocument& inner) { Player(inner); });
    }

    std::string MakeFileBytes()
    {
        OrderedJson document;
        CSaveDocument file(&document);
        Describe(file);
        return EncipherSave(document);
    }

    SGameChoices choices;
    SGameStanding standing;
    std::array<int32_t, 3> version = {};
    std::optional<CVec2> mapOffset;
    SharedJsonObject plimbHuntRules;
    SCycle preferredMonkey, theCrucible, mixNMatch, monkeyTeam;
    std::vector<SFreeTowers> inventory;
    std::vector<SSavedTower> towers;

private:
    void Misc(CSaveDocument& file)
    {
        file.Required("TimePlayed", standing.TimePlayed);
        file.Object("Version", CSaveDocument::REQUIRED,
                    [this](CSaveDocument& inner)
                    {
                        inner.WriteOnly("Major", version[0]);
                        inner.WriteOnly("Minor", version[1]);
                        inner.WriteOnly("Revision", version[2]);
                    });
    }

    // An unknown name leaves the value that a new game has.
    template <class Enum>
    static void Named(CSaveDocument& file, const char* key, Enum& value, std::string (*nameOf)(Enum),
                      bool (*parse)(std::string_view, Enum&))
    {
        std::string name = nameOf(value);
        file.Required(key, name);
        parse(name, value);
    }

    void Level(CSaveDocument& file)
    {
        file.Required("MissionId", choices.MissionId);
        file.Optional("MissionLocId", choices.MissionLocId);
        file.Required("Level", choices.Level);
        Named(file, "Mode", choices.Mode, ModeName, ParseModeName);
        Named(file, "Difficulty", choices.Difficulty, DifficultyName, ParseDifficultyName);
        Named(file, "GameType", choices.GameType, GameTypeName, ParseGameTypeName);
        file.Optional("AllowedTowers", choices.AllowedTowers);
        file.Optional("MapOffset", mapOffset);
    }

    void Player(CSaveDocument& file)
    {
        file.Required("Health", standing.Health);
        file.Required("Money", standing.Money);
        file.Required("CurrentRound", standing.CurrentRound);
        file.Optional("FastTrackEnabled", standing.FastTrackEnabled);
        file.Optional("ReverseEnabled", choices.ReverseEnabled);
        file.Optional("ClassicEnabled", choices.ClassicEnabled);
        file.Optional("Mastery", choices.Mastery);
        file.Optional("MasteryLevel", choices.MasteryLevel);
        file.Optional("CollectibleEventID", choices.CollectibleEventID);
        file.Optional("CollectibleReward", choices.CollectibleReward);
        file.Optional("CollectibleStartDay", choices.CollectibleStartDay);
        PlimbHunt(file);
        Cycle(file, "PreferredMonkey", preferredMonkey);
        file.Optional("PreferredMonkeyRewardConditionsMet", standing.PreferredMonkeyRewardConditionsMet);
        Cycle(file, "TheCrucible", theCrucible);
        Cycle(file, "MixNMatch", mixNMatch);
        Cycle(file, "MonkeyTeam", monkeyTeam);
        file.Optional("UsedPlimbScrambler", standing.UsedPlimbScrambler);
        file.Records("Inventory", CSaveDocument::OPTIONAL, inventory,
                     [](CSaveDocument& element, SFreeTowers& entry)
                     {
                         element.Optional("Type", entry.Type);
                         element.Optional("Amount", entry.Amount);
                     });
        file.Records("Towers", CSaveDocument::OPTIONAL, towers,
                     [](CSaveDocument& element, SSavedTower& tower) { tower.Describe(element); });
    }

    void PlimbHunt(CSaveDocument& file)
    {
        file.Optional("PlimbHuntEventID", choices.PlimbHuntEventID);
        file.Optional("PlimbHuntType", choices.PlimbHuntType);
        file.Optional("PlimbHuntRound", choices.PlimbHuntRound);
        file.Optional("PlimbHuntIndex", choices.PlimbHuntIndex);
        file.Optional("PlimbHuntMMAward", choices.PlimbHuntMMAward);
        file.Optional("PlimbHuntMMRangeX", choices.PlimbHuntMMRangeX);
        file.Optional("PlimbHuntMMRangeY", choices.PlimbHuntMMRangeY);
        file.OptionalAs<int64_t>("PlimbHuntAgentAward", choices.PlimbHuntAgentAward);
        file.Optional("PlimbHuntRespawnTime", choices.PlimbHuntRespawnTime);

        std::string rulesText = WriteJson(JsonValue(plimbHuntRules.Get()));
        file.Optional("PlimbHuntRulesStr", rulesText);
        if (JsonValue rules; file.IsReading() && ParseJson(rulesText, rules) && rules.is_object())
            plimbHuntRules.Set(rules.get_ref<const JsonObject&>());
    }

    static void Cycle(CSaveDocument& file, const std::string& event, SCycle& saved)
    {
        file.Optional(event + "EventID", saved.eventId);
        file.Optional(event + "EventCycle", saved.cycle);
    }
};

std::string CGameProfile::GetSaveFileName(eGameType type)
{
    if (type == eGameType::Odyssey)
        return "Odyssey.save";
    return type == eGameType::Plimbvasion ? "Plimbvasion.save" : "Game.save";
}

bool CGameProfile::HasSavedGame(const CGameSystemPointers& systems, eGameType type)
{
    return systems.savedGames->Exists(*systems.fileIO, GetSaveFileName(type));
}

void CGameProfile::DeleteSavedGame(const CGameSystemPointers& systems, eGameType type)
{
    systems.savedGames->Delete(*systems.fileIO, GetSaveFileName(type));
}

std::optional<CGameProfile::SSavedGame> CGameProfile::ReadSavedGame(eGameType type) const
{
    if (!HasSavedGame(m_systems, type))
        return std::nullopt;
    const std::string name = GetSaveFileName(type);
    SSavedGame saved;
    try
    {
        const JsonObject document = m_systems.savedGames->Read(*m_systems.fileIO, name);
        CSaveDocument file(document);
        saved.Describe(file);
    }
    catch (const std::exception& failure)
    {
        QZLog("GameProfile Loading error: %s: %s", name, failure.what());
        m_systems.savedGames->Refuse(*m_systems.fileIO, name);
        return std::nullopt;
    }
    return saved;
}

bool CGameProfile::Load(eGameType type, bool rebuildTowers)
{
    const std::optional<SSavedGame> saved = ReadSavedGame(type);
    if (!saved)
        return false;
    TakeOver(*saved);
    if (rebuildTowers)
        RebuildTowers(*saved);
    UpdateTrackGroup();
    m_loaded = true;
    return true;
}

void CGameProfile::TakeOver(const SSavedGame& saved)
{
    constexpr int32_t c_largestCount = 1'000'000'000; // leaves room to count on
    constexpr int32_t c_lastRound = 100'000;
    static_cast<SGameChoices&>(*this) = saved.choices;
    static_cast<SGameStanding&>(*this) = saved.standing;
    Health = std::clamp(Health, 0, c_largestCount);
    CurrentRound = std::clamp(CurrentRound, -1, c_lastRound);
    TimePlayed = std::clamp<double>(TimePlayed, 0.0, c_largestCount);
    m_plimbHuntRules = saved.plimbHuntRules;

    const auto restoreCycle = [](auto& info, const SSavedGame::SCycle& cycle, const auto* manager, auto getInfo)
    { info = std::invoke(getInfo, manager, cycle.cycle.value_or(-1), cycle.eventId.value_or("")); };
    restoreCycle(m_preferredMonkeyInfo, saved.preferredMonkey, m_systems.preferredMonkeyManager,
                 &CPreferredMonkeyManager::GetPreferredMonkeyInfoForCycle);
    if (saved.preferredMonkey.eventId && m_systems.gameScreen)
        m_systems.gameScreen->ReapplySkins();
    restoreCycle(m_theCrucibleInfo, saved.theCrucible, m_systems.crucibleManager,
                 &CTheCrucibleManager::GetTheCrucibleInfoForCycle);
    restoreCycle(m_mixNMatchInfo, saved.mixNMatch, m_systems.mixNMatchManager,
                 &CMixNMatchManager::GetMixNMatchInfoForCycle);
    restoreCycle(m_monkeyTeamInfo, saved.monkeyTeam, m_systems.monkeyTeamManager,
                 &CMonkeyTeamManager::GetMonkeyTeamInfoForCycle);

    for (const auto& [name, amount] : saved.inventory)
        if (const uint64_t type = name && amount > 0 ? GetInventoryTowerType(*name) : 0)
            Inventory[type] =
                static_cast<int32_t>(std::min<int64_t>(int64_t(Inventory[type]) + *amount, c_largestCount));
}

void CGameProfile::RebuildTowers(const SSavedGame& saved)
{
    DiscardDummyTower();
    if (m_systems.gameRules && m_systems.gameRules->waterToCrucible)
        m_dummyTower = m_systems.towerFactory->InstantiateTower("GameDummy.tower", m_coopRole);
    // On a screen of another width the track lies elsewhere.
    const CVec2 shift = saved.mapOffset ? GetTrackOffset(m_systems) - *saved.mapOffset : CVec2();
    // A Drum Hut, and the ground that it may stand on, comes before the Tarsiers and bushes that it helps from their
    // first moment on.
    const auto comesFirst = [this](const SSavedTower& tower)
    {
        constexpr uint64_t c_firstTowers = c_groundTowers | TOWER_MONKEY_VILLAGE;
        return tower.Type && (m_systems.towerFactory->GetTypeByName(*tower.Type) & c_firstTowers) != 0;
    };
    for (const bool first : {true, false})
        for (const SSavedTower& tower : saved.towers)
            if (comesFirst(tower) == first && !tower.Rebuild(m_systems, shift, m_dummyTower.get()))
                AddMoney(tower.MoneySpent); // its file may be damaged, and the next save is without it
}

bool CGameProfile::Save() const
{
    SaveInBackground();
    return m_systems.savedGames->Flush(GetSaveFileName(GameType));
}

void CGameProfile::SaveInBackground() const
{
    m_systems.savedGames->Write(*m_systems.fileIO, GetSaveFileName(GameType), MakeFileBytes());
}

void CGameProfile::SaveWithPlayer() const
{
    WriteWithPlayer(MakeFileBytes());
}

void CGameProfile::WriteWithPlayer(std::string bytes) const
{
    const std::string name = GetSaveFileName(GameType);
    CBaseFileIO& fileIO = *m_systems.fileIO;
    m_systems.profile->SaveInBackground(&fileIO, CSavedGames::Announce(fileIO, name, bytes));
    m_systems.savedGames->Write(fileIO, name, std::move(bytes));
}

void CGameProfile::FinishInterruptedSaves(const CGameSystemPointers& systems)
{
    for (const eGameType type : {eGameType::Standard, eGameType::Odyssey, eGameType::Plimbvasion})
        CSavedGames::FinishAnnounced(*systems.fileIO, GetSaveFileName(type), systems.profile->GetFileName());
}

template <class Change> void CGameProfile::ChangeSavedGame(Change change) const
{
    std::optional<SSavedGame> saved = ReadSavedGame(GameType);
    if (!saved)
        return;
    saved->version = Version;
    change(*saved);
    WriteWithPlayer(saved->MakeFileBytes());
}

void CGameProfile::AddToSavedGame(double cash, int32_t lives) const
{
    ChangeSavedGame(
        [&](SSavedGame& saved)
        {
            saved.standing.Money += cash;
            saved.standing.Health += lives;
        });
}

void CGameProfile::EndPlimbHunt()
{
    ClearPlimbHuntState();
    ChangeSavedGame([](SSavedGame& saved) { static_cast<SPlimbHuntState&>(saved.choices) = {}; });
}

std::string CGameProfile::MakeFileBytes() const
{
    SSavedGame saved;
    saved.choices = *this;
    saved.standing = *this;
    saved.version = Version;
    saved.mapOffset = GetTrackOffset(m_systems);
    saved.plimbHuntRules = m_plimbHuntRules;
    saved.preferredMonkey = {m_preferredMonkeyInfo.eventId, m_preferredMonkeyInfo.cycle};
    saved.theCrucible = {m_theCrucibleInfo.eventId, m_theCrucibleInfo.cycle};
    saved.mixNMatch = {m_mixNMatchInfo.eventId, m_mixNMatchInfo.cycle};
    saved.monkeyTeam = {m_monkeyTeamInfo.eventId, m_monkeyTeamInfo.cycle};
    const SWorthOfRoad road = ReckonRoad(m_systems);
    saved.standing.Money += road.cash;
    std::map<uint64_t, int32_t> stock = Inventory;
    stock[TOWER_ROAD_SPIKES] += road.freeHeaps;
    for (const auto& [type, count] : stock)
        if (count != 0)
            saved.inventory.push_back({m_systems.towerFactory->GetTypeName(type), count});
    for (CBaseTower* const tower : m_systems.towerManager->GetObjects())
        if (!tower->IsExpired)
            saved.towers.push_back(SSavedTower::Capture(*tower, m_systems));
    return saved.MakeFileBytes();
}
