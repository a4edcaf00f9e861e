#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>

class CBasePositionableObject;
class CFont;
class CPlayerProfileV1;
struct CGameSystemPointers;
struct CRGBA;

// What a won track, a chest, a quest or an event gives the player. In files, with every key optional:
//
//     {"ZoderiVerur": 50, "Tokens": 1, "MultiplyZoderiVerur_Hours": 48, "MultiplyZoderiVerur_Multiplier": 2,
//      "SpecialItem": "PlimbScrambler", "Agents": ["Pontoon", "Pontoon"], "Towers": ["IceTower"]}
class CGameRewardData
{
public:
    static CGameRewardData ReadFromJSON(const JsonObject& object, const CGameSystemPointers& systems);

    // The caller saves the profile.
    void Grant(CPlayerProfileV1& profile, const CGameSystemPointers& systems) const;
    static uint64_t GetProAgentIfUnlocked(uint64_t towerType, const CGameSystemPointers& systems);

    void Add(const CGameRewardData& other);
    uint32_t CountAgents() const;
    uint32_t CountTowers() const;

    std::string GetRewardText(const CGameSystemPointers& systems) const;
    // A row of icons around x = 0. The caller owns the tree (DeleteChildren).
    std::unique_ptr<CBasePositionableObject> CreateRewardIcons(const CGameSystemPointers& systems,
                                                               const std::shared_ptr<CFont>& font, float scale) const;
    static std::unique_ptr<CBasePositionableObject>
    CreateRewardIcon(const CGameSystemPointers& systems, const std::shared_ptr<CFont>& font,
                     const std::string& iconName, const std::string& text, const std::string& prefixIconName,
                     const CRGBA& colour, float scale);

    bool operator==(const CGameRewardData&) const = default;

    uint32_t ZoderiVerur = 0;
    uint32_t Tokens = 0;
    uint32_t MultiplyZoderiVerur_Multiplier = 0;
    int32_t MultiplyZoderiVerur_Hours = 0; // 0: no multiplier
    int32_t SpecialItem = -1;              // an eSpecialItem
    std::map<uint64_t, uint32_t> Agents;   // tower type and count
    std::map<uint64_t, uint32_t> Towers;
};
