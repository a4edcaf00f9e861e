/*
 * Plays a small game, writes it to Game.save, and checks what a later load makes of that file. The
 * fixture owns one headless game at a time. PlayAWhile() fills it with towers, aircraft,
 * projectiles and money, a save writes it out, and Leave() swaps in a new game, so only what
 * reached the files can come back through Load(). Other tests stay in the same game and instead
 * edit, cut, damage or block the file between the save and the load. The values a test compares
 * against come from the numbers set in PlayAWhile() or from the JSON written by hand.
 */
#include "Game/Objects/Profile/GameProfile.h"

#include "Framework/Utilities/GameTime.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Maps/MapMask.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Profile/SavedGames.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Weapons/Projectile.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"
#include "Tests/Game/Objects/Profile/SaveTrials.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/TightDisk.h"

#include <gtest/gtest.h>

class SavedGame : public testing::Test
{
protected:
    SavedGame() { Leave(); }

    // What follows happens in another game.
    void Leave()
    {
        // The old game has to be gone before the next one is built. A plain assignment would
        // construct the new game first and destroy the old one afterwards, so both would exist for
        // a while.
        m_game.reset();
        m_game = std::make_unique<CHeadlessGame>();
        CHeadlessGame& game = *m_game;
        // The aircraft named in AircraftList become child towers of their pilot, which is how
        // PlayAWhile() reaches them through ChildTowers.at(0).
        game.DefineTower("HeliPilot", R"({"DefaultWeapons": [], "AircraftList": ["HeliPilotAircraft.tower"]})");
        game.DefineTower("HeliPilotAircraft", R"({"DefaultWeapons": [], "IsAircraft": true, "AircraftSpeed": 50,
                                                  "InitialFlightMode": "FollowPlayer"})");
        game.DefineTower("ZevivuZev", R"({"DefaultWeapons": [], "AircraftList": ["AcePlane.tower"]})");
        game.DefineTower("AcePlane", R"({"DefaultWeapons": [], "IsAircraft": true, "AircraftSpeed": 50,
                                         "AircraftRadius": 60, "InitialFlightMode": "FollowPath"})");
        // The order of DefaultWeapons matters: the bank is weapon 0 and takes the held money, and
        // the hand-fired farm is weapon 1 and has the cooldown of 30.
        game.DefineTower("BananaFarm", R"({"DefaultWeapons": ["MonkeyBank.weapon", "BananaFarm.weapon"]})");
        game.DefineWeapon("BananaFarm", "MonkeyBank", R"({"MaxMoney": 5000})");
        game.DefineWeapon("BananaFarm", "BananaFarm", R"({"ManuallyFired": true, "CooldownTime": 30})");
        game.DefineTower("PlimbberryBushPro", R"({"PlacementFiringSequence": [0], "TargetIsWeaponOrigin": true,
            "DefaultWeapons": ["PlimbberryBushPro.weapon", "PlimbberryBushCreepers.weapon"]})");
        const std::string thorns = R"({"Type": "Projectile", "NumPersists": 20, "CollisionType": "Continual"})";
        game.DefineWeapon("PlimbberryBushPro", "PlimbberryBushPro", R"({"MaxShots": 1, "Tasks": [)" + thorns + "]}");
        // The creepers' thorn lies below MultiFire, RandomFire and Effect, so the round trip also
        // covers a projectile that is not a direct task of its weapon.
        game.DefineWeapon(
            "PlimbberryBushPro", "PlimbberryBushCreepers",
            R"({"Tasks": [{"Type": "MultiFire", "Angles": [0], "Tasks": [{"Type": "RandomFire", "Range": 9,
                              "Tasks": [{"Type": "Effect", "Duration": 0.1, "Tasks": [)" +
                thorns + "]}]}]}]}");
    }

    // Path A is bought up first, then path B: with 3 and 2, levels 0 to 2 go to A and levels 3 and
    // 4 to B.
    CBaseTower& PlaceUpgraded(const char* type, CVec2 position, int levelA, int levelB)
    {
        CBaseTower& tower = m_game->Place(type, position);
        for (int level = 0; level < levelA + levelB; ++level)
            Systems().towerManager->UpgradeTower(&tower, level < levelA ? UPGRADE_PATH_A : UPGRADE_PATH_B, true);
        return tower;
    }

    // The order of placing fixes the indices the tests use in Towers(): 0 DiruRidaze, 1 TackTower,
    // 2 HeliPilot, 3 ZevivuZev, 4 BananaFarm, 5 PlimbberryBushPro, 6 SpikeFactory. A new tower
    // belongs at the end, or those checks look at the wrong one.
    void PlayAWhile()
    {
        PlaceUpgraded("DiruRidaze", {100, 100}, 3, 2).TargetMode = TARGET_STRONG;
        PlaceUpgraded("TackTower", {140, 100}, 0, 4).SetPopCount(77);
        Towers()[1]->Age = 6;
        CAircraft& helicopter = *m_game->Place("HeliPilot", {180, 100}).ChildTowers.at(0)->AsAircraft();
        helicopter.SetPathMode(FLIGHT_PATROL);
        helicopter.SetPatrol({{50, 50}, {300, 200}, 1});
        m_game->Place("ZevivuZev", {220, 100})
            .ChildTowers.at(0)
            ->AsAircraft()
            ->SetFlightPath(FLIGHT_SHAPE_CIRCLE, true);
        CBaseTower& farm = m_game->Place("BananaFarm", {260, 100});
        m_game->Place("PlimbberryBushPro", {300, 160}).GetWeapon(1)->Fire();
        CBaseTower& mill = PlaceUpgraded("SpikeFactory", {340, 140}, 3, 0);
        mill.GetWeapon(0)->Fire();
        mill.GetWeapon(0)->Fire();
        m_game->Step(30);
        // Every projectile gets its own count, 5, 6, 7 and so on, so that no two of them are
        // interchangeable.
        for (int32_t left = 5; CWeaponTask* const thorns : m_game->GetTasks(TASK_PROJECTILE))
            static_cast<CProjectile*>(thorns)->NumPersists = left++;
        // Money and cooldown are set after the steps, so that no further frame changes them before
        // the save.
        farm.GetWeapon(0)->AddMoney(1234);
        farm.GetWeapon(1)->StartCooldown();
        farm.GetWeapon(1)->Timer = 17.5f;
        // An eighth tower is placed and sold at once. It must leave no trace in the save, which is
        // why seven towers are expected back.
        m_game->Sell(m_game->Place("DiruRidaze", {340, 100}));

        // The totals are set last, because placing, upgrading and selling may move the money
        // before this point.
        Game().Money = 321.5;
        Game().Health = 7;
        Game().CurrentRound = 12;
        // The ice tower is listed with an amount of 0. Such an entry does not come back from the
        // file; the device with 2 does.
        Game().Inventory = {{TOWER_PLIMBSDAY_DEVICE, 2}, {TOWER_ICE_TOWER, 0}};
        Game().m_plimbHuntRules.Set({{"Speed", 2}});
    }

    // These accessors go through m_game on each call, so after Leave() they reach the new game. A
    // reference kept from before Leave() would point into the destroyed one.
    CGameSystemPointers& Systems() { return m_game->systems; }
    CGameProfile& Game() { return *Systems().currentGame; }
    CBaseFileIO& Files() { return *Systems().fileIO; }
    const std::vector<CBaseTower*>& Towers() { return Systems().towerManager->GetObjects(); }

    std::unique_ptr<CHeadlessGame> m_game;
};

// Checks the round trip twice over: by single values after the load, and by saving the loaded game
// again and comparing both documents, which also catches members that have no check of their own.
TEST_F(SavedGame, GoesOnWhereItWasLeft)
{
    PlayAWhile();
    const size_t thorns = m_game->GetTasks(TASK_PROJECTILE).size();
    EXPECT_GT(thorns, 3u) << "the bush, its creepers and the mill's heaps";
    Game().SaveInBackground();
    const JsonValue left = SaveTrials::ReadJson(Files(), "Game.save");
    Leave();
    ASSERT_TRUE(Game().Load(eGameType::Standard, true));

    ASSERT_EQ(Towers().size(), 7u);
    EXPECT_EQ(Towers()[0]->UpgradePathA, 3);
    EXPECT_EQ(Towers()[0]->TargetMode, TARGET_STRONG);
    EXPECT_EQ(Towers()[1]->UpgradePathB, 4);
    EXPECT_EQ(Towers()[1]->Age, 6u);
    EXPECT_EQ(Towers()[2]->ChildTowers.at(0)->AsAircraft()->FlightMode, FLIGHT_PATROL);
    EXPECT_EQ(Systems().aircraftManager->GetObjects().size(), 2u);
    EXPECT_EQ(Towers()[4]->GetWeapon(0)->HeldMoney, 1234u);
    // The timer was at 17.5 of a cooldown of 30, which leaves 12.5.
    EXPECT_EQ(Towers()[4]->GetWeapon(1)->GetRemainingCooldown(), 12.5f);
    EXPECT_EQ(m_game->GetTasks(TASK_PROJECTILE).size(), thorns);
    ASSERT_TRUE(Game().Save());
    // diff() lists the changes that turn one document into the other, so an empty list means they
    // are equal.
    EXPECT_EQ(JsonValue::diff(left, SaveTrials::ReadJson(Files(), "Game.save")).dump(), "[]");

    // The setup that follows a load must not treat the resumed game as a new one: the money stays
    // at 321.5 and is not replaced by the 650 to start with.
    SGameProfileSetup setup;
    setup.startingMoney = 650.0f;
    Game().SetUpGame(setup);
    EXPECT_EQ(Game().Money, 321.5);
    EXPECT_EQ(Game().Inventory, (std::map<uint64_t, int32_t>{{TOWER_PLIMBSDAY_DEVICE, 2}}));
}

// Positions are kept relative to the origin of the map's mask. The first game has it at x = 40 and
// the game after Leave() does not, so a tower placed at x = 100 comes back at 60, and the
// helicopter's patrol point moves from 50 to 10. Points on the flight path have to shift along
// with the towers, or the aircraft would patrol beside the track.
TEST_F(SavedGame, TowersMoveWithTheTrack)
{
    Systems().currentMap->GetMask()->origin = {40, 0};
    PlayAWhile();
    ASSERT_TRUE(Game().Save());
    Leave();
    ASSERT_TRUE(Game().Load(eGameType::Standard, true));
    EXPECT_EQ(Towers().at(0)->GetXY(), CVec2(60, 100));
    EXPECT_EQ(Towers().at(2)->ChildTowers.at(0)->AsAircraft()->Patrol.PatrolPointA, CVec2(10, 50));
}

TEST_F(SavedGame, ATarsierBesideADrumHutLetsOthersSeeAsFarAsBefore)
{
    // The game runs two steps before the question, so the answer is that of a game in play and not
    // of the instant after placing or loading.
    const auto seesShyPlimbs = [this]
    {
        m_game->Step(2);
        return (*std::ranges::find(Towers(), TOWER_DIRU_RIDAZE, &CBaseTower::Type))->CanDetectCamo();
    };
    m_game->Place("MonkeyVillage", {200, 140});
    m_game->Place("MeerkatSpy", {200, 100});
    m_game->Place("DiruRidaze", {263, 100}); // without the hut the Tarsier reaches 60 far
    EXPECT_TRUE(seesShyPlimbs());
    // The file then lists the spy before the hut that lengthens its reach. The DiruRidaze stands
    // 63 away from the spy, so it is seen only if the hut's bonus still arrives when the hut is
    // loaded after the spy.
    Systems().towerManager->SortForDrawing(); // which puts the hut last
    ASSERT_TRUE(Game().Save());
    Leave();
    ASSERT_TRUE(Game().Load(eGameType::Standard, true));
    EXPECT_TRUE(seesShyPlimbs());
}

// Of the five entries only the last becomes a tower. The others have an unknown type, an aircraft
// in place of a tower, a position of three numbers, and no PopCount. The aircraft's MoneySpent of
// 300 is paid back.
TEST_F(SavedGame, WhatNoTowerCanBeIsCutOrPaidBack)
{
    // Saving the empty game first gives a valid file around the list, so the entries below are the
    // only thing wrong with it.
    ASSERT_TRUE(Game().Save());
    JsonValue file = SaveTrials::ReadJson(Files(), "Game.save");
    file["Player"]["Towers"] = JsonValue::parse(R"([
        {"Type": "../Nobody", "Position": [1, 2], "PopCount": 0, "Target": 1},
        {"Type": "AcePlane", "Position": [1, 2], "PopCount": 0, "Target": 1, "MoneySpent": 300},
        {"Type": "DiruRidaze", "Position": [1, 2, 3], "PopCount": 0, "Target": 1},
        {"Type": "DiruRidaze", "Position": [1, 2], "Target": 1},
        {"Type": "DiruRidaze", "Position": [1, 2], "PopCount": 0, "Target": 1024, "UpgradePathA": 4000000000,
         "UpgradePathB": 4, "WeaponCooldowns": [[99, 1], [-1, 1]]}])");
    SaveTrials::WriteDocument(Files(), "Game.save", file.dump());
    // With false as its second argument Load() brings back the money but no towers, which gives
    // the balance before the refund.
    ASSERT_TRUE(Game().Load(eGameType::Standard, false));
    EXPECT_TRUE(Towers().empty());
    const double money = Game().Money;
    ASSERT_TRUE(Game().Load(eGameType::Standard, true));
    EXPECT_EQ(Game().Money, money + 300.0);
    ASSERT_EQ(Towers().size(), 1u);
    // The last entry is cut to what a tower can have: path A from 4000000000 to 4, path B from 4
    // to 2, and the target 1024 becomes TARGET_FIRST. Its cooldowns for weapons 99 and -1 match no
    // weapon and must not be followed.
    EXPECT_EQ(Towers()[0]->UpgradePathA, 4);
    EXPECT_EQ(Towers()[0]->UpgradePathB, 2);
    EXPECT_EQ(Towers()[0]->TargetMode, TARGET_FIRST);
}

TEST_F(SavedGame, ACutFileIsPutAsideAndAFailedSaveIsMadeUpLater)
{
    PlayAWhile();
    ASSERT_TRUE(Game().Save());
    const std::string whole = SaveTrials::ReadDocument(Files(), "Game.save");
    {
        // The disk is tight only inside this block. The failed save stays in memory, so Load()
        // finds the 5.0 there while the file keeps its earlier bytes.
        const CTightDisk full(100);
        Game().Money = 5.0;
        EXPECT_FALSE(Game().Save());
        ASSERT_TRUE(Game().Load(eGameType::Standard, false));
        EXPECT_EQ(Game().Money, 5.0) << "it can be resumed from memory";
        EXPECT_EQ(SaveTrials::ReadDocument(Files(), "Game.save"), whole);
    }
    EXPECT_TRUE(Systems().savedGames->HasFailed());
    ++g_GameTime.wallClock;
    // With room on the disk again the kept save is written without another call of Save(), and
    // Flush() reports whether that worked.
    Systems().savedGames->RetryFailed(Files());
    EXPECT_TRUE(Systems().savedGames->Flush("Game.save"));
    EXPECT_EQ(SaveTrials::ReadJson(Files(), "Game.save")["Player"]["Money"], 5.0);
    Game().GameType = eGameType::Odyssey;
    ASSERT_TRUE(Game().Save());
    EXPECT_EQ(SaveTrials::ReadJson(Files(), "Game.save")["Player"]["Money"], 5.0);

    Leave();
    // Half a document cannot be parsed. The load is refused without placing any tower, and the
    // bytes are kept unchanged under another name.
    const std::string half = whole.substr(0, whole.size() / 2);
    SaveTrials::WriteDocument(Files(), "Game.save", half);
    EXPECT_FALSE(Game().Load(eGameType::Standard, true));
    EXPECT_TRUE(Towers().empty());
    EXPECT_EQ(SaveTrials::ReadDocument(Files(), "RefusedGame.save"), half);
}

TEST_F(SavedGame, OneThatCannotBeOpenedIsNeverWrittenOver)
{
    SaveTrials::MakeUnreadable(Files(), "Game.save");
    SaveTrials::SStubbornFiles stubborn;
    // Files() reads this same pointer, so until it is put back the checks below see the stubborn
    // files as well.
    CBaseFileIO* const files = std::exchange(Systems().fileIO, &stubborn);
    EXPECT_TRUE(CGameProfile::HasSavedGame(Systems(), eGameType::Standard)) << "or the player is never told";
    EXPECT_FALSE(Game().Load(eGameType::Standard, true));
    CGameProfile::DeleteSavedGame(Systems(), eGameType::Standard); // as a new game does
    EXPECT_FALSE(Game().Save());
    EXPECT_TRUE(Systems().savedGames->HasFailed());
    EXPECT_TRUE(SaveTrials::IsUnreadable(Files(), "Game.save"));

    // The stubborn files are a local of this test and the game outlives them, so the pointer must
    // be put back before the end. Only EXPECT checks stand in between, since a failing ASSERT
    // would return early and skip this. Now the save can move the unreadable file aside and take
    // its place.
    Systems().fileIO = files;
    EXPECT_TRUE(Game().Save());
    EXPECT_TRUE(SaveTrials::IsUnreadable(Files(), "RefusedGame.save"));
}

// Each save is marked by its number in Health. If 12 was the last to finish, the load must give 12
// or 13: the save under way at the kill may have got through or not, but nothing older may come
// back.
TEST_F(SavedGame, AKillDuringASaveLosesThatSaveAtMost)
{
    PlayAWhile();
    std::mt19937 random(3);
    for (int trial = SaveTrials::Count(5); trial > 0; --trial)
    {
        const int32_t finished = SaveTrials::KillWhileSaving(Game().Health, random,
                                                             [this](int32_t number)
                                                             {
                                                                 Game().Health = number;
                                                                 return Game().Save();
                                                             });
        ASSERT_GT(finished, 0);
        ASSERT_TRUE(Game().Load(eGameType::Standard, false));
        ASSERT_TRUE(Game().Health == finished || Game().Health == finished + 1);
    }
}

// Health in the game's file and Tokens in the player's file carry the same number, so a kill
// between the two writes would show as a difference. Which of two moments survives does not matter
// here, so the result of KillWhileSaving() is not used.
TEST_F(SavedGame, AKillLeavesTheGameAndThePlayerOfOneMoment)
{
    CPlayerProfileV1& player = *Systems().profile;
    std::mt19937 random(5);
    // Both files are written once beforehand, so that a kill before the first finished save still
    // leaves a pair to load.
    Game().Health = 0;
    Game().SaveWithPlayer();
    for (int trial = SaveTrials::Count(20); trial > 0; --trial)
    {
        SaveTrials::KillWhileSaving(Game().Health, random,
                                    [&](int32_t number)
                                    {
                                        Game().Health = number;
                                        player.Tokens = static_cast<uint64_t>(number);
                                        // Odd and even trials take turns between the two ways in
                                        // which game and player are saved together.
                                        if (trial % 2 == 0)
                                            Game().SaveWithPlayer();
                                        else
                                            Game().AddToSavedGame(0, 1); // bought during a round
                                        return Systems().savedGames->Flush("Game.save");
                                    });
        // This has to come before the load: a save cut off between its two files is settled here,
        // and the player's file is read directly afterwards.
        CGameProfile::FinishInterruptedSaves(Systems());
        ASSERT_TRUE(Game().Load(eGameType::Standard, false));
        ASSERT_EQ(SaveTrials::ReadJson(Files(), player.GetFileName())["Items"]["Tokens"], Game().Health);
    }
}

// A damaged file has two permitted outcomes. Either it is refused and kept byte for byte, or it
// loads and the game can then be played, saved and loaded again.
TEST_F(SavedGame, NoDamageKeepsAGameFromBeingPlayedOrRefused)
{
    PlayAWhile();
    ASSERT_TRUE(Game().Save());
    const JsonValue whole = SaveTrials::ReadJson(Files(), "Game.save");
    std::mt19937 random(4);
    for (int trial = SaveTrials::Count(40); trial > 0; --trial)
    {
        // The same game serves all trials, so it is emptied by hand. Weapon tasks and aircraft go
        // before the towers they belong to.
        Systems().weaponTaskManager->DeleteAll();
        Systems().plimbManager->DeleteAll();
        Systems().aircraftManager->DeleteAll();
        Systems().towerManager->DeleteAll();
        const std::string damaged = SaveTrials::Damage(whole, random);
        SaveTrials::WriteDocument(Files(), "Game.save", damaged);
        // A copy left by an earlier trial could otherwise be taken for the one this trial should
        // make.
        Files().FileDelete("RefusedGame.save", Files().m_document);
        if (!Game().Load(eGameType::Standard, true))
        {
            ASSERT_EQ(SaveTrials::ReadDocument(Files(), "RefusedGame.save"), damaged);
            continue;
        }
        m_game->Spawn("Red", 120);
        m_game->Step(10);
        ASSERT_TRUE(Game().Save());
        ASSERT_TRUE(Game().Load(eGameType::Standard, false)) << damaged;
    }
}

TEST_F(SavedGame, ATempleKeepsItsGiftsANestItsBirdsAndTheCrucibleItsBoost)
{
    Systems().gameRules->waterToCrucible = true;
    // The named weapon sits in slot 7, which ActiveWeaponSlots switches off. It is on after the
    // load only if the saved slots win over the definition.
    m_game->DefineTower("SuperMonkey", R"({"Upgrades": [["A", "A", "A", "A"], []], "UpgradePrices": [[1, 1, 1, 1], []],
                                           "DefaultWeapons": ["", "", "", "", "", "", "", "SuperMonkey.weapon"],
                                           "ActiveWeaponSlots": [true, true, true, true, true, true, true, false]})");
    m_game->Define("UpgradeDefinitions/SuperMonkey.upgrades", R"({"Upgrades": [{"Name": "A"}]})");
    m_game->DefineWeapon("SuperMonkey", "SuperMonkey", "{}");
    m_game->DefineTower("Radadactyl", R"({"DefaultWeapons": ["Radadactyl.weapon", "Radadactyl.weapon"]})");
    m_game->DefineWeapon("Radadactyl", "Radadactyl", R"({"TotalAmmo": 1, "RequiresTargetToFire": false})");
    ASSERT_TRUE(Game().Save());
    JsonValue file = SaveTrials::ReadJson(Files(), "Game.save");
    // The list holds nine slots for a tower that has eight, and a bird count far beyond what two
    // weapons with a TotalAmmo of 1 can hold. The last two towers differ only in the crucible
    // flag, so the second of them is the measure for the boost.
    file["Player"]["Towers"] = JsonValue::parse(R"([
        {"Type": "SuperMonkey", "Position": [50, 50], "PopCount": 0, "Target": 1, "UpgradePathA": 4,
         "EnabledWeaponSlots": [false, true, true, true, true, true, true, true, true], "TempleBonusDamage": 6},
        {"Type": "Radadactyl", "Position": [150, 50], "PopCount": 0, "Target": 1, "BirdCount": 2000000000},
        {"Type": "DiruRidaze", "Position": [250, 50], "PopCount": 0, "Target": 1, "IsInCrucible": true},
        {"Type": "DiruRidaze", "Position": [350, 50], "PopCount": 0, "Target": 1}])");
    SaveTrials::WriteDocument(Files(), "Game.save", file.dump());
    ASSERT_TRUE(Game().Load(eGameType::Standard, true));
    m_game->Step(10);
    ASSERT_EQ(Towers().size(), 4u);
    EXPECT_FALSE(Towers()[0]->CanSacrifice);
    // The bonus of 6 on top of a damage of 1 gives 7.
    EXPECT_EQ(Towers()[0]->GetWeapon(7)->EveryNthShotModifiers.at(1).Damage(1), 7u);
    EXPECT_GT(Towers()[2]->GetEffectiveRange(), Towers()[3]->GetEffectiveRange());

    ASSERT_TRUE(Game().Save());
    JsonValue towers = SaveTrials::ReadJson(Files(), "Game.save")["Player"]["Towers"];
    // The surplus ninth slot is gone, and the birds are down to 2.
    EXPECT_EQ(towers[0]["EnabledWeaponSlots"].dump(), "[false,true,true,true,true,true,true,true]");
    EXPECT_EQ(towers[0]["TempleBonusDamage"], 6);
    EXPECT_EQ(towers[1]["BirdCount"], 2);
    EXPECT_EQ(towers[2]["IsInCrucible"], true);
}
