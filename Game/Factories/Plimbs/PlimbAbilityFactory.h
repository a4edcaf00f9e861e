#pragma once

#include "Framework/Utilities/FlagStringConvertor.h"
#include "Game/Factories/BaseFactory.h"

// The numbers of one boss ability. A boss's health is parted into sections, and the lists have an entry for each.
struct SPlimbAbilityInfo
{
    int32_t numSections = 0;
    std::vector<std::vector<uint64_t>> plimbSpawns; // Plimb types; one list a boss level
    std::vector<float> slowModifiers;
    std::vector<int32_t> radiusIncreases;
    std::vector<float> cooldowns;
    std::vector<float> regenPercentages;
};

// Its two categories of names have the numbers of the Plimb factory's.
class CPlimbAbilityFactory : public CBaseFactory<SPlimbAbilityInfo, SPlimbAbilityInfo>, public CFlagStringConvertor
{
public:
    CPlimbAbilityFactory();

    // Never null.
    std::unique_ptr<SPlimbAbilityInfo> Create(const JsonObject& object) override;
    // Refuses: the records are only looked up.
    std::unique_ptr<SPlimbAbilityInfo> Instantiate(SPlimbAbilityInfo* info, int context) override;

    // "<ability>.json".
    SPlimbAbilityInfo* GetInfoByFlag(uint32_t ability);
};
