// Plays the game's own Plimbs, rounds and towers.

#include "Game/Events/PlimbEvents.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Events/WeaponEvents.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/SavedTower.h"
#include "Game/Objects/Towers/Aircraft.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/Projectile.h"
#include "Game/Objects/Weapons/Tasks/AbilityTasks.h"
#include "Game/Objects/Weapons/Tasks/CollectableTask.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Tests/Game/Content/ArmouryBench.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>
#include <utility>

namespace
{

constexpr int32_t c_shrineLightSlot = 7;
constexpr int32_t c_shrineAbilitySlot = 8;
constexpr int c_trackHasFilled = 14 * 60; // steps
constexpr int c_pickupsHavePaid = 2 * 60;
constexpr int c_shrineIsBuilt = 2 * 60;

struct SRoundOutcome
{
    float escaped = 0.0f;  // RBE
    size_t timeOnPath = 0; // in steps, of all Plimbs together
    uint32_t money = 0;    // from pickups
};

std::string LevelBefore(std::string levels)
{
    --levels.back();
    return levels;
}

// One tower against one round, with its abilities used once the track has filled.
SRoundOutcome PlayAlone(const std::string& type, const std::string& levels, int round)
{
    CHeadlessGame game(HairpinTrack());
    CBaseTower& tower = PlaceUpgraded(game, type, levels);

    SRoundOutcome outcome;
    const CEventCounter<CPlimbEscapedEvent> escapes(game,
                                                    [&](const CPlimbEscapedEvent& event)
                                                    {
                                                        const SPlimbInfo& info = *event.plimb->info;
                                                        outcome.escaped +=
                                                            info.rbe - info.initialHealth + event.plimb->health;
                                                    });
    const CEventCounter<CGiveMoneyEvent> pay(game,
                                             [&](const CGiveMoneyEvent& event) { outcome.money += event.Amount; });
    game.StartRound(round);
    int step = 0;
    const int steps = game.StepUntil(
        [&]
        {
            if (++step > c_trackHasFilled)
                FireAbilities(tower);
            outcome.timeOnPath += game.CountPlimbs();
            return game.systems.roundManager->AreAllWavesSpawned() && game.CountPlimbs() == 0;
        },
        c_longestRound);
    EXPECT_GT(steps, 0) << "round " << round << " does not end";
    game.EndRound();
    game.Step(c_pickupsHavePaid);
    return outcome;
}

} // namespace

TEST(Armoury, APlimbIsWorthItsHealthAndItsChildren)
{
    CHeadlessGame game;
    for (uint32_t type = PLIMB_RED; type <= PLIMB_ZUVA; type <<= 1)
    {
        const SPlimbInfo* const info = game.systems.plimbFactory->GetInfoByType(type);
        ASSERT_NE(info, nullptr) << type;
        float worth = info->initialHealth;
        for (const std::string& child : info->childPlimbs)
            worth += game.systems.plimbFactory->GetInfo(child)->rbe;
        EXPECT_EQ(worth, info->rbe) << type;
    }
}

class ArmouryTower : public testing::TestWithParam<const char*>
{
};

// It lets less through, holds up what it cannot pop, or pays: in a crowd, among Shy or Mending Plimbs or against
// giants.
TEST_P(ArmouryTower, NoUpgradeIsADud)
{
    constexpr int c_crowd = 30, c_shy = 28, c_mending = 24, c_giants = 63;
    // These need another tower, another mode or other Plimbs, and have tests of their own below.
    const std::set<std::string> provedElsewhere = {
        "SpikeFactory A3", "MonkeyEngineer B4", "HeliPilot A2", "HeliPilot B1", "HeliPilot B3", "Plimbchipper A1",
        "Plimbchipper A2", "RezadiDad A2",      "RezadiDad A3", "RezadiDad A4", "RezadiDad B1"};
    for (const std::string path : {"A", "B"})
    {
        const std::string otherPath = path == "A" ? "B1" : "A1"; // so that the Sap Dauber pops something
        for (int level = 1; level <= 4; ++level)
        {
            const std::string upgrade = path + std::to_string(level);
            if (provedElsewhere.contains(GetParam() + (' ' + upgrade)))
                continue;
            const auto helpsIn = [&](int round)
            {
                const SRoundOutcome before = PlayAlone(GetParam(), otherPath + LevelBefore(upgrade), round);
                const SRoundOutcome after = PlayAlone(GetParam(), otherPath + upgrade, round);
                return after.escaped < before.escaped || after.money > before.money ||
                       (after.escaped == before.escaped && after.timeOnPath > before.timeOnPath);
            };
            EXPECT_TRUE(helpsIn(c_crowd) || helpsIn(c_giants) || helpsIn(c_shy) || helpsIn(c_mending)) << upgrade;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(FirstRanks, ArmouryTower,
                         testing::Values("DiruRidaze", "TackTower", "BombTower", "SniperMonkey", "GlueGunner"),
                         [](const auto& named) { return std::string(named.param); });

INSTANTIATE_TEST_SUITE_P(MiddleRanks, ArmouryTower,
                         testing::Values("NinjaMonkey", "BoomerangThrower", "IceTower", "MonkeyApprentice",
                                         "MonkeyBuccaneer", "MortarTower"),
                         [](const auto& named) { return std::string(named.param); });

INSTANTIATE_TEST_SUITE_P(LastRanks, ArmouryTower,
                         testing::Values("ZevivuZev", "SpikeFactory", "MonkeyEngineer", "SuperMonkey", "DartlingGun",
                                         "HeliPilot", "Plimbchipper", "RezadiDad"),
                         [](const auto& named) { return std::string(named.param); });

namespace
{

// What a tower did to a file of Plimbs of one kind.
struct SStreamOutcome
{
    uint32_t statusesGained = 0;
    uint32_t statusesLost = 0;
    uint32_t pops = 0;
    bool hasDented = false;
};

SStreamOutcome SendStream(const std::string& type, const std::string& levels, const std::string& plimbType,
                          uint32_t coat = STATUS_NONE)
{
    constexpr int c_spacing = 10, c_length = 20 * 60; // steps
    CHeadlessGame game(HairpinTrack());
    CBaseTower& tower = PlaceUpgraded(game, type, levels);
    SStreamOutcome outcome;
    game.StartEmptyRound();
    for (int step = 0; step < c_length; ++step)
    {
        if (step % c_spacing == 0)
        {
            CPlimb& plimb = game.Spawn(plimbType);
            if (coat != STATUS_NONE)
                ApplyStatusEffect(coat, plimb);
        }
        if (step > c_length / 4)
            FireAbilities(tower);
        game.Step();
        for (const CPlimb* plimb : game.systems.plimbManager->GetObjects())
        {
            outcome.hasDented |= plimb->health < plimb->info->initialHealth;
            for (uint32_t status = STATUS_ICE; !plimb->popped && status <= STATUS_DAMAGE_MULTIPLIER; status <<= 1)
                (plimb->HasStatusEffect(status) ? outcome.statusesGained : outcome.statusesLost) |= status;
        }
    }
    outcome.statusesLost &= coat;
    outcome.pops = tower.PopCount;
    return outcome;
}

// The shells that a tower brings in one round, with every pickup picked as it falls or all left lying.
uint32_t Harvest(const std::string& type, const std::string& levels, bool picks)
{
    constexpr int c_roundAndRotting = 45 * 60;
    CHeadlessGame game;
    CBaseTower& tower = PlaceUpgraded(game, type, levels, {240.0f, 60.0f});
    uint32_t shells = 0;
    const CEventCounter<CGiveMoneyEvent> pay(game, [&](const CGiveMoneyEvent& event) { shells += 2 * event.Amount; });
    game.StartRound(1);
    FireAbilities(tower);
    for (int step = 0; step < c_roundAndRotting; ++step)
    {
        game.Step();
        for (CWeaponTask* pickup : picks ? game.GetTasks(TASK_COLLECTABLE) : std::vector<CWeaponTask*>())
            static_cast<CCollectableTask*>(pickup)->Collect();
    }
    game.EndRound();
    game.Step(c_pickupsHavePaid);
    tower.GetWeapon(0)->CollectMoney();
    return shells;
}

} // namespace

TEST(Armoury, AnUpgradeBringsTheStatusThatItPromises)
{
    const std::tuple<const char*, const char*, eStatusKind> promises[] = {
        {"NinjaMonkey", "B3", STATUS_STUN},
        {"BoomerangThrower", "B2", STATUS_DAZE},
        {"BoomerangThrower", "B3", STATUS_MOVE_TO_PATH},
        {"IceTower", "A2", STATUS_PERMAFROST},
        {"IceTower", "A3", STATUS_VIRAL_FROST},
        {"IceTower", "A4", STATUS_ABSOLUTE_ZERO},
        {"IceTower", "B3", STATUS_ICE_SHARDS},
        {"MonkeyApprentice", "B2", STATUS_NAPALM},
        {"MonkeyBuccaneer", "B2", STATUS_SLOW},
        {"MonkeyVillage", "B3", STATUS_SABOTAGE},
        {"MortarTower", "B2A3", STATUS_STUN},
        {"MortarTower", "A2B3", STATUS_NAPALM},
        {"ZevivuZev", "B4", STATUS_DAZE},
        {"HeliPilot", "B2", STATUS_MOVE_TO_PATH},
        {"HeliPilot", "B4", STATUS_BEE_STING},
        {"Plimbchipper", "B4", STATUS_VAC}};
    for (const auto& [type, levels, status] : promises)
    {
        const char* const plimb = status == STATUS_ICE_SHARDS ? "Ceramic" : "Pink"; // shards end with their layer
        EXPECT_FALSE(SendStream(type, LevelBefore(levels), plimb).statusesGained & status) << type << ' ' << levels;
        EXPECT_TRUE(SendStream(type, levels, plimb).statusesGained & status) << type << ' ' << levels;
    }
}

TEST(Armoury, ACoatOfSourSapEatsThreeLayers)
{
    for (const char* levels : {"B1", "A1B1"})
    {
        CHeadlessGame game(HairpinTrack());
        CBaseTower& dauber = PlaceUpgraded(game, "GlueGunner", levels);
        game.StopPlimbs();
        const CPlimb& pelter = game.Spawn("Pink", 140.0f);
        game.StepUntil([&] { return pelter.HasStatusEffect(STATUS_GLUE); });
        dauber.WeaponSlots[0]->IsEnabled = false;
        game.Step(10 * 60);
        EXPECT_EQ(dauber.PopCount, 3u) << levels;
    }
}

TEST(Armoury, AnUpgradeWipesOffWhatItPromises)
{
    for (const auto& [type, coat] :
         {std::pair("NinjaMonkey", STATUS_REGEN), std::pair("MortarTower", STATUS_CAMO),
          std::pair("MonkeyEngineer", STATUS_CAMO), std::pair("MonkeyEngineer", STATUS_REGEN)})
    {
        EXPECT_FALSE(SendStream(type, "B1", "Pink", coat).statusesLost) << type;
        EXPECT_TRUE(SendStream(type, "B2", "Pink", coat).statusesLost) << type;
    }
}

TEST(Armoury, AnUpgradeReachesThePlimbsThatItPromises)
{
    const std::tuple<const char*, const char*, const char*, eStatusKind> promises[] = {
        {"BoomerangThrower", "A2", "Lead", STATUS_NONE}, {"MonkeyBuccaneer", "A2", "Lead", STATUS_NONE},
        {"MortarTower", "A4", "White", STATUS_NONE},     {"MonkeyApprentice", "B1", "Red", STATUS_CAMO},
        {"MonkeyBuccaneer", "B1", "Red", STATUS_CAMO},   {"MortarTower", "B2", "Red", STATUS_CAMO},
        {"MonkeyBuccaneer", "B4", "BUVA", STATUS_NONE},  {"ZevivuZev", "A2", "Red", STATUS_CAMO},
        {"ZevivuZev", "A4", "Lead", STATUS_NONE},        {"SpikeFactory", "A2", "Lead", STATUS_NONE},
        {"MonkeyEngineer", "A4", "Lead", STATUS_NONE},   {"SuperMonkey", "A1", "Lead", STATUS_NONE},
        {"SuperMonkey", "B2", "Red", STATUS_CAMO},       {"SuperMonkey", "A4B2", "Red", STATUS_CAMO},
        {"DartlingGun", "A2", "Lead", STATUS_NONE},      {"DartlingGun", "B2", "Red", STATUS_CAMO},
        {"HeliPilot", "A1", "Red", STATUS_CAMO},         {"HeliPilot", "B1", "Lead", STATUS_NONE},
        {"HeliPilot", "A3", "Lead", STATUS_NONE},        {"Plimbchipper", "A2", "Lead", STATUS_NONE},
        {"Plimbchipper", "A4", "VUVA", STATUS_NONE}};
    for (const auto& [type, levels, plimb, coat] : promises)
    {
        EXPECT_EQ(SendStream(type, LevelBefore(levels), plimb, coat).pops, 0u) << type << ' ' << levels;
        EXPECT_GT(SendStream(type, levels, plimb, coat).pops, 0u) << type << ' ' << levels;
    }
    EXPECT_GT(SendStream("NinjaMonkey", "", "Red", STATUS_CAMO).pops, 0u);
    EXPECT_GT(SendStream("SpikeFactory", "", "Red", STATUS_CAMO).pops, 0u);
    EXPECT_GT(SendStream("WizardLord", "", "Red", STATUS_CAMO).pops, 0u);
    for (const char* type : {"IceTower", "MonkeyApprentice", "MortarTower"})
        EXPECT_GT(SendStream(type, "A2B2", "Lead").pops, 0u) << type;
    for (const char* type : {"ZevivuZev", "MonkeyEngineer"})
    {
        EXPECT_FALSE(SendStream(type, "B1", "Lead").hasDented) << type;
        EXPECT_TRUE(SendStream(type, "B2", "Lead").hasDented) << type;
    }
    EXPECT_GT(SendStream("TestTower", "", "Red").pops, 0u);
}

TEST(Armoury, AbilitiesThatTakeAllPlimbsTakeShyOnesToo)
{
    for (const auto& [type, levels, status] :
         {std::tuple("GlueGunner", "B4", STATUS_GLUE), std::tuple("IceTower", "A4", STATUS_ABSOLUTE_ZERO),
          std::tuple("Plimbchipper", "B4", STATUS_VAC), std::tuple("ZevivuZev", "B4", STATUS_DAZE)})
        EXPECT_TRUE(SendStream(type, levels, "Ceramic", STATUS_CAMO).statusesGained & status) << type;
}

// The daily challenge deals one tower of each list, and counts on it for these Plimbs.
TEST(Armoury, TheTowersDealtForShyPlimbsAndTinHatsPopThemByTheThirdLevel)
{
    using SBuilds = std::vector<std::pair<std::string, std::string>>;
    const SBuilds forShy = {{"DiruRidaze", "B1"},      {"SniperMonkey", "B2"}, {"NinjaMonkey", ""},
                            {"MonkeyBuccaneer", "B1"}, {"ZevivuZev", "A2"},    {"MonkeyApprentice", "B1"},
                            {"MonkeyVillage", "A2"},   {"MortarTower", "B2"},  {"DartlingGun", "B2"},
                            {"SpikeFactory", ""},      {"HeliPilot", "A1"},    {"MonkeyEngineer", "B2"},
                            {"RezadiDad", "A3"}};
    const SBuilds forTinHats = {{"SniperMonkey", "A1"},  {"BoomerangThrower", "A2"}, {"BombTower", ""},
                                {"IceTower", "B2"},      {"GlueGunner", "B1"},       {"MonkeyBuccaneer", "A2"},
                                {"ZevivuZev", "B3"},     {"SuperMonkey", "A1"},      {"MonkeyApprentice", ""},
                                {"MonkeyVillage", "A3"}, {"MortarTower", "A2"},      {"DartlingGun", "A2"},
                                {"SpikeFactory", "A2"},  {"HeliPilot", "B1"},        {"MonkeyEngineer", "B3"},
                                {"Plimbchipper", "A2"},  {"RezadiDad", "B3"}};
    const auto popsOne = [](const std::string& type, const std::string& levels, const char* plimbType, bool isShy)
    {
        constexpr int c_spacing = 60, c_length = 30 * 60; // steps
        CHeadlessGame game(HairpinTrack());
        CBaseTower* popper = &PlaceUpgraded(game, type, levels);
        if (isShy && popper->Type == TOWER_REZADI_DAD)
            popper->TargetMode = TARGET_SUBMERGE;
        if (popper->Type == TOWER_MONKEY_VILLAGE)
            popper = &game.Place("DiruRidaze", {210.0f, 160.0f});
        game.StartEmptyRound();
        for (int step = 0; step < c_length && popper->GetPopCount() == 0; step += c_spacing)
        {
            CPlimb& plimb = game.Spawn(plimbType);
            if (isShy)
                ApplyStatusEffect(STATUS_CAMO, plimb);
            game.Step(c_spacing);
        }
        return popper->GetPopCount() > 0;
    };
    for (const auto& [type, levels] : forShy)
        EXPECT_TRUE(popsOne(type, levels, "Red", true)) << type << ' ' << levels << ", Shy";
    for (const auto& [type, levels] : forTinHats)
        EXPECT_TRUE(popsOne(type, levels, "Lead", false)) << type << ' ' << levels << ", Tin Hat";
    EXPECT_FALSE(popsOne("MonkeyVillage", "A1", "Red", true));
    EXPECT_FALSE(popsOne("MonkeyVillage", "A2", "Lead", false));
}

TEST(Armoury, AWideThroatChewsMoreCrocksAtATime)
{
    EXPECT_GT(SendStream("Plimbchipper", "A1", "Ceramic").pops, SendStream("Plimbchipper", "", "Ceramic").pops);
}

TEST(Armoury, HarvestsPayWhatTheirTextsSay)
{
    const std::tuple<const char*, bool, uint32_t> harvests[] = {
        {"", true, 150},      {"", false, 0},       {"A1", true, 250},       {"A2", true, 400},  {"A3", true, 880},
        {"A4", true, 2400},   {"B1", false, 150},   {"B1", true, 180},       {"B2", false, 180}, {"B3", false, 162},
        {"A2B3", false, 432}, {"B3A2", false, 432}, {"B4", false, 162 + 900}};
    for (const auto& [levels, picks, shells] : harvests)
        EXPECT_EQ(Harvest("BananaFarm", levels, picks), shells) << levels << (picks ? ", picked" : ", left");
    EXPECT_EQ(Harvest("MonkeyBuccaneer", "B3", false), 200u);
}

TEST(Armoury, ARainDancePaysForBitesStingsAndSapToo)
{
    for (const auto& [type, levels] :
         {std::pair("Plimbchipper", ""), std::pair("BeeKeeper", ""), std::pair("GlueGunner", "B1")})
    {
        CHeadlessGame game(HairpinTrack());
        PlaceUpgraded(game, "MonkeyVillage", "B2", {230.0f, 60.0f});
        PlaceUpgraded(game, type, levels);
        const CEventCounter<CPlimbPoppedEvent> pops(game, [&](const CPlimbPoppedEvent& pop)
                                                    { EXPECT_FLOAT_EQ(pop.plimb->cashPerPop, 1.25f) << type; });
        game.StartEmptyRound();
        game.Spawn("Pink");
        game.Step(600);
        EXPECT_GT(pops.count, 0) << type;
    }
}

TEST(Armoury, AStorkThatIsCalledAsTheRoundEndsStillBringsItsParcel)
{
    CHeadlessGame game;
    CBaseTower& tree = PlaceUpgraded(game, "BananaFarm", "B4", {240.0f, 60.0f});
    const CEventCounter<CGiveMoneyEvent> pay(game, [](const CGiveMoneyEvent& event) { EXPECT_EQ(event.Amount, 450u); });
    game.StartEmptyRound();
    FireAbilities(tree);
    game.Step(60);
    game.EndRound();
    game.Step(20 * 60);
    EXPECT_EQ(pay.count, 1);
}

TEST(Armoury, ACellarThatIsDugInARoundStillTakesTheRestOfItsCrop)
{
    CHeadlessGame game;
    CBaseTower& tree = PlaceUpgraded(game, "BananaFarm", "B2", {240.0f, 60.0f});
    game.StartRound(1);
    ASSERT_GT(game.StepUntil([&] { return tree.GetWeapon(0)->RemainingAmmo == 2; }), 0);
    game.systems.towerManager->UpgradeTower(&tree, UPGRADE_PATH_B, false);
    game.Step(45 * 60);
    EXPECT_EQ(tree.GetWeapon(0)->HeldMoney, 50u);
}

TEST(Armoury, TheDrumHutHelpsItsNeighboursWithBothPathsAtOnce)
{
    CHeadlessGame game;
    const CModifierStack& near = game.Place("DiruRidaze", {200.0f, 60.0f}).Modifiers;
    const CModifierStack& far = game.Place("DiruRidaze", {210.0f, 60.0f}).Modifiers;
    CBaseTower& hut = PlaceUpgraded(game, "MonkeyVillage", "B2A4", {100.0f, 60.0f});
    game.Step(2);
    EXPECT_FLOAT_EQ(near.TargetRange(100.0f), 110.0f);
    EXPECT_FLOAT_EQ(near.Cooldown(100.0f), 88.0f);
    EXPECT_TRUE(near.CanTargetCamo(false));
    EXPECT_TRUE(near.CanPopAllPlimbs(false));
    EXPECT_EQ(near.PoppingPower(2.0f), 4u);
    EXPECT_FLOAT_EQ(near.AbilityCooldown(100.0f), 80.0f);
    EXPECT_NEAR(near.Apply(STAT_COST, 100.0f), 92.0f, 0.01f);
    EXPECT_FLOAT_EQ(near.CashPerPop(100.0f), 125.0f);
    EXPECT_FLOAT_EQ(far.TargetRange(100.0f), 100.0f);

    game.Sell(hut);
    game.Step(2);
    EXPECT_FLOAT_EQ(near.TargetRange(100.0f), 100.0f);
}

TEST(Armoury, EachGiftOfTheDrumHutComesWithItsOwnUpgrade)
{
    const auto giftsAt = [](const std::string& levels)
    {
        CHeadlessGame game;
        const CModifierStack& near = game.Place("DiruRidaze", {140.0f, 60.0f}).Modifiers;
        PlaceUpgraded(game, "MonkeyVillage", levels, {100.0f, 60.0f});
        game.Step(2);
        return std::map<std::string, bool>{{"A1", near.Cooldown(100.0f) < 100.0f},
                                           {"A2", near.CanTargetCamo(false)},
                                           {"A3", near.CanPopAllPlimbs(false)},
                                           {"A4", near.PoppingPower(2.0f) > 2u},
                                           {"B1", near.Apply(STAT_COST, 100.0f) < 100.0f},
                                           {"B2", near.CashPerPop(100.0f) > 100.0f}};
    };
    for (const char* upgrade : {"A1", "A2", "A3", "A4", "B1", "B2"})
    {
        EXPECT_FALSE(giftsAt(LevelBefore(upgrade)).at(upgrade)) << upgrade;
        EXPECT_TRUE(giftsAt(upgrade).at(upgrade)) << upgrade;
    }
}

TEST(Armoury, TheWindmillHurriesItsOwnTowerAndTheDrumRollAll)
{
    CHeadlessGame game;
    CBaseTower& hut = PlaceUpgraded(game, "MonkeyVillage", "B4", {100.0f, 60.0f});
    CBaseTower& swinger = PlaceUpgraded(game, "BoomerangThrower", "B4", {140.0f, 60.0f});
    const CBaseTower& tosser = game.Place("DiruRidaze", {168.0f, 60.0f});
    const auto paces = [&] { return std::pair(swinger.Modifiers.Cooldown(10.0f), tosser.Modifiers.Cooldown(10.0f)); };
    game.StartEmptyRound();
    FireAbilities(swinger);
    game.Step(7 * 60);
    EXPECT_EQ(paces(), std::pair(2.0f, 10.0f));
    FireAbilities(hut);
    game.Step(9 * 60);
    EXPECT_EQ(paces(), std::pair(5.0f, 5.0f));
    game.Step(2 * 60);
    EXPECT_EQ(paces(), std::pair(10.0f, 10.0f));
}

TEST(Armoury, AbilitiesOfOneBlowTakeWhatTheirTextsSayOffAThunderhead)
{
    const auto healthLost = [](const std::string& type, const std::string& levels)
    {
        CHeadlessGame game;
        CBaseTower& tower = PlaceUpgraded(game, type, levels, {240.0f, 120.0f});
        game.StartEmptyRound();
        game.StopPlimbs();
        game.Step(c_shrineIsBuilt);
        for (const std::unique_ptr<CWeaponSlot>& slot : tower.WeaponSlots)
            slot->IsEnabled = slot->GetWeapon() && slot->GetWeapon()->ManuallyFired;
        for (CBaseTower* aircraft : tower.ChildTowers)
            aircraft->IsActive = false;
        const CPlimb& giant = game.Spawn("ZUVA", 240.0f);
        const float health = giant.health;
        game.Step();
        FireAbilities(tower);
        game.Step(4 * 60);
        return health - giant.health;
    };
    EXPECT_EQ(healthLost("NinjaMonkey", "B4"), 600.0f);
    EXPECT_EQ(healthLost("MonkeyBuccaneer", "B4"), 0.0f) << "too big for the Tall Tale";
    EXPECT_GE(healthLost("MortarTower", "B4"), 4.0f);
    EXPECT_EQ(healthLost("ZevivuZev", "B4"), 20.0f);
    EXPECT_EQ(healthLost("RezadiDad", "B4"), 900.0f);
    EXPECT_EQ(healthLost("SuperMonkey", "A4"), 60.0f) << "the shrine's, woken as its lodge would";
}

// Birds, hooks, frost and pickups outlive the shot that made them.
TEST(Armoury, RoundsEndWithTheMiddleRanksAtFullStrengthOrSoldInMidFight)
{
    constexpr int c_crocksAndGiants = 52;
    for (const bool sells : {false, true})
    {
        CHeadlessGame game(HairpinTrack());
        std::vector<CBaseTower*> towers;
        for (const char* type : {"NinjaMonkey", "BoomerangThrower", "IceTower", "BananaFarm", "MonkeyApprentice",
                                 "MonkeyBuccaneer", "MonkeyVillage", "MortarTower"})
        {
            for (const char* levels : {"A4B2", "B4A2"})
                towers.push_back(&PlaceUpgraded(game, type, levels));
        }
        game.StartRound(c_crocksAndGiants);
        game.Step(2);
        for (CBaseTower* tower : towers)
            FireAbilities(*tower);
        game.Step(30);
        for (CBaseTower* tower : sells ? towers : std::vector<CBaseTower*>())
            game.Sell(*tower);
        const auto isOver = [&] { return game.systems.roundManager->AreAllWavesSpawned() && game.CountPlimbs() == 0; };
        EXPECT_GT(game.StepUntil(isOver, c_longestRound), 0) << (sells ? "sold" : "kept");
    }
}

TEST(Armoury, APheasantFliesForFifteenSecondsAndThenTheWaitBegins)
{
    for (const auto& [type, levels, slot] : {std::tuple("MonkeyApprentice", "B4", 2), std::tuple("WizardLord", "", 1)})
    {
        CHeadlessGame game;
        CBaseTower& tower = PlaceUpgraded(game, type, levels, {240.0f, 60.0f}); // the road is beyond its own reach
        game.StartEmptyRound();
        game.StopPlimbs();
        game.Spawn("Pink", 240.0f);
        FireAbilities(tower);
        game.Step(2);
        EXPECT_NEAR(game.StepUntil([&] { return tower.ChildTowers.empty(); }), 15 * 60, 5) << type;
        EXPECT_EQ(game.CountPlimbs(), 0u) << type;
        EXPECT_NEAR(tower.GetWeapon(slot)->GetRemainingCooldown(), tower.GetWeapon(slot)->CooldownTime, 0.1f) << type;
    }
}

TEST(Armoury, HeapsThatHaveTakenRootGrowFromRoundToRound)
{
    const auto heapAfterRounds = [](const std::string& levels, int rounds)
    {
        CHeadlessGame game;
        PlaceUpgraded(game, "SpikeFactory", levels, c_besideTheRoad);
        game.StartEmptyRound();
        game.Step(60);
        for (int round = 0; round < rounds; ++round)
            game.EndRound();
        const std::vector<CWeaponTask*> heaps = game.GetTasks(TASK_PROJECTILE);
        return heaps.empty() ? 0 : static_cast<CProjectile*>(heaps.front())->NumPersists;
    };
    EXPECT_EQ(heapAfterRounds("A2", 0), 10);
    EXPECT_EQ(heapAfterRounds("A2", 1), 0);
    EXPECT_EQ(heapAfterRounds("A3", 1), 15);
    EXPECT_EQ(heapAfterRounds("A3", 4), 25);
}

TEST(Armoury, TheAlarmBellAnswersAnEscapeWithHeapsAsGoodAsTheMillsOwn)
{
    for (const char* levels : {"A2B4", "B4A2"})
    {
        CHeadlessGame game;
        PlaceUpgraded(game, "SpikeFactory", levels, c_besideTheRoad).WeaponSlots.front()->IsEnabled = false;
        game.StartEmptyRound();
        game.Spawn("Red", 420.0f);
        game.Spawn("Red", 400.0f);
        game.Step(60);
        EXPECT_EQ(game.GetTasks(TASK_PROJECTILE).size(), 0u);
        game.Step(4 * 60);
        const std::vector<CWeaponTask*> heaps = game.GetTasks(TASK_PROJECTILE);
        ASSERT_EQ(heaps.size(), 20u) << "the second escape comes too soon";
        EXPECT_EQ(static_cast<CProjectile*>(heaps.front())->NumPersists, 10) << levels;
    }
}

TEST(Armoury, TheWeaverKeepsUpAsManyHelpersAsItsPaceAllowsAndTakesThemAlong)
{
    for (const auto& [levels, type, count] :
         {std::tuple("A1", TOWER_MONKEY_ENGINEER_SENTRY, 2u), std::tuple("A3", TOWER_MONKEY_ENGINEER_SENTRY, 7u),
          std::tuple("A4", TOWER_MONKEY_ENGINEER_SENTRY_TIER_4, 7u)})
    {
        CHeadlessGame game;
        CBaseTower& weaver = PlaceUpgraded(game, "MonkeyEngineer", levels, c_besideTheRoad);
        game.StartEmptyRound();
        game.Step(31 * 60);
        EXPECT_EQ(game.systems.towerManager->CountTowersOfType(type), count) << levels;
        game.Sell(weaver);
        game.Step(2);
        EXPECT_EQ(game.systems.towerManager->CountTowersOfType(type), 0u) << levels;
    }
}

TEST(Armoury, AnEelPotSwallowsCrocksWholeAndPaysWhenItIsFull)
{
    CHeadlessGame game;
    CBaseTower& weaver = PlaceUpgraded(game, "MonkeyEngineer", "B3", c_besideTheRoad);
    weaver.WeaponSlots[0]->IsEnabled = weaver.WeaponSlots[2]->IsEnabled = false;
    uint32_t shells = 0;
    const CEventCounter<CGiveMoneyEvent> pay(game, [&](const CGiveMoneyEvent& event) { shells += 2 * event.Amount; });
    const CEventCounter<CPlimbEscapedEvent> escapes(game);
    game.StartEmptyRound();
    game.Step(26 * 60);
    EXPECT_EQ(game.GetTasks(TASK_RBE_PROJECTILE).size(), 1u);
    for (int i = 0; i < 5; ++i)
        game.Spawn("Ceramic", 100.0f + 10.0f * i);
    game.StepUntil([&] { return game.CountPlimbs() == 0; });
    EXPECT_EQ(escapes.count, 1);
    EXPECT_EQ(shells, 2u * 4 * 92);
}

TEST(Armoury, TheWindUpKeyHurriesTheChosenTowerWithItsAircraftOrTheWeaverItself)
{
    CHeadlessGame game;
    CBaseTower& weaver = PlaceUpgraded(game, "MonkeyEngineer", "B4", {100.0f, 60.0f});
    const CBaseTower& flyer = PlaceUpgraded(game, "ZevivuZev", "", {300.0f, 60.0f});
    const CBaseTower& neighbour = game.Place("DiruRidaze", {328.0f, 60.0f});
    game.StartEmptyRound();
    const auto windUp = [&](const CBaseTower& chosen)
    {
        FireAbilities(weaver);
        game.Step(2);
        ASSERT_NE(game.screen.overclockTask, nullptr);
        std::exchange(game.screen.overclockTask, nullptr)->ChoosePoint(chosen.GetXY());
        game.Step(29 * 60);
    };
    windUp(flyer);
    EXPECT_FLOAT_EQ(flyer.ChildTowers.front()->Modifiers.Cooldown(10.0f), 6.0f);
    EXPECT_FLOAT_EQ(neighbour.Modifiers.Cooldown(10.0f), 10.0f);
    game.Step(32 * 60);
    EXPECT_FLOAT_EQ(flyer.ChildTowers.front()->Modifiers.Cooldown(10.0f), 10.0f);
    windUp(weaver);
    EXPECT_FLOAT_EQ(weaver.Modifiers.Cooldown(10.0f), 6.0f);
}

TEST(Armoury, EveryGiftToTheShrineWakesItsWeaponAndEveryTierIsStronger)
{
    constexpr int32_t c_tierPrices[] = {1000, 2000, 5000, 11000, 31000};
    const std::tuple<const char*, int32_t, eStatusKind> gifts[] = {{"BombTower", 10, STATUS_NONE},
                                                                   {"IceTower", 15, STATUS_ICE},
                                                                   {"GlueGunner", 20, STATUS_GLUE},
                                                                   {"DiruRidaze", 25, STATUS_NONE},
                                                                   {"MonkeyApprentice", 30, STATUS_MOVE_TO_PATH}};
    for (const auto& [giver, firstSlot, status] : gifts)
    {
        std::vector<float> effects;
        for (int32_t tier = 0; tier < 5; ++tier)
        {
            CHeadlessGame game;
            game.Place(giver, {280.0f, 100.0f}).MoneySpent = c_tierPrices[tier];
            CBaseTower& shrine = PlaceUpgraded(game, "SuperMonkey", "A4B2", c_besideTheRoad);
            game.StartEmptyRound();
            game.Step(c_shrineIsBuilt);
            ASSERT_EQ(game.systems.towerManager->GetObjects().size(), 1u);
            ASSERT_TRUE(shrine.IsWeaponActive(shrine.GetWeapon(firstSlot + tier))) << giver << tier;
            EXPECT_FALSE(shrine.IsWeaponActive(shrine.GetWeapon(0)) ||
                         shrine.IsWeaponActive(shrine.GetWeapon(c_shrineAbilitySlot)));

            // The health that a crowd loses, or how far it is held back.
            shrine.WeaponSlots[c_shrineLightSlot]->IsEnabled = false;
            std::vector<CPlimb*> crowd;
            for (int i = 0; i < 60; ++i)
            {
                crowd.push_back(&game.Spawn("Red", 180.0f + float(i)));
                crowd.back()->health = 1000.0f;
            }
            float effect = 0.0f;
            for (int step = 0; step < 110; ++step)
            {
                game.Step();
                for (const CPlimb* plimb : crowd)
                    effect += status == STATUS_NONE ? 1000.0f - plimb->health : -plimb->distance;
            }
            effects.push_back(effect);
        }
        EXPECT_GT(effects.back(), effects.front()) << giver;
        const bool isByChance = status == STATUS_MOVE_TO_PATH;
        EXPECT_TRUE(isByChance || std::ranges::adjacent_find(effects, std::greater_equal()) == effects.end()) << giver;
    }
}

TEST(Armoury, PiggybackIsOfferedOnlyOnceItIsBought)
{
    CHeadlessGame game;
    const CEventCounter<CTowerAddedManualWeaponEvent> offers(game);
    CBaseTower& perch = PlaceUpgraded(game, "HeliPilot", "B2");
    game.StartEmptyRound();
    game.Step(60);
    EXPECT_EQ(offers.count, 0);
    game.systems.towerManager->UpgradeTower(&perch, UPGRADE_PATH_B, false);
    game.Step(60);
    EXPECT_EQ(offers.count, 1);
    EXPECT_EQ(game.screen.redeployWeapon, nullptr);
    FireAbilities(perch);
    game.Step(2);
    EXPECT_NE(game.screen.redeployWeapon, nullptr);
}

TEST(Armoury, AHuntingDragonflyCatchesAPlimbFarFromItsPerch)
{
    CHeadlessGame game;
    CAircraft& dragonfly = *PlaceUpgraded(game, "HeliPilot", "A2", {400.0f, 300.0f}).ChildTowers.front()->AsAircraft();
    ASSERT_EQ(std::ranges::count(dragonfly.AvailableFlightModes, FLIGHT_PURSUIT), 1);
    dragonfly.SetPathMode(FLIGHT_PURSUIT);
    game.StopPlimbs();
    game.Spawn("Pink", 40.0f);
    EXPECT_GT(game.StepUntil([&] { return game.CountPlimbs() == 0; }, 10 * 60), 0);
}

TEST(Armoury, TheDiverTradesItsShellsForRipplesWhileItIsDown)
{
    CHeadlessGame game;
    CBaseTower& diver = PlaceUpgraded(game, "RezadiDad", "A2B2", c_besideTheRoad);
    const CModifierStack& neighbour = game.Place("DiruRidaze", {240.0f, 40.0f}).Modifiers;
    const auto playIn = [&](int32_t mode)
    {
        EXPECT_EQ(std::ranges::count(diver.AvailableTargetModes, mode), 1);
        diver.TargetMode = mode;
        diver.FireWeaponsNow();
        game.Step(2 * 60);
    };
    game.StopPlimbs();
    CPlimb& shy = game.Spawn("Red", 240.0f);
    ApplyStatusEffect(STATUS_CAMO, shy);
    playIn(TARGET_FIRST);
    EXPECT_TRUE(shy.HasStatusEffect(STATUS_CAMO));
    playIn(TARGET_SUBMERGE);
    ASSERT_EQ(game.CountPlimbs(), 1u);
    EXPECT_FALSE(shy.HasStatusEffect(STATUS_CAMO));

    game.systems.towerManager->UpgradeTower(&diver, UPGRADE_PATH_A, false);
    game.Step(2 * 60);
    EXPECT_EQ(game.CountPlimbs(), 0u);
    game.systems.towerManager->UpgradeTower(&diver, UPGRADE_PATH_A, false);
    game.Step(2);
    EXPECT_FLOAT_EQ(neighbour.AbilityCooldown(10.0f), 8.0f);
    EXPECT_TRUE(diver.Modifiers.HasDisplay(false));
    playIn(TARGET_STRONG);
    EXPECT_FLOAT_EQ(neighbour.AbilityCooldown(10.0f), 10.0f);
    EXPECT_FALSE(diver.Modifiers.HasDisplay(false));
}

TEST(Armoury, TheDiversPeriscopeAndGeyserReachWhatAnotherTowerSees)
{
    const auto pops = [](const std::string& levels, const std::string& plimb)
    {
        CHeadlessGame game;
        game.Place("GlueGunner", {60.0f, 120.0f});
        const CBaseTower& diver = PlaceUpgraded(game, "RezadiDad", levels, {440.0f, 280.0f});
        game.StopPlimbs();
        game.Spawn(plimb, 60.0f);
        game.Step(4 * 60);
        return diver.PopCount;
    };
    EXPECT_EQ(pops("", "Red"), 0u);
    EXPECT_EQ(pops("B1", "Red"), 1u);
    EXPECT_EQ(pops("B2", "Lead"), 0u);
    EXPECT_GT(pops("B3", "Lead"), 0u);
}

// Both paths at once, in either order of purchase.
TEST_P(ArmouryTower, EveryRoundEndsWithAllThatCanBeBought)
{
    for (const auto& [levels, round] : {std::pair("A4B2", 29), std::pair("B2A4", 46), std::pair("A2B4", 46)})
        PlayAlone(GetParam(), levels, round);
}

TEST(Armoury, ASavedShrineKeepsItsGiftsAndTakesNoMore)
{
    SSavedTower saved;
    {
        CHeadlessGame game;
        game.Place("BombTower", {280.0f, 100.0f}).MoneySpent = 2000;
        CBaseTower& shrine = PlaceUpgraded(game, "SuperMonkey", "B2A4", c_besideTheRoad);
        game.Step(c_shrineIsBuilt);
        saved = SSavedTower::Capture(shrine, game.systems);
    }
    CHeadlessGame game;
    saved.Rebuild(game.systems, {}, nullptr);
    const CBaseTower& shrine = *game.systems.towerManager->GetObjects().front();
    game.Place("BombTower", {280.0f, 100.0f});
    game.Step(c_shrineIsBuilt);
    EXPECT_EQ(game.systems.towerManager->GetObjects().size(), 2u);
    std::vector<uint32_t> awake;
    for (const std::unique_ptr<CWeaponSlot>& slot : shrine.WeaponSlots)
    {
        if (shrine.IsWeaponActive(slot->GetWeapon()))
            awake.push_back(slot->GetWeapon()->Type);
    }
    EXPECT_EQ(awake, (std::vector<uint32_t>{WEAPON_TEMPLE, WEAPON_TEMPLE_EXPLOSION_2}));
    EXPECT_FLOAT_EQ(shrine.GetEffectiveRange(), 145.0f);
}

TEST(Armoury, TheCousinsStandClearOfTheirCallerAndOfEachOther)
{
    for (uint32_t seed = 1; seed <= 10; ++seed)
    {
        SHeadlessOptions options;
        options.seed = seed;
        CHeadlessGame game(options);
        game.StartEmptyRound();
        FireAbilities(PlaceUpgraded(game, "DiruRidaze", "B4", c_besideTheRoad));
        game.Step(60);
        const std::vector<CBaseTower*>& towers = game.systems.towerManager->GetObjects();
        ASSERT_EQ(towers.size(), 4u);
        for (size_t i = 0; i < towers.size(); ++i)
        {
            for (size_t j = 0; j < i; ++j)
                EXPECT_GE((towers[i]->GetXY() - towers[j]->GetXY()).Length(), 27.0f) << "seed " << seed;
        }
    }
}
