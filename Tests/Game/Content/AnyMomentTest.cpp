// A player without a plan builds, upgrades, fires, sells, pops and leaves at any moment, with the game's own towers.
// Most of what this can find is for the address sanitizer to report. PWAR_SEEDS=100-200 plays other games.

#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Maps/MapMaskModifier.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Towers/Aircraft.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/ManualWeaponManager.h"
#include "Game/Objects/Weapons/Tasks/AbilityTasks.h"
#include "Game/Objects/Weapons/Tasks/CollectableTask.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Tests/Support/BuildPaths.h"
#include "Tests/Support/HeadlessGame.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <random>

namespace
{

class CAimlessPlayer
{
public:
    explicit CAimlessPlayer(uint32_t seed) : m_game(MakeOptions(seed)), m_systems(m_game.systems), m_random(seed)
    {
        constexpr const char* c_tracks[] = {"monkey_lane", "dock_side", "igloos"}; // a pond, a bridge, a tunnel
        m_track = c_tracks[seed % std::size(c_tracks)];
        Open(true);
        for (uint64_t type = 1; type <= TOWER_WIZARD_LORD; type <<= 1)
            if (std::filesystem::exists(GetSourceFolder() + "/Assets/JSON/TowerDefinitions/" + NameOf(type) + ".tower"))
                m_types.push_back(type);
    }

    void Play(int moves)
    {
        using Move = void (CAimlessPlayer::*)();
        constexpr std::pair<int, Move> c_moves[] = {
            {14, &CAimlessPlayer::Build},        {10, &CAimlessPlayer::Upgrade},   {7, &CAimlessPlayer::Sell},
            {20, &CAimlessPlayer::UseAbility},   {8, &CAimlessPlayer::ChangeMode}, {20, &CAimlessPlayer::SendPlimbs},
            {15, &CAimlessPlayer::PopPlimb},     {4, &CAimlessPlayer::Collect},    {1, &CAimlessPlayer::EndRound},
            {1, &CAimlessPlayer::LeaveAndResume}};
        for (int i = 0; i < moves; ++i)
        {
            if (!m_systems.roundManager->running && Below(4) == 0)
                m_game.StartRound(1 + Below(c_latestRound));
            const auto* move = c_moves;
            for (int draw = Below(100); draw >= move->first; ++move)
                draw -= move->first;
            (this->*move->second)();
            for (int steps = Below(c_longestPause); steps > 0; --steps)
                Step();
        }
    }

    // What the towers leave behind must hold no Plimb for good, and must go in its time.
    void SellOut()
    {
        for (CBaseTower* tower : Towers())
            m_game.Sell(*tower);
        EXPECT_GE(m_game.StepUntil([this] { return m_systems.plimbManager->GetObjects().empty() && !IsRoundOn(); },
                                   c_longestRound),
                  0);
        m_game.StartRound(1);
        m_game.Step(c_longestAftermath);
        EXPECT_FALSE(IsRoundOn());
        for (CWeaponTask* pickup : m_game.GetTasks(TASK_COLLECTABLE))
            static_cast<CCollectableTask*>(pickup)->Collect();
        m_game.Step(c_longestAftermath / 10);

        for (const CWeaponTask* task : m_systems.weaponTaskManager->GetObjects())
            EXPECT_EQ(task->Tower.Get(), m_game.screen.dummyTower)
                << "task " << task->TaskType << " of " << NameOf(task->FiringContext.towerType) << ", weapon "
                << task->FiringContext.weaponType;
        EXPECT_EQ(m_systems.towerManager->AllTowers.size(), 0u);
        EXPECT_EQ(m_systems.aircraftManager->AllTowers.size(), 0u);
        EXPECT_EQ(m_game.screen.touchGuidedTasks, 0);
        for (const auto& [type, weapons] : m_systems.manualWeaponManager->ManualWeapons)
            for (const CWeapon* weapon : weapons)
                EXPECT_EQ(weapon->Tower, m_game.screen.dummyTower) << type;
    }

    // Of every step so far. A position that is no number spoils it.
    double GetChecksum() const { return m_checksum; }

private:
    static constexpr int c_latestRound = 30;
    static constexpr int c_longestPause = 16; // steps
    static constexpr int c_longestRound = 600 * 60;
    static constexpr int c_longestAftermath = 125 * 60; // the most lasting spikes

    static SHeadlessOptions MakeOptions(uint32_t seed)
    {
        SHeadlessOptions options;
        options.seed = seed;
        return options;
    }

    int Below(size_t limit) { return int(m_random() % limit); }
    template <class T> T AnyOf(const std::vector<T>& list) { return list.empty() ? T() : list[Below(list.size())]; }
    CVec2 AnyPoint() { return CVec2{float(20 + Below(400)), float(20 + Below(280))}; }
    std::string NameOf(uint64_t type) const { return m_systems.towerFactory->GetTypeName(type); }
    const std::vector<CBaseTower*>& Towers() const { return m_systems.towerManager->GetObjects(); }
    bool IsRoundOn() const { return m_systems.roundManager->running; }

    CBaseTower* AnyTower()
    {
        CBaseTower* const tower = AnyOf(Towers());
        return tower && !tower->IsExpired ? tower : nullptr;
    }

    void Open(bool newGame)
    {
        SGameScreenPacket packet = CHeadlessGame::MakePacket(m_track, eGameDifficulty::Hard);
        packet.newGame = newGame;
        m_screen = &m_game.Play(packet);
        m_systems.currentGame->Health = 10'000'000;
        // In place of the overlays, this player answers.
        m_game.screen.dummyTower = m_screen->GetDummyTower();
        m_game.screen.playArea = m_screen->GetPlayerArea(0);
        m_systems.gameScreen = &m_game.screen;
    }

    void Step()
    {
        m_game.Step();
        AnswerAbilities();
        for (const CPlimb* plimb : m_systems.plimbManager->GetObjects())
            m_checksum += plimb->GetX() + plimb->health;
        for (const CWeaponTask* task : m_systems.weaponTaskManager->GetObjects())
            m_checksum += task->GetX();
        for (const CBaseTower* aircraft : m_systems.aircraftManager->GetObjects())
            m_checksum += aircraft->GetX();
    }

    void AnswerAbilities()
    {
        CBaseTower* const chosen = AnyTower();
        for (CWeaponTask* task : m_game.GetTasks(TASK_OVERCLOCK))
            if (auto* overclock = static_cast<COverclockTowerTask*>(task); chosen)
                overclock->ChoosePoint(chosen->GetXY());
            else
                overclock->Cancel();
        const CWeapon* const redeploy = std::exchange(m_game.screen.redeployWeapon, nullptr);
        if (CAircraft* helicopter = redeploy && chosen ? redeploy->Tower->AsAircraft() : nullptr)
            helicopter->StartRedeploy(chosen->UniqueId, AnyPoint());
    }

    void Build()
    {
        CBaseTower* const tower = m_game.Build(NameOf(AnyOf(m_types)), AnyPoint());
        if (Below(8) == 0)
            return m_systems.towerManager->DiscardTower(tower);
        CMapMaskModifier* ground = nullptr;
        if (m_systems.currentMap->CanPlaceTower(tower, &ground); ground)
            ground->towers.push_back(tower);
        tower->MoneySpent = Below(20'000);
        m_systems.towerManager->Add(tower);
        tower->ResetChildAircraft();
        tower->SetTargetPosition(AnyPoint());
        const auto path = uint32_t(Below(c_upgradePathCount));
        for (int levels = Below(2 * c_maxUpgradeLevel); levels > 0; --levels)
            UpgradeAlong(*tower, path);
    }

    void UpgradeAlong(CBaseTower& tower, uint32_t path)
    {
        if (tower.CanUpgradeInMenu &&
            STowerInfo::CanCombineLevels(tower.GetUpgradeLevel(path) + 1, tower.GetUpgradeLevel(1 - path)))
            m_systems.towerManager->UpgradeTower(&tower, path, true);
    }

    void Upgrade()
    {
        if (CBaseTower* tower = AnyTower())
            UpgradeAlong(*tower, uint32_t(Below(c_upgradePathCount)));
    }

    void Sell()
    {
        if (CBaseTower* tower = AnyTower())
            m_game.Sell(*tower);
    }

    void UseAbility()
    {
        std::vector<CWeapon*> offered;
        for (const auto& [type, weapons] : m_systems.manualWeaponManager->ManualWeapons)
            std::ranges::copy_if(weapons, std::back_inserter(offered), &CWeapon::IsEnabled);
        if (CWeapon* weapon = AnyOf(offered))
            weapon->TryFire(weapon->Target.Get()); // whatever its cooldown
    }

    void ChangeMode()
    {
        CBaseTower* const tower = AnyTower();
        if (!tower)
            return;
        const std::vector<int32_t>& own = tower->AvailableTargetModes;
        const STowerInfo& info = *m_systems.towerFactory->GetTowerInfo(tower->Type);
        if (const int32_t mode = AnyOf(own.empty() ? info.selectableTargetModes : own);
            mode && mode != tower->TargetMode)
        {
            tower->TargetMode = mode;
            tower->FireWeaponsNow();
        }
        if (tower->Type == TOWER_ZEVIVU_ZEV)
            tower->ChildTowers.front()->AsAircraft()->SetFlightPath(Below(FLIGHT_SHAPE_COUNT), false);
        else if (tower->Type == TOWER_HELI_PILOT)
        {
            CAircraft& helicopter = *tower->ChildTowers.front()->AsAircraft();
            helicopter.SetPatrol({AnyPoint(), AnyPoint()});
            helicopter.SetFollowPoint(AnyPoint());
            helicopter.SetPathMode(AnyOf(helicopter.AvailableFlightModes));
        }
    }

    void SendPlimbs()
    {
        const std::string type = AnyOf<std::string>({"Red", "Pink", "Black", "Lead", "Rainbow", "Ceramic", "VUVA"});
        const auto coat = AnyOf<eStatusKind>({STATUS_NONE, STATUS_NONE, STATUS_CAMO, STATUS_REGEN});
        CPlimb& plimb = m_game.Spawn(type, float(Below(size_t(m_systems.plimbManager->defaultSpawnPath->GetLength()))));
        if (coat != STATUS_NONE)
            ApplyStatusEffect(coat, plimb);
    }

    // Sooner one that a weapon has hold of.
    void PopPlimb()
    {
        std::vector<CPlimb*> plimbs = m_systems.plimbManager->GetObjects();
        const auto isFree = [](const CPlimb* plimb) { return plimb->IsInPlay() && !plimb->IsPathMovementSuspended(); };
        if (!std::ranges::all_of(plimbs, isFree) && Below(2))
            std::erase_if(plimbs, isFree);
        if (CPlimb* plimb = AnyOf(plimbs))
            plimb->Damage(plimb->health, DAMAGE_PLASMA, true);
    }

    void Collect()
    {
        if (CWeaponTask* pickup = AnyOf(m_game.GetTasks(TASK_COLLECTABLE)))
            static_cast<CCollectableTask*>(pickup)->Collect();
    }

    void EndRound()
    {
        if (IsRoundOn())
            m_game.EndRound();
    }

    void LeaveAndResume()
    {
        m_screen->SaveGame();
        Open(false);
    }

    CHeadlessGame m_game;
    CGameSystemPointers& m_systems;
    CGameScreen* m_screen = nullptr;
    std::mt19937 m_random;
    std::string m_track;
    std::vector<uint64_t> m_types;
    double m_checksum = 0.0;
};

constexpr int c_aimlessMoves = 250;

auto GetAimlessSeeds()
{
    uint32_t first = 1, last = 2;
    if (const char* range = std::getenv("PWAR_SEEDS"))
        std::sscanf(range, "%u-%u", &first, &last);
    return testing::Range(first, last + 1);
}

} // namespace

class AnyMoment : public testing::TestWithParam<uint32_t>
{
};

TEST_P(AnyMoment, NothingIsLeftBehindAndTheSameMovesGiveTheSameGame)
{
    double checksum = 0.0;
    {
        CAimlessPlayer leaver(GetParam()); // with everything in flight
        leaver.Play(c_aimlessMoves);
        checksum = leaver.GetChecksum();
    }
    CAimlessPlayer seller(GetParam());
    seller.Play(c_aimlessMoves);
    EXPECT_EQ(seller.GetChecksum(), checksum);
    seller.SellOut();
}

INSTANTIATE_TEST_SUITE_P(Seeds, AnyMoment, GetAimlessSeeds());
