/*
 * Reads the promises out of the English card texts with regular expressions and checks them
 * against the modifiers, gifts and rules of a headless game. For the lodges, the profile is given
 * a lodge and a tier, a tower is built, and each text owned so far is matched to a stat and
 * compared. For the lab, a table of measurements is taken with nothing paid and again at each
 * level's price, and the difference must equal the number on the card. The profile has to be
 * changed before the tower is built or the game started, because the measurements follow from it.
 * A last test counts shots to see that a shorter cooldown is felt by fast weapons.
 */
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/LabFactory.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbTypes.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/GameScreenPacket.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Tests/Game/Content/ArmouryBench.h"

#include <gtest/gtest.h>

#include <regex>

// What the cards promise is read out of their English texts and looked for in a game.

namespace
{

// Each test gets a fresh game and profile. The references below point into the game, so it has to
// be declared before them.
class LabAndLodges : public testing::Test
{
protected:
    LabAndLodges()
    {
        game.systems.loc->LoadLanguage("en");
        game.systems.loc->SetLanguage("en");
    }

    // It lives until the next is built.
    CBaseTower& Build(const std::string& type)
    {
        // The old tower goes before the new one is built, so a reference from an earlier call must
        // not be used after this.
        if (tower)
            game.systems.towerManager->DiscardTower(tower);
        tower = game.Build(type, {100.0f, 100.0f});
        return *tower;
    }
    void TearDown() override
    {
        // The fixture's members are still alive here, so the last tower can be handed back to its
        // manager.
        if (tower)
            game.systems.towerManager->DiscardTower(tower);
    }
    std::string Text(const std::string& key) { return game.systems.loc->GetText(key); }
    void ExpectKeepsItsWord(const std::string& text, const std::string& type);
    int CountGifts(const std::string& towerName, int rounds);
    std::string FindTowerNamedIn(const std::string& text);

    CHeadlessGame game;
    CPlayerProfileV1& profile = *game.systems.profile;
    CTowerFactory& towers = *game.systems.towerFactory;
    CBaseTower* tower = nullptr;
};

// What each 1 of the number in the words does to a value of 100.
const struct
{
    // A pattern with one group that captures the number. "cost 5% less" has a step of -1, so 100
    // must become 95. Two rows may share their words: "less time" has to shorten both the cooldown
    // and the fire delay.
    const char* words;
    TOWER_STAT stat;
    float step;
} c_lodgePromises[] = {{R"(cost (\d+)% less)", STAT_COST, -1},
                       {R"(cost (\d+)% more)", STAT_COST, 1},
                       {R"(reach (\d+)% further)", STAT_TARGET_RANGE, 1},
                       {R"((\d+)% less time)", STAT_COOLDOWN, -1},
                       {R"((\d+)% less time)", STAT_FIRE_DELAY, -1},
                       {R"(again (\d+)% sooner)", STAT_ABILITY_COOLDOWN, -1},
                       {R"(fly (\d+)% faster)", STAT_PROJECTILE_SPEED, 1},
                       {R"(hunt (\d+)% faster)", STAT_AIRCRAFT_SPEED, 1},
                       {R"((?:sticks|frost lasts) (\d+)% longer)", STAT_STATUS_DURATION, 1},
                       {R"(heaps last (\d+)% longer)", STAT_PROJECTILE_LIFETIME, 1},
                       {R"((\d+)% slower)", STAT_STATUS_SPEED_SCALE, -1},
                       {R"(pops (\d+) more)", STAT_POPPING_POWER, 1},
                       {R"(Every shot does (\d+) more)", STAT_DAMAGE, 1},
                       {R"((\d+) more lap)", STAT_MOTION_CURVE_LOOPS, 1},
                       {R"((\d+) more \w+ in every ring)", STAT_FIRE_COUNT, 1}};

std::string LabAndLodges::FindTowerNamedIn(const std::string& text)
{
    // Searches for the displayed name but returns the type name. The first match in the order of
    // the flags wins, and a text that names no tower gives an empty string.
    for (uint64_t type = TOWER_DIRU_RIDAZE; type <= TOWER_REZADI_DAD; type <<= 1)
    {
        if (text.find(towers.GetTowerName(type)) != text.npos)
            return towers.GetTypeName(type);
    }
    return {};
}

int LabAndLodges::CountGifts(const std::string& type, int rounds)
{
    // Gifts from an earlier count would be added to this one.
    game.systems.currentGame->Inventory.clear();
    game.systems.roundManager->BuildRoundBonuses(true);
    for (int round = 1; round <= rounds; ++round)
        game.systems.roundManager->ApplyRoundBonuses(static_cast<uint32_t>(round));
    return game.systems.currentGame->GetInventoryAmount(towers.GetTypeByName(type));
}

void LabAndLodges::ExpectKeepsItsWord(const std::string& text, const std::string& type)
{
    SCOPED_TRACE(text);
    std::smatch found;
    // Each call overwrites the groups in found, even when nothing matches, so they must be read
    // before the next question is asked.
    const auto says = [&](const char* words) { return std::regex_search(text, found, std::regex(words)); };
    CBaseTower& built = Build(type);
    // Where a tower has children, the first of them does the shooting and carries the modifiers
    // for it.
    const CBaseTower& shooter = built.ChildTowers.empty() ? built : *built.ChildTowers[0];

    if (says(R"((A|\d+) free .* every (\d+) rounds)"))
    {
        // Count and period are taken out before "at the start" is looked for, as that search
        // replaces the groups.
        const int count = found[1] == "A" ? 1 : std::stoi(found[1]);
        const int period = std::stoi(found[2]);
        const int atStart = says("at the start") ? count : 0;
        // For one gift every 5 rounds and one at the start, 4 rounds must give 1 and 10 rounds
        // must give 3. Stopping a round short of the period shows that nothing comes early.
        EXPECT_EQ(CountGifts(FindTowerNamedIn(text), period - 1), atStart);
        EXPECT_EQ(CountGifts(FindTowerNamedIn(text), 2 * period), atStart + 2 * count);
    }
    else if (says(R"(Every (\d)\w\w shot does (\d+) more)"))
        EXPECT_EQ(built.GetWeapon(0)->EveryNthShotModifiers[std::stoul(found[1])].Damage(0), std::stoul(found[2]));
    else if (says("see Shy"))
        EXPECT_TRUE(built.Modifiers.CanTargetCamo(false));
    else if (says("Shrine gains an ability"))
    {
        constexpr int c_abilitySlot = 8;
        // The slot is checked on a tower that has been raised to the third level of path A, not on
        // a new one.
        ASSERT_TRUE(towers.ApplyUpgrade(towers.GetTowerInfo(built.Type), &built, {UPGRADE_PATH_A, 3}, UPGRADE_PATH_A));
        EXPECT_TRUE(built.Modifiers.IsWeaponSlotActive(false, c_abilitySlot, built.GetWeaponSlot(c_abilitySlot)));
    }
    else
    {
        // One text can make several promises, and each that matches is checked. A text that
        // matches none fails, so new wording needs a new row in the table.
        int promises = 0;
        for (const auto& [words, stat, step] : c_lodgePromises)
        {
            if (!says(words))
                continue;
            ++promises;
            // The price belongs to the tower that is bought, even if a child does the shooting.
            const CBaseTower& bearer = stat == STAT_COST ? built : shooter;
            // Starting from 100 serves percentages and plain amounts alike: 10% faster gives 110
            // and 1 more gives 101.
            EXPECT_NEAR(bearer.Modifiers.Apply(stat, 100.0f), 100.0f + step * std::stof(found[1]), 0.01f);
        }
        EXPECT_GT(promises, 0) << "words that this test does not know";
    }
}

} // namespace

TEST_F(LabAndLodges, EveryTierOfEveryLodgeDoesWhatItsTextSays)
{
    for (const std::string file : c_specialtyBuildings)
    {
        SCOPED_TRACE(file);
        const CSpecialtyInfo& lodge = *game.systems.specialtyFactory->GetInfo(file);
        ASSERT_EQ(lodge.tiers.size(), 5u);
        EXPECT_NE(Text(lodge.name), "");
        EXPECT_TRUE(game.systems.textureManager->SpriteInfoExists("speciality_buildings_images", lodge.icon));
        // Only the lodge under test is in the list, so the effects of two lodges never mix.
        profile.Upgrades.Specialties = {file};
        towers.PreloadCacheList();
        for (uint32_t tier = 1; tier <= c_topSpecialtyLevel; ++tier)
        {
            profile.Items.Specialties[file] = tier;
            // Tiers add up: at tier 3 the first three texts must all hold at once.
            for (uint32_t owned = 0; owned < tier; ++owned)
                ExpectKeepsItsWord(Text(lodge.tiers[owned].text), lodge.relatedTowerName);
            // The last text is the price to pay for the lodge and holds from the first tier on. It
            // is about another tower, which is found by its name in the text.
            const std::string drawback = Text(lodge.tiers.back().text);
            ExpectKeepsItsWord(drawback, FindTowerNamedIn(drawback));
            // A tower that the lodge does not mention must cost what it always did.
            EXPECT_EQ(Build("BananaFarm").Modifiers.Cost(100.0f), 100.0f);
        }
    }
}

TEST_F(LabAndLodges, EveryLevelOfEveryLabItemGivesTheValueOnItsCard)
{
    const auto rules = [&] { return game.systems.gameRules; };
    const auto doublePierce = [&]
    {
        // The chance itself; a tower only tells the outcome.
        const SLabInfo& item = *game.systems.labFactory->GetInfo("DoublePierce.json");
        // The lab entry holds what has been paid, not a level, so it is converted first. Level 0
        // has no modifier to read and counts as no chance.
        const auto level = item.GetLevelForValue(static_cast<uint32_t>(profile.GetLabEntry("DoublePierce")));
        return level == 0 ? 0.0 : 100.0 * item.GetLevel(level)->towerModifier.DoublePierceChance;
    };
    // Each measurement is signed so that a better value is a higher one. A cooldown that falls
    // from 100 to 90 is measured as -100 and then -90, a rise of 10.
    const struct
    {
        std::string type;
        bool needsNewGame;
        std::function<double()> measure; // rises by the value on the card
    } items[] = {{"StartingCash", true, [&] { return game.systems.currentGame->Money; }},
                 {"StartingLives", true, [&] { return game.systems.currentGame->Health; }},
                 {"SellAmount", true, [&] { return 100.0 * rules()->sellPriceModifier; }},
                 {"BigPlimbSabotage", true, [&] { return -100.0 * rules()->GetRoundScaleFactor(PLIMB_BUVA, 1); }},
                 {"AttackSpeed", false, [&] { return -Build("TackTower").Modifiers.Cooldown(100.0f); }},
                 {"AbilityCooldown", false, [&] { return -Build("TackTower").Modifiers.AbilityCooldown(100.0f); }},
                 {"DoublePierce", false, doublePierce}};
    for (const auto& [type, needsNewGame, measure] : items)
    {
        const SLabInfo& item = *game.systems.labFactory->GetInfo(type + ".json");
        ASSERT_EQ(item.levels.size(), 13u) << type;
        ASSERT_EQ(item.levelGateway.size(), 13u) << type;
        EXPECT_TRUE(game.systems.textureManager->SpriteInfoExists("monkey_lab", item.icon)) << type;
        // The plain description must hold two percent signs, the two variants one each.
        for (const char* const form : {"", "_none", "_full"})
            EXPECT_EQ(std::ranges::count(Text(item.levelDescription + form), '%'), *form ? 1 : 2) << type << form;

        // Sets the amount paid for one item, the only one in use, and measures. Money, lives and
        // rules are fixed when a game starts, so those items leave the old game before the profile
        // changes and start another after it.
        const auto measureAt = [&, &type = type, &measure = measure, needsNewGame = needsNewGame](int32_t paid)
        {
            if (needsNewGame)
                game.Leave(); // which reads the profile anew
            profile.LabItems = {type};
            profile.GetLabEntry(type) = static_cast<float>(paid);
            if (needsNewGame)
                game.Play(CHeadlessGame::MakePacket("monkey_lane"));
            return measure();
        };
        // The cards tell the gain over having nothing, so each level is compared with this and not
        // with the level before. The number is read from the start of the card's value; a sign or
        // unit after it is ignored.
        const double plain = measureAt(0);
        for (size_t level = 0; level < item.levels.size(); ++level)
            EXPECT_NEAR(measureAt(item.levelGateway[level]) - plain, std::stod(item.levels[level].displayValueString),
                        0.01)
                << type << ' ' << level + 1;
    }

    // Relies on DoublePierce being the last item in the table: the loop leaves the profile with
    // that item at its highest price.
    const CBaseTower& lucky = Build("TackTower"); // at the last level: 19.5 %
    int doubled = 0;
    for (int shot = 0; shot < 10000; ++shot)
        doubled += lucky.Modifiers.DoublePierce(1.0f) == 2;
    // 19.5 % of 10000 shots is 1950. The spread of such a count is about 40, so a margin of 150
    // leaves chance failures rare.
    EXPECT_NEAR(doubled, 1950, 150);
}

// A cooldown counts whole steps, and the fastest weapons have few to lose.
TEST(Lab, StrongTeaHurriesTheFastestWeaponsByItsMiddleLevel)
{
    // Counts the shots of one weapon slot within 600 steps, in a new game each time. A tea level
    // of 0 means nothing paid; level 7 pays the seventh price, at index 6.
    const auto countShots = [](const char* type, const char* levels, int32_t slot, size_t teaLevel)
    {
        CHeadlessGame game;
        const SLabInfo& tea = *game.systems.labFactory->GetInfo("AttackSpeed.json");
        game.systems.profile->GetLabEntry("AttackSpeed") =
            teaLevel > 0 ? static_cast<float>(tea.levelGateway[teaLevel - 1]) : 0.0f;
        game.systems.profile->SetLabItem("AttackSpeed", true);
        // The profile was changed behind the factory's back, so it is told to refresh before the
        // tower is placed.
        game.systems.towerFactory->needsRefresh = true;
        const CBaseTower& tower = PlaceUpgraded(game, type, levels, c_besideTheRoad);
        game.StartEmptyRound();
        game.StopPlimbs();
        // A target that stands still and has this much health stays in reach to the end, so the
        // count depends on the weapon's pace alone.
        game.Spawn("ZUVA", 240.0f).health = 1e6f;
        game.Step(10 * 60);
        return tower.GetWeapon(slot)->ShotCount;
    };
    // The last value is the weapon slot to count, which changes with the upgrades: the SuperMonkey
    // is read in slot 0, 1 or 7.
    for (const auto& [type, levels, slot] :
         {std::tuple("SuperMonkey", "", 0), std::tuple("SuperMonkey", "B3", 1), std::tuple("SuperMonkey", "A4", 7),
          std::tuple("DartlingGun", "", 0), std::tuple("DartlingGun", "B1", 0), std::tuple("DartlingGun", "A4", 0),
          std::tuple("DartlingGun", "A4B1", 0), std::tuple("MonkeyApprentice", "B3", 1)})
    {
        // The seventh of the 13 levels has six on either side.
        constexpr size_t c_middleLevel = 7;
        const uint32_t plain = countShots(type, levels, slot, 0);
        // More than 30 shots in 600 steps means fewer than about 20 steps between them. It also
        // catches a slot that never fires, for which the comparison below would mean little.
        EXPECT_GT(plain, 30u) << type << levels;
        EXPECT_GT(countShots(type, levels, slot, c_middleLevel), plain) << type << levels;
    }
}
