/*
 * Gives tests a headless game whose Plimbs and one tower are defined by the fixture itself. The
 * constructor writes the definitions before a test's body runs, and the helpers then spawn, place
 * and affect objects of these types. Expected numbers in tests therefore follow from the table in
 * the constructor.
 */
#pragma once

#include "Game/Events/PlimbEvents.h"
#include "Game/Factories/Plimbs/PlimbInfo.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Plimbs/StatusEffects/StatusEffect.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Tests/Support/HeadlessGame.h"

#include <gtest/gtest.h>

// A game with a few Plimb types of round numbers, whatever the game's own are tuned to. All walk 90 units a second,
// one and a half a step.
class CPlimbTest : public testing::Test
{
protected:
    // 90 units a second over 60 steps.
    static constexpr float c_stride = 1.5f;

    explicit CPlimbTest(const SHeadlessOptions& options = {}) : game(options)
    {
        game.systems.gameRules->speedModifier = 0.0f;
        DefinePlimb("Red", 1, 1, "");
        DefinePlimb("Blue", 1, 2, R"("Red.plimb")");
        DefinePlimb("Green", 1, 3, R"("Blue.plimb")");
        DefinePlimb("Zebra", 1, 10, R"("Green.plimb", "Green.plimb", "Green.plimb")");
        // RBE is the own health plus that of all children: 10 + 2 * 10 = 30 here, and 200 + 30 =
        // 230 for the next. Zezado breaks the pattern with 1000 and leaves its child out.
        DefinePlimb("Ceramic", 10, 30, R"("Zebra.plimb", "Zebra.plimb")");
        DefinePlimb("VUVA", 200, 230, R"("Ceramic.plimb")", R"(, "Radius": 30, "HitAddon": 16, "Scale": 4)");
        DefinePlimb("BUVA", 700, 930, R"("VUVA.plimb")", R"(, "Radius": 40, "CanGoUnderground": false)");
        DefinePlimb("Zezado", 1000, 1000, R"("Red.plimb")", R"(, "Radius": 40)");
        game.DefineTower("DiruRidaze");
        game.DefineWeapon("DiruRidaze", "DiruRidaze", "{}");
    }

    // The text is pasted into JSON: children is a list of quoted file names or empty, and more
    // must begin with a comma, since it follows the last field.
    void DefinePlimb(const std::string& type, int health, int rbe, const std::string& children,
                     const std::string& more = "")
    {
        game.Define("PlimbDefinitions/" + type + ".plimb",
                    R"({"Type": ")" + type + R"(", "InitialHealth": )" + std::to_string(health) + R"(, "RBE": )" +
                        std::to_string(rbe) + R"(, "ChildPlimbs": [)" + children + R"(], "BaseSpeed": 140,
                        "SpeedMultiplier": 1, "DamageImmunity": [], "StatusImmunity": [], "SpriteFile": "red")" +
                        more + "}");
    }

    CPlimb& SpawnBoss(float distance = 100.0f)
    {
        CPlimb& boss = game.Spawn("Zezado", distance);
        boss.health = 1000.0f;
        return boss;
    }

    // It has a weapon that does nothing.
    CBaseTower& PlaceTower(CVec2 position = {100.0f, 100.0f}) { return game.Place("DiruRidaze", position); }

    // The source has to be set before the move, after which the effect belongs to the Plimb and
    // the local pointer is empty.
    template <class Effect, class... Settings> static void Apply(CPlimb& plimb, CBaseTower* tower, Settings... settings)
    {
        auto effect = std::make_unique<Effect>(settings...);
        effect->SetSourceTower(tower);
        plimb.AddStatusEffect(std::move(effect));
    }

    CPlimbManager& Manager() const { return *game.systems.plimbManager; }
    const std::vector<CPlimb*>& Plimbs() const { return Manager().GetObjects(); }

    CHeadlessGame game;
};
