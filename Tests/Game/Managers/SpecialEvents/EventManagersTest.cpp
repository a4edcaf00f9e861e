#include "Game/Factories/Rules/GameRules.h"
#include "Game/Managers/SpecialEvents/BossManager.h"
#include "Game/Managers/SpecialEvents/MixNMatchManager.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Managers/SpecialEvents/PlimbvasionManager.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Managers/SpecialEvents/TeamEventManagers.h"
#include "Game/Managers/SpecialEvents/TheCrucibleManager.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/TowerLimits.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Platform/calendar.h"
#include "Tests/Support/EventsTest.h"
#include "Tests/Support/LogCapture.h"

#include <gmock/gmock.h>

#include <set>

namespace
{

constexpr const char* c_mixSettings = R"({"Mix_N_Match_Map_Pool":["demo"],"Mix_N_Match_Reward_Amount":2,
                                          "Mix_N_Match_Rewards_Pool":["mm","tokens","agent"]})";
constexpr const char* c_bossSettings = R"({"bossesActive":["Zezado","Nobody"],"mapSelection":"demo",
                                           "attackData":["default","hard"],"rewardsData":["default","more"]})";

} // namespace

TEST_F(CEventManagersTest, EveryMachineDrawsTheSameCycles)
{
    Announce({Event("pwar_mixnmatch", "demo_mix", c_mixSettings, c_eventStart, c_weekMs - 1000)});
    CMixNMatchManager& mix = *systems.mixNMatchManager;
    mix.Update();
    std::vector<std::string> tracks;
    for (int cycle = 0; cycle < 6; ++cycle)
        tracks.push_back(mix.GetMixNMatchInfoForCycle(cycle, "demo_mix").mapName);
    EXPECT_THAT(tracks, testing::ElementsAre("park", "park", "monkey_lane", "monkey_lane", "hill", "hill"));
    EXPECT_EQ(mix.GetRewardDataForCycle(0).Tokens, 2u);
    EXPECT_EQ(mix.GetRewardDataForCycle(0).CountAgents(), 1u);
    EXPECT_NE(mix.GetRewardDataForCycle(41), CGameRewardData()); // the last cycle is a second short
    EXPECT_EQ(mix.GetMixNMatchInfo().cycleEndTime, c_eventStart + 4 * c_hourMs);
    profile.Rank = 21;
    EXPECT_FALSE(IsEventCycleInfoValid(mix.GetMixNMatchInfo()));

    profile.Rank = 30;
    Announce({Event("pwar_monkeyteam", "demo_mix", R"({"map_selectors":["demo"],"monkey_team":["DiruRidaze","No"]})")});
    tracks.clear();
    for (int cycle = 0; cycle < 6; ++cycle)
        tracks.push_back(systems.monkeyTeamManager->GetMonkeyTeamInfoForCycle(cycle, "demo_mix").mapName);
    EXPECT_THAT(tracks, testing::ElementsAre("monkey_lane", "hill", "hill", "creek", "creek", "monkey_lane"));
    EXPECT_THAT(systems.monkeyTeamManager->GetMonkeyTeamInfo().team, testing::ElementsAre("DiruRidaze"));
    EXPECT_FLOAT_EQ(systems.monkeyTeamManager->GetMonkeyTeamInfo().towerDiscount, 0.2f);
}

TEST_F(CEventManagersTest, ATrackOnAnEventsBlacklistIsNeverDrawn)
{
    Announce({Event("pwar_mixnmatch", "mix", R"({"Mix_N_Match_Map_Pool":["demo"],"Mix_N_Match_Reward_Amount":1,
                  "Mix_N_Match_Rewards_Pool":["mm"],"Mix_N_Match_Map_Blacklist":"monkey_lane,hill"})"),
              Event("pwar_preferredmonkey", "guest",
                    R"({"Map_Selectors":["demo"],"Tower":"DiruRidaze","Map_Blacklist":"monkey_lane,hill"})"),
              Event("pwar_monkeyteam", "team",
                    R"({"map_selectors":["demo"],"monkey_team":["DiruRidaze"],"map_blacklist":"monkey_lane,hill"})")});
    systems.mixNMatchManager->Update();
    for (int cycle = 0; cycle < 6; ++cycle)
        for (const std::string& track :
             {systems.mixNMatchManager->GetMixNMatchInfoForCycle(cycle, "mix").mapName,
              systems.preferredMonkeyManager->GetPreferredMonkeyInfoForCycle(cycle, "guest").mapName,
              systems.monkeyTeamManager->GetMonkeyTeamInfoForCycle(cycle, "team").mapName})
            EXPECT_THAT(track, testing::AnyOf("park", "creek"));
}

TEST_F(CEventManagersTest, AResumedGameKeepsItsCycleWhenTheNextHasBegun)
{
    Announce({Event("pwar_mixnmatch", "demo_mix", c_mixSettings)});
    systems.mixNMatchManager->Update();
    systems.currentGame->m_mixNMatchInfo = systems.mixNMatchManager->GetMixNMatchInfoForCycle(2, "demo_mix");
    ASSERT_TRUE(systems.currentGame->Save());
    SetHour(17);

    CGameProfile resumed(systems, 0);
    ASSERT_TRUE(resumed.Load(eGameType::Standard, false));
    EXPECT_EQ(resumed.m_mixNMatchInfo.cycle, 2);
    EXPECT_EQ(resumed.m_mixNMatchInfo.mapName, "monkey_lane");
    EXPECT_EQ(resumed.GetMixNMatchEventID(), "demo_mix");
    EXPECT_EQ(resumed.GetTheCrucibleEventID(), "");
}

TEST_F(CEventManagersTest, AGuestOfHonourFromTheWaterGetsATrackWithWater)
{
    game.DefineTower("MonkeyBuccaneer", R"({"CanBePlacedInWater":true,"CanBePlacedOnLand":false})");
    Announce({Event("pwar_preferredmonkey", "guest", R"({"Map_Selectors":["demo"],"Tower":"MonkeyBuccaneer",
        "Random_Preferred_Monkey_Count":{"3":true},"Max_Individual_Required_Monkeys":2147483647,
        "Min_Individual_Required_Monkeys":2})")});
    for (int cycle = 0; cycle < 7; ++cycle)
    {
        const CPreferredMonkeyInfo info =
            systems.preferredMonkeyManager->GetPreferredMonkeyInfoForCycle(cycle, "guest");
        EXPECT_EQ(info.mapName, "monkey_lane");
        EXPECT_THAT(info.preferredTowers, testing::ElementsAre(testing::Pair(
                                              "MonkeyBuccaneer", testing::AllOf(testing::Ge(2), testing::Lt(6)))));
    }
}

TEST_F(CEventManagersTest, HoursThatMakeNoCycleCostOnlyTheirEvent)
{
    for (const char* const hours : {"0", "-4", "1e30", "0.0003", "169"}) // the event lasts 168
    {
        const std::string settings = std::string(R"({"The_Crucible_Refresh_Hours":)") + hours + "}";
        Announce({Event("pwar_thecrucible", hours, settings.c_str())});
        systems.crucibleManager->Update();
        EXPECT_EQ(systems.crucibleManager->GetCurrentCycle(), -1) << hours;
        EXPECT_FALSE(IsEventCycleInfoValid(systems.crucibleManager->GetTheCrucibleInfo())) << hours;
    }
}

TEST_F(CEventManagersTest, ABossPaysOnceAndTheNextWaitsForTheWindowsEnd)
{
    Announce({Event("pwar_boss", "first", c_bossSettings)});
    CBossManager& boss = *systems.bossManager;
    boss.Update();
    EXPECT_EQ(boss.GetBossType(), PLIMB_ZEZADO);
    EXPECT_EQ(game.Spawn("Zezado").health, 2500.0f);

    profile.Bosses.StartTime = profile.Bosses.SeenTime = c_eventStart;
    boss.CompleteAttack();
    EXPECT_EQ(profile.Tokens, 1u);
    EXPECT_EQ(boss.GetMapName(), "park");
    EXPECT_EQ(boss.GetCurrentAttack().difficulty, eGameDifficulty::Hard);
    SetHour(3);
    EXPECT_TRUE(boss.IsAttackOnCooldown());
    SetHour(5);
    EXPECT_FALSE(boss.IsAttackOnCooldown());

    // The list changes during the game: the win still pays, and the next event starts from its first attack.
    Announce({Event("pwar_boss", "second", c_bossSettings)});
    boss.CompleteAttack();
    EXPECT_EQ(profile.Tokens, 11u);
    boss.Update();
    EXPECT_EQ(boss.GetCurrentEventID(), "second");
    EXPECT_EQ(boss.GetAttackIndex(), 0);
}

TEST_F(CEventManagersTest, ProgressOutlivesAMachineClockThatIsWrong)
{
    profile.Bosses = {.EventID = "first", .BossIndex = 3};
    systems.bossManager->Update(); // no list has come yet
    Announce({Event("pwar_boss", "first", c_bossSettings)});
    QZManager::GetInstance().ForgetServerTime(); // by this machine it ended years ago
    systems.bossManager->Update();
    EXPECT_EQ(profile.Bosses.BossIndex, 3);
    SetHour(200);
    systems.bossManager->Update();
    EXPECT_EQ(profile.Bosses.BossIndex, 0);
}

TEST_F(CEventManagersTest, ACycleWonByTheMachinesClockStaysWon)
{
    QZManager::GetInstance().ForgetServerTime();
    const uint64_t now = SpecialTimedEventHelper::GetNow();
    Announce({Event("pwar_mixnmatch", "old", c_mixSettings), Event("pwar_mixnmatch", "new", c_mixSettings, now)});
    profile.SetCurrentMixNMatchEvent("old");
    systems.mixNMatchManager->Update();
    ASSERT_EQ(systems.mixNMatchManager->GetMixNMatchInfo().eventId, "new");
    profile.MixNMatch.last_completed_mix_n_match_event = "new";
    profile.MixNMatch.last_completed_mix_n_match_event_cycle = 0;

    QZManager::GetInstance().SetServerTime(now + c_hourMs);
    systems.mixNMatchManager->Update();
    EXPECT_EQ(profile.GetCurrentMixNMatchEvent(), "new");
    EXPECT_TRUE(profile.HasCompletedMixNMatchEvent("new", 0));
}

TEST_F(CEventManagersTest, TheManagersFollowAProfileThatWasReplaced)
{
    Announce({Event("pwar_boss", "first", c_bossSettings), Event("pwar_mixnmatch", "old", c_mixSettings)});
    systems.bossManager->Update();
    systems.mixNMatchManager->Update();

    Announce({Event("pwar_boss", "first", c_bossSettings),
              Event("pwar_mixnmatch", "new", R"({"Mix_N_Match_Rewards_Pool":["default"]})")});
    profile.Bosses.BossIndex = 2;
    profile.SetCurrentMixNMatchEvent("new");
    systems.bossManager->Update();
    systems.mixNMatchManager->Update();
    EXPECT_EQ(systems.bossManager->GetMapName(), "creek");
    EXPECT_EQ(systems.mixNMatchManager->GetMixNMatchInfo().rewards.Tokens, 100u);
}

TEST_F(CEventManagersTest, AbsurdValuesDoNotReachTheGame)
{
    Announce(
        {Event("pwar_monkeyteam", "team", R"({"monkey_team":["GameDummy","WizardLord"],
                    "monkey_discount_percent":150,"monkey_upgrades_discount_percent":100,"reward_multiplier":1e9})"),
         Event("pwar_preferredmonkey", "guest", R"({"Reward_Multiplier":0,"Preferred_Building_Bonus_Percent":-300})"),
         Event("pwar_multiplyMM", "nothing", R"({"type":"ZoderiVerurModify","Modifier":-2})"),
         Event("pwar_od", "nowhere", R"({"InitialMap":{"Map":"monkey_lane"},"Paths":[]})")});
    const CMonkeyTeamInfo team = systems.monkeyTeamManager->GetMonkeyTeamInfo();
    EXPECT_EQ(team.towerDiscount, 0.0f);
    EXPECT_FLOAT_EQ(team.upgradeDiscount, 1.0f);
    EXPECT_EQ(team.rewardMultiplier, 1.0f);
    const CPreferredMonkeyInfo guest = systems.preferredMonkeyManager->GetPreferredMonkeyInfo();
    EXPECT_EQ(guest.eventId, "guest");
    EXPECT_EQ(guest.rewardMultiplier * (1.0f + guest.buildingBonus), 1.0f);
    CSpecialsManager::GetInstance().LoadSpecials();
    EXPECT_EQ(CSpecialsManager::GetInstance().GetSpecialValue(SPECIAL_ZODERI_VERUR_MODIFY), 1.0f);
    systems.odysseyManager->StartOdyssey();
    EXPECT_TRUE(systems.odysseyManager->wasRandom);
}

TEST_F(CEventManagersTest, ATowerDraggedOverAPlinthShowsItsBoostAndKeepsItThere)
{
    game.Play(CTheCrucibleManager::CreateGamePacket(0, "monkey_lane")); // its pond will do
    CBaseTower& tower = *game.Build("DiruRidaze", {100.0f, 130.0f});
    const float plain = tower.GetEffectiveRange();
    const auto rangeAt = [&](float x)
    {
        tower.SetXY(x, 132.0f);
        systems.eventManager->SendEvent(CTowerMovedEvent(&tower, false, CTowerMovedEvent::c_noPreviousX));
        return tower.GetEffectiveRange();
    };
    const float boosted = rangeAt(318.0f);
    EXPECT_GT(boosted, plain);
    EXPECT_EQ(rangeAt(319.0f), boosted);
    EXPECT_EQ(rangeAt(100.0f), plain);
    EXPECT_EQ(rangeAt(318.0f), boosted);

    EXPECT_FALSE(tower.CanDetectCamo());
    systems.towerManager->Add(&tower);
    game.Step(3);
    EXPECT_EQ(tower.GetEffectiveRange(), boosted) << "once";
    EXPECT_TRUE(tower.CanDetectCamo());
}

TEST_F(CEventManagersTest, AFloodsPrizesAreWonOnceADay)
{
    const char* const days = R"({"rewards_data_1":["tokens"],"allowed_towers_1":["DiruRidaze"],
                                 "rewards_data_2":["unknown"],"allowed_towers_2":["TackTower"]})";
    Announce({Event("pwar_plimbvasion", "flood", days, c_eventStart, 48 * c_hourMs + 1999)});
    CPlimbvasionManager& flood = *systems.plimbvasionManager;
    CEventCounter<CPlimbvasionDayChangedEvent> dayChanges(game);
    flood.LoadPendingPrizes();
    flood.Update();
    for (const int round : {20, 6, 20})
    {
        profile.Plimbvasion.HighestRound = round;
        flood.AwardPrizesForCurrentDay();
    }
    EXPECT_EQ(profile.Tokens, 4 * 2u);

    SetHour(48); // the last two seconds
    flood.Update();
    EXPECT_EQ(dayChanges.count, 1);
    EXPECT_THAT(*flood.GetAllowedTowersForCurrentEvent(), testing::ElementsAre("TackTower"));

    // An attempt that the program did not outlive is paid at the next start.
    flood.CacheCurrentPrizes();
    profile.Plimbvasion.HighestRound = 5;
    flood.LoadPendingPrizes();
    flood.Update();
    flood.Update();
    EXPECT_EQ(profile.Tokens, 108u);
}

TEST_F(CEventManagersTest, AFloodAttemptThatWasLeftIsPaidWhenItsDayOrTheEventEnds)
{
    const char* const days = R"({"rewards_data_1":["tokens"],"allowed_towers_1":["DiruRidaze"],
                                 "rewards_data_2":["tokens"],"allowed_towers_2":["DiruRidaze"]})";
    CPlimbvasionManager& flood = *systems.plimbvasionManager;
    flood.LoadPendingPrizes();
    for (const auto& [hour, tokens] : {std::pair(30, 2u), {60, 4u}})
    {
        Announce({Event("pwar_plimbvasion", "flood", days, c_eventStart, 48 * c_hourMs)});
        flood.Update();
        flood.CacheCurrentPrizes();
        profile.Plimbvasion.HighestRound = 5;
        flood.Update();
        SetHour(static_cast<uint64_t>(hour));
        flood.Update();
        EXPECT_EQ(profile.Tokens, tokens);
        EXPECT_EQ(profile.Plimbvasion.HighestRound, 0);
    }
}

TEST_F(CEventManagersTest, AFloodsPrizesOutliveAMachineClockThatIsADayAhead)
{
    QZManager::GetInstance().ForgetServerTime();
    const uint64_t start = SpecialTimedEventHelper::GetNow() - 30 * c_hourMs;
    const char* const days = R"({"rewards_data_1":["tokens"],"allowed_towers_1":["DiruRidaze"],
                                 "rewards_data_2":["tokens"],"allowed_towers_2":["TackTower"]})";
    Announce({Event("pwar_plimbvasion", "flood", days, start, 48 * c_hourMs)});
    profile.SetPlimbvasionEventID("flood");
    profile.Plimbvasion.HighestRound = profile.Plimbvasion.PrevHighestRound = 20;
    CPlimbvasionManager& flood = *systems.plimbvasionManager;
    flood.LoadPendingPrizes();
    flood.Update();
    QZManager::GetInstance().SetServerTime(start + 6 * c_hourMs);
    flood.Update();
    EXPECT_EQ(profile.Plimbvasion.PrevHighestRound, 20);
    QZManager::GetInstance().SetServerTime(start + 30 * c_hourMs);
    flood.Update();
    EXPECT_EQ(profile.Plimbvasion.PrevHighestRound, 0);
}

TEST_F(CEventManagersTest, AFactorOfMoneyDoesNotGrowWithEveryLoad)
{
    Announce({Event("pwar_multiplyMM", "double", R"({"type":"ZoderiVerurModify","Modifier":2})"),
              Event("pwar_IAPSale", "sale", R"({"type":"IAPSale","ids":{"A":true,"B":false}})")});
    CSpecialsManager& specials = CSpecialsManager::GetInstance();
    for (int load = 0; load < 5; ++load)
        specials.LoadSpecials();
    EXPECT_EQ(specials.GetSpecialValue(SPECIAL_ZODERI_VERUR_MODIFY), 2.0f);
    specials.AddZoderiVerurBoosterSpecial(profile);
    specials.LoadSpecials();
    EXPECT_EQ(specials.GetSpecialValue(SPECIAL_ZODERI_VERUR_MODIFY), 3.0f);
    EXPECT_EQ(specials.GetMoneyBonus(), 2.0f) << "everybody has the rest every day";
    EXPECT_THAT(specials.FindSpecial(SPECIAL_IAP_SALE)->ids, testing::ElementsAre("A"));
    EXPECT_EQ(specials.GetDisplayableSpecials().size(), 2u);
}

TEST_F(CEventManagersTest, AnOdysseyIsTheSameAfterARestartAndPaysOnce)
{
    Announce({Event("pwar_od", "demo_od", R"({"InitialMap":{"Map":"monkey_lane"},"Paths":[
        {"MapInfo":[{"Map":"?","Difficulty":"Hard"}],"CompletionReward":{"ZoderiVerur":500,"Tokens":3,"XP":40}},
        {"MapInfo":[{"Map":"?"}],"PathInfo":{"Health":7}}]})")});
    COdysseyManager& odyssey = *systems.odysseyManager;
    odyssey.StartOdyssey();
    EXPECT_EQ(odyssey.paths[1].lives, 7);
    EXPECT_TRUE(odyssey.paths[2].maps.empty());
    odyssey.AdvanceProgress();
    odyssey.AdvanceProgress();
    ASSERT_TRUE(odyssey.IsOnFinalMap());
    const SGameScreenPacket packet = odyssey.BuildGamePacket().value();
    EXPECT_EQ(packet.difficulty, eGameDifficulty::Hard);
    EXPECT_NE(packet.mapName, "monkey_lane");
    odyssey.AdvanceProgress();
    EXPECT_FALSE(odyssey.BuildGamePacket());

    profile.UnlockTower(TOWER_REZADI_DAD);
    SetHour(200);
    COdysseyManager nextRun(systems);
    ASSERT_TRUE(nextRun.SyncWithProfile());
    nextRun.RestoreFromProfile();
    EXPECT_EQ(nextRun.paths[0].maps[1].name, packet.mapName);
    EXPECT_FALSE(nextRun.HasCurrentOdysseyExpired()); // it is won
    const uint64_t before = profile.ZoderiVerur;
    nextRun.GrantCompletionReward();
    nextRun.GrantCompletionReward();
    EXPECT_EQ(profile.ZoderiVerur, before + 500);
    EXPECT_EQ(profile.Tokens, 3u);
    EXPECT_EQ(profile.RankXP, 40.0);
    EXPECT_TRUE(nextRun.HasCurrentOdysseyExpired());
}

TEST_F(CEventManagersTest, AWonOdysseyIsPaidAfterTheServiceHasDroppedItsEvent)
{
    const auto restartWith = [&](const std::vector<JsonValue>& events)
    {
        JsonValue settings = JsonValue::parse(c_settings);
        settings["settings"]["events"] = events;
        std::ofstream("settings.json") << settings;
        content.reset();
        content.emplace(systems);
        WaitUntil([] { return !QZSKUSettings::GetInstance().IsBusy(); });
        systems.eventManager->ProcessQueue();
        SetHour(1);
    };
    restartWith({Event("pwar_od", "old", R"({"InitialMap":{"Map":"monkey_lane"},
                                             "Paths":[{"MapInfo":[],"CompletionReward":{"Tokens":3}}]})")});
    COdysseyManager& odyssey = *systems.odysseyManager;
    odyssey.StartOdyssey();
    odyssey.AdvanceProgress();
    odyssey.AdvanceProgress();

    restartWith({});
    restartWith({});
    ASSERT_TRUE(odyssey.loaded);
    EXPECT_FALSE(odyssey.HasCurrentOdysseyExpired());
    EXPECT_FALSE(COdysseyManager::IsOdysseyEventActive());
    odyssey.RestoreFromProfile();
    odyssey.GrantCompletionReward();
    EXPECT_EQ(profile.Tokens, 3u);
    restartWith({});
    EXPECT_EQ(COdysseyManager::GetOdysseyEventCount(), 0);
}

TEST_F(CEventManagersTest, WithoutAnEventTheWeekHasItsOwnOdyssey)
{
    QZManager::GetInstance().SetServerTime(1'704'888'000'000); // 10 January 2024, noon in UTC
    COdysseyManager& odyssey = *systems.odysseyManager;
    odyssey.StartOdyssey();
    EXPECT_EQ(odyssey.name, "generated_126");
    EXPECT_EQ(odyssey.paths[2].maps.size(), 5u);
    EXPECT_EQ(GetLocalDate(static_cast<int64_t>(odyssey.endTime / 1000) - 1).day, 14);
    EXPECT_EQ(GetLocalDate(static_cast<int64_t>(odyssey.endTime / 1000)).day, 15);

    const uint64_t end = odyssey.endTime;
    QZManager::GetInstance().SetServerTime(end + c_weekMs);
    ASSERT_TRUE(odyssey.SyncWithProfile());
    EXPECT_EQ(odyssey.endTime, end) << "or it would never be over";
}

// Their games

TEST_F(CEventManagersTest, AWonOdysseyTrackLeadsToTheNextWithItsLivesAndWithoutItsTowers)
{
    Announce({Event("pwar_od", "demo_od", R"({"InitialMap":{"Map":"monkey_lane"},"Paths":[
        {"MapInfo":[{"Map":"dock_side"}],"PathInfo":{"Health":50}}]})")});
    game.Define("GameModeDefinitions/Modes/Odyssey.mode", R"({"Rules":{"TargetRound":1}})");
    COdysseyManager& odyssey = *systems.odysseyManager;
    odyssey.StartOdyssey();
    odyssey.livesLeft = odyssey.ComputeStartingLives();
    odyssey.AdvanceProgress();
    int lives = 50;
    int tips = 0;
    const CEventCounter<CTipPopupEvent> told(game, [&](const auto& event) { tips += event.tip == TIP_ODYSSEY; });
    for (const char* const track : {"monkey_lane", "dock_side"})
    {
        EXPECT_FALSE(profile.IsOdysseyCompleted(odyssey.name));
        game.Play(odyssey.BuildGamePacket().value());
        EXPECT_EQ(std::pair(systems.currentGame->Level, systems.currentGame->Health),
                  std::pair(std::string(track), lives));
        EXPECT_TRUE(systems.towerManager->GetObjects().empty());
        game.Place("DiruRidaze", {-200.0f, -200.0f});
        ASSERT_TRUE(game.PlayRound());
        ASSERT_LT(systems.currentGame->Health, lives);
        EXPECT_EQ(tips, 1) << "only the first track explains the odyssey";
        lives = systems.currentGame->Health;
        game.Leave();
    }
    EXPECT_EQ(odyssey.state, COdysseyManager::eState::Completed);
    EXPECT_TRUE(profile.IsOdysseyCompleted(odyssey.name));
}

TEST_F(CEventManagersTest, AGuestOfHonourIsCheaperAndMultipliesTheRewardOnceItStands)
{
    Announce({Event("pwar_preferredmonkey", "guest", R"({"Map_Selectors":["demo"],"Tower":"TackTower",
        "Random_Preferred_Monkey_Count":{"1":true},"Min_Individual_Required_Monkeys":1,
        "Max_Individual_Required_Monkeys":1,"Reward_Multiplier":3,"Preferred_Monkey_Discount_Percent":25})")});
    game.Define("GameModeDefinitions/Short.mode", R"({"Rules":{"TargetRound":1}})");
    SGameScreenPacket packet = CHeadlessGame::MakePacket("monkey_lane");
    packet.modeFiles.push_back("Short.mode");
    packet.preferredMonkeyEventId = "guest";
    packet.preferredMonkeyEventCycle = 0;
    game.Play(packet);
    EXPECT_EQ(systems.gameRules->preferredMonkeyDiscount.towerTypes, TOWER_TACK_TOWER);
    game.Place("TackTower", {100.0f, 130.0f});
    ASSERT_TRUE(game.PlayRound());
    EXPECT_EQ(profile.Tokens, 3u);
    EXPECT_TRUE(profile.HasCompletedPreferredMonkeyEvent("guest", 0));

    CGameScreen::GetRunning(systems)->RestartGame(); // from overtime
    EXPECT_FALSE(IsPreferredMonkeyInfoValid(systems.currentGame->m_preferredMonkeyInfo));
    game.Play(packet); // with a host who has not won it yet
    EXPECT_FALSE(IsPreferredMonkeyInfoValid(systems.currentGame->m_preferredMonkeyInfo));
}

TEST_F(CEventManagersTest, ThePickedTroopIsCheaperAndEveryTowerMayPlayAlsoInAResumedGame)
{
    Announce({Event("pwar_monkeyteam", "team", R"({"map_selectors":["demo"],"monkey_team":["TackTower"],
        "monkey_discount_percent":20})")});
    SGameScreenPacket packet = CHeadlessGame::MakePacket("monkey_lane");
    packet.monkeyTeamEventId = "team";
    packet.monkeyTeamEventCycle = 0;
    for (const bool newGame : {true, false})
    {
        packet.newGame = newGame;
        game.Play(packet).SaveGame();
        EXPECT_EQ(systems.gameRules->monkeyTeamDiscount.towerTypes, TOWER_TACK_TOWER);
        EXPECT_FLOAT_EQ(systems.gameRules->monkeyTeamDiscount.towerDiscount, 0.2f);
        EXPECT_TRUE(IsTowerAllowedHere(systems, TOWER_DIRU_RIDAZE));
    }
}

TEST_F(CEventManagersTest, OfAHostsCyclesOnlyTheRunningOneAndTheLastCount)
{
    Announce({Event("pwar_monkeyteam", "team", R"({"map_selectors":["demo"],"monkey_team":["TackTower"]})")});
    SetHour(5 * 24 + 1); // of the sixth cycle
    SGameScreenPacket packet = CHeadlessGame::MakePacket("monkey_lane");
    packet.coop = true;
    packet.coopSide = 1;
    packet.monkeyTeamEventId = "team";
    const auto counts = [&](int32_t cycle)
    {
        packet.monkeyTeamEventCycle = cycle;
        game.Play(packet);
        return IsMonkeyTeamInfoActive(systems.currentGame->m_monkeyTeamInfo);
    };
    for (const auto& [cycle, expected] : {std::pair(3, false), {4, true}, {5, true}, {6, false}, {INT32_MAX, false}})
        EXPECT_EQ(counts(cycle), expected) << cycle;
    profile.MonkeyTeam.last_completed_monkey_team_event = "team";
    profile.MonkeyTeam.last_completed_monkey_team_event_cycle = 5;
    EXPECT_FALSE(counts(4) || counts(5));
}

TEST_F(CEventManagersTest, TheCrucibleBoostsATowerOnItsPlinthAndPaysItsCyclesPrize)
{
    Announce({Event("pwar_thecrucible", "stones",
                    R"({"The_Crucible_Reward_Amount":1,"The_Crucible_Rewards_Pool":["tokens"]})")});
    systems.crucibleManager->Update();
    CGameScreen& screen = game.Play(CTheCrucibleManager::CreateGamePacket(0, "monkey_lane")); // its pond will do
    const CBaseTower& beside = game.Place("DiruRidaze", {100.0f, 130.0f});
    const CBaseTower& boosted = game.Place("DiruRidaze", {318.0f, 132.0f});
    game.Step(3);
    EXPECT_GT(boosted.GetEffectiveRange(), beside.GetEffectiveRange());

    const uint64_t money = profile.ZoderiVerur;
    screen.CompleteTrack();
    EXPECT_EQ(std::pair(profile.Tokens, profile.ZoderiVerur), std::pair(uint64_t{2}, money));
    EXPECT_TRUE(profile.HasCompletedTheCrucibleEvent("stones", 0));
}

TEST_F(CEventCalendarTest, EveryDayIsSoundAndTheDaysHoldEveryKindOfEvent)
{
    std::set<std::string> types;
    for (int day = 0; day < CEventCalendar::c_days; ++day)
    {
        SCOPED_TRACE(day + 1);
        const CLogCapture log;
        const auto running = AnnounceCalendar({0, 0}, c_firstNoon + static_cast<uint64_t>(day) * c_dayMs);
        for (const auto& [type, id] : running)
            types.insert(type);
        EXPECT_LE(running.count("pwar_plimbvasion") + running.count("pwar_thecrucible") +
                      running.count("pwar_mixnmatch"),
                  1u);

        CSpecialsManager::GetInstance().LoadSpecials();
        systems.bossManager->Update();
        systems.plimbvasionManager->Update();
        systems.crucibleManager->Update();
        systems.mixNMatchManager->Update();
        EXPECT_TRUE(systems.odysseyManager->LoadActiveOdyssey());
        EXPECT_EQ(systems.bossManager->IsEventApplied(), running.contains("pwar_boss"));
        EXPECT_EQ(IsEventCycleInfoValid(systems.mixNMatchManager->GetMixNMatchInfo()),
                  running.contains("pwar_mixnmatch"));
        EXPECT_NE(IsMonkeyTeamInfoActive(systems.monkeyTeamManager->GetMonkeyTeamInfo()),
                  IsPreferredMonkeyInfoValid(systems.preferredMonkeyManager->GetPreferredMonkeyInfo()));
        EXPECT_THAT(log.m_lines, testing::IsEmpty());
    }
    CSpecialsManager::GetInstance().ClearSpecials();
    EXPECT_THAT(types, testing::UnorderedElementsAre(
                           "pwar_plimbvasion", "pwar_thecrucible", "pwar_mixnmatch", "pwar_boss", "pwar_od",
                           "pwar_preferredmonkey", "pwar_preferredmonkeyskin", "pwar_monkeyteam", "pwar_plimbhunt",
                           "pwar_collectible", "pwar_multiplyMM", "pwar_multiplyTokens", "pwar_proAgent",
                           "pwar_IAPSale", "pwar_promo", "pwar_weeklyleaderboard", "pwar_news"));
}

TEST_F(CEventCalendarTest, AnEventKeepsItsIdUntilItReturnsAndAnyDayCanBeAskedFor)
{
    const auto idOnDay = [](const char* type, uint64_t day) {
        return AnnounceCalendar({0, 0}, c_firstNoon + (day - 1) * c_dayMs)[type];
    };
    EXPECT_EQ(idOnDay("pwar_plimbvasion", 7), "flash_flood_703");
    EXPECT_EQ(idOnDay("pwar_plimbvasion", 29), "flash_flood_704");
    EXPECT_EQ(idOnDay("pwar_od", 1), idOnDay("pwar_od", 7));
    EXPECT_NE(idOnDay("pwar_od", 7), idOnDay("pwar_od", 8));

    for (const uint64_t now : {c_firstNoon, c_firstNoon + 25 * c_dayMs})
    {
        const std::string id = AnnounceCalendar({23, now}, now)["pwar_collectible"];
        ASSERT_THAT(id, testing::HasSubstr("_day23"));
        EXPECT_EQ(CPWARSpecialEvents::Find<CPWARSpecialEvents::CollectibleEvent>(id)->GetDayIndex(now), 1);
    }
}
