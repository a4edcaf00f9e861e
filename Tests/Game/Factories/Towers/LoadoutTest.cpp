#include "Game/Factories/Towers/LabFactory.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Tests/Game/Factories/DefinitionsTest.h"

namespace
{

// Each modifier writes its digit behind the cost, which so tells which were applied and in what order.
std::string DigitModifier(int digit)
{
    return R"({"Modifier": {"Cost": [10, )" + std::to_string(digit) + "]}}";
}

std::string DigitTier(int digit)
{
    return R"({"Text": "", "TowerModifiers": [)" + DigitModifier(digit) + "]}";
}

class LoadoutTest : public DefinitionsTest
{
protected:
    LoadoutTest()
    {
        game.DefineTower("DiruRidaze");
        game.DefineWeapon("DiruRidaze", "DiruRidaze", "{}");
        DefineBuilding("Barn.json", R"({"I": )" + DigitTier(1) + R"(, "II": )" + DigitTier(2) + R"(, "III": )" +
                                        DigitTier(3) + R"(, "X": )" + DigitTier(9) + "}");
        DefineBuilding("Shed.json", R"({"I": )" + DigitTier(5) + R"(, "X": {"Text": ""}})");
        game.Define("LabDefinitions/Tea.json",
                    R"({"Name": "", "Description": "", "Icon": "", "LevelGateway": [100, 300, 600],
            "Upgrades": [{"TowerModifier": )" +
                        DigitModifier(7) + R"(}, {"TowerModifier": )" + DigitModifier(8) + "}]}");
    }

    CSpecialtyInfo& DefineBuilding(const std::string& file, const std::string& effects)
    {
        game.Define("SpecialtyDefinitions/" + file, R"({"FileName": "", "Name": "", "Icon": "", "Building": "",
                                                        "Prices": [], "Effects": )" +
                                                        effects + "}");
        return *systems.specialtyFactory->GetInfo(file);
    }

    void Own(const std::string& building, uint32_t tier)
    {
        systems.profile->Upgrades.Specialties.push_back(building);
        systems.profile->Items.Specialties[building] = tier;
    }
};

} // namespace

TEST_F(LoadoutTest, TheChainOfTiersEndsWithTheDrawback)
{
    CSpecialtyInfo& building = DefineBuilding("Own.json", R"({"I": {"Text": "1"}, "II": {"Text": "2"},
        "III": {"Text": "3", "ReplacesPreviousTier": true}, "X": {"Text": "X"}})");
    const auto chainOf = [](CSpecialtyInfo& info, int tier)
    {
        std::string texts;
        for (const SSpecialtyTierInfo* inForce : info.GetTierChain(tier))
            texts += inForce->text;
        return texts;
    };
    for (const auto& [tier, texts] : {std::pair(0, ""), {1, "1X"}, {2, "12X"}, {3, "13X"}, {9, "13X"}})
        EXPECT_EQ(chainOf(building, tier), texts);
    EXPECT_EQ(chainOf(DefineBuilding("Single.json", R"({"I": {"Text": "1"}})"), 2), "1");
    EXPECT_EQ(chainOf(*systems.specialtyFactory->GetInfo("Absent.json"), 2), "");
}

TEST_F(LoadoutTest, ALabItemGivesTheModifierOfItsLevel)
{
    systems.profile->LabItems = {"Tea", "Absent"};
    for (const auto& [value, cost] : {std::pair(99.0f, 0.0f), {299.0f, 7.0f}, {300.0f, 8.0f}, {600.0f, 0.0f}})
    {
        systems.profile->GetLabEntry("Tea") = value;
        EXPECT_EQ(Place().Modifiers.Cost(0.0f), cost) << value;
    }
}

TEST_F(LoadoutTest, APartnersTowerIsTheSameAsOnHisOwnMachine)
{
    Own("Barn.json", 3);
    Own("Shed.json", 1);
    systems.profile->LabItems = {"Tea"};
    systems.profile->GetLabEntry("Tea") = 100.0f;
    EXPECT_EQ(Place(0).Modifiers.Cost(0.0f), 195237.0f);
    EXPECT_EQ(Place(1).Modifiers.Cost(0.0f), 0.0f);

    SCoopPartner& partner = systems.currentGame->m_partner;
    partner.Specialties = {"Barn.json", "Shed.json"};
    partner.SpecialtyLevels = {3, 1};
    partner.LabItems = {"Tea"};
    partner.LabItemValues = {100};
    EXPECT_EQ(Place(1).Modifiers.Cost(0.0f), 195237.0f);

    partner.SpecialtyLevels.clear();
    partner.LabItemValues.clear();
    EXPECT_EQ(Place(1).Modifiers.Cost(0.0f), 195.0f);
}

TEST_F(LoadoutTest, APartnersTowerLeavesThisPlayersTargetModesAlone)
{
    DefineBuilding("Own.json", R"({"X": {"Text": ""},
        "I": {"Text": "", "TowerModifiers": [{"Modifier": {"TargetMode": "ManualActive"}}]}})");
    Own("Own.json", 1);
    const std::vector<int32_t>& modes = towers.GetTowerInfo(TOWER_DIRU_RIDAZE)->selectableTargetModes;
    EXPECT_EQ(modes, (std::vector<int32_t>{TARGET_FIRST, TARGET_LAST, TARGET_CLOSE, TARGET_STRONG}));

    Place(0);
    EXPECT_EQ(Place(1).TargetMode, TARGET_FIRST);
    EXPECT_EQ(modes, (std::vector<int32_t>{TARGET_FIRST, TARGET_MANUAL_ACTIVE}));
}

TEST_F(LoadoutTest, ABuildingPicksItsTowersAndGivesShotsAndFreeTowers)
{
    const SSpecialtyTierInfo& tier =
        DefineBuilding("Own.json", R"({"X": {"Text": ""}, "I": {"Text": "", "TowerModifiers": [
            {"Modifier": {"TargetMode": "Strong"}, "TargetingFilter": {"Include": {"TowerType": "DiruRidaze"}}},
            {"Modifier": {"Cost": [2, 0]}, "TargetingFilter": {"Exclude": {"TowerType": "DiruRidaze"}}},
            {"WeaponSlotIndex": 0, "Period": 3, "Modifier": {"Damage": [1, 1]}},
            {"WeaponSlotIndex": 0, "Period": 0}],
        "InventoryBonuses": [
            {"ApplyOn": ["GameStart", "EveryNthRound"], "RoundPeriod": 5, "TowerType": "IceTower", "TowerCount": 3},
            {"ApplyOn": ["gamestart", "EveryNthRound"], "RoundPeriod": 0, "TowerType": "IceTower", "TowerCount": 1}]}})")
            .tiers.at(0);
    Own("Own.json", 1);
    const CBaseTower& tower = Place();
    EXPECT_EQ(tower.Modifiers.Cost(1.0f), 1.0f);
    EXPECT_EQ(tower.TargetMode, TARGET_STRONG);
    EXPECT_EQ(towers.GetTowerInfo(tower.Type)->selectableTargetModes,
              (std::vector<int32_t>{TARGET_FIRST, TARGET_LAST, TARGET_CLOSE, TARGET_STRONG}));
    ASSERT_EQ(tower.GetWeapon(0)->EveryNthShotModifiers.size(), 1u);
    EXPECT_EQ(tower.GetWeapon(0)->EveryNthShotModifiers.at(3).Damage(1.0f), 2u);

    ASSERT_EQ(tier.gameStartBonuses.size(), 1u);
    ASSERT_EQ(tier.periodicBonuses.size(), 1u);
    tier.periodicBonuses.at(5)->Apply();
    EXPECT_EQ(systems.currentGame->GetInventoryAmount(TOWER_ICE_TOWER), 3);
}

TEST_F(LoadoutTest, AModifierIsReadWithoutItsShortEntries)
{
    CTowerStatModifier modifier;
    towers.ReadStatModifier(
        Object(R"({"Modifier": {"TargetRange": [1.2, 10], "Cooldown": [2], "DoublePierceChance": [0.5, 0],
        "CanTargetCamo": [false, true], "CanPopAllPlimbs": [true, false], "PlacementRect": [[2, 0], [1, 3]],
        "EnabledSubtasks": [[0, [1, 2], true], [0, [1, 2], false], [1]], "ActiveWeapon": [[2, true], [3]]}})"),
        &modifier, nullptr);
    EXPECT_FLOAT_EQ(modifier.TargetRange(100.0f), 130.0f);
    EXPECT_EQ(modifier.Cooldown(1.0f), 1.0f);
    EXPECT_EQ(modifier.DoublePierceChance, 0.5f);
    EXPECT_FALSE(modifier.CanTargetCamo(false));
    EXPECT_FALSE(modifier.CanPopAllPlimbs(true));
    EXPECT_EQ(CVec2(modifier.PlacementW(10.0f), modifier.PlacementH(10.0f)), CVec2(20.0f, 13.0f));
    EXPECT_FALSE(modifier.HasEnabledSubtasks());
    EXPECT_FALSE(modifier.IsSubtaskEnabled(true, {0, {1, 2}}));
    EXPECT_EQ(modifier.ActiveWeapon.size(), 1u);
}
