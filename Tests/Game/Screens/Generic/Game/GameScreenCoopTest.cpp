/*
 * Runs one side of a two-player game and plays the partner by hand. StartAs makes this machine the
 * host, side 0, or the guest, side 1. Hear delivers a message as if the partner had sent it, and
 * TakeSent and FindSent show what went out in reply. The tests cover who decides on rounds, lives
 * and towers, how orders for towers are repeated here, and what happens when the partner leaves or
 * sends nonsense. Places travel relative to the centre of the play area or to a tower, so the
 * tests subtract that origin before they send.
 */
#include "Framework/Utilities/GameTime.h"
#include "Game/Factories/Rules/RoundFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Paths/PathManager.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Weapons/ManualWeaponManager.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTask.h"
#include "Game/Screens/Generic/Game/CoopPlayers.h"
#include "Game/Screens/Generic/Menu/Store/ShopOffers.h"
#include "Tests/Game/Screens/Generic/Game/GameScreenFixture.h"
#include "Tests/Support/PartnerMessages.h"

#include <algorithm>
#include <random>

namespace
{

class CoopGameScreen : public GameScreen
{
protected:
    // The game has to be left while queue still exists: it is a member of this class and goes
    // before the base class, whose systems point to it. Some tests have already left by then, so
    // this may be the second call.
    ~CoopGameScreen() override { game.Leave(); }

    // The queue must be in place and connected before Start. The partner's NET_LOADED is heard
    // after StartLoading, because a start ignores what came before it. IsReadyToFinish is called
    // for its effect, and the lists are cleared so that tests see just their own messages.
    void StartAs(int side)
    {
        packet.coop = true;
        packet.coopSide = side;
        systems.networkQueue = &queue;
        PretendConnection(queue);
        Start("", R"("StartRound": 1)");
        screen->StartLoading();
        Hear(NET_LOADED);
        screen->IsReadyToFinish();
        queue.ClearLists();
    }

    template <class... Values> void Hear(eNetworkEventType type, Values... values)
    {
        HearFromPartner(systems.eventManager, type, values...);
    }

    // Its aircraft get the ids after its own.
    void HearBuilt(uint32_t id, uint64_t type, CVec2 place, double time = 0.0)
    {
        Hear(NET_BUILT_TOWER, id, type, place - screen->m_map->GetPlayArea().GetCentre(), 77, time, 2, id + 1, id + 2);
    }

    // Time 0 has already passed, so 20 steps are enough for the tower to stand. The place must be
    // a legal one in the partner's half: a refused tower is not found at the end, and the result
    // is dereferenced unchecked.
    CBaseTower& PartnerBuilds(uint32_t id, uint64_t type, CVec2 place, int16_t levelA = 0, int16_t levelB = 0)
    {
        HearBuilt(id, type, place);
        game.Step(20);
        Hear(NET_UPGRADED_TOWER, id, levelA, levelB, 1);
        return *systems.towerManager->FindTowerById(id);
    }

    // Gives the first weapon that is fired by hand, or null for a tower without an ability.
    static CWeapon* GetAbility(const CBaseTower& tower)
    {
        const auto isAbility = [](const auto& slot) { return slot->GetWeapon() && slot->GetWeapon()->ManuallyFired; };
        const auto slot = std::ranges::find_if(tower.WeaponSlots, isAbility);
        return slot == tower.WeaponSlots.end() ? nullptr : (*slot)->GetWeapon();
    }

    // Whether it fires here.
    bool PartnerUsesAbility(const CBaseTower& tower)
    {
        const CWeapon* const ability = GetAbility(tower);
        Hear(NET_USED_ABILITY, tower.UniqueId, tower.FindWeaponSlotIndex(ability), false);
        return ability && ability->State == WEAPON_STATE_WIND_UP;
    }

    // The halves meet at x = 222.5: the first two places belong to the host and the third to the
    // guest. The road place is in the host's half.
    static constexpr CVec2 c_grass[] = {{105.0f, 222.0f}, {145.0f, 222.0f}, {290.0f, 215.0f}};
    static constexpr CVec2 c_road = {100.0f, 92.0f};

    // The numbers of the records sent since the last call, without the ticks.
    std::vector<int> TakeSent()
    {
        constexpr size_t c_typeOffset = 10;
        std::vector<int> types;
        for (const CNetworkMessage& message : queue.GetSendList())
            types.push_back(message.GetPayload()[c_typeOffset]);
        std::erase(types, NET_TICK);
        queue.ClearLists();
        return types;
    }

    CLegacyNetworkQueue queue;
};

} // namespace

TEST_F(CoopGameScreen, TheHostStartsRoundsAndCountsLives)
{
    StartAs(0);
    // The host's ids start low and the guest's at 0x80000000, so both can number new towers
    // without asking each other.
    EXPECT_LT(game.Place("DiruRidaze", {100.0f, 300.0f}).UniqueId, 1000u);
    EXPECT_EQ(screen->GetPlayerArea(0).maxX, 222.5f);
    screen->RequestStartRound();
    EXPECT_EQ(TakeSent(), (std::vector<int>{NET_FAST_FORWARD, NET_HOST_STARTING_ROUND}));
    game.Spawn("Red", 5000.0f);
    game.Step();
    EXPECT_EQ(Books().Health, 199);
    EXPECT_EQ(TakeSent(), std::vector<int>{NET_LIVES});
    PopRound();
    EXPECT_EQ(TakeSent(), (std::vector<int>{NET_LIVES, NET_ROUND_COMPLETE}));
    // The 20 pops are worth 40 here as in a game alone, and this player gets half. The round's
    // bonus of 200 is paid in full.
    EXPECT_EQ(Books().Money, 1300.0 + 20.0 + 200.0); // the pops are shared
}

TEST_F(CoopGameScreen, TheGuestAsksAndLeavesTheLivesToTheHost)
{
    StartAs(1);
    EXPECT_GE(game.Place("DiruRidaze", {400.0f, 300.0f}, 1).UniqueId, 0x80000000u);
    screen->RequestStartRound();
    screen->ToggleFastForward();
    EXPECT_EQ(TakeSent(), (std::vector<int>{NET_REQUEST_START_ROUND, NET_REQUEST_FAST_FORWARD}));
    // Asking changes nothing yet: the round and the speed wait for the host's word.
    EXPECT_EQ(std::pair(Round(), screen->m_gameSpeed), std::pair(0, 1.0f));

    game.StartRound(1);
    game.Spawn("Red", 5000.0f);
    game.Step();
    PopRound();
    // The Red escaped here too, but the guest neither takes the life off nor reports it. His count
    // changes when the host sends one.
    EXPECT_EQ(Books().Health, 200);
    EXPECT_EQ(TakeSent(), std::vector<int>{NET_ROUND_COMPLETE});
}

TEST_F(CoopGameScreen, WhatTheGuestGainsIsAddedWhateverHeKnewOfTheHostsCount)
{
    StartAs(0);
    systems.eventManager->SendEvent(CGiveLivesEvent(c_LivesOnOffer)); // 400, and the guest still sees 200
    game.Spawn("Red", 5000.0f);
    game.Step(); // 399
    // The host compares the count he hears with counts he had recently. If it is one of those plus
    // an offer of 200, it is a purchase, and 200 go on top of the present count: 400 is 200 + 200,
    // so 399 becomes 599. Otherwise a higher count is taken as it is, and a lower one is ignored.
    // The largest number adds no more than one offer.
    constexpr struct
    {
        int32_t heard;
        int32_t lives;
    } c_counts[] = {{400, 599},   // bought from 200
                    {600, 799},   // and at once again
                    {599, 999},   // bought from 399, which had reached him by then
                    {1001, 1001}, // found two
                    {0, 1001},    // no game sends these
                    {-5, 1001},   {INT32_MAX, 1201}};
    for (const auto& [heard, lives] : c_counts)
    {
        Hear(NET_LIVES, heard);
        EXPECT_EQ(Books().Health, lives) << heard;
        // Each message is answered with the resulting count, even an ignored one, so that the
        // guest gets back in line.
        EXPECT_EQ(FindSent<SOpponentSyncRetrieved>(queue).back().Lives, lives) << heard;
    }
    EXPECT_FALSE(screen->m_gameLost);
}

TEST_F(CoopGameScreen, WhatTheGuestFindsIsNoPurchaseBeyondALongPastCount)
{
    StartAs(0);
    systems.eventManager->SendEvent(CGiveLivesEvent(c_LivesOnOffer));
    for (int lost = 0; lost < 2; ++lost)
        game.Spawn("Red", 5000.0f);
    // After eleven seconds the count of 200 is too old to have been the guest's basis. So 400 is
    // not 200 plus an offer, which would give 598, but two hearts found on top of 398.
    game.Step(11 * 60);
    ASSERT_EQ(Books().Health, 398);
    Hear(NET_LIVES, 400);
    EXPECT_EQ(Books().Health, 400);
}

TEST_F(CoopGameScreen, EveryStartWaitsForThePartner)
{
    StartAs(0);
    // The second pass shows that a start does not reuse the partner's answer to the one before.
    for (int start = 0; start < 2; ++start)
    {
        screen->StartLoading();
        EXPECT_FALSE(screen->IsReadyToFinish());
        NetworkMessageTranslator(systems.eventManager, queue.GetSendList().back()); // the partner says the same
        EXPECT_TRUE(screen->IsReadyToFinish());
    }
}

TEST_F(CoopGameScreen, WhoPlaysOnAloneGetsAllTowersAndThePartnersCash)
{
    StartAs(1);
    const CBaseTower& own = game.Place("DiruRidaze", {400.0f, 300.0f}, 1);
    CBaseTower* const waiting = game.Build("DiruRidaze", {300.0f, 300.0f}, 1);
    // A tower that is still pending when the partner goes. Nobody is left to confirm it, so it has
    // to come into play by itself.
    systems.towerManager->AddPendingTower(-1.0f, waiting);
    Books().m_partner.m_allyMoney = 70.0f;
    game.Step(60);

    const CBaseTower& partners = PartnerBuilds(5, TOWER_DIRU_RIDAZE, c_grass[0], 0, 4);
    // The partner's tower has an ability, but it must not be offered to this player while the
    // partner is there.
    EXPECT_TRUE(systems.manualWeaponManager->ManualWeapons.empty());
    TakePopups();
    own.GetWeapon(0)->HeldMoney = 40;
    partners.GetWeapon(0)->HeldMoney = 50; // as far as is known here: he may have collected it

    queue.Disconnect();
    // Two frames, to show that a lost connection is announced once and not in each frame.
    for (int frame = 0; frame < 2; ++frame)
        screen->Process(SGameTime(0.0f));
    EXPECT_EQ(TakePopups(), std::vector{POPUP_KIND_DISCONNECT});
    screen->ContinueWithoutPartner();
    game.Step(2);
    EXPECT_TRUE(partners.IsLocal());
    EXPECT_EQ(systems.manualWeaponManager->ManualWeapons.size(), 1u);
    EXPECT_TRUE(own.IsLocal() && waiting->IsLocal() && waiting->IsInPlay);
    // The partner's 70 are added to the 1300.
    EXPECT_EQ(Books().Money, 1370.0);
    // The partner's tower loses what it held, since that cash may already be part of his 70. This
    // player's own keeps its 40.
    EXPECT_EQ(std::pair(own.GetWeapon(0)->HeldMoney, partners.GetWeapon(0)->HeldMoney), std::pair(40u, 0u));
    TakeSent();
    PopRound();
    EXPECT_TRUE(TakeSent().empty());
}

TEST_F(CoopGameScreen, ARestartHearsNothingOfTheOldGameAndWaitsOneMinute)
{
    StartAs(1);
    // From here until the partner's NET_LOADED, messages still belong to the game before.
    // Accepted, they would lose the new game or start its round.
    screen->StartLoading();
    Hear(NET_LIVES, 0);
    Hear(NET_ROUND_COMPLETE, 7);
    Hear(NET_HOST_STARTING_ROUND, 1, 2, 3.0);
    EXPECT_EQ(std::tuple(screen->m_gameLost, screen->m_partnerRoundComplete, Round()), std::tuple(false, -1, 0));

    TakePopups();
    // The wait ends at 60 seconds. Then the connection is given up, loading may finish without the
    // partner, and the popup says why.
    screen->Update(59.0f);
    EXPECT_TRUE(queue.IsConnected());
    screen->Update(1.0f);
    screen->Process(SGameTime(0.0f));
    EXPECT_TRUE(screen->IsReadyToFinish());
    EXPECT_TRUE(screen->m_popUpQueue.IsNext(POPUP_KIND_DISCONNECT));
}

TEST_F(CoopGameScreen, TheHostStartsARoundOnRequestOnceBothHaveEndedTheLast)
{
    StartAs(0);
    Hear(NET_REQUEST_START_ROUND, 0);
    EXPECT_EQ(Round(), 1);
    PopRound();
    // The host has finished round 1, but the guest has not reported that he has, so no new round
    // begins. The host repeats his last start message in case it got lost, which makes two sent.
    Hear(NET_REQUEST_START_ROUND, 1);
    EXPECT_EQ(Round(), 1);
    EXPECT_EQ(FindSent<SHostStartingARound>(queue).size(), 2u);
    // Any round from 1 upwards shows that the guest is done with round 1. The report itself starts
    // nothing, and neither does a start message from the guest, who has no say in that.
    Hear(NET_ROUND_COMPLETE, 99);
    Hear(NET_HOST_STARTING_ROUND, 1, 2, 3.0);
    EXPECT_EQ(Round(), 1);
    Hear(NET_REQUEST_START_ROUND, 1);
    // The same request twice must not start two rounds: it names round 1, and by now round 2 is
    // running.
    Hear(NET_REQUEST_START_ROUND, 1);
    EXPECT_EQ(Round(), 2);

    // The request carries the wanted state and does not toggle, so one that arrives twice leaves
    // the speed as it was.
    for (const auto& [on, speed] : {std::pair(true, 4.0f), {true, 4.0f}, {false, 1.0f}, {false, 1.0f}})
    {
        Hear(NET_REQUEST_FAST_FORWARD, on);
        EXPECT_EQ(screen->m_gameSpeed, speed);
    }
}

TEST_F(CoopGameScreen, TheGuestFollowsTheHostsRoundsSeedsSpeedAndLives)
{
    StartAs(1);
    const CBaseTower& tower = game.Place("DiruRidaze", c_grass[2], 1);
    Hear(NET_HOST_STARTING_ROUND, 1234, 55, 100.0);
    EXPECT_EQ(std::tuple(Round(), systems.roundFactory->GetRawSeed(), tower.RandomSeed), std::tuple(1, 1234u, 55u));
    // The message was under way for about half the round-trip latency, and the host's clock ran on
    // meanwhile.
    EXPECT_EQ(Books().TimePlayed, 100.0 + 0.5 * GetAverageLatency());
    Hear(NET_FAST_FORWARD, true, true);
    EXPECT_EQ(screen->m_gameSpeed, 4.0f);
    PopRound();
    // A repeated start after this side's round has ended must not be taken for the next round.
    // That has to wait for the host's NET_ROUND_COMPLETE.
    Hear(NET_HOST_STARTING_ROUND, 1234, 56, 110.0); // said again
    EXPECT_EQ(Round(), 1);
    Hear(NET_ROUND_COMPLETE, 1);
    Hear(NET_HOST_STARTING_ROUND, 1234, 57, 120.0);
    EXPECT_EQ(std::pair(Round(), screen->m_gameSpeed), std::pair(2, 4.0f));

    const CEventCounter<CLostGameEvent> losses(game);
    Hear(NET_LIVES, 12);
    EXPECT_EQ(Books().Health, 12);
    // A negative count is kept as 0 and loses the game. The 0 that follows must not lose it a
    // second time.
    Hear(NET_LIVES, -3);
    Hear(NET_LIVES, 0);
    EXPECT_EQ(std::pair(Books().Health, losses.count), std::pair(0, 1));
}

TEST_F(CoopGameScreen, TheGuestIsPaidBackForHeartsThatCameTooLateForTheHost)
{
    // The guest adds 200 lives that he bought. In the first case the host's counts go from 150 to
    // 0 without ever containing them, so 300 are paid back. In the second, 350 is 150 + 200: the
    // host had added them, and they were lost in play.
    const std::pair<std::vector<int>, uint64_t> cases[] = {{{150, 0}, 300}, {{150, 350, 349, 0}, 0}};
    for (const auto& [counts, paidBack] : cases)
    {
        StartAs(1);
        const uint64_t before = player.ZoderiVerur;
        systems.eventManager->SendEvent(CGiveLivesEvent(c_LivesOnOffer));
        for (const int count : counts)
            Hear(NET_LIVES, count);
        EXPECT_TRUE(screen->m_gameLost);
        EXPECT_EQ(player.ZoderiVerur - before, paidBack);
        game.Leave();
    }
}

TEST_F(CoopGameScreen, TheGuestsLastRoundEndsLikeTheHosts)
{
    const std::pair<int, std::function<void()>> ends[] = {{0, [this] { Hear(NET_LIVES, 0); }},
                                                          {1, [this] { Hear(NET_ROUND_COMPLETE, 1); }},
                                                          {1, [this] { queue.Disconnect(); }}};
    for (const auto& [victories, hearEnd] : ends)
    {
        StartAs(1);
        screen->m_gameRules->targetRound = 1;
        const CEventCounter<CWonGameEvent> wins(game);
        const CEventCounter<CLostGameEvent> losses(game);
        Hear(NET_HOST_STARTING_ROUND, 1, 1, 0.0);
        const auto finish = [this]
        {
            systems.plimbManager->PopAll();
            // Pops everything at each step, yet the guest's last round must stay open for all 300
            // steps, hence the -1: until the host reports, his lives may still run out.
            return !systems.roundManager->running || screen->m_gameLost;
        };
        EXPECT_EQ(game.StepUntil(finish, 300), -1);
        hearEnd();
        screen->Process(SGameTime(0.0f));
        game.Step();
        // Lives at 0 make it a loss. The host's finished round makes it a win, and so does a lost
        // connection, since no verdict can come any more.
        EXPECT_EQ(std::pair(wins.count, losses.count), std::pair(victories, 1 - victories));
        game.Leave();
    }
}

TEST_F(CoopGameScreen, AWinTogetherLeavesTheTracksOwnMedalAlone)
{
    StartAs(0);
    screen->m_gameRules->targetRound = 1;
    // Heard first, so that the host's own end of the round has nothing left to wait for.
    Hear(NET_ROUND_COMPLETE, 1);
    PopRound();
    EXPECT_EQ(player.GetMapMedalMask("monkey_lane_coop"), MEDAL_BRONZE);
    EXPECT_EQ(player.GetMapMedalMask("monkey_lane"), 0);
}

TEST_F(CoopGameScreen, AHostsUnknownDifficultyLeavesNoRecord)
{
    // 77 is no known difficulty. A loss would otherwise leave a record for the track, as the run
    // with 0 shows.
    for (const auto& [difficulty, records] : {std::pair(77, 0u), {0, 1u}})
    {
        packet.difficulty = static_cast<eGameDifficulty>(difficulty);
        StartAs(1);
        Hear(NET_LIVES, 0);
        EXPECT_EQ(player.MapMedals.Maps.size(), records);
        game.Leave();
    }
}

TEST_F(CoopGameScreen, TheHostJudgesTheGuestsTowersAndNamesTheirMoment)
{
    StartAs(0);
    game.Step(60);
    CBaseTower& scarecrow = game.Place("MonkeyEngineerSentry", c_grass[2], 1);
    scarecrow.IsTaskCreated = true; // so on the guest's machine it may stand elsewhere
    // The guest asks for a moment that has already passed, so the host has to name a new one.
    HearBuilt(0x80000000, TOWER_HELI_PILOT, c_road, -1.0);
    HearBuilt(0x80000010, TOWER_DIRU_RIDAZE, c_grass[2], -1.0);
    HearBuilt(0x80000010, TOWER_DIRU_RIDAZE, c_grass[0], -1.0);                // the id is taken
    HearBuilt(0x80000020, TOWER_DIRU_RIDAZE, c_grass[0], -1.0);                // the host's half
    HearBuilt(0x80000030, TOWER_SUPER_MONKEY_STORM, {-100.0f, -100.0f}, -1.0); // flies over the whole track
    HearBuilt(0x80000040, TOWER_ROAD_SPIKES, {300.0f, -5.0f}, -1.0);           // where a road leaves it
    std::string verdicts;
    const auto answers = FindSent<SOpponentConfirmBuiltATower>(queue);
    for (const auto& answer : answers)
        verdicts += answer.Accepted ? '+' : '-';
    // Six requests but five answers: the one with a taken id gets none. The scarecrow on the same
    // spot does not stand in the way, because it is a tower created by a task.
    ASSERT_EQ(verdicts, "-+-++");
    // Sold so that the wait for the first standing tower below cannot end on the scarecrow.
    game.Sell(scarecrow);
    game.Step();
    // One second has been played. The host adds 0.2 seconds and half the latency, so that his
    // answer reaches the guest before the tower is due.
    EXPECT_NEAR(answers[1].BuildTime, 1.2 + 0.5 * GetAverageLatency(), 0.001);
    // The refused helicopter must not leave its aircraft behind.
    EXPECT_TRUE(systems.aircraftManager->PreviewTowers.empty());

    // Orders can overtake the tower they are meant for. They have to be kept and carried out once
    // it stands.
    Hear(NET_UPGRADED_TOWER, 0x80000010, int16_t{3}, int16_t{0}, 9); // both before it stands here
    Hear(NET_TARGET_MODE, 0x80000010, TARGET_STRONG);
    game.StepUntil([this] { return Towers() > 0; });
    EXPECT_NEAR(Books().TimePlayed, answers[1].BuildTime, 0.04);
    const CBaseTower& tower = *systems.towerManager->FindTowerById(0x80000010);
    EXPECT_EQ(std::tuple(tower.GetXY(), tower.OwnerId, tower.UpgradePathA, tower.TargetMode, tower.RandomSeed),
              std::tuple(c_grass[2], 1, 3, TARGET_STRONG, 9u));
    Hear(NET_UPGRADED_TOWER, 0x80000010, int16_t{0}, int16_t{4}, 9); // no tower has 3 and 4
    EXPECT_EQ(tower.UpgradePathB, 0);

    const double cash = Books().Money;
    Hear(NET_SOLD_TOWER, 0x80000010);
    game.Step();
    // The sale's proceeds belong to the partner, so the tower goes but the cash here stays the
    // same.
    EXPECT_EQ(std::pair(Towers(), Books().Money), std::pair(size_t{0}, cash));
}

TEST_F(CoopGameScreen, ThePartnersTowersAreWorthWhatHePaid)
{
    StartAs(1);
    const STowerInfo& info = *systems.towerFactory->GetTowerInfo(TOWER_DIRU_RIDAZE);
    // The price of an upgrade is not part of the message. It has to be added from this machine's
    // own tower data.
    EXPECT_EQ(PartnerBuilds(10, TOWER_DIRU_RIDAZE, c_grass[0], 1, 0).MoneySpent,
              static_cast<int32_t>(info.baseCost) + info.upgradePrices[UPGRADE_PATH_A][0]);
}

TEST_F(CoopGameScreen, TheGuestGetsARefusedTowerBackOnce)
{
    StartAs(1);
    const auto place = [this](const char* type, int32_t paid, bool accepted)
    {
        CBaseTower* const tower = game.Build(type, c_grass[2], 1);
        tower->MoneySpent = paid;
        screen->QueueTowerForBothPlayers(tower);
        game.Step(30);
        // The verdict is delivered twice, and the second must neither refund again nor add another
        // tower.
        for (int times = 0; times < 2; ++times)
            Hear(NET_CONFIRM_BUILT_TOWER, FindSent<SOpponentBuiltATower>(queue).back().TowerID, 0.0, accepted);
        game.Step();
    };
    place("HeliPilot", 200, false);
    place("DiruRidaze", 0, false);
    place("MeerkatSpy", 0, false);
    // What comes back depends on how the tower was paid for. The 200 return as cash: 1300 + 200.
    // The two that cost nothing return to an inventory, one to the game's and the other to the
    // player's.
    EXPECT_EQ(Books().Money, 1500.0);
    EXPECT_EQ(Books().GetInventoryAmount(TOWER_DIRU_RIDAZE), 1);
    EXPECT_EQ(player.GetTowerInventoryAmount(TOWER_MEERKAT_SPY), 1u);
    EXPECT_TRUE(Towers() == 0 && systems.aircraftManager->PendingTowers.empty());
    place("HeliPilot", 200, true);
    EXPECT_TRUE(Towers() == 1 && systems.aircraftManager->GetObjects().size() == 1);
}

TEST_F(CoopGameScreen, ThePartnersAircraftFlyAsHeSays)
{
    StartAs(1);
    const CAircraft& heli = *PartnerBuilds(10, TOWER_HELI_PILOT, c_grass[0]).ChildTowers.at(0)->AsAircraft();
    const CAircraft& plane = *PartnerBuilds(20, TOWER_ZEVIVU_ZEV, c_grass[1]).ChildTowers.at(0)->AsAircraft();
    const CBaseTower& carried = PartnerBuilds(30, TOWER_DIRU_RIDAZE, {50.0f, 50.0f});
    // Shapes 3 and -1 do not exist for this plane and must leave the 2 in place. Id 21 is the
    // aircraft of tower 20.
    for (const int32_t shape : {2, 3, -1})
        Hear(NET_FLIGHT_PATH, 21, shape);
    EXPECT_EQ(plane.FlightPathIndex, 2);
    // Patrol may be set as a mode. The two after it must be ignored, as carrying a tower needs an
    // order that names the tower.
    for (const int32_t mode : {FLIGHT_PATROL, FLIGHT_REDEPLOY_TOWER, FLIGHT_FOLLOW_PATH})
        Hear(NET_FLIGHT_PATH, 11, mode);
    EXPECT_EQ(heli.FlightMode, FLIGHT_PATROL);
    Hear(NET_PATROL_POSITION, 11, CVec2(1.0f, 2.0f), CVec2(3.0f, 4.0f));
    EXPECT_EQ(heli.Patrol.PatrolPointB, c_grass[0] + CVec2(3.0f, 4.0f));

    // A tick carries the partner's cash, then a counted list of towers with their target points,
    // then one of aircraft. Points are relative to the tower or the home base: 50 + 5 = 55.
    Hear(NET_TICK, 640.0, 1, 30, CVec2(5.0f, 6.0f), 1, 11, CVec2(7.0f, 8.0f));
    EXPECT_EQ(std::tuple(Books().m_partner.m_allyMoney, carried.TargetPoint, heli.FollowPoint),
              std::tuple(640.0f, CVec2(55.0f, 56.0f), c_grass[0] + CVec2(7.0f, 8.0f)));
    // The offset counts from the helicopter's base: 105 + 40 = 145, which is the second place on
    // the grass.
    Hear(NET_REDEPLOY, 11, 30, CVec2(40.0f, 0.0f));
    game.Step(600);
    EXPECT_EQ(std::pair(carried.GetXY(), heli.FlightMode), std::pair(c_grass[1], int32_t{FLIGHT_PATROL}));

    constexpr double c_notYet = 1000.0;
    HearBuilt(40, TOWER_DIRU_RIDAZE, {50.0f, 50.0f}, c_notYet);
    // This tower does not stand yet, so there is nothing to carry. Its planned place is changed
    // instead.
    Hear(NET_REDEPLOY, 11, 40, CVec2(0.0f, 40.0f));
    EXPECT_EQ(systems.towerManager->PendingTowers.at(0).Tower->GetXY(), c_grass[0] + CVec2(0.0f, 40.0f));
    Hear(NET_REDEPLOY, 11, 40, CVec2(200.0f, 0.0f)); // into the guest's half
    // 105 + 200 would be 305, so the place is held at the edge of the host's half.
    EXPECT_EQ(systems.towerManager->PendingTowers.at(0).Tower->GetX(), screen->GetPlayerArea(0).maxX);
}

TEST_F(CoopGameScreen, TheHostBuildsOnlyInHisHalf)
{
    StartAs(1);
    HearBuilt(10, TOWER_DIRU_RIDAZE, c_grass[2]);
    EXPECT_TRUE(systems.towerManager->PendingTowers.empty());
    HearBuilt(10, TOWER_DIRU_RIDAZE, c_grass[1]);
    // The middle is not checked for towers that lie on roads: x = 300 is in the guest's half and
    // still accepted.
    HearBuilt(20, TOWER_ROAD_SPIKES, {300.0f, 92.0f}); // these may snap to a road beyond the middle
    EXPECT_EQ(systems.towerManager->PendingTowers.size(), 2u);
}

TEST_F(CoopGameScreen, ThePartnersBushesLieOnTheRoadsAndTakeNoPlaceInThisPlayersHalf)
{
    for (const int side : {0, 1})
    {
        StartAs(side);
        // Never placed: it is moved over a grid of points to ask where a tower could stand, and
        // discarded before the game is left.
        CBaseTower* const probe = game.Build("DiruRidaze", {}, side);
        const auto listFreePlaces = [&]
        {
            const SPlayArea half = screen->GetPlayerArea(side);
            std::vector<CVec2> places;
            for (float y = half.minY; y < half.maxY; y += 4.0f)
            {
                for (float x = half.minX + 1.0f; x < half.maxX; x += 4.0f)
                {
                    probe->SetXY(x, y);
                    if (screen->m_map->CanPlaceTower(probe))
                        places.push_back({x, y});
                }
            }
            return places;
        };
        const std::vector<CVec2> free = listFreePlaces();
        ASSERT_GT(free.size(), 200u);
        uint32_t id = 5000;
        // More than 200 places are asserted above, so the stride is at least 4 and cannot be 0.
        // About fifty bushes are spread over the free places, and none may cost this player one.
        for (size_t i = 0; i < free.size(); i += free.size() / 50)
            HearBuilt(id += 10, TOWER_PLIMBBERRY_BUSH, free[i]);
        EXPECT_EQ(listFreePlaces().size(), free.size());
        systems.towerManager->DiscardTower(probe);

        // One that snapped there on his machine lies in the very same place here.
        const CVec2 centre = screen->m_map->GetPlayArea().GetCentre();
        const CVec2 onRoad = *systems.pathManager->FindClosestPlace(free.front());
        HearBuilt(id + 10, TOWER_PLIMBBERRY_BUSH, onRoad);
        // The place was sent relative to the centre and added back here. Repeating the same
        // arithmetic gives the same rounding, so an exact comparison works.
        EXPECT_EQ(systems.towerManager->PendingTowers.back().Tower->GetXY(), centre + (onRoad - centre));
        game.Leave();
    }
}

TEST_F(CoopGameScreen, ThePartnersAbilitiesFireHereWithoutAskingThePlayer)
{
    StartAs(1);
    const CBaseTower& engineer = PartnerBuilds(10, TOWER_MONKEY_ENGINEER, c_grass[0], 0, 4);
    const CBaseTower& thrower = PartnerBuilds(20, TOWER_DIRU_RIDAZE, c_grass[1], 0, 4);
    const CBaseTower& popper = PartnerBuilds(30, TOWER_BOMB_TOWER, c_road, 0, 4);
    Hear(NET_HOST_STARTING_ROUND, 1, 1, 0.0);
    game.Step();
    // This ability needs a place. The first message alone must neither fire it nor ask this player
    // for one; the place comes with NET_OVERCLOCK, relative to the tower.
    EXPECT_FALSE(PartnerUsesAbility(engineer));
    const size_t buffs = game.GetTasks(TASK_TOWER_MODIFIER).size();
    Hear(NET_OVERCLOCK, 10, c_grass[1] - c_grass[0]);
    game.Step(2);
    ASSERT_EQ(game.GetTasks(TASK_TOWER_MODIFIER).size(), buffs + 1);
    EXPECT_EQ(game.GetTasks(TASK_TOWER_MODIFIER).back()->GetXY(), c_grass[1]);
    // The partner's order must not be sent back to him as if it were this player's.
    EXPECT_TRUE(FindSent<SOpponentOverclock>(queue).empty());
    EXPECT_TRUE(PartnerUsesAbility(thrower));
    // The partner saw a target when he fired. That none is left here is no reason to refuse.
    systems.plimbManager->PopAll(); // its target, too
    EXPECT_TRUE(PartnerUsesAbility(popper));
}

TEST_F(CoopGameScreen, ThePartnersAbilitiesRestAndTheTowersThatTheyMakeHaveNone)
{
    StartAs(1);
    const CBaseTower& thrower = PartnerBuilds(20, TOWER_DIRU_RIDAZE, c_grass[1], 0, 4);
    game.StartEmptyRound();
    ASSERT_TRUE(PartnerUsesAbility(thrower));
    game.Step(2);
    // Two steps after the first use, the weapon is still resting, and a second order must not get
    // round that.
    EXPECT_FALSE(PartnerUsesAbility(thrower));
    game.Step(60);
    const std::vector<CBaseTower*> towers = systems.towerManager->GetObjects();
    // The ability has made further towers. None of them may have one of its own, and the thrower
    // in this list is still resting.
    ASSERT_GT(towers.size(), 1u);
    for (const CBaseTower* const tower : towers)
        EXPECT_FALSE(PartnerUsesAbility(*tower));
    GetAbility(thrower)->Timer = 0.6f * GetAbility(thrower)->GetCooldownDuration(); // the rest may be the line's delay
    EXPECT_TRUE(PartnerUsesAbility(thrower));
}

TEST_F(CoopGameScreen, WhatThePartnersTowersFireForAModeDoesNotPileUp)
{
    StartAs(1);
    PartnerBuilds(10, TOWER_MONKEY_VILLAGE, c_grass[0]);
    PartnerBuilds(20, TOWER_REZADI_DAD, c_grass[1], 4, 0);
    Hear(NET_TARGET_MODE, 20, TARGET_SUBMERGE);
    game.Step(2);
    const size_t buffs = game.GetTasks(TASK_TOWER_MODIFIER).size();
    EXPECT_GT(buffs, 1u);
    for (const int32_t mode : {TARGET_FIRST, TARGET_LAST, TARGET_CLOSE})
    {
        Hear(NET_TARGET_MODE, 10, mode); // which a Drum Hut does not have
        // Going into this mode fires a buff. The same order repeated, or a mode the other tower
        // lacks, must not add further ones, so the number of modifiers has to stay as it was.
        Hear(NET_TARGET_MODE, 20, TARGET_SUBMERGE);
    }
    game.Step(2);
    EXPECT_EQ(game.GetTasks(TASK_TOWER_MODIFIER).size(), buffs);
}

TEST_F(CoopGameScreen, OnlyGiftsChangeThePlayersCash)
{
    StartAs(1);
    PartnerBuilds(10, TOWER_BANANA_FARM, c_grass[0]);
    Hear(NET_HOST_STARTING_ROUND, 1, 1, 0.0);
    ASSERT_GE(game.StepUntil([this] { return !game.GetTasks(TASK_COLLECTABLE).empty(); }), 0);
    const double cash = Books().Money;
    // The pickup is found by its place relative to the farm. It disappears here without paying, as
    // the cash goes to the partner.
    Hear(NET_COLLECTED, 10, game.GetTasks(TASK_COLLECTABLE)[0]->GetXY() - c_grass[0], false);
    EXPECT_TRUE(game.GetTasks(TASK_COLLECTABLE).empty());
    Hear(NET_GAVE_MONEY, 500.0);
    // A negative gift would take cash away, so it has to be ignored.
    Hear(NET_GAVE_MONEY, -100.0);
    EXPECT_EQ(Books().Money, cash + 500.0);
}

TEST_F(CoopGameScreen, ThePartnerGivesNoOrdersToThisPlayersTowers)
{
    StartAs(1);
    const CBaseTower& own = game.Place("HeliPilot", c_grass[2], 1);
    const CAircraft& heli = *own.ChildTowers.at(0)->AsAircraft();
    // The tuple holds copies, so before keeps the old values while the orders arrive.
    const auto look = [&]
    {
        return std::tuple(own.GetXY(), own.UpgradePathA, own.TargetMode, own.TargetPoint, own.IsExpired,
                          heli.FlightMode, heli.FollowPoint);
    };
    const auto before = look();
    PartnerBuilds(10, TOWER_HELI_PILOT, c_grass[0], 0, 3);
    // The partner's own helicopter, aircraft 11, is told to carry off this player's tower. The
    // orders after it name this player's ids directly.
    Hear(NET_REDEPLOY, 11, own.UniqueId, CVec2(40.0f, 0.0f));
    Hear(NET_UPGRADED_TOWER, own.UniqueId, int16_t{1}, int16_t{0}, 1);
    Hear(NET_TARGET_MODE, own.UniqueId, TARGET_STRONG);
    Hear(NET_FLIGHT_PATH, heli.UniqueId, FLIGHT_PATROL);
    Hear(NET_TICK, 0.0, 1, own.UniqueId, CVec2(5.0f, 6.0f), 1, heli.UniqueId, CVec2(7.0f, 8.0f));
    Hear(NET_SOLD_TOWER, own.UniqueId);
    EXPECT_EQ(look(), before);
    EXPECT_FALSE(systems.aircraftManager->FindPorterOf(own.UniqueId));
}

// Every kind of tower, given every kind of order with values that no game sends.
TEST_F(CoopGameScreen, AHostilePartnerBreaksNothing)
{
    std::minstd_rand random(1);
    // The seed is fixed, so a failing run can be repeated. The values include the ends of the
    // integer range and numbers so large that adding two of them overflows to infinity.
    const auto anyOf = [&](auto... values) { return std::array{values...}[random() % sizeof...(values)]; };
    const auto number = [&] { return anyOf(0, 1, 2, 3, 4, 16, 32, 64, 128, 256, 1024, -1, INT32_MAX, INT32_MIN); };
    const auto point = [&] { return CVec2(anyOf(0.0f, 40.0f, 3e38f, -3e38f), anyOf(0.0f, -60.0f, 3e38f)); };
    const auto amount = [&] { return anyOf(0.0, -1.0, 1e308, -1e308); };
    for (const int side : {0, 1})
    {
        StartAs(side);
        Hear(side == 0 ? NET_REQUEST_START_ROUND : NET_HOST_STARTING_ROUND, 1, 1, amount());
        for (uint32_t kind = 0; kind < c_towerTypeCount; ++kind)
        {
            const uint32_t first = 1000 + 10 * kind;
            // Hits the tower or either of its two aircraft ids.
            const auto id = [&] { return first + anyOf(0u, 1u, 2u); };
            HearBuilt(first + 5, uint64_t{1} << kind, point(), amount());
            // A legal place in the partner's half, so that a kind that can be built there is
            // really standing when the orders come. The one before it goes to a random point.
            HearBuilt(first, uint64_t{1} << kind, c_grass[side == 0 ? 2 : 0]);
            for (int turn = 0; turn < 12; ++turn)
            {
                Hear(NET_UPGRADED_TOWER, id(), int16_t(random() % 5), int16_t(random() % 5), 0);
                Hear(anyOf(NET_TARGET_MODE, NET_FLIGHT_PATH), id(), number());
                Hear(NET_USED_ABILITY, id(), number(), anyOf(false, true));
                Hear(anyOf(NET_TARGET_POSITION, NET_MOVEMENT_POSITION, NET_PATROL_POSITION, NET_OVERCLOCK,
                           NET_COLLECTED),
                     id(), point(), point());
                Hear(NET_REDEPLOY, id(), id(), point());
                Hear(anyOf(NET_GAVE_MONEY, NET_MONEY_UPDATE, NET_TICK), amount(), 1, id(), point());
                Hear(NET_CONFIRM_BUILT_TOWER, id(), amount(), false);
                // Keeps lives topped up, so that the game is not lost halfway and the later orders
                // still meet a running one.
                Hear(NET_LIVES, INT32_MAX);
                game.Step(3);
            }
            Hear(NET_SOLD_TOWER, first);
            Hear(NET_SOLD_TOWER, first + 5);
            game.Step(2);
        }
        // Gifts near the limit of a double must not turn the cash into infinity or into something
        // that is not a number.
        EXPECT_TRUE(std::isfinite(Books().Money) && Books().Money > 0.0 && Books().Health > 0);
        EXPECT_TRUE(systems.towerManager->PendingTowers.empty() && systems.aircraftManager->PreviewTowers.empty());
        game.Leave();
        EXPECT_FALSE(queue.IsConnected());
    }
}

TEST_F(CoopGameScreen, AFloodOfOrdersEndsTheConnectionAndAMinutesPlayAtOnceDoesNot)
{
    // The number of orders of one kind that may come at once, which is ten a second for a minute.
    constexpr int c_minute = 600;
    const std::function<void(uint32_t)> orders[] = {[this](uint32_t id) { HearBuilt(id, TOWER_ROAD_SPIKES, c_road); },
                                                    [this](uint32_t) { Hear(NET_TARGET_MODE, 10, TARGET_STRONG); },
                                                    [this](uint32_t) { Hear(NET_USED_ABILITY, 10, 0, false); },
                                                    [this](uint32_t) { Hear(NET_OVERCLOCK, 10, CVec2()); }};
    for (const auto& order : orders)
    {
        StartAs(1);
        PartnerBuilds(10, TOWER_MONKEY_ENGINEER, c_grass[0], 0, 4);
        // PartnerBuilds has already used some of the allowance, and a second of play wins it back.
        // Without that, the limit would be reached too early.
        game.Step(60);
        for (uint32_t number = 0; number < c_minute; ++number)
            order(1000 + 10 * number);
        EXPECT_TRUE(queue.IsConnected());
        // The 601st order is one too many, for each kind on its own.
        order(1);
        EXPECT_FALSE(queue.IsConnected());
        screen->Process(SGameTime(0.0f));
        EXPECT_TRUE(screen->m_popUpQueue.Holds(POPUP_KIND_DISCONNECT));
        game.Leave();
    }
}

// An IP address gives its last two numbers. A name gives the end of its first part, from the
// second dash from the right: relay-west-7 becomes -west-7. Dashes after the first dot do not
// count, and a name without a dot or with too few dashes falls back to 1.
TEST(ShortServerLabel, IsTheEndOfTheAddressOrOfTheMachinesName)
{
    for (const auto& [address, label] : {std::pair("10.20.30.40", "30.40"),
                                         {"relay-west-7.example.org", "-west-7"},
                                         {"relay-7.a-b-c", "1"},
                                         {"localhost", "1"},
                                         {"a-b-c", "1"}})
        EXPECT_EQ(GetShortServerLabel(address), label) << address;
}
