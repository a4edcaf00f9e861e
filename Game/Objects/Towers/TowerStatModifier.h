#pragma once

#include "Game/Objects/Towers/TowerTypes.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

class CBaseTower;
class CCompoundSprite;
class CWeaponSlot;

// The numbers of a tower that a modifier can change.
enum TOWER_STAT : int32_t
{
    STAT_COST,
    STAT_TARGET_RANGE,
    STAT_FIRE_DELAY,
    STAT_COOLDOWN,
    STAT_CASH_PER_POP,
    STAT_ABILITY_COOLDOWN,
    STAT_PROJECTILE_LIFETIME,
    STAT_PROJECTILE_CUT_OFF,
    STAT_STATUS_DURATION,
    STAT_STATUS_SPEED_SCALE,
    STAT_POPPING_POWER,
    STAT_DAMAGE,
    STAT_MOTION_CURVE_LOOPS,
    STAT_FIRE_COUNT,
    STAT_WEAPON_TARGETING_ARC,
    STAT_AIRCRAFT_SPEED,
    STAT_PROJECTILE_SPEED,
    STAT_PLACEMENT_W,
    STAT_PLACEMENT_H,
    STAT_COUNT
};

struct SStatPair
{
    float Multiplier = 1.0f;
    float Addition = 0.0f;

    float Apply(float value) const { return Multiplier * value + Addition; }
};

// One task of a tower: the weapon's slot and the child indices down its task tree.
struct SSubtaskKey
{
    int32_t Slot = 0;
    std::vector<int32_t> Path;

    bool operator==(const SSubtaskKey&) const = default;
};

// Turns a value from the definition into the value in play. One modifier or a whole stack of them: who asks for a stat
// need not know.
class ITowerStatModifier
{
public:
    virtual ~ITowerStatModifier() = default;

    virtual float Apply(TOWER_STAT stat, float value) const = 0;
    // For what is counted: every modifier drops the fraction, and nothing falls below 0.
    virtual uint32_t ApplyWhole(TOWER_STAT stat, float value) const = 0;

    float Cost(float value) const { return Apply(STAT_COST, value); }
    float TargetRange(float value) const { return Apply(STAT_TARGET_RANGE, value); }
    float FireDelay(float value) const { return Apply(STAT_FIRE_DELAY, value); }
    float Cooldown(float value) const { return Apply(STAT_COOLDOWN, value); }
    float CashPerPop(float value) const { return Apply(STAT_CASH_PER_POP, value); }
    float AbilityCooldown(float value) const { return Apply(STAT_ABILITY_COOLDOWN, value); }
    float ProjectileLifetime(float value) const { return Apply(STAT_PROJECTILE_LIFETIME, value); }
    float ProjectileCutOff(float value) const { return Apply(STAT_PROJECTILE_CUT_OFF, value); }
    float ProjectileSpeed(float value) const { return Apply(STAT_PROJECTILE_SPEED, value); }
    float StatusDuration(float value) const { return Apply(STAT_STATUS_DURATION, value); }
    float StatusSpeedScale(float value) const { return Apply(STAT_STATUS_SPEED_SCALE, value); }
    float WeaponTargetingArc(float value) const { return Apply(STAT_WEAPON_TARGETING_ARC, value); }
    float AircraftSpeed(float value) const { return Apply(STAT_AIRCRAFT_SPEED, value); }
    float PlacementW(float value) const { return Apply(STAT_PLACEMENT_W, value); }
    float PlacementH(float value) const { return Apply(STAT_PLACEMENT_H, value); }
    uint32_t PoppingPower(float value) const { return ApplyWhole(STAT_POPPING_POWER, value); }
    uint32_t Damage(float value) const { return ApplyWhole(STAT_DAMAGE, value); }
    uint32_t MotionCurveLoops(float value) const { return ApplyWhole(STAT_MOTION_CURVE_LOOPS, value); }
    uint32_t FireCount(uint32_t value) const { return ApplyWhole(STAT_FIRE_COUNT, float(value)); }

    // Draws from the tower's generator when there is a chance at all.
    virtual uint32_t DoublePierce(float value) const = 0;

    virtual int32_t TargetMode(int32_t mode) const = 0;
    virtual bool CanTargetCamo(bool can) const = 0;
    virtual bool CanPopAllPlimbs(bool can) const = 0;
    virtual CCompoundSprite* GetDisplaySprite(CCompoundSprite* sprite) const = 0;
    virtual CCompoundSprite* GetBaseDisplaySprite(CCompoundSprite* sprite) const = 0;
    bool HasDisplay(bool has) const { return has || GetDisplaySprite(nullptr); }

    virtual bool IsWeaponSlotActive(bool active, int32_t slotIndex, const CWeaponSlot* slot) const = 0;
    virtual bool IsSubtaskEnabled(bool enabled, const SSubtaskKey& key) const = 0;
    virtual bool HasEnabledSubtasks() const = 0;
    virtual bool HasDisabledSubtasks() const = 0;
};

// What one lab item, specialty tier, boss or neighbour does to a tower. It starts by changing nothing.
class CTowerStatModifier final : public ITowerStatModifier
{
public:
    struct SActiveWeapon
    {
        int32_t Slot = 0;
        bool Enabled = false;
    };

    // Copies share their displays until this gives one its own.
    void SetOwner(CBaseTower* owner);
    void ReleaseDisplay();
    // Puts the key into one of the two lists and takes it out of the other.
    void SetSubtaskEnabled(const SSubtaskKey& key, bool enabled);

    float Apply(TOWER_STAT stat, float value) const override { return Stats[stat].Apply(value); }
    uint32_t ApplyWhole(TOWER_STAT stat, float value) const override;
    uint32_t DoublePierce(float value) const override;
    int32_t TargetMode(int32_t mode) const override { return TargetModeOverride ? TargetModeOverride : mode; }
    bool CanTargetCamo(bool can) const override { return CamoOverride.value_or(can); }
    bool CanPopAllPlimbs(bool can) const override { return PopAllOverride.value_or(can); }
    CCompoundSprite* GetDisplaySprite(CCompoundSprite* sprite) const override;
    CCompoundSprite* GetBaseDisplaySprite(CCompoundSprite* sprite) const override;
    bool IsWeaponSlotActive(bool active, int32_t slotIndex, const CWeaponSlot* slot) const override;
    bool IsSubtaskEnabled(bool enabled, const SSubtaskKey& key) const override;
    bool HasEnabledSubtasks() const override { return !EnabledSubtasks.empty(); }
    bool HasDisabledSubtasks() const override { return !DisabledSubtasks.empty(); }

    std::array<SStatPair, STAT_COUNT> Stats;
    float DoublePierceChance = 0.0f; // from 0 to 1
    int32_t TargetModeOverride = TARGET_UNSET;
    std::optional<bool> CamoOverride;
    std::optional<bool> PopAllOverride;
    std::shared_ptr<CCompoundSprite> Display;     // in place of the tower's sprite
    std::shared_ptr<CCompoundSprite> BaseDisplay; // under it, not turning
    std::vector<SActiveWeapon> ActiveWeapon;
    std::vector<SSubtaskKey> EnabledSubtasks;
    std::vector<SSubtaskKey> DisabledSubtasks;
    CBaseTower* Owner = nullptr;
};
