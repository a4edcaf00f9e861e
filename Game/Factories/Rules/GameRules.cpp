#include "Game/Factories/Rules/GameRules.h"

#include "Framework/Math/Conversions.h"
#include "Game/Factories/Towers/TowerInfo.h"
#include "Game/Objects/Plimbs/PlimbTypes.h"
#include "Game/Objects/Towers/BaseTower.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace
{

constexpr float c_priceStep = 5.0f;
constexpr float c_highestPrice = 2e9f; // fits the result

// The big Plimbs grow tougher in the late rounds: by a leap, then gently, then steeply.
constexpr int32_t c_lastPlainRound = 85;
constexpr int32_t c_gentleRounds = 30;
constexpr float c_toughnessLeap = 1.5f;
constexpr float c_gentleGrowth = 0.02f;
constexpr float c_steepGrowth = 0.05f;

int32_t RoundToPriceStep(float price)
{
    const float rounded = RoundHalfUp(price / c_priceStep) * c_priceStep;
    return std::isnan(rounded) ? 0 : static_cast<int32_t>(std::clamp(rounded, -c_highestPrice, c_highestPrice));
}

float GetLateToughness(int32_t round)
{
    if (round <= c_lastPlainRound)
        return 1.0f;
    const int32_t late = round - c_lastPlainRound;
    if (late <= c_gentleRounds)
        return static_cast<float>(late) * c_gentleGrowth + c_toughnessLeap;
    return static_cast<float>(late - c_gentleRounds) * c_steepGrowth + c_toughnessLeap +
           c_gentleRounds * c_gentleGrowth;
}

} // namespace

CGameRules::CGameRules(const SGameRulesInfo& info) : SGameRulesInfo(info)
{
    targetRound += startRoundOffset;
}

float CGameRules::GetPriceFactor(uint64_t towerType, float STowerDiscount::*discount) const
{
    float factor = priceModifier;
    for (const STowerDiscount* offer : {&preferredMonkeyDiscount, &monkeyTeamDiscount})
        if (offer->towerTypes & towerType)
            factor *= 1.0f - offer->*discount;
    return factor;
}

int32_t CGameRules::GetTowerCost(const CBaseTower& tower, const STowerInfo& info) const
{
    const float price = static_cast<float>(info.baseCost) * GetPriceFactor(tower.Type, &STowerDiscount::towerDiscount);
    return RoundToPriceStep(tower.Modifiers.Cost(price));
}

int32_t CGameRules::GetUpgradeCost(const CBaseTower& tower, uint32_t baseCost) const
{
    const float price = static_cast<float>(baseCost) * GetPriceFactor(tower.Type, &STowerDiscount::upgradeDiscount);
    return RoundToPriceStep(tower.Modifiers.Cost(static_cast<float>(ClampToUnsigned(RoundHalfUp(price)))));
}

uint32_t CGameRules::GetSalePrice(const CBaseTower& tower) const
{
    return ClampToUnsigned(static_cast<float>(tower.MoneySpent) * sellPriceModifier);
}

float CGameRules::GetRoundScaleFactor(uint32_t plimbType, int32_t round) const
{
    const float toughness = IsVUVAClass(plimbType) ? GetLateToughness(round) : 1.0f;
    const auto modifier = plimbInitialHealthModifiers.find(plimbType);
    return modifier == plimbInitialHealthModifiers.end() ? toughness : toughness * modifier->second;
}

float CGameRules::GetCashRoundModifier(int32_t round) const
{
    float inForce = 1.0f;
    for (const SCashRoundModifier& entry : cashRoundModifiers)
    {
        if (round < entry.round)
            break;
        inForce = entry.modifier;
    }
    return inForce;
}

int CGameRules::GetPlimbLevelOffset(uint32_t plimbType) const
{
    const auto width = static_cast<size_t>(std::bit_width(plimbType));
    return width >= 1 && width <= plimbLevelOffsets.size() ? plimbLevelOffsets[width - 1] : 0;
}

uint8_t CGameRules::GetUpgradeLimit(const std::string& towerTypeName, uint32_t path) const
{
    const auto limits = upgradeLimits.find(towerTypeName);
    return limits == upgradeLimits.end() || path >= limits->second.size() ? c_NoUpgradeLimit : limits->second[path];
}
