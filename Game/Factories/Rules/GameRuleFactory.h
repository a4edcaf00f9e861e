#pragma once

#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Rules/ModeFileFactory.h"

struct SGameScreenPacket;

// Reads the "Rules" of mode files. A later file overrides what it names, but locked towers and forced camo only add up.
class CGameRuleFactory : public CModeFileFactory<SGameRulesInfo, CGameRules>
{
public:
    explicit CGameRuleFactory(CGameSystemPointers* systems = nullptr) : CModeFileFactory(systems) {}

    void Apply(const JsonObject& object, SGameRulesInfo& record, bool adjust) override;
    std::unique_ptr<CGameRules> Instantiate(SGameRulesInfo* info, int context) override;

    // What winning a game of this packet pays; a second win pays only a share.
    static uint32_t GetZoderiVerurReward(CGameSystemPointers* systems, const SGameScreenPacket& packet,
                                         float share = 1.0f);
};
