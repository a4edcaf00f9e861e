#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

class CBaseTower;
struct STowerInfo;

struct SCashRoundModifier
{
    int32_t round = 0; // in force from this round on
    float modifier = 1.0f;
};

// Parts of a price that are waived for some tower types.
struct STowerDiscount
{
    uint64_t towerTypes = 0;
    float towerDiscount = 0.0f;
    float upgradeDiscount = 0.0f;
};

// The "Rules" of a mode file, laid over those of the files before it. A limit or a timer of -1 is none.
struct SGameRulesInfo
{
    bool canEarnMoney = false;
    bool canSave = false;
    bool pauseBetweenRounds = false;
    int32_t targetRound = 0;
    int32_t bonusTokenRound = -1;
    float roundStep = 1.0f;
    float priceModifier = 1.0f;
    float sellPriceModifier = 0.8f;
    float cashPerPopModifier = 1.0f;
    float speedModifier = 1.0f;
    int32_t towerLifespan = -1;
    int32_t consumeMostExpensiveTowerRounds = -1;
    uint32_t moneyPerRound = 0;
    uint32_t bossDamageCash = 0;
    int32_t startRoundOffset = 0;
    bool towersAutoUpgrade = false;
    bool freeTowersSecondRound = false;
    bool waterToCrucible = false;
    bool disableHints = false;
    bool disableVideoCapture = false;
    int32_t loseLivesGracePeriod = -1;
    int32_t loseLivesTimer = -1;
    int32_t loseLivesAmount = -1;
    int32_t maxNumberOfEachTower = -1;
    int32_t maxNumberOfTotalTowers = -1;
    uint64_t lockedTowers = 0;     // tower types
    uint32_t plimbsForcedCamo = 0; // Plimb types
    bool disableRegenPlimbs = false;

    uint32_t xp = 0;
    float xpMultiplier = 1.0f;
    float modeXPMultiplier = 1.0f;
    uint32_t zoderiVerur = 0;
    float zoderiVerurMultiplier = 1.0f;
    float modeZoderiVerurMultiplier = 1.0f;
    uint32_t tokensEasy = 0;
    uint32_t tokensMedium = 0;
    uint32_t tokensHard = 0;
    uint32_t tokensDorovedidi = 0;
    uint32_t tokens = 0;
    float modeTokensMultiplier = 1.0f;

    std::vector<std::string> blockedPremiumUpgrades;
    std::vector<std::string> blockedSpecialties;
    std::vector<std::string> blockedLabUpgrades;
    std::array<int8_t, 16> plimbLevelOffsets{};                  // by the bit of the Plimb type
    std::map<uint32_t, float> plimbInitialHealthModifiers;       // by Plimb type
    std::vector<SCashRoundModifier> cashRoundModifiers;          // by rising round
    std::map<std::string, std::array<uint8_t, 2>> upgradeLimits; // by tower type name, then path
    bool allowContinueOnGameOver = true;
    bool allowRetryOnGameOver = true;
    float plimbHuntPlimbStartHealth = 100.0f;

    // No file sets these: the game screen does, for special events.
    STowerDiscount preferredMonkeyDiscount;
    STowerDiscount monkeyTeamDiscount;
};

// The rules of one running game. Its targetRound includes the startRoundOffset.
class CGameRules : public SGameRulesInfo
{
public:
    static constexpr uint8_t c_NoUpgradeLimit = 255;

    explicit CGameRules(const SGameRulesInfo& info = {});

    // Prices are multiples of 5.
    int32_t GetTowerCost(const CBaseTower& tower, const STowerInfo& info) const;
    int32_t GetUpgradeCost(const CBaseTower& tower, uint32_t baseCost) const;
    uint32_t GetSalePrice(const CBaseTower& tower) const; // to the shell, of all that was spent on it

    // What the health of a Plimb type is multiplied by in a round.
    float GetRoundScaleFactor(uint32_t plimbType, int32_t round) const;
    float GetCashRoundModifier(int32_t round) const;
    // How many types stronger or weaker a wave of this type is sent.
    int GetPlimbLevelOffset(uint32_t plimbType) const;
    // The highest level allowed on a path.
    uint8_t GetUpgradeLimit(const std::string& towerTypeName, uint32_t path) const;

    float rewardFactor = 1.0f;     // of the Zoderi Verur reward
    uint64_t disallowedTowers = 0; // the tower types that the game's packet does not allow

private:
    float GetPriceFactor(uint64_t towerType, float STowerDiscount::*discount) const;
};
