/*
 * Plays games through the game screen and checks what they leave behind: cash, lives, medals,
 * tokens, achievements, and the progress of bosses and hunts. A test sets fields of packet or
 * player, hands Start the rules as JSON, drives time with PopRound, Step or StepUntil, and then
 * reads Books(), player or an event counter. Sixty steps make one second. A later Start reads the
 * profile again, so whatever a test finds afterwards must have been saved. Expected sums build on
 * 1300 starting cash and 200 lives unless the JSON says otherwise.
 */
#include "Game/Events/ProfileEvents.h"
#include "Game/Objects/Towers/TowerLimits.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Tests/Game/Screens/Generic/Game/GameScreenFixture.h"

#include <algorithm>

TEST_F(GameScreen, PopsRoundsAndPickupsPayDouble)
{
    Start(R"("CashRoundModifiers": [{"Round": 2, "Mod": 0.5}])");
    Books().SpendMoney(200.0);
    double beforeRoundCash = 0.0;
    // The handler overwrites the value at each pop, so it ends up holding the cash at the last
    // pop, before the round's bonus: 1300 - 200 + 20 pops * 2 = 1140. The bonus then adds 200.
    const CEventCounter<CPlimbPoppedEvent> pops(game, [&](auto&) { beforeRoundCash = Books().Money; });
    PopRound();
    EXPECT_EQ(beforeRoundCash, 1140.0);
    EXPECT_EQ(Books().Money, 1340.0);
    EXPECT_EQ(player.RankXP, 20.0);
    EXPECT_EQ(player.TotalPlimbsPopped, 20u);

    systems.eventManager->SendEvent(CGiveMoneyEvent(40, TOWER_BANANA_FARM, false));
    EXPECT_EQ(Books().Money, 1420.0);
    // No round is running, so the modifier of round 2 does not apply yet: three layers at 2 each
    // bring 6.
    game.Spawn("Green");
    systems.plimbManager->PopAll();
    EXPECT_EQ(Books().Money, 1426.0) << "all that was inside it";
    PopRound();
    // The modifier halves the income from pops but not the bonus, which has grown from 200 to 202.
    EXPECT_EQ(Books().Money, 1426.0 + 20.0 + 202.0);
}

TEST_F(GameScreen, AModeWithoutIncomePaysNothing)
{
    Start(R"("CanEarnMoney": false)");
    PopRound();
    systems.eventManager->SendEvent(CGiveMoneyEvent(40, TOWER_BANANA_FARM, false));
    EXPECT_EQ(Books().Money, 1300.0);
}

TEST_F(GameScreen, AnEscapeCostsAllThatIsInsideAndTheLastLifeEndsTheGameOnce)
{
    Start("", R"("Health": 5)");
    const CEventCounter<CLostGameEvent> losses(game);
    // A distance of 5000 lies beyond the end of the track, so the Plimb escapes in the next step.
    // A Green counts for three lives: 5 - 3 = 2.
    game.Spawn("Green", 5000.0f);
    game.Step();
    EXPECT_EQ(Books().Health, 2);
    // Together these would cost nine lives where two are left. The count must stop at 0, and the
    // escapes after the fatal one must not report a second loss.
    for (int i = 0; i < 3; ++i)
        game.Spawn("Green", 5000.0f);
    game.Step();
    EXPECT_EQ(Books().Health, 0);
    EXPECT_EQ(losses.count, 1);

    // A lost game takes no more gifts, or a pickup that arrives late would bring it back to life.
    systems.eventManager->SendEvent(CGiveLivesEvent(3));
    systems.eventManager->SendEvent(CGiveMoneyEvent(40, 0, false));
    EXPECT_EQ(std::tuple(Books().Health, Books().Money), std::tuple(0, 1300.0));
}

TEST_F(GameScreen, LivesDrainWhilePlimbsAreOnTheTrack)
{
    Start(R"("LoseLivesGracePeriod": 2, "LoseLivesTimer": 1, "LoseLivesAmount": 5)", R"("Health": 8)");
    game.StopPlimbs();
    // Ten seconds with an empty track cost nothing and must not use up the grace period either, or
    // the lives would fall right after the spawn below.
    game.Step(600);
    game.Spawn("Red", 100.0f);
    // The first drain is due after the grace period plus one timer, 2 + 1 seconds or 180 steps.
    // 175 steps are just short of it, and ten more pass it: 8 - 5 = 3.
    game.Step(175);
    EXPECT_EQ(Books().Health, 8);
    game.Step(10);
    EXPECT_EQ(Books().Health, 3);
    game.Step(60);
    // Unlike an escape, the drain does not stop at zero: 3 - 5 = -2. The loss must be recognised
    // from a negative count too.
    EXPECT_EQ(Books().Health, -2);
    EXPECT_TRUE(screen->m_gameLost);
}

TEST_F(GameScreen, TheTargetRoundWinsAMedalAndASecondWinPaysLess)
{
    // Declared before the counter, whose handler writes to it by reference.
    STrackRewards rewards;
    const CEventCounter<CWonGameEvent> wins(game, [&](const CWonGameEvent& won) { rewards = won.rewards; });
    player.AutoRoundOn = true;
    Start();
    const uint64_t money = player.ZoderiVerur;
    for (int round = 1; round <= 20; ++round)
    {
        EXPECT_EQ(wins.count, 0);
        PopRound();
        EXPECT_EQ(systems.roundManager->running, round < 20); // they start by themselves, but not after the win
    }
    EXPECT_EQ(std::tuple(rewards.medal, rewards.tokens, rewards.zoderiVerur, rewards.xp),
              std::tuple(MEDAL_BRONZE, 1u, 100u, 100u));
    // Play goes on after the win, and round 21 must not win again. It still counts for the highest
    // round, which is checked below.
    PopRound();
    EXPECT_EQ(wins.count, 1);

    Start(R"("TargetRound": 1)"); // after the profile has been read again
    // These come from the saved profile, so the win was stored together with its 100 and its
    // token.
    EXPECT_EQ(std::tuple(player.ZoderiVerur, player.Tokens), std::tuple(money + 100, 1u));
    EXPECT_EQ(player.FindMapProgress("monkey_lane")->HighestRound, 21);
    PopRound();
    // The medal is already owned, so the repeat brings no medal or token, and less money and XP.
    EXPECT_EQ(std::tuple(rewards.medal, rewards.tokens, rewards.zoderiVerur, rewards.xp), std::tuple(0, 0u, 40u, 20u));
}

TEST_F(GameScreen, UpstreamHasAMedalAndTheEldersTrialACardOfItsOwn)
{
    packet.reverse = true;
    Start(R"("TargetRound": 1)");
    PopRound();
    // Medals are bits of a mask: the reverse run sets its own bit beside that of the difficulty.
    EXPECT_EQ(player.GetMapMedalMask("monkey_lane"), MEDAL_BRONZE | MEDAL_REVERSE);

    packet.reverse = false;
    packet.mastery = true;
    packet.difficulty = eGameDifficulty::Hard;
    Start(R"("TargetRound": 1)");
    PopRound();
    EXPECT_EQ(player.GetMapMedalMask("monkey_lane_mastery"), MEDAL_GOLD);
    // The mastery win is kept under a key with the suffix _mastery, so the gold must not show up
    // in the plain track's mask.
    EXPECT_EQ(player.GetMapMedalMask("monkey_lane"), MEDAL_BRONZE | MEDAL_REVERSE);
}

TEST_F(GameScreen, AnUpstreamMedalOfTheEldersTrialWinsItsTrophy)
{
    packet.reverse = true;
    packet.mastery = true;
    Start(R"("TargetRound": 1)");
    PopRound();
    EXPECT_EQ(player.FindAchievementProgress("PWAR_Reverse"), 100.0f);
}

TEST_F(GameScreen, MissionsAndChallengesPayInFullOnlyOnce)
{
    // What a first win and a repeat pay for each type of game. Only the Special missions hand out
    // the three tokens of the rules' Reward, and the sum for repeating one depends on the mission:
    // 40 or 5. The Random mission pays its 100 again.
    const struct
    {
        eGameType type;
        const char* mission;
        uint64_t firstTokens;
        uint64_t secondMoney;
        uint32_t secondXP;
    } cases[] = {{eGameType::Special, "full_house", 3, 40, 20},
                 {eGameType::Special, "vuva_madness", 3, 5, 20},
                 {eGameType::Challenge, "", 0, 40, 100},
                 {eGameType::Random, "12", 0, 100, 100}};
    STrackRewards rewards;
    const CEventCounter<CWonGameEvent> wins(game, [&](const CWonGameEvent& won) { rewards = won.rewards; });
    for (const auto& [type, mission, firstTokens, secondMoney, secondXP] : cases)
    {
        packet.gameType = type;
        packet.missionId = mission;
        Start(R"("TargetRound": 1, "Reward": {"Tokens": 3})");
        PopRound();
        EXPECT_EQ(std::tuple(rewards.medal, rewards.tokens, rewards.zoderiVerur), std::tuple(0, firstTokens, 100u));
        // Restarts without a new Start, so the screen itself has to know by now that the first win
        // was paid.
        screen->RestartGame();
        PopRound();
        EXPECT_EQ(std::tuple(rewards.tokens, rewards.zoderiVerur, rewards.xp), std::tuple(0u, secondMoney, secondXP));
    }
    // The packet names the random mission by the text "12", while the profile is asked by number.
    EXPECT_TRUE(player.IsRandomMissionCompleted(12));
}

TEST_F(GameScreen, ALossAtTheEndOfTheLastRoundIsNoWin)
{
    player.AutoRoundOn = true;
    Start(R"("TargetRound": 2, "ConsumeMostExpensiveTowerRounds": 1)");
    // The rule takes the most expensive tower after each round. Round 1 takes this one, so the end
    // of round 2 finds none, and that loses the game in the very round that would have won it.
    game.Place("DiruRidaze", {400.0f, 300.0f});
    PopRound();
    PopRound();
    const std::vector<ePopupKind> popups = TakePopups();
    EXPECT_EQ(std::ranges::count(popups, POPUP_KIND_LOST), 1);
    EXPECT_EQ(std::ranges::count(popups, POPUP_KIND_WON), 0);
    // Auto rounds are on, so this also shows that no third round started after the loss.
    EXPECT_EQ(Round(), 2);
}

TEST_F(GameScreen, MissionRulesLimitTowersUpgradeThemAndEndTheirLives)
{
    Start(R"("TowersAutoUpgrade": true, "TowerLifespan": 8, "MaxNumberOfTotalTowers": 1)");
    EXPECT_TRUE(IsTowerAllowedHere(systems, TOWER_TACK_TOWER));
    const CBaseTower& tower = game.Place("DiruRidaze", {400.0f, 300.0f});
    EXPECT_FALSE(IsTowerAllowedHere(systems, TOWER_TACK_TOWER));
    // Each round gives one upgrade: path A goes up to 4 first, then path B to 2. There the tower
    // is full, and the seventh round changes nothing.
    for (const auto& levels : {std::pair(1, 0), {2, 0}, {3, 0}, {4, 0}, {4, 1}, {4, 2}, {4, 2}})
    {
        PopRound();
        EXPECT_EQ(std::pair(tower.UpgradePathA, tower.UpgradePathB), levels);
    }
    // The eighth round reaches the lifespan. The reference to the tower must not be used from here
    // on.
    PopRound();
    game.Step();
    EXPECT_EQ(Towers(), 0u);
}

TEST_F(GameScreen, ATreeThatGoesPaysOutItsCellarToItsOwner)
{
    game.DefineTower("BananaFarm", R"({"DefaultWeapons": ["MonkeyBank.weapon"]})");
    game.DefineWeapon("BananaFarm", "MonkeyBank", R"({"MaxMoney": 4000, "InterestMultiplier": 1})");
    uint32_t paid = 0;
    const CEventCounter<SCollectedCashEvent> payments(game, [&](auto& collected) { paid += collected.amount; });
    // Three ways for a farm to go: its lifespan ends, the rule consumes it, or, with the empty
    // rule, another tower takes it.
    for (const char* const rule : {R"("TowerLifespan": 1)", R"("ConsumeMostExpensiveTowerRounds": 1)", ""})
    {
        for (const int owner : {0, 1})
        {
            packet.coop = owner != 0;
            Start(rule);
            // The 300 in store are paid out doubled, as other income is, so 600 for this player. A
            // farm of the partner's, owner 1, must pay nothing here.
            game.Place("BananaFarm", {400.0f, 300.0f}, owner).GetWeapon(0)->AddMoney(300);
            if (*rule)
                PopRound();
            else // a Lantern Shrine takes it
            {
                CBaseTower& shrine = game.Place("SuperMonkey", {380.0f, 300.0f}, owner);
                for (int level = 0; level < 4; ++level)
                    systems.towerManager->UpgradeTower(&shrine, UPGRADE_PATH_A, false);
                game.Step(2);
            }
            // The exchange also resets the sum, so that each run counts from zero.
            EXPECT_EQ(std::exchange(paid, 0), owner == 0 ? 600u : 0u) << rule;
        }
    }
}

TEST_F(GameScreen, FarmsAndPickupsGiveLivesButNotOnTheHardestDifficulty)
{
    game.DefineTower("BananaFarm", R"({"DefaultWeapons": []})");
    // On Hard, the two farms add 5 and the pickup 3: 200 + 5 + 3 = 208. On the other difficulty
    // neither may add anything.
    for (const auto& [difficulty, lives] : {std::pair(eGameDifficulty::Hard, 208), {eGameDifficulty::Dorovedidi, 200}})
    {
        packet.difficulty = difficulty;
        Start();
        game.Place("BananaFarm", {400.0f, 300.0f});
        CBaseTower& upgraded = game.Place("BananaFarm", {350.0f, 300.0f});
        upgraded.UpgradePathA = 2;
        upgraded.UpgradePathB = 1;
        PopRound();
        systems.eventManager->SendEvent(CGiveLivesEvent(3));
        EXPECT_EQ(Books().Health, lives);
    }
}

TEST_F(GameScreen, AnAchievementIsAnnouncedAtItsTargetUntilItWasSeen)
{
    Start();
    // Drops popups left over from before, so that the result counts just those of this check.
    const auto announced = [this]
    {
        TakePopups();
        screen->CheckAchievements();
        return TakePopups().size();
    };
    // One short of the target: 4999 of 5000 is 99.98 percent, which must not be rounded up to a
    // win.
    player.TotalVUVAsPopped = 4999;
    EXPECT_EQ(announced(), 0u);
    EXPECT_NEAR(player.FindAchievementProgress("PWAR_VUVAAssassin"), 99.98f, 0.001f);
    // The low 32 bits of 2^40 are all zero, so a count cut to 32 bits would read as nothing
    // popped. The medals complete a second achievement, hence two popups.
    player.TotalVUVAsPopped = uint64_t{1} << 40;
    for (const eMedal medal : {MEDAL_BRONZE, MEDAL_SILVER, MEDAL_GOLD})
        player.SetMapMedal("monkey_lane", medal);
    EXPECT_EQ(announced(), 2u);
    EXPECT_EQ(player.FindAchievementProgress("PWAR_MonkeyLaneOlympian"), 100.0f);

    // One achievement is marked as seen. The track's own was not, but it is no longer announced
    // once Level names another track, and a track without an achievement must not announce one or
    // fail.
    player.ViewedAchievementUnlocks = {"PWAR_VUVAAssassin"};
    player.TotalVUVAsPopped = 0;
    Books().Level = "a_track_without_an_achievement";
    for (const eMedal medal : {MEDAL_BRONZE, MEDAL_SILVER, MEDAL_GOLD})
        player.SetMapMedal(Books().Level, medal);
    EXPECT_EQ(announced(), 0u);
    EXPECT_EQ(player.FindAchievementProgress("PWAR_VUVAAssassin"), 100.0f) << "what was won stays won";
}

TEST_F(GameScreen, AchievementsAreCheckedAfterEveryFifthRoundAndTheLast)
{
    Start(R"("TargetRound": 7)");
    // Nothing marks the achievement as seen, so each check announces it again and the popups show
    // in which rounds a check took place.
    player.TotalVUVAsPopped = 5000;
    std::vector<int> checked;
    for (int round = 1; round <= 7; ++round)
    {
        PopRound();
        if (std::ranges::count(TakePopups(), POPUP_KIND_ACHIEVEMENT) == 1)
            checked.push_back(round);
    }
    EXPECT_EQ(checked, std::vector({5, 7}));
}

TEST_F(GameScreen, TheBonusTokenIsOneOfThoseEverEarned)
{
    Start(R"("BonusTokenRound": 2)");
    // The token comes with the end of round 2 and not again in round 3. The spendable count and
    // the lifetime total must rise together.
    for (const uint64_t tokens : {0u, 1u, 1u})
    {
        PopRound();
        EXPECT_EQ(std::pair(player.Tokens, player.TotalTokensEarned), std::pair(tokens, tokens)) << Round();
    }
}

TEST_F(GameScreen, ABossComesAfterTwentySecondsAndItsDefeatWinsThreeSecondsLater)
{
    const CEventCounter<CWonGameEvent> wins(game);
    packet.gameType = eGameType::Boss;
    for (const ePlimbType boss : {PLIMB_REVORIZEZU, PLIMB_DEROVEVAVUDAZO, PLIMB_ZEZADO, PLIMB_ZEDIREVUVA})
    {
        packet.bossType = boss;
        Start(R"("PauseBetweenRounds": false)", R"("Health": 100000)");
        const int winsBefore = wins.count;
        // The restarted run comes first: its pending win must be dropped and not arrive in the new
        // game. The second run then brings the single win.
        for (const bool restart : {true, false})
        {
            screen->RequestStartRound();
            ASSERT_NEAR(game.StepUntil([&] { return Find(boss); }), 1200, 2);
            game.Step(60);
            systems.plimbManager->PopAll();
            // The explosion lasts 180 steps, so after 170 the boss is gone from the track but the
            // win has not come yet.
            game.Step(170);
            EXPECT_EQ(game.CountPlimbs(), 0u);
            if (restart) // in the middle of the explosion
                screen->RestartGame();
            game.Step(600);
            EXPECT_EQ(wins.count - winsBefore, restart ? 0 : 1);
        }
    }
}

TEST_F(GameScreen, ABeatenBossHasPaidOnceHoweverEarlyOrOftenOneLeaves)
{
    packet.gameType = eGameType::Boss;
    packet.bossType = PLIMB_ZEZADO;
    // Leaving after 60 steps falls into the explosion, before the win is reported, and after 600
    // steps the win is past. Both must advance the boss index by exactly one.
    for (const int stepsUntilLeft : {60, 600}) // it explodes for 180
    {
        Start(R"("PauseBetweenRounds": false)", R"("Health": 100000)");
        const int32_t attack = player.Bosses.BossIndex;
        screen->RequestStartRound();
        ASSERT_GT(game.StepUntil([this] { return Find(PLIMB_ZEZADO); }), 0);
        // Saving while the boss is alive must not count it as beaten.
        screen->SaveBeforeLeaving();
        EXPECT_EQ(player.Bosses.BossIndex, attack);
        systems.plimbManager->PopAll();
        game.Step(stepsUntilLeft);
        screen->SaveBeforeLeaving();
        screen->SaveBeforeLeaving();
        game.Leave(); // the profile is read again
        EXPECT_EQ(player.Bosses.BossIndex, attack + 1) << stepsUntilLeft;
    }
}

TEST_F(GameScreen, OfABossAndTheLastHeartThatGoInOneStepTheFirstDecides)
{
    const CEventCounter<CWonGameEvent> wins(game);
    const CEventCounter<CLostGameEvent> losses(game);
    packet.gameType = eGameType::Boss;
    packet.bossType = PLIMB_ZEZADO;
    Start(R"("PauseBetweenRounds": false)", R"("Health": 100000)");
    for (const bool bossFirst : {true, false})
    {
        screen->RequestStartRound();
        ASSERT_GT(game.StepUntil([this] { return Find(PLIMB_ZEZADO); }), 0);
        // The order in the manager's list decides which of the two is handled first. A Red spawned
        // now comes behind the boss, while the front object comes before it.
        CPlimb& escapee = bossFirst ? game.Spawn("Red") : *systems.plimbManager->GetObjects().front();
        escapee.distance = 5000.0f;
        Find(PLIMB_ZEZADO)->Damage(1e9f, DAMAGE_NONE);
        // With one life left, the escape is fatal, and the boss dies in the same step.
        Books().Health = 1;
        game.Step(600);
        // The counters run on over both passes: the first adds the win, the second adds a loss and
        // no win.
        EXPECT_EQ(std::pair(wins.count, losses.count), std::pair(1, bossFirst ? 0 : 1));
        screen->RestartGame();
    }
}

// Sets up a hunt in the packet, with a golden Plimb due in round 1, so it has to be filled in
// before Start reads it.
class GoldenPlimb : public GameScreen
{
protected:
    GoldenPlimb()
    {
        packet.plimbHuntEventId = "hunt";
        packet.plimbHuntType = PLIMB_GOLDEN;
        packet.plimbHuntRound = 1;
        packet.plimbHuntMMAward = 100;
        packet.plimbHuntMinDrop = 5.0f;
        packet.plimbHuntMaxDrop = 10.0f;
        packet.plimbHuntAgentAward = TOWER_PONTOON;
    }

    // Null when none comes. The other Plimbs stand still, and keep the round going.
    CPlimb* Await()
    {
        game.StopPlimbs();
        screen->RequestStartRound();
        game.StepUntil([this] { return Find(PLIMB_GOLDEN); }, 1300);
        return Find(PLIMB_GOLDEN);
    }
};

TEST_F(GoldenPlimb, ComesOnceCostsNoLivesAndDropsItsPrizes)
{
    for (const bool pop : {false, true})
    {
        Start();
        CPlimb* const golden = Await();
        ASSERT_TRUE(golden);
        golden->distance = 300.0f;
        game.Step();
        if (pop)
        {
            // Taken before the first hit, because health falls with it. One prize drops per full
            // tenth lost, so 2.5 tenths give two.
            const float tenth = golden->health / 10.0f;
            golden->Damage(tenth * 2.5f, DAMAGE_NONE, true);
            game.Step();
            EXPECT_EQ(game.GetTasks(TASK_COLLECTABLE).size(), 2u);
            // Far more than the health that is left: a single blow must still drop the prizes of
            // all the tenths it skips.
            golden->Damage(tenth * 100.0f, DAMAGE_NONE, true);
            game.Step(2);
            EXPECT_GE(game.GetTasks(TASK_COLLECTABLE).size(), 8u);
        }
        else
            golden->distance = 5000.0f;
        game.Step(1300);
        EXPECT_FALSE(Find(PLIMB_GOLDEN));
        // Checked for both runs: not even the golden Plimb that escaped may cost a life.
        EXPECT_EQ(Books().Health, 200);
        EXPECT_TRUE(Books().PlimbHuntEventID.empty());
    }
}

TEST_F(GoldenPlimb, ComesAgainWithItsRoundUntilItWasPoppedAndThenPaysOnce)
{
    const auto owned = [this]
    { return std::tuple(player.PlimbHunt.Index, player.ZoderiVerur, player.GetTowerInventoryAmount(TOWER_PONTOON)); };
    // Its prizes lie on the road for ten seconds.
    for (const auto& [popped, secondsUntilLeft] : {std::pair(false, 15), {true, 0}, {true, 15}})
    {
        packet.newGame = true;
        Start();
        game.Place("DiruRidaze", {400.0f, 300.0f});
        const auto [hunts, money, agents] = owned();
        uint64_t counted = 0;
        const CEventCounter<CZoderiVerurEarned> earnings(game, [&](auto& earned) { counted += earned.amount; });
        CPlimb* const golden = Await();
        ASSERT_TRUE(golden);
        golden->Damage(golden->health * (popped ? 1.0f : 0.5f), DAMAGE_NONE, true);
        game.Step(60 * secondsUntilLeft + 1);
        // Reloads in the middle of the round, so the game goes back to round 0 with its tower. The
        // hunt's pay has to survive that without being paid twice.
        Resume();
        EXPECT_EQ(std::pair(Round(), Towers()), std::pair(0, size_t{1}));
        // popped counts as 1 or 0 here: a pop moves the hunt's index on by one and adds 100 money
        // and one agent.
        EXPECT_EQ(owned(), std::tuple(hunts + popped, money + (popped ? 100 : 0), agents + popped));
        EXPECT_EQ(counted, popped ? 100u : 0u) << "what the replay pays again";
        CGameProfile saved(systems, 0);
        ASSERT_TRUE(saved.Load(eGameType::Standard, false));
        // An empty id in the saved game keeps the golden Plimb from coming again in the replay.
        // Unpopped, the id stays and so does the chance.
        EXPECT_EQ(saved.PlimbHuntEventID.empty(), popped);
    }
}
