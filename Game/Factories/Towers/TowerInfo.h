#pragma once

#include "Framework/Math/Vec2.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class CBaseTower;
struct SCompoundSprite;
struct SSpriteInfo;

// One upgrade of a tower type.
struct SUpgradeReference
{
    uint32_t path = 0;  // 0 is path A, 1 path B
    uint32_t level = 0; // 0 is the first upgrade of the path
};

// What the player needs before an upgrade can be bought.
struct SUpgradeGateway
{
    uint32_t rank = 0;
    float xp = 0.0f;
};

// One ".tower" file: what the screens need to know of a type, and the tower that all of that type are built from. A
// missing file gives a record too, whose prototype has the type 0.
struct STowerInfo
{
    static constexpr uint32_t c_Paths = 2;
    static constexpr uint32_t c_Levels = 5; // of a path: no upgrade to four
    static constexpr uint32_t c_Players = 2;
    template <class T> using ByPath = std::array<std::vector<T>, c_Paths>;
    // By the level of path A, then of path B.
    using UpgradeLooks = std::array<std::array<SCompoundSprite*, c_Levels>, c_Levels>;

    STowerInfo();
    ~STowerInfo();

    // No tower goes far on both paths.
    static constexpr bool CanCombineLevels(uint32_t levelA, uint32_t levelB) { return levelA < 3 || levelB < 3; }

    // An owner is 0 or 1, unless it came from a damaged save or a partner.
    static constexpr uint32_t ToPlayerSlot(int32_t owner) { return owner == 1 ? 1 : 0; }
    bool IsSlotActive(size_t slot) const { return slot >= activeWeaponSlots.size() || activeWeaponSlots[slot]; }

    std::unique_ptr<CBaseTower> prototype;
    std::string icon;
    std::string frontEndAvatar;
    uint32_t baseCost = 0;
    uint32_t rankToUnlock = 0;
    uint32_t popsToUnlock = 0;
    ByPath<int32_t> upgradePrices;
    ByPath<SUpgradeGateway> upgradeGateways;
    std::vector<std::string> defaultWeapons; // by slot; an empty name leaves the slot empty
    std::vector<bool> activeWeaponSlots;     // slots beyond the list start enabled
    std::vector<CVec2> weaponOffsets;
    ByPath<std::string> upgradeNames; // as the type's ".upgrades" file has them
    std::vector<std::string> aircraftList;
    // For towers without a list of their own; made anew whenever this player builds one.
    std::vector<int32_t> selectableTargetModes;
    bool confirmLevel4FirstUpgrade = false;
    ByPath<SSpriteInfo*> upgradeIcons;
    ByPath<SSpriteInfo*> upgradeAvatars;
    std::array<UpgradeLooks, c_Players> upgradeLooks{}; // the texture manager's; a skin exchanges them
    std::array<std::string, c_Players> defaultSprite;   // the one look of a type without upgrade looks
    bool newTower = false;
    bool hideWhenLocked = false;
    bool unlocksInGame = true;
};
