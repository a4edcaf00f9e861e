#include "Game/Objects/Plimbs/StatusEffects/CoatStatusEffects.h"
#include "Game/Objects/Plimbs/StatusEffects/DamageStatusEffects.h"
#include "Game/Objects/Plimbs/StatusEffects/DisplacementStatusEffects.h"
#include "Game/Objects/Plimbs/StatusEffects/MarkerStatusEffects.h"
#include "Game/Objects/Plimbs/StatusEffects/WeaponStatusEffect.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Tests/Support/PlimbTest.h"

#include <random>

namespace
{

using EffectMaker = std::function<std::unique_ptr<CStatusEffect>(CWeapon*)>;

template <class Effect, class... Settings> EffectMaker Make(Settings... settings)
{
    return [=](CWeapon*) { return std::make_unique<Effect>(settings...); };
}

EffectMaker MakeCarrier(eStatusKind kind, uint32_t fireModes, int32_t layers)
{
    return [=](CWeapon* weapon) { return std::make_unique<CWeaponStatusEffect>(kind, fireModes, weapon, layers, 0); };
}

// What becomes of a Ceramic (health 10) in two seconds. Alone it would walk 180 units.
struct SKindCase
{
    EffectMaker make;
    float walked;
    float health;
    uint32_t credited;
    bool lasts;
    bool survivesAPop;
};

const SKindCase c_kindCases[] = {
    {Make<CIceStatusEffect>(1.0f, 2), 90, 10, 0, false, true},
    {Make<CGlueStatusEffect>(5.0f, 1, 0.5f, 0.6f, 0.0f), 90, 7, 0, true, false},
    {MakeCarrier(STATUS_GLUE_ON_TRACK, FIRE_ON_LAST_POP, -1), 180, 10, 0, true, true},
    {Make<CNapalmStatusEffect>(1.6f, 0.5f), 180, 7, 3, false, true},
    {Make<CMoveToPathStatusEffect>(0u, 0.55f, 0.55f), -45 + 135, 10, 0, false, true},
    {Make<CStunStatusEffect>(0.5f, 1), 135, 10, 0, false, false},
    {Make<CCrippleVUVAEffect>(1.5f), 45, 10, 0, false, true},
    {[](CWeapon* weapon) { return std::make_unique<CViralFrostStatusEffect>(1.0f, weapon, 2); }, 180, 10, 0, true,
     true},
    {MakeCarrier(STATUS_ICE_SHARDS, FIRE_ON_POP | FIRE_ON_REMOVE, 1), 180, 10, 0, true, false},
    {Make<CRegenStatusEffect>(), 180, 10, 0, true, true},
    {Make<CCamoStatusEffect>(), 180, 10, 0, true, true},
    {Make<CMultiLayerDamageEffect>(true), 180, 10, 0, false, false},
    {Make<CModifySpeedStatusEffect>(0.5f, -1.0f, STATUS_PERMAFROST, 2), 90, 10, 0, true, true},
    {Make<CModifySpeedStatusEffect>(0.5f, 1.0f, STATUS_SLOW, 1), 135, 10, 0, false, false},
    {Make<CModifySpeedStatusEffect>(0.25f, 3.0f, STATUS_SABOTAGE, -1), 45, 10, 0, true, true},
    {Make<CSignalFlareStatusEffect>(), 180, 10, 0, true, true},
    {Make<CBeeTarget>(), 180, 10, 0, true, false},
    {Make<CBeeSting>(1.0f, 0.4f), 180, 8, 2, false, false},
    {Make<CAbsoluteZeroStatusEffect>(3.0f, 2), 0, 10, 0, true, true},
    {Make<CModifySpeedStatusEffect>(0.5f, -1.0f, STATUS_ABSOLUTE_ZERO_PERMAFROST, 1), 90, 10, 0, true, false},
    {Make<CFoamStatusEffect>(), 180, 10, 0, true, true},
    {Make<CShredPlimb>(1.0f, 0.45f, 5u, true), 0, 6, 0, true, true},
    {Make<CMoveOnCurveStatusEffect>(1.0f), 90, 10, 0, false, true},
    {Make<CDazeStatusEffect>(1.0f, 2), 135, 10, 0, false, true},
    {Make<CVacStatusEffect>(3.0f, 2), 0, 10, 0, true, true},
    {Make<CFreeplayStatusEffect>(), 180, 38, 0, true, true},
    {Make<CPlimbChipperSuckStatusEffect>(2), 180, 10, 0, true, true},
    {Make<CDamageOverTimeStatusEffect>(0.4f, 109.0f, 2), 180, 8, 0, false, true}, // out of range after a second
    {Make<CDamageMultiplierStatusEffect>(5.0f), 180, 10, 0, true, false},
};
static_assert(std::size(c_kindCases) == c_statusKindCount);

class StatusEffectsTest : public CPlimbTest
{
protected:
    static void Offer(CPlimb& plimb, const EffectMaker& make, CBaseTower* tower)
    {
        std::unique_ptr<CStatusEffect> effect = make(tower ? tower->GetWeapon(0) : nullptr);
        effect->SetSourceTower(tower);
        plimb.AddStatusEffect(std::move(effect));
    }

    // The tower never fires it by itself.
    CBaseTower& PlaceCarrierTower(const std::string& tasks)
    {
        game.DefineWeapon("DiruRidaze", "DiruRidaze", R"({"TargetRange": 0, "Tasks": [)" + tasks + "]}");
        return PlaceTower();
    }

    void PopAndStep(CPlimb& plimb)
    {
        plimb.Damage(plimb.health, DAMAGE_NONE);
        game.Step();
    }
};

TEST_F(StatusEffectsTest, EachKindActsOnAWalkingPlimbAndIsHandedOnWhileItHasLayers)
{
    for (int bit = 0; bit < c_statusKindCount; ++bit)
    {
        SCOPED_TRACE(bit);
        const SKindCase& expected = c_kindCases[bit];
        const uint32_t kind = 1u << bit;
        CBaseTower& tower = PlaceTower();
        CPlimb& plimb = game.Spawn("Ceramic", 100.0f);
        Offer(plimb, expected.make, &tower);
        EXPECT_EQ(plimb.GetActiveEffects(), kind);
        game.Step(120);
        EXPECT_NEAR(plimb.distance - 100.0f, expected.walked, c_stride + 0.1f);
        EXPECT_EQ(plimb.health, expected.health);
        EXPECT_EQ(tower.PopCount, expected.credited);
        EXPECT_EQ(plimb.HasStatusEffect(kind), expected.lasts);
        EXPECT_EQ(plimb.damageImmunity != 0, kind == STATUS_ABSOLUTE_ZERO);
        Manager().DeleteAll();

        Offer(game.Spawn("Blue", 100.0f), expected.make, &tower);
        PopAndStep(*Plimbs().front());
        EXPECT_EQ(Plimbs().front()->HasStatusEffect(kind), expected.survivesAPop);
        Manager().DeleteAll();
        EXPECT_EQ(tower.RefCount, 1);
    }
}

TEST_F(StatusEffectsTest, ASecondOfAKindIsRefusedAndSoIsAnUnforcedOneOnTheImmune)
{
    CPlimb& plimb = game.Spawn("Red");
    plimb.statusImmunity = STATUS_STUN;
    plimb.AddStatusEffect(std::make_unique<CStunStatusEffect>(1.0f, 1));
    EXPECT_FALSE(plimb.HasStatusEffect(STATUS_STUN));
    plimb.AddStatusEffect(std::make_unique<CStunStatusEffect>(2.0f, 1), true);
    plimb.AddStatusEffect(std::make_unique<CStunStatusEffect>(3.0f, 1), true);
    EXPECT_EQ(plimb.GetStatusEffect(STATUS_STUN)->remaining, 2.0f);
}

TEST_F(StatusEffectsTest, RegrowthRestoresLostLayersThatPayNothingUntilFoamEndsIt)
{
    Apply<CRegenStatusEffect>(game.Spawn("Green"), nullptr);
    PopAndStep(*Plimbs().front());
    game.Step(58);
    PopAndStep(*Plimbs().front());
    EXPECT_TRUE(Plimbs().front()->earnsCash);

    const auto stepsUntil = [&](uint32_t type)
    {
        Plimbs().front()->distance = 0.0f;
        return game.StepUntil([&] { return Plimbs().front()->GetType() == type; }, 200);
    };
    EXPECT_NEAR(stepsUntil(PLIMB_BLUE), 120, 1) << "a first child keeps its parent's timer";
    EXPECT_NEAR(stepsUntil(PLIMB_GREEN), 180, 1);
    EXPECT_FALSE(Plimbs().front()->earnsCash);
    EXPECT_EQ(stepsUntil(PLIMB_ZEBRA), -1);

    PopAndStep(*Plimbs().front());
    Apply<CCamoStatusEffect>(*Plimbs().front(), nullptr);
    EXPECT_EQ(Plimbs().front()->GetVariant(), PLIMB_VARIANT_CAMO | PLIMB_VARIANT_REGEN);
    Apply<CFoamStatusEffect>(*Plimbs().front(), nullptr);
    EXPECT_EQ(Plimbs().front()->GetVariant(), 0u);
    EXPECT_EQ(stepsUntil(PLIMB_GREEN), -1);
}

TEST_F(StatusEffectsTest, ABlastSetsABossSpeedThatItsChildrenDoNotTakeForAFactor)
{
    CPlimb& boss = SpawnBoss(100.0f);
    Apply<CStunStatusEffect>(boss, nullptr, 5.0f, 1);
    Apply<CBossModifySpeedStatusEffect>(boss, nullptr, -30.0f, 5.0f, 2);
    game.Step(60);
    EXPECT_NEAR(boss.distance, 70.0f, 0.01f);

    PopAndStep(boss);
    const float start = Plimbs().front()->distance;
    game.Step();
    EXPECT_NEAR(Plimbs().front()->distance - start, c_stride, 0.01f);
}

TEST_F(StatusEffectsTest, AnAirshipThatSurvivesTheShredderIsThrownBackOntoItsPath)
{
    CBaseTower& tower = PlaceTower();
    CEventCounter<CPlimbLeftStoreEvent> left(game);
    CPlimb& airship = game.Spawn("BUVA", 200.0f);
    Apply<CMoveOnCurveStatusEffect>(airship, &tower, 0.8f);
    Apply<CShredPlimb>(airship, &tower, 1.0f, 0.5f, 1u, false);

    game.Step(120);
    EXPECT_EQ(airship.distance, 200.0f) << "the end of a flight does not let it walk out";
    EXPECT_FALSE(airship.IsVisible() || airship.IsInPlay());
    EXPECT_NEAR(game.StepUntil([&] { return left.count == 1; }), 6 * 48 - 120, 1);
    EXPECT_EQ(airship.health, 100.0f);
    EXPECT_TRUE(airship.IsVisible() && airship.IsInPlay());
    EXPECT_EQ(airship.drawLayer, PLIMB_LAYER_AIR);

    EXPECT_NEAR(game.StepUntil([&] { return airship.distance > 200.0f; }), 48, 1);
    EXPECT_EQ(airship.drawLayer, PLIMB_LAYER_GROUND);
    EXPECT_EQ(airship.GetY(), 160.0f);
}

TEST_F(StatusEffectsTest, ASoldVacuumReturnsThePlimbToItsPlaceAndLayer)
{
    CBaseTower& tower = PlaceTower({200.0f, 100.0f});
    CPlimb& airship = game.Spawn("BUVA", 200.0f);
    Apply<CVacStatusEffect>(airship, &tower, 10.0f, 1);
    game.Step(90);
    EXPECT_NEAR(airship.GetY(), 120.0f, 3.0f);

    game.Sell(tower);
    ASSERT_GT(game.StepUntil([&] { return airship.GetActiveEffects() == 0; }), 20);
    EXPECT_NEAR(airship.GetX(), 200.0f + c_stride, 0.01f);
    EXPECT_EQ(airship.drawLayer, PLIMB_LAYER_GROUND);
}

TEST_F(StatusEffectsTest, AVacuumThatRunsOutLetsThePlimbGoFromWhereItHovers)
{
    CPlimb& airship = game.Spawn("BUVA", 200.0f);
    Apply<CVacStatusEffect>(airship, &PlaceTower({200.0f, 100.0f}), 3.0f, 1);
    for (int step = 0; step < 300; ++step)
    {
        const CVec2 before = airship.GetXY();
        game.Step();
        ASSERT_LT((airship.GetXY() - before).Length(), 5.0f) << step;
    }
    EXPECT_EQ(airship.GetActiveEffects(), 0u);
}

TEST_F(StatusEffectsTest, AStingChangesNothingInWhatAPlimbPaysThatAShotHasPopped)
{
    CPlimb& red = game.Spawn("Red", 100.0f);
    Apply<CBeeSting>(red, &PlaceTower(), 1.0f, 0.01f);
    red.cashPerPop = 1.25f;
    red.Damage(1.0f, DAMAGE_NONE);
    const CEventCounter<CPlimbPoppedEvent> pops(game, [](const CPlimbPoppedEvent& pop)
                                                { EXPECT_EQ(pop.plimb->cashPerPop, 1.25f); });
    game.Step();
    EXPECT_EQ(pops.count, 1);
}

TEST_F(StatusEffectsTest, TheLastLayerFiresItsWeaponAlsoWhenOneHitHasGoneThroughAll)
{
    CBaseTower& tower = PlaceCarrierTower("");
    CPlimb& green = game.Spawn("Green", 100.0f);
    Offer(green, MakeCarrier(STATUS_GLUE_ON_TRACK, FIRE_ON_LAST_POP, -1), &tower);
    green.Damage(3.0f, DAMAGE_NONE);
    Apply<CMultiLayerDamageEffect>(green, nullptr, false);
    game.Step();
    EXPECT_TRUE(Plimbs().empty());
    EXPECT_EQ(tower.GetWeapon(0)->ShotCount, 1u);
}

TEST_F(StatusEffectsTest, ACarriedWeaponFiresOnAPopButNotOnAnEscapeARegrowthOrTheEndOfTheGame)
{
    CBaseTower& tower = PlaceCarrierTower("");
    const uint32_t& shots = tower.GetWeapon(0)->ShotCount;
    Offer(game.Spawn("Blue", 100.0f), MakeCarrier(STATUS_GLUE_ON_TRACK, FIRE_ON_LAST_POP, -1), &tower);
    PopAndStep(*Plimbs().front());
    EXPECT_EQ(shots, 0u);
    PopAndStep(*Plimbs().front());
    EXPECT_EQ(shots, 1u);

    Offer(game.Spawn("Red", 480.0f), MakeCarrier(STATUS_ICE_SHARDS, FIRE_ON_POP | FIRE_ON_LAST_POP, 1), &tower);
    Offer(game.Spawn("Red", 100.0f), MakeCarrier(STATUS_ICE_SHARDS, FIRE_ON_POP | FIRE_ON_LAST_POP, 1), &tower);
    Plimbs().back()->upgradeType = PLIMB_BLUE;
    game.Step();
    EXPECT_EQ(shots, 1u);

    CEventCounter<CPlimbLeftStoreEvent> left(game);
    Offer(*Plimbs().front(), MakeCarrier(STATUS_ICE_SHARDS, FIRE_ON_REMOVE, 1), &tower);
    Apply<CShredPlimb>(*Plimbs().front(), &tower, 1.0f, 0.5f, 1u, false);
    Manager().DeleteAll();
    EXPECT_EQ(shots, 1u);
    EXPECT_EQ(left.count, 0);
    EXPECT_EQ(tower.RefCount, 1);
}

TEST_F(StatusEffectsTest, ViralFrostFreezesOnePlimbBehindAndTheyThawTogether)
{
    CBaseTower& tower = PlaceCarrierTower(R"({"Type": "StatusEffect", "Status": "Ice", "Duration": 9})");
    CPlimb& first = game.Spawn("Red", 105.0f);
    const CPlimb& ahead = game.Spawn("Red", 108.0f);
    const CPlimb& behind = game.Spawn("Red", 102.0f);
    const CPlimb& last = game.Spawn("Red", 101.0f);
    Apply<CIceStatusEffect>(first, &tower, 1.0f, 1);
    Apply<CViralFrostStatusEffect>(first, &tower, 1.0f, tower.GetWeapon(0), 1);

    game.Step(5);
    EXPECT_TRUE(behind.HasStatusEffect(STATUS_ICE));
    EXPECT_EQ(ahead.GetActiveEffects() | last.GetActiveEffects(), 0u);
    game.StepUntil([&] { return !first.HasStatusEffect(STATUS_ICE); });
    EXPECT_EQ(behind.GetActiveEffects(), 0u);
}

// The carried weapon knocks its own carrier back, which removes effects while another is being updated or removed.
TEST_F(StatusEffectsTest, AnythingMayHappenInAnyOrder)
{
    std::mt19937 random(3);
    const auto placeTower = [&]
    { return &PlaceCarrierTower(R"({"Type": "StatusEffect", "Status": "MoveToPath", "PercentageChance": 1})"); };
    CBaseTower* towers[] = {placeTower(), placeTower(), nullptr};
    for (int step = 0; step < 4000; ++step)
    {
        while (Plimbs().size() < 4)
            game.Spawn(std::array{"Green", "Ceramic", "BUVA"}[random() % 3], float(random() % 480));
        CPlimb& plimb = *Plimbs()[random() % Plimbs().size()];
        const uint32_t choice = random() % 100;
        if (choice < 70)
            Offer(plimb, c_kindCases[random() % c_statusKindCount].make, towers[random() % 3]);
        else if (choice < 80)
            plimb.RemoveStatusEffects(random() & random());
        else if (choice < 93)
            plimb.Damage(plimb.health + float(random() % 3), DAMAGE_NONE);
        else if (choice < 96)
            plimb.upgradeType = PLIMB_ZEBRA;
        else if (choice < 98)
            game.Sell(*std::exchange(towers[0], placeTower()));
        else if (choice < 99)
            Manager().DeleteAll();
        game.Step();

        for (const CPlimb* const each : Plimbs())
        {
            ASSERT_EQ(each->IsPathMovementSuspended(),
                      each->HasStatusEffect(STATUS_SHRED_PLIMB | STATUS_MOVE_ON_CURVE));
            if (!each->HasStatusEffect(STATUS_MOVE_TO_PATH | STATUS_MOVE_ON_CURVE | STATUS_VAC))
            {
                ASSERT_EQ(each->drawLayer, PLIMB_LAYER_GROUND);
            }
        }
    }
    Manager().DeleteAll();
    game.Step(2);
    EXPECT_EQ(towers[0]->RefCount, 1);
    EXPECT_EQ(towers[1]->RefCount, 1);
}

} // namespace
