#include "Game/Managers/ProductCatalogue.h"

#include "Framework/Utilities/StringHelper.h"

#include <algorithm>

namespace
{

struct SPlainProduct
{
    const char* name;
    const char* id;
    const char* price;
};

constexpr SPlainProduct c_consumables[] = {{"ZoderiVerur", "pwarzoderiverur", "0.99"},
                                           {"StashOZoderiVerur", "pwarstashozoderiverur", "1.99"},
                                           {"BundleOZoderiVerur", "pwarbundleozoderiverur", "2.99"},
                                           {"StackOZoderiVerur", "pwarpileozoderiverur", "4.99"},
                                           {"PileOZoderiVerur", "pwarvaultozoderiverur", "19.99"},
                                           {"MountainOZoderiVerur", "pwarmountainozoderiverur", "49.99"},
                                           {"StackOZoderiVerurSale", "pwarpileozoderiverur_sale", "2.99"},
                                           {"PileOZoderiVerurSale", "pwarvaultozoderiverur_sale", "11.99"},
                                           {"TowerMaxRank", "pwartowerlevelup", "0.99"},
                                           {"PlayerNextRank", "pwarrankup", "0.99"},
                                           {"HandfulOTokens", "pwarhandfulotokens", "0.99"},
                                           {"StashOTokens", "pwarstashotokens", "1.99"},
                                           {"BundleOTokens", "pwarbundleotokens", "2.99"},
                                           {"PocketfulOTokens", "pwarpileotokens", "4.99"},
                                           {"SackfulOTokens", "pwarvaultotokens", "9.99"},
                                           {"ZoderiVerurSaver", "pwarzoderiverursaver", "4.99"}};

constexpr SPlainProduct c_permanentProducts[] = {{"DoubleCash", "pwardoublecashmode", "9.99"},
                                                 {"HealthyBananas", "pwarhealthybananas", "0.99"},
                                                 {"BiggerBeacons", "pwarbiggerbeacons", "0.99"},
                                                 {"SuperComboPack", "pwarsupercombopack", "14.99"}};

constexpr SPlainProduct c_subscriptionProducts[] = {{"DoubleCashSub", "pwardoublecash_sub", "7.99"},
                                                    {"ZoderiVerurBoosterSub", "pwarzoderiverurbooster_sub", "9.99"}};

struct SSkinProduct
{
    const char* look;
    const char* tower;
    const char* towerInId;
};

constexpr SSkinProduct c_skinProducts[] = {{"Medieval", "DiruRidaze", "dartmonkey"},
                                           {"Halloween", "DiruRidaze", "dartmonkey"},
                                           {"Samurai", "NinjaMonkey", "ninjamonkey"},
                                           {"Sorcerer", "MonkeyApprentice", "monkeyapprentice"},
                                           {"Military", "BombTower", "bombtower"},
                                           {"Hunter", "SniperMonkey", "snipermonkey"},
                                           {"Tribal", "BoomerangThrower", "boomerangthrower"},
                                           {"Candy", "BananaFarm", "bananafarm"},
                                           {"Topgun", "ZevivuZev", "monkeyace"},
                                           {"Fireworks", "MortarTower", "mortartower"},
                                           {"Navy", "MonkeyBuccaneer", "monkeybuccaneer"},
                                           {"Steampunk", "RezadiDad", "monkeysub"},
                                           {"UFO", "HeliPilot", "helipilot"},
                                           {"Classic", "DiruRidaze", "dartmonkey"},
                                           {"Classic", "TackTower", "tacktower"},
                                           {"Classic", "BombTower", "bombtower"},
                                           {"Classic", "IceTower", "icetower"},
                                           {"Classic", "SuperMonkey", "supermonkey"}};

constexpr int c_firstSkinContent = 1001; // the store's numbers of the skins count up from it

std::vector<SProductCatalogueEntry> BuildCatalogue()
{
    std::vector<SProductCatalogueEntry> rows;
    const auto add = [&rows](const std::string& name, const std::string& id, const char* price) -> auto&
    {
        return rows.emplace_back(
            SProductCatalogueEntry{static_cast<int>(rows.size()), name, id, false, price, id, false});
    };

    for (const auto& [name, id, price] : c_consumables)
        add(name, id, price).consumable = true;
    for (const auto& [name, id, price] : c_permanentProducts)
        add(name, id, price);
    int content = c_firstSkinContent;
    for (const auto& [look, tower, towerInId] : c_skinProducts)
    {
        const std::string name = std::string(look) + tower;
        const std::string id = StringHelper::ToLower(StringHelper::Format("pwar_towerskin_%s_%s", towerInId, look));
        const std::string platformId = "DLC_" + std::to_string(content++);
        add(name, id, "1.99").platformId = platformId;
        add(name + "Sale", id + "_sale", "0.99").platformId = platformId;
    }
    for (const auto& [name, id, price] : c_subscriptionProducts)
        add(name, id, price).subscription = true;
    return rows;
}

template <class Test> const SProductCatalogueEntry* FindProduct(Test test)
{
    const auto found = std::ranges::find_if(GetProductCatalogue(), test);
    return found == GetProductCatalogue().end() ? nullptr : &*found;
}

} // namespace

const std::vector<SProductCatalogueEntry>& GetProductCatalogue()
{
    static const std::vector<SProductCatalogueEntry> catalogue = BuildCatalogue();
    return catalogue;
}

const SProductCatalogueEntry* FindProductInfo(std::string_view nameOrId)
{
    return FindProduct([=](const auto& row) { return row.name == nameOrId || row.productId == nameOrId; });
}

const SProductCatalogueEntry* FindProductInfoByPlatformId(std::string_view platformId)
{
    return FindProduct([=](const auto& row) { return row.platformId == platformId; });
}
