#pragma once

#include "Framework/Utilities/FlagStringConvertor.h"
#include "Game/Factories/BaseFactory.h"
#include "Game/Factories/Plimbs/PlimbInfo.h"

#include <array>
#include <optional>

struct SBossAttack;

// Knows the Plimb types and status effects by name, reads ".plimb" files, and builds Plimbs for the running game.
class CPlimbFactory : public CBaseFactory<SPlimbInfo, CPlimb>, public CFlagStringConvertor
{
public:
    enum eCategory : unsigned int
    {
        CATEGORY_PLIMB_TYPE,
        CATEGORY_STATUS_EFFECT,
        CATEGORY_PROPERTY,
        CATEGORY_DRAW_LAYER,
        CATEGORY_ABILITY
    };

    CPlimbFactory();

    std::string GetTypeName(uint32_t type) const { return FlagsToString(CATEGORY_PLIMB_TYPE, type); }
    uint32_t GetTypeByName(const std::string& name) const
    {
        return static_cast<uint32_t>(StringToFlags(CATEGORY_PLIMB_TYPE, name));
    }

    // Null without a known "Type".
    std::unique_ptr<SPlimbInfo> Create(const JsonObject& object) override;
    // With the health that the rules give it in the current round, and with its abilities in the registry's list.
    std::unique_ptr<CPlimb> Instantiate(SPlimbInfo* info, int context) override;
    // "<type>.plimb", or null. Quick enough for every spawn.
    SPlimbInfo* GetInfoByType(uint32_t type);

    // Appends what the popped Plimb releases; a child without a definition is left out.
    void SpawnChildren(const CPlimb& parent, std::vector<std::unique_ptr<CPlimb>>& out);
    void ApplyAbilities(CPlimb& plimb, const SBossAttack& attack);

protected:
    void OnCacheEmptied() override { m_infoByType.fill(std::nullopt); }

private:
    void ReadPlimb(const JsonObject& object, SPlimbInfo& info) const;
    void ReadLooks(const JsonObject& object, SPlimbInfo& info) const;
    float GetStartHealth(SPlimbInfo& info) const;

    std::array<std::optional<SPlimbInfo*>, 32> m_infoByType; // by the type's bit
};

// The categories of Plimb types and of abilities, which the ability factory has too.
void AddPlimbAndAbilityNames(CFlagStringConvertor& convertor);
// Makes a new Plimb camo or regrowing; any other status is logged.
void ApplyStatusEffect(uint32_t status, CPlimb& plimb);
// True for three of the four bosses: whoever means them all asks for PLIMB_REVORIZEZU too.
bool IsBossType(uint32_t type);
