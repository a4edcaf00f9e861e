/*
 * Drives the game's HUD with simulated mouse and key input, then checks the state of the game.
 * Each test starts with Open, which loads a scene and sets the systems pointer that most helpers
 * dereference, so nothing else may come before it. The helpers pass a press, move, click or key to
 * the scene runner and then step a few frames, so that the game has run on before a test looks at
 * it. Results are read from the game systems, from screens found by name and, where only the look
 * tells, from one pixel of a picture.
 */
#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/UI/Hud/AbilitySelectionButton.h"
#include "Game/Objects/UI/Hud/PlimbSelectionButton.h"
#include "Game/Objects/UI/Hud/Tooltip.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/Tasks/CollectableTask.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Tablet/Game/AbilitiesSelectionScreen_Tablet.h"
#include "Game/Screens/Tablet/Game/GameHudScreen_Tablet.h"
#include "Game/Screens/Tablet/Game/TowerSelectionScreen_Tablet.h"
#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

// GoogleTest builds a new fixture for each test, so every test has its own runner. The positions
// below are points in a scene, so moving a tower or agent there means changing them here.
class Hud : public testing::Test
{
protected:
    static constexpr CVec2 c_freeGrass = {220.0f, 40.0f};
    static constexpr CVec2 c_firstTower = {110.0f, 134.0f}; // of the scene "Hud"
    static constexpr CVec2 c_firstAgent = {67.0f, 363.0f};

    // ASSERT_TRUE returns from this function only, not from the test that called it. That is why
    // the tests wrap the call in ASSERT_NO_FATAL_FAILURE: without it a test would go on with a
    // null systems pointer.
    void Open(const std::string& scene)
    {
        ASSERT_TRUE(runner.Open(scene)) << runner.GetError();
        systems = static_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
        runner.Step(3);
    }

    CGameScreen& Game() { return *CGameScreen::GetRunning(*systems); }
    // The screen must be open, as the lookup is dereferenced at once; use IsOpen to ask whether it
    // is there. The cast is to a reference, so a screen of another type throws std::bad_cast
    // instead of giving null.
    template <class Screen> Screen& Find(const char* name)
    {
        return dynamic_cast<Screen&>(*Game().FindChildByName(name));
    }
    CTowerSelectionScreen_Tablet& Bar() { return Find<CTowerSelectionScreen_Tablet>("TowerSelectionScreen"); }
    const CDynamicScroller& Abilities()
    {
        return Find<CAbilitiesSelectionScreen_Tablet>("AbilitiesSelectionScreen").GetAbilities();
    }
    bool IsOpen(const char* name) { return Game().FindChildByName(name) != nullptr; }

    void Move(CVec2 point, int frames = 3)
    {
        runner.Move(point.x, point.y);
        runner.Step(frames);
    }
    void Click(CVec2 point)
    {
        runner.Click(point.x, point.y);
        runner.Step(5);
    }
    void Key(int key)
    {
        runner.PressKey(key);
        runner.Step(5);
    }
    // Starts from wherever the button is now, so it also works when the bar has scrolled. The bar
    // must hold a button for this type.
    void DragOut(uint64_t type, CVec2 place) { DragOut(Bar().FindButton(type)->GetAbsolutePosition(), place); }
    // The pointer travels in two moves, first 25 units to the left and then to the place, with
    // frames in between, so the game sees a drag under way before the release. From the first
    // agent at (67, 363) it goes by way of (42, 363).
    void DragOut(CVec2 start, CVec2 place)
    {
        runner.Press(start.x, start.y);
        runner.Step(2);
        Move(start - CVec2(25.0f, 0.0f));
        Move(place);
        runner.Release(place.x, place.y);
        runner.Step(5);
    }

    // The positions written out in the tests belong to a scene of this size.
    CSceneRunner runner{{512, 384}};
    // Borrowed from the program that the runner holds, and null until Open has succeeded.
    CGameSystemPointers* systems = nullptr;
};

TEST_F(Hud, OnlyATowerThatIsForSaleCanBeDraggedOntoTheTrack)
{
    ASSERT_NO_FATAL_FAILURE(Open("Hud"));
    const std::pair<uint64_t, eTowerButtonState> cases[] = {{TOWER_BOMB_TOWER, eTowerButtonState::CannotAfford},
                                                            {TOWER_SNIPER_MONKEY, eTowerButtonState::NotAllowed},
                                                            {TOWER_GLUE_GUNNER, eTowerButtonState::Locked},
                                                            {TOWER_DIRU_RIDAZE, eTowerButtonState::Available}};
    for (const auto& [type, state] : cases)
    {
        EXPECT_EQ(Bar().FindButton(type)->GetState(), state);
        // Counting before each drag keeps the check independent of the towers that the scene
        // already holds.
        const uint32_t before = systems->towerManager->CountTowersOfType(type);
        DragOut(type, c_freeGrass);
        // The comparison yields 1 for the tower that is for sale and 0 for the other three, which
        // is just how far the count may rise.
        EXPECT_EQ(systems->towerManager->CountTowersOfType(type) - before, state == eTowerButtonState::Available);
        // The icon has to be back on its button whether the drag was refused or placed a tower.
        EXPECT_TRUE(Bar().FindButton(type)->IsIconShown());
    }
    // The one successful drag came last, so the panel open now belongs to the tower just placed.
    EXPECT_TRUE(IsOpen("TowerUpgradeScreen"));

    systems->currentGame->Money = 0.0;
    runner.Step();
    EXPECT_EQ(Bar().FindButton(TOWER_ROAD_SPIKES)->GetState(), eTowerButtonState::Available); // a free one
}

TEST_F(Hud, ARefusedTowerIsInNobodysWay)
{
    ASSERT_NO_FATAL_FAILURE(Open("Hud"));
    // With plenty of cash, a refusal further down can only come from the place and not from the
    // price.
    systems->currentGame->Money = 5000.0;
    runner.Step();
    const uint32_t before = systems->towerManager->CountTowersOfType(TOWER_DIRU_RIDAZE);
    // Dropping onto another tower is refused, yet the placement screen stays open with the tower
    // still in hand. The next drag from the bar must replace it: the count rises by one, not two,
    // and the placement screen closes.
    DragOut(TOWER_DIRU_RIDAZE, c_firstTower);
    EXPECT_TRUE(IsOpen("TowerPlacementScreen"));
    DragOut(TOWER_DIRU_RIDAZE, c_freeGrass);
    EXPECT_EQ(systems->towerManager->CountTowersOfType(TOWER_DIRU_RIDAZE), before + 1);
    EXPECT_FALSE(IsOpen("TowerPlacementScreen"));

    DragOut(TOWER_DIRU_RIDAZE, c_firstTower);
    ASSERT_TRUE(IsOpen("TowerPlacementScreen"));
    // Starting the round also has to put away a tower that is still waiting for a place.
    Key(KEY_SPACE);
    EXPECT_EQ(systems->roundManager->GetRoundNumber(), 1);
    EXPECT_FALSE(IsOpen("TowerPlacementScreen"));
    DragOut(TOWER_DIRU_RIDAZE, c_firstTower);
    // The round is already running, so this press changes the speed instead of starting a round,
    // and it drops the waiting tower just as the key did.
    Click({466.0f, 343.0f}); // what Space presses
    EXPECT_EQ(Game().m_gameSpeed, 3.0f);
    EXPECT_FALSE(IsOpen("TowerPlacementScreen"));
}

TEST_F(Hud, AgentsAreSoldOnlyWhereOneMayCome)
{
    ASSERT_NO_FATAL_FAILURE(Open("Hud"));
    // The refused case runs first, while no agent screen is open. In the other order, the screen
    // left over from the allowed case would spoil the check.
    for (const bool allowed : {false, true})
    {
        // The rule works the opposite way round: while it is set, a click on the agent opens
        // nothing.
        systems->gameRules->freeTowersSecondRound = !allowed;
        runner.Step(2);
        Click(c_firstAgent);
        EXPECT_EQ(systems->screenManager->FindChildByName("SpecialAgentScreen") != nullptr, allowed);
    }
}

TEST_F(Hud, ADoubleClickSellsATowerOrCallsAFlockAndUsesNoOther)
{
    constexpr CVec2 sellButton = {168.0f, 356.0f}; // over the fourth agent
    ASSERT_NO_FATAL_FAILURE(Open("Hud"));
    const std::pair<uint64_t, uint32_t> agents[] = {
        {TOWER_MEERKAT_SPY, 1}, {TOWER_TRIBAL_TURTLE, 1}, {TOWER_PONTOON, 1}, {TOWER_SUPER_MONKEY_STORM, 3}};
    // The storm is the fourth agent and so lies under the sell button. It gets three uses, enough
    // to tell a use too many from the right number.
    for (const auto& [type, count] : agents)
        systems->profile->AddTowerToInventory(type, count);
    systems->eventManager->SendEvent(CTowerPurchaseAgentEvent(TOWER_MEERKAT_SPY, true));
    Key(KEY_SPACE);
    // Two clicks on the same spot, then 30 frames to let their effects finish and to keep this
    // pair apart from the next. The result is the number of storms left.
    const auto flocksAfterDoubleClick = [&]
    {
        Click(sellButton);
        Click(sellButton);
        runner.Step(30);
        return systems->profile->GetTowerInventoryAmount(TOWER_SUPER_MONKEY_STORM);
    };
    // Counted before the tower is selected, so that the sale shows as exactly one fewer.
    const size_t towers = systems->towerManager->GetObjects().size();
    Click(c_firstTower);
    ASSERT_TRUE(runner.WaitForScreen("TowerUpgradeScreen")) << runner.GetError();
    // The first pair sells the tower, and its second click must not reach the agent underneath, so
    // all 3 storms remain. With the panel gone, each further pair calls one storm: 2 are left,
    // then 1.
    EXPECT_EQ(flocksAfterDoubleClick(), 3u);
    EXPECT_EQ(systems->towerManager->GetObjects().size(), towers - 1);
    EXPECT_EQ(flocksAfterDoubleClick(), 2u);
    EXPECT_EQ(flocksAfterDoubleClick(), 1u);
}

TEST_F(Hud, AnAgentThatBecomesAProIsNoLongerPlacedAsTheOldOne)
{
    ASSERT_NO_FATAL_FAILURE(Open("Hud"));
    systems->profile->AddTowerToInventory(TOWER_MEERKAT_SPY);
    systems->eventManager->SendEvent(CTowerPurchaseAgentEvent(TOWER_MEERKAT_SPY, true));
    runner.Step(2);
    // The drag is spelled out here instead of using DragOut, because the agent has to change while
    // it is still in hand, between the last move and the release.
    runner.Press(c_firstAgent.x, c_firstAgent.y);
    runner.Step(2);
    Move(c_firstTower);
    Move(c_freeGrass);
    ASSERT_TRUE(IsOpen("TowerPlacementScreen"));
    CSpecialsManager::GetInstance().AddSpecial(SPECIAL_PRO_AGENT, SSpecial());
    // The special alone is only data; this event announces it while the old agent is being
    // carried. The release must then place no agent of the old type.
    systems->eventManager->SendEvent(CSpecialsLoadedEvent());
    runner.Release(c_freeGrass.x, c_freeGrass.y);
    runner.Step(5);
    EXPECT_EQ(systems->towerManager->CountTowersOfType(TOWER_MEERKAT_SPY), 0u);

    // The same slot now hands out the pro agent, so an identical drag places that one.
    DragOut(c_firstAgent, c_freeGrass);
    EXPECT_EQ(systems->towerManager->CountTowersOfType(TOWER_MEERKAT_SPY_PRO), 1u);
}

TEST_F(Hud, AnArrowPointsAtTheRoadUntilItsFirstRound)
{
    ASSERT_NO_FATAL_FAILURE(Open("Hud"));
    // Judges the arrow by one pixel where it is drawn: red must be more than twice green, which
    // tells the arrow from the ground. Ten frames pass first so that the scene is drawn after the
    // restart or resume.
    const auto isArrowShown = [this]
    {
        runner.Step(10);
        const CRGBA colour = runner.TakePicture().At(53, 92);
        return colour.r > 2 * colour.g;
    };
    Game().m_packet.newGame = false;
    Game().RestartGame();
    EXPECT_TRUE(isArrowShown());
    // Saving and resuming before any round has been played must bring the arrow back, since the
    // player still hasn't seen a round.
    Game().SaveBetweenRounds();
    Game().ResumeGame();
    EXPECT_TRUE(isArrowShown());

    // From round 1 on, the same save and resume must leave the arrow out.
    systems->roundManager->SetRound(1);
    Game().SaveBetweenRounds();
    Game().ResumeGame();
    EXPECT_FALSE(isArrowShown());
}

TEST_F(Hud, TheMouseSchemeDescribesATowerAndPicksItUpByItsKey)
{
    ASSERT_NO_FATAL_FAILURE(Open("Hud"));
    systems->profile->ControlScheme = CONTROL_SCHEME_MOUSE;
    // Scales prices so that this tower costs 12,500 whatever its base cost is. The tooltip then
    // has a known price to show, with its thousands separator.
    systems->gameRules->priceModifier =
        12500.0f / float(systems->towerFactory->GetTowerInfo(TOWER_DIRU_RIDAZE)->baseCost);
    // Exactly the price of one tower, so the zero at the end proves that one was bought, at the
    // price shown.
    systems->currentGame->Money = 12500.0;
    const CTooltip& tooltip = *Find<CGameHudScreen_Tablet>("GameHudScreen").GetTooltip();
    // The tooltip fades in, and 25 frames over the button are enough for it to reach full alpha.
    Move(Bar().GetFirstTowerButtonPosition(), 25);
    ASSERT_EQ(tooltip.GetLineCount(), 4u);
    EXPECT_EQ(tooltip.GetAlpha(), 255);
    EXPECT_EQ(tooltip.GetLine(1)->GetText(), "$12,500");
    EXPECT_EQ(tooltip.GetLine(3)->GetText(), "Shortcut: Q");

    Key('q');
    // A hidden icon means that the tower is in the player's hand; the checks below use this to
    // follow it.
    EXPECT_FALSE(Bar().FindButton(TOWER_DIRU_RIDAZE)->IsIconShown());
    runner.Step(25);
    Click(Bar().GetFirstTowerButtonPosition()); // puts it back
    EXPECT_TRUE(Bar().FindButton(TOWER_DIRU_RIDAZE)->IsIconShown());
    for (int click = 0; click < 2; ++click) // a double click takes it
        Click(Bar().GetFirstTowerButtonPosition());
    EXPECT_FALSE(Bar().FindButton(TOWER_DIRU_RIDAZE)->IsIconShown());
    // Away from the bar the tooltip has to fade out completely, even with a tower in hand.
    Move(c_freeGrass, 25);
    EXPECT_EQ(tooltip.GetAlpha(), 0);
    Click(c_freeGrass);
    EXPECT_EQ(systems->currentGame->Money, 0.0);
}

TEST_F(Hud, SpaceStartsTheRoundThenChangesItsSpeedAndOnlyThenAbilitiesFire)
{
    ASSERT_NO_FATAL_FAILURE(Open("Hud"));
    ASSERT_EQ(Abilities().GetItemCount(), 2);
    const auto ready = [this]
    { return static_cast<CAbilitySelectionButton*>(Abilities().GetItem(1))->GetReadyCount(); };
    // No round is running yet, so the key must not use up an ability.
    Key('2');
    EXPECT_EQ(ready(), 2);

    Key(KEY_SPACE);
    EXPECT_EQ(systems->roundManager->GetRoundNumber(), 1);
    // The start button shows the speed by its colour: more green than red at normal speed, more
    // red than green when fast.
    const CRGBA slow = runner.TakePicture().At(466, 332); // the start button
    EXPECT_GT(slow.g, slow.r);
    Key(KEY_SPACE);
    EXPECT_EQ(Game().m_gameSpeed, 3.0f);
    const CRGBA fast = runner.TakePicture().At(466, 332);
    EXPECT_GT(fast.r, fast.g);

    Key('2');
    EXPECT_EQ(ready(), 1);
    // 20 units to the side is off the button, so the count stays at 1; the click on the button
    // itself then uses the last one.
    Click(Abilities().GetItem(1)->GetAbsolutePosition() + CVec2(20.0f, 0.0f));
    EXPECT_EQ(ready(), 1);
    Click(Abilities().GetItem(1)->GetAbsolutePosition());
    EXPECT_EQ(ready(), 0);

    // Sets the flag on every tower, true for this type and false for the rest. Once these towers
    // are gone, their ability has to leave the list as well.
    for (CBaseTower* const tower : systems->towerManager->GetObjects())
        tower->IsExpired = tower->Type == TOWER_DIRU_RIDAZE;
    runner.Step(3);
    EXPECT_EQ(Abilities().GetItemCount(), 1);
}

TEST_F(Hud, ATapOnATowerIsForAPickupFirstAndNotWhileAShotFollowsThePointer)
{
    ASSERT_NO_FATAL_FAILURE(Open("Hud"));
    // Puts a pickup worth a fixed amount at a place and hands it over to the task manager. With
    // clickOnly it has to be clicked; otherwise the pointer may draw it in from a distance.
    const auto drop = [this](CVec2 place, bool clickOnly)
    {
        auto* const pickup = new CCollectableTask(systems->GetWeaponFactory(0));
        pickup->GameSystems = systems;
        // Equal ends take chance out of the amount. In this scene each pickup adds 20 to the cash,
        // so two of them make 40.
        pickup->MoneyRange = {10.0f, 10.0f};
        pickup->ClickOnly = clickOnly;
        pickup->AllowMagnetCollection = !clickOnly;
        pickup->FireAt(nullptr, place, {});
        systems->weaponTaskManager->Add(pickup);
    };
    // A reference to the live value, while the next line takes a copy to compare it with.
    const double& cash = systems->currentGame->Money;
    const double before = cash;
    drop(c_firstTower, true);
    Click(c_firstTower);
    EXPECT_EQ(cash, before + 20.0);
    EXPECT_FALSE(IsOpen("TowerUpgradeScreen"));

    Game().Pause(false);
    // 80 units away from where the pointer will be, so only the pull towards the pointer can bring
    // it in.
    drop(c_firstTower + CVec2(80.0f, 0.0f), false);
    const size_t tasks = systems->weaponTaskManager->GetObjects().size();
    Move(c_firstTower, 10);
    // While the game is paused the pickup must stay where it is, even with the pointer near. After
    // Unpause the same pointer position collects it.
    EXPECT_EQ(systems->weaponTaskManager->GetObjects().size(), tasks);
    Game().Unpause();
    runner.Step(15);
    EXPECT_EQ(cash, before + 40.0);

    // While a shot follows the pointer, a click on a tower must not open its panel. Every Add
    // needs its Remove, or towers would stay closed to clicks.
    Game().AddTouchGuidedTask();
    Click(c_firstTower);
    EXPECT_FALSE(IsOpen("TowerUpgradeScreen"));
    Game().RemoveTouchGuidedTask();
    Click(c_firstTower);
    EXPECT_TRUE(IsOpen("TowerUpgradeScreen"));
}

TEST_F(Hud, APipSpitterFollowsThePointerBeforeAnyClick)
{
    ASSERT_NO_FATAL_FAILURE(Open("Hud"));
    // release gives up the smart pointer's ownership, and Add below passes the tower on to the
    // manager.
    CBaseTower* const spitter = systems->towerFactory->InstantiateTower("DartlingGun.tower", 0).release();
    spitter->SetXY(c_freeGrass);
    systems->towerManager->Add(spitter);
    const CVec2 target = c_freeGrass + CVec2(80.0f, 50.0f);
    Move(target);
    // The distance is squared, so 4 means within 2 units of the pointer at (300, 90).
    EXPECT_LT((spitter->TargetPoint - target).LengthSquared(), 4.0f);
}

TEST_F(Hud, TheGameWaitsWhileTheLowerBarIsExplained)
{
    ASSERT_NO_FATAL_FAILURE(Open("Hud"));
    Click({74.0f, 338.0f}); // beside "Neighbours"
    ASSERT_TRUE(runner.WaitForScreen("InfoBoxPopUp")) << runner.GetError();
    EXPECT_TRUE(Game().m_paused);
    runner.Step(30);
    // Space would start a round if the game were listening; the round number must stay 0 until the
    // box is closed.
    Key(KEY_SPACE);
    EXPECT_EQ(systems->roundManager->GetRoundNumber(), 0);
    Key(KEY_ESCAPE);
    ASSERT_TRUE(runner.WaitForScreenToClose("InfoBoxPopUp")) << runner.GetError();
    EXPECT_FALSE(Game().m_paused);
    Key(KEY_SPACE);
    EXPECT_EQ(systems->roundManager->GetRoundNumber(), 1);
}

TEST_F(Hud, AMonkeyBelowTheHeartsIsSelectedAndTheHeartsOpenTheShop)
{
    ASSERT_NO_FATAL_FAILURE(Open("Hud"));
    CBaseTower* const monkey = systems->towerFactory->InstantiateTower("DiruRidaze.tower", 0).release();
    monkey->SetXY({30.0f, 46.0f});
    systems->towerManager->Add(monkey);
    // The click lands 8 units above the tower's position, close below the hearts, and must still
    // go to the tower.
    Click({30.0f, 38.0f}); // its head
    EXPECT_TRUE(monkey->IsSelected);
    // Closes the panel that the selection opened, so that the next click reaches the hearts.
    Key(KEY_ESCAPE);
    Click({30.0f, 12.0f});
    EXPECT_TRUE(IsOpen("InfoBoxPopUp"));
}

TEST_F(Hud, EscapeClosesTheUpgradePanelBeforeItPauses)
{
    ASSERT_NO_FATAL_FAILURE(Open("Hud"));
    Click(c_firstTower);
    ASSERT_TRUE(runner.WaitForScreen("TowerUpgradeScreen")) << runner.GetError();
    Key(KEY_ESCAPE);
    // The hints popup has to be gone too, or the second Escape could go to it instead of pausing
    // the game.
    ASSERT_TRUE(runner.WaitForScreenToClose("TowerUpgradeScreen") && runner.WaitForScreenToClose("HintsPopup"))
        << runner.GetError();
    EXPECT_FALSE(Game().m_paused);
    Key(KEY_ESCAPE);
    EXPECT_TRUE(Game().m_paused);
}

TEST_F(Hud, TheColumnsScrollAsOne)
{
    ASSERT_NO_FATAL_FAILURE(Open("Hud"));
    // A button's owner is the scroller that holds it, so one tower from each column leads to both
    // scrollers.
    auto& left = dynamic_cast<CDynamicScroller&>(*Bar().FindButton(TOWER_DIRU_RIDAZE)->owner);
    auto& right = dynamic_cast<CDynamicScroller&>(*Bar().FindButton(TOWER_TACK_TOWER)->owner);
    // Fills both columns up to 12 entries, so that there is enough to scroll by a page. The
    // scroller takes over the new items.
    for (CDynamicScroller* const column : {&left, &right})
        while (column->GetItemCount() < 12)
            column->AddItem(new CTowerSelectionButtons);
    const float top = left.GetScrollOffset();
    ASSERT_TRUE(runner.PressButton("PageRight")) << runner.GetError();
    runner.Step(5);
    EXPECT_EQ(left.GetScrollOffset(), -4.5f);
    EXPECT_EQ(right.GetScrollOffset(), -4.5f);

    Move(right.GetAbsolutePosition());
    runner.Wheel(-1.0f);
    runner.Step(3);
    // The wheel is turned over the right column only, yet the left one must move as well, from
    // -4.5 by one more to -5.5. The offset is also kept with the current game.
    EXPECT_EQ(left.GetScrollOffset(), -5.5f);
    EXPECT_EQ(systems->currentGame->m_towerBarOffset, -5.5f);
    ASSERT_TRUE(runner.PressButton("PageLeft")) << runner.GetError();
    runner.Step(5);
    EXPECT_EQ(right.GetScrollOffset(), top);
}

TEST_F(Hud, AHiddenTowerJoinsTheBarOnceItIsUnlocked)
{
    ASSERT_NO_FATAL_FAILURE(Open("Hud"));
    systems->towerFactory->GetTowerInfo(TOWER_GLUE_GUNNER)->hideWhenLocked = true;
    // The restart makes the bar anew, now leaving the locked tower out.
    Game().RestartGame();
    runner.Step(5);
    ASSERT_EQ(Bar().FindButton(TOWER_GLUE_GUNNER), nullptr);

    // Leaves the pointer on a button while the unlock is announced, so that the bar has a hovered
    // button when it is about to change.
    Move(Bar().GetFirstTowerButtonPosition());
    systems->eventManager->SendEvent(CTowerUnlockedEvent(TOWER_GLUE_GUNNER, 0, UNLOCK_TOWER));
    Move(c_freeGrass);
    systems->profile->UnlockTower(TOWER_GLUE_GUNNER);
    runner.Step(2);
    EXPECT_NE(Bar().FindButton(TOWER_GLUE_GUNNER), nullptr);
    Click({500.0f, 40.0f}); // the info button, after the button last hovered has gone
}

TEST_F(Hud, TheSandboxSendsPlimbsAsItsSwitchesStandAndARestartLeavesNothingBehind)
{
    ASSERT_NO_FATAL_FAILURE(Open("SandboxHud"));
    runner.Step(15); // a key's repeat delay counts from the program's start
    Key('3');
    ASSERT_TRUE(runner.PressButton("Camo") && runner.PressButton("Lead")) << runner.GetError();
    runner.Step(5);
    // Keyed by type, so each kind that was sent appears once with the effects it carries.
    std::map<uint32_t, uint32_t> effects;
    for (const CPlimb* const plimb : systems->plimbManager->GetObjects())
        effects[plimb->GetType()] = plimb->GetActiveEffects();
    // The 3 key sent a plain green one before the switch was on; the lead one came after it and so
    // carries camo.
    EXPECT_EQ(effects, (std::map<uint32_t, uint32_t>{{PLIMB_GREEN, 0}, {PLIMB_LEAD, STATUS_CAMO}}));
    // Looks among the input listeners, because a button registered there could be clicked whether
    // it is drawn or not.
    const auto sendsGolden = [](const IInput* listener)
    {
        const auto* const button = dynamic_cast<const CPlimbSelectionButton*>(listener);
        return button && button->GetName() == "Golden";
    };
    EXPECT_TRUE(std::ranges::none_of(systems->input->GetListeners(), sendsGolden));

    // Equally long after each start: the entrance arrow has a transition too, and goes with time.
    const auto countAfterRestart = [&]
    {
        Game().RestartGame();
        runner.Step(20);
        return systems->transitions->GetCount();
    };
    const int transitions = countAfterRestart();
    // Two equal counts show that a restart does not leave transitions behind that pile up with the
    // next one.
    EXPECT_EQ(countAfterRestart(), transitions);
    Key('1');
    // Exactly one means that the restart removed the earlier ones. It carries camo, because the
    // switch stays on through a restart.
    ASSERT_EQ(systems->plimbManager->GetObjects().size(), 1u);
    EXPECT_TRUE(systems->plimbManager->GetObjects()[0]->HasStatusEffect(STATUS_CAMO));
    ASSERT_TRUE(runner.PressButton("Camo")); // the switch outlives the test, too
    runner.Step(5);
}
