/*
 * Takes towers through their whole life in the manager: as ghost, pending, deferred, in play, and
 * sold but kept until their last shot is done. The tests drive it through the game's steps and
 * read the outcome from its lists and from counted events. Others cover buffs between towers,
 * upgrades, footprints, the pointer and experience. Many changes take hold only in the next step,
 * so the tests step before they look.
 */
#include "Framework/Graphics/Widgets/Spinner.h"
#include "Game/Events/GameEvents.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Tests/Support/FiringRangeTest.h"

#include <random>
#include <set>

namespace
{

class TowerManager : public CFiringRangeTest
{
protected:
    // Makes a tower type whose weapon aims at nothing and fires once on placement, giving the
    // modifier to towers within 160. The modifier is raw JSON and goes into the definition as it
    // is.
    void DefineBuffer(const std::string& type, int priority, const std::string& modifier)
    {
        Equip(type,
              R"({"Type": "TowerModifier", "Range": 160, "TerminateOnUserUpgrade": true, "PriorityLevel": )" +
                  std::to_string(priority) + R"(, "Modifier": )" + modifier + "}",
              "", R"("TargetingMode": "None", "PlacementFiringSequence": [0])");
    }
};

TEST_F(TowerManager, AThousandTowersComeAndGoWithShotsInFlight)
{
    // The rapid fire makes it likely that a tower still has shots in flight when it is sold.
    Equip("DiruRidaze", Dart(), R"("CooldownTime": 0.05, "FireDelayTime": 0)");
    // Multisets, so that a tower announced twice shows up as a difference.
    std::multiset<uint32_t> spawned, removed;
    CEventCounter<CTowerSpawnedEvent> spawns(game, [&](const auto& event) { spawned.insert(event.Tower->UniqueId); });
    CEventCounter<CTowerRemovedEvent> removals(game, [&](const auto& event) { removed.insert(event.Tower->UniqueId); });
    std::map<uint32_t, uint32_t> shotsAtSale;
    CEventCounter<CTowerSoldEvent> sales(
        game, [&](const auto& event) { shotsAtSale[event.Tower->UniqueId] = event.Tower->GetWeapon(0)->ShotCount; });

    // The default seed gives the same run every time.
    std::minstd_rand random;
    size_t mostLingering = 0;
    while (sales.count < 1000)
    {
        if (spawns.count < 1000)
            game.Place("DiruRidaze", {float(random() % 400), float(100 + random() % 120)});
        if (game.CountPlimbs() < 10)
            game.Spawn("Blue", float(random() % 400));
        // A tower is sold once more than 8 stand, or when all 1000 have been placed. Fewer than
        // 1000 sales then mean that at least one is left to choose from.
        const std::vector<CBaseTower*>& live = towers.GetObjects();
        if (live.size() > 8 || spawns.count == 1000)
            game.Sell(*live[random() % live.size()]);
        game.Step();

        mostLingering = std::max(mostLingering, towers.AllTowers.size() - live.size());
        // A sold tower may wait in the list for its shots but must not fire again, so its count
        // stays at that of the sale.
        for (const CBaseTower* tower : towers.AllTowers)
            ASSERT_TRUE(tower->IsInPlay || tower->GetWeapon(0)->ShotCount == shotsAtSale.at(tower->UniqueId));
    }
    // Makes sure that the run really had sold towers waiting; otherwise the check above would
    // prove little.
    EXPECT_GT(mostLingering, 3u) << "sold towers wait for their shots";
    EXPECT_EQ(std::set(spawned.begin(), spawned.end()).size(), 1000u);
    EXPECT_EQ(removed, spawned);

    // When the last shot has ended, nothing may hold a sold tower any longer.
    ASSERT_GE(game.StepUntil([&] { return game.systems.weaponTaskManager->GetObjects().empty(); }), 0);
    EXPECT_TRUE(towers.AllTowers.empty());
}

TEST_F(TowerManager, OfTwoBuffsOfOneStatTheOlderWins)
{
    DefineBuffer("IceTower", 0, R"({"TargetRange": [1.1, 0], "Damage": [5, 0]})");
    DefineBuffer("BananaFarm", 0, R"({"TargetRange": [2, 0], "Cooldown": [0.5, 0], "CanTargetCamo": [true, true]})");
    CBaseTower& tower = PlaceOnRoad("");
    CBaseTower& older = game.Place("IceTower", {60, 120});
    game.Place("BananaFarm", {60, 200});
    // The buffs compete stat by stat. For the range the older one counts, 100 * 1.1 = 110, neither
    // 200 nor 220. The cooldown is changed by the younger alone and falls from 0.9 to 0.45.
    game.Step();
    EXPECT_FLOAT_EQ(tower.GetEffectiveRange(), 110.0f);
    EXPECT_FLOAT_EQ(tower.GetWeapon(0)->GetCooldownDuration(), 0.45f);
    EXPECT_TRUE(tower.CanDetectCamo());
    EXPECT_EQ(tower.Modifiers.Damage(1.0f), 1u) << "damage is not among the merged stats";

    game.Sell(older);
    // With the older gone, the younger's range takes over: 100 * 2 = 200.
    game.Step(2);
    EXPECT_FLOAT_EQ(tower.GetEffectiveRange(), 200.0f);
}

TEST_F(TowerManager, ABuffOfTheFiringPaceDoesNotHurryAbilities)
{
    DefineBuffer("IceTower", 1, R"({"Cooldown": [0.5, 0]})");
    DefineBuffer("BananaFarm", 1, R"({"AbilityCooldown": [0.5, 0]})");
    const CWeapon& ability = *PlaceArmed("").GetWeapon(0);
    // The first buff leaves the ability at its 0.9 seconds. The second names the ability's own
    // stat and halves it.
    for (const auto& [buffer, cooldown] : {std::pair("IceTower", 0.9f), {"BananaFarm", 0.45f}})
    {
        game.Place(buffer, {60, 120});
        game.Step();
        EXPECT_FLOAT_EQ(ability.GetCooldownDuration(), cooldown) << buffer;
    }
}

TEST_F(TowerManager, AGhostDraggedThroughABuffGetsItOnce)
{
    // The ghost is within 160 of the buffer from the first frame to the last, and each of its 300
    // moves could give the buff anew. Once makes 105, twice would make 110.25.
    DefineBuffer("IceTower", 2, R"({"TargetRange": [1.05, 0]})");
    game.Place("IceTower", {200, 120});
    Equip("DiruRidaze", "");
    CBaseTower* ghost = game.Build("DiruRidaze", {50, 100});
    towers.AddPreviewTower(ghost);
    for (int frame = 0; frame < 300; ++frame)
    {
        ghost->MoveX(0.5f);
        game.systems.eventManager->SendEvent(CTowerMovedEvent(ghost, false, CTowerMovedEvent::c_noPreviousX));
        game.Step();
    }
    // The ghost has to leave the preview list before it enters play. It is not deleted here, as
    // Add takes the same tower.
    towers.ClearGhostTowers();
    towers.Add(ghost);
    game.Step();
    EXPECT_FLOAT_EQ(ghost->GetEffectiveRange(), 105.0f);
}

TEST_F(TowerManager, PendingTowersWaitForTheirTime)
{
    Equip("DiruRidaze", "");
    CEventCounter<CTowerRemovedEvent> removals(game);
    CBaseTower* timed = game.Build("DiruRidaze", {100, 100});
    CBaseTower* refused = game.Build("DiruRidaze", {200, 100});
    // 0.49 seconds are 29.4 steps, so the tower comes into play in the 30th. A negative time does
    // not run out: that tower waits until it is marked as expired.
    towers.AddPendingTower(0.49f, timed);
    towers.AddPendingTower(-1.0f, refused);
    EXPECT_TRUE(timed->BuildSpinner);
    // A pending tower already holds its ground against others.
    EXPECT_TRUE(towers.OverlapsAnyTower(*std::unique_ptr<CBaseTower>(game.Build("DiruRidaze", {205, 100}))));

    EXPECT_EQ(game.StepUntil([&] { return timed->IsInPlay; }), 30);
    EXPECT_FALSE(timed->BuildSpinner);
    game.Step(60);
    EXPECT_EQ(towers.PendingTowers.size(), 1u);
    refused->IsExpired = true;
    game.Step();
    // The refused tower never came into play, yet its removal is announced.
    EXPECT_EQ(removals.count, 1);
    EXPECT_TRUE(towers.PendingTowers.empty());
}

TEST_F(TowerManager, NothingReachesTheNextGame)
{
    // Fills each place where a tower can be when the game ends: in play with a shot in flight,
    // pending, and deferred with the order to add it already given.
    PlaceOnRoad(Dart());
    game.Spawn("Ceramic", 140);
    game.Step(9);
    ASSERT_TRUE(GetLatestProjectile());
    const CTowerReference selection(towers.GetObjects().front());
    towers.AddPendingTower(-1.0f, game.Build("DiruRidaze", {100, 100}));
    towers.AddDeferredTower(game.Build("DiruRidaze", {200, 100}));
    towers.AddDeferredNow = true;

    game.systems.ResetGameSystems();
    // The step would bring in a deferred tower that had survived the reset.
    game.Step();
    EXPECT_TRUE(towers.AllTowers.empty());
    EXPECT_TRUE(towers.PendingTowers.empty());
    // A reference held from outside must turn empty instead of pointing to a tower of the last
    // game.
    EXPECT_FALSE(selection);
}

TEST_F(TowerManager, AnUpgradeChangesWeaponAndShotsAndIsCharged)
{
    game.Define("UpgradeDefinitions/DiruRidaze.upgrades", R"({"Upgrades": [{"Name": "A1", "WeaponUpgrade": {
        "Adjust": {"TargetRange": 40},
        "TaskUpgrade": [{"Operation": "SelectByType", "Type": "Damage"}, {"Operation": "Adjust", "Amount": 1}]}}]})");
    CBaseTower& tower = PlaceOnRoad(Dart(), "", R"("Upgrades": [["A1"], []], "UpgradePrices": [[100], []])");
    CEventCounter<CTowerUpgradedEvent> upgrades(game);
    // The second order on path A finds no further upgrade and path B has none, so only the first
    // may count and cost its 100.
    for (const uint32_t path : {UPGRADE_PATH_A, UPGRADE_PATH_A, UPGRADE_PATH_B})
        towers.UpgradeTower(&tower, path, true);
    EXPECT_EQ(upgrades.count, 1) << "there is only one";
    EXPECT_EQ(tower.MoneySpent, 100);
    EXPECT_EQ(tower.UpgradeComboBit, 1u << 5);
    EXPECT_FLOAT_EQ(tower.GetEffectiveRange(), 125.0f);

    // The shots have to carry the upgrade too, not just the tower's range.
    CPlimb& plimb = game.Spawn("Ceramic", 170);
    const float health = plimb.health;
    game.Step(40);
    EXPECT_EQ(plimb.health, health - 2);
}

TEST_F(TowerManager, PicksAndOverlapsByFootprint)
{
    Equip("DiruRidaze", "");
    game.DefineTower("Pontoon",
                     R"({"DefaultWeapons": [], "UseRadiusPlacement": false, "PlacementW": 60, "PlacementH": 20})");
    CBaseTower& round = game.Place("DiruRidaze", {100, 50});
    CBaseTower& square = game.Place("Pontoon", {200, 100});

    // Picking reaches 20 beyond the footprint. The round tower of radius 10 is hit at 29 but not
    // at 31. The square one ends at x = 230 and is hit at 249, but the last point is 18 off its
    // corner in both directions, or 25.5 away.
    for (const auto& [point, picked] : std::initializer_list<std::pair<CVec2, CBaseTower*>>{
             {{129, 50}, &round}, {{131, 50}, nullptr}, {{249, 100}, &square}, {{248, 128}, nullptr}})
        EXPECT_EQ(towers.GetTowerAt(point, false, false), picked) << point.x;
    round.IsSelected = true;
    // With these arguments a selected tower is passed over.
    EXPECT_EQ(towers.GetTowerAt({100, 50}, false, false), nullptr);

    // Touching is not overlapping: two circles of radius 10 are clear at a distance of 20, two
    // pontoons at 60. The circle at 238, 118 is 8 off the corner in both directions, or 11.3 away,
    // so it is clear although its bounding box is not.
    for (const auto& [type, point, overlaps] :
         std::initializer_list<std::tuple<const char*, CVec2, bool>>{{"DiruRidaze", {119, 50}, true},
                                                                     {"DiruRidaze", {120, 50}, false},
                                                                     {"DiruRidaze", {239, 100}, true},
                                                                     {"DiruRidaze", {238, 118}, false},
                                                                     {"Pontoon", {100, 69}, true},
                                                                     {"Pontoon", {259, 119}, true},
                                                                     {"Pontoon", {260, 100}, false}})
        EXPECT_EQ(towers.OverlapsAnyTower(*std::unique_ptr<CBaseTower>(game.Build(type, point))), overlaps) << point.x;

    towers.SortForDrawing();
    EXPECT_EQ(towers.GetObjects().front(), &square) << "ground comes first, although it lies lower";
}

TEST_F(TowerManager, ThePointerHoversAndAims)
{
    CBaseTower& tower = PlaceOnRoad("", "", R"("TargetingMode": "ManualPassive")");
    CInput::SPointer pointer;
    pointer.flags = CInput::POINTER_HOVERS;
    for (const CVec2 point : {CVec2(200, 100), CVec2(900, 100), CVec2(55, 160)}) // field, side bar, the tower itself
    {
        pointer.hover = point;
        towers.HandlePointer(pointer);
    }
    // Neither the side bar nor the tower itself moves the aim, so the first point remains.
    EXPECT_EQ(tower.TargetPoint, CVec2(200, 100));
    EXPECT_EQ(towers.HoveredTower, &tower);

    // Stands for a shot that still refers to the tower. The hover must end with the sale and not
    // wait for that reference.
    const CTowerReference shot(&tower);
    game.Sell(tower);
    game.Step();
    EXPECT_EQ(towers.HoveredTower, nullptr);
}

TEST_F(TowerManager, ExperienceGoesByTheMoneySpent)
{
    Equip("TackTower", "");
    PlaceOnRoad("").MoneySpent = 300;
    game.Place("TackTower", {100, 100}).MoneySpent = 100;
    game.Place("TackTower", {200, 100}, 1).MoneySpent = 5000;
    // The shares are 300 and 100 of 400; the 5000 of the tower placed with the extra 1 do not
    // count. Round 69 gives 75 and 25, round 70 only three tenths of that, 22.5 and 7.5, which
    // makes 97.5 and 32.5.
    towers.DistributeRoundXP(69, 100.0f);
    towers.DistributeRoundXP(70, 100.0f);
    EXPECT_FLOAT_EQ(game.systems.profile->GetTowerXP(TOWER_DIRU_RIDAZE), 97.5f);
    EXPECT_FLOAT_EQ(game.systems.profile->GetTowerXP(TOWER_TACK_TOWER), 32.5f);
}

TEST_F(TowerManager, AnAgentTurnsProOnceAfterEnoughPlacements)
{
    game.DefineTower("Tovanik", R"({"IsAgent": true, "UpgradeGateway": [[{"Rank": 0, "XP": 3}], []]})");
    CEventCounter<CTowerLeveledUpEvent> levelUps(game, [](const auto& event)
                                                 { EXPECT_EQ(event.TowerType, TOWER_TOVANIK_PRO); });
    // Each placement brings 1 of the 3 needed, so the third levels up and the fourth must not do
    // so again.
    for (const int expected : {0, 0, 1, 1})
    {
        towers.AddAgentPlacementXP(TOWER_TOVANIK);
        EXPECT_EQ(levelUps.count, expected);
    }
}

} // namespace
