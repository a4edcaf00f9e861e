#pragma once

#include <cstdint>

struct CGameSystemPointers;
struct SSpriteInfo;

// Mastery is won with medals: one on every track, and for level n all of them on the tracks of the n-th group.
class CMasteryManager
{
public:
    static constexpr uint32_t c_topLevel = 5;

    explicit CMasteryManager(CGameSystemPointers& systems) : m_systems(systems) {}

    // No level can be skipped.
    bool CanReachMasteryLevel(uint32_t level) const;
    // Raises the profile's level as far as the medals allow and saves it. True when it rose.
    bool CheckMasteryLevelUp();
    // Switches on every lab item that the player has spent something on.
    void ResetLabItemActivity();

    SSpriteInfo* GetMasteryBadgeSprite(uint32_t level) const; // null for what is no level

private:
    CGameSystemPointers& m_systems;
};
