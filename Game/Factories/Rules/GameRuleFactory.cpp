#include "Game/Factories/Rules/GameRuleFactory.h"

#include "Framework/IAP/StoreInterface.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/GameScreenPacket.h"

namespace
{

constexpr float c_generousRewardFactor = 2.0f;

void ReadRuleValues(const JSON_PropertyReader& reader, SGameRulesInfo& rules)
{
    reader.TryGetValue(rules.canEarnMoney, "CanEarnMoney");
    reader.TryGetValue(rules.canSave, "CanSave");
    reader.TryGetValue(rules.pauseBetweenRounds, "PauseBetweenRounds");
    reader.TryGetValue(rules.targetRound, "TargetRound");
    reader.TryGetValue(rules.bonusTokenRound, "BonusTokenRound");
    reader.TryGetValue(rules.roundStep, "RoundStep");
    reader.TryGetValue(rules.priceModifier, "PriceModifier");
    reader.TryGetValue(rules.sellPriceModifier, "SellPriceModifier");
    reader.TryGetValue(rules.cashPerPopModifier, "CashPerPopModifier");
    reader.TryGetValue(rules.speedModifier, "SpeedModifier");
    reader.TryGetValue(rules.towerLifespan, "TowerLifespan");
    reader.TryGetValue(rules.consumeMostExpensiveTowerRounds, "ConsumeMostExpensiveTowerRounds");
    reader.TryGetValue(rules.moneyPerRound, "MoneyPerRound");
    reader.TryGetValue(rules.bossDamageCash, "BossDamageCash");
    reader.TryGetValue(rules.startRoundOffset, "StartRoundOffset");
    reader.TryGetValue(rules.towersAutoUpgrade, "TowersAutoUpgrade");
    reader.TryGetValue(rules.freeTowersSecondRound, "FreeTowersSecondRound");
    reader.TryGetValue(rules.waterToCrucible, "WaterToCrucible");
    reader.TryGetValue(rules.disableHints, "DisableHints");
    reader.TryGetValue(rules.disableVideoCapture, "DisableVideoCapture");
    reader.TryGetValue(rules.loseLivesGracePeriod, "LoseLivesGracePeriod");
    reader.TryGetValue(rules.loseLivesTimer, "LoseLivesTimer");
    reader.TryGetValue(rules.loseLivesAmount, "LoseLivesAmount");
    reader.TryGetValue(rules.maxNumberOfEachTower, "MaxNumberOfEachTower");
    reader.TryGetValue(rules.maxNumberOfTotalTowers, "MaxNumberOfTotalTowers");
    reader.TryGetValue(rules.disableRegenPlimbs, "DisableRegenPlimbs");
    reader.TryGetValue(rules.blockedPremiumUpgrades, "BlockedPremiumUpgrades");
    reader.TryGetValue(rules.blockedSpecialties, "BlockedSpecialties");
    reader.TryGetValue(rules.blockedLabUpgrades, "BlockedLabUpgrades");
    reader.TryGetValue(rules.allowContinueOnGameOver, "AllowContinueOnGameOver");
    reader.TryGetValue(rules.allowRetryOnGameOver, "AllowRetryOnGameOver");
    reader.TryGetValue(rules.plimbHuntPlimbStartHealth, "PlimbHuntPlimbStartHealth");
}

void ReadReward(const JSON_PropertyReader& reader, SGameRulesInfo& rules)
{
    reader.TryGetValue(rules.xp, "XP");
    reader.TryGetValue(rules.xpMultiplier, "XPMultiplier");
    reader.TryGetValue(rules.modeXPMultiplier, "ModeXPMultiplier");
    reader.TryGetValue(rules.zoderiVerur, "ZoderiVerur");
    reader.TryGetValue(rules.zoderiVerurMultiplier, "ZoderiVerurMultiplier");
    reader.TryGetValue(rules.modeZoderiVerurMultiplier, "ModeZoderiVerurMultiplier");
    reader.TryGetValue(rules.tokensEasy, "TokensEasy");
    reader.TryGetValue(rules.tokensMedium, "TokensMedium");
    reader.TryGetValue(rules.tokensHard, "TokensHard");
    reader.TryGetValue(rules.tokensDorovedidi, "TokensDorovedidi");
    reader.TryGetValue(rules.tokens, "Tokens");
    reader.TryGetValue(rules.modeTokensMultiplier, "ModeTokensMultiplier");
}

// The file's list starts with the second Plimb type.
void ReadLevelOffsets(const JSON_PropertyReader& reader, bool adjust, SGameRulesInfo& rules)
{
    std::vector<int> offsets;
    if (!reader.TryGetValue(offsets, "PlimbLevelOffsets"))
        return;
    const size_t places = rules.plimbLevelOffsets.size() - 1;
    QZAssert(offsets.size() == places,
             StringHelper::Format("Invalid 'PlimbLevelOffsets'... have the plimb types changed before ZUVA!(%d)",
                                  offsets.size()));
    for (size_t i = 0; i < std::min(offsets.size(), places); ++i)
    {
        int8_t& offset = rules.plimbLevelOffsets[i + 1];
        offset = static_cast<int8_t>(static_cast<int8_t>(offsets[i]) + (adjust ? offset : 0));
    }
}

void ReadUpgradeLimits(const JSON_PropertyReader& reader, SGameRulesInfo& rules)
{
    std::vector<JsonObject> entries;
    reader.TryGetValue(entries, "LockedUpgrades");
    for (const JsonObject& entry : entries)
    {
        std::string type;
        std::vector<int> limits;
        ReaderOf(entry).GetValue(type, "Type");
        ReaderOf(entry).GetValue(limits, "Upgrades");
        if (HasLength(limits.size(), 2, "LockedUpgrades"))
            rules.upgradeLimits[type] = {static_cast<uint8_t>(limits[0]), static_cast<uint8_t>(limits[1])};
    }
}

void ReadHealthModifiers(const JSON_PropertyReader& reader, bool adjust, const CPlimbFactory& plimbs,
                         SGameRulesInfo& rules)
{
    const JsonObject* modifiers = FindObject(reader, "PlimbInitialHealthModifier");
    if (!modifiers)
        return;
    for (const auto& [name, value] : *modifiers)
        if (const uint32_t type = plimbs.GetTypeByName(name))
            ReaderOf(*modifiers, adjust)
                .GetValue(rules.plimbInitialHealthModifiers.try_emplace(type, 1.0f).first->second, name);
}

void ReadCashModifiers(const JSON_PropertyReader& reader, SGameRulesInfo& rules)
{
    std::vector<JsonObject> entries;
    if (!reader.TryGetValue(entries, "CashRoundModifiers"))
        return;
    rules.cashRoundModifiers.clear();
    for (const JsonObject& entry : entries)
    {
        SCashRoundModifier modifier;
        ReaderOf(entry).GetValue(modifier.round, "Round");
        ReaderOf(entry).GetValue(modifier.modifier, "Mod");
        rules.cashRoundModifiers.push_back(modifier);
    }
}

} // namespace

void CGameRuleFactory::Apply(const JsonObject& object, SGameRulesInfo& record, bool adjust)
{
    // A lab item that changes the setup alone is no fault.
    if (object.empty() || (adjust && !object.contains("Rules")))
        return;
    try
    {
        const JsonObject& rules = RequireObject(ReaderOf(object), "Rules");
        const JSON_PropertyReader reader = ReaderOf(rules, adjust);
        const JSON_PropertyReader adding = ReaderOf(rules, true); // masks only grow
        ReadRuleValues(reader, record);
        if (const JsonObject* reward = FindObject(reader, "Reward"))
            ReadReward(ReaderOf(*reward, adjust), record);
        adding.TryGetFlags(record.plimbsForcedCamo, m_systems->plimbFactory, CPlimbFactory::CATEGORY_PLIMB_TYPE,
                           "PlimbsForcedCamo");
        ReadLevelOffsets(reader, adjust, record);
        ReadUpgradeLimits(reader, record);
        adding.TryGetFlags(record.lockedTowers, m_systems->towerFactory, CTowerFactory::CATEGORY_TOWER_TYPE,
                           "LockedTowers");
        ReadHealthModifiers(reader, adjust, *m_systems->plimbFactory, record);
        ReadCashModifiers(reader, record);
    }
    catch (const JSON_PropertyException& reason)
    {
        ReportBroken(reason);
    }
}

std::unique_ptr<CGameRules> CGameRuleFactory::Instantiate(SGameRulesInfo* info, int)
{
    if (!info)
    {
        QZLog("Instantiate received NULL pointer");
        return nullptr;
    }
    auto rules = std::make_unique<CGameRules>(*info);
    if (m_systems->storeInterface && !m_systems->storeInterface->standardRewards)
        rules->rewardFactor = c_generousRewardFactor;
    return rules;
}

uint32_t CGameRuleFactory::GetZoderiVerurReward(CGameSystemPointers* systems, const SGameScreenPacket& packet,
                                                float share)
{
    CGameRuleFactory factory(systems);
    const std::unique_ptr<CGameRules> rules = factory.Instantiate(factory.LoadModeFiles(packet.modeFiles), 0);
    const uint32_t reward = ClampToUnsigned(rules->zoderiVerurMultiplier * rules->rewardFactor *
                                            rules->modeZoderiVerurMultiplier * static_cast<float>(rules->zoderiVerur));
    return GetPaidZoderiVerur(ClampToUnsigned(static_cast<float>(reward) * share));
}
