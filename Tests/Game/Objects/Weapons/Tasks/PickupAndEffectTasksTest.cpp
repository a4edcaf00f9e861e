/*
 * Checks the tasks that leave something on the field: collectable pickups, the collector that
 * draws them in, sprite effects and text labels. The pickup tests fire a tower, take the newest
 * collectable and either collect it, let it expire or let another tower claim it, then compare the
 * money events with the label. The effect tests follow a visual until its plays are over or its
 * tower is sold. The text test needs no game and drives a copied task with its own time steps.
 */
#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Events/WeaponEvents.h"
#include "Game/Objects/Weapons/Tasks/CollectableTask.h"
#include "Game/Objects/Weapons/Tasks/EffectTask.h"
#include "Game/Objects/Weapons/Tasks/TextEffectTask.h"
#include "Tests/Support/FiringRangeTest.h"
#include "Tests/Support/TestFont.h"

namespace
{

class Pickups : public CFiringRangeTest
{
protected:
    // Wraps a text effect in the collectable, so collecting it also creates the label that
    // GetLabel reads. The keys go in unchecked and must be valid JSON members without a trailing
    // comma.
    static std::string Pickup(const std::string& keys)
    {
        return With(R"({"Type": "Collectable", "GraphicName": "burr", )" + keys + "}",
                    R"({"Type": "TextEffect", "Text": "", "Font": ""})");
    }
    CCollectableTask& Drop(CBaseTower& tower)
    {
        Fire(tower);
        return Newest<CCollectableTask>(TASK_COLLECTABLE);
    }
    std::string GetLabel() const { return Newest<CTextEffectTask>(TASK_TEXT_EFFECT).GetText(); }

    // Declared before the counter whose callback fills it, so it is built first and destroyed
    // last.
    std::vector<uint32_t> paid;
    CEventCounter<CGiveMoneyEvent> payments{game,
                                            [this](const CGiveMoneyEvent& event) { paid.push_back(event.Amount); }};
};

TEST_F(Pickups, PayOnceAndShowWhatTheGameCredits)
{
    CEventCounter<CGiveLivesEvent> lives(game);
    CCollectableTask& pickup = Drop(PlaceArmed(Pickup(R"("MoneyRange": [40, 40], "LivesRange": [3, 3])")));
    pickup.Collect();
    // The second call must change nothing: one money event, one lives event and one label.
    pickup.Collect();
    EXPECT_EQ(paid, std::vector<uint32_t>{40});
    EXPECT_EQ(lives.count, 1);
    EXPECT_EQ(Count(TASK_TEXT_EFFECT), 1u);
    // The event carries 40 while the label reads $80, so the label shows the credited sum and not
    // the raw event amount.
    EXPECT_EQ(GetLabel(), "$80");
}

TEST_F(Pickups, ThePartnersPayNothingHere)
{
    Arm("DiruRidaze", Pickup(R"("MoneyRange": [40, 40])"));
    // The last argument gives the tower to player 1. Collecting then raises no money event here,
    // but the label still appears.
    CBaseTower& tower = game.Place("DiruRidaze", c_stand, 1);
    Drop(tower).Collect();
    EXPECT_TRUE(paid.empty());
    EXPECT_EQ(GetLabel(), "$80");
}

TEST_F(Pickups, TheBonusIsForThoseCollectedInTime)
{
    CBaseTower& tower = PlaceArmed(Pickup(R"("MoneyRange": [40, 40], "Duration": 0.51, "GivesCashWhenExpired": true,
                                             "BonusMultiplierForManualCollection": 0.5)"));
    Drop(tower).Collect();
    Drop(tower);
    game.Step(40);
    // Collecting by hand pays 40 * (1 + 0.5) = 60. The second pickup runs out after 0.51 s, about
    // 31 of the 40 steps, and pays the plain 40.
    EXPECT_EQ(paid, (std::vector<uint32_t>{60, 40}));
}

TEST_F(Pickups, ABankAndAnEmptyPoolDropNothing)
{
    CBaseTower& tower =
        PlaceArmed(Pickup(R"("MoneyRange": [40, 40], "Bank": true)") + "," + Pickup(R"("ZoderiVerurAward": true)"));
    tower.GetWeapon(0)->MaxMoney = 70;
    Fire(tower);
    Fire(tower);
    // Two deposits of 40 would make 80, but the bank stops at its limit of 70. The money stays in
    // the weapon instead of becoming a pickup.
    EXPECT_EQ(tower.GetWeapon(0)->HeldMoney, 70u);
    EXPECT_EQ(Count(TASK_COLLECTABLE), 0u);
}

TEST_F(Pickups, ACollectorPullsInOneThatItMayClaim)
{
    CBaseTower& farm = PlaceArmed(Pickup(R"("MoneyRange": [1, 1], "ClickOnly": true)") + "," +
                                  Pickup(R"("MoneyRange": [2, 2], "Duration": 0.1)"));
    Arm("BananaFarmer", R"({"Type": "CollectCollectables", "Range": 80, "Speed": 60, "EnableSlots": [0, 5]})");
    CBaseTower& farmer = game.Place("BananaFarmer", c_stand + CVec2(62.0f, 0.0f));
    // Slot 0 is switched off first, so finding it on at the end proves that the collector enabled
    // it.
    farmer.WeaponSlots[0]->IsEnabled = false;
    game.StartEmptyRound();
    Fire(farm);
    Fire(farmer);
    Fire(farmer);
    // The second shot of the farmer finds nothing left to claim: one pickup is ClickOnly and the
    // other is already taken, so no second collector remains.
    EXPECT_EQ(Count(TASK_COLLECT_COLLECTABLES), 1u);
    // About 62 units at a speed of 60 take roughly one second. The pickup's own 0.1 s ends long
    // before that, so a claimed pickup must not expire on its way.
    EXPECT_NEAR(game.StepUntil([&] { return !paid.empty(); }), 60, 1);
    EXPECT_EQ(paid, std::vector<uint32_t>{2});
    EXPECT_TRUE(farmer.WeaponSlots[0]->IsEnabled);

    // The player is quicker, and the pickup is deleted before the collector's next turn.
    CCollectableTask& second = Drop(farm);
    Fire(farmer);
    second.Collect();
    game.Step(2);
    EXPECT_EQ(Count(TASK_COLLECT_COLLECTABLES), 0u);
    // One payment came from the collector and one from the player; the claim on the second pickup
    // must not pay it again.
    EXPECT_EQ(payments.count, 2);
}

using EffectTasks = CFiringRangeTest;

TEST_F(EffectTasks, AnEffectEndsAfterItsPlaysAndFiresOnce)
{
    CBaseTower& tower = PlaceArmed(
        With(R"({"Type": "Effect", "SpriteFile": "Explosion.json", "LoopCount": 3, "UseDirection": true})", Marker()));
    Fire(tower, &SpawnTough(160));
    CEffectTask& effect = Newest<CEffectTask>(TASK_EFFECT);
    const float length = effect.Visual.GetAnimation()->length;
    // Three plays of the animation, turned from seconds into steps.
    EXPECT_NEAR(game.StepUntil([&] { return effect.IsExpired; }), 3.0f * length * 60.0f, 3.0f);
    // Expiring an effect that has already expired must not fire its sub-task again, so there is
    // still one projectile.
    effect.Expire();
    ASSERT_EQ(Count(TASK_PROJECTILE), 1u);
    // The target at (160, 160) lies diagonally from the tower at (100, 100), and UseDirection
    // hands that direction on.
    EXPECT_TRUE(IsNear(Newest(TASK_PROJECTILE).GetDirection(), CVec2(1.0f, 1.0f).Normalise()));
}

TEST_F(EffectTasks, WhatHangsOnATowerGoesWithIt)
{
    CBaseTower& tower = PlaceArmed(R"({"Type": "Effect", "Graphic": "burr", "AppliedToTower": true},
                                      {"Type": "AddChildSprite", "SpriteName": "burr_heap.json"})");
    Fire(tower);
    EXPECT_EQ(Newest<CEffectTask>(TASK_EFFECT).Visual->GetParent(), &tower);
    game.Step(5);
    int children = 0;
    for ([[maybe_unused]] const CBasePositionableObject* child : tower.GetChildren())
        ++children;
    // One child is the effect's visual and the other the added sprite.
    EXPECT_EQ(children, 2);

    game.Sell(tower);
    game.Step(2);
    // From the sale on, only the managers are asked, since the tower reference may no longer be
    // valid.
    EXPECT_EQ(Count(TASK_EFFECT), 0u);
    EXPECT_TRUE(game.systems.towerManager->AllTowers.empty());
}

TEST(TextEffect, ShowsItsTimeAndFadesAfterTheDelay)
{
    const CTestFont font;
    CTextEffectTask model(nullptr);
    model.SetFontAndColour("%time% s", c_White, font);
    model.Fade = model.EaseFade = true;
    model.FadeDelay = 1.0f;
    model.FadeTime = 2.0f;

    // The label under test is a copy, so the text, font and fade settings must all survive
    // copying.
    CTextEffectTask label(model);
    label.SetDisplayValue(12);
    EXPECT_EQ(label.GetTextObject()->GetText(), "0 s");
    // A new display value does not redraw the text by itself. GetText returns the template with
    // %time% still in it, so setting it again fills in 12.
    label.SetText(label.GetText());
    EXPECT_EQ(label.GetTextObject()->GetText(), "12 s");

    const auto alphaAfter = [&](int steps)
    {
        for (int i = 0; i < steps; ++i)
            label.Process(SGameTime(0.01f));
        return label.GetTextObject()->GetColour1().a;
    };
    // The calls add up. After 0.99 s the delay of 1 s still holds; after 2.00 s the fade is
    // halfway, where easing leaves 255 / 16, about 16, instead of the linear 127; after 3.01 s it
    // is over.
    EXPECT_EQ(alphaAfter(99), 255);
    EXPECT_NEAR(alphaAfter(101), 16, 1);
    EXPECT_EQ(alphaAfter(101), 0);
}

} // namespace
