/*
 * Tests of the timed events around the track selection, run against a local service whose calendar
 * stands on a chosen day. The fixture starts from that day, swaps in the full track list and steps
 * frames until the event settings have arrived, since the cards and event buttons are built from
 * them. A test then goes from a card or an event button into a popup or a game and checks the
 * packet that the game got, the profile and the visible texts. Events end or change their cycle
 * when a test moves the shared server clock, often under a screen that stays open.
 */
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Game/Events/GameEvents.h"
#include "Game/Managers/LiveContent.h"
#include "Game/Managers/SpecialEvents/MixNMatchManager.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Managers/SpecialEvents/TeamEventManagers.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/UI/Selection/TrackBadges.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Menu/Selection/GameModeScreen.h"
#include "Tests/Game/Screens/Generic/Menu/Selection/SelectionFixture.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/LiveService.h"

#include <bit>
#include <functional>
#include <thread>

namespace
{

// A player of rank 30 with all tracks, on that day of the local service's calendar.
template <int day> class LiveDay : private SLiveService, public Selection
{
protected:
    LiveDay() : SLiveService(day) {}

    void SetUp() override
    {
        // The base comes first: it sets systems and player and loads its short track list, which
        // the next lines replace. The co-op list stays the short one unless a test copies this one
        // over it.
        Selection::SetUp();
        systems->trackList = {};
        systems->trackList.Load(systems->fileIO, "tracklist.json");
        // A track that the player can open but hasn't been told of would be announced in a popup
        // in front of the cards.
        for (const STrack& track : systems->trackList.GetAllTracks())
            player->MarkMapUnlockViewed(track.ID);
        player->Rank = 30;
        player->TipsSeen = TIP_ALL;
        for (int frame = 0; !systems->liveContent->WereSettingsDownloaded(); ++frame)
        {
            // A fatal failure in SetUp keeps the test body from running, so no test goes on
            // without its events.
            ASSERT_LT(frame, 10000);
            runner.Step();
            // The answer takes real time, and bare steps could use up all 10,000 frames before it
            // comes. With the sleep the limit is at least ten seconds.
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    void PassHours(uint64_t hours)
    {
        // The clock counts milliseconds, so 6 hours add 21,600,000. Each call starts from the time
        // already shifted, so calls add up. The steps afterwards give the open screens time to
        // notice.
        QZManager::GetInstance().SetServerTime(QZManager::GetInstance().GetServerTime() + hours * 3'600'000);
        runner.Step(70);
    }
    // The reference points into the game screen, so it must not be used once that screen has
    // closed.
    const SGameScreenPacket& WaitForGame() { return WaitFor<CGameScreen>("GameScreen").m_packet; }
};

using FloodDay = LiveDay<6>;
using StonesDay = LiveDay<9>;
using PotLuckDay = LiveDay<16>;
using HarvestDay = LiveDay<27>;

} // namespace

TEST_F(FloodDay, TheCardLeadsToAGameWithTheTowersOfTheDayAndTheGameBack)
{
    Open();
    Key(KEY_ENTER);
    WaitFor("CPlimbvasionScreen");
    Press("Play");
    const SGameScreenPacket& packet = WaitForGame();
    EXPECT_EQ(packet.gameType, eGameType::Plimbvasion);
    // The towers are a bit mask, one bit for each. A packet without a mask counts as 0 and fails
    // here instead of throwing.
    EXPECT_EQ(std::popcount(packet.allowedTowers.value_or(0)), 4);
    EXPECT_EQ(player->Plimbvasion.AttemptDayIndex, 5);
    EXPECT_EQ(player->Plimbvasion.Rewards.size(), 7u);

    ASSERT_TRUE(runner.WaitForScreen("GameHudScreen")) << runner.GetError();
    // The loss is sent as an event, so no round has to be played, but the HUD must be up first.
    systems->eventManager->SendEvent(CLostGameEvent(LOSS_NO_LIVES));
    // Popups can come one after another, so each look closes at most one. The loop gives up
    // quietly after 60 looks of 60 frames; it is the WaitFor below that fails if the screen never
    // came.
    for (int look = 0; look < 60 && !IsOpen("GameOverScreen"); ++look)
    {
        runner.Step(60);
        if (IsOpen("AchievementPopupScreen") || IsOpen("TowerUnlockScreen")) // the loss waits for them
            Key(KEY_ESCAPE);
    }
    WaitFor("GameOverScreen");
    Press("Home");
    WaitFor("CPlimbvasionScreen"); // which shows what was won
}

TEST_F(FloodDay, LookingAtTheBossOpensItsWindowAndFightStartsTheAttack)
{
    Open();
    Press("BossEvent");
    WaitFor("BossFightPopUp");
    EXPECT_NE(player->Bosses.SeenTime, 0);
    Press("Fight");
    // ElementsAre compares the order too: default, difficulty, map and then the boss rules.
    EXPECT_THAT(WaitForGame().modeFiles, testing::ElementsAre("Default/Default.mode", "Difficulty/Easy.mode",
                                                              "Maps/monkey_lane.mode", "Modes/Boss.mode"));
    // The attempt counts from the start of the fight, before there is any result.
    EXPECT_EQ(player->Bosses.BossAttempt, 1);
}

TEST_F(FloodDay, ABossWhoseEventEndedUnderThePopupIsNotFought)
{
    Open();
    Press("BossEvent");
    WaitFor("BossFightPopUp");
    // A week passes while the popup is open, so the button still stands there for an event that is
    // over.
    PassHours(168);
    Press("Fight");
    EXPECT_FALSE(IsOpen("LoadingScreen"));
    EXPECT_EQ(player->Bosses.BossAttempt, 0);
}

TEST_F(FloodDay, TheGuestsButtonLeadsToItsTrackAndThenExplains)
{
    Open();
    Press("PreferredMonkeyEvent");
    // The first press moves the carousel to the guest's card, and these frames let it arrive. A
    // press with that card already in the centre opens the explanation instead.
    runner.Step(200);
    EXPECT_EQ(screen->GetCentredCard()->GetInfo().mapName,
              systems->preferredMonkeyManager->GetPreferredMonkeyInfo().mapName);
    EXPECT_THAT(Shown(*screen->GetCentredCard()),
                testing::Contains(testing::AnyOf("preferred_monkey_box", "preferred_monkey_icon"))); // or locked
    EXPECT_FALSE(IsOpen("InfoBoxPopUp"));
    Press("PreferredMonkeyEvent");
    WaitFor("InfoBoxPopUp");
}

TEST_F(FloodDay, ANewMedalShowsAlsoWhenTheGuestHasMovedOnDuringTheGame)
{
    // The entry must name a track where the guest is not today, as if the event had changed during
    // the game. If the guest sits on monkey_lane, dock_side is taken.
    const bool isThere = systems->preferredMonkeyManager->GetPreferredMonkeyInfo().mapName == "monkey_lane";
    auto entry = std::make_shared<CTrackSelectData>();
    entry->trackName = isThere ? "dock_side" : "monkey_lane";
    entry->medals = {MEDAL_BRONZE};
    entry->preferredMonkey = true;
    // The game would have stored the medal before coming back, so the profile gets it here, next
    // to the entry that reports it as new.
    player->SetMapMedal(entry->trackName, MEDAL_BRONZE);
    OpenWith(entry);
    runner.Step(120);
    // Shown can't be used here, because it ignores the scale, and a medal scaled to zero is in the
    // tree but not to be seen. This walk also goes on below hidden nodes. It is a std::function so
    // that it can call itself.
    const std::function<bool(const CBasePositionableObject&)> showsMedal = [&](const CBasePositionableObject& node)
    {
        const auto* const sprite = dynamic_cast<const CSprite*>(&node);
        const bool isMedal = sprite && sprite->GetSpriteInfo() && sprite->GetSpriteInfo()->name == "bronze_medal";
        bool shown = isMedal && node.IsVisible() && node.GetScale().x > 0.0f;
        for (const CBasePositionableObject* const child : node.GetChildren())
            shown |= showsMedal(*child);
        return shown;
    };
    const int won = screen->FindCard(entry->trackName);
    // The index goes through at(), which throws for one outside the list instead of reading past
    // its end.
    EXPECT_TRUE(showsMedal(*screen->GetCards().at(static_cast<size_t>(won))));
}

TEST_F(FloodDay, TheWinShowsTheGuestsMultiplierOnlyWhenItWasPaid)
{
    const CPreferredMonkeyInfo event = systems->preferredMonkeyManager->GetPreferredMonkeyInfo();
    // Both rounds carry the same event in their packet and differ just in whether the guest's
    // condition was met, so the "x2" must depend on that and not on the event being there.
    for (const bool guestsPlayed : {false, true})
    {
        auto packet = std::make_shared<SGameScreenPacket>(CHeadlessGame::MakePacket("monkey_lane"));
        packet->preferredMonkeyEventId = event.eventId;
        packet->preferredMonkeyEventCycle = event.cycle;
        HandOver(systems, "GameScreen", packet);
        WaitUntilGone("LoadingScreen");
        CGameScreen& game = WaitFor<CGameScreen>("GameScreen");
        // Waiting popups would stand between the finished track and the win screen.
        game.m_popUpQueue = {};
        systems->currentGame->PreferredMonkeyRewardConditionsMet = guestsPlayed;
        game.CompleteTrack();
        EXPECT_EQ(std::ranges::count(Shown(*WaitFor("WinScreen").GetMainRoot()), "x2"), guestsPlayed ? 1 : 0);
    }
}

TEST_F(FloodDay, TheWinShowsToTheLastDropWhatMultiplierAndBoosterPaid)
{
    CSpecialsManager::GetInstance().AddZoderiVerurBoosterSpecial(*player);
    HandOver(systems, "GameScreen", std::make_shared<SGameScreenPacket>(CHeadlessGame::MakePacket("monkey_lane")));
    WaitUntilGone("LoadingScreen");
    CGameScreen& game = WaitFor<CGameScreen>("GameScreen");
    game.m_popUpQueue = {};
    systems->currentGame->PreferredMonkeyRewardConditionsMet = true;
    // The odd factor makes the order of the two steps visible. A base of 60 gives 60 x 2.01 =
    // 120.6, cut to 120, and the booster doubles it to 240. With the booster first it is 120 x
    // 2.01 = 241.2, cut to 241. A factor of 2 would give 240 either way.
    systems->currentGame->m_preferredMonkeyInfo.rewardMultiplier = 2.01f;
    // From zero, the balance after the win is exactly what was paid.
    player->ZoderiVerur = 0;
    game.CompleteTrack();
    EXPECT_EQ(player->ZoderiVerur, 240u); // 241 with the booster first
    auto& win = WaitFor("WinScreen");
    runner.Step(120);
    // $120 is the sum after the multiplier and $240 the one after the booster; the screen must
    // show both steps as they were paid.
    EXPECT_THAT(Shown(*win.GetMainRoot()), testing::IsSupersetOf({"$120", "$240"}));
}

TEST_F(StonesDay, ACycleIsPlayedOnce)
{
    Open();
    const auto* const event = CPWARSpecialEvents::FindActive<TheCrucibleEvent>(SpecialTimedEventHelper::GetNow());
    // Without an active event the pointer is null, and the lines below read through it.
    ASSERT_TRUE(event);
    const int32_t cycle = SpecialTimedEventHelper::GetCurrentCycle(event);
    // Event and cycle together say what was completed, so the profile now looks as if this cycle
    // had been won.
    player->TheCrucible.last_completed_the_crucible_event = event->id;
    player->TheCrucible.last_completed_the_crucible_event_cycle = cycle;
    Key(KEY_ENTER);
    WaitFor("AlertScreen");
    Press("Close");
    WaitUntilGone("AlertScreen");
    // Six hours lead into the next cycle, which has not been completed, so the same key now starts
    // a game.
    PassHours(6);
    Key(KEY_ENTER);
    EXPECT_EQ(WaitForGame().theCrucibleEventCycle, cycle + 1);
}

TEST_F(PotLuckDay, TheCardFollowsTheCyclesAndLocksAtTheEnd)
{
    Open();
    const size_t cards = screen->GetCards().size();
    for (int cycle = 0; cycle < 3; ++cycle)
    {
        // Each six hours bring another cycle. The open screen must change the track of its card in
        // place: the number of cards stays the same, so none is added or left over.
        PassHours(6);
        EXPECT_EQ(screen->GetCentredCard()->GetInfo().mapName, systems->mixNMatchManager->GetMixNMatchInfo().mapName);
        EXPECT_EQ(screen->GetCards().size(), cards);
    }
    // After a week the event is over. The card stays in the centre but is locked, and the key
    // starts nothing.
    PassHours(168);
    EXPECT_TRUE(screen->GetCentredCard()->IsLocked());
    Key(KEY_ENTER);
    EXPECT_FALSE(IsOpen("LoadingScreen"));
}

TEST_F(HarvestDay, EachPrizeOfTheCollectionIsClaimedOnce)
{
    Open();
    // The event announces itself on the first visit, and its window has to go before the buttons
    // behind it can be pressed.
    WaitFor("InfoBoxPopUp");
    Press("Close");
    WaitUntilGone("InfoBoxPopUp");
    // Seven are enough for the first prize but not for a second, since the index stays at 1 after
    // the second click.
    player->Collectibles.currency = 7;
    const auto money = player->ZoderiVerur;
    Press("CollectibleEvent");
    WaitFor("ScriptedScreen");
    Press("Claim");
    EXPECT_EQ(player->ZoderiVerur, money + 100);
    EXPECT_EQ(player->Collectibles.reward_idx, 1u);
    // Press looks for a button by name, so a bare click at the old place is used to show that
    // nothing there pays again.
    runner.Click(256.0f, 292.0f); // where the button was
    runner.Step(4);
    EXPECT_EQ(player->Collectibles.reward_idx, 1u);
    Press("Help");
    WaitFor("InfoBoxPopUp");
    runner.Step(60);
    Key(KEY_ESCAPE);
    WaitUntilGone("InfoBoxPopUp");
    Press("Close");
    WaitUntilGone("ScriptedScreen");
    EXPECT_TRUE(screen->GetCentredCard()->GetBadges().HasCollectibleBadge());
}

TEST_F(HarvestDay, WhatAGameHasWonFliesInAndTheBadgeGoesWithItsEvent)
{
    // With the event marked as announced, no window opens in front of the cards.
    player->Collectibles.last_collectible_event_popup = SpecialTimedEventHelper::GetActiveEventID("pwar_collectible");
    auto entry = std::make_shared<CTrackSelectData>();
    // The entry is what a finished game hands back: two things collected and the golden one
    // popped.
    entry->collectedCount = 2;
    entry->goldenPlimbPopped = true;
    OpenWith(entry);
    runner.Step(300);
    Press("PlimbHuntEvent");
    runner.Step(200);
    EXPECT_THAT(Shown(*screen->GetCentredCard()), testing::Contains("collection_Golden"));
    // The hunt ends while the screen is open, and the badge must go without the cards being built
    // again.
    PassHours(72);
    EXPECT_FALSE(screen->GetCentredCard()->GetBadges().HasPlimbHuntBadge());
}

TEST_F(HarvestDay, AHostedGameJoinsTheEventOfItsTrack)
{
    // The co-op list still holds the short test list, so the event tracks have to be copied into
    // it.
    systems->coopTrackList = systems->trackList;
    // Progress of another hunt is left in the profile. Its id doesn't match the running one, so
    // opening the screen must start again from 0.
    player->PlimbHunt = {.EventID = "last", .Index = 3};
    OpenWith(std::make_shared<SCoopTrackSelectData>());
    EXPECT_EQ(player->PlimbHunt.Index, 0) << "another hunt has begun";
    const auto isCollectionsTrack = [](const auto* card) { return card->GetBadges().HasCollectibleBadge(); };
    EXPECT_FALSE(std::ranges::any_of(screen->GetCards(), isCollectionsTrack)) << "this harvest pays nobody in co-op";
    EXPECT_TRUE(player->GetLastCollectibleEventPopup().empty()) << "so it is still to be announced";

    const CMonkeyTeamInfo troop = systems->monkeyTeamManager->GetMonkeyTeamInfo();
    screen->JumpToCard(screen->FindCard(troop.mapName));
    runner.Step(90);
    Key(KEY_ENTER);
    const auto& modes = WaitFor<CGameModeScreen>("GameModeScreen");
    // The packet is built straight from the mode screen, so no game has to start for the check.
    EXPECT_EQ(modes.BuildGamePacket(eGameDifficulty::Easy, eGameMode::Standard).monkeyTeamEventId, troop.eventId);
    EXPECT_NE(troop.eventId, "");
}

TEST_F(FloodDay, ABeatenBossPaysOnceAndThenRests)
{
    Open();
    Press("BossEvent");
    Press("Fight");
    CGameScreen& game = WaitFor<CGameScreen>("GameScreen");
    // Read before the win, so that the difference below is the prize alone.
    const auto money = player->ZoderiVerur;
    game.RequestStartRound();
    // ProcessGame is called directly to reach the boss without running whole frames. If it hasn't
    // come after 1500 steps the loop stops, and the assertion below fails.
    for (int step = 0; step < 1500 && !game.GetBoss(); ++step)
        game.ProcessGame();
    ASSERT_TRUE(game.GetBoss());
    systems->plimbManager->PopAll();
    EXPECT_THAT(Shown(*WaitFor("WinScreen").GetMainRoot()), testing::Contains("$100"));
    EXPECT_EQ(player->ZoderiVerur, money + 100);
    EXPECT_EQ(player->Bosses.BossIndex, 1);
    EXPECT_TRUE(systems->bossManager->IsAttackOnCooldown());
}

TEST_F(FloodDay, OneAbilityAgainstTheBossCoolsAllFourDown)
{
    Open();
    Press("BossEvent");
    Press("Fight");
    CGameScreen& game = WaitFor<CGameScreen>("GameScreen");
    // Slots can be empty, so the weapon is checked before its state is read.
    const auto countCooling = [&]
    {
        return std::ranges::count_if(
            game.GetDummyTower()->WeaponSlots,
            [](const auto& slot) { return slot->GetWeapon() && slot->GetWeapon()->State == WEAPON_STATE_COOLDOWN; });
    };
    runner.Step(60);
    // The popups pause the game, and each Ok closes one. The limit of 40 turns an endless row of
    // them into a failure instead of a hang.
    for (int popups = 0; game.m_paused; ++popups) // the towers of thirty ranks are announced
    {
        ASSERT_LT(popups, 40);
        Press("Ok");
        runner.Step(60);
    }
    // Some slots may be cooling from the start, so the checks compare with this count and not with
    // zero.
    const auto coolingAtStart = countCooling();
    const auto clickPanel = [&](float y)
    {
        runner.Step(240);
        runner.Click(420.0f, y);
        runner.Step(10);
    };
    constexpr float c_mainButton = 20.0f;
    constexpr float c_chillButton = 160.0f;
    clickPanel(c_mainButton);
    clickPanel(c_chillButton);
    EXPECT_EQ(countCooling(), coolingAtStart); // not before the round
    game.RequestStartRound();
    for (int step = 0; step < 1500 && !game.GetBoss(); ++step)
        game.ProcessGame();
    ASSERT_TRUE(game.GetBoss());
    clickPanel(c_chillButton);
    // One click, four more slots cooling: using one ability puts the others on cooldown with it.
    EXPECT_EQ(countCooling(), coolingAtStart + 4);
}

TEST_F(PotLuckDay, TheCardStartsTheGameOfItsCycle)
{
    Open();
    // Read before the key, so that the game is compared with the cycle that the card showed.
    const CMixNMatchInfo cycle = systems->mixNMatchManager->GetMixNMatchInfo();
    Key(KEY_ENTER);
    EXPECT_EQ(WaitForGame().mapName, cycle.mapName);
}
