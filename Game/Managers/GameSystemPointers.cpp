/*
 * Creates the game's systems, publishes their addresses in the registry, and then drives them
 * through it. CreateGameSystems has to run before any other method here except the destructor,
 * because the others follow pointers that are null until then. Three owned structs hold the
 * objects and the registry's public pointers lead into them, so a manager finds another one
 * without owning it. UpdateGameSystems advances the simulation by one step, and ResetGameSystems
 * empties the managers but leaves them wired for the next game. The latency functions at the end
 * are separate and share one small list of samples.
 */
#include "Game/Managers/GameSystemPointers.h"

#include "Framework/IO/SafeFile.h"
#include "Game/Factories/Plimbs/PlimbAbilityFactory.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/ProjectileSkinDataList.h"
#include "Game/Factories/Rules/RoundFactory.h"
#include "Game/Factories/Towers/LabFactory.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Factories/Towers/UpgradeFactory.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/DailyRewardsManager.h"
#include "Game/Managers/FakeSubscriptionManager.h"
#include "Game/Managers/MasteryManager.h"
#include "Game/Managers/SocialLeaderboard.h"
#include "Game/Managers/SpecialEvents/BossManager.h"
#include "Game/Managers/SpecialEvents/MixNMatchManager.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Managers/SpecialEvents/PlimbvasionManager.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Managers/SpecialEvents/TeamEventManagers.h"
#include "Game/Managers/SpecialEvents/TheCrucibleManager.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Paths/PathManager.h"
#include "Game/Objects/Plimbs/Abilities/PlimbAbility.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Profile/SavedGames.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/ManualWeaponManager.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"

#include <deque>
#include <numeric>

// They go in reverse order, after the managers have been emptied.
struct CGameSystemPointers::SOwnedSystems
{
    // Declared first and so destroyed last: the profile outlives each manager and factory below
    // it.
    CPlayerProfileV1 profile;
    CSavedGames savedGames;
    CSocialLeaderboard socialLeaderboard;
    CProjectileSkinDataList projectileSkins;
    CProjectileSkinDataList towerSkins;
    CPlimbAbilityList bossAbilities;
    CManualWeaponManager manualWeaponManager;

    CPlimbManager plimbManager;
    CWeaponTaskManager weaponTaskManager;
    CAircraftManager aircraftManager;
    CTowerManager towerManager;
    CPathManager pathManager;
    CRoundManager roundManager;

    // Their prototypes are game objects, which may call on the managers as they go.
    CPlimbAbilityFactory plimbAbilityFactory;
    CPlimbFactory plimbFactory;
    CRoundFactory roundFactory;
    CLabFactory labFactory;
    CSpecialtyFactory specialtyFactory;
    CUpgradeFactory upgradeFactory;
    CWeaponFactory weaponFactory;
    CTowerFactory towerFactory;
};

// Destroyed before SOwnedSystems, because m_eventManagers is declared after m_owned. An event
// manager may therefore still reach the profile, factories and managers while it goes.
struct CGameSystemPointers::SEventManagers
{
    // All seven managers are constructed before the body publishes the first address, so none of
    // their constructors can count on finding a sibling through the registry.
    explicit SEventManagers(CGameSystemPointers& systems)
        : odyssey(systems), boss(systems), plimbvasion(systems), crucible(systems), mixNMatch(systems),
          preferredMonkey(systems), monkeyTeam(systems)
    {
        systems.odysseyManager = &odyssey;
        systems.bossManager = &boss;
        systems.plimbvasionManager = &plimbvasion;
        systems.crucibleManager = &crucible;
        systems.mixNMatchManager = &mixNMatch;
        systems.preferredMonkeyManager = &preferredMonkey;
        systems.monkeyTeamManager = &monkeyTeam;
        CSpecialsManager::GetInstance().SetGameSystems(&systems);
    }
    // The specials manager is not owned here, so without this it would keep the address of a
    // registry that is going away.
    ~SEventManagers() { CSpecialsManager::GetInstance().SetGameSystems(nullptr); }

    COdysseyManager odyssey;
    CBossManager boss;
    CPlimbvasionManager plimbvasion;
    CTheCrucibleManager crucible;
    CMixNMatchManager mixNMatch;
    CPreferredMonkeyManager preferredMonkey;
    CMonkeyTeamManager monkeyTeam;
};

// Built after the event managers and destroyed before them, so these constructors already find the
// event managers in the registry.
struct CGameSystemPointers::SProgressManagers
{
    explicit SProgressManagers(CGameSystemPointers& systems)
        : mastery(systems), dailyQuests(systems), dailyRewards(systems), fakeSubscriptions(systems)
    {
        systems.masteryManager = &mastery;
        systems.dailyQuestManager = &dailyQuests;
        systems.dailyRewardsManager = &dailyRewards;
        systems.fakeSubscriptionManager = &fakeSubscriptions;
    }

    CMasteryManager mastery;
    CDailyQuestManager dailyQuests;
    CDailyRewardsManager dailyRewards;
    CFakeSubscriptionManager fakeSubscriptions;
};

CGameSystemPointers::CGameSystemPointers(const IBasePointers& services) : IBasePointers(services)
{
    trackList.Load(fileIO, "tracklist.json");
    coopTrackList.Load(fileIO, "coop_tracklist.json");
}

// A registry on which CreateGameSystems never ran still waits for the background writes, but has
// no systems to empty.
CGameSystemPointers::~CGameSystemPointers()
{
    CSafeFile::WaitForBackgroundWrites();
    if (!m_owned)
        return;
    towerFactory->StopWeaponCaching();
    // The managers are emptied while all of them still exist. Only afterwards do the members go:
    // progress managers, event managers, then the owned systems.
    ResetGameSystems();
}

// Order matters: the addresses of the owned systems are published first, then the event and
// progress managers are built from the registry, and wiring follows once every pointer that it
// uses is set.
void CGameSystemPointers::CreateGameSystems()
{
    m_owned = std::make_unique<SOwnedSystems>();
    plimbManager = &m_owned->plimbManager;
    weaponTaskManager = &m_owned->weaponTaskManager;
    towerManager = &m_owned->towerManager;
    roundManager = &m_owned->roundManager;
    pathManager = &m_owned->pathManager;
    aircraftManager = &m_owned->aircraftManager;
    manualWeaponManager = &m_owned->manualWeaponManager;
    bossAbilities = &m_owned->bossAbilities;
    towerFactory = &m_owned->towerFactory;
    // Slot 1 stays as it is. While it is null, GetWeaponFactory(1) computes the index 1 && null,
    // which is 0, and returns this factory; with a partner's copy the index becomes 1.
    weaponFactories[0] = &m_owned->weaponFactory;
    plimbFactory = &m_owned->plimbFactory;
    roundFactory = &m_owned->roundFactory;
    upgradeFactory = &m_owned->upgradeFactory;
    specialtyFactory = &m_owned->specialtyFactory;
    labFactory = &m_owned->labFactory;
    plimbAbilityFactory = &m_owned->plimbAbilityFactory;
    projectileSkins = &m_owned->projectileSkins;
    towerSkins = &m_owned->towerSkins;
    profile = &m_owned->profile;
    savedGames = &m_owned->savedGames;
    socialLeaderboard = &m_owned->socialLeaderboard;
    m_eventManagers = std::make_unique<SEventManagers>(*this);
    m_progressManagers = std::make_unique<SProgressManagers>(*this);

    WireSystems();
    // The skin lists receive the registry too, so they are built only after the systems in it have
    // been wired.
    projectileSkins->BuildFromFolderData(c_ProjectileSkinFolder, this);
    towerSkins->BuildFromFolderData(c_TowerSkinFolder, this);
}

void CGameSystemPointers::WireSystems()
{
    plimbManager->SetGameSystemPointers(this);
    weaponTaskManager->SetGameSystemPointers(this);
    towerManager->SetGameSystemPointers(this);
    roundManager->SetGameSystemPointers(this);
    pathManager->systems = this;
    manualWeaponManager->SetGameSystemPointers(this);
    aircraftManager->SetGameSystemPointers(this);
    profile->SetPointers(this);
    socialLeaderboard->systems = this;
    // A new factory in SOwnedSystems must join this list, or it is never bound to the registry
    // here.
    for (CDefinitionFolder* const factory :
         std::initializer_list<CDefinitionFolder*>{towerFactory, weaponFactories[0], plimbFactory, roundFactory,
                                                   upgradeFactory, specialtyFactory, labFactory, plimbAbilityFactory})
        factory->Bind(this);
}

void CGameSystemPointers::LoadPlayerProfile()
{
    plimbManager->CreatePopEffectPool();
    profile->InitialiseRanks(fileIO);
    // Defaults come before the load. In the other order the reset would wipe out what was read.
    profile->ResetToDefaults();
    // Has to precede the load, so that the profile is read after the interrupted saves have been
    // dealt with.
    CGameProfile::FinishInterruptedSaves(*this);
    profile->InternalLoad(fileIO, profile->GetFileName(), true);
    plimbvasionManager->LoadPendingPrizes();
}

void CGameSystemPointers::UpdateGameSystems(const SGameTime& time)
{
    plimbManager->Update(time);
    weaponTaskManager->Update(time);
    towerManager->Update(time);
    // Only the round stops when the game is over or absent; the other systems keep moving.
    if (CRound* const round = roundManager->GetCurrentRound(); round && currentGame && !currentGame->m_gameOver)
        round->Update(time);
    aircraftManager->Update(time);
    bossAbilities->UpdateAll(time);
    // Comes last, so that it sees what all the updates above did to the targets during this step.
    weaponTaskManager->ClearInvalidTargets();
}

// Weapon tasks go first, while the plimbs and towers they may refer to still exist. The owned
// objects themselves stay, as do currentGame, gameRules and gameScreen, which this method does not
// clear.
void CGameSystemPointers::ResetGameSystems()
{
    weaponTaskManager->DeleteAll();
    plimbManager->DeleteAll();
    aircraftManager->DeleteAll();
    towerManager->DeleteAll();
    roundManager->Reset();
    pathManager->Clear();
    manualWeaponManager->ManualWeapons.clear();
    currentMap = nullptr;
}

namespace
{
// Being static in a function, the list is created on first use and is shared by the three
// functions below.
std::deque<double>& RecentLatencies()
{
    static std::deque<double> latencies;
    return latencies;
}
} // namespace

double GetAverageLatency()
{
    const std::deque<double>& latencies = RecentLatencies();
    // Without this, no samples would mean dividing 0.0 by 0.0, which gives NaN.
    if (latencies.empty())
        return 0.0;
    // The start value must be 0.0 and not 0, since accumulate sums in its type and an int would
    // cut off fractions. Samples of 40, 50, 60, 50 and 100 give 300 / 5 = 60.
    return std::accumulate(latencies.begin(), latencies.end(), 0.0) / static_cast<double>(latencies.size());
}

void ForgetLatencySamples()
{
    RecentLatencies().clear();
}

void AddLatencySample(double latency)
{
    constexpr size_t c_samplesKept = 5;
    std::deque<double>& latencies = RecentLatencies();
    // Dropping the oldest before adding keeps the list at five or fewer: after 1, 2, 3, 4, 5, a
    // new 6 leaves 2 to 6.
    if (latencies.size() >= c_samplesKept)
        latencies.pop_front();
    latencies.push_back(latency);
}
