#include "Game/Factories/Rules/GameRuleFactory.h"
#include "Game/Factories/Rules/GameSetupFactory.h"
#include "Game/Objects/Plimbs/PlimbTypes.h"
#include "Game/Objects/Profile/GameScreenPacket.h"
#include "Tests/Game/Factories/DefinitionsTest.h"

namespace
{

class GameRulesTest : public DefinitionsTest
{
protected:
    std::vector<std::string> DefineModes(const std::vector<std::string>& texts)
    {
        std::vector<std::string> names;
        for (const std::string& text : texts)
        {
            names.push_back(std::to_string(names.size()) + ".mode");
            game.Define("GameModeDefinitions/" + names.back(), text);
        }
        return names;
    }

    CGameRuleFactory ruleFactory{&systems};
    CGameSetupFactory setupFactory{&systems};
};

} // namespace

TEST_F(GameRulesTest, LaterFilesOverrideValuesAndAddToLocks)
{
    const auto rules = ruleFactory.Instantiate(
        ruleFactory.LoadModeFiles(DefineModes({
            R"({"Rules": {"CanSave": true, "TargetRound": 40, "PriceModifier": 0.5, "LockedTowers": ["TackTower"],
                      "CashRoundModifiers": [{"Round": 1, "Mod": 9}], "Reward": {"XP": 100},
                      "LockedUpgrades": [{"Type": "IceTower", "Upgrades": [4, 2]}, {"Type": "BombTower", "Upgrades": [1]}]}})",
            R"({"Setup": {}})",
            R"({"Rules": {"PriceModifier": 1.2, "StartRoundOffset": 5, "LockedTowers": ["IceTower", "Nobody"],
                      "CashRoundModifiers": [{"Round": 10, "Mod": 0.5}, {"Round": 20, "Mod": 0.25}]}})"})),
        0);
    EXPECT_TRUE(log.Has("1.mode"));
    EXPECT_TRUE(rules->canSave);
    EXPECT_EQ(rules->targetRound, 45);
    EXPECT_EQ(rules->xp, 100u);
    EXPECT_FLOAT_EQ(rules->priceModifier, 1.2f);
    EXPECT_EQ(rules->lockedTowers, TOWER_TACK_TOWER | TOWER_ICE_TOWER);
    EXPECT_EQ(rules->GetUpgradeLimit("IceTower", UPGRADE_PATH_B), 2);
    EXPECT_EQ(rules->GetUpgradeLimit("BombTower", UPGRADE_PATH_A), CGameRules::c_NoUpgradeLimit);
    for (const auto& [round, modifier] : {std::pair(9, 1.0f), {10, 0.5f}, {25, 0.25f}})
        EXPECT_EQ(rules->GetCashRoundModifier(round), modifier);
}

TEST_F(GameRulesTest, SetupsAreLayeredAndLabItemsAddToBoth)
{
    const std::vector<std::string> files = DefineModes({
        R"({"Rules": {"PlimbInitialHealthModifier": {"VUVA": 0.9}},
            "Setup": {"Health": 200, "Money": 650, "RoundFiles": ["first"], "Inventory": [{"Type": "RoadSpikes", "Amount": -3}]}})",
        R"({"Rules": {}, "Setup": {"Money": 20000, "RoundFiles": ["second"], "Inventory": [{"Type": "IceTower", "Amount": 2}, {"Amount": 1}],
            "Towers": [{"Type": "Short", "Position": [1], "Upgrades": [0, 0]}, {"Type": "IceTower", "Position": [1, 2], "Upgrades": [1, 0]}]}})"});
    const SGameSetup& setup = *setupFactory.LoadModeFiles(files);
    const SGameRulesInfo& rules = *ruleFactory.LoadModeFiles(files);
    const JsonObject lab = Object(R"({"Setup": {"Health": 5},
        "Rules": {"SellPriceModifier": 0.05, "PlimbInitialHealthModifier": {"VUVA": -0.1, "BUVA": -0.1}}})");
    setupFactory.AdjustBaseRecord(lab);
    ruleFactory.AdjustBaseRecord(lab);

    EXPECT_EQ(setup.health, 205);
    EXPECT_EQ(setup.money, 20000.0f);
    EXPECT_EQ(setup.roundFiles, (std::vector<std::string>{"second", "first"}));
    ASSERT_EQ(setup.inventory.size(), 2u);
    EXPECT_EQ(setup.inventory[0].type, TOWER_ICE_TOWER);
    EXPECT_EQ(setup.inventory[1].amount, 0);
    ASSERT_EQ(setup.towers.size(), 1u);
    EXPECT_EQ(setup.towers[0].type, "IceTower");
    EXPECT_FLOAT_EQ(rules.sellPriceModifier, 0.85f);
    EXPECT_FLOAT_EQ(rules.plimbInitialHealthModifiers.at(PLIMB_VUVA), 0.8f);
    EXPECT_FLOAT_EQ(rules.plimbInitialHealthModifiers.at(PLIMB_BUVA), 0.9f);
}

TEST_F(GameRulesTest, OnlyAnAgentAtItsHighestLevelIsGrantedAsPro)
{
    const char* gateways = R"("UpgradeGateway": [[{"Rank": 0, "XP": 10}], [{"Rank": 0, "XP": 10}]]})";
    game.DefineTower("DiruRidaze", std::string("{") + gateways);
    for (const char* agent : {"BeeKeeper", "BeeKeeperPro", "Pontoon", "PontoonPro"})
        game.DefineTower(agent, std::string(R"({"IsAgent": true, )") + gateways);
    systems.profile->Levels.Towers[TOWER_DIRU_RIDAZE] = systems.profile->Levels.Towers[TOWER_BEE_KEEPER] = 1000;
    const SGameSetup& setup = *setupFactory.LoadModeFiles(DefineModes({R"({"Setup": {"Inventory": [
        {"Type": "DiruRidaze", "Amount": 1}, {"Type": "BeeKeeper", "Amount": 1}, {"Type": "Pontoon", "Amount": 1}]}})"}));
    ASSERT_EQ(setup.inventory.size(), 3u);
    EXPECT_EQ(setup.inventory[0].type, TOWER_DIRU_RIDAZE);
    EXPECT_EQ(setup.inventory[1].type, TOWER_BEE_KEEPER_PRO);
    EXPECT_EQ(setup.inventory[2].type, TOWER_PONTOON);
}

TEST_F(GameRulesTest, TheRewardIsTheProductOfAllFiles)
{
    SGameScreenPacket packet;
    EXPECT_EQ(CGameRuleFactory::GetZoderiVerurReward(&systems, packet), 0u);
    packet.modeFiles = DefineModes({R"({"Rules": {"Reward": {"ZoderiVerur": 51, "ZoderiVerurMultiplier": 1.5}}})",
                                    R"({"Rules": {"Reward": {"ModeZoderiVerurMultiplier": 3}}})"});
    EXPECT_EQ(CGameRuleFactory::GetZoderiVerurReward(&systems, packet), 229u);
}

TEST_F(GameRulesTest, PricesAreRoundedToFiveAfterDiscountsAndModifiers)
{
    CBaseTower tower(0);
    tower.Type = TOWER_ICE_TOWER;
    STowerInfo info;
    CGameRules rules;
    for (const auto& [base, factor, price] : {std::tuple(100u, 0.85f, 85), {103u, 1.0f, 105}, {102u, 1.0f, 100}})
    {
        info.baseCost = base;
        rules.priceModifier = factor;
        EXPECT_EQ(rules.GetTowerCost(tower, info), price);
        EXPECT_EQ(rules.GetUpgradeCost(tower, base), price);
    }

    info.baseCost = 200;
    rules.preferredMonkeyDiscount = {TOWER_ICE_TOWER, 0.5f, 0.25f};
    rules.monkeyTeamDiscount = {TOWER_TACK_TOWER, 0.9f, 0.9f};
    CTowerStatModifier dearer;
    dearer.Stats[STAT_COST] = {1.0f, 10.0f};
    tower.Modifiers.AddModifier(dearer, c_loadoutSlot);
    EXPECT_EQ(rules.GetTowerCost(tower, info), 110);
    EXPECT_EQ(rules.GetUpgradeCost(tower, 200), 160);
}

TEST(GameRules, OnlyTheBigPlimbsGrowTougherInLateRounds)
{
    CGameRules rules;
    for (const auto& [round, factor] : {std::pair(85, 1.0f), {86, 1.52f}, {115, 2.1f}, {116, 2.15f}})
        EXPECT_FLOAT_EQ(rules.GetRoundScaleFactor(PLIMB_VUVA, round), factor);
    EXPECT_EQ(rules.GetRoundScaleFactor(PLIMB_CERAMIC, 116), 1.0f);
}
