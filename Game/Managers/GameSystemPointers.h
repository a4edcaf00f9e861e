#pragma once

#include "Framework/Utilities/BasePointers.h"
#include "Game/Objects/Maps/TrackList.h"

#include <memory>

class C_AdManager;
class CAircraftManager;
class CBossManager;
class CDailyQuestManager;
class CDailyRewardsManager;
class CFakeSubscriptionManager;
class CGameProfile;
class CGameRules;
class CLabFactory;
class CLiveContent;
class CManualWeaponManager;
class CMap;
class CMasteryManager;
class CMixNMatchManager;
class CMonkeyTeamManager;
class CNewsFeed;
class COdysseyManager;
class CPathManager;
class CPlayerProfileV1;
class CPlimbAbilityFactory;
class CPlimbAbilityList;
class CPlimbFactory;
class CPlimbManager;
class CPlimbvasionManager;
class CPreferredMonkeyManager;
class CProjectileSkinDataList;
class CRoundFactory;
class CRoundManager;
class CSavedGames;
class CSocialLeaderboard;
class CSpecialtyFactory;
class CSteamCloud;
class CTheCrucibleManager;
class CTowerFactory;
class CTowerManager;
class CUpgradeFactory;
class CWeaponFactory;
class CWeaponTaskManager;
class IGameScreen;
struct SGameTime;

// The game's systems beside the engine's services: one record that every game screen, factory and manager is given, so
// that each reaches the others through it and none holds another. It needs no window:
//
//     CGameSystemPointers systems(services); // the services and the track lists
//     systems.CreateGameSystems();           // factories, managers, skins and a new profile, wired to the registry
//     systems.LoadPlayerProfile();
//
// Every pointer below borrows. What CreateGameSystems makes lives as long as the registry.
struct CGameSystemPointers : public IBasePointers
{
    explicit CGameSystemPointers(const IBasePointers& services);
    CGameSystemPointers(const CGameSystemPointers&) = delete;
    CGameSystemPointers& operator=(const CGameSystemPointers&) = delete;
    ~CGameSystemPointers();

    void CreateGameSystems();
    void LoadPlayerProfile();

    void UpdateGameSystems(const SGameTime& time); // one step of the simulation
    void ResetGameSystems();                       // between games

    // The first stands in for a partner who has none.
    CWeaponFactory* GetWeaponFactory(int player) const { return weaponFactories[player == 1 && weaponFactories[1]]; }

    CPlimbManager* plimbManager = nullptr;
    CWeaponTaskManager* weaponTaskManager = nullptr;
    CTowerManager* towerManager = nullptr;
    CRoundManager* roundManager = nullptr;
    CPathManager* pathManager = nullptr;
    CAircraftManager* aircraftManager = nullptr;
    CManualWeaponManager* manualWeaponManager = nullptr;
    CPlimbAbilityList* bossAbilities = nullptr;

    CTowerFactory* towerFactory = nullptr;
    CWeaponFactory* weaponFactories[2] = {}; // the second is the game screen's copy for a co-op partner, or null
    CPlimbFactory* plimbFactory = nullptr;
    CRoundFactory* roundFactory = nullptr;
    CUpgradeFactory* upgradeFactory = nullptr;
    CSpecialtyFactory* specialtyFactory = nullptr;
    CLabFactory* labFactory = nullptr;
    CPlimbAbilityFactory* plimbAbilityFactory = nullptr;
    CProjectileSkinDataList* projectileSkins = nullptr;
    CProjectileSkinDataList* towerSkins = nullptr;

    CPlayerProfileV1* profile = nullptr;
    CSavedGames* savedGames = nullptr;
    CMasteryManager* masteryManager = nullptr;
    CDailyQuestManager* dailyQuestManager = nullptr;
    CDailyRewardsManager* dailyRewardsManager = nullptr;
    CFakeSubscriptionManager* fakeSubscriptionManager = nullptr;
    CSocialLeaderboard* socialLeaderboard = nullptr;

    COdysseyManager* odysseyManager = nullptr;
    CBossManager* bossManager = nullptr;
    CPlimbvasionManager* plimbvasionManager = nullptr;
    CTheCrucibleManager* crucibleManager = nullptr;
    CMixNMatchManager* mixNMatchManager = nullptr;
    CPreferredMonkeyManager* preferredMonkeyManager = nullptr;
    CMonkeyTeamManager* monkeyTeamManager = nullptr;

    // The running game's; null between games.
    CGameProfile* currentGame = nullptr;
    CGameRules* gameRules = nullptr;
    CMap* currentMap = nullptr;
    IGameScreen* gameScreen = nullptr;

    // The application's.
    CSteamCloud* cloudSave = nullptr;
    C_AdManager* adManager = nullptr;
    CLiveContent* liveContent = nullptr;
    CNewsFeed* newsFeed = nullptr;

    CTrackList trackList;
    CTrackList coopTrackList;

private:
    struct SOwnedSystems;

    void WireSystems();

    struct SEventManagers;
    struct SProgressManagers;
    std::unique_ptr<SOwnedSystems> m_owned;
    std::unique_ptr<SEventManagers> m_eventManagers;
    std::unique_ptr<SProgressManagers> m_progressManagers;
};

// The delay to a co-op partner: the mean of the last five measurements, 0 without any.
double GetAverageLatency();
void AddLatencySample(double latency);
void ForgetLatencySamples();
