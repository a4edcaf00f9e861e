/*
 * Checks the rules of the game screen without a window: how frame time becomes steps, what a mode
 * file, lab item or skin changes at the start, and above all what a saved game keeps. Many tests
 * follow one path: start, play or pop rounds, note the cash, leave by resuming, and compare.
 * Starting a round writes the save, so whatever happens inside that round is undone by a resume.
 * Tests that loop over new games set the packet back to new, since resuming leaves it marked as
 * saved.
 */
#include "Framework/IO/BaseFileIO.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/Factories/ProjectileSkinDataList.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Objects/DailyQuests/DailyQuest.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/UI/Selection/MapSelectInfo.h"
#include "Game/Objects/Weapons/ManualWeaponManager.h"
#include "Game/Objects/Weapons/RBELimitedProjectile.h"
#include "Tests/Game/Content/ArmouryBench.h"
#include "Tests/Game/Screens/Generic/Game/GameScreenFixture.h"
#include "Tests/Support/ImageWriter.h"

#include <cmath>
#include <filesystem>

namespace
{

// A lab item whose levels add these keys to a mode's set-up.
std::string MakeLabItem(const std::string& key, std::initializer_list<int> amounts)
{
    std::string levels;
    for (const int amount : amounts)
        levels += (levels.empty() ? "" : ",") + (R"({"FactoryData":{"Rules":{},"Setup":{")" + key) +
                  "\":" + std::to_string(amount) + "}}}";
    // The gateways are the experience needed for each level: 100 for the first amount, 500 for the
    // second, 2000 for the third.
    return R"({"Name":"","Description":"","Icon":"","LevelGateway":[100,500,2000],"Upgrades":[)" + levels + "]}";
}

} // namespace

TEST_F(GameScreen, AFrameRunsAsManyStepsAsItsTimeHoldsUpToSix)
{
    Start();
    // Counts steps by the game's own clock: each adds a sixtieth of a second to the time played,
    // and rounding removes the floating-point error.
    const auto stepsOf = [this](float frameTime)
    {
        const double before = Books().TimePlayed;
        screen->Process(SGameTime(frameTime));
        return std::lround((Books().TimePlayed - before) * 60.0);
    };
    EXPECT_EQ(stepsOf(1.0f), 6);
    // One step, not more: what the long frame held beyond its six steps was dropped. Smaller
    // remainders are kept, as the next line shows, where 0.6 and 0.6 of a step make one.
    EXPECT_EQ(stepsOf(1.0f / 60.0f), 1);
    EXPECT_EQ(stepsOf(0.01f) + stepsOf(0.01f), 1);
    screen->Pause(false);
    EXPECT_EQ(stepsOf(1.0f), 0);
    screen->Unpause();
    // The second that passed during the pause is still in hand, so even a frame of no length runs
    // the full six.
    EXPECT_EQ(stepsOf(0.0f), 6);
    screen->ToggleFastForward();
    EXPECT_EQ(stepsOf(1.0f / 60.0f), 3);
}

TEST_F(GameScreen, OnAScreenOfAboutSixtyHertzEachPictureShowsOneStep)
{
    Start();
    constexpr int c_frames = 3600;
    int uneven = 0;
    double before = Books().TimePlayed;
    for (int frame = 0; frame < c_frames; ++frame)
    {
        // Frames a little longer than a step, with 20 microseconds of jitter either way, which
        // must not show as a frame of none followed by one of two.
        screen->Process(SGameTime(1.0f / 59.94f + (frame % 2 == 0 ? 2e-5f : -2e-5f)));
        uneven += std::lround((Books().TimePlayed - std::exchange(before, Books().TimePlayed)) * 60.0) != 1;
    }
    // 3600 frames at 59.94 a second last 60.06 seconds, or about 3603.6 steps, so up to four
    // frames have to run a second step.
    EXPECT_LE(uneven, 4);
    EXPECT_NEAR(Books().TimePlayed, c_frames / 59.94, 0.02);
}

TEST_F(GameScreen, FastForwardRestsBetweenRoundsAndComesBack)
{
    Start();
    screen->RequestStartRound();
    screen->ToggleFastForward();
    PopRound();
    // The choice of fast forward is remembered while the speed rests: the next round is fast again
    // without another toggle.
    EXPECT_EQ(screen->m_gameSpeed, 1.0f);
    screen->RequestStartRound();
    EXPECT_EQ(screen->m_gameSpeed, 4.0f);
}

TEST_F(GameScreen, AGameStartsFromItsModeFilesInOrder)
{
    packet.allowedTowers = TOWER_DIRU_RIDAZE;
    // The second file wins where both set a key: the target of 7 replaces the 20 of the base file,
    // while its health of 200 stands.
    Start(R"("TargetRound": 7)", R"("Towers": [{"Type": "DiruRidaze", "Position": [100, 50], "Upgrades": [2, 1]}])");
    EXPECT_EQ(Books().Money, 1300.0);
    EXPECT_EQ(Books().Health, 200);
    EXPECT_EQ(systems.gameRules->targetRound, 7);
    // The packet names what is allowed and the rules hold what is forbidden, so the mask is
    // inverted over all 64 bits.
    EXPECT_EQ(systems.gameRules->disallowedTowers, ~uint64_t{TOWER_DIRU_RIDAZE});
    EXPECT_EQ(screen->GetPlayerArea(0).maxX, 445.0f);
    ASSERT_EQ(Towers(), 1u);
    const CBaseTower& tower = *systems.towerManager->GetObjects()[0];
    // The position in the file is moved 17 units to the left: 100 becomes 83.
    EXPECT_EQ(tower.GetXY(), CVec2(83.0f, 50.0f));
    EXPECT_EQ(std::tuple(tower.UpgradePathA, tower.UpgradePathB, tower.CanBeSold), std::tuple(2, 1, false));
}

TEST_F(GameScreen, TheLabAddsTheLevelThatTheBetterPlayerHasReached)
{
    game.Define("LabDefinitions/StartingLives.json", MakeLabItem("Health", {1, 2, 3}));
    // The level reached replaces the ones below it: 2000 gives 3 lives, not 1 + 2 + 3. With a
    // partner the higher level counts, so 100 beside 500 gives 2. An xp of -1 stands for a player
    // without the item, and on the last difficulty the lab adds nothing.
    const struct
    {
        float xp;
        uint32_t partnerXP;
        eGameDifficulty difficulty;
        int lives;
    } cases[] = {{99, 0, eGameDifficulty::Easy, 200},          {499, 0, eGameDifficulty::Easy, 201},
                 {500, 0, eGameDifficulty::Easy, 202},         {2000, 0, eGameDifficulty::Easy, 203},
                 {100, 500, eGameDifficulty::Easy, 202},       {-1, 500, eGameDifficulty::Easy, 202},
                 {2000, 500, eGameDifficulty::Dorovedidi, 200}};
    for (const auto& [xp, partnerXP, difficulty, lives] : cases)
    {
        game.Leave();
        player.SetLabItem("StartingLives", xp >= 0);
        player.GetLabEntry("StartingLives") = xp;
        packet.difficulty = difficulty;
        packet.coop = partnerXP > 0;
        packet.partner.LabItems = {"StartingLives"};
        packet.partner.LabItemValues = {partnerXP};
        Start();
        EXPECT_EQ(Books().Health, lives) << xp << " " << partnerXP;
    }
}

TEST_F(GameScreen, AGameLeftInARoundResumesAtThatRoundsStart)
{
    // Without a pause between rounds, round 3 is already running after two are played, so it is
    // not requested. A start round of 20 makes the first round played number 20.
    const struct
    {
        const char* rules;
        const char* setup;
        int roundsPlayed;
        int leftIn;
    } cases[] = {{"", "", 4, 5}, {"", R"("StartRound": 20)", 0, 20}, {R"("PauseBetweenRounds": false)", "", 2, 3}};
    for (const auto& [rules, setup, roundsPlayed, leftIn] : cases)
    {
        packet.newGame = true;
        Start(rules, setup);
        game.Place("DiruRidaze", {400.0f, 300.0f});
        for (int round = 0; round < roundsPlayed; ++round)
            PopRound();
        if (!systems.roundManager->running)
            screen->RequestStartRound();
        ASSERT_EQ(Round(), leftIn);
        // Taken after the round has begun, as the save was; the tower, the spending and the second
        // of play that follow must all be gone after the resume.
        const double cash = Books().Money;
        game.Place("DiruRidaze", {30.0f, 60.0f});
        Books().SpendMoney(100.0);
        game.Step(60);

        Resume();
        EXPECT_EQ(Books().Money, cash);
        EXPECT_EQ(Towers(), 1u);
        screen->RequestStartRound();
        // The round that was left is played again, not the one after it.
        EXPECT_EQ(Round(), leftIn);
    }
}

TEST_F(GameScreen, TheSavedGameHoldsTheWorthOfWhatLiesOnTheRoadAndOnlyOfThat)
{
    constexpr CVec2 c_road = {240.0f, 160.0f};
    for (const bool earns : {true, false})
    {
        packet.newGame = true;
        Start(earns ? "" : R"("CanEarnMoney": false)");
        game.Place("RoadSpikes", c_road).MoneySpent = 35;
        screen->RequestStartRound();
        // Waits for the last wave so that the pineapple is still unburst when the round ends.
        game.StepUntil([this] { return systems.roundManager->AreAllWavesSpawned(); });
        game.Place("ExplodingPineapple", c_road).MoneySpent = 50;
        game.Step();
        PopRound(); // the heap goes with it, and the puffball has yet to burst
        const double cash = Books().Money;
        Resume();
        // Neither the spikes, which ended with the round, nor the pineapple is paid back.
        EXPECT_EQ(Books().Money, cash);

        game.Place("RoadSpikes", c_road).MoneySpent = 35;
        game.Place("RoadSpikes", c_road); // a gift
        PlaceUpgraded(game, "MonkeyEngineer", "B3", {240.0f, 200.0f}).GetWeapon(3)->Fire();
        game.Step();
        // An absorbed value of 200 is worth 400 in cash where the mode lets the player earn.
        static_cast<CRBELimitedProjectile&>(*game.GetTasks(TASK_RBE_PROJECTILE).at(0)).AbsorbedRBE = 200;
        // The second pass saves and resumes the resumed game, which shows that the worth is paid
        // once and not again with each save.
        for (int time = 0; time < 2; ++time)
        {
            screen->RequestStartRound();
            Resume();
            // The 35 comes back even where nothing can be earned, because it was spent before. The
            // gift cost nothing and returns to the inventory instead.
            EXPECT_EQ(Books().Money, cash + 35.0 + (earns ? 400.0 : 0.0));
            EXPECT_EQ(Books().GetInventoryAmount(TOWER_ROAD_SPIKES), 1);
        }
    }
}

TEST_F(GameScreen, ACatchInTheAirIsPaidOnceToWhoPlaysOnAndToWhoLeaves)
{
    player.AutoRoundOn = true;
    const std::tuple<const char*, const char*, const char*, double> cases[] = {
        {"", "MonkeyBuccaneer", "B3", 200.0},
        {R"("CanEarnMoney": false)", "MonkeyBuccaneer", "B3", 0.0},
        {"", "BananaFarm", "", 0.0}}; // peaches that nobody picks
    for (const auto& [rules, type, levels, pay] : cases)
    {
        packet.newGame = true;
        Start(rules);
        PlaceUpgraded(game, type, levels, {400.0f, 300.0f});
        PopRound(); // the next one begins at once, and saves the game
        const double cash = Books().Money;
        ASSERT_FALSE(game.GetTasks(TASK_COLLECTABLE).empty()) << type;
        // Two seconds, enough for the catch to arrive. The save was written while it was still in
        // the air, so the resume below must add the same pay by itself.
        game.Step(120);
        EXPECT_EQ(Books().Money, cash + pay) << type;
        Resume();
        EXPECT_EQ(Books().Money, cash + pay) << type;
    }
}

TEST_F(GameScreen, ARestartForgetsTheGameButNotWhatThePlayerEarned)
{
    Start("", R"("Health": 1)");
    game.Place("DiruRidaze", {400.0f, 300.0f});
    PopRound();
    // Clears what the round brought, so that the one popup pushed next is all the queue holds.
    TakePopups();
    screen->m_popUpQueue.Push(CTowerLeveledUpEvent(TOWER_DIRU_RIDAZE, 0, 0));
    // With a single life, one Plimb getting through loses the game.
    game.Spawn("Red", 5000.0f);
    game.Step();
    ASSERT_TRUE(screen->m_gameLost);

    screen->StartLoading();
    EXPECT_FALSE(HasSavedGame());
    EXPECT_EQ(std::tuple(Books().Money, Books().Health, Round(), Towers()), std::tuple(1300.0, 1, 0, 0u));
    EXPECT_EQ(TakePopups(), std::vector{POPUP_KIND_TOWER_LEVELED_UP});
    // The restarted game must also be playable, not just look new.
    PopRound();
}

TEST_F(GameScreen, ALostGameContinuesFromItsRoundWithMoreLivesAndCash)
{
    Start("", R"("Health": 5)");
    PopRound();
    const double cash = Books().Money;
    ASSERT_TRUE(game.PlayRound());
    ASSERT_TRUE(screen->m_gameLost);
    EXPECT_EQ(Books().Health, 0);
    ASSERT_TRUE(screen->CanResumeGame());

    screen->ContinueAfterGameOver();
    // The lives are the 5 held when the round began plus 100, although the count stood at 0; the
    // cash too is reckoned from the start of the round.
    EXPECT_EQ(std::tuple(Books().Money, Books().Health, game.CountPlimbs()), std::tuple(cash + 5000.0, 105, 0u));
    Resume(); // what was paid for outlasts the program
    EXPECT_EQ(std::pair(Books().Money, Books().Health), std::pair(cash + 5000.0, 105));
    PopRound();
    // The lost round was the second, and it is the one played again.
    EXPECT_EQ(Round(), 2);
}

TEST_F(GameScreen, AQuestGoesBackWithItsRoundUnlessTheGameIsOver)
{
    game.Define("Challenges/DailyQuests.json",
                R"({"Data": [{"_ID": "POP", "Type": "PopPlimb", "Target": 900, "Reward": {"Tokens": 1}}]})");
    systems.dailyQuestManager->LoadQuestData();
    systems.dailyQuestManager->RefreshQuests(false);
    const CDailyQuest& quest = *systems.dailyQuestManager->GetActiveQuests().at(0);
    // Adds one to the quest: it stops at the first Plimb of a new round and pops it. After a full
    // round of 20 the count is therefore 21.
    const auto popSome = [&]
    {
        screen->RequestStartRound();
        ASSERT_GT(game.StepUntil([&] { return game.CountPlimbs() > 0; }), 0);
        systems.plimbManager->PopAll();
        game.Step();
    };
    Start();
    PopRound();
    popSome();
    EXPECT_EQ(quest.progress, 21);
    // The resume replays the round, so its pop is taken back; otherwise leaving again and again
    // would fill the quest.
    Resume();
    EXPECT_EQ(quest.progress, 20);
    popSome();
    // A restart gives the round up for good, so nothing can be popped twice and the 21 stays, also
    // in the profile.
    screen->RestartGame();
    game.Leave();
    EXPECT_EQ(quest.progress, 21);
    EXPECT_EQ(player.FindQuestProgress("POP")->Progress, 21);
}

TEST_F(GameScreen, AWonMissionLeavesNothingToResume)
{
    for (const eGameType type : {eGameType::Special, eGameType::Standard})
    {
        packet.gameType = type;
        Start(R"("TargetRound": 1)");
        PopRound();
        screen->SaveBetweenRounds(); // as when the window is closed
        EXPECT_EQ(HasSavedGame(), type == eGameType::Standard);
    }
}

TEST_F(GameScreen, AGameOnAnExtremeTrackCanBeLeftAtOnceBecauseItWasPaidFor)
{
    Start();
    EXPECT_FALSE(HasSavedGame());
    // Kept in a named vector, since a search in a temporary one would give no usable iterator.
    const std::vector<STrack> tracks = systems.trackList.GetAllTracks();
    packet.mapName = std::ranges::find(tracks, int{TRACK_GROUP_EXTREME}, &STrack::DIFFICULTY)->ID;
    Start();
    // No round has begun yet, so the save can come from nothing but the start itself.
    Resume();
    EXPECT_EQ(std::tuple(Round(), Books().Money, Books().Health), std::tuple(0, 1300.0, 200));
    PopRound();
    EXPECT_EQ(Round(), 1);
}

TEST_F(GameScreen, TheCousinsOfASavedGameCallNoCousins)
{
    Start();
    systems.roundManager->running = true; // their time runs only in rounds
    FireAbilities(PlaceUpgraded(game, "DiruRidaze", "B4", {400.0f, 300.0f}));
    game.Step(60);
    // The tower and the three cousins it called.
    ASSERT_EQ(Towers(), 4u);
    screen->SaveGame();
    Resume();
    EXPECT_EQ(Towers(), 4u);
    // The cousins come back as cousins: one tower stands on its own, and one weapon stands for the
    // whole call. Were they restored as ordinary towers, each could call three more.
    EXPECT_EQ(systems.towerManager->CountTopLevelTowers(), 1u);
    EXPECT_EQ(systems.manualWeaponManager->ManualWeapons.at(WEAPON_SHADOW_DOUBLE).size(), 1u);
}

TEST_F(GameScreen, WhatIsBuiltBetweenRoundsCanBeSavedWithoutSkippingARound)
{
    Start("", R"("StartRound": 20)");
    game.Place("DiruRidaze", {-200.0f, -200.0f});
    screen->SaveBetweenRounds();
    Resume();
    EXPECT_EQ(Towers(), 1u);
    screen->RequestStartRound();
    EXPECT_EQ(Round(), 20);

    game.Place("DiruRidaze", {-300.0f, -200.0f});
    // Has no effect now that the round is running: the resume returns to the save from the round's
    // start, without the second tower and with the counter at 19, one before the round to play.
    screen->SaveBetweenRounds();
    Resume();
    EXPECT_EQ(std::pair(Towers(), Round()), std::pair(size_t{1}, 19));
}

TEST_F(GameScreen, GamesThatAreNeverSavedLeaveTheSavedGameAlone)
{
    Start();
    PopRound();
    const double cash = Books().Money;
    // Copied while still marked as a new game, so that each kind below starts afresh and differs
    // from it in one respect.
    const SGameScreenPacket saved = packet;
    for (int kind = 0; kind < 3; ++kind)
    {
        packet = saved;
        packet.mode = kind == 0 ? eGameMode::Sandbox : eGameMode::Standard;
        packet.gameType = kind == 1 ? eGameType::MixNMatch : eGameType::Standard;
        packet.coop = kind == 2;
        Start();
        if (packet.coop)
        {
            systems.eventManager->SendEvent(CDisconnectGameEvent(""));
            // Playing on alone does not turn a shared game into one that can be saved or
            // restarted.
            screen->ContinueWithoutPartner();
        }
        screen->RequestStartRound();
        EXPECT_FALSE(screen->CanResumeGame());
        EXPECT_EQ(screen->OffersRestart(), !packet.coop);
        screen->RestartGame();
    }
    packet = saved;
    Resume();
    EXPECT_EQ(Books().Money, cash);
}

TEST_F(GameScreen, ADamagedSavedGameIsPutAsideAndANewOneBegins)
{
    Start();
    game.Leave();
    const std::string folder = systems.fileIO->GetFolderPath(FolderDocuments);
    // JSON that breaks off in the middle, as after an interrupted write.
    WriteTestFile(folder + "Game.save", "{\"Money\": ");
    Resume();
    EXPECT_EQ(Books().Money, 1300.0);
    // The unreadable save is kept under another name instead of being deleted, and the new game
    // has its full cash.
    EXPECT_TRUE(std::filesystem::exists(folder + "RefusedGame.save"));
    PopRound();
}

TEST_F(GameScreen, AMissingTrackClosesTheScreen)
{
    packet.mapName = "nowhere";
    Start();
    // The screen asks for its own removal instead of running without a track; leaving it in that
    // state must work too.
    EXPECT_EQ(screen->GetState(), CBaseScreen::STATE_TO_BE_REMOVED);
    game.Leave();
}

TEST_F(GameScreen, ASkinOutlastsARestartThatReadsTheTowersAfresh)
{
    game.Leave();
    player.SetPurchasedProduct("pwar_towerskin_dartmonkey_medieval", true);
    Start();
    // Makes the restart read the tower data again, which must not lose the look that the purchase
    // gave at the first start. The info is therefore fetched after loading.
    systems.towerFactory->needsRefresh = true;
    screen->StartLoading();
    ASSERT_TRUE(screen->IsLoadingDone());
    const STowerInfo& info = *systems.towerFactory->GetTowerInfo(TOWER_DIRU_RIDAZE);
    EXPECT_NE(info.upgradeLooks[0][0][0], info.upgradeLooks[1][0][0]); // the second player has none
}

TEST_F(GameScreen, EachPlayerWearsOnlyTheSkinsBought)
{
    // Each skin maps one cell, named after its owner, so the cells found in a slot tell whose
    // skins were applied.
    const auto skin = [](const char* id, const char* cell) {
        return JsonValue{{"ID", id}, {"ProjectileMap", {{cell, {{"Name", "other"}, {"Location", "InGame"}}}}}};
    };
    systems.projectileSkins->RebuildCache({skin("MedievalDiruRidaze", "own"), skin("MilitaryBombTower", "partners"),
                                           skin("HunterSniperMonkey", "nobodys")},
                                          true);
    game.Leave();
    player.SetPurchasedProduct("pwar_towerskin_dartmonkey_medieval", true);
    packet.coop = true;
    // Puts this player in slot 1 and the partner in slot 0, so a mix-up of the two sides would
    // show.
    packet.coopSide = 1;
    packet.partner.PremiumUpgrades = {"pwar_towerskin_bombtower_military"};
    Start();
    for (const auto& [slot, cell] : {std::pair(0, "partners"), {1, "own"}})
    {
        const SkinTextureMap worn = screen->GetSkinData(slot)->projectileMap;
        // The size check also rules out the third skin, which neither of them bought.
        EXPECT_TRUE(worn.size() == 1 && worn.contains(cell)) << slot;
    }
}
