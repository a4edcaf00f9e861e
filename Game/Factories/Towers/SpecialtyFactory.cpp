/*
 * Reads the definitions of the buildings and tells which tiers of one are in force for its owner.
 * Create passes the tiers in order to ReadTier, which sorts the modifiers into those for whole
 * towers and those for single weapons, and the bonuses by when they are due. GetTierChain relies
 * on that order, with the drawback at the end. A modifier with a period of 0 is reported and left
 * out, while an exception ends the reading of the whole definition.
 */
#include "Game/Factories/Towers/SpecialtyFactory.h"

#include "Framework/Utilities/Logger.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"

#include <algorithm>

const std::vector<const SSpecialtyTierInfo*>& CSpecialtyInfo::GetTierChain(int32_t tier)
{
    m_tierChain.clear();
    if (tiers.empty() || tier <= 0)
        return m_tierChain;
    m_tierChain.push_back(&tiers.back());
    // Walks down from the owner's tier, as the higher tier decides whether the one below it
    // counts. With I, II, III, IV and X, tier 3 gives I, II, III, X, or I, III, X if III replaces
    // its predecessor. The start is capped at the last tier but one, so that the drawback is not
    // taken twice.
    for (int k = std::min(tier - 1, static_cast<int>(tiers.size()) - 2); k >= 0;)
    {
        m_tierChain.push_back(&tiers[static_cast<size_t>(k)]);
        k -= m_tierChain.back()->replacesPreviousTier ? 2 : 1;
    }
    std::ranges::reverse(m_tierChain);
    return m_tierChain;
}

CSpecialtyFactory::CSpecialtyFactory()
{
    m_folder = "Assets/JSON/SpecialtyDefinitions/";
}

std::unique_ptr<CSpecialtyInfo> CSpecialtyFactory::Create(const JsonObject& object)
{
    auto info = std::make_unique<CSpecialtyInfo>();
    try
    {
        const JSON_PropertyReader reader = ReaderOf(object);
        reader.GetValue(info->fileName, "FileName");
        reader.GetValue(info->name, "Name");
        reader.GetValue(info->icon, "Icon");
        reader.GetValue(info->building, "Building");
        reader.GetValue(info->prices, "Prices");
        if (reader.TryGetValue(info->relatedTowerName, "RelatedTower"))
            info->relatedTower = m_systems->towerFactory->GetTypeByName(info->relatedTowerName);
        const JSON_PropertyReader effects = ReaderOf(RequireObject(reader, "Effects"));
        // The order of the keys becomes the order of the tiers, so X must stay last.
        for (const char* key : {"I", "II", "III", "IV", "X"})
            if (const JsonObject* tier = FindObject(effects, key))
                info->tiers.push_back(ReadTier(*tier));
    }
    catch (const JSON_PropertyException& reason)
    {
        ReportBroken(reason);
    }
    return info;
}

SSpecialtyTierInfo CSpecialtyFactory::ReadTier(const JsonObject& object) const
{
    SSpecialtyTierInfo tier;
    const JSON_PropertyReader reader = ReaderOf(object);
    reader.GetValue(tier.text, "Text");
    reader.TryGetValue(tier.replacesPreviousTier, "ReplacesPreviousTier");
    std::vector<JsonObject> modifiers;
    reader.TryGetValue(modifiers, "TowerModifiers");
    for (const JsonObject& modifier : modifiers)
        ReadTierModifier(modifier, tier);
    std::vector<JsonObject> bonuses;
    reader.TryGetValue(bonuses, "InventoryBonuses");
    for (const JsonObject& bonus : bonuses)
        ReadInventoryBonus(bonus, tier);
    return tier;
}

void CSpecialtyFactory::ReadTierModifier(const JsonObject& object, SSpecialtyTierInfo& tier) const
{
    SWeaponSlotModifierInfo read;
    m_systems->towerFactory->ReadStatModifier(object, &read.modifier, &read.filter);
    // The slot index alone decides: without it the modifier is for the whole tower.
    if (!ReaderOf(object).TryGetValue(read.slotIndex, "WeaponSlotIndex"))
    {
        tier.towerModifiers.push_back({std::move(read.modifier), std::move(read.filter)});
        return;
    }
    ReaderOf(object).GetValue(read.period, "Period");
    if (read.period == 0)
        ReportBroken(JSON_PropertyException("Period", "is 0"));
    else
        tier.weaponModifiers.push_back(std::move(read));
}

void CSpecialtyFactory::ReadInventoryBonus(const JsonObject& object, SSpecialtyTierInfo& tier) const
{
    const JSON_PropertyReader reader = ReaderOf(object);
    std::vector<std::string> occasions;
    uint64_t type = 0;
    uint32_t count = 0;
    reader.GetValue(occasions, "ApplyOn");
    reader.GetFlags(type, m_systems->towerFactory, CTowerFactory::CATEGORY_TOWER_TYPE, "TowerType");
    reader.GetValue(count, "TowerCount");
    // One bonus may serve both occasions, hence the shared pointer.
    const auto bonus = std::make_shared<CInventoryTowerRoundBonus>(m_systems, type, count);
    if (std::ranges::count(occasions, "EveryNthRound"))
    {
        uint32_t period = 0;
        // Within a tier, a second bonus with the same period takes the place of the first. A
        // period of 0 is turned down here, but the bonus can still be given at the start.
        reader.GetValue(period, "RoundPeriod");
        if (period == 0)
            ReportBroken(JSON_PropertyException("RoundPeriod", "is 0"));
        else
            tier.periodicBonuses[period] = bonus;
    }
    if (std::ranges::count(occasions, "GameStart"))
        tier.gameStartBonuses.push_back(bonus);
}

std::unique_ptr<CSpecialtyInfo> CSpecialtyFactory::Instantiate(CSpecialtyInfo*, int)
{
    QZLog("Don't call CSpecialtyFactory::Instantiate() to get an SSpecialtyInfo! GetInfo() is better, as it doesn't "
          "need to create a copy.");
    return nullptr;
}

CSpecialtyInfo* CSpecialtyFactory::GetInfoForRelatedTower(const std::string& towerName) const
{
    // Compares the name as the definition writes it, not the type. The record stays the factory's
    // own.
    for (const auto& [name, info] : m_data->infos)
        if (info->relatedTowerName == towerName)
            return info.get();
    return nullptr;
}
