#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Game/Factories/Plimbs/PlimbAbilityFactory.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Objects/Plimbs/Abilities/PlimbAbility.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Plimbs/StatusEffects/MarkerStatusEffects.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Tests/Game/Factories/DefinitionsTest.h"

namespace
{

class PlimbFactoryTest : public DefinitionsTest
{
protected:
    SPlimbInfo& DefinePlimb(const std::string& type, const std::string& keys)
    {
        JsonValue definition = Json(R"({"StatusImmunity": [], "DamageImmunity": [], "RBE": 1, "InitialHealth": 100,
                                        "BaseSpeed": 14, "SpeedMultiplier": 0, "ChildPlimbs": [], "SpriteFile": "red"})");
        definition["Type"] = type;
        definition.update(Json(keys));
        game.Define("PlimbDefinitions/" + type + ".plimb", definition.dump());
        return *plimbs.GetInfoByType(plimbs.GetTypeByName(type));
    }
};

} // namespace

TEST_F(PlimbFactoryTest, ScalesItsNumbersAlsoAfterAFileThatBrokeOff)
{
    EXPECT_EQ(DefinePlimb("Blue", R"({"BaseSpeed": "quick"})").initialHealth, 100.0f);
    SPlimbInfo& info = DefinePlimb("Pink", R"({"HitAddon": 8, "Scale": 2, "ApplyStatus": ["Camo", "Regen", "Ice"],
                                               "DrawLayer": "Air", "DamageImmunity": ["Fire", "Ice"]})");
    EXPECT_FLOAT_EQ(info.baseSpeed, 9.0f);
    EXPECT_EQ(info.hitAddon, 5.0f);
    EXPECT_EQ(info.radius, 26.0f);
    EXPECT_TRUE(log.Has("Unknown status effect type '0x1'"));

    const auto plimb = plimbs.Instantiate(&info, 0);
    EXPECT_EQ(plimb->health, 100.0f);
    EXPECT_EQ(plimb->GetActiveEffects(), STATUS_CAMO | STATUS_REGEN);
    EXPECT_EQ(plimb->drawLayer, PLIMB_LAYER_AIR);
    EXPECT_EQ(plimb->damageImmunity, DAMAGE_FIRE | DAMAGE_ICE);
}

TEST_F(PlimbFactoryTest, TheRulesAndTheRoundSetTheHealth)
{
    systems.roundManager->SetRound(100);
    systems.gameRules->plimbHuntPlimbStartHealth = 5.0f;
    EXPECT_FLOAT_EQ(plimbs.Instantiate(&DefinePlimb("VUVA", "{}"), 0)->health, 180.0f);
    EXPECT_EQ(plimbs.Instantiate(&DefinePlimb("Golden", "{}"), 0)->health, 10.0f);
}

TEST_F(PlimbFactoryTest, ChildrenGetTheirStatusAndFreeplayLeavesOne)
{
    const auto parent = plimbs.Instantiate(
        &DefinePlimb("Ceramic",
                     R"({"ChildPlimbs": ["Red.plimb", "Absent.plimb", "Blue.plimb"], "ApplyChildStatus": "Camo"})"),
        0);
    std::vector<std::unique_ptr<CPlimb>> children;
    plimbs.SpawnChildren(*parent, children);
    ASSERT_EQ(children.size(), 2u);
    EXPECT_EQ(children[1]->GetType(), PLIMB_BLUE);
    EXPECT_TRUE(children[1]->HasStatusEffect(STATUS_CAMO));

    parent->AddStatusEffect(std::make_unique<CFreeplayStatusEffect>());
    plimbs.SpawnChildren(*parent, children);
    EXPECT_EQ(children.size(), 3u);
}

TEST_F(PlimbFactoryTest, ABossSpreadsItsLooksOverTheHealthOfEachGame)
{
    for (const char* look : {"0", "1", "2", "3"})
        DefineStage(std::string("PlimbSprites/") + look);
    SPlimbInfo& info =
        DefinePlimb("Zezado", R"({"SpriteFilesAtDamageLevels": [["0", 0], ["1", 0], ["2", 0], ["3", 0]]})");
    for (const float full : {20000.0f, 500.0f})
    {
        info.initialHealth = full;
        const auto boss = plimbs.Instantiate(&info, 0);
        EXPECT_EQ(boss->GetDefinition()->name, "0");
        for (const auto& [left, look] : {std::pair(0.81f, "0"), {0.79f, "1"}, {0.59f, "2"}, {0.39f, "3"}, {0.01f, "3"}})
        {
            boss->Damage(boss->health - left * full, DAMAGE_NONE);
            EXPECT_EQ(boss->GetDefinition()->name, look) << left << " of " << full;
        }
    }
}

TEST_F(PlimbFactoryTest, ABossGetsAnAbilityForEachFlag)
{
    game.Define("PlimbAbilities/RevorizezuAbility.json",
                R"({"NumSections": 2, "PlimbSpawns": [["Red", "Mauve"], ["VUVA"]]})");
    DefinePlimb("Zezado", R"({"PlimbAbility": ["RevorizezuAbility", "ShieldAbility"]})");
    game.Spawn("Zezado");
    EXPECT_EQ(systems.bossAbilities->GetCount(), 2u);
    EXPECT_EQ(systems.bossAbilities->GetShieldAbilities().size(), 1u);
    EXPECT_EQ(systems.plimbAbilityFactory->GetInfoByFlag(PLIMB_ABILITY_SPAWN)->plimbSpawns,
              (std::vector<std::vector<uint64_t>>{{PLIMB_RED, 0}, {PLIMB_VUVA}}));
}

TEST_F(PlimbFactoryTest, EachOfTheGamesPlimbsTakesAsManyHitsAsItsRBE)
{
    game.StopPlimbs();
    for (uint32_t type = PLIMB_RED; type <= PLIMB_ZUVA; type <<= 1)
    {
        if (type == PLIMB_GOLDEN) // the rules set its health
            continue;
        game.Spawn(plimbs.GetTypeName(type), 100.0f);
        uint32_t hits = 0;
        for (; game.CountPlimbs() > 0; game.Step())
            for (CPlimb* plimb : systems.plimbManager->GetObjects())
                for (; !plimb->popped; ++hits)
                    plimb->Damage(1.0f, DAMAGE_NONE);
        EXPECT_EQ(hits, plimbs.GetInfoByType(type)->rbe) << plimbs.GetTypeName(type);
    }
}
