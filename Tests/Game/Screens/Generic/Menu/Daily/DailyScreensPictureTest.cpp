#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Widgets/BaseButton.h"
#include "Framework/IO/Input.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Events/GameEvents.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/FakeSubscriptionManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/DailyQuests/DailyQuest.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/Rewards/DailyQuestInfoPanel.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Generic/Menu/Daily/DailyChallengeScreen.h"
#include "Game/Screens/Generic/Menu/Daily/DailyQuestsPopup.h"
#include "Game/Screens/Screens.h"
#include "Platform/calendar.h"
#include "Platform/clock.h"
#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <ctime>

namespace
{

// The real program, in its town.
class DailyScreens : public testing::Test
{
protected:
    static constexpr int c_framesOfASpin = 225;

    void SetUp() override
    {
        ASSERT_TRUE(runner.OpenGame() && runner.EnterTown()) << runner.GetError();
        systems = static_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
        player = systems->profile;
        player->TipsSeen = TIP_ALL;
    }
    void TearDown() override { SetWallClock(std::time(nullptr)); }

    template <class Screen = CBaseScreen> Screen* Find(const std::string& name)
    {
        return dynamic_cast<Screen*>(systems->screenManager->FindChildByName(name));
    }

    void OpenOverTown(const std::string& name)
    {
        Find("MainMenuScreen")->AddChild(GetScreen(name, systems), nullptr, 0, -1.0f);
        ASSERT_TRUE(runner.WaitForScreen(name)) << runner.GetError();
    }

    void Press(const std::string& button)
    {
        ASSERT_TRUE(runner.PressButton(button)) << runner.GetError();
        runner.Step(4);
    }

    void Back()
    {
        systems->screenManager->DeliverBackPress();
        runner.Step(2);
    }

    void EnterEasyChallenge()
    {
        ASSERT_TRUE(runner.WaitForScreen("MainMenuScreen")) << runner.GetError();
        Find("MainMenuScreen")->AddChild(GetScreen("DailyChallengeSelectDifficulty", systems), nullptr, 0, -1.0f);
        Press("EasyChallenge");
        ASSERT_TRUE(runner.WaitForScreen("DailyChallengeScreen")) << runner.GetError();
    }

    SDrawnChallenge GetChallenge()
    {
        return Find<CDailyChallengeScreen>("DailyChallengeScreen")->GetChallenge().value();
    }
    SChallengeOfDay& Easy() { return player->DailyChallenge.ByDifficulty[0]; }

    CSceneRunner runner{{512, 384}};
    CGameSystemPointers* systems = nullptr;
    CPlayerProfileV1* player = nullptr;
};

bool ShowsRewardText(CBasePositionableObject& object, const std::string& text)
{
    if (const auto* const label = dynamic_cast<CTextObject*>(&object); label && label->GetText() == text)
        return true;
    for (CBasePositionableObject* const child : object.GetChildren())
        if (ShowsRewardText(*child, text))
            return true;
    return false;
}

} // namespace

TEST_F(DailyScreens, AChallengeOutlastsItsScreenAndAPaidRespinIsNeverLost)
{
    player->ZoderiVerur = 299;
    EnterEasyChallenge();
    Press("Door");
    runner.Step(c_framesOfASpin);
    const SDrawnChallenge first = GetChallenge();
    const int32_t firstSeed = Easy().ChallengeSeed;
    Press("Close");
    EnterEasyChallenge();
    EXPECT_EQ(GetChallenge().track.ID, first.track.ID);
    EXPECT_EQ(GetChallenge().towers, first.towers);

    SetWallClock(g_GameTime.wallClock + 2);
    runner.Step(100);
    Press("Spin");
    Back(); // the door is still closing
    EnterEasyChallenge();
    EXPECT_EQ(player->ZoderiVerur, 149u);
    EXPECT_EQ(Easy().SpinsToday, 2u);
    EXPECT_NE(Easy().ChallengeSeed, firstSeed);

    runner.Step(100);
    Press("Spin"); // one short
    Press("ConfirmOk");
    EXPECT_EQ(Easy().SpinsToday, 2u);
    const std::string track = GetChallenge().track.ID;
    Press("Play");
    ASSERT_TRUE(runner.WaitForScreen("GameHudScreen")) << runner.GetError();
    EXPECT_TRUE(Easy().ChallengeLocked);
    EXPECT_EQ(systems->currentGame->GameType, eGameType::Challenge);
    EXPECT_EQ(systems->currentGame->Level, track);
}

TEST_F(DailyScreens, ASpinAfterMidnightBeginsTheNewDay)
{
    const int64_t midnight = GetNextLocalMidnight(g_GameTime.wallClock);
    SetWallClock(midnight - 60);
    player->DailyChallenge.LastTime = midnight;
    SChallengeOfDay& hard = player->DailyChallenge.ByDifficulty[2];
    hard = {.Completed = true, .ChallengeSeed = 7, .ChallengeLocked = true};
    EnterEasyChallenge();
    EXPECT_TRUE(hard.ChallengeLocked);

    SetWallClock(midnight + 60);
    Press("Spin");
    EXPECT_EQ(hard, SChallengeOfDay());
    EXPECT_EQ(Easy().SpinsToday, 1u);
    EXPECT_EQ(player->DailyChallenge.LastTime, GetNextLocalMidnight(midnight + 60));
}

TEST_F(DailyScreens, EveryDrawCanBePlayed)
{
    std::vector<STrack> beginners = systems->trackList.GetAllTracks();
    std::erase_if(beginners, [](const STrack& track) { return track.DIFFICULTY != 0 || track.HIDE_WHEN_LOCKED; });
    EXPECT_EQ(DrawDailyChallenge(*systems, eGameDifficulty::Easy, 2147483647)->track.ID,
              beginners[48271 % beginners.size()].ID);

    for (uint32_t seed = 1; seed <= 200; ++seed)
    {
        const auto difficulty = static_cast<eGameDifficulty>(seed % c_difficultyCount);
        const SDrawnChallenge drawn = DrawDailyChallenge(*systems, difficulty, seed * 7919).value();
        const uint64_t towers = drawn.towers[0] | drawn.towers[1] | drawn.towers[2] | drawn.towers[3];
        EXPECT_EQ(std::popcount(towers), 4) << seed;
        EXPECT_EQ(drawn.BuildGamePacket().allowedTowers, towers | 0xFFFFFF180000u) << seed;
        EXPECT_FALSE(towers & (TOWER_REZADI_DAD | TOWER_ROAD_SPIKES | TOWER_EXPLODING_PINEAPPLE)) << seed;
        EXPECT_TRUE(drawn.track.HAS_WATER || !(towers & TOWER_MONKEY_BUCCANEER)) << seed;
        EXPECT_FALSE(drawn.track.HIDE_WHEN_LOCKED) << seed;
        EXPECT_LE(systems->towerFactory->GetTowerInfo(drawn.towers[0])->baseCost, 800u) << seed;
    }
    systems->trackList = {};
    EXPECT_FALSE(DrawDailyChallenge(*systems, eGameDifficulty::Easy, 1));
}

TEST_F(DailyScreens, AnOldQuestWithFiveRewardsIsPaidOnceAndMakesRoomForTheNext)
{
    const std::vector<CDailyQuest*> before = systems->dailyQuestManager->GetActiveQuests();
    CDailyQuest& old = *before[1];
    old.progress = old.target;
    old.day -= old.GetDuration();
    old.reward = {};
    old.reward.Tokens = 3;
    old.reward.Agents = {{TOWER_PONTOON, 1}, {TOWER_TOVANIK, 1}};
    old.reward.Towers = {{TOWER_ICE_TOWER, 1}, {TOWER_BOMB_TOWER, 2}};
    const uint64_t tokens = player->Tokens;
    OpenOverTown("DailyQuests");
    Press("Collect_" + old.identifier);
    runner.Step(400);

    EXPECT_EQ(player->Tokens, tokens + 3);
    const auto& panels = Find<CDailyQuestsPopup>("DailyQuests")->GetPanels();
    EXPECT_NE(panels[1]->GetQuest(), &old);
    for (size_t slot = 0; slot < panels.size(); ++slot)
        EXPECT_EQ(panels[slot]->GetQuest(), systems->dailyQuestManager->GetActiveQuests()[slot]);
}

TEST_F(DailyScreens, OldQuestsThatAreCollectedOneAfterAnotherAllMakeRoom)
{
    std::array<size_t, 3> order = {0, 1, 2};
    do
    {
        const std::vector<CDailyQuest*> quests = systems->dailyQuestManager->GetActiveQuests();
        for (CDailyQuest* const quest : quests)
        {
            quest->progress = quest->target;
            quest->day -= quest->GetDuration();
        }
        OpenOverTown("DailyQuests");
        for (const size_t slot : order)
            Press("Collect_" + quests[slot]->identifier);
        runner.Step(400);
        const auto& panels = Find<CDailyQuestsPopup>("DailyQuests")->GetPanels();
        for (size_t slot = 0; slot < panels.size(); ++slot)
            EXPECT_EQ(panels[slot]->GetQuest(), systems->dailyQuestManager->GetActiveQuests()[slot])
                << order[0] << order[1] << order[2];
        Press("Close");
        ASSERT_TRUE(runner.WaitForScreenToClose("DailyQuests")) << runner.GetError();
    } while (std::ranges::next_permutation(order).found);
}

TEST_F(DailyScreens, AQuestThatAnothersRewardCompletesShowsItsProgress)
{
    const std::vector<CDailyQuest*> quests = systems->dailyQuestManager->GetActiveQuests();
    quests[0]->progress = quests[0]->target;
    OpenOverTown("DailyQuests");
    const auto isLocked = [&](const IInput* listener)
    {
        const auto* const button = dynamic_cast<const CBaseButton*>(listener);
        return button && button->GetName() == "Collect_" + quests[1]->identifier && button->IsInputDisabled();
    };
    EXPECT_TRUE(std::ranges::any_of(systems->input->GetListeners(), isLocked)) << "it is unfinished";
    quests[1]->progress = quests[1]->target = 300;
    Press("Collect_" + quests[0]->identifier);
    EXPECT_TRUE(ShowsRewardText(*Find<CDailyQuestsPopup>("DailyQuests")->GetPanels()[1], "300 / 300"));
}

TEST_F(DailyScreens, DuringAMoneyEventARewardShowsWhatItPays)
{
    CDailyQuest& quest = *systems->dailyQuestManager->GetActiveQuests()[0];
    quest.progress = quest.target;
    quest.reward = {};
    quest.reward.ZoderiVerur = 100;
    SSpecial money;
    money.type = SPECIAL_ZODERI_VERUR_MODIFY;
    money.value = 3.0f;
    CSpecialsManager::GetInstance().AddSpecial(money.type, money);
    const uint64_t before = player->ZoderiVerur;
    OpenOverTown("DailyQuests");

    EXPECT_TRUE(ShowsRewardText(*Find<CDailyQuestsPopup>("DailyQuests")->GetPanels()[0], "$300"));
    const OwnedTree<> row(
        quest.reward.CreateRewardIcons(*systems, systems->fontManager->GetFont("oetztype_24"), 1.0f).release());
    EXPECT_TRUE(ShowsRewardText(*row, "$300"));
    Press("Collect_" + quest.identifier);
    EXPECT_EQ(player->ZoderiVerur, before + 300);
    CSpecialsManager::GetInstance().ClearSpecials();
}

TEST_F(DailyScreens, TheChestShowsWhatItHeldToday)
{
    player->Chest.ChestRewardIndex = 1; // it was opened once
    OpenOverTown("DailyRewardPopup");
    EXPECT_TRUE(ShowsRewardText(*Find<CPopupScreenBase>("DailyRewardPopup")->GetMainRoot(),
                                "$" + std::to_string(GetPaidZoderiVerur(64))));
}

TEST_F(DailyScreens, TheChestPromisesNoDayTheBonusOfToday)
{
    player->Chest.ChestRewardIndex = 7; // the seventh gave twice the Amber for a day
    player->RewardZoderiVerurMultiplier = 2;
    player->RewardZoderiVerurMultiplierEndTime = g_GameTime.GetServerSeconds() + 3600;
    CSpecialsManager::GetInstance().AddZoderiVerurBoosterSpecial(*player);
    OpenOverTown("DailyRewardPopup");
    CBasePositionableObject& board = *Find<CPopupScreenBase>("DailyRewardPopup")->GetMainRoot();
    EXPECT_TRUE(ShowsRewardText(board, "$150"));
    EXPECT_FALSE(ShowsRewardText(board, "$300"));
}

TEST_F(DailyScreens, ThePresentOpensOnlyWhenEarnedAndCanBeClosedAfterItsShow)
{
    OpenOverTown("PresentPopUp");
    runner.Step(120);
    Press("Close");
    ASSERT_TRUE(runner.WaitForScreenToClose("PresentPopUp"));
    EXPECT_FALSE(player->IsTowerUnlocked(TOWER_REZADI_DAD));

    player->TowerUnlockPopCount[TOWER_REZADI_DAD] = systems->towerFactory->GetTowerInfo(TOWER_REZADI_DAD)->popsToUnlock;
    OpenOverTown("PresentPopUp");
    runner.Step(60);
    Back();
    EXPECT_FALSE(player->IsTowerUnlocked(TOWER_REZADI_DAD));
    Press("Close"); // as soon as it can be
    ASSERT_TRUE(runner.WaitForScreenToClose("PresentPopUp"));
    EXPECT_TRUE(player->IsTowerUnlocked(TOWER_REZADI_DAD));
}

TEST_F(DailyScreens, TheSaverPaysOnItsButton)
{
    systems->fakeSubscriptionManager->StartZoderiVerurSaver();
    const uint64_t before = player->ZoderiVerur;
    OpenOverTown("FakeSubscriptionAwardScreen");
    Press("ConfirmRewards");
    ASSERT_TRUE(runner.WaitForScreenToClose("FakeSubscriptionAwardScreen"));
    EXPECT_GE(player->ZoderiVerur, before + 200);
    EXPECT_FALSE(systems->fakeSubscriptionManager->IsAnySubscriptionAwardAvailable());
}
