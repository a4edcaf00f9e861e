#pragma once

#include "Game/Factories/BaseFactory.h"
#include "Game/Factories/Towers/RoundBonus.h"
#include "Game/Objects/Towers/TargetingFilter.h"
#include "Game/Objects/Towers/TowerStatModifier.h"

#include <map>

// By the names under which the profile keeps them; the land is none of them.
constexpr const char* c_specialtyBuildings[] = {"AcePrivateHangar.json",
                                                "BombingRange.json",
                                                "BoomerangDojo.json",
                                                "DartlingAmmoDump.json",
                                                "DartTrainingFacility.json",
                                                "GlueSupplyDepot.json",
                                                "HeloHangar.json",
                                                "IceFortress.json",
                                                "MageSpire.json",
                                                "MortarEmplacement.json",
                                                "NinjaAcademy.json",
                                                "PirateCove.json",
                                                "RifleRange.json",
                                                "SpikesRUs.json",
                                                "SuperMonkeyLair.json",
                                                "TackResearchCenter.json"};
constexpr const char* c_specialtyLand = "SpecialtyLand.json";
constexpr uint32_t c_topSpecialtyLevel = 4;

struct STowerModifierInfo
{
    CTowerStatModifier modifier;
    CTowerTargetingFilter filter; // the towers that get it
};

// A modifier for every Nth shot of one weapon.
struct SWeaponSlotModifierInfo
{
    uint32_t slotIndex = 0;
    uint32_t period = 1; // never 0
    CTowerStatModifier modifier;
    CTowerTargetingFilter filter;
};

struct SSpecialtyTierInfo
{
    std::string text;
    bool replacesPreviousTier = false;
    std::vector<STowerModifierInfo> towerModifiers;
    std::vector<SWeaponSlotModifierInfo> weaponModifiers;
    std::vector<std::shared_ptr<CRoundBonus>> gameStartBonuses;
    std::map<uint32_t, std::shared_ptr<CRoundBonus>> periodicBonuses; // by their period in rounds, never 0
};

// A building of the town that favours one kind of tower.
class CSpecialtyInfo
{
public:
    // The tiers in force for the owner of this tier, counted from 1, in rising order. The definition's last tier (the
    // drawback) is always among them. The list is overwritten by the next call.
    const std::vector<const SSpecialtyTierInfo*>& GetTierChain(int32_t tier);

    std::string fileName;
    std::string name;
    std::string icon;
    std::string building;
    uint64_t relatedTower = 0;
    std::string relatedTowerName;
    std::vector<int32_t> prices;           // one a tier
    std::vector<SSpecialtyTierInfo> tiers; // those of I, II, III, IV and X that the file has

private:
    std::vector<const SSpecialtyTierInfo*> m_tierChain;
};

class CSpecialtyFactory : public CBaseFactory<CSpecialtyInfo, CSpecialtyInfo>
{
public:
    CSpecialtyFactory();

    // Never null.
    std::unique_ptr<CSpecialtyInfo> Create(const JsonObject& object) override;
    // Refuses: the records are only looked up.
    std::unique_ptr<CSpecialtyInfo> Instantiate(CSpecialtyInfo* info, int context) override;

    // Among the records read so far; null when there is none.
    CSpecialtyInfo* GetInfoForRelatedTower(const std::string& towerName) const;

private:
    SSpecialtyTierInfo ReadTier(const JsonObject& object) const;
    void ReadTierModifier(const JsonObject& object, SSpecialtyTierInfo& tier) const;
    void ReadInventoryBonus(const JsonObject& object, SSpecialtyTierInfo& tier) const;
};
