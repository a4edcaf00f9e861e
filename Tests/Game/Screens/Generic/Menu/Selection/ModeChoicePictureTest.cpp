/*
 * Tests of the way from a track card through the choice of a mode and its add-ons into a game. The
 * fixture's helpers each take one step and return the screen it leads to, so a test can read the
 * packet while it is put together or after the game has taken it. The steps build on each other: a
 * mode can be chosen when its track's mode screen is open, and "Play" belongs to the add-on screen
 * above it. Rank, money and unlocks are set in the profile between the presses, mostly one below a
 * limit and then right at it.
 */
#include "Framework/Networking/QZAPI/SpecialEvents.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/Events/GameEvents.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/UI/SpriteButtonExtra.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Menu/Selection/GameModeAddonScreen.h"
#include "Game/Screens/Generic/Menu/Selection/GameModeScreen.h"
#include "Tests/Game/Screens/Generic/Menu/Selection/SelectionFixture.h"

class ModeChoice : public Selection
{
protected:
    void SetUp() override
    {
        Selection::SetUp();
        // Tips and hints would open over the buttons that the tests press.
        player->TipsSeen = TIP_ALL;
        player->ShowHints = false;
    }

    CGameModeScreen& ChooseCentredTrack()
    {
        // The window is 512 by 384, so this is its middle, where the centred card lies.
        runner.Click(256.0f, 192.0f);
        return WaitFor<CGameModeScreen>("GameModeScreen");
    }

    // An empty name leaves the choice of the centred card to the screen.
    CGameModeScreen& ChooseTrack(const std::string& track)
    {
        Open(track);
        return ChooseCentredTrack();
    }

    // The add-on screen opens over the mode screen, so after closing it a test can call this again
    // for another mode.
    CGameModeAddonScreen& ChooseMode(const std::string& button)
    {
        Press(button);
        return WaitFor<CGameModeAddonScreen>("GameModeAddonScreen");
    }

    CGameScreen& WaitForGame() { return WaitFor<CGameScreen>("GameScreen"); }
    bool HasSavedGame() { return CGameProfile::HasSavedGame(*systems, eGameType::Standard); }
};

TEST_F(ModeChoice, LeadsIntoAGameAndBackToItsCardWithTheMedal)
{
    const std::vector<std::string> before = Shown(*ChooseTrack("dock_side").GetMainRoot());
    EXPECT_THAT(before, testing::IsSupersetOf({"$80", "$140", "$220", "$320"}));
    ChooseMode("Easy");
    Press("Play");
    CGameScreen& game = WaitForGame();
    EXPECT_THAT(game.m_packet.modeFiles,
                testing::ElementsAre("Default/Default.mode", "Difficulty/Easy.mode", "Maps/dock_side.mode"));
    // Without the "Classic" add-on the packet has no tower mask at all, which is not the same as
    // an empty one.
    EXPECT_FALSE(game.m_packet.allowedTowers);
    EXPECT_FALSE(IsOpen("TrackSelectionScreen") || IsOpen("GameModeScreen"));

    // With the target at round 1, a single round wins the game.
    game.m_gameRules->targetRound = 1;
    game.RequestStartRound();
    // The round is run by direct calls, without whole frames, until the round manager has stopped.
    while (systems->roundManager->running)
        game.ProcessGame();
    WaitFor("WinScreen");
    Press("Next");
    // The first selection screen went when the game opened, so the pointer must be renewed before
    // Card or GetCentredCard use it.
    screen = &WaitFor<CTrackSelectionScreen>("TrackSelectionScreen");
    EXPECT_EQ(screen->GetCentredCard(), &Card("dock_side"));
    EXPECT_THAT(Shown(Card("dock_side")), testing::Contains("bronze_medal"));
    EXPECT_EQ(player->ZoderiVerur, 180u);
    // The win changes the offer for Easy from $80 to $32, while $140, for a mode not yet won,
    // stays.
    EXPECT_THAT(Shown(*ChooseCentredTrack().GetMainRoot()), testing::IsSupersetOf({"$32", "$140"}));
}

TEST_F(ModeChoice, RankOpensAModeAndItsPadlockSpringsOnce)
{
    const auto padlocks = [&](CGameModeScreen& modes)
    { return std::ranges::count(Shown(*modes.GetMainRoot()), "padlock_shared"); };
    // One rank short of the 35 that the mode asks for, so its button must open nothing.
    player->Rank = 34;
    EXPECT_THAT(Shown(*ChooseTrack("").GetMainRoot()), testing::Contains("Rank 35"));
    Press("Dorovedidi");
    runner.Step(30);
    EXPECT_FALSE(IsOpen("GameModeAddonScreen"));

    player->Rank = 35;
    // The first visit at rank 35 shows two modes still locked and the padlock that springs open.
    // The visit is remembered, so the second shows just the two.
    EXPECT_EQ(padlocks(ChooseTrack("")), 3) << "two locks, and the one that springs";
    EXPECT_EQ(padlocks(ChooseTrack("")), 2);
    EXPECT_EQ(ChooseMode("Dorovedidi").GetPacket().difficulty, eGameDifficulty::Dorovedidi);
    runner.Step(40);
    Key(KEY_ESCAPE);
    WaitUntilGone("GameModeAddonScreen");
    // The button's name and the mode that it sets are spelled differently.
    EXPECT_EQ(ChooseMode("Zerididade").GetPacket().mode, eGameMode::Zerezividi);
}

TEST_F(ModeChoice, SandboxAndFastTrackCostExactlyTheirPrice)
{
    // One short of the price. The refused purchase leaves its question open, so after the money is
    // set right "BuyYes" can be pressed again at once.
    player->ZoderiVerur = 1499;
    ChooseTrack("");
    Press("Sandbox");
    Press("BuyYes");
    Press("ConfirmOk"); // there is no shop
    EXPECT_FALSE(player->SandboxUnlocked);
    player->ZoderiVerur = 1500;
    Press("BuyYes");
    EXPECT_EQ(player->ZoderiVerur, 0u);
    // The button is looked for among the input listeners, so it must be registered for input as
    // well as show the new balance.
    const auto isBalance = [](IInput* listener)
    {
        const auto* const button = dynamic_cast<CPlayerCurrencyButton*>(listener);
        return button && button->GetValueText()->GetText() == "$0";
    };
    EXPECT_TRUE(std::ranges::any_of(systems->input->GetListeners(), isBalance));
    EXPECT_EQ(ChooseMode("Sandbox").GetPacket().mode, eGameMode::Sandbox);

    player->ZoderiVerur = 3000;
    Press("GameModeAddOn_Close");
    const CGameModeAddonScreen& addons = ChooseMode("Hard");
    Press("FastTrack");
    // A refusal must cost nothing: the full 3000 are still there for the purchase that follows.
    Press("BuyNo");
    Press("FastTrack");
    Press("BuyYes");
    EXPECT_EQ(player->ZoderiVerur, 0u);
    // Buying unlocks the add-on but doesn't switch it on; that takes another press.
    EXPECT_FALSE(addons.GetPacket().fastTrack);
    Press("FastTrack");
    EXPECT_TRUE(addons.GetPacket().fastTrack);
}

TEST_F(ModeChoice, AddonsReachTheGameAndASavedOneIsNotReplacedUnasked)
{
    // One rank below the 10 that "Reverse" needs, so the first press must leave it off.
    player->Rank = 9;
    player->FastTrackUnlocked = player->FastTrackActive = true;
    ChooseTrack("");
    // The add-on is already on in the profile, and the new packet takes that over without a press.
    EXPECT_TRUE(ChooseMode("Medium").GetPacket().fastTrack);
    Press("Reverse");
    EXPECT_FALSE(player->ReverseActive);
    player->Rank = 10;
    Press("Reverse");
    Press("Classic");
    Press("Play");
    const SGameScreenPacket& packet = WaitForGame().m_packet;
    EXPECT_TRUE(packet.reverse);
    EXPECT_EQ(packet.allowedTowers, 10750190u);
    EXPECT_EQ(packet.modeFiles.back(), "Modes/FastTrack.mode");
    // The save is what makes the next "Play" ask before it replaces the game.
    ASSERT_TRUE(systems->currentGame->Save());

    ChooseTrack("");
    ChooseMode("Easy");
    Press("Play");
    // "No" goes back to the add-ons with the save untouched. The next "Play" asks again, and while
    // the question is open the save must still exist.
    Press("ConfirmNo");
    Press("Play");
    EXPECT_TRUE(HasSavedGame());
    Press("ConfirmYes");
    EXPECT_EQ(WaitForGame().m_packet.difficulty, eGameDifficulty::Easy);
}

TEST_F(ModeChoice, AnExtremeTrackTakesItsFeeOnce)
{
    // The short list gives bigfoot the rank 34, so the card is just open.
    player->Rank = 34;
    // One short of the fee of 50: the game doesn't start, and nothing is taken.
    player->ZoderiVerur = 49;
    player->FastTrackUnlocked = player->FastTrackActive = true;
    const std::vector<std::string> offered = Shown(*ChooseTrack("bigfoot").GetMainRoot());
    EXPECT_THAT(offered, testing::Contains("20,000 XP"));
    EXPECT_THAT(offered, testing::Not(testing::Contains("sandbox_icon")));
    ChooseMode("Easy");
    Press("Play");
    Press("ConfirmOk");
    EXPECT_EQ(player->ZoderiVerur, 49u);
    player->ZoderiVerur = 50;
    Press("Play");
    // Fast track is unlocked and on in the profile, yet a game on this track goes without it.
    EXPECT_FALSE(WaitForGame().m_packet.fastTrack);
    EXPECT_EQ(player->ZoderiVerur, 0u);

    player->ZoderiVerur = 150;
    OpenWith(std::make_shared<SCoopTrackSelectData>());
    // bigfoot is the one track in the last group of the short list, so the jump puts it in the
    // centre.
    screen->JumpToDifficulty(TRACK_GROUP_EXTREME);
    runner.Step(90);
    ChooseCentredTrack();
    const CGameModeAddonScreen& addons = ChooseMode("Hard");
    // Every "Play" opens a popup for the host above the add-ons. It is closed by setting its
    // state, which leaves the add-on screen ready for the next try. Three tries take the fee once:
    // 150 - 50 = 100.
    for (int play = 0; play < 3; ++play)
    {
        Press("Play");
        runner.Step(30);
        for (const auto& host : addons.GetChildren())
            static_cast<CPopupScreenBase&>(*host).SetPopupState(CPopupScreenBase::POPUP_CLOSING);
    }
    EXPECT_EQ(player->ZoderiVerur, 100u);
    EXPECT_THAT(addons.GetPacket().modeFiles, testing::ElementsAre("Default/Default.mode", "Modes/Coop.mode",
                                                                   "Difficulty/Hard.mode", "Maps/bigfoot.mode"));
}

TEST_F(ModeChoice, MasteryIsPlayedAtTheLevelOfTheTracksGroup)
{
    player->Mastery = {.UnlockedLevel = 3, .Enabled = true};
    // igloos is in group 1 and gets Mastery2, although level 3 is unlocked. The mastery rules come
    // before those of the map.
    EXPECT_THAT(ChooseTrack("igloos").BuildGamePacket(eGameDifficulty::Easy, eGameMode::Standard).modeFiles,
                testing::ElementsAre("Default/Default.mode", "Difficulty/Easy.mode", "Modes/Mastery2.mode",
                                     "Maps/igloos.mode"));
}

TEST_F(ModeChoice, EventsOpenTheirTrackAndGoIntoThePacket)
{
    player->Collectibles.currency = 9; // of an earlier event
    // The time span reaches from 0 to a far future, so both events run whatever the clock says.
    // The hunt's range from 12 to 12 leaves one possible round, which makes the check below exact.
    CSpecialEvents::GetInstance()->LoadSpecialEventList(JsonValue::parse(R"([
        {"type": "pwar_collectible", "id": "acorns", "start": 0, "end": 9000000000000, "rewards": [], "metadata":
         {"value": {"UsesDailyMaps": false, "texture": "newshared", "mapsOnDayIndex": [{"Maps": ["slalom"]}],
                    "displayData": {"introSheet": "newshared", "introTexture": "newshared_leaves"},
                    "rewarddata": {"reward_levels": [5], "rewards": [], "rewardsForDifficulty": [1, 2, 7, 9]}}}},
        {"type": "pwar_plimbhunt", "id": "sundrop", "start": 0, "end": 9000000000000, "rewards": [], "metadata":
         {"rankUnlock": 1, "roundRangeMin": 12, "roundRangeMax": 12, "mapsRotation": [{"Maps": ["slalom"]}]}}])"));
    Open("slalom");
    WaitFor("InfoBoxPopUp");
    Press("Close");
    WaitUntilGone("InfoBoxPopUp");
    // The 9 belonged to an event with another id, so the new event starts from nothing.
    EXPECT_EQ(player->Collectibles.currency, 0u);

    const CGameModeScreen& modes = ChooseCentredTrack();
    // 7 is the third entry of rewardsForDifficulty, which is index 2.
    EXPECT_THAT(Shown(*modes.GetMainRoot()), testing::Contains("x7"));
    const SGameScreenPacket packet = modes.BuildGamePacket(eGameDifficulty::Hard, eGameMode::Standard);
    EXPECT_EQ(packet.collectibleEventId, "acorns");
    EXPECT_EQ(packet.plimbHuntEventId, "sundrop");
    EXPECT_EQ(packet.plimbHuntRound, 12);
    // A sandbox game takes no part in the hunt, even on its track.
    EXPECT_EQ(modes.BuildGamePacket(eGameDifficulty::Medium, eGameMode::Sandbox).plimbHuntEventId, "");
}
