#pragma once

#include "Game/Objects/Weapons/Tasks/TaskSprite.h"
#include "Game/Objects/Weapons/WeaponTask.h"

#include <array>

// Consumes the player's towers in the weapon's range and, when its animation is over, turns what they cost into weapons
// of its own tower. That tower has one slot for each tier of each group of towers, and keeps those that were earned.
class CSacrificeTask : public CWeaponTask
{
public:
    struct SOutcome
    {
        std::vector<bool> enabledSlots;
        uint32_t bonusDamage = 0; // the sum of the tiers reached, counted from 1
    };

    explicit CSacrificeTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_SACRIFICE) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;
    void Draw() override;

    // What the tower will have when the animation is over. Until then all its weapons are switched off.
    SOutcome GetOutcome() const;

    CTaskSprite Sprite;

private:
    enum eGroup
    {
        GROUP_EXPLOSIVE,
        GROUP_FREEZING,
        GROUP_GLUE,
        GROUP_SHARP,
        GROUP_MAGIC,
        GROUP_COUNT
    };

    static eGroup GroupOf(uint64_t towerType);
    void ConsumeTowers();
    bool KeepsAbility() const;
    void ApplySacrifice() const;

    std::array<int32_t, GROUP_COUNT> m_values{};
};
