#pragma once

#include <cstdint>
#include <string>
#include <vector>

// What a co-op game knows of the other player. The lobby fills it.
struct SCoopPartner
{
    std::string PlayerName;
    float m_allyMoney = 0.0f; // as last reported
    int32_t m_allyFreeplayDecision = 0;
    std::vector<std::string> Specialties; // those switched on
    std::vector<uint32_t> SpecialtyLevels;
    std::vector<std::string> PremiumUpgrades;
    std::vector<std::string> LabItems;
    std::vector<uint32_t> LabItemValues; // the XP of each
    uint64_t SpecialItems = 0;
};
