/*
 * Checks the widgets of the game's display in steps of simulated time: the tower icon, the ability
 * button, the tooltip, the arrow and the popping objects. The shared fixture supplies a root node,
 * the systems and a game. A test hangs a widget on the root, triggers it, calls Run for a number
 * of seconds and compares scale, alpha, visibility or state. Many checks lie in the middle of a
 * movement, where an interruption or a deleted object could upset it.
 */
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/DebugShapes.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/UI/Hud/AbilitySelectionButton.h"
#include "Game/Objects/UI/Hud/BouncyArrow.h"
#include "Game/Objects/UI/Hud/Tooltip.h"
#include "Game/Objects/UI/Hud/TowerSelectionButtons.h"
#include "Game/Objects/UI/PoppingObject.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Tests/Game/Objects/UI/WidgetFixture.h"

#include <gtest/gtest.h>

using HudWidgets = WidgetFixture;

TEST_F(HudWidgets, AnIconPopsBackAndThenAnswersThePointerAgain)
{
    auto& button = *AddNode<CTowerSelectionButtons>(*root, TOWER_DIRU_RIDAZE, Cell("burr_tosser_icon"), nullptr, "",
                                                    "burr_tosser_icon", nullptr, &systems, nullptr);
    // Kept as a reference, so each check reads the scale of that moment.
    const CVec2& scale = button.GetIcon()->GetScale();
    button.SetState(eTowerButtonState::Available);
    button.HideIcon();
    button.RevealIcon(true);
    EXPECT_FLOAT_EQ(scale.x, 0.4f);
    // The icon starts at 0.4, swells past its size to 1.2 at 0.3 s and rests at 1 after 0.5 s.
    Run(0.3f);
    EXPECT_NEAR(scale.x, 1.2f, 0.01f);
    Run(0.2f);
    EXPECT_NEAR(scale.x, 1.0f, 0.01f);

    button.UpdateTouch(SGameTime(), {1.0f, 1.0f});
    Run(0.3f);
    EXPECT_FLOAT_EQ(scale.x, 0.95f);
    // Locking must undo the shrinking under the pointer at once, without easing back.
    button.SetState(eTowerButtonState::Locked);
    Run(0.01f);
    EXPECT_FLOAT_EQ(scale.x, 1.0f);
}

TEST_F(HudWidgets, AnAbilityShowsTheSoonestCooldownAndOutlivesItsWeapons)
{
    game.DefineTower("DiruRidaze");
    game.DefineWeapon("DiruRidaze", "DiruRidaze", R"({"ManuallyFired": true, "RequiresTargetToFire": false})");
    std::vector<CWeapon*> weapons;
    for (const auto& [left, duration] : {std::pair(5.0f, 6.0f), std::pair(3.0f, 10.0f)})
    {
        CWeapon& weapon = *weapons.emplace_back(game.Place("DiruRidaze", {100.0f * left, 100.0f}).GetWeapon(0));
        weapon.State = WEAPON_STATE_COOLDOWN;
        weapon.CooldownTime = duration;
        // The timer counts upwards, so a weapon with 3 of 10 seconds left stands at 7.
        weapon.Timer = duration - left;
    }
    auto& button = *AddNode<CAbilitySelectionButton>(*root, Cell("play_icon"), Cell("ability_plate"), weapons, nullptr);
    // The second weapon is ready sooner, and its remaining share gives the sector: -360 x 3 / 10 =
    // -108.
    EXPECT_NEAR(button.GetCooldownSector().sweep, -108.0f, 0.01f);

    weapons[0]->ResetToReady();
    weapons[1]->ResetToReady();
    // With no plimb in the game the first weapon cannot fire, so the press must go on to the
    // second. The first still counts as ready.
    weapons[0]->RequiresTargetToFire = true;
    button.UseAbility();
    EXPECT_EQ(weapons[1]->State, WEAPON_STATE_WIND_UP) << "the first has nothing to hit";
    EXPECT_EQ(button.GetReadyCount(), 1);

    // Now both could fire, and one press must use only the first.
    weapons[0]->RequiresTargetToFire = false;
    weapons[1]->ResetToReady();
    button.UseAbility();
    EXPECT_EQ(weapons[0]->State, WEAPON_STATE_WIND_UP);
    EXPECT_EQ(button.GetReadyCount(), 1);

    game.Sell(*weapons[0]->Tower);
    game.Sell(*weapons[1]->Tower);
    game.Step(3);
    // The weapons are gone and the local list holds dangling pointers, so only the button is used
    // from here on. It must bear the press and show a full sector.
    button.UseAbility();
    Run(0.01f);
    EXPECT_EQ(button.GetReadyCount(), 0);
    EXPECT_EQ(button.GetCooldownSector().sweep, -360.0f);
}

TEST_F(HudWidgets, ATooltipWaitsBeforeItShowsAndKeepsInsideItsRectangle)
{
    CTooltip& tooltip = *AddNode<CTooltip>(*root, &systems);
    // A line set before the tooltip has a font must be ignored, even with an index beyond the end.
    tooltip.SetLine(3, "no font yet");
    tooltip.SetLineColour(0, 255, 204, 0);
    tooltip.CentreFirstLine();
    EXPECT_EQ(tooltip.GetLineCount(), 0u);

    tooltip.Show();
    Run(0.15f);
    // Hiding during the wait must cancel the showing that was due.
    tooltip.Hide();
    Run(0.1f);
    EXPECT_EQ(tooltip.GetAlpha(), 0);
    tooltip.Show();
    // The transitions run on without an update of the tooltip. The next short run must notice that
    // both the wait and the fade are over.
    systems.transitions->Process(1.0f); // the end passes unseen
    systems.transitions->Process(1.0f);
    Run(0.01f);
    EXPECT_EQ(tooltip.GetAlpha(), 255);
    EXPECT_EQ(tooltip.GetFadeState(), CTooltip::SHOWN);

    tooltip.clampEnabled = true;
    tooltip.clampMaxX = tooltip.clampMaxY = 300.0f;
    tooltip.SetXY(290.0f, 150.0f);
    tooltip.SetHorizontalAlignment(SA_LEFT);
    // At x 290 the tooltip would reach beyond the limit of 300, so it is moved left to 150. Its y
    // already fits and stays.
    EXPECT_EQ(tooltip.GetXY(), CVec2(150.0f, 150.0f));
}

TEST_F(HudWidgets, AnArrowEndsItsSwingBeforeItHides)
{
    CBouncyArrow& arrow = *AddNode<CBouncyArrow>(*root, Cell("direction_arrow"), systems.transitions);
    arrow.lifetime = 1.5f;
    // The lifetime ends at 1.5 s in the middle of a swing, so the arrow is still seen at 1.9 s and
    // is gone at 2.1 s.
    Run(1.9f);
    EXPECT_TRUE(arrow.IsVisible());
    Run(0.2f);
    EXPECT_FALSE(arrow.IsVisible());
}

TEST_F(HudWidgets, APopGoesOnFromTheSizeThatIsSeen)
{
    CPoppingObject& object =
        *AddNode<CPoppingObject>(*root, &systems, CPoppingObject::Shown, TRANSITION_LINEAR, TRANSITION_LINEAR, 1.0f);
    object.PopOut();
    Run(0.25f);
    EXPECT_NEAR(object.GetScale().x, 0.75f, 0.01f);
    object.PopIn();
    Run(0.5f);
    // The way back starts at 0.75 and still takes a whole second. Half of it covers half of the
    // missing 0.25: 0.75 + 0.125 = 0.875.
    EXPECT_NEAR(object.GetScale().x, 0.875f, 0.01f);
    Run(0.6f);
    EXPECT_EQ(object.GetState(), CPoppingObject::Shown);
}

TEST_F(HudWidgets, AWaveBeginsWithTheNearestPieceAndBearsALostOne)
{
    auto& wave = *AddNode<CExplodedPoppingObject>(*root, &systems, CPoppingObject::Hidden, 0.1f, 1.0f);
    std::vector<CBasePositionableObject*> pieces;
    for (const float x : {300.0f, 0.0f, 100.0f})
    {
        auto* const object = AddNode<CBasePositionableObject>(*root);
        object->SetX(x);
        wave.AddPiece(object);
        // AddPiece gives each object a parent of its own, and the wave scales that parent.
        pieces.push_back(object->GetParent());
    }
    wave.PopIn();
    // The piece at x 100 is deleted while the wave runs. The one at 0 must be finished by 0.2 s,
    // the one at 300 not yet begun, and the wave must still reach its end.
    delete pieces[2];
    Run(0.2f);
    EXPECT_EQ(pieces[0]->GetScale().x, 0.0f);
    EXPECT_EQ(pieces[1]->GetScale().x, 1.0f);
    EXPECT_EQ(wave.GetState(), CPoppingObject::PoppingIn);
    Run(1.0f);
    EXPECT_EQ(wave.GetState(), CPoppingObject::Shown);
}
