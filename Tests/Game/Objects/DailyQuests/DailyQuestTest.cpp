/*
 * Takes the daily quest manager of a headless game through offering, counting, paying and
 * restoring quests. The fixture sets the day through the global g_GameTime, writes quest
 * definitions as JSON and has the manager load them, and the tests then send events or play rounds
 * and look at the active quests. Saved progress lives in the profile and definitions in the loaded
 * file, so a test can replace one and keep the other. The last test loads the shipped definitions
 * instead, and so has to stay clear of Load and Offer, which put their own in place.
 */
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Objects/DailyQuests/CountingQuests.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Profile/GameScreenPacket.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

#include <set>

namespace
{

class DailyQuests : public testing::Test
{
protected:
    static constexpr int32_t c_firstDay = 20000;

    // Members are built before this body runs, so the game itself starts up before the clock is
    // set to day 0. The clock is global, which is why the destructor resets it for the tests that
    // follow.
    DailyQuests() { SetDay(0); }
    ~DailyQuests() override { g_GameTime = {}; }

    // The extra 100 seconds put the clock a little inside the day instead of on its boundary.
    // SetDay(5) is 100 seconds into day 20005.
    static void SetDay(int day) { g_GameTime.wallClock = (c_firstDay + day) * CDailyQuest::c_secondsPerDay + 100; }
    // The keys are pasted in as bare JSON members after a comma, so they need at least one member
    // and no braces of their own. Passing other keys replaces the default Type, which then has to
    // be given again.
    static std::string Quest(const std::string& id, const std::string& keys = R"("Type": "Earn")")
    {
        return R"({"_ID": ")" + id + R"(", "Target": 1000, "Reward": {"Tokens": 2}, )" + keys + "}";
    }
    // Also serves as a restart: the definitions are read anew while the profile keeps what it has.
    // An empty list gives a valid file with an empty Data array.
    void Load(const std::vector<std::string>& list)
    {
        std::string data;
        for (const std::string& quest : list)
            data += (data.empty() ? "" : ",") + quest;
        game.Define("Challenges/DailyQuests.json", R"({"Data": [)" + data + "]}");
        quests.LoadQuestData();
    }
    // The only quest there is, on offer and listening.
    CDailyQuest& Offer(const std::string& type, const std::string& typeData)
    {
        // The id is the same on each call, so progress saved under "Q" by an earlier case would
        // otherwise be picked up by this one.
        profile.Quests = {};
        Load({Quest("Q", R"("Type": ")" + type + R"(", "TypeData": )" + typeData)});
        quests.RefreshQuests(true);
        quests.SubscribeInGame();
        // If nothing was offered, at() throws here instead of handing out a bad reference. The
        // definitions are loaded again on each call, so take the new reference and drop the old
        // one.
        return *quests.GetActiveQuests().at(0);
    }
    // Joins the ids in slot order with no separator. That can be read back by position because the
    // tests that use it have ids of one letter: "ALB" is A in slot 0, L in slot 1 and B in slot 2.
    std::string Offered() const
    {
        std::string ids;
        for (const CDailyQuest* const quest : quests.GetActiveQuests())
            ids += quest->identifier;
        return ids;
    }
    void Send(const IEvent& event) { game.systems.eventManager->SendEvent(event); }
    void Speak(const std::string& language)
    {
        // A failed ASSERT in a helper leaves the helper, not the test that called it. The failure
        // is recorded and the test goes on.
        ASSERT_TRUE(game.systems.loc->LoadLanguage(language) && game.systems.loc->SetLanguage(language));
    }

    // Has to stay above the two references, which are bound from its systems in order of
    // declaration.
    CHeadlessGame game;
    CDailyQuestManager& quests = *game.systems.dailyQuestManager;
    CPlayerProfileV1& profile = *game.systems.profile;
};

} // namespace

TEST_F(DailyQuests, AShortOneGoesNextDayALongOneAfterFiveACompleteOneWhenPaid)
{
    // With a target of 1000, A is one short, L has not begun and B is complete. All three are
    // dated today, so the first refresh takes them up as they are and reports no new quests.
    profile.SetQuestProgress("A", false, c_firstDay, 999);
    profile.SetQuestProgress("L", false, c_firstDay, 0);
    profile.SetQuestProgress("B", false, c_firstDay, 1000);
    const std::vector<std::string> list = {
        Quest("A"), Quest("L", R"("Type": "Earn", "Long": true)"), Quest("B"), Quest("C"), Quest("D"), Quest("E")};
    Load(list);
    quests.RefreshQuests(true);
    EXPECT_EQ(Offered(), "ALB");
    EXPECT_FALSE(quests.newQuests);

    // Day 1 is the first on which a short quest is out of date, and day 4 the last on which a long
    // one from day 0 may stay. What fills slot 0 on day 1 is short as well, so it has to be gone
    // again by day 4.
    for (const int day : {1, 4})
    {
        const char before = Offered()[0];
        SetDay(day);
        quests.RefreshQuests(true);
        EXPECT_NE(Offered()[0], before);
        EXPECT_EQ(Offered().substr(1), "LB");
        EXPECT_EQ(quests.GetActiveQuests()[0]->progress, 0);
        const std::string offered = Offered();
        // The choice made by the refresh must come back from the profile and not be drawn again.
        Load(list);
        EXPECT_EQ(Offered(), offered) << "after a restart";
    }
    EXPECT_TRUE(quests.newQuests);
    SetDay(5);
    quests.RefreshQuests(true);
    EXPECT_NE(Offered()[1], 'L');
    // B is as old as L but complete and unpaid, so it keeps its slot. The ASSERT also guards the
    // claim below, which goes by this index.
    ASSERT_EQ(Offered()[2], 'B');
    Speak("en");
    EXPECT_EQ(quests.GetQuestTimeLeftText(quests.GetActiveQuests()[2]), "Done!");

    quests.ClaimQuestReward(quests.GetActiveQuests()[2]);
    EXPECT_EQ(profile.Tokens, 2u);
    // The claim alone has to refill the slot, as no refresh comes between. Three letters mean
    // three filled slots.
    EXPECT_EQ(Offered().find('B'), std::string::npos);
    EXPECT_EQ(Offered().size(), 3u);
}

TEST_F(DailyQuests, IsPaidOnceAlsoWhileTheSaveIsPutOff)
{
    CDailyQuest& quest = Offer("Earn", "{}"); // which has used this second's save
    profile.EarnZoderiVerur(600, true);
    profile.EarnZoderiVerur(600, true);
    // Progress runs on past the target of 1000 and is not cut off there.
    EXPECT_EQ(quest.progress, 1200);
    quests.ClaimQuestReward(&quest);
    ASSERT_TRUE(profile.SavePending);
    // The claim is not yet written to the file at this point. A refresh must not bring the quest
    // back as unpaid, or the second claim would raise the tokens to 4.
    quests.RefreshQuests(true);
    quests.ClaimQuestReward(&quest);
    EXPECT_EQ(profile.Tokens, 2u);

    ASSERT_TRUE(profile.Load(game.systems.fileIO));
    quests.LoadQuestData();
    // With a single definition there is nothing to take its place, so the paid quest is still in
    // the slot and its state can be read.
    EXPECT_TRUE(quests.GetActiveQuests().at(0)->rewardClaimed);
    EXPECT_EQ(quests.GetActiveQuests().at(0)->progress, 1200);
}

TEST_F(DailyQuests, APoorFileLeavesSlotsEmptyAndAnEmptyOneWipesNothing)
{
    // Dated two days ahead of the clock, as after the clock was set back. The quest keeps its 7
    // but has to be dated today when it is offered.
    profile.SetQuestProgress("A", false, c_firstDay + 2, 7);
    profile.SaveNow(game.systems.fileIO);
    // No definition matches the saved A now, yet its entry must outlive this refresh: the 7 is
    // expected again once A is back in the file.
    Load({});
    quests.RefreshQuests(true);
    EXPECT_EQ(Offered(), "");

    // X has a type that the manager does not know, and S asks for pops by a tower that is still
    // locked. Neither may take a slot.
    Load({Quest("A"), Quest("X", R"("Type": "Unheard of")"),
          Quest("S", R"("Type": "PopPlimb", "TypeData": {"WithTower": "RezadiDad"})"), "{}", Quest("Z")});
    quests.RefreshQuests(true);
    ASSERT_EQ(Offered(), "A");
    EXPECT_EQ(quests.GetActiveQuests()[0]->progress, 7);
    EXPECT_EQ(quests.GetActiveQuests()[0]->day, c_firstDay) << "not in the future";
    profile.UnlockedTowers[TOWER_REZADI_DAD] = true;
    // The flag alone changes nothing on offer; the request makes the manager look again and give S
    // a free slot beside A. This test does not call SubscribeInGame, so the event has to be heard
    // without it.
    Send(CDailyQuestRefreshRequest());
    EXPECT_EQ(Offered(), "AS");

    // Another profile takes this one's place.
    quests.ClearActiveQuests();
    profile.SetQuestProgress("A", false, c_firstDay, 55);
    profile.SaveNow(game.systems.fileIO);
    quests.RefreshQuests(false);
    // The 55 has to come from the profile, not from the A with 7 that was active before the clear.
    EXPECT_EQ(quests.GetActiveQuests().at(0)->progress, 55);
}

// The hit that pops the plimb may also strip the status the quest asks for. The quest has to go by
// what the plimb was before that hit.
TEST_F(DailyQuests, AShyOrMendingPlimbCountsAlsoWhenTheShotThatPopsItEndsThat)
{
    const struct
    {
        const char* tower;
        int levels; // of path B
        eStatusKind status;
        const char* typeData;
    } cases[] = {{"SniperMonkey", 3, STATUS_CAMO, R"({"IsCamo": true})"},
                 {"NinjaMonkey", 2, STATUS_REGEN, R"({"IsRegen": true})"},
                 {"MonkeyEngineer", 2, STATUS_CAMO, R"({"IsCamo": true})"}}; // whose suds wash it first
    game.StartEmptyRound();
    for (const auto& [type, levels, status, typeData] : cases)
    {
        const CDailyQuest& quest = Offer("PopPlimb", typeData);
        CBaseTower& tower = game.Place(type, {100.0f, 120.0f});
        for (int level = 0; level < levels; ++level)
            game.systems.towerManager->UpgradeTower(&tower, UPGRADE_PATH_B, false);
        ApplyStatusEffect(status, game.Spawn("Red", 10.0f));
        game.Step(240);
        EXPECT_EQ(quest.progress, 1) << type;
        // The round is shared by all cases, so a tower left standing could pop the next case's
        // plimb in place of the tower under test.
        game.Sell(tower);
    }
}

TEST_F(DailyQuests, EachKindCountsAndNamesWhatItsFilterLetsPass)
{
    Speak("en");
    // Each case gets the same events, those of other kinds included, so progress shows what the
    // filter lets through. An unknown name does not block: "Odd" as Type and MapDifficulty passes
    // all five wins, and among PlimbTypes it is passed over while Red and Lead still count.
    const struct
    {
        const char* type;
        const char* typeData;
        int32_t progress;
        const char* description;
    } cases[] = {
        {"BuyAgents", "{}", 2, "Hire 1,000 Neighbours."},
        {"BuyAgents", R"({"Type": "MeerkatSpy"})", 1, "Hire 1,000 Tarsiers."},
        {"CollectCash", "{}", 130, "Gather 1,000 shells from fruit and parcels."},
        {"CollectCash", R"({"Type": "BananaFarm"})", 100, "Gather 1,000 shells from Peach Trees."},
        {"SpecialAbility", "{}", 2, "Use 1,000 abilities."},
        {"SpecialAbility", R"({"Ability": "Overclock"})", 1, "Use this ability 1,000 times: Overclock."},
        {"TracksCompleted", R"({"GameDifficulty": "Hard"})", 1, "Win 1,000 games on Hard."},
        {"TracksCompleted", R"({"GameDifficulty": "Hard", "GameDifficultyAndAbove": true})", 2,
         "Win 1,000 games on Hard or harder."},
        {"TracksCompleted", R"({"MapDifficulty": "Beginner", "GameDifficulty": "Medium"})", 1,
         "Win 1,000 games on Beginner tracks, on Medium."},
        {"TracksCompleted", R"({"Type": "Special"})", 1, "Win 1,000 special missions."},
        {"TracksCompleted", R"({"Type": "Odd", "MapDifficulty": "Odd"})", 5, "Win 1,000 games on any tracks."},
        {"PopPlimb", "{}", 4, "Pop 1,000 Plimbs."},
        {"PopPlimb", R"({"IsCamo": false, "PlimbTypes": ["Red", "Odd", "Lead"]})", 3, "Pop 1,000 Drips, Tin Hats."},
        {"PopPlimb", R"({"PlimbTypes": ["VUVA", "BUVA", "ZUVA"]})", 1, "Pop 1,000 giants."},
        {"PopPlimb", R"({"IsCamo": true})", 0, "Pop 1,000 Shy Plimbs."},
        {"PopPlimb", R"({"WithTower": "MeerkatSpy"})", 1, "Pop 1,000 Plimbs with Tarsiers."},
        {"PopPlimb", R"({"WithTower": "DiruRidaze", "TowerPathA": [4], "TowerPathB": [0, 1, 2]})", 1,
         "Pop 1,000 Plimbs with level 4/x Burr Tossers."}};
    const auto pop = [&](const char* type, uint64_t tower, int levelA, int levelB)
    {
        CPlimb& plimb = game.Spawn(type);
        plimb.creditedTowerType = tower;
        // One bit stands for each pair of levels: 4 and 1 set bit 21, 1 and 4 set bit 9. Levels
        // must stay within 0 to 4, as a levelB of 5 would share its bit with the next levelA at 0.
        plimb.creditedTowerUpgrades = 1u << (levelA * 5 + levelB);
        Send(CPlimbPoppedEvent(&plimb, nullptr, false));
    };
    for (const auto& [type, typeData, progress, description] : cases)
    {
        const CDailyQuest& quest = Offer(type, typeData);
        Send(CTowerPurchaseAgentEvent(TOWER_MEERKAT_SPY, false));
        // This one is not counted: three purchases are sent, but the quest without a filter
        // expects 2 and the one for MeerkatSpy expects 1.
        Send(CTowerPurchaseAgentEvent(TOWER_MEERKAT_SPY, true));
        Send(CTowerPurchaseAgentEvent(TOWER_PONTOON, false));
        Send(SCollectedCashEvent(100, TOWER_BANANA_FARM, false));
        Send(SCollectedCashEvent(30, TOWER_MONKEY_BUCCANEER, false));
        Send(SFiredSpecialAbilityEvent(WEAPON_OVERCLOCK));
        Send(SFiredSpecialAbilityEvent(WEAPON_OVERCLOCK + 1));
        for (const auto& won : {CTrackCompletedEvent(0, 1, 0), {0, 1, 1}, {2, 2, 0}, {0, 3, 4}, {0, 77, 0}})
            Send(won);
        pop("Red", TOWER_DIRU_RIDAZE, 4, 1);
        // The same tower with its paths swapped, which the filter for level 4 on path A must turn
        // down.
        pop("Red", TOWER_DIRU_RIDAZE, 1, 4);
        // The pro tower has to count for a quest that names the plain MeerkatSpy.
        pop("Lead", TOWER_MEERKAT_SPY_PRO, 0, 0);
        pop("BUVA", TOWER_TACK_TOWER, 4, 1);
        EXPECT_EQ(quest.progress, progress) << type << typeData;
        EXPECT_EQ(quests.GetQuestDescription(&quest), description);
    }
}

TEST_F(DailyQuests, TheBuildingQuestIsCompleteWhenNothingIsLeftToBuy)
{
    const CDailyQuest& quest = Offer("SpecialityBuilding", "{}");
    Send(SSpecialityBuildingPurchasedEvent());
    EXPECT_EQ(quest.progress, 1);
    for (const char* const building : c_specialtyBuildings)
        profile.Items.Specialties[building] = c_topSpecialtyLevel;
    // Offer clears the saved progress, so the quest stands at 0 of 1000 and can be complete only
    // because each building is at its top level.
    EXPECT_TRUE(Offer("SpecialityBuilding", "{}").IsComplete());
}

TEST_F(DailyQuests, GamesCountButNotThePracticeOne)
{
    const CDailyQuest& quest = Offer("PopPlimb", R"({"WithTower": "DiruRidaze"})");
    const auto playRound = [&](eGameMode mode)
    {
        SGameScreenPacket packet = CHeadlessGame::MakePacket("monkey_lane");
        packet.mode = mode;
        game.Play(packet);
        game.Place("DiruRidaze", {200, 130});
        game.PlayRound();
        game.Leave();
        quests.RefreshQuests(true);
    };
    playRound(eGameMode::Standard);
    const int32_t counted = quest.progress;
    // Without this check a quest that counted nothing at all would pass the comparison below with
    // 0 on both sides.
    EXPECT_GT(counted, 0);
    playRound(eGameMode::Sandbox);
    EXPECT_EQ(quest.progress, counted);
}

TEST_F(DailyQuests, AllThatAreShippedReadWellAndComeUp)
{
    // Has to exist before the load, so that complaints made while reading the definitions are
    // caught too.
    const CLogCapture log;
    quests.LoadQuestData();
    ASSERT_EQ(quests.GetAllQuests().size(), 40u);
    // Names and descriptions of both languages share one set. A text left the same in the two
    // languages therefore fails just as two quests that read alike do.
    std::set<std::string> texts;
    for (const char* const language : {"en", "pt-br"})
    {
        Speak(language);
        for (const auto& quest : quests.GetAllQuests())
        {
            const std::string description = quests.GetQuestDescription(quest.get());
            EXPECT_TRUE(texts.insert(quests.GetQuestDisplayName(quest.get())).second) << quest->identifier;
            EXPECT_TRUE(texts.insert(description).second) << quest->identifier << ": " << description;
            // A percent sign left in the text would be a placeholder that was not filled in.
            EXPECT_EQ(description.find('%'), description.npos) << description;
            // Reading from empty JSON gives the reward of a quest that has none, which no shipped
            // quest may equal.
            EXPECT_NE(quest->reward, CGameRewardData::ReadFromJSON({}, game.systems)) << quest->identifier;
        }
    }
    EXPECT_FALSE(log.Has("Couldnt") || log.Has("NOT FOUND"));

    profile.UnlockTower(TOWER_REZADI_DAD); // some are kept for its owners
    std::set<const CDailyQuest*> seen;
    for (int day = 0; day < 365; ++day)
    {
        SetDay(day);
        quests.RefreshQuests(true);
        const std::set<const CDailyQuest*> today(quests.GetActiveQuests().begin(), quests.GetActiveQuests().end());
        // A set drops duplicates, so a size of 3 means that the slots are all filled and with
        // different quests.
        ASSERT_EQ(today.size(), 3u);
        seen.insert(today.begin(), today.end());
    }
    // The pointers can stand for the quests because the definitions are not loaded again during
    // the loop.
    EXPECT_EQ(seen.size(), 40u);
}
