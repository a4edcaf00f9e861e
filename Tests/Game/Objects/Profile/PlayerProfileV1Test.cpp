/*
 * Checks the rules by which a player's profile changes: ranks, money, the daily challenge,
 * collectible maps, rewards and pop counts. Each test on the fixture starts with a new player,
 * sets g_GameTime where time matters, calls the profile and compares its members. The pop counts
 * need plimbs to spawn, so that test builds a headless game instead of using the fixture.
 */
#include "Framework/Events/Observer.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Objects/Profile/GameRewardData.h"
#include "Tests/Game/Objects/Profile/ProfileFixture.h"
#include "Tests/Support/HeadlessGame.h"

#include <filesystem>

class PlayerProfile : public CProfileFixture
{
protected:
    // The text must hold a JSON object, because it is read out as a JsonObject.
    CGameRewardData Reward(const char* text)
    {
        return CGameRewardData::ReadFromJSON(JsonValue::parse(text).get<JsonObject>(), *m_systems);
    }
};

// AddXP() tells whether a rank was gained. The fixture's table starts its ranks at 0, 100, 300 and
// 600 XP. After 90, the -5 changes nothing, and 250 more make 340, which passes two thresholds in
// one call and lands on rank 3.
TEST_F(PlayerProfile, XPWalksTheRankTable)
{
    EXPECT_FALSE(Profile().AddXP(90.0f));
    EXPECT_FALSE(Profile().AddXP(-5.0f));
    EXPECT_TRUE(Profile().AddXP(250.0f));
    EXPECT_EQ(Profile().Rank, 3u);
    EXPECT_EQ(Profile().RankXP, 340.0);
    EXPECT_EQ(Profile().RankStartXP, 300.0);
    // The progress counts within the rank: 340 - 300 out of 600 - 300.
    EXPECT_FLOAT_EQ(Profile().GetRankProgress(), 40.0f / 300.0f);
    // 340 + 260 is exactly 600, and reaching a threshold is enough for the rank.
    EXPECT_TRUE(Profile().AddXP(260.0f)) << "exactly to the threshold";
    EXPECT_FALSE(Profile().AddXP(3e38f)) << "there is no rank after the last";
    EXPECT_EQ(Profile().GetRankProgress(), 1.0f);
    ASSERT_TRUE(Profile().SaveNow(&m_files));
    Restart();
    EXPECT_EQ(Profile().Rank, 4u);

    // Without the table there are no ranks to gain, and XP must still be accepted without a
    // rank-up. The fixture writes the table anew for the next test.
    std::filesystem::remove("Assets/JSON/ProfileDefinitions/RankGateway.json");
    Restart();
    Profile().ResetToDefaults();
    EXPECT_FALSE(Profile().AddXP(1e6f));
}

TEST_F(PlayerProfile, NoFactorTakesMoneyAwayOrOverflows)
{
    // Earning 100 gives 100 times the factor, held between 0 and INT32_MAX: 1.5 makes 150, -2
    // makes 0, and 1e30 stops at the upper end.
    const std::pair<float, uint64_t> cases[] = {{1.5f, 150}, {-2.0f, 0}, {1e30f, INT32_MAX}};
    for (const auto& [factor, earned] : cases)
    {
        SSpecial special;
        special.value = factor;
        CSpecialsManager::GetInstance().AddSpecial(SPECIAL_ZODERI_VERUR_MODIFY, special);
        Profile().ZoderiVerur = 0;
        Profile().EarnZoderiVerur(100, false);
        EXPECT_EQ(Profile().ZoderiVerur, earned);
    }
    // One more than the balance is refused and takes nothing, as spending the whole balance right
    // afterwards shows. The sum is formed unsigned, since it would overflow an int32_t.
    EXPECT_FALSE(Profile().SpendZoderiVerur(uint32_t(INT32_MAX) + 1, "", ""));
    EXPECT_TRUE(Profile().SpendZoderiVerur(INT32_MAX, "", ""));
    EXPECT_EQ(Profile().ZoderiVerur, 0u);
}

// Midnight itself still belongs to the day that ends, and a week runs from Sunday to Saturday. So
// Sunday 00:00:00 keeps the count of 3 and clears only the completed mark, while one second later
// the count is cleared too.
TEST_F(PlayerProfile, TheDailyChallengeRollsOverByDayAndByWeek)
{
    // The time zone is fixed because days and weeks are counted in local time, and the change of
    // the clocks has to fall inside the cases.
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    constexpr int64_t c_friday = 1806015600; // 2027-03-26 00:00; the clocks go forward on Sunday
    constexpr int64_t c_day = 86400;
    struct SCase
    {
        int64_t lastTime, now;
        bool completed;
        uint32_t thisWeek;
    };
    const SCase cases[] = {{INT64_MIN, c_friday, false, 0}, // a damaged profile's
                           {c_friday, c_friday, true, 3},
                           {c_friday, c_friday + 2 * c_day, false, 3},
                           {c_friday, c_friday + 2 * c_day + 1, false, 0},
                           {c_friday + 2 * c_day, c_friday + 2 * c_day + 1, false, 0}, // it was played on Saturday
                           {c_friday + 3 * c_day - 3600, c_friday + 9 * c_day - 3600, false, 3},
                           {c_friday + 3 * c_day - 3600, c_friday + 9 * c_day - 3599, false, 0}};
    for (const SCase& test : cases)
    {
        // The reference is bound to the stored entry, not to a copy, so it shows what the refresh
        // does.
        SChallengeOfDay& hard = Profile().DailyChallenge.ByDifficulty[2] = {.Completed = true, .ThisWeek = 3};
        Profile().DailyChallenge.LastTime = test.lastTime;
        g_GameTime.wallClock = test.now;
        Profile().RefreshDailyChallenge();
        EXPECT_EQ(hard, (SChallengeOfDay{.Completed = test.completed, .ThisWeek = test.thisWeek})) << test.now;
    }

    SChallengeOfDay& hard = Profile().DailyChallenge.ByDifficulty[2] = {.Completed = true, .ThisWeek = 3};
    // A last time 300 days ahead must not block the challenge until then. The first refresh keeps
    // the completed mark, and a day later the mark is cleared although the old last time would
    // still lie in the future.
    Profile().DailyChallenge.LastTime = c_friday + 300 * c_day;
    for (const bool completed : {true, false})
    {
        Profile().RefreshDailyChallenge();
        EXPECT_EQ(hard.Completed, completed) << "the clock was ahead, and is right again";
        g_GameTime.wallClock += c_day;
    }
    // The variable holds for the whole process and would reach the tests that follow.
    unsetenv("TZ");
}

TEST_F(PlayerProfile, ACollectibleMovesOnOnceItWasCollected)
{
    CPWARSpecialEvents events;
    events.LoadSpecialEventList(JsonValue::parse(R"([{"type": "pwar_collectible", "id": "eggs", "rewards": [],
        "start": 0, "end": 9000000000000, "metadata": {"value": {"UsesDailyMaps": false, "ExpiryTimer": 50,
        "rewarddata": {"reward_levels": [5], "rewards": [], "refreshTimeForDifficulty": [10, 20]},
        "mapsOnDayIndex": [{"Maps": ["pond"]}, {"Maps": ["meadow"]}]}}}])"));
    // The server clock counts milliseconds while the timers of the event count seconds. The map's
    // time starts at 1000 and ends 50 later, at 1050; the second start, at 1005, does not extend
    // it.
    g_GameTime.serverClock = 1'000'000;
    EXPECT_TRUE(Profile().IsCollectibleEventMap("pond"));
    EXPECT_FALSE(Profile().IsCollectibleEventMap("meadow"));
    Profile().StartCollectibleMapTimer();
    g_GameTime.serverClock += 5000;
    Profile().StartCollectibleMapTimer();
    EXPECT_EQ(Profile().Collectibles.currentMapEndTime, 1050);

    // Collected at 1005 on Medium, whose refresh time is the second entry, 20, so the next map
    // starts at 1025.
    Profile().RecordCollectibleCollected(0, "pond", eGameDifficulty::Medium);
    EXPECT_EQ(Profile().Collectibles.currentMapStartTime, 1025);
    EXPECT_FALSE(Profile().IsCollectibleEventMap("pond"));
    EXPECT_TRUE(Profile().IsCollectibleEventMap("meadow"));
    // There is one reward level, so index 1 lies past the last of them.
    Profile().Collectibles.reward_idx = 1;
    EXPECT_FALSE(Profile().IsCollectibleEventMap("meadow")) << "every reward has been won";
}

// Two rewards are granted with tower XP in between. The first gives two plain Pontoons and ignores
// the unknown agent. The 10 XP then make the agent Pro, so the Pontoon of the second reward
// arrives as a PontoonPro, while the two already owned stay plain.
TEST_F(PlayerProfile, ARewardIsGrantedWhole)
{
    struct SListener : CObservers<CZoderiVerurUpdated, CTokensUpdated>
    {
        void HandleEvent(const CZoderiVerurUpdated& event) override { heard += "$" + std::to_string(event.balance); }
        void HandleEvent(const CTokensUpdated& event) override { heard += "T" + std::to_string(event.balance); }
        std::string heard;
    } listener;
    listener.SubscribeAll(&m_events);

    CGameRewardData sum;
    sum.Add(Reward(R"({"ZoderiVerur": 50, "SpecialItem": "PlimbScrambler",
                       "Agents": ["Pontoon", "Nobody", "Pontoon"], "Towers": ["IceTower"]})"));
    sum.Grant(Profile(), *m_systems);
    Profile().AddTowerXP(TOWER_PONTOON, 10.0f);
    Reward(R"({"Tokens": 2, "Agents": ["Pontoon"]})").Grant(Profile(), *m_systems);

    EXPECT_EQ(listener.heard, "$200T2");
    EXPECT_EQ(Profile().SpecialItems, 1u);
    EXPECT_EQ(Profile().TowerInventory,
              (std::map<uint64_t, uint32_t>{{TOWER_ICE_TOWER, 1}, {TOWER_PONTOON, 2}, {TOWER_PONTOON_PRO, 1}}));
}

// Hours add up when rewards are joined: 1 + 0 + 2 make 3. The multiplier is still active one
// millisecond before the three hours are over and has ended when they are.
TEST_F(PlayerProfile, AGrantedMultiplierPaysUntilItsLastSecond)
{
    CGameRewardData reward = Reward(R"({"MultiplyZoderiVerur_Hours": 1, "MultiplyZoderiVerur_Multiplier": 2})");
    reward.Add(Reward(R"({"MultiplyZoderiVerur_Hours": 0, "MultiplyZoderiVerur_Multiplier": 9})"));
    reward.Add(Reward(R"({"MultiplyZoderiVerur_Hours": 2})"));
    reward.Grant(Profile(), *m_systems);
    Profile().EarnZoderiVerur(10, false);
    EXPECT_EQ(Profile().ZoderiVerur, 130u);

    g_GameTime.serverClock += 3 * 3'600'000 - 1;
    EXPECT_TRUE(Profile().IsZoderiVerurMultiplierActive());
    g_GameTime.serverClock += 1;
    EXPECT_FALSE(Profile().IsZoderiVerurMultiplierActive());
    EXPECT_EQ(Profile().RewardZoderiVerurMultiplier, 0u);
}

// A lead or ceramic plimb counts in the total as well as under its kind, so the four pops give 4,
// 1 and 2. Each pop also counts towards a tower that defines PopsToUnlock; a tower without it
// stays at 0.
TEST(PlayerProfilePops, CountByKindAndTowardsTheTowersThatAskForThem)
{
    CHeadlessGame game;
    game.DefineTower("RezadiDad", R"({"PopsToUnlock": 5})");
    CPlayerProfileV1& profile = *game.systems.profile;
    for (const char* const type : {"Red", "Lead", "Ceramic", "Ceramic"})
        profile.RecordPlimbPopped(game.Spawn(type));
    EXPECT_EQ(profile.TotalPlimbsPopped, 4u);
    EXPECT_EQ(profile.TotalLeadPlimbsPopped, 1u);
    EXPECT_EQ(profile.TotalCeramicPlimbsPopped, 2u);
    EXPECT_EQ(profile.TotalCamoPlimbsPopped, 0u);
    EXPECT_EQ(profile.GetTowerUnlockPopCount(TOWER_REZADI_DAD), 4u);
    EXPECT_EQ(profile.GetTowerUnlockPopCount(TOWER_DIRU_RIDAZE), 0u);
}
